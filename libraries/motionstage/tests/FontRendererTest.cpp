// Stills of small compositions: layers lie flat over each other.
#include <mediagate/ImportManager.h>
#include <motionstage/render/FontRenderer.h>
#include <motionstage/scene/Project.h>
#include <testkit/TestKit.h>

namespace
{
    // Each test gets a new fixture, and with it an empty project, since the destructor removes the
    // shared one that addColour fills.
    class Stills : public testing::Test
    {
    protected:
        ~Stills() override      { Project::DestroyInstance(); }

        // Layers are half opaque, so that those beneath show through and the alpha tells how many
        // were drawn. The first one added lies on top.
        Layer& addColour (juce::Colour colour, int width = 8)
        {
            auto& source = *Project::GetInstance().AddSource (SOURCE_TYPE::solid);
            source.width = width;
            source.height = 6;
            source.solidColor = colour;
            auto& layer = *composition.AddLayer (source.id, Layer::plainLayer);
            layer.transformation.opacity = AnimatedValue<int> { 50 };
            return layer;
        }

        Canvas render()
        {
            FontRenderer renderer;
            renderer.LoadComposition (&composition);
            auto picture = renderer.Render (progress);
            // Starts at -1, so 0 or 1 proves that rendering has reported its progress.
            EXPECT_EQ (progress, composition.GetAllLayers().isEmpty() ? 0 : 1);
            return picture;
        }

        Composition composition { 1 };
        double progress = -1;
    };
}

TEST_F (Stills, LayersOfOneSizeLieOverEachOther)
{
    EXPECT_EQ (render().getWidth(), 0);
    addColour (juce::Colours::red).visible = false;
    EXPECT_EQ (render().getWidth(), 4);             // nothing to be seen

    addColour (juce::Colours::lime, 20);            // of another size
    addColour (juce::Colours::blue);
    const auto blue = render();
    // The picture takes the size of the blue layer. The lime one, 20 wide, is left out, or the
    // colour below wouldn't be pure blue.
    EXPECT_EQ (blue.getWidth(), 8);
    EXPECT_EQ (blue.getHeight(), 6);
    EXPECT_NEAR ((double) (*blue.getFrameBuffer() >> 24), 128, 1);
    EXPECT_EQ (*blue.getFrameBuffer() & 0xffffff, 0xffu);

    composition.GetLayerAt (0)->visible = true;
    const auto pixel = *render().getFrameBuffer();
    // Two layers of half opacity cover 0.5 + 0.5 * 0.5 = 0.75, and 0.75 * 255 is 191.
    EXPECT_NEAR ((double) (pixel >> 24), 191, 1);
    EXPECT_GT (pixel >> 16 & 255, pixel & 255);     // red lies on top

    // What was opened is closed again.
    EXPECT_FALSE (composition.GetLayerAt (0)->isSourceOpen());
    EXPECT_FALSE (ImportManager::GetInstance().HasImporter (composition.GetLayerAt (0)->GetSourceId()));
}

TEST_F (Stills, MattesCutTheLayerBelow)
{
    addColour (juce::Colours::red);                 // the matte, half transparent
    auto& cut = addColour (juce::Colours::blue);
    // Fully opaque, so the alpha of the result comes from the matte alone.
    cut.transformation.opacity = AnimatedValue<int> { 100 };
    cut.isTrackMatte = true;

    // Half of 255 is left by the matte's alpha, and as much by its inverse. Red is dark in luma:
    // about 0.21 * 128 = 27. The tolerance of 13 leaves room for other weights of red, but still
    // tells luma from alpha.
    for (const auto& [mode, alpha] : { std::pair (TrackMatteAlpha, 128), { TrackMatteAlphaInverted, 128 }, { TrackMatteLuma, 27 } })
    {
        cut.trackMatte = mode;
        const auto pixel = *render().getFrameBuffer();
        EXPECT_EQ (pixel & 0xffffff, 0xffu);
        EXPECT_NEAR ((double) (pixel >> 24), alpha, 13) << mode;
    }
}
