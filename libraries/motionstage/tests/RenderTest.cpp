/*
 * Builds small compositions of 64 by 48 pixels in memory, draws them, and checks the pixels,
 * films, sounds and status codes that come out. Single frames are drawn directly by pixel(). Whole
 * renders go through a renderer that is loaded with the composition, given a range of frames and
 * started by News::outcome, which pumps messages until an end is told; framesOf then reads the
 * film back. The helpers share the fixture's composition and the Project singleton: a source is
 * added to the project first, and a layer then refers to it by id. The later tests run one
 * composition through four render modes and pin down where they agree and where they differ.
 */
#include <testkit/TestKit.h>
#include <mediagate/ImportManager.h>
#include <motionstage/preview/HWPreviewRenderer.h>
#include <motionstage/render/AggGraphicsRenderer.h>
#include <motionstage/render/GlDrawer.h>
#include <motionstage/render/MovieRenderers.h>
#include <motionstage/render/SoftwareDrawer.h>
#include <motionstage/scene/Project.h>
#include <platform/tests/Pictures.h>
#include "TestEffect.h"

#include <csignal>
#include <fstream>
#include <sys/resource.h>

namespace
{
    constexpr int width = 64, height = 48;

    class Renders : public testing::Test
    {
    protected:
        Renders()
        {
            composition.width = width;
            composition.height = height;
            composition.fps = 25;
        }

        // The project is a singleton, so it has to go with each test, or the next one would start
        // with the sources of this one.
        ~Renders() override     { Project::DestroyInstance(); }

        // Position 0 is the top. The reference is taken before the pointer is moved away, and
        // stays good only as long as the composition keeps the layer.
        Layer& addLayer (int sourceId, int position = 0)
        {
            auto layer = std::make_unique<Layer> (sourceId);
            // Far behind the short ranges drawn here, so that a layer ends early only where a test
            // sets its own out point.
            layer->outPoint = 999;
            auto& added = *layer;
            composition.InsertLayerAt (std::move (layer), position);
            return added;
        }

        // On top of the others
        Layer& addColour (juce::Colour colour, int w = width, int h = height)
        {
            auto& solid = *project.AddSource (SOURCE_TYPE::solid);
            solid.width = w;
            solid.height = h;
            solid.solidColor = colour;
            return addLayer (solid.id);
        }

        // Frames with their numbers in them, and alpha.
        Layer& addMovie (int frames)
        {
            auto& movie = *project.AddSource (SOURCE_TYPE::movie);
            // The id in the name keeps a second movie of the same test from overwriting the first.
            movie.file = folder.getChildFile ("source" + juce::String (movie.id) + ".mov");
            movie.width = width;
            movie.height = height;
            movie.duration = frames;
            movie.fps = 25;

            media::MovieWriter writer (movie.file, { .width = width, .height = height, .frameRate = 25 });
            for (int i = 0; i < frames; ++i)
                writer.addFrame (test::numbered (i, width, height).view());
            // The file must be complete before a renderer opens it.
            writer.close();
            return addLayer (movie.id);
        }

        // Two seconds long
        Source& addSound()
        {
            constexpr int rate = 48000, samples = 2 * rate;
            auto& sound = *project.AddSource (SOURCE_TYPE::sound);
            sound.file = folder.getChildFile ("sound.wav");
            media::SoundWriter writer (sound.file, false, rate, 16, 2);
            // Two channels lie interleaved, so 96000 samples take 192000 values. They are all
            // 1234, which makes the sound easy to recognise when it is read back.
            writer.write (std::vector<juce::int16> (2 * samples, 1234).data(), samples);
            writer.close();
            composition.AddAudioLayer (sound.id)->outPoint = 999;
            return sound;
        }

        // Draws one frame without a renderer or a file. Sources are opened at each call, as tests
        // add layers between two calls. The result is ARGB, so a shift by 24 leaves the alpha.
        uint32_t pixel (int x, int y, int frame = 0)
        {
            GraphicsRender::openSources (composition);
            AggDrawer drawer (composition, {});
            Canvas canvas;
            drawer.draw (frame, canvas);
            // The index below counts in rows of this width: (1, 1) is element 65. With a canvas of
            // another width it would name another pixel.
            EXPECT_EQ (canvas.getWidth(), width);
            return canvas.getFrameBuffer()[y * width + x];
        }

        // The caller has to keep the settings until the render has ended, as the renderer reports
        // its error code and message through them.
        QuickTimeOutputSettings movieSettings (const juce::String& name = "output.mov")
        {
            QuickTimeOutputSettings settings;
            settings._outputFileName = folder.getChildFile (name).getFullPathName();
            settings._fieldOption = NoField;
            settings._fps = 25;
            return settings;
        }

        const juce::File folder = test::temporaryFolder();
        Project& project = Project::GetInstance();
        Composition composition { 1 };
    };

    // What a renderer tells from its start to its end.
    struct News : OutputRenderer::Listener
    {
        explicit News (OutputRenderer& r) : renderer (&r)   { r.addChangeListener (this); }

        // A renderer that has gone already set the pointer to null through its last status, so
        // nothing is called on a dead object, whichever of the two ends first.
        ~News() override
        {
            if (renderer != nullptr)
                renderer->removeChangeListener (this);
        }

        void changeListenerCallback (const RenderStatus& status) override
        {
            all.push_back (status);

            if (status.code == RendererReleased)
                renderer = nullptr;
        }

        // Runs one render to its end and returns the last status. The list keeps growing over
        // several runs, so the count from before the start finds this run's first status. After a
        // run that told three statuses, the next one is checked at index 3.
        RenderStatusCode outcome (OutputSettings& settings)
        {
            const auto before = all.size();
            EXPECT_TRUE (renderer->StartRendering (settings));
            // Read without pumping: the start has to be told before StartRendering returns.
            EXPECT_EQ (all[before].code, RenderStarted);
            // Whatever is neither the start nor a written frame counts as an end, so failures are
            // returned to the test too instead of running into the time limit.
            EXPECT_TRUE (test::pumpUntil ([&] { return all.back().code != RenderStarted && all.back().code != RenderFrameWritten; },
                                          60000));
            return all.back().code;
        }

