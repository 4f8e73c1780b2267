/*
 * Renders small compositions of generated sound files through the audio mixer and compares the
 * samples that come out with numbers worked out beforehand. A test writes sounds with addSound,
 * places them with addLayer and reads both channels back with mix, which builds a new mixer from
 * the layers as they stand at that moment. At the default timing the rate of 24000 gives 800
 * samples a frame, so positions can be calculated by hand. The sources live in the Project
 * singleton, which the fixture destroys after a test.
 */
#include <motionstage/scene/Project.h>
#include <motionstage/sound/OutputAudioMixer.h>
#include <platform/media/Movie.h>
#include <testkit/TestKit.h>

namespace
{
    constexpr int rate = 24000;

    using Signal = std::function<float (int sample, int channel)>;

    // The default loudness of 0.5 peaks at 16384 once it is written as 16-bit samples.
    Signal tone (double hertz, float loudness = 0.5f)
    {
        return [=] (int i, int) { return loudness * (float) std::sin (i * hertz * juce::MathConstants<double>::twoPi / rate); };
    }

    class SoundMixing : public testing::Test
    {
    protected:
        // The singleton would outlive the fixture, so it goes here and the next test starts
        // without sources.
        ~SoundMixing() override     { Project::DestroyInstance(); }

        int addSound (int samples, const Signal& signal)
        {
            const auto file = test::temporaryFolder().getChildFile ("sound.wav");
            media::SoundWriter writer (file, false, rate, 16, 2);
            std::vector<juce::int16> pcm;

            // Left and right alternate in pcm. A signal has to stay below 1, since 1.0 would
            // become 32768, one more than a 16-bit sample can hold.
            for (int i = 0; i < samples; ++i)
                for (int channel : { 0, 1 })
                    pcm.push_back ((juce::int16) std::lrint (signal (i, channel) * 32768));

            // The count is of left and right pairs, half the size of pcm.
            writer.write (pcm.data(), samples);
            writer.close();

            auto& source = *Project::GetInstance().AddSource (SOURCE_TYPE::sound);
            source.file = file;
            return source.id;
        }

        Layer& addLayer (int source, int in, int out)
        {
            auto& layer = *composition.AddAudioLayer (source);
            // Frames count up to and including outPoint: 10 to 19 sounds from sample 8000 to
            // 15999.
            layer.startTime = layer.inPoint = in;
            layer.outPoint = out;
            layer.loopableMovie = false;
            return layer;
        }

        // The left and right samples of the frames from `first` on.
        std::array<std::vector<int>, 2> mix (int first, int frames, LayerSound::Timing timing = {})
        {
            OutputAudioMixer mixer (composition.GetAllAudioLayers(), timing, rate, 16, 2);
            mixer.SeekToFrame (first);
            std::array<std::vector<int>, 2> result;

            for (int i = 0; i < frames; ++i)
            {
                // Where fields are counted, a frame takes two numbers, so the position advances by
                // two for each block.
                const auto& block = mixer.GetAudioFrame (first + i * (timing.countsFields ? 2 : 1));

                // _numberOfSamples counts pairs, hence the doubled limit; even values are left,
                // odd ones right. The cast to a signed type restores the negative half.
                for (int s = 0; s < 2 * block._numberOfSamples; ++s)
                    result[(size_t) (s % 2)].push_back ((juce::int16) juce::ByteOrder::littleEndianShort (block._buffer.data() + 2 * s));
            }

            return result;
        }

        Composition composition { 1 };
    };

    // How often the signal rises through zero in a second
    double frequency (const std::vector<int>& samples, size_t first, size_t end)
    {
        // Counting stays coarse: over 0.8 seconds, one rise more or less shifts the result by 1.25
        // hertz.
        int rises = 0;

        for (auto i = first + 1; i < end; ++i)
            rises += samples[i - 1] < 0 && samples[i] >= 0;

        return rises * (double) rate / (double) (end - first);
    }
}

