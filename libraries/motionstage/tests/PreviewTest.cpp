/*
 * Plays, shows and keeps frames of a tiny composition in a real preview component and checks them
 * by the pixels of a snapshot, by the marks of kept frames and by what a listener was told. Much
 * of it is about time: pictures, effects, nested compositions and sound files that are slow or
 * silent must not hold up the window, and must appear once they are there. A Patience in scope
 * sets how long a drawing may wait, and the message loop has to be pumped for late results to
 * arrive. Project is shared by everything, so the fixture unloads the preview before it takes the
 * project down.
 */
#include <motionstage/effects/textures/ImageFillEffect.h>
#include <motionstage/importers/CompositionImporter.h>
#include <motionstage/preview/DiscCache.h>
#include <motionstage/preview/PreviewRenderer.h>
#include <motionstage/render/FewerPixels.h>
#include <motionstage/render/OffscreenRenderer.h>
#include <motionstage/scene/LateSources.h>
#include <motionstage/scene/Project.h>
#include <platform/LeftBehind.h>
#include <platform/media/Movie.h>
#include <platform/media/OpenedMovie.h>
#include <platform/media/Still.h>
#include <testkit/BusyDecoders.h>
#include <toolkit/OutOfReach.h>
#include <csignal>
#include <fcntl.h>

namespace
{
    // Has to outlive the preview that holds its address, so the fixture declares it first.
    struct Listener : RenderProgress
    {
        void CompletedRendering() override                  { ++ends; }
        void KeptFramesForgotten() override                 { ++purges; }
        void RenderingStatus (int frame, float) override    { frames.push_back (frame); }
        void RepaintCanvas() override                       { ++repaints; }

        std::vector<int> frames;
        int ends = 0, purges = 0, repaints = 0;
    };

    // Its first drawing of frame 3 takes longer than a window has time.
    struct SlowOnce : Effect
    {
        SlowOnce() : Effect ({ "Slow", "Slow" }) {}

        void render (Canvas&, const FrameContext& frame) override
        {
            // Ends only when the drawing's time is up, so a test that uses it needs a Patience or
            // another limit in place.
            while (frame.frame == 3 && ! wasSlow && ! media::shouldReadersEnd())
                juce::Thread::sleep (1);

            // Set after the wait, not before: the next drawing of frame 3 then passes at once.
            wasSlow = wasSlow || frame.frame == 3;
        }

        bool wasSlow = false;
    };

    // A red square that covers the left half from frame 2 on.
    class Previews : public testing::Test
    {
    protected:
        // At zoom 1 the 40 by 20 frame lies in the middle of the 100 by 60 window, from 30 to 70
        // across and 20 to 40 down. The square is moved 10 to the left of the centre and fills 30
        // to 50. So 35 is on the square, 65 beside it and 25 outside the frame.
        Previews()
        {
            composition.width = 40;
            composition.height = 20;
            composition.duration = 4;
            composition.fps = 100;
            composition.bgColor = juce::Colours::blue;

            auto& solid = *project.AddSource (SOURCE_TYPE::solid);
            solid.width = solid.height = 20;
            solid.solidColor = juce::Colours::red;

            auto& layer = *composition.AddLayer (solid.id, Layer::plainLayer);
            layer.inPoint = 2;
            // The last frame it shows in, not the one after: frame 3 still has it.
            layer.outPoint = 3;
            layer.transformation.position.value.x = -10;

            preview.setSize (100, 60);
            preview.SetZoom (1);
            preview.SetCheckerBoardState (false);
            preview.renderProgress = &listener;
        }

        ~Previews() override
        {
            // The preview lets go of the composition while the sources of its layers still exist.
            preview.UnloadComposition();
            Project::DestroyInstance();
        }

        // In the window's coordinates, not the composition's. Taking the snapshot paints the
        // component anew.
        juce::Colour shownAt (int x, int y)     { return preview.createComponentSnapshot (preview.getLocalBounds()).getPixelAt (x, y); }

        // The frames that follow each other from now on
        std::vector<int> play (size_t count)
        {
            listener.frames.clear();
            preview.Play();
            EXPECT_TRUE (test::pumpUntil ([&] { return listener.frames.size() >= count; }, 60000));
            // Asked before the pause, while it is still playing.
            wasFetching = preview.isFetchingFramesfromRam();
            preview.Pause();
            // More may have arrived than were asked for. If too few came in time, zeros fill up
            // the list and the comparison fails.
            listener.frames.resize (count);
            return listener.frames;
        }

