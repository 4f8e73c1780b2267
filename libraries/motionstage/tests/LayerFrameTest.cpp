/*
 * Renders layers from their sources and checks size, timing and the order of source and effects. A
 * layer gets its media through the project by the id of its source, so each test first adds
 * sources, then makes layers from their ids and reads single pixels of a canvas. Further tests
 * cover sources with a matte, which share one importer, and compositions that serve as sources
 * themselves.
 */
#include <testkit/TestKit.h>
#include <mediagate/ImportManager.h>
#include <motionstage/scene/Project.h>
#include "TestEffect.h"

namespace
{
    class LayerFrames : public testing::Test
    {
    protected:
        ~LayerFrames() override     { Project::DestroyInstance(); }

        // The project owns the source; the reference is good until DeleteSource.
        Source& addSolid (int width, int height, juce::Colour colour)
        {
            auto& solid = *project.AddSource (SOURCE_TYPE::solid);
            solid.width = width;
            solid.height = height;
            solid.solidColor = colour;
            return solid;
        }

        static uint32_t pixel (const Canvas& canvas, int x = 0, int y = 0)    { return canvas.getFrameBuffer()[y * canvas.getWidth() + x]; }

        // Fetched anew for each test, as the destructor above ends the instance it refers to.
        Project& project = Project::GetInstance();
    };
}

TEST_F (LayerFrames, SourceThenEffects)
{
    const auto& blue = addSolid (4, 3, juce::Colours::blue);
    Composition composition (1);
    auto& layer = *composition.AddLayer (blue.id, Layer::plainLayer);
    layer.inPoint = 10;
    layer.outPoint = 50;
    EXPECT_EQ (layer.getWidth(), 4);
    EXPECT_EQ (layer.getHeight(), 3);

    Canvas canvas (4, 3);
    layer.RenderEffects (canvas, 12, &composition, true);
    EXPECT_EQ (pixel (canvas, 3, 2), 0xff0000ff);

    auto owned = std::make_unique<TestEffect>();
    auto& effect = *owned;
    // The value runs from 0 to 100 over 100 frames, so the amount that the effect notes down is
    // the frame it was asked for.
    effect.amount.keyframes.resize (2, CGKeyFrame (ATTR_SLIDER));
    effect.amount.keyframes[1].time = 100;
    effect.amount.keyframes[1].value = 100;
    layer.AddEffect (std::move (owned));

    layer.RenderEffects (canvas, 12, &composition, false);
    // With false as the last argument the source is drawn, but the effects are left out.
    EXPECT_EQ (pixel (canvas), 0xff0000ff);

    layer.RenderEffects (canvas, 12, &composition, true);
    EXPECT_EQ (pixel (canvas), 0xffff0000);

    layer.reverse = true;
    layer.RenderEffects (canvas, 12, &composition, true);
    // Keys are read at the composition's frame, 12, not counted from the in point. Reversed, it is
    // mirrored within the layer: 10 + 50 - 12 = 48. The call without effects added no entry.
    EXPECT_EQ (effect.amounts, (std::vector<double> { 12, 48 }));

    effect.enabled = false;
    layer.RenderEffects (canvas, 12, &composition, true);
    // The red of the last call is gone, since each call draws the source again.
    EXPECT_EQ (pixel (canvas), 0xff0000ff);

    // Another source is opened at once.
    layer.SetSourceId (addSolid (7, 7, juce::Colours::lime).id);
    EXPECT_EQ (layer.getWidth(), 7);

    // An adjustment layer changes what lies below it.
    effect.enabled = true;
    canvas.Fill (0);
    layer.RenderAdjustmentLayer (canvas, 0);
    EXPECT_EQ (pixel (canvas), 0u);
    layer.isAdjustmentLayer = true;
    // Frame 0 lies before the in point of 10 and is drawn all the same, so this call doesn't check
    // the layer's range.
    layer.RenderAdjustmentLayer (canvas, 0);
    EXPECT_EQ (pixel (canvas), 0xffff0000);
}

TEST_F (LayerFrames, WithoutASource)
{
    Layer layer (project.AddSource (SOURCE_TYPE::movie)->id);
    Canvas canvas (1, 1);
    // The movie has no file to open. The layer then counts as one pixel wide, and rendering leaves
    // the canvas empty.
    EXPECT_FALSE (layer.initImporter());
    EXPECT_EQ (layer.getWidth(), 1);
    layer.RenderEffects (canvas, 0, nullptr, true);
    EXPECT_EQ (pixel (canvas), 0u);
}