TEST_F (SoundMixing, LayersAreHeardInTheirPlaces)
{
    // Each sample says where it comes from.
    const auto ramp = addSound (rate, [] (int i, int channel) { return (float) (channel == 0 ? i : -i) / 32768; });
    const auto loud = addSound (rate, [] (int, int) { return 0.9f; });
    addLayer (ramp, 10, 19);

    auto sound = mix (0, 30);
    ASSERT_EQ (sound[0].size(), (size_t) rate);
    EXPECT_EQ (sound[0][7999], 0);
    EXPECT_EQ (sound[0][8000 + 5000], 5000);
    EXPECT_EQ (sound[1][8000 + 5000], -5000);
    EXPECT_EQ (sound[0][16000], 0);

    // A range that begins inside the layer, and one that counts fields
    EXPECT_EQ (mix (15, 1)[0][7], 5 * 800 + 7);
    // The same place in time counted in fields: 20 to 39 are frames 10 to 19, and field 30 is
    // frame 15, five frames of 800 samples into the ramp.
    auto& layer = *composition.GetAudioLayerAt (0);
    layer.startTime = layer.inPoint = 20;
    layer.outPoint = 39;
    EXPECT_EQ (mix (30, 1, { 30, true })[0][7], 5 * 800 + 7);

    // Too loud together, and a layer whose file is gone
    Project::GetInstance().GetSourceWithId (addLayer (addSound (1, tone (1)), 0, 99).GetSourceId())->file = juce::File ("/gone.wav");
    // Two layers at 0.9 add up to 1.8, which has to stop at 32767 instead of wrapping round to a
    // negative sample. With one of them hidden, 0.9 remains.
    addLayer (loud, 0, 99);
    addLayer (loud, 0, 99);
    EXPECT_EQ (mix (0, 1)[0][3], 32767);
    composition.GetAudioLayerAt (2)->visible = false;
    EXPECT_NEAR (mix (0, 1)[0][3], 0.9 * 32768, 1);
}

TEST_F (SoundMixing, LoopsHaveNoGaps)
{
    // The values run from 1 to 1000, so a gap would show as a 0. At 800 samples a frame, the joins
    // fall inside frames as well as between them.
    auto& layer = addLayer (addSound (1000, [] (int i, int) { return (float) (i + 1) / 32768; }), 5, 999);
    layer.loopableMovie = true;

    const auto sound = mix (5, 30)[0];

    for (int i = 0; i < rate; ++i)
        ASSERT_EQ (sound[(size_t) i], i % 1000 + 1);

    // One that has no sound at all ends.
    addLayer (addSound (0, tone (1)), 0, 999).loopableMovie = true;
    // The empty loop must neither keep the mixer waiting for samples nor disturb the other layer,
    // whose first sample is 1.
    EXPECT_EQ (mix (5, 1)[0][0], 1);
}

TEST_F (SoundMixing, NoTimeIsLostInAnHour)
{
    // A frame lasts 48000 / 29.97, about 1601.6 samples. Cutting that to 1601 each time would lose
    // some 1.35 seconds over the 107892 frames of an hour, so the fraction has to be carried
    // along.
    OutputAudioMixer mixer (composition.GetAllAudioLayers(), { 29.97 }, 48000, 16, 2);
    int64_t samples = 0;

    for (int frame = 0; frame < 107892; ++frame)
        samples += mixer.GetAudioFrame (frame)._numberOfSamples;

    EXPECT_NEAR ((double) samples / 48000, 3600, 0.001);
}