        // One mark for each frame, from frame 0: "xx.." has the first two.
        std::string kept() const
        {
            std::string marks;

            for (bool isKept : preview.GetRamPreviewFrameStatus())
                marks += isKept ? 'x' : '.';

            return marks;
        }

        bool wasFetching = false;
        Project& project = Project::GetInstance();
        Composition composition { 1 };
        Listener listener;
        // Comes last so that it goes first, before the listener and the composition it points to.
        PreviewRenderer preview;
    };
}

// The window doesn't wait for it, wherever it lies.
TEST_F (Previews, ShowASlowPictureWhenItHasCome)
{
    const auto file = test::temporaryFolder().getChildFile ("slow.png");
    std::vector<uint32_t> green (40 * 20, 0xff00ff00);
    media::writeStill (file, 'PNGf', { green.data(), 40, 20 }, {});

    for (const bool isNested : { false, true })
    {
        // The preview is unloaded before the layers it shows are deleted.
        preview.UnloadComposition();
        composition.DeleteAllLayers();
        auto& picture = *project.AddSource (SOURCE_TYPE::image);
        picture.file = file;
        composition.AddLayer (picture.id, Layer::plainLayer)->outPoint = 3;

        if (isNested)
        {
            const auto id = project.AddSource (SOURCE_TYPE::composition)->id;
            // The copy takes the picture along into a composition of its own. It has to be made
            // before the layers are deleted, and the outer one then shows only the nested one.
            auto inner = composition.CreateCopy();
            inner->SetSourceId (id);
            project.AddComposition (std::move (inner));
            composition.DeleteAllLayers();
            composition.AddLayer (id, Layer::plainLayer)->outPoint = 3;
        }

        // Back to zero in each round, or the repaint of the first would count for the second.
        listener.repaints = 0;
        const media::Patience patience (media::Patience::in (0));

        {
            // In a scope of its own: it must be gone before the wait below, which needs a decoder
            // for the picture.
            const test::BusyDecoders others;
            EXPECT_TRUE (preview.LoadComposition (&composition));
            EXPECT_NE (shownAt (50, 30), juce::Colour (0xff00ff00));
        }

        // A green pixel alone isn't enough; the window must also have been told to repaint.
        EXPECT_TRUE (test::pumpUntil ([&]
        {
            preview.RepaintCurrentFrame();
            return listener.repaints > 0 && shownAt (50, 30) == juce::Colour (0xff00ff00);
        })) << isNested;
        // Readers of this round may not reach into the next.
        EXPECT_TRUE (test::pumpUntil ([] { return ! LeftBehind::isAny(); }));
    }
}

TEST_F (Previews, ShowAPictureOnceItIsRepaired)
{
    auto& picture = *project.AddSource (SOURCE_TYPE::image);
    picture.file = test::temporaryFolder().getChildFile ("damaged.png");
    composition.AddLayer (picture.id, Layer::plainLayer)->outPoint = 3;
    ASSERT_TRUE (picture.file.replaceWithText ("no picture"));
    const media::Patience patience (media::Patience::in (0));

    {
        const test::BusyDecoders others;
        EXPECT_TRUE (preview.LoadComposition (&composition));
    }

    // Waits until the damaged file has been read to its end. Were it replaced sooner, the first
    // reading could already find the good picture and the case would be lost.
    EXPECT_TRUE (test::pumpUntil ([&] { return listener.repaints > 0 && ! LeftBehind::isAny(); }));
    std::vector<uint32_t> green (40 * 20, 0xff00ff00);
    media::writeStill (picture.file, 'PNGf', { green.data(), 40, 20 }, {});
    // Now the drawing itself may wait, so the picture can be checked at once without pumping.
    const media::Patience longer (media::Patience::in (60000));
    EXPECT_TRUE (preview.LoadComposition (&composition));
    EXPECT_EQ (shownAt (50, 30), juce::Colour (0xff00ff00));
}

