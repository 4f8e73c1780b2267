// Makes all colours lighter or darker, and moves them away from middle grey or towards it.
#include <motionstage/effects/WithOriginal.h>
#include <rasterdeck/Canvas.h>

class BrightnessContrastEffect : public Effect
{
public:
    BrightnessContrastEffect() : BrightnessContrastEffect (Names { "ADBE Brightness _ Contrast 2", "Brightness _ Contrast",
                                                                   "Brightness/Contrast" }) {}

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        // The casts cut towards zero: -12.7 becomes -12.
        canvas.adjustBrightnessContrast ((short) brightness.number (frame), (short) contrast.number (frame), RGB);
    }

protected:
    // Lets a derived variant bring its own names and still get both sliders.
    explicit BrightnessContrastEffect (const Names& names) : Effect (names) {}

private:
    Attribute& brightness = slider ("Brightness", 0, -100, 100);
    Attribute& contrast = slider ("Contrast", 0, -100, 100);
};

// The base class is constructed first, so "Blend With Original" follows Brightness and Contrast in
// the list and in files. Rendering enters through WithOriginal, which runs the base class's render
// as the work between copying the picture and laying it over the result.
class Cg_BrightnessContrastEffect : public WithOriginal<BrightnessContrastEffect>
{
public:
    Cg_BrightnessContrastEffect() : WithOriginal (Names { "CG_BrightnessAndContrast", "CG_BrightnessAndContrast" }) {}
};

static const Effect::Registration<BrightnessContrastEffect> brightnessContrast;
static const Effect::Registration<Cg_BrightnessContrastEffect> designBrightnessContrast;
