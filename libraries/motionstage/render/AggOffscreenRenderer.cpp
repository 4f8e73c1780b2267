// Draws nested compositions.
#include <motionstage/render/AggDrawer.h>
#include <motionstage/render/DrawingLimit.h>
#include <motionstage/render/GraphicsRender.h>
#include <motionstage/render/OffscreenRenderer.h>
#include <platform/media/InTime.h>

// Nobody draws these pictures again when their last part has come.
static constexpr int longestMs = 3000;
static media::Patience::Moment endOfWaiting()    { return media::Patience::ofWindow (longestMs); }

class AggOffscreenRenderer : public OffscreenRenderer
{
public:
    bool LoadComposition (Composition* newComposition) override
    {
        const media::Patience forAll (endOfWaiting());
        composition = newComposition;
        drawer = nullptr;
        return SetOffScreenResolution (1) && GraphicsRender::openSources (*composition);
    }

    bool SetOffScreenResolution (float newDivisor) override
    {
        if (drawer == nullptr || newDivisor != divisor)
            drawer = std::make_unique<AggDrawer> (*composition, AggDrawer::Settings { .divisor = newDivisor }, AggDrawer::Bottom::copied);

        divisor = newDivisor;
        return true;
    }

    const Canvas* GetRenderedCanvas (long number) override
    {
        const media::Patience forAll (endOfWaiting());
        const DrawingLimit limit (longestMs);
        drawer->draw ((int) number, frame);
        GraphicsRender::ApplyCompositeEffects (*composition, frame, divisor);
        return &frame;
    }

private:
    Composition* composition = nullptr;
    float divisor = 1;
    std::unique_ptr<AggDrawer> drawer;
    Canvas frame;
};

static const bool isKnown = []
{
    OffscreenRenderer::create = []() -> std::unique_ptr<OffscreenRenderer> { return std::make_unique<AggOffscreenRenderer>(); };
    return true;
}();