// Whoever opened it would wait for the drive, and so would the window.
TEST_F (Previews, DoWithoutAPictureOnASilentDrive)
{
    const auto file = test::temporaryFolder().getChildFile ("silent.png");
    std::vector<uint32_t> green (40 * 20, 0xff00ff00);
    media::writeStill (file, 'PNGf', { green.data(), 40, 20 }, {});
    // Puts the old question back however the test ends, as it is shared by the whole program.
    const juce::ScopeGuard answering { [before = reachQuestion.load()] { reachQuestion = before; } };

    // The layer below is covered with a texture that lies there, too.
    auto texture = std::make_unique<ImageFillEffect>();
    texture->SetPreviewLocation (file.getParentDirectory().getFullPathName());
    texture->SetTextureName (file.getFileName());
    composition.GetLayerAt (0)->AddEffect (std::move (texture));

    auto& picture = *project.AddSource (SOURCE_TYPE::image);
    picture.file = file;
    auto& layer = *composition.AddLayer (picture.id, Layer::plainLayer);
    layer.outPoint = 3;
    // Moves the picture 20 to the right, so it covers the window from 50 on, and the textured
    // layer stays visible to the left of it.
    layer.transformation.position.value.x = 20;

    // Long enough that a picture can't be left out merely for lack of time.
    const media::Patience patience (media::Patience::in (60000));

    // The silent round comes first, before anything of the file could have been read and
    // remembered.
    for (const bool isSilent : { true, false })
    {
        // The plus turns the lambda into a plain function pointer, which has a common type with
        // nullptr.
        reachQuestion = ! isSilent ? nullptr : +[] (const char* path)
        {
            return (asksForReach || juce::MessageManager::existsAndIsCurrentThread()) && std::strstr (path, "silent.png") != nullptr;
        };
        EXPECT_TRUE (preview.LoadComposition (&composition));
        // The textured layer starts at frame 2.
        preview.RenderFrame (2);

        // 40 is the texture, 60 the picture: both are absent or both are there.
        for (const int x : { 40, 60 })
            EXPECT_EQ (shownAt (x, 30) == juce::Colour (0xff00ff00), ! isSilent) << x;
    }
}

TEST_F (Previews, ShowTheFrameInItsPlace)
{
    EXPECT_FALSE (preview.LoadComposition (nullptr));
    EXPECT_EQ (preview.GetRenderedCanvas (0), nullptr);

    // A source without a file must neither stop the loading nor cover what is below.
    auto& missing = *project.AddSource (SOURCE_TYPE::image);
    missing.file = test::temporaryFolder().getChildFile ("gone.png");
    composition.AddLayer (missing.id, Layer::plainLayer)->outPoint = 3;
    ASSERT_TRUE (preview.LoadComposition (&composition));
    EXPECT_EQ (shownAt (65, 30), juce::Colours::blue);

    preview.RenderFrame (2);
    EXPECT_EQ (shownAt (35, 30), juce::Colours::red);
    EXPECT_EQ (shownAt (65, 30), juce::Colours::blue);
    EXPECT_EQ (shownAt (25, 30), juce::Colours::black);

    // To the right and up: the frame now lies from 50 to 90 across and 5 to 25 down, so 55, 30 is
    // below it.
    preview.SetPan (20, 15);
    EXPECT_EQ (shownAt (55, 10), juce::Colours::red);
    EXPECT_EQ (shownAt (55, 30), juce::Colours::black);

    // Drawn smaller, but shown at the same size
    preview.SetOffScreenResolution (2);
    preview.RenderFrame (3);
    // Half of 40. The places asked for below are the same as at full size.
    EXPECT_EQ (preview.GetRenderedCanvas (3)->getWidth(), 20);
    EXPECT_EQ (shownAt (55, 10), juce::Colours::red);
    EXPECT_EQ (shownAt (75, 10), juce::Colours::blue);

    preview.RenderFrame (0);
    EXPECT_EQ (shownAt (55, 10), juce::Colours::blue);
}

TEST_F (Previews, TheSquaresBehindTheFrameStandStill)
{
    const juce::Colour grey (175, 175, 175);
    preview.SetCheckerBoardState (true);
    // The frame becomes 160 by 80 and still covers the three places at each pan.
    preview.SetZoom (4);
    ASSERT_TRUE (preview.LoadComposition (&composition));

    for (int pan : { 0, 3, 14 })
    {
        preview.SetPan (pan, -pan);
        // Neighbours 10 apart have different colours, so squares that moved with the frame would
        // change at least one of the three for some pan.
        EXPECT_EQ (shownAt (45, 55), grey) << pan;
        EXPECT_EQ (shownAt (55, 55), juce::Colours::white) << pan;
        EXPECT_EQ (shownAt (45, 45), juce::Colours::white) << pan;
    }
}