        OutputRenderer* renderer;
        std::vector<RenderStatus> all;
    };

    std::vector<test::Picture> framesOf (const juce::String& file)
    {
        // The inner parentheses are needed: without them this line would declare a function called
        // movie.
        media::MovieReader movie ((juce::File (file)));
        std::vector<test::Picture> frames;

        for (int i = 0; i < movie.info().frames; ++i)
        {
            // The picture is put in the list first and then filled through its view, which is used
            // up before the list can grow again and move its elements.
            frames.emplace_back (movie.info().width, movie.info().height);
            EXPECT_TRUE (movie.frame (i, frames.back().view()));
        }

        return frames;
    }
}

TEST_F (Renders, LayersInTheirOrder)
{
    // From the top: number, visible, out point, cut by the layer above
    struct Setting { bool visible; int out; bool isMatted; };
    // The frame asked for is 5. An out point of 5 still counts and 4 does not. A matte is taken
    // along for the layer below it even when it is hidden or over, as in the third case. A layer
    // left out takes the matte right above it along: in the fourth case the hidden layer 1 removes
    // layer 0, and in the last one layer 2 removes layer 1, after which layer 0 stands for itself.
    // At the top, the matte flag has no effect.
    const std::pair<std::vector<Setting>, std::vector<int>> cases[]
    {
        { {}, {} },
        { { { true, 9, false }, { true, 5, false }, { true, 4, false }, { false, 9, false } },  { 0, 1 } },
        { { { false, 0, false }, { true, 9, true }, { true, 9, false } },                       { 0, 1, 2 } },
        { { { true, 9, false }, { false, 9, true }, { true, 9, false } },                       { 2 } },
        { { { true, 9, false }, { true, 9, true }, { true, 9, true } },                         { 0, 1, 2 } },
        { { { true, 9, true }, { true, 9, false } },                                            { 0, 1 } },
        { { { true, 9, false }, { true, 9, true }, { true, 4, true } },                         { 0 } },
    };

    for (auto& [settings, expected] : cases)
    {
        composition.DeleteAllLayers();

        for (auto& s : settings)
        {
            // Inserting at the current size appends at the bottom, so a layer's index is its row
            // in the table. No source is needed, as only the order is asked for.
            auto& layer = addLayer (-1, composition.GetAllLayers().size());
            layer.visible = s.visible;
            layer.outPoint = s.out;
            layer.isTrackMatte = s.isMatted;
        }

        std::vector<int> order;
        for (auto* layer : GraphicsRender::organiseRenderOrder (composition, 5))
            order.push_back (layer->index);

        EXPECT_EQ (order, expected);
    }
}

TEST_F (Renders, LayersAreLaidOverEachOther)
{
    EXPECT_EQ (pixel (1, 1), 0u);

    // Small, and moved down to the right from the middle
    auto& blue = addColour (juce::Colours::blue, 16, 12);
    // Positions count from the middle of the frame, with y upwards. The centre comes to 32 + 16 =
    // 48 and 24 + 12 = 36, so the 16 by 12 layer covers columns 40 to 55 and rows 30 to 41.
    blue.transformation.position.value = { 16, -12, 0 };
    EXPECT_EQ (pixel (40, 30), 0xff0000ffu);
    EXPECT_EQ (pixel (39, 30), 0u);
    EXPECT_EQ (pixel (55, 41), 0xff0000ffu);
    EXPECT_EQ (pixel (56, 41), 0u);

    // Pixels twice as wide: half the width on the frame
    composition.pixelAspect = 2;
    // The offset shrinks as well as the width: the centre lies at 32 + 16 / 2 = 40 and the layer
    // is 8 pixels wide, which gives columns 36 to 43.
    EXPECT_EQ (pixel (36, 30), 0xff0000ffu);
    EXPECT_EQ (pixel (45, 30), 0u);
    composition.pixelAspect = 1;

    auto& grey = addColour (juce::Colour (0xff808080));
    grey.blendMode = BlendMultiply;
    // Blue times half is half blue. Where nothing lies below, there is nothing to multiply with
    // and the grey comes out unchanged.
    EXPECT_EQ (pixel (50, 35), 0xff000080u);
    EXPECT_EQ (pixel (5, 5), 0xff808080u);

    // A layer that fades in from nothing
    grey.blendMode = BlendNormal;
    for (auto [time, percent] : { std::pair { 0, 0 }, { 10, 100 } })
    {
        CGKeyFrame key;
        key.time = time;
        key.value = percent;
        grey.transformation.opacity.addKeyFrame (key);
    }
    EXPECT_EQ (pixel (50, 35, 0), 0xff0000ffu);
    // Halfway between the keys the opacity is 50 percent: red and green become 128 / 2 = 64, and
    // blue becomes (255 + 128) / 2, about 191.
    EXPECT_EQ (pixel (50, 35, 5), 0xff4040bfu);
    EXPECT_EQ (pixel (50, 35, 10), 0xff808080u);
    // Beside the blue layer the half opacity shows up in the alpha of the frame itself.
    EXPECT_EQ (pixel (5, 5, 5) >> 24, 128u);

    // Turned by 90 degrees around the upright axis there is nothing to be seen.
    grey.transformation.rotationY.value = juce::MathConstants<double>::halfPi;
    EXPECT_EQ (pixel (32, 5, 10), 0u);
}

TEST_F (Renders, TheLayerAboveIsTheMatte)
{
    auto& filled = addColour (juce::Colours::red);
    auto& matte = addColour (juce::Colour (0xff404040), width / 2, height);
    // Half as wide as the frame and moved left by a quarter of it, the matte covers columns 0 to
    // 31. So column 5 lies inside and column 60 outside.
    matte.transformation.position.value = { -width / 4.0, 0, 0 };
    filled.isTrackMatte = true;

    // The matte is opaque but dark: its alpha is 255 and its brightness 0x40 = 64, inverted 255 -
    // 64 = 191. Outside, the matte counts as 0, which the inverted modes turn into 255.
    const std::tuple<BlendMode, uint32_t, uint32_t> cases[] { { TrackMatteAlpha, 255, 0 }, { TrackMatteAlphaInverted, 0, 255 },
                                                              { TrackMatteLuma, 64, 0 }, { TrackMatteLumaInverted, 191, 255 } };

    for (auto [mode, inside, outside] : cases)
    {
        filled.trackMatte = mode;
        EXPECT_EQ (pixel (5, 5) >> 24, inside) << mode;
        EXPECT_EQ (pixel (60, 5) >> 24, outside) << mode;
    }
}

