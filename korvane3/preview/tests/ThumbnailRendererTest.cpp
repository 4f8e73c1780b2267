/*
 * Draws compositions into thumbnails through the shared project. LoadComposition works on copies,
 * start draws later from the message loop, and onFinished receives the picture, or an invalid one
 * on failure. Unload takes the copies out of the project again.
 */
#include <korvane3/preview/ThumbnailRenderer.h>
#include <motionstage/scene/Project.h>
#include <testkit/TestKit.h>

TEST (ThumbnailRenderer, WorksOnCopiesAndFitsTheFrame)
{
    auto& project = Project::GetInstance();
    auto* source = project.AddSource (SOURCE_TYPE::solid);
    source->width = source->height = 1920;
    source->solidColor = juce::Colours::red;

    auto composition = std::make_unique<Composition> (1);
    composition->width = 1920;
    composition->height = 1080;
    composition->duration = composition->fps = 25;

    for (int i = 0; i < 2; ++i)
        composition->AddLayer (source->id, Layer::plainLayer)->outPoint = 24;

    juce::Image picture;
    ThumbnailRenderer renderer;
    renderer.onFinished = [&] (const juce::Image& drawn) { picture = drawn; };
    renderer.LoadComposition (composition.get());
    // The original and one copy, though two layers use it.
    EXPECT_EQ (project.GetAllSources().size(), 2u);
    // Composition and source go before drawing starts, so the picture can come only from the
    // copies.
    composition = nullptr;
    project.DeleteSource (source);

    renderer.start();
    ASSERT_TRUE (test::pumpUntil ([&] { return picture.isValid(); }));
    EXPECT_EQ (picture.getBounds(), juce::Rectangle (160, 120));
    EXPECT_EQ (picture.getPixelAt (80, 60), juce::Colours::red);
    // 1920 x 1080 shrinks by 12 to 160 x 90. In a height of 120 that leaves 15 empty rows above
    // and below, and row 7 is one of them.
    EXPECT_TRUE (picture.getPixelAt (80, 7).isTransparent());

    renderer.Unload();
    EXPECT_TRUE (project.GetAllSources().empty());
    EXPECT_FALSE (renderer.Render().isValid());
    Project::DestroyInstance();
}

// A look of others can claim any size for a colour.
TEST (ThumbnailRenderer, HasNoPictureOfWhatNoMemoryCanHold)
{
    auto& project = Project::GetInstance();
    auto* source = project.AddSource (SOURCE_TYPE::solid);
    source->width = source->height = 100'000'000;

    Composition composition (1);
    composition.width = composition.height = 100;
    composition.duration = composition.fps = 25;
    composition.AddLayer (source->id, Layer::plainLayer)->outPoint = 24;

    bool isFinished = false;
    ThumbnailRenderer renderer;
    // Set only by an invalid image: failure must still be reported, or a caller would wait
    // forever.
    renderer.onFinished = [&] (const juce::Image& drawn) { isFinished = ! drawn.isValid(); };
    renderer.LoadComposition (&composition);
    renderer.start();
    EXPECT_TRUE (test::pumpUntil ([&] { return isFinished; }));
    renderer.Unload();
    Project::DestroyInstance();
}