TEST_F (Previews, PlayEveryFrameAndKeepThem)
{
    ASSERT_TRUE (preview.LoadComposition (&composition));
    preview.EnableRamPreivews (true);
    preview.SetPlayRange (3, 2);
    // A range that ends before it starts leaves nothing behind, and an end of 99 is taken as the
    // last frame, 3.
    preview.SetPlayRange (1, 99);
    EXPECT_EQ (preview.GetCurrentframe(), 1);

    preview.Play();
    // Five are more than one round of three, so the later ones can come from memory.
    EXPECT_TRUE (test::pumpUntil ([&] { return listener.frames.size() >= 5; }));
    EXPECT_TRUE (preview.isFetchingFramesfromRam());
    preview.Stop();

    listener.frames.resize (5);
    EXPECT_EQ (listener.frames, (std::vector<int> { 2, 3, 1, 2, 3 }));
    EXPECT_EQ (preview.GetRamPreviewFrameStatus(), (std::vector<bool> { false, true, true, true }));
    // Stop goes back to the start of the range.
    EXPECT_EQ (preview.GetCurrentframe(), 1);
    EXPECT_EQ (listener.ends, 1);

    // An edit: the kept frames are those of before.
    composition.GetLayerAt (0)->visible = false;
    // Drops the kept frames. Without it frame 2 could come back as it was before the edit.
    preview.InitializeRamPreviews();
    preview.RenderFrame (2);
    EXPECT_EQ (shownAt (35, 30), juce::Colours::blue);
    EXPECT_FALSE (preview.isPlaying());
}

TEST_F (Previews, KeepFramesOnTheDiscWithoutLeavingAFile)
{
    preview.EnableRamPreivews (true);
    preview.UseDiscforRamPreviewing (true);
    // Leaves no room in memory, so every kept frame has to be on the disc.
    preview.SetRamPreviewLimit (0);
    ASSERT_TRUE (preview.LoadComposition (&composition));
    play (4);
    EXPECT_EQ (kept(), "xxxx");
    // The frames are there, yet the folder shows no file of that name.
    EXPECT_TRUE (DiscCache::getFolder().findChildFiles (juce::File::findFiles, false, "temprampreviews*").isEmpty());

    // What is shown now can only come from the disc.
    composition.GetLayerAt (0)->visible = false;
    preview.RenderFrame (2);
    preview.SetPlayRange (2, 3);
    play (2);
    EXPECT_TRUE (wasFetching);
    EXPECT_EQ (shownAt (35, 30), juce::Colours::red);
    EXPECT_EQ (shownAt (65, 30), juce::Colours::blue);

    RAMPreviewManager manager;
    manager.usesDisc = true;
    // One such frame has 3.6 thousand million bytes, more than an int can hold; a sum that wrapped
    // around could look small enough.
    EXPECT_FALSE (manager.Initialize (30000, 30000, 1 << 30));

    constexpr int side = 500, frameBytes = side * side * 4;
    // A frame has a million bytes, and 99 of every 100 that would fit are asked for. That is
    // refused as well, so some space has to stay free.
    EXPECT_FALSE (manager.Initialize (side, side, int (DiscCache::getFolder().getBytesFreeOnVolume() / frameBytes * 99 / 100)));
}

TEST_F (Previews, OneSlowDrawingCostsNeitherKeptFramesNorSharpThumbnails)
{
    const media::Patience asOfAWindow (media::Patience::in (60000));
    composition.GetLayerAt (0)->AddEffect (std::make_unique<SlowOnce>());
    preview.EnableRamPreivews (true);
    ASSERT_TRUE (preview.LoadComposition (&composition));
    // Taken after the loading, which may forget frames by itself.
    const int purges = listener.purges;
    play (4);
    // Makes sure that the slow drawing took place at all.
    EXPECT_TRUE (static_cast<SlowOnce*> (composition.GetLayerAt (0)->GetEffectAt (0))->wasSlow);
    EXPECT_EQ (kept(), "xxxx");
    EXPECT_EQ (listener.purges, purges);

    // Slow once more, now for the thumbnail, which still has to have its full width.
    static_cast<SlowOnce*> (composition.GetLayerAt (0)->GetEffectAt (0))->wasSlow = false;
    const auto thumbnail = OffscreenRenderer::create();
    ASSERT_TRUE (thumbnail->LoadComposition (&composition));
    EXPECT_EQ (thumbnail->GetRenderedCanvas (3)->getWidth(), composition.width);
}

