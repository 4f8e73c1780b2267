/*
 * Builds a project through the engine's functions, which address compositions, layers, effects and
 * masks by position, then loads it from its own text and looks at a frame. Everything happens in
 * the one shared Project, so each step relies on those before it: a composition, then a source, a
 * layer, and what belongs to the layer. The other test writes the report on the machine and reads
 * it back.
 */
#include <motionstage/engine/uncalled/CommonUtilities.h>
#include <motionstage/engine/uncalled/EngineByPositions.h>
#include <motionstage/preview/HWPreviewRenderer.h>
#include <motionstage/scene/Project.h>
#include <platform/media/Movie.h>
#include <platform/tests/Pictures.h>
#include <testkit/TestKit.h>

using namespace RenderEngineInterface;

TEST (Engine, IsEditedByPositionsAndShowsTheResult)
{
    const auto file = test::temporaryFolder().getChildFile ("clip.mov");
    media::MovieWriter writer (file, { .width = 64, .height = 48, .frameRate = 25 });
    writer.addFrame (test::numbered (5, 64, 48).view());
    // The movie has to be complete on disk before the engine opens it.
    writer.close();

    // True doesn't mean that there is a composition now: the next call finds none at position 0
    // and answers -1.
    EXPECT_TRUE (LoadProject ("no project"));
    EXPECT_EQ (AddLayer (0, {}), -1);
    EXPECT_EQ (GetPlayModeComponent (nullptr), nullptr);

    // The cast assigns only the settings and leaves the rest of the composition alone.
    static_cast<CompositionSettings&> (*Project::GetInstance().AddComposition()) = { .width = 64, .height = 48, .duration = 9, .fps = 25 };
    EXPECT_EQ (AddSource ({ .sourceId = 4200, .type = SOURCE_TYPE::solid, .filePath = file.getFullPathName(), .duration = 1, .width = 64,
                            .height = 48 }), 4200);
    // Added as a solid, but the file decides.
    EXPECT_EQ (GetSourceSettings (4200).type, SOURCE_TYPE::movie);
    EXPECT_EQ (AddLayer (0, { .sourceId = 4200, .name = "A", .outPoint = 8 }), 0);
    EXPECT_EQ (GetLayerId (0, "C"), -1);

    auto invert = Effect::getEffectByName ("ADBE Invert");
    AddEffect (0, 3, std::move (invert));
    // There is no layer 3, so the effect stays with the caller in spite of std::move and can be
    // used for the next call.
    ASSERT_NE (invert, nullptr);
    AddEffect (0, GetLayerId (0, "A"), std::move (invert));
    EXPECT_EQ (AddMask (0, 0, { .points = { 1, 2 }, .mode = MaskModeNONE }), 0);
    EXPECT_EQ (AddMask (0, 0, *GetMaskXmlElement (0, 0, 0)), 1);
    EXPECT_EQ (GetMaskData (0, 0, 1)[1], 2);
    // From the back, so that position 0 still means the first mask.
    DeleteMask (0, 0, 1);
    DeleteMask (0, 0, 0);

    ASSERT_TRUE (LoadProject (Project::GetInstance().GetXmlElement()->toString()));
    SessionInitialize (false);
    auto* preview = dynamic_cast<HWPreviewRenderer*> (GetPlayModeComponent (nullptr));
    ASSERT_NE (preview, nullptr);
    GoToFrame (3);
    EXPECT_EQ (GetCurrentFrame(), 3);
    // Column 60 of row 40, in a picture 64 wide.
    EXPECT_EQ (preview->GetRenderedCanvas (0)->getFrameBuffer()[40 * 64 + 60], 0xffffffff);

    InitRender (64, 48);
    StartRender (nullptr);
    // Both answer false, so both are really called, and the clip remains the only file in the
    // folder.
    EXPECT_FALSE (SaveProject (file.withFileExtension ("xml")) || SaveAFXScript (file.withFileExtension ("jsx")));
    EXPECT_EQ (file.getParentDirectory().getNumberOfChildFiles (juce::File::findFiles), 1);

    DeleteEngineComponent();
    SessionDeInitialize();
    // Still answers once the session has ended, with frame 0.
    EXPECT_EQ (GetCurrentFrame(), 0);
}

TEST (Engine, ReportsOnTheMachine)
{
    const auto folder = test::temporaryFolder();
    ASSERT_TRUE (CommonUtilities::AreShadersAvailable() && CommonUtilities::WriteSystemConfigFile (folder));
    const auto lines = juce::StringArray::fromLines (folder.getChildFile ("SystemConfig.txt").loadFileAsString());
    EXPECT_EQ (lines[5], "OpenGL:");
    // A missing label would give an empty text, hence 0, and fail here.
    EXPECT_GE (lines[7].fromFirstOccurrenceOf ("Max texture:", false, false).getIntValue(), 1024);
}
