/*
 * Turns a layer's picture into a warped one for the base class to blend. If the picture's corners
 * can be had, its own pixels are used with them; if not, the device draws it first and the canvas
 * comes back as large as the frame. The device is opened at the first such picture and kept for
 * the later ones.
 */
#include <motionstage/render/SoftwareDrawer.h>
#include <motionstage/render/GlDrawer.h>

using media::OffscreenGl;

SoftwareDrawer::SoftwareDrawer (Composition& c, const Settings& s) : AggDrawer (c, s, Bottom::copied) {}
SoftwareDrawer::~SoftwareDrawer() = default;

std::unique_ptr<WarpedPicture> SoftwareDrawer::warp (LayerPicture& picture)
{
    auto corners = cornersOf (picture);

    if (! corners)
    {
        drawOnDevice (picture);
        // The canvas now holds the whole frame, so its corners are simply those of the frame.
        corners = { { { 0, 0 }, { (double) width, 0 }, { (double) width, (double) height }, { 0, (double) height } } };
    }

    const auto& canvas = picture.canvas;
    return std::make_unique<WarpedPicture> (canvas.getFrameBuffer(), canvas.getWidth(), canvas.getHeight(), *corners,
                                            WarpedPicture::AsTexture());
}

static std::unique_ptr<OffscreenGl> openDevice (int width, int height)
{
    try
    {
        return std::make_unique<OffscreenGl> (width, height, OffscreenGl::Device::software, 32);
    }
    catch (const media::Error&)
    {
        // The flag is touched only when the library is missing, so another failure doesn't use up
        // the one message. Renders have their own thread, and message boxes belong to the message
        // thread.
        if (static std::atomic<bool> wasTold { false }; ! OffscreenGl::hasSoftwareDevice() && ! wasTold.exchange (true))
            juce::MessageManager::callAsync ([]
            {
                juce::AlertWindow::showMessageBoxAsync (juce::MessageBoxIconType::WarningIcon, "Critical Error",
                                                        "Mesa dynamic library not Found");
            });

        throw;
    }
}

// The picture becomes the whole frame as the camera sees it.
void SoftwareDrawer::drawOnDevice (LayerPicture& picture)
{
    if (device == nullptr)
        device = openDevice (width, height);

    // This has to come before setFrameSize(): the canvas is first the source of the drawing, then
    // the place for its result.
    device->draw (OffscreenGl::drawn, GlDrawer::pixelsOf (picture.canvas), GlDrawer::quadOf (picture), matrixFor (picture).data(), 1,
                  getGround());

    if (! picture.canvas.setFrameSize (width, height))
        throw std::bad_alloc();

    device->read (OffscreenGl::drawn, GlDrawer::pixelsOf (picture.canvas));
}