TEST_F (Renders, AMatteWithAMatteEndsWithItsOwnRange)
{
    addColour (juce::Colours::white);
    auto& filled = addColour (juce::Colours::red);
    composition.MoveLayer (0, 1);
    auto& matte = *composition.GetLayerAt (1);
    composition.InsertLayerAt (std::make_unique<Layer> (matte), 0);
    filled.isTrackMatte = matte.isTrackMatte = true;
    filled.trackMatte = matte.trackMatte = TrackMatteAlpha;
    matte.outPoint = 4;

    EXPECT_EQ (pixel (5, 5, 4), 0xffff0000);
    EXPECT_EQ (pixel (5, 5, 5), 0u);
}

TEST_F (Renders, AnEnlargedPictureKeepsItsPlace)
{
    struct Border : Effect
    {
        Border() : Effect ({ "Border", "Border" }) {}
        void render (Canvas& canvas, const FrameContext&) override      { canvas.growBounds (10, 10, 10, 10, true, 10, 100, 0x00ff00); }
    };

    auto& red = addColour (juce::Colours::red, 20, 8);
    red.AddEffect (std::make_unique<Border>());
    // The red layer of 20 by 8 covers columns 22 to 41 and rows 20 to 27. With 10 more on each
    // side the canvas begins at column 12 and row 10. The larger canvas has to be placed by its
    // grown bounds, or the red part would shift.
    EXPECT_EQ (pixel (22, 20), 0xffff0000);
    EXPECT_EQ (pixel (41, 27), 0xffff0000);
    EXPECT_EQ (pixel (21, 20), 0xff00ff00);
    EXPECT_EQ (pixel (12, 10), 0xff00ff00);
    EXPECT_EQ (pixel (11, 10), 0u);
}

//---- Whole renders

TEST_F (Renders, AnUntouchedMovieComesOutAsItWas)
{
    constexpr int frames = 40;
    addMovie (frames);
    auto settings = movieSettings();
    News* news = nullptr;
    // Lives outside the block below, so that it outlasts the renderer and still hears of its
    // release.
    std::unique_ptr<News> listener;

    {
        AggRenderer renderer;
        listener = std::make_unique<News> (renderer);
        news = listener.get();
        ASSERT_TRUE (renderer.LoadComposition (&composition));
        EXPECT_FALSE (renderer.SetRenderingRange (10, 5));
        // The end of the range is not part of it: 3 to 40 gives 37 frames, and a range that ends
        // before its start is refused.
        EXPECT_TRUE (renderer.SetRenderingRange (3, frames));
        EXPECT_EQ (news->outcome (settings), RenderCompleted);

        // Again with the same renderer, from the listener's end of the first one
        EXPECT_TRUE (renderer.SetRenderingRange (3, frames));
        EXPECT_EQ (news->outcome (settings), RenderCompleted);
    }

    // Told by the destructor itself, as no messages are pumped between the end of the block and
    // this line.
    EXPECT_EQ (news->all.back().code, RendererReleased);
    EXPECT_EQ (settings._error, EX_NO_ERROR);

    const auto written = framesOf (settings._outputFileName);
    ASSERT_EQ (written.size(), (size_t) frames - 3);

    for (int i = 0; i < frames - 3; ++i)
    {
        // Written frame i is movie frame i + 3. Fully transparent pixels come back as plain 0, so
        // whatever colour the test picture has there is cleared before comparing.
        auto expected = test::numbered (i + 3, width, height);
        std::replace_if (expected.words.begin(), expected.words.end(), [] (auto p) { return p >> 24 == 0; }, 0u);
        ASSERT_EQ (written[(size_t) i].words, expected.words) << i;
    }
}

TEST_F (Renders, ACompositionInsideAnother)
{
    // The movie lies in the inner one, which the outer one shows five frames later and at half its size.
    addMovie (30);
    // The copy has to be made before the layers are deleted, as it takes the movie layer with it.
    auto inner = composition.CreateCopy();
    inner->duration = 30;
    composition.DeleteAllLayers();

    auto& source = *project.AddSource (SOURCE_TYPE::composition);
    source.width = width;
    source.height = height;
    source.duration = -1;
    // This id ties the composition to the source that stands for it. It has to be set before the
    // project takes over the inner composition, since the pointer is empty afterwards.
    inner->SetSourceId (source.id);
    project.AddComposition (std::move (inner));

    auto& layer = addLayer (source.id);
    // The start time shifts the content and the in point hides what comes before it, so frame 5
    // shows the inner frame 0, and frames 0 to 4 stay empty.
    layer.startTime = layer.inPoint = 5;
    layer.transformation.scale.value = { 0.5, 0.5, 1 };

    auto settings = movieSettings();
    AggRenderer renderer;
    News news (renderer);
    ASSERT_TRUE (renderer.LoadComposition (&composition));
    renderer.SetRenderingRange (0, 30);
    EXPECT_EQ (news.outcome (settings), RenderCompleted);

    const auto written = framesOf (settings._outputFileName);
    ASSERT_EQ (written.size(), 30u);
    EXPECT_EQ (written[4].at (width / 2, height / 2), 0u);

    for (int i = 5; i < 30; ++i)
    {
        test::Picture shown (width / 2, height / 2);
        // Cuts out the middle, where the layer of half size lies: columns 16 to 47 and rows 12 to
        // 35. The first element copied is 12 * 64 + 16 = 784.
        for (int y = 0; y < shown.height; ++y)
            std::copy_n (written[(size_t) i].words.begin() + (height / 4 + y) * width + width / 4, shown.width, &shown.at (0, y));

        EXPECT_EQ (test::numberOf (shown), i - 5);
    }
}