TEST_F (Previews, AFullMemoryMakesRoomForTheWorkArea)
{
    composition.duration = 10;
    preview.EnableRamPreivews (true);
    // Room for four frames, at 4 bytes a pixel.
    preview.SetRamPreviewLimit (4 * 40 * 20 * 4);
    ASSERT_TRUE (preview.LoadComposition (&composition));

    EXPECT_EQ (play (7), (std::vector { 1, 2, 3, 4, 1, 2, 3 }));
    // Frames 0 to 3 fill the memory. Playing goes round among them and doesn't throw them out for
    // later ones.
    EXPECT_EQ (kept(), "xxxx......");

    preview.SetPlayRange (6, 8);
    play (4);
    // The range needs three places of the four, so 0, 1 and 2 had to go and 3 could stay.
    EXPECT_EQ (kept(), "...x..xxx.");
    EXPECT_TRUE (wasFetching);

    // Too long again: as many as fit from where it starts, and on from the range's beginning
    preview.SetPlayRange (0, 9);
    preview.RenderFrame (8);
    play (6);
    // 6, 7 and 8 were there already; 9 takes the place of 3, and nothing is left for the frames
    // from 0 on.
    EXPECT_EQ (kept(), "......xxxx");
}

TEST_F (Previews, PlayToTheEndOfAClipThatHasBecomeLonger)
{
    for (bool keeps : { false, true })
    {
        composition.duration = 4;
        preview.EnableRamPreivews (keeps);
        ASSERT_TRUE (preview.LoadComposition (&composition));
        // Longer only after the loading: the last frame is now 7, beyond all that was known then.
        composition.duration = 8;
        preview.SetPlayRange (5, 99);
        EXPECT_EQ (play (3), (std::vector { 6, 7, 5 }));
    }
}

TEST_F (Previews, EffectsWorkAtTheSizeThatIsShown)
{
    // Notes the width of the canvas an effect gets and the scale that goes with it.
    struct Probe : Effect
    {
        Probe() : Effect ({ "Probe", "Probe" }) {}
        void render (Canvas& canvas, const FrameContext& frame) override    { seen = { (float) canvas.getWidth(), frame.scale }; }
        juce::Point<float> seen;
    };

    auto& layer = *composition.GetLayerAt (0);
    auto& solid = *project.GetSourceWithId (layer.GetSourceId());
    solid.width = solid.height = 160;
    layer.transformation.scale.value = { 0.25, 0.25, 1 };
    layer.transformation.position.value.x = -20;
    layer.AddEffect (std::make_unique<Probe>());
    preview.SetOffScreenResolution (2);
    ASSERT_TRUE (preview.LoadComposition (&composition));
    preview.RenderFrame (2);

    // 160 pixels are shown at a quarter, then drawn at half: 160 / 4 / 2 = 20, and each pixel of
    // the canvas stands for 8 of the source.
    EXPECT_EQ (static_cast<Probe*> (layer.GetEffectAt (0))->seen, juce::Point<float> (20, 8));
    // The square's right edge is at 50. It stays there within 3 pixels although the layer was
    // drawn much smaller.
    EXPECT_EQ (shownAt (47, 30), juce::Colours::red);
    EXPECT_EQ (shownAt (53, 30), juce::Colours::blue);
    EXPECT_EQ (layer.getWidth(), 160);
}

// As without memory. The layers above the one that failed belong to no later frame.
TEST_F (Previews, AreRightAgainAfterOneHasFailed)
{
    struct Failing : Effect
    {
        Failing() : Effect ({ "Failing", "Failing" }) {}

        void render (Canvas&, const FrameContext&) override
        {
            if (fails)
                throw std::bad_alloc();
        }

        bool fails = false;
    };

    // A second square in the same place and the same frames, so that the two overlap wherever they
    // are shown.
    auto& solid = *project.AddSource (SOURCE_TYPE::solid);
    solid.width = solid.height = 20;
    solid.solidColor = juce::Colours::lime;
    auto& layer = *composition.AddLayer (solid.id, Layer::plainLayer);
    layer.inPoint = 2;
    layer.outPoint = 3;
    layer.transformation.position.value.x = -10;
    auto& lowest = *composition.GetLayerAt (1);
    lowest.AddEffect (std::make_unique<Failing>());
    auto& fails = static_cast<Failing*> (lowest.GetEffectAt (0))->fails;

    ASSERT_TRUE (preview.LoadComposition (&composition));
    preview.RenderFrame (2);
    const auto colour = shownAt (35, 30);
    fails = true;
    // The exception must not come out of here. What had been prepared for frame 3 is of no use to
    // the next drawing of frame 2.
    preview.RenderFrame (3);
    fails = false;
    preview.RenderFrame (2);
    EXPECT_EQ (shownAt (35, 30), colour);
}

