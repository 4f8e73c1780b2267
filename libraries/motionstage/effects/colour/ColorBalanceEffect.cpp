// Balances red, green and blue in dark, middle and light colours by themselves.
#include <motionstage/effects/Effect.h>
#include <rasterdeck/Canvas.h>

// Turns nine balances into three lookup tables, one for each colour, and then runs these over the
// canvas. The tables live only as long as one call of render, so keyframed values count at each
// frame and nothing is carried over to the next.
class ColorBalanceEffect : public Effect
{
public:
    ColorBalanceEffect() : Effect ({ "ADBE Color Balance 2", "Color Balance" }) {}

    void Reset() override {}       // keeps its values

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        const auto of = [&] (const Attribute& balance) { return (int32_t) balance.number (frame); };
        std::array<unsigned char, 256> red, green, blue;
        // The order is by tone first and colour second: three shadows, three midtones, three
        // highlights. The argument only points to the tables, so these have to outlive it.
        ColorBalanceTableArg arg { red.data(), green.data(), blue.data(), of (shadowRed), of (shadowGreen), of (shadowBlue),
                                   of (midtoneRed), of (midtoneGreen), of (midtoneBlue), of (highlightRed), of (highlightGreen),
                                   of (highlightBlue) };

        // This has to come before the run below: the arrays are declared without values, and this
        // call fills them.
        CanvasFunctions::CreateColorBalanceLookUpTable_32_LE (arg);
        // The luminosity switch goes to the pixels' pass, not into the tables, which are the same
        // with or without it.
        canvas.run (CanvasFunctions::ColorBalance_32_LE, red.data(), green.data(), blue.data(), preserveLuminosity.isOn (frame));
    }

private:
    Attribute& balance (const char* name)       { return slider (name, 0, -100, 100); }

    Attribute& shadowRed = balance ("Shadow Red Balance").withStep (0.1);
    Attribute& shadowGreen = balance ("Shadow Green Balance");
    Attribute& shadowBlue = balance ("Shadow Blue Balance");
    Attribute& midtoneRed = balance ("Midtone Red Balance");
    Attribute& midtoneGreen = balance ("Midtone Green Balance");
    Attribute& midtoneBlue = balance ("Midtone Blue Balance");
    Attribute& highlightRed = balance ("Hilight Red Balance");
    Attribute& highlightGreen = balance ("Hilight Green Balance");
    Attribute& highlightBlue = balance ("Hilight Blue Balance");
    Attribute& preserveLuminosity = checkbox ("Preserve Luminosity", false);
};

static const Effect::Registration<ColorBalanceEffect> colorBalance;