TEST_F (Renders, FieldsAreTwoMomentsOfAFrame)
{
    // What counts frames is doubled for fields, but for keyframes.
    auto& layer = addMovie (40);
    // Counted in fields: the last one of movie frame 39 is 2 * 39 + 1 = 79.
    layer.outPoint = 2 * 39 + 1;
    layer.transformation.opacity.isPerFrame = true;
    for (int i = 0; i < 20; ++i)
    {
        CGKeyFrame key;
        key.time = i;
        key.value = 100 - i;
        layer.transformation.opacity.addKeyFrame (key);
    }

    auto settings = movieSettings();
    settings._fieldOption = UpperField;
    AggRenderer renderer;
    News news (renderer);
    ASSERT_TRUE (renderer.LoadComposition (&composition));
    renderer.SetRenderingRange (0, 20);
    EXPECT_EQ (news.outcome (settings), RenderCompleted);

    const auto written = framesOf (settings._outputFileName);
    // The range counts fields too, so 20 of them make 10 frames.
    ASSERT_EQ (written.size(), 10u);

    for (int i = 0; i < 10; ++i)
    {
        EXPECT_EQ (test::numberOf (written[(size_t) i]), i);
        // The keys stay in whole frames: frame 5 has 95 percent, an alpha of 242. Had the keys
        // been read in fields, it would have had about 90 percent.
        EXPECT_NEAR ((int) (written[(size_t) i].at (width - 1, 0) >> 24), 255 * (100 - i) / 100, 1);
    }

    // One frame alone shows the same picture in both fields.
    renderer.SetRenderingRange (8, 9);
    EXPECT_EQ (news.outcome (settings), RenderCompleted);
    ASSERT_EQ (framesOf (settings._outputFileName).size(), 1u);
    EXPECT_EQ (test::numberOf (framesOf (settings._outputFileName)[0]), 4);
}

TEST_F (Renders, SoundLiesInTheMovieOrBesideIt)
{
    addColour (juce::Colours::red);
    addSound();

    AggRenderer renderer;
    News news (renderer);
    ASSERT_TRUE (renderer.LoadComposition (&composition));
    // 25 frames at 25 per second cut one second out of the two seconds of sound.
    renderer.SetRenderingRange (0, 25);

    auto settings = movieSettings();
    settings._sampleRate = 96000;
    settings._bitsPerSample = 24;
    EXPECT_EQ (news.outcome (settings), RenderCompleted);
    media::SoundReader inMovie (juce::File (settings._outputFileName));
    EXPECT_EQ (inMovie.seconds(), 1);
    // The track in the movie gets no more than 48000, although 96000 was asked for. A file of its
    // own, as written below, keeps the higher rate.
    EXPECT_EQ (inMovie.sampleRate(), 48000);

    // The name is taken on purpose: the sound must go to output_1.wav and leave this file alone.
    folder.getChildFile ("output.wav").create();
    settings._separateAudio = true;
    // Settings are handed over by reference and the renderer may change them, so what the next run
    // depends on is set anew.
    settings._sampleRate = 96000;
    EXPECT_EQ (news.outcome (settings), RenderCompleted);
    EXPECT_FALSE (media::MovieReader (juce::File (settings._outputFileName)).info().hasSound);
    media::SoundReader beside (folder.getChildFile ("output_1.wav"));
    EXPECT_EQ (beside.seconds(), 1);
    EXPECT_EQ (beside.sampleRate(), 96000);
    // One sample holds a value for each of the two channels. Checking the second shows that both
    // were written.
    juce::int16 sample[2] {};
    EXPECT_EQ (beside.read (sample, 1), 1);
    EXPECT_EQ (sample[1], 1234);

    ImageSequenceOutputSettings pictures;    // that have no place for it
    pictures._outputFileName = folder.getChildFile ("Pictures").getFullPathName();
    pictures._fieldOption = NoField;
    pictures._sampleRate = 48000;
    pictures._bitsPerSample = 16;
    EXPECT_EQ (news.outcome (pictures), RenderCompleted);
    EXPECT_EQ (media::SoundReader (folder.getChildFile ("Pictures.wav")).seconds(), 1);

    // With nothing to be heard there is no such file.
    composition.GetAudioLayerAt (0)->visible = false;
    settings._separateAudio = true;
    EXPECT_EQ (news.outcome (settings), RenderCompleted);
    // output.wav and output_1.wav are taken by now, so this is the name that a further sound file
    // would have got.
    EXPECT_FALSE (folder.getChildFile ("output_2.wav").exists());

    composition.GetAudioLayerAt (0)->visible = true;
    settings._separateAudio = true;
    settings._bitsPerSample = 12;       // no writer takes this
    EXPECT_EQ (news.outcome (settings), RenderFailed);
}

// Several pictures are under way at once, and an effect can make each of them as large as the memory allows.
TEST_F (Renders, DrawOnePictureAfterTheOtherWhenMemoryIsShort)
{
    // Stands in for a picture that fits into memory only once: whoever renders while another one
    // is under way gets bad_alloc. The renderers have to survive this by drawing their pictures
    // one at a time.
    struct Large : Effect
    {
        explicit Large (std::atomic<int>& all) : Effect ({ "Large", "Large" }), underWay (all) {}

        void render (Canvas&, const FrameContext&) override
        {
            // Made before the count goes up, so that it goes down again on either way out, the
            // exception included. A count left too high would make each later attempt fail as
            // well.
            const juce::ScopeGuard end { [this] { --underWay; } };

            if (++underWay > 1)
                throw std::bad_alloc();

            // Keeps the effect busy long enough for pictures drawn at the same time to meet.
            juce::Thread::sleep (50);
        }

        std::atomic<int>& underWay;
    };

    std::atomic<int> underWay { 0 };

    for (int i = 0; i < 4; ++i)
        addColour (juce::Colours::red).AddEffect (std::make_unique<Large> (underWay));

    const auto film = std::make_unique<AggRenderer>();
    const auto still = std::make_unique<AggGraphicsRenderer>();

    for (auto* renderer : std::initializer_list<OutputRenderer*> { film.get(), still.get() })
    {
        // Fresh for each renderer, so that an error message from the first is not mistaken for one
        // of the second.
        auto settings = movieSettings();
        News news (*renderer);
        ASSERT_TRUE (renderer->LoadComposition (&composition));
        renderer->SetRenderingRange (0, 3);
        EXPECT_EQ (news.outcome (settings), RenderCompleted) << settings._errorMsg;
        EXPECT_EQ (framesOf (settings._outputFileName).size(), 3u);
    }
}

