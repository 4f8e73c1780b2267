/*
 * Draws layers on a graphics device that keeps three pictures: one gathers the frame, one holds a
 * single layer and one its matte. layOver goes through the layers in order and blends each into
 * the gathered frame, on the processor if the device can't. The canvas has the finished frame only
 * after completeFrame has read it back. openDevice comes first, as the constructor takes its
 * device, which mustn't be null when drawing begins.
 */
#include <motionstage/render/GlDrawer.h>
#include <motionstage/scene/Composition.h>

using media::OffscreenGl;

// Null means that this composition can't be drawn on a device; the reason is in the log. Only
// media::Error is caught, so other exceptions reach the caller.
std::shared_ptr<OffscreenGl> GlDrawer::openDevice (Composition& composition, Use use, float divisor)
{
    try
    {
        const auto size = getFrameSize (composition, divisor);
        auto device = std::make_shared<OffscreenGl> (size.x, size.y, OffscreenGl::Device::best, use == Use::output ? 32 : 1);

        // The longer side decides: a layer of 5000 x 300 is refused if the largest texture is
        // 4096. Layers whose source isn't open aren't measured.
        for (auto* layer : composition.GetAllNormalLayers())
            if (layer->isSourceOpen() && std::max (layer->getWidth(), layer->getHeight()) > device->getLargestTexture())
                throw media::Error (media::Error::unsupported, "A layer is larger than the device's largest texture.");

        return device;
    }
    catch (const media::Error& error)
    {
        juce::Logger::writeToLog (error.text());
        return nullptr;
    }
}

GlDrawer::GlDrawer (Composition& c, const Settings& s, Use u, std::shared_ptr<OffscreenGl> d) : LayerDrawer (c, s), use (u),
    device (std::move (d)) {}

OffscreenGl::Corners GlDrawer::quadOf (const LayerPicture& picture)
{
    OffscreenGl::Corners quad;
    auto* corner = quad.xyz;

    // The corners follow each other round the edge, each as x, y and z.
    for (auto point : { RemixerModel::topLeft, RemixerModel::topRight, RemixerModel::bottomRight, RemixerModel::bottomLeft })
        std::ranges::copy (std::array { picture.place[point].x, picture.place[point].y, picture.place[point].z }, *corner++);

    return quad;
}

void GlDrawer::drawLayer (OffscreenGl::Picture target, const LayerPicture& picture, int opacity)
{
    device->draw (target, pixelsOf (picture.canvas), quadOf (picture), matrixFor (picture).data(), (float) opacity / 100, getBackground());
}

bool GlDrawer::blend (OffscreenGl::Picture background, OffscreenGl::Picture layer, BlendMode mode, int opacity, bool preserveTransparency)
{
    // The device looks its program up by this name. False makes layOver blend on the processor.
    juce::String entryPoint;
    CanvasFunctions::GetBlendString (mode, entryPoint);
    return device->blend (background, layer, entryPoint, opacity, preserveTransparency);
}

void GlDrawer::layOver (Canvas& frame, std::vector<ShownLayer> layers, bool isFirst)
{
    // A later call for the same frame goes on over what has been gathered, so only the first may
    // clear it.
    if (isFirst)
        device->clear (OffscreenGl::composite, getBackground());

    for (const auto& shown : layers)
    {
        const auto& layer = *shown.picture.layer;
        // Holds for the first layer of the first call at most, since the exchange clears the flag
        // even if a matte then prevents the copy. A copied layer skips its blend mode.
        const bool isCopied = std::exchange (isFirst, false) && (shown.matte == nullptr || use == Use::preview);
        const auto target = isCopied ? OffscreenGl::composite : OffscreenGl::drawn;

        // Each opacity counts once: in the drawing of what is copied, otherwise in the blend.
        drawLayer (target, shown.picture, isCopied ? shown.opacity : 100);

        if (shown.matte != nullptr)
        {
            drawLayer (OffscreenGl::matte, shown.matte->picture, shown.matte->opacity);

            // The kind of matte serves as a blend mode here. It blends at 100, because the matte's
            // own opacity went into its drawing.
            if (layer.trackMatte != NoTrackMatte)
                blend (target, OffscreenGl::matte, layer.trackMatte, 100, layer.preserveTransparency);
        }

        if (! isCopied && ! blend (OffscreenGl::composite, OffscreenGl::drawn, layer.blendMode, shown.opacity, layer.preserveTransparency))
            blendWithKernel (frame, layer.blendMode, shown.opacity);
    }
}

// For the modes that the device has no program for.
void GlDrawer::blendWithKernel (Canvas& frame, BlendMode mode, int opacity)
{
    // Reported like this because draw promises to throw when memory runs out.
    if (! drawnLayer.setFrameSize (width, height))
        throw std::bad_alloc();

    device->read (OffscreenGl::composite, pixelsOf (frame));
    device->read (OffscreenGl::drawn, pixelsOf (drawnLayer));

    blendFunction kernel = nullptr;
    CanvasFunctions::SetBlendMode_32_LE (mode, kernel);
    // The layer was drawn at full opacity, so its own is applied here. Both pictures have the size
    // of the frame, hence no offset.
    kernel (frame.getFrameBuffer(), width, height, drawnLayer.getFrameBuffer(), opacity, width, height, 0, 0, nullptr);
    // Back to the device, as the next layers and completeFrame go by its picture and would
    // otherwise lose this blend.
    device->write (OffscreenGl::composite, pixelsOf (frame));
}

void GlDrawer::completeFrame (Canvas& frame)    { device->read (OffscreenGl::composite, pixelsOf (frame)); }
