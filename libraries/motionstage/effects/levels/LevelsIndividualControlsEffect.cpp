// Stretches the range of each channel by itself, then that of all colours together.
#include <motionstage/effects/Effect.h>
#include <motionstage/effects/levels/LevelControls.h>
#include <rasterdeck/Canvas.h>

// Merges the curve of each colour with the one for all colours into a single table, so that the
// canvas is run over once for red, green and blue. Alpha follows in a run of its own and isn't
// affected by the common curve. The sliders count from 0 to 1, hence 1 as white.
class LevelsIndividualControlsEffect : public Effect
{
public:
    LevelsIndividualControlsEffect() : Effect ({ "ADBE Pro Levels", "Levels (Individual Controls)" }) {}

    void Reset() override {}       // keeps its values

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        const auto all = rgb.curveAt (frame, 1);
        const auto table = [&] (const LevelControls& channel)
        {
            const auto own = channel.curveAt (frame, 1);
            std::array<unsigned char, 256> values;
            for (size_t i = 0; i < values.size(); ++i)
                values[i] = all[own[i]];
            return values;
        };

        // The tables are temporaries that live until this statement ends, so the pointers are good
        // for this call only.
        canvas.run (CanvasFunctions::ColorBalance_32_LE, table (red).data(), table (green).data(), table (blue).data(), false);

        // The run over the alpha is spared when all 256 values stay the same.
        if (const auto curve = alpha.curveAt (frame, 1); ! curve.changesNothing())
            canvas.run (CanvasFunctions::Levels_32_LE, curve.input.data(), curve.output.data(), Alpha);
    }

private:
    // Adds the five sliders of one channel between two group calls with the same label. The prefix
    // keeps the names apart: "Red " makes "Red Input Black", while RGB has none.
    LevelControls levels (const char* label, const juce::String& prefix)
    {
        const auto control = [&] (const char* name, double highest, double step) -> Attribute&
        {
            return slider ((prefix + name).toRawUTF8(), 0, 0, highest).withStep (step);
        };

        group (label);
        const LevelControls controls { control ("Input Black", 1, 2.55), control ("Input White", 1, 2.55), control ("Gamma", 5, 0.01),
                                       control ("Output Black", 1, 2.55), control ("Output White", 1, 2.55) };
        group (label);
        return controls;
    }

    Attribute& shown = popup ("Channel:", 0, { "RGB", "Red", "Green", "Blue", "Alpha" }).withoutKeyframes();
    Attribute& histogram = add ("Histogram", ATTR_CUSTOM).withStep (0).withoutKeyframes();
    const LevelControls rgb = levels ("RGB", ""), red = levels ("Red", "Red "), green = levels ("Green", "Green "),
                        blue = levels ("Blue", "Blue "), alpha = levels ("Alpha", "Alpha ");
};

static const Effect::Registration<LevelsIndividualControlsEffect> levels;