//---- Endings

TEST_F (Renders, CancelEndsWithTheFrameInWork)
{
    struct Slow : Effect
    {
        Slow() : Effect ({ "Slow", "Slow" }) {}
        void render (Canvas&, const FrameContext&) override     { juce::Thread::sleep (30); }
    };

    addMovie (10).AddEffect (std::make_unique<Slow>());
    auto settings = movieSettings();
    auto renderer = std::make_unique<AggRenderer>();
    News news (*renderer);
    ASSERT_TRUE (renderer->LoadComposition (&composition));
    // So long that only the cancelling can end it.
    renderer->SetRenderingRange (0, 1000000);
    renderer->StartRendering (settings);
    // Waits for a first written frame, as the file is expected to hold at least one at the end.
    EXPECT_TRUE (test::pumpUntil ([&] { return news.all.back().code == RenderFrameWritten; }));

    const auto start = juce::Time::getMillisecondCounter();
    // The destructor cancels and waits. With 30 milliseconds a frame, the limit below leaves room
    // for the frames in work, but not for much of the range.
    renderer = nullptr;
    EXPECT_LT (juce::Time::getMillisecondCounter() - start, 500u);
    // A status still waiting in the queue would arrive now, behind the release, and the next line
    // would notice it.
    test::pumpPosted();
    EXPECT_EQ (news.all.back().code, RendererReleased);
    EXPECT_FALSE (framesOf (settings._outputFileName).empty());
}

TEST_F (Renders, AListenerMayDeleteItsRenderer)
{
    struct Owner : OutputRenderer::Listener
    {
        // The renderer is destroyed inside its own call to the listener, so it must not touch its
        // members once this returns. Its release is told from within the deletion, which is why
        // that code follows RenderCompleted directly in the list. The code has to be stored before
        // the deletion to keep this order.
        void changeListenerCallback (const RenderStatus& status) override
        {
            codes.push_back (status.code);

            if (status.code == RenderCompleted)
                renderer = nullptr;
        }

        std::unique_ptr<AggRenderer> renderer = std::make_unique<AggRenderer>();
        std::vector<RenderStatusCode> codes;
    };

    addColour (juce::Colours::red);
    auto settings = movieSettings();
    Owner owner;
    owner.renderer->addChangeListener (&owner);
    ASSERT_TRUE (owner.renderer->LoadComposition (&composition));
    owner.renderer->SetRenderingRange (0, 1);
    owner.renderer->StartRendering (settings);
    EXPECT_TRUE (test::pumpUntil ([&] { return owner.renderer == nullptr; }));
    EXPECT_EQ (owner.codes, (std::vector { RenderStarted, RenderFrameWritten, RenderCompleted, RendererReleased }));
}

// The drive takes no more of the file when the last frame or its end is written.
TEST_F (Renders, AFailureAtTheVeryEndIsReported)
{
    addMovie (30);
    AggRenderer renderer;
    News news (renderer);
    ASSERT_TRUE (renderer.LoadComposition (&composition));
    renderer.SetRenderingRange (0, 30);
    auto settings = movieSettings();
    // Uncompressed, so that each run needs the same number of bytes and the size of the first can
    // serve as the measure for the others.
    settings._mec.codec = 'raw ';
    EXPECT_EQ (news.outcome (settings), RenderCompleted);
    const auto size = juce::File (settings._outputFileName).getSize();

    rlimit before {};
    getrlimit (RLIMIT_FSIZE, &before);
    // By default this signal ends the process when a file grows past the limit. Ignored, the write
    // fails with an error that the renderer can report.
    const auto handler = signal (SIGXFSZ, SIG_IGN);

    // From a single byte up to 64 * 48 * 4 = 12288, the size of a whole frame with alpha.
    for (auto missing : { 1, 100, width * height * 4 })
    {
        // Only the soft limit goes down. The hard one stays, or the process could not raise the
        // limit again without privileges.
        const rlimit small { (rlim_t) (size - missing), before.rlim_max };
        setrlimit (RLIMIT_FSIZE, &small);
        const auto outcome = news.outcome (settings);
        // Lifted before the check, as the limit holds for each file the process writes, a log of
        // the tests included.
        setrlimit (RLIMIT_FSIZE, &before);
        EXPECT_EQ (outcome, RenderFailed) << missing;
    }

    signal (SIGXFSZ, handler);

    settings._mec.codec = 'SVQ3';
    EXPECT_EQ (news.outcome (settings), RenderFailed);
    EXPECT_TRUE (settings._errorMsg.contains ("SVQ3"));

    // After a failure it can be used again.
    settings._mec.codec = 'rle ';
    EXPECT_EQ (news.outcome (settings), RenderCompleted);
}

TEST_F (Renders, AMissingSourceIsRefused)
{
    AggRenderer renderer;
    EXPECT_FALSE (renderer.LoadComposition (nullptr));

    auto& layer = addMovie (1);
    EXPECT_TRUE (renderer.LoadComposition (&composition));
    renderer.UnloadComposition();
    // Unloaded first, so that the next load has to look for the file again.
    project.GetSourceWithId (layer.GetSourceId())->file.deleteFile();
    EXPECT_FALSE (renderer.LoadComposition (&composition));
    // A hidden layer is not drawn, so its missing file does not stand in the way.
    layer.visible = false;
    EXPECT_TRUE (renderer.LoadComposition (&composition));
}

//---- Stills

