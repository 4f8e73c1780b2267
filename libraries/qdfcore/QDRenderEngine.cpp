/*
 * Composites a document on the engine's thread, writes a thumbnail if a path is set, then stores
 * the picture and reports it. A stop at any of these steps leaves the flat image as it was.
 */
#include <qdfcore/Compositor.h>
#include <qdfcore/QDImageUtils.h>
#include <qdfcore/QDRenderEngine.h>

void QDRenderEngine::start (ImageReader& newImage, std::function<void()> newBlendingDone)
{
    stop();
    image = &newImage;
    blendingDone = std::move (newBlendingDone);
    startThread();
}

void QDRenderEngine::run()
{
    const auto draw = [this] (bool checkerboard) { return composite (*image, { .checkerboard = checkerboard, .beforeBlend = {},
                                                                               .goOn = [this] { return ! threadShouldExit(); } }); };
    auto picture = draw (useCheckerboard);

    // The thumbnail must not show the checkerboard, so with one the layers are blended a second
    // time.
    if (picture != nullptr && exportPath != juce::File())
        if (const auto plain = useCheckerboard ? draw (false) : picture)
            QDImageUtils::renderJPEGThumbNail (plain->data(), image->width, image->height, exportPath);

    if (picture == nullptr || threadShouldExit())
        return;

    image->flatImage = std::move (picture);

    if (blendingDone)
        blendingDone();
}
