#include <qdfcore/Compositor.h>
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
    auto picture = composite (*image, { .checkerboard = useCheckerboard, .beforeBlend = {}, .goOn = [this] { return ! threadShouldExit(); } });

    if (picture == nullptr || threadShouldExit())
        return;

    image->flatImage = std::move (picture);

    if (blendingDone)
        blendingDone();
}