TEST_F (Renders, AStillOpensOneSourceAfterTheOther)
{
    for (auto colour : { juce::Colours::red, juce::Colours::lime, juce::Colours::blue })
        addColour (colour, width, height / 2).transformation.opacity.value = 50;

    ImageSequenceOutputSettings settings;
    settings._outputFileName = folder.getChildFile ("Still").getFullPathName();

    AggGraphicsRenderer renderer;
    News news (renderer);
    ASSERT_TRUE (renderer.LoadComposition (&composition));
    renderer.SetRenderingRange (0, 1);
    EXPECT_EQ (news.outcome (settings), RenderCompleted);

    const auto still = media::readStill (folder.getChildFile ("Still/Still_00000.png"));
    // Row 24, column 0, where three layers of 50 percent cover each other. The alpha is 1 - 0.5 *
    // 0.5 * 0.5 = 0.875, or 0xe0. Their shares are 0.5 for blue at the top, 0.25 for green and
    // 0.125 for red; divided by 0.875 they give 0x91, 0x48 and 0x24, as the file stores colours
    // not multiplied by alpha.
    EXPECT_EQ (still.pixels[(size_t) (height / 2 * width)], 0xe0244891u);
    // The layers are only half as high as the frame, so the first row stays empty.
    EXPECT_EQ (still.pixels[0], 0u);

    // No source may be left open after the render, or a still of many layers would hold them all
    // in memory.
    for (auto* layer : composition.GetAllLayers())
        EXPECT_FALSE (ImportManager::GetInstance().HasImporter (layer->GetSourceId()));
}

TEST_F (Renders, AStillWithoutItsPictureFails)
{
    addColour (juce::Colours::red, width, height);
    auto& source = *project.AddSource (SOURCE_TYPE::image);
    source.file = folder.getChildFile ("damaged.png");
    // The file exists, so loading the composition succeeds, and the damage shows only when the
    // picture is read during the render.
    source.file.replaceWithText ("no picture");
    addLayer (source.id);

    ImageSequenceOutputSettings settings;
    settings._outputFileName = folder.getChildFile ("Still").getFullPathName();

    AggGraphicsRenderer renderer;
    News news (renderer);
    ASSERT_TRUE (renderer.LoadComposition (&composition));
    renderer.SetRenderingRange (0, 1);
    EXPECT_EQ (news.outcome (settings), RenderSourceFailed);
    EXPECT_EQ (settings._errorMsg, "damaged.png: The picture cannot be read: its format is not known.");
}

// The process ids that Linux lists as children of the main thread, as the thread has the same id
// as the process. Children of other threads are not in the list. If the file cannot be opened, the
// result is empty.
static std::vector<int> startedBy (int process)
{
    const auto id = std::to_string (process);
    std::ifstream list ("/proc/" + id + "/task/" + id + "/children");
    return { std::istream_iterator<int> (list), {} };
}

// Some films and sounds end whatever reads them, or the system does, as there is no memory.
TEST_F (Renders, AFilmOrSoundThatNothingCanReadAnyMoreFails)
{
    const auto& film = *project.GetSourceWithId (addMovie (30).GetSourceId());
    auto settings = movieSettings();
    const auto renderer = MovieRenderer::create (MovieRenderer::software);
    News news (*renderer);
    ASSERT_TRUE (renderer->LoadComposition (&composition));
    renderer->SetRenderingRange (0, 30);
    // The processes between this one and the readers: they start the readers, which are therefore
    // found as their children.
    const auto makers = startedBy (getpid());
    const auto limitReaders = [&] (rlim_t bytes)    // or they end
    {
        // A process inherits the limits of the one that starts it. So the limit is set on the
        // maker, and the readers already running, which have the old one, are killed to make way
        // for new ones. The hard limit stays infinite, so that a later call can raise the soft one
        // again.
        for (const int maker : makers)
        {
            const rlimit limit { bytes, RLIM_INFINITY };
            EXPECT_EQ (prlimit (maker, RLIMIT_FSIZE, &limit, nullptr), 0);

            for (const int reader : startedBy (maker))
                kill (reader, SIGKILL);
        }
    };

    // Without such processes there is nothing to limit or to kill.
    if (makers.empty())
        GTEST_SKIP() << "the program reads films itself";

    constexpr rlim_t forTheirStart = 1 << 20;
    limitReaders (forTheirStart);
    EXPECT_EQ (news.outcome (settings), RenderSourceFailed);
    EXPECT_TRUE (settings._errorMsg.startsWith (film.file.getFileName() + ": The file can't be read")) << settings._errorMsg;
    // A failed render leaves no part of a film behind.
    EXPECT_FALSE (juce::File (settings._outputFileName).exists());

    // With the film hidden, the sound is the only thing left that can fail, and the message has to
    // name its file instead.
    composition.GetLayerAt (0)->visible = false;
    const auto& sound = addSound();
    EXPECT_EQ (news.outcome (settings), RenderSourceFailed);
    EXPECT_TRUE (settings._errorMsg.startsWith (sound.file.getFileName() + ": The file can't be read")) << settings._errorMsg;
    // This also ends the readers that still have the small limit. The same renderer then has to
    // recover without being loaded again.
    limitReaders (RLIM_INFINITY);
    EXPECT_EQ (news.outcome (settings), RenderCompleted);
}

TEST_F (Renders, ASinglePictureKeepsItsColourProfile)
{
    auto& source = *project.AddSource (SOURCE_TYPE::image);
    source.file = folder.getChildFile ("picture.tif");
    auto picture = test::numbered (3, width, height);
    media::writeStill (source.file, TiffSequence, picture.view(), {}, 72, test::colourProfile());
    addLayer (source.id);

    ImageSequenceOutputSettings settings;
    settings._outputFileName = folder.getChildFile ("Still").getFullPathName();
    settings.SetImageSequenceType (TiffSequence);

    AggGraphicsRenderer renderer;
    News news (renderer);
    ASSERT_TRUE (renderer.LoadComposition (&composition));
    renderer.SetRenderingRange (0, 1);
    EXPECT_EQ (news.outcome (settings), RenderCompleted);
    EXPECT_EQ (media::readStill (folder.getChildFile ("Still/Still_00000.tif")).iccProfile, test::colourProfile());

    // A second layer, however small, makes the frame a mixture that no longer has the profile of
    // one picture. The settings are the same as before, so a profile from the first run would show
    // here.
    addColour (juce::Colours::red, 1, 1);
    EXPECT_EQ (news.outcome (settings), RenderCompleted);
    EXPECT_TRUE (settings._colorProfHandle.isEmpty());
}

//---- The render modes

