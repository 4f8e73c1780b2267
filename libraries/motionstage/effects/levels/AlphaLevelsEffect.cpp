// Stretches the range of the alpha.
#include <motionstage/effects/Effect.h>
#include <motionstage/effects/levels/LevelControls.h>
#include <rasterdeck/Canvas.h>

// Builds one curve from the five sliders at the current frame and runs it over the alpha channel
// alone. The sliders count to 255, hence that number as white.
class AlphaLevelsEffect : public Effect
{
public:
    AlphaLevelsEffect() : Effect ({ "ADBE Alpha Levels2", "Alpha Levels", "", 0 }) {}

    void Reset() override {}       // keeps its values

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        const auto curve = levels.curveAt (frame, 255);
        canvas.run (CanvasFunctions::Levels_32_LE, curve.input.data(), curve.output.data(), Alpha);
    }

private:
    // The order is that of LevelControls' members, and a braced list is evaluated from left to
    // right, so the sliders are added in it too.
    LevelControls levels { slider ("Input Black Level", 0, 0, 255),
                           slider ("Input White Level", 0, 0, 255),
                           slider ("Gamma", 0, 1, 10).withStep (0.01),
                           slider ("Output Black Level", 0, 0, 255),
                           slider ("Output White Level", 0, 0, 255) };
};

static const Effect::Registration<AlphaLevelsEffect> alphaLevels;