TEST_F (LayerFrames, ChannelsOfOneSourceShareItsMedia)
{
    auto& solid = addSolid (8, 8, juce::Colours::red);
    solid.matteSource = std::make_unique<Source> (SOURCE_TYPE::solid);
    solid.matteSource->width = solid.matteSource->height = 4;

    // The matte's size is the colour's, and the layer still has its own.
    const auto first = project.GetInputChannelWithSourceId (solid.id);
    ASSERT_NE (first, nullptr);
    EXPECT_EQ (first->getTrimmedWidth(), 4);
    EXPECT_EQ (first->GetPseudoDimensions(), juce::Point<int> (8, 8));

    Layer layer (solid.id);
    // The layer claims 8 pixels where the media has 4: 8 / 4 = 2.
    EXPECT_EQ (layer.CalcPseudoScale(), juce::Point<float> (2, 2));
    EXPECT_EQ (layer.GetInputChannel()->GetImporter(), first->GetImporter());

    // The matte source in place of the colour, or none at all
    solid.sourceOption = 1;
    EXPECT_EQ (project.GetInputChannelWithSourceId (solid.id)->GetImporter()->_mediaAttribute.sourceId, solid.matteSource->id);

    // Kept because the source is gone after DeleteSource.
    const auto id = solid.id;
    project.DeleteSource (&solid);
    EXPECT_FALSE (ImportManager::GetInstance().HasImporter (id));
    // The channel is still held here and works on, although the manager no longer knows the
    // importer.
    EXPECT_EQ (first->getTrimmedWidth(), 4);
}

// A blur would take hours.
TEST_F (LayerFrames, AClaimedSizeHardlyEnlargesWhatEffectsDraw)
{
    auto& solid = addSolid (1, 1, juce::Colours::red);
    solid.matteSource = std::make_unique<Source> (SOURCE_TYPE::solid);
    solid.matteSource->width = solid.matteSource->height = 4000;
    Layer layer (solid.id);
    // One claimed pixel over 4000 real ones would be a scale of 1 / 4000, and 100 pixels would
    // become 400,000.
    EXPECT_LE (FrameContext ({ .scale = layer.CalcPseudoScale().x }).pixelsOnCanvas (100), 1000);
}

TEST_F (LayerFrames, OfANestedComposition)
{
    auto& source = *project.AddSource (SOURCE_TYPE::composition);
    source.duration = -1;
    auto& inner = *project.AddComposition();
    inner.SetSourceId (source.id);
    inner.width = 100;
    inner.height = 50;
    inner.duration = 30;
    inner.fps = 25;

    // It shows a colour from its fifth frame on, and itself: that layer stays empty.
    auto& red = *inner.AddLayer (addSolid (60, 50, juce::Colours::red).id, Layer::plainLayer);
    red.inPoint = 5;
    red.outPoint = 30;
    auto& itself = *inner.AddLayer (source.id, Layer::plainLayer);
    itself.outPoint = 30;

    Layer layer (source.id);
    layer.outPoint = 30;
    ASSERT_TRUE (layer.initImporter());
    EXPECT_EQ (layer.getWidth(), 100);

    Canvas canvas (100, 50);
    layer.RenderEffects (canvas, 4, nullptr, true);
    EXPECT_EQ (pixel (canvas, 50, 25), 0u);
    layer.RenderEffects (canvas, 5, nullptr, true);
    // The colour is 60 wide and centred in 100, so it starts at column 20. The in point, frame 5,
    // already belongs to the layer.
    EXPECT_EQ (pixel (canvas, 20, 49), 0xffff0000);
    EXPECT_EQ (pixel (canvas, 19, 49), 0u);

    layer.SetResoultion (2);
    EXPECT_EQ (layer.getWidth(), 50);
    canvas.setFrameSize (50, 25);
    layer.RenderEffects (canvas, 5, nullptr, true);
    // At half size the edge lies at column 10; the columns tested keep a little away from it.
    EXPECT_EQ (pixel (canvas, 11, 24), 0xffff0000);
    EXPECT_EQ (pixel (canvas, 8, 24), 0u);

    // The composition may go while its picture is in use.
    project.DeleteComposition (&inner);
    // Frame 7 has not been drawn before, so an earlier picture can't stand in for it.
    layer.RenderEffects (canvas, 7, nullptr, true);
    EXPECT_EQ (pixel (canvas, 25, 12), 0xffff0000);
    // A source of this kind without a composition has no channel.
    EXPECT_EQ (project.GetInputChannelWithSourceId (project.AddSource (SOURCE_TYPE::composition)->id), nullptr);
}