namespace
{
    constexpr MovieRenderer::Mode allModes[] { MovieRenderer::hardware, MovieRenderer::software, MovieRenderer::workerThread,
                                               MovieRenderer::antiGrain };

    // The largest difference in any one of the four channels, not their sum: 0xff643219 and
    // 0xff643299 differ only in blue, by 0x99 - 0x19 = 128.
    int distance (uint32_t a, uint32_t b)
    {
        int largest = 0;

        for (int shift = 0; shift < 32; shift += 8)
            largest = std::max (largest, std::abs ((int) (a >> shift & 255) - (int) (b >> shift & 255)));

        return largest;
    }

    struct RenderModes : Renders
    {
        std::vector<test::Picture> render (MovieRenderer::Mode mode, int frames = 1, int depth = 32)
        {
            // The counter gives each render a file of its own within a test.
            auto settings = movieSettings ("mode" + juce::String (++renders) + ".mov");
            settings._mec.depth = depth;
            const auto renderer = MovieRenderer::create (mode);
            EXPECT_TRUE (renderer->LoadComposition (&composition));
            renderer->SetRenderingRange (0, frames);
            // The listener is a temporary: it signs off at the end of this statement, while the
            // renderer still exists.
            EXPECT_EQ (News (*renderer).outcome (settings), RenderCompleted);
            return framesOf (settings._outputFileName);
        }

        // Covers the columns from left up to, but not including, right. For 32 and 48 the layer is
        // 16 wide and moved by (32 + 48 - 64) / 2 = 8, which puts its centre at 40. The division
        // is in whole numbers, so the two should have an even sum.
        Layer& addColumn (uint32_t colour, int left, int right, int rows = height)
        {
            auto& layer = addColour (juce::Colour (colour), right - left, rows);
            layer.transformation.position.value.x = (left + right - width) / 2;
            return layer;
        }

        int renders = 0;
    };
}

TEST_F (RenderModes, DifferInWhatTheyKnow)
{
    composition.bgColor = juce::Colours::white;
    addColumn (0xffc86432, 0, 40);
    addColumn (0xff808080, 8, 16).blendMode = BlendMultiply;

    auto& cut = addColumn (0xff0000ff, 16, 24);
    cut.isTrackMatte = true;
    cut.trackMatte = TrackMatteLuma;
    // Hidden, but still the matte of the blue column below it.
    addColumn (0xff808080, 16, 24).visible = false;

    addColumn (0xff00ff00, 32, 48).preserveTransparency = true;
    addColumn (0xff808080, 24, 28).blendMode = BlendSaturation;     // the card has no program for it

    // The columns are indexed by the mode's own value, so the modes have to be numbered 0 to 3 in
    // the order of allModes. In the multiplied column, 0xc8, 0x64 and 0x32 are halved; the matte
    // mixes blue half and half with the bottom, giving 0x19 + 0x80 = 0x99. The worker thread
    // ignores both and shows the grey layers as they are. Only the hardware keeps the green off
    // the empty part, and the first two modes leave the background's white in transparent pixels.
    struct { const char* what; int x; uint32_t inMode[4]; } places[]
    {
        { "bottom",                 4, { 0xffc86432, 0xffc86432, 0xffc86432, 0xffc86432 } },
        { "multiplied",            12, { 0xff643219, 0xff643219, 0xff808080, 0xff643219 } },
        { "matte",                 20, { 0xff643299, 0xff643299, 0xff808080, 0xff643299 } },
        { "preserved, inside",     36, { 0xff00ff00, 0xff00ff00, 0xff00ff00, 0xff00ff00 } },
        { "preserved, outside",    44, { 0x00ffffff, 0xff00ff00, 0xff00ff00, 0xff00ff00 } },
        { "beside all",            60, { 0x00ffffff, 0x00ffffff, 0x00000000, 0x00000000 } }
    };

    // The reference comes from AggDrawer. It must differ from the plain grey, or the comparison
    // below could not tell a blended layer from one just laid on top.
    const auto desaturated = pixel (26, 20);
    EXPECT_NE (desaturated, 0xff808080);

    for (auto mode : allModes)
    {
        const auto frame = render (mode).at (0);

        for (auto& place : places)
            EXPECT_LE (distance (frame.at (place.x, 20), place.inMode[mode]), 2)
                << place.what << " in mode " << mode << ": " << std::hex << frame.at (place.x, 20);

        EXPECT_EQ (frame.at (26, 20), mode == MovieRenderer::workerThread ? 0xff808080 : desaturated) << mode;
        // Without an alpha channel the background becomes visible: white in the hardware and
        // software modes, black in the other two.
        EXPECT_EQ (render (mode, 1, 24).at (0).at (60, 20), mode <= MovieRenderer::software ? 0xffffffff : 0xff000000) << mode;
    }
}

TEST_F (RenderModes, CopyOrBlendTheBottomLayerAndFinishTheFrame)
{
    auto& bottom = addColour (juce::Colours::red);
    bottom.blendMode = BlendStencilAlpha;
    bottom.transformation.opacity.value = 50;
    composition.GetCompositeLayer()->AddEffect (Effect::getEffectByName ("ADBE Invert"));

    // The first two modes copy the bottom layer without its blend mode and then apply the
    // composite layer's effect: half transparent red is inverted to cyan.
    EXPECT_LE (distance (render (MovieRenderer::hardware).at (0).at (5, 5), 0x8000ffff), 1);
    EXPECT_LE (distance (render (MovieRenderer::software).at (0).at (5, 5), 0x8000ffff), 1);
    // Still red: the worker thread applies neither the blend mode nor the effect on the whole
    // frame.
    EXPECT_LE (distance (render (MovieRenderer::workerThread).at (0).at (5, 5), 0x80ff0000), 1);
    // Here the blend mode counts for the bottom layer too, and a stencil on an empty frame leaves
    // nothing.
    EXPECT_EQ (render (MovieRenderer::antiGrain).at (0).at (5, 5) >> 24, 0u);
}

