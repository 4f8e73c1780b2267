/*
 * Builds small scenes from XML text and checks what they draw: that moving layers loop, that
 * unknown names and malformed colours are refused, that single layers come out alone, and that a
 * flat shape keeps its exact colour.
 */
#include <scenery/Scene.h>
#include <testkit/TestKit.h>

using scenery::Scene;

namespace
{
    Scene sceneOf (const char* text)    { return Scene (*juce::parseXML (juce::String (text))); }

    // The mean difference in brightness per pixel, from 0 to 1. Both images must have the same
    // size.
    double difference (const juce::Image& a, const juce::Image& b)
    {
        double sum = 0;

        for (int y = 0; y < a.getHeight(); ++y)
            for (int x = 0; x < a.getWidth(); ++x)
                sum += std::abs (a.getPixelAt (x, y).getBrightness() - b.getPixelAt (x, y).getBrightness());

        return sum / (a.getWidth() * a.getHeight());
    }
}

TEST (Scene, LoopsWithoutASeam)
{
    for (auto* layer : { "folds", "ripples", "waves", "bokeh", "rays" })
    {
        const auto scene = sceneOf (("<scene><" + std::string (layer) + " colours='103050 80c0e0'/></scene>").c_str());
        // Ninety frames make a loop, so frame 90 is moment 1 and must look like frame 0.
        const auto frame = [&] (int i) { return scene.draw (64, 48, i / 90.0); };

        const auto step = difference (frame (0), frame (1)), seam = difference (frame (89), frame (0)),
            half = difference (frame (0), frame (45));
        // From frame 89 back to 0 is one step like any other, so it may differ about as much as 0
        // and 1 do. The 0.002 leaves room where that first step is tiny.
        EXPECT_LT (seam, 2 * step + 0.002) << layer;
        EXPECT_LT (difference (frame (0), frame (90)), 0.001) << layer;
        // A layer that never moved would pass both checks above.
        EXPECT_GT (half, 0.01) << layer << " stands still";
    }
}

TEST (Scene, RefusesWhatItDoesNotKnow)
{
    // In turn an unknown layer, a misspelt attribute and a colour that isn't hexadecimal.
    for (auto* text : { "<scene><smoke/></scene>", "<scene><bokeh colour='ffffff'/></scene>", "<scene><folds colours='blue'/></scene>" })
        EXPECT_THROW (sceneOf (text), std::runtime_error) << text;
}

TEST (Scene, KeepsLayersApart)
{
    const auto scene = sceneOf ("<scene><gradient name='Sky' colours='204060'/><glow colours='ffffff' x='0' y='0' size='0.2' "
                                "strength='1'/></scene>");
    ASSERT_EQ (scene.numLayers(), 2);
    EXPECT_EQ (scene.layerName (0), "Sky");
    EXPECT_EQ (scene.drawLayer (0, 20, 20).getPixelAt (0, 0).getAlpha(), 255);

    // An odd size has a middle pixel, 10 of 0 to 20. The clear corner shows that the sky below
    // isn't painted along.
    const auto glow = scene.drawLayer (1, 21, 21);
    EXPECT_EQ (glow.getPixelAt (0, 0).getAlpha(), 0);
    EXPECT_GT (glow.getPixelAt (10, 10).getAlpha(), 200);
}

// Mattes are made of them.
TEST (Scene, AFlatShapeHasItsColourAsItIs)
{
    const auto scene = sceneOf ("<scene><shape path='M-0.3 -0.3 L0.3 -0.3 L0.3 0.3 L-0.3 0.3 Z' colours='ffffff' depth='0' gloss='0'/>"
                                "</scene>");
    EXPECT_EQ (scene.draw (40, 40).getPixelAt (20, 20), juce::Colours::white);
}