// A document can ask for hundreds of heavy effects.
TEST_F (Previews, HaveFewerPixelsWhileTheyTakeTooLong)
{
    struct Heavy : Effect
    {
        explicit Heavy (int& counter) : Effect ({ "Heavy", "Heavy" }), applied (counter) {}

        void render (Canvas& canvas, const FrameContext&) override
        {
            constexpr int pixelsInMs = 4000;
            // The time grows with the area. At 400 by 400 it is 40 ms, for 80 effects 3200 ms; at
            // half the size 10 ms each, 800 ms together, which fits into the second allowed below.
            juce::Thread::sleep ((int) (canvas.getWidth() * canvas.getHeight()) / pixelsInMs);
            ++applied;
        }

        int& applied;
    };

    constexpr int wholeWidth = 640, numEffects = 80;
    composition.width = wholeWidth;
    composition.height = 400;
    auto& solid = *project.GetSourceWithId (composition.GetLayerAt (0)->GetSourceId());
    solid.width = solid.height = 400;
    int applied = 0;

    for (int i = 0; i < numEffects; ++i)
        composition.GetLayerAt (0)->AddEffect (std::make_unique<Heavy> (applied));

    const media::Patience asOfAWindow (media::Patience::in (1000));
    ASSERT_TRUE (preview.LoadComposition (&composition));
    const auto started = juce::Time::getMillisecondCounter();
    EXPECT_LT (preview.GetRenderedCanvas (2)->getWidth(), wholeWidth);
    // Less than one drawing with every pixel would need, the failed attempt included.
    EXPECT_LT (juce::Time::getMillisecondCounter() - started, 3000u);
    applied = 0;
    preview.GetRenderedCanvas (2);
    // Each effect ran once: the size found before is used straight away, without trying the whole
    // one again.
    EXPECT_EQ (applied, numEffects);

    // Each asks for the next one, until it has all again.
    listener.repaints = 0;

    for (auto* effect : composition.GetLayerAt (0)->GetAllEffects())
        effect->enabled = false;

    // Two requests lead on to finer drawings. The limit of 200 ends the loop should they never
    // come.
    for (int attempts = 200; attempts > 0 && listener.repaints < 2; --attempts)
        preview.RenderFrame (2);

    EXPECT_EQ (preview.GetRenderedCanvas (2)->getWidth(), wholeWidth);
}

// A first drawing has to wait for fonts and films, or the batch list renders beside it.
TEST (FewerPixels, AreAllThereAgainAfterOneSlowDrawing)
{
    const media::Patience asOfAWindow (media::Patience::in (60000));
    int msOfWhole = 1200, step = 0, attempts = 0;
    // The time falls with the square of the step: of 1200 ms a step of 2 leaves 300, a step of 4
    // leaves 75. What was drawn last stays in "step".
    const auto drawAt = [&] (int n)
    {
        step = n;
        const auto end = juce::Time::getMillisecondCounter() + (juce::uint32) (msOfWhole / (n * n));

        while (juce::Time::getMillisecondCounter() < end && ! media::shouldReadersEnd())
            juce::Thread::sleep (1);

        ++attempts;
    };

    FewerPixels pixels;
    pixels.draw (drawAt);
    EXPECT_EQ (step, 4);
    msOfWhole = 700;    // as on a slow machine

    // refine() tells whether a finer drawing is due; each round must draw before it asks again.
    while (pixels.refine())
        pixels.draw (drawAt);

    EXPECT_EQ (step, 1);

    // More is tried in vain, but not for ever; and again when the drawing has become lighter.
    const auto drawAll = [&] (int ofWhole, int ofHalf)
    {
        attempts = 0;

        do
            pixels.draw ([&] (int n) { msOfWhole = n == 1 ? ofWhole : 4 * ofHalf; drawAt (n); });
        while (pixels.refine());

        return step;
    };

    constexpr int usually = 6;    // with every pixel, every 4th, 2nd, all, 4th, 2nd
    EXPECT_GT (drawAll (2000, 100), 1);
    EXPECT_LE (attempts, 2 * usually);
    EXPECT_EQ (drawAll (80, 20), 1);
}

