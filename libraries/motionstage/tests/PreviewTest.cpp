#include <motionstage/preview/PreviewRenderer.h>
#include <motionstage/scene/Project.h>
#include <platform/media/Movie.h>
#include <testkit/TestKit.h>

namespace
{
    struct Listener : RenderProgress
    {
        void CompletedRendering() override                  { ++ends; }
        void RenderingStatus (int frame, float) override    { frames.push_back (frame); }

        std::vector<int> frames;
        int ends = 0;
    };

    // A red square that covers the left half from frame 2 on.
    class Previews : public testing::Test
    {
    protected:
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
            layer.outPoint = 3;
            layer.transformation.position.value.x = -10;

            preview.setSize (100, 60);
            preview.SetZoom (1);
            preview.SetCheckerBoardState (false);
            preview.renderProgress = &listener;
        }

        ~Previews() override
        {
            preview.UnloadComposition();
            Project::DestroyInstance();
        }

        juce::Colour shownAt (int x, int y)     { return preview.createComponentSnapshot (preview.getLocalBounds()).getPixelAt (x, y); }

        Project& project = Project::GetInstance();
        Composition composition { 1 };
        Listener listener;
        PreviewRenderer preview;
    };
}

TEST_F (Previews, ShowTheFrameInItsPlace)
{
    EXPECT_FALSE (preview.LoadComposition (nullptr));
    EXPECT_EQ (preview.GetRenderedCanvas (0), nullptr);

    auto& missing = *project.AddSource (SOURCE_TYPE::image);
    missing.file = test::temporaryFolder().getChildFile ("gone.png");
    composition.AddLayer (missing.id, Layer::plainLayer)->outPoint = 3;
    ASSERT_TRUE (preview.LoadComposition (&composition));
    EXPECT_EQ (shownAt (65, 30), juce::Colours::blue);

    preview.RenderFrame (2);
    EXPECT_EQ (shownAt (35, 30), juce::Colours::red);
    EXPECT_EQ (shownAt (65, 30), juce::Colours::blue);
    EXPECT_EQ (shownAt (25, 30), juce::Colours::black);

    preview.SetPan (20, 15);
    EXPECT_EQ (shownAt (55, 10), juce::Colours::red);
    EXPECT_EQ (shownAt (55, 30), juce::Colours::black);

    // Drawn smaller, but shown at the same size
    preview.SetOffScreenResolution (2);
    preview.RenderFrame (3);
    EXPECT_EQ (preview.GetRenderedCanvas (3)->getWidth(), 20);
    EXPECT_EQ (shownAt (55, 10), juce::Colours::red);
    EXPECT_EQ (shownAt (75, 10), juce::Colours::blue);

    preview.RenderFrame (0);
    EXPECT_EQ (shownAt (55, 10), juce::Colours::blue);
}

TEST_F (Previews, PlayEveryFrameAndKeepThem)
{
    ASSERT_TRUE (preview.LoadComposition (&composition));
    preview.EnableRamPreivews (true);
    preview.SetPlayRange (3, 2);
    preview.SetPlayRange (1, 99);
    EXPECT_EQ (preview.GetCurrentframe(), 1);

    preview.Play();
    EXPECT_TRUE (test::pumpUntil ([&] { return listener.frames.size() >= 5; }));
    EXPECT_TRUE (preview.isFetchingFramesfromRam());
    preview.Stop();

    listener.frames.resize (5);
    EXPECT_EQ (listener.frames, (std::vector<int> { 2, 3, 1, 2, 3 }));
    EXPECT_EQ (preview.GetRamPreviewFrameStatus(), (std::vector<bool> { false, true, true, true }));
    EXPECT_EQ (preview.GetCurrentframe(), 1);
    EXPECT_EQ (listener.ends, 1);

    // An edit: the kept frames are those of before.
    composition.GetLayerAt (0)->visible = false;
    preview.InitializeRamPreviews();
    preview.RenderFrame (2);
    EXPECT_EQ (shownAt (35, 30), juce::Colours::blue);
    EXPECT_FALSE (preview.isPlaying());
}

TEST_F (Previews, SoundKeepsToTheFrames)
{
    constexpr int rate = 48000, frameSamples = rate / 50;
    composition.fps = 50;
    composition.duration = 20;

    // The louder the later: each frame has its own step.
    auto& source = *project.AddSource (SOURCE_TYPE::sound);
    source.file = test::temporaryFolder().getChildFile ("steps.wav");
    std::vector<juce::int16> pcm;

    for (int i = 0; i < 10 * frameSamples; ++i)
        pcm.push_back ((juce::int16) (i / frameSamples * 1000));

    media::SoundWriter writer (source.file, false, rate, 16, 1);
    writer.write (pcm.data(), (int) pcm.size());
    writer.close();

    auto& layer = *composition.AddAudioLayer (source.id);
    layer.startTime = layer.inPoint = 5;
    layer.outPoint = 12;
    layer.loopableMovie = false;

    juce::SharedResourcePointer<media::SoundOutput> output;
    output->prepareToPlay (frameSamples, rate);
    PreviewSound sound (composition);

    const auto next = [&]
    {
        juce::AudioBuffer<float> block (2, frameSamples);
        output->getNextAudioBlock (juce::AudioSourceChannelInfo (block));
        return juce::roundToInt (block.getSample (1, frameSamples / 2) * 32.768f);
    };

    sound.playFrom (4);
    EXPECT_EQ (next(), 0);
    EXPECT_EQ (next(), 0);                      // the first step is silent
    EXPECT_EQ (next(), 1);

    sound.playFrom (7);                         // where it is: nothing happens
    EXPECT_EQ (next(), 2);

    sound.stop();
    EXPECT_EQ (next(), 0);

    sound.playFrom (11);
    EXPECT_EQ (next(), 6);
    EXPECT_EQ (next(), 7);
    EXPECT_EQ (next(), 0);                      // past the layer's end
}