TEST_F (SoundMixing, SlowedDownItKeepsItsPitchAndItsSides)
{
    // The expected seconds are 2 * (30 / framesPerSecond) * (stretch / 100): 25 frames a second
    // make 2.4, and 24 with a stretch of 80 make 2.
    const auto onTheLeft = [] (int i, int channel) { return channel == 0 ? tone (440) (i, 0) : 0.0f; };
    struct Case { double framesPerSecond; float stretch; double seconds; };

    for (auto c : { Case { 25, 100, 2.4 }, Case { 30, 200, 4 }, Case { 30, 50, 1 }, Case { 24, 80, 2 }, Case { 15, 100, 4 } })
    {
        composition.DeleteAllAudioLayers();
        addLayer (addSound (2 * rate, onTheLeft), 0, 9999).stretch = c.stretch;
        // Five seconds are mixed, more than the longest case, so that the silence after the end is
        // seen too.
        const auto sound = mix (0, (int) (5 * c.framesPerSecond), { c.framesPerSecond });
        const auto end = (size_t) (c.seconds * rate);

        EXPECT_NEAR (frequency (sound[0], rate / 10, end - rate / 10), 440, 5) << c.framesPerSecond;
        EXPECT_EQ (*std::max_element (sound[1].begin(), sound[1].end()), 0);

        // A stretch of rate / 100 samples holds more than four periods of 440 hertz, so its
        // maximum is close to the true peak.
        const auto loudest = [&] (size_t from, size_t to) { return *std::max_element (sound[0].begin() + (ptrdiff_t) from,
                                                                                      sound[0].begin() + (ptrdiff_t) to); };
        EXPECT_GT (loudest (end - rate / 20, end - rate / 100), 10000) << "ends too early at " << c.framesPerSecond;
        EXPECT_LT (loudest (end + rate / 20, sound[0].size()), 100);

        // The overlapped pieces fit: a tone stays as loud as it was.
        for (auto i = (size_t) rate / 10; i + rate / 10 < end; i += rate / 100)
            ASSERT_NEAR (loudest (i, i + rate / 100), 16384, 1200) << c.framesPerSecond << " at " << i;
    }
}

// A stranger's list can name any speed, and the sound that a moment of it passes over has to be read.
TEST_F (SoundMixing, AtAbsurdSpeedsItTakesNoMoreMemoryThanThereIs)
{
    for (const auto stretch : { 1e-30f, 1e-6f, 1e9f })
    {
        composition.DeleteAllAudioLayers();
        // A tiny stretch races through the whole file within one sample, a huge one hardly moves.
        // Either way a full second has to come out.
        addLayer (addSound (2 * rate, tone (440)), 0, 9999).stretch = stretch;
        EXPECT_EQ (mix (0, 30)[0].size(), (size_t) rate) << stretch;
    }
}

TEST_F (SoundMixing, WhatFollowsSilenceBeginsOnTimeAndOnce)
{
    // Beeps of 0.05 seconds, starting at 0.25, 0.75, 1.25 and 1.75 seconds of the source.
    const auto beeps = [] (int i, int) { return i % (rate / 2) >= rate / 4 && i % (rate / 2) < rate * 3 / 10 ? tone (440) (i, 0) : 0.0f; };

    for (const auto& [framesPerSecond, stretch, ratio] : { std::tuple { 25.0, 100.0f, 1.2 }, { 30.0, 200.0f, 2.0 }, { 30.0, 70.0f, 0.7 } })
    {
        composition.DeleteAllAudioLayers();
        addLayer (addSound (2 * rate, beeps), 0, 9999).stretch = stretch;
        const auto sound = mix (0, (int) (2 * ratio * framesPerSecond), { framesPerSecond })[0];
        std::vector<double> starts;

        // A start is a loud sample after more than 10 milliseconds without one; the quiet moments
        // within a tone are far shorter. Dividing by ratio turns the time back into that of the
        // source. A beep heard twice would add a fifth start.
        for (size_t i = 0, lastHeard = 0; i < sound.size(); ++i)
            if (std::abs (sound[i]) > 1000)
                if (const auto silence = i - std::exchange (lastHeard, i); silence > rate / 100)
                    starts.push_back ((double) i / rate / ratio);

        ASSERT_EQ (starts.size(), 4u) << ratio;

        for (size_t i = 0; i < starts.size(); ++i)
            EXPECT_NEAR (starts[i], 0.25 + 0.5 * (double) i, 0.004) << ratio;
    }
}