// A thumbnail of it can take minutes, and the window draws it all the same.
TEST_F (Previews, OfNestedCompositionsWaitForNoOtherThread)
{
    // Static, as neither the local class nor a lambda turned into a function pointer can use the
    // test's own variables.
    static std::atomic<int> numMade;
    static juce::WaitableEvent hasBegun, mayGoOn;

    struct Renderer : OffscreenRenderer
    {
        bool LoadComposition (Composition*) override         { return true; }
        bool SetOffScreenResolution (float) override         { return true; }

        const Canvas* GetRenderedCanvas (long) override
        {
            // Only the first renderer stops here, and it is the thumbnail's. Later ones return at
            // once.
            if (number == 1)
            {
                hasBegun.signal();
                mayGoOn.wait();
            }

            return &frame;
        }

        const int number = ++numMade;
        const Canvas frame { 8, 6, (short) 32 };
    };

    // Puts the usual maker back at the end of the test.
    const juce::ScopedValueSetter usual (OffscreenRenderer::create, +[]() -> std::unique_ptr<OffscreenRenderer>
    {
        return std::make_unique<Renderer>();
    });
    auto inner = composition.CreateCopy();
    MediaAttribute media;
    media.sourceId = project.AddSource (SOURCE_TYPE::composition)->id;
    inner->SetSourceId (media.sourceId);
    project.AddComposition (std::move (inner));
    CompositionImporter importer;
    ASSERT_TRUE (importer.initWithMedia (media));

    const auto draw = [&] { Canvas out (8, 6, (short) 32); importer.getFrameAtIndex (out, {}); };
    std::thread thumbnail (draw);
    // From here on the first renderer is certain to be in use by the other thread.
    EXPECT_TRUE (hasBegun.wait (60000));
    juce::WaitableEvent isShown;
    bool hasWaited = false;
    // Frees the thumbnail after ten seconds in any case, so that a window waiting for it makes the
    // test fail and not hang.
    std::thread decoder ([&] { hasWaited = ! isShown.wait (10000); mayGoOn.signal(); });

    {
        const media::Patience patience (media::Patience::in (0));
        const DrawingLimit limit (100);
        // Compared below: a frame drawn without the nested picture has to count as late.
        const auto timesLate = media::timesLate.load();
        draw();
        EXPECT_TRUE (limit.hasEnded());
        EXPECT_GT (media::timesLate, timesLate) << "no frame without it is kept";
    }

    importer.SetCanvasState (true);
    // Now without the short limit, and with the thumbnail still held up. It has to come back by
    // itself.
    draw();
    // Only after the drawing, or the decoder would let the thumbnail go too early and a wait would
    // stay hidden.
    isShown.signal();
    // It writes hasWaited and frees the thumbnail, so both are joined before the result is read.
    decoder.join();
    thumbnail.join();
    EXPECT_FALSE (hasWaited);
}

TEST_F (Previews, FollowTheEditsOfANestedComposition)
{
    const auto nest = [&] (Composition& inner)
    {
        inner.SetSourceId (project.AddSource (SOURCE_TYPE::composition)->id);
        // Copies size, length and rate only, through the base class; the layers stay what they
        // are.
        static_cast<CompositionSettings&> (inner) = composition;
        return inner.GetSourceId();
    };

    auto &middle = *project.AddComposition(), &innermost = *project.AddComposition();
    // Moves the red square itself into the innermost composition, so the outer one has none of its
    // own left.
    innermost.InsertLayerAt (composition.TakeLayer (0), 0);
    auto& asLayer = *middle.AddCompLayer();
    asLayer.SetSourceId (nest (innermost));
    asLayer.outPoint = 3;
    composition.AddLayer (nest (middle), Layer::plainLayer)->outPoint = 3;
    innermost.AddLayer (middle.GetSourceId(), Layer::plainLayer)->outPoint = 3;     // a circle

    ASSERT_TRUE (preview.LoadComposition (&composition));
    preview.RenderFrame (2);
    EXPECT_EQ (shownAt (35, 30), juce::Colours::red);

    // From 10 left of the centre to 10 right of it, two levels down. Repainting has to be enough,
    // without loading again.
    innermost.GetLayerAt (0)->transformation.position.value.x = 10;
    preview.RepaintCurrentFrame();
    EXPECT_EQ (shownAt (35, 30), juce::Colours::blue);
    EXPECT_EQ (shownAt (65, 30), juce::Colours::red);
}

// A blend from a stranger needs only a few layers for millions of pictures in pictures.
TEST_F (Previews, OpenACompositionOnceHoweverManyLayersShowIt)
{
    const int innermost = composition.GetLayerAt (0)->GetSourceId();
    int shown = innermost;

    // Four layers on each of 15 levels make 4 to the power of 15, over a thousand million ways
    // down to the one solid.
    for (int depth = 0; depth < 15; ++depth)
    {
        auto& next = *project.AddComposition();
        static_cast<CompositionSettings&> (next) = composition;

        for (int i = 0; i < 4; ++i)
            next.AddLayer (shown, Layer::plainLayer)->outPoint = 3;

        // The new source is what the next level shows.
        next.SetSourceId (shown = project.AddSource (SOURCE_TYPE::composition)->id);
    }

    EXPECT_TRUE (GraphicsRender::openSources (*project.GetCompositionOfSource (shown)));
    EXPECT_TRUE (isOfSource ({ "Source " + juce::String (innermost) + " " }, shown));
}

