// Shifts hue, lightness and saturation of all colours.
#include <motionstage/effects/WithOriginal.h>
#include <rasterdeck/Canvas.h>

class ColorBalanceHLSEffect : public Effect
{
public:
    ColorBalanceHLSEffect() : ColorBalanceHLSEffect (Names { "ADBE Color Balance (HLS)", "Color Balance (HLS)" }) {}

    void Reset() override {}       // keeps its values

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        canvas.hsvColorize ((long) hue.number (frame), (long) saturation.number (frame), (long) lightness.number (frame), false, Masters);
    }

protected:
    explicit ColorBalanceHLSEffect (const Names& names) : Effect (names) {}

private:
    Attribute& hue = angle ("Hue", 0);
    Attribute& lightness = slider ("Lightness", 0, -100, 100);
    Attribute& saturation = slider ("Saturation", 0, -100, 100);
};

class cg_ColorBalanceHLSEffect : public WithOriginal<ColorBalanceHLSEffect>
{
public:
    cg_ColorBalanceHLSEffect() : WithOriginal (Names { "CG_ColorBalanceHLS", "Color Balance (HLS)" }) {}

    // In files it is the plain effect, and comes back as that, unless it has a value for which that one has no place.
    juce::String GetUniqueEffectName() const override
    {
        return showsOriginal() ? WithOriginal::GetUniqueEffectName() : ColorBalanceHLSEffect().GetUniqueEffectName();
    }
};

static const Effect::Registration<ColorBalanceHLSEffect> colorBalanceHLS;
static const Effect::Registration<cg_ColorBalanceHLSEffect> designColorBalanceHLS;