TEST_F (RenderModes, AgreeOnWhereALayerLiesAndOnItsFrames)
{
    auto& layer = addMovie (4);
    auto last = test::numbered (3, width, height).words;
    std::ranges::replace_if (last, [] (uint32_t p) { return p >> 24 == 0; }, 0u);

    // A film that is neither moved nor scaled has to come through each mode without a single
    // changed bit.
    for (auto mode : allModes)
        EXPECT_EQ (render (mode, 4).at (3).words, last) << mode;

    composition.pixelAspect = 1.2;
    layer.transformation.position.value = { 5, -3, 0 };
    layer.transformation.scale.value = { 1.6, 1.4, 1 };
    layer.transformation.rotationZ.value = 0.3;
    // With the layer scaled and turned, the modes may round differently, so one of them serves as
    // the measure and small differences are allowed.
    const auto expected = render (MovieRenderer::antiGrain).at (0);

    for (auto mode : allModes)
    {
        const auto frame = render (mode).at (0);

        for (auto [x, y] : { std::pair { 30, 8 }, { 45, 14 }, { 20, 10 }, { 30, 38 } })
            EXPECT_LE (distance (frame.at (x, y), expected.at (x, y)), 3) << mode << " at " << x << ", " << y;
    }
}

TEST_F (RenderModes, SmoothTheEdgesOfATurnedLayer)
{
    addColour (juce::Colours::red, 30, 20).transformation.rotationZ.value = 0.4;

    for (auto mode : allModes)
    {
        const auto frame = render (mode).at (0);
        // Counts partly covered pixels, with an alpha from 21 to 234. A hard edge would have none,
        // while the outline of 30 by 20 is long enough for far more than 40.
        const auto soft = std::ranges::count_if (frame.words, [] (uint32_t p) { return p >> 24 > 20 && p >> 24 < 235; });
        EXPECT_GT (soft, 40) << mode;
        EXPECT_EQ (frame.at (32, 24), 0xffff0000) << mode;
    }
}

TEST_F (RenderModes, SoftwareGivesThePixelsOfTheSoftwareDevice)
{
    composition.bgColor = juce::Colour (0xff102030);
    auto& place = addMovie (1).transformation;
    place.opacity.value = 70;
    GraphicsRender::openSources (composition);
    const auto device = std::make_shared<media::OffscreenGl> (width, height, media::OffscreenGl::Device::software, 1);

    // Half a pixel aside, reduced, turned, mirrored, in perspective, and reaching behind the camera
    struct { double x, scaleX, scaleY, turn, tilt; } placings[] { { 3.5, 1, 1, 0, 0 }, { 2, 0.6, 0.45, 0, 0 }, { 0, 0.8, 0.8, 0.4, 0 },
                                                                  { 1, -0.7, 1.3, 2, 0 }, { 0, 0.9, 0.9, 0.2, 0.7 }, { 0, 6, 1, 0, 1.2 } };

    for (auto& p : placings)
    {
        place.position.value = { p.x, p.x, 0 };
        place.scale.value = { p.scaleX, p.scaleY, 1 };
        place.rotationZ.value = p.turn;
        place.rotationY.value = p.tilt;

        Canvas ours, theirs;
        SoftwareDrawer (composition, {}).draw (0, ours);
        GlDrawer (composition, {}, GlDrawer::Use::preview, device).draw (0, theirs);
        int different = 0, shown = 0;

        // At the edges the device counts fewer places in a pixel.
        const auto isInside = [&] (int i)
        {
            const auto* pixels = theirs.getFrameBuffer();
            // What lies above the first row or below the last counts as empty, so pixels shown in
            // those rows are taken for edges and left out.
            const auto isEmpty = [=] (int at) { return at < 0 || at >= width * height || pixels[at] >> 24 == 0; };

            // A pixel is compared only if its eight neighbours are shown or empty just as it is.
            // Empty areas are compared as well, so a layer drawn in the wrong place is still
            // noticed.
            for (int y : { -width, 0, width })
                for (int x : { -1, 0, 1 })
                    if (isEmpty (i + x + y) != isEmpty (i))
                        return false;

            return true;
        };

        for (int i = 0; i < width * height; ++i)
        {
            different += isInside (i) && distance (ours.getFrameBuffer()[i], theirs.getFrameBuffer()[i]) > 3;
            shown += ours.getFrameBuffer()[i] >> 24 != 0;
        }

        EXPECT_EQ (different, 0) << "placing " << &p - placings;
        // Two empty pictures would agree as well, so part of the layer has to be on the frame.
        EXPECT_GT (shown, 200);
    }
}

TEST_F (RenderModes, ASourceTooLargeForTheCardIsLeftToSoftware)
{
    // Too wide by two pixels and only two rows high, so it is the side length that is refused and
    // not the amount of memory.
    addColour (juce::Colours::red, media::OffscreenGl::probe().maxTexture + 2, 2);
    composition.duration = 1;

    // The refusal has to come from loading, before anything is drawn, so that a caller can still
    // turn to software.
    EXPECT_FALSE (HWOutputRenderer().LoadComposition (&composition));
    EXPECT_FALSE (HWPreviewRenderer().LoadComposition (&composition));
    EXPECT_EQ (render (MovieRenderer::software).at (0).at (10, height / 2), 0xffff0000);

    SWPreviewRenderer preview;
    ASSERT_TRUE (preview.LoadComposition (&composition));
    EXPECT_EQ (preview.GetRenderedCanvas (0)->getFrameBuffer()[height / 2 * width], 0xffff0000);
}

TEST_F (RenderModes, SixtyFramesASecondFollowACustomStretch)
{
    auto& layer = addMovie (30);
    project.GetSourceWithId (layer.GetSourceId())->fps = project.GetSourceWithId (layer.GetSourceId())->nativeFps = 60;
    layer.useCustomStretch = true;

    // Eleven frames, so that number 10 is the last. With a custom stretch, frames are counted one
    // to one; by the rates alone, 60 against 25, frame 24 would be shown.
    EXPECT_EQ (test::numberOf (render (MovieRenderer::software, 11).at (10)), 10);
    layer.stretch = 50;
    // Half as long means twice as fast: 10 * 100 / 50 = 20, still within the 30 frames of the
    // movie.
    EXPECT_EQ (test::numberOf (render (MovieRenderer::software, 11).at (10)), 20);
}
