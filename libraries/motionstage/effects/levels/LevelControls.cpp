/*
 * Turns five parameters into two lookup tables, which are applied one after the other.
 */
#include <motionstage/effects/Effect.h>
#include <motionstage/effects/levels/LevelControls.h>
#include <rasterdeck/CanvasFunctions.h>

bool LevelCurve::changesNothing() const
{
    for (size_t value = 0; value < input.size(); ++value)
        if ((*this)[value] != value)
            return false;

    return true;
}

LevelCurve LevelControls::curveAt (const FrameContext& frame, double white) const
{
    const auto level = [&] (const Attribute& a)
    {
        // Adding 0.5 rounds to the nearest level: with white at 1, 0.5 becomes 128, while 1 gives
        // 255.5 and is limited to 255.
        return (unsigned short) juce::jlimit (0.0, 255.0, a.number (frame) * 255 / white + 0.5);
    };

    LevelCurve curve;
    CanvasFunctions::CreateInputGradient_32_LE (curve.input.data(), level (inputBlack), level (inputWhite), (float) gamma.number (frame));
    CanvasFunctions::CreateOutputGradient_32_LE (curve.output.data(), level (outputBlack), level (outputWhite));
    return curve;
}
