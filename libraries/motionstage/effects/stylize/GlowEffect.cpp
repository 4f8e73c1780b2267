// Spreads the light of the bright, or of the opaque, parts.
#include <motionstage/effects/Effect.h>
#include <rasterdeck/Canvas.h>

// Collects the attributes into one GlowArg and lets the "Glow Based On" menu decide which canvas
// function gets it. Menu entries count from 1, so the initial 0 matches no case and a new glow
// draws nothing.
class GlowEffect : public Effect
{
public:
    GlowEffect() : Effect ({ "ADBE Glo2", "Glow" }) {}

    void Reset() override {}       // keeps its values

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        const auto a = colourA.colour (frame), b = colourB.colour (frame);
        const bool original = colours.choice (frame) == 1;

        // The threshold goes from 0 to 255 down to 0 to 100, so 127.5 becomes 50. Only the radius
        // is a length and is scaled to the canvas. The last two menu numbers are cast straight to
        // their enumerations, so the order of those menus has to follow the enumerators.
        GlowArg arg { (float) (threshold.number (frame) / 2.55), (float) intensity.number (frame),
                      (int32_t) frame.onCanvas (radius.number (frame)),
                      a.red, a.green, a.blue, b.red, b.green, b.blue, original,
                      (CompositeOriginal) composite.choice (frame), (Dimension) dimensions.choice (frame) };

        switch (basedOn.choice (frame))
        {
            // The alpha glow is handed originalColor as false, whatever "Glow Colors" says.
            case 1:     arg.originalColor = false; canvas.run (CanvasFunctions::AlphaGlow_32_LE, arg); break;
            // Each choice but the first, "Arbitrary Map" included, takes the function for colours
            // A and B.
            case 2:     canvas.run (original ? CanvasFunctions::ColorGlow_32_LE : CanvasFunctions::ColorGlowAB_32_LE, arg); break;
            default:    break;
        }
    }

private:
    Attribute& basedOn = popup ("Glow Based On", 0, { "Alpha Channel", "Color Channels" });
    Attribute& threshold = slider ("Glow Threshold", 0, 0, 255).withUnits (AttributeUnits::percent).withStep (0.4);
    Attribute& radius = slider ("Glow Radius", 0, 0, 1000);
    Attribute& intensity = slider ("Glow Intensity", 0, 0, 255).withStep (0.01);
    Attribute& composite = popup ("Composite Original", 0, { "On Top", "Behind", "None" });
    Attribute& operation = popup ("Glow Operation", 0, { "None", "Normal" }).withLimits (1, 25);       // only kept
    Attribute& colours = popup ("Glow Colors", 0, { "Original Colors", "A & B Colors", "Arbitrary Map" });

    // Only kept
    Attribute& looping = popup ("Color Looping", 0, { "Sawtooth A>B", "Sawtooth B>A", "Triangle A>B>A", "Triangle B>A>B" });
    Attribute& loops = slider ("Color Loops", 0, 1, 127).withUnits (AttributeUnits::percent).withStep (0.01);
    Attribute& phase = angle ("Color Phase", 0);
    Attribute& midpoint = slider ("A _ B Midpoint", 0, 0.01, 0.99).withUnits (AttributeUnits::percent).withStep (0.1);

    // With one name for both, only the order in which they are added tells them apart. Members are
    // initialised in the order of declaration, so A has to stay before B.
    Attribute& colourA = colour ("Color B", {});        // files know both by this name
    Attribute& colourB = colour ("Color B", {});
    Attribute& dimensions = popup ("Glow Dimensions", 0, { "Horizontal and Vertical", "Horizontal", "Vertical" });
};

static const Effect::Registration<GlowEffect> glow;