TEST_F (Previews, SoundKeepsToTheFrames)
{
    // 960 samples for each frame at 50 frames a second.
    constexpr int rate = 48000, frameSamples = rate / 50;
    composition.fps = 50;
    composition.duration = 20;

    // The louder the later: each frame has its own step.
    auto& source = *project.AddSource (SOURCE_TYPE::sound);
    source.file = test::temporaryFolder().getChildFile ("steps.wav");
    std::vector<juce::int16> pcm;

    // Step 3 has the value 3000 in all its samples; the tenth and last has 9000, well within 16
    // bits.
    for (int i = 0; i < 10 * frameSamples; ++i)
        pcm.push_back ((juce::int16) (i / frameSamples * 1000));

    media::SoundWriter writer (source.file, false, rate, 16, 1);
    writer.write (pcm.data(), (int) pcm.size());
    writer.close();

    auto& layer = *composition.AddAudioLayer (source.id);
    // Frame 5 plays step 0, frame 6 step 1, and so on to frame 12 with step 7.
    layer.startTime = layer.inPoint = 5;
    layer.outPoint = 12;
    layer.loopableMovie = false;

    juce::SharedResourcePointer<media::SoundOutput> output;
    output->prepareToPlay (frameSamples, rate);
    PreviewSound sound (composition);

    // Plays one frame further and gives its step: 3000 is 3000 / 32768 as a float, and times
    // 32.768 that is 3. It listens in the middle of the block, away from the borders of the steps,
    // and to the second channel, which the mono file has to fill as well.
    const auto next = [&]
    {
        juce::AudioBuffer<float> block (2, frameSamples);
        output->getNextAudioBlock (juce::AudioSourceChannelInfo (block));
        return juce::roundToInt (block.getSample (1, frameSamples / 2) * 32.768f);
    };

    sound.playFrom (4);
    ASSERT_TRUE (test::pumpUntil ([&] { return sound.isReady(); }));
    EXPECT_EQ (next(), 0);
    EXPECT_EQ (next(), 0);                      // the first step is silent
    EXPECT_EQ (next(), 1);

    sound.playFrom (7);                         // where it is: nothing happens
    EXPECT_EQ (next(), 2);

    sound.stop();
    EXPECT_EQ (next(), 0);

    // A drive that doesn't answer: the file is on loan, as for another computer, which gives it back later.
    const auto lent = source.file.getSiblingFile ("lent.wav");
    ASSERT_TRUE (source.file.copyFileTo (lent));
    source.file = lent;
    const int onLoan = open (lent.getFullPathName().toRawUTF8(), O_RDWR | O_CLOEXEC);
    // The system sends this signal when somebody opens the lent file, and by default it would end
    // the program. The handler has to be there before the lease.
    const auto before = signal (SIGIO, [] (int) {});

    if (fcntl (onLoan, F_SETLEASE, F_WRLCK) != 0)
        GTEST_SKIP() << "This drive lends no files.";

    {
        // Stopped and destroyed while the file is still being opened; neither may wait for it.
        PreviewSound left (composition);
        left.playFrom (11);
        EXPECT_EQ (next(), 0);
        left.stop();
    }

    EXPECT_TRUE (LeftBehind::isAny());          // the window has gone on
    PreviewSound slow (composition);
    slow.playFrom (11);
    EXPECT_TRUE (test::pumpUntil ([&] { return slow.GetAudioStatus() == 0; }));     // at first it may come at once, and nothing is said
    // Silence while it waits doesn't use up frames: it begins with frame 11 once the file is
    // there.
    EXPECT_EQ (next(), 0);

    // Gives the lease back, and the opening that waits for it can go on.
    close (onLoan);
    ASSERT_TRUE (test::pumpUntil ([&] { return slow.isReady(); }));
    signal (SIGIO, before);
    EXPECT_EQ (slow.GetAudioStatus(), -1);
    EXPECT_EQ (next(), 6);
    EXPECT_EQ (next(), 7);
    EXPECT_EQ (next(), 0);                      // past the layer's end
}
