// Draws nested compositions.
#include <motionstage/render/AggDrawer.h>
#include <motionstage/render/FewerPixels.h>
#include <motionstage/render/GraphicsRender.h>
#include <motionstage/render/OffscreenRenderer.h>
#include <platform/media/InTime.h>

// Nobody draws these pictures again when their last part has come.
static media::Patience::Moment endOfWaiting()
{
    constexpr int longestMs = 3000;
    return media::Patience::ofWindow (longestMs);
}

class AggOffscreenRenderer : public OffscreenRenderer
{
public:
    bool LoadComposition (Composition* newComposition) override
    {
        const media::Patience forAll (endOfWaiting());
        composition = newComposition;
        drawer = nullptr;
        pixels.reset();
        return SetOffScreenResolution (1) && GraphicsRender::openSources (*composition);
    }

    bool SetOffScreenResolution (float newDivisor) override
    {
        divisor = newDivisor;
        return true;
    }

    const Canvas* GetRenderedCanvas (long number) override
    {
        const media::Patience forAll (endOfWaiting());

        const auto drawAt = [&] (int step)
        {
            setDrawer (divisor * (float) step);
            auto current = std::move (drawer);    // one that fails has other layers of the frame under way
            current->draw ((int) number, frame);
            drawer = std::move (current);
            GraphicsRender::ApplyCompositeEffects (*composition, frame, drawnDivisor);
        };

        do
            pixels.draw (drawAt);
        while (pixels.refine());    // it may have been slow by chance, and these pictures are kept

        return &frame;
    }

private:
    // A window gets them soon, and a render all their pixels.
    void setDrawer (float newDivisor)
    {
        const bool isForWindow = ! media::Patience::isEndless();

        if (drawer == nullptr || newDivisor != drawnDivisor || isForWindow != drawsForWindow)
            drawer = std::make_unique<AggDrawer> (*composition,
                                                  AggDrawer::Settings { .divisor = newDivisor, .readsAtShownSize = isForWindow },
                                                  AggDrawer::Bottom::copied);
        drawnDivisor = newDivisor;
        drawsForWindow = isForWindow;
    }

    Composition* composition = nullptr;
    float divisor = 1, drawnDivisor = 1;
    bool drawsForWindow = false;
    FewerPixels pixels;
    std::unique_ptr<AggDrawer> drawer;
    Canvas frame;
};

static const bool isKnown = []
{
    OffscreenRenderer::create = []() -> std::unique_ptr<OffscreenRenderer> { return std::make_unique<AggOffscreenRenderer>(); };
    return true;
}();
