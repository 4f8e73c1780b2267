#include <motionstage/preview/PreviewSound.h>
#include <motionstage/scene/Composition.h>
#include <motionstage/sound/LayerSound.h>
#include <platform/media/OpenedMovie.h>

static constexpr int sampleRate = 48000, channels = 2;

class PreviewSound::Mix : public juce::PositionableAudioSource
{
public:
    explicit Mix (const Composition& composition)
        : samplesPerFrame (sampleRate / std::max (1.0, composition.fps)),
        length (std::max<int64_t> (1, (int64_t) (composition.duration * samplesPerFrame)))
    {
        for (const auto* layer : composition.GetAllAudioLayers())
            if (layer->visible)
                layers.push_back (std::make_unique<LayerSound> (*layer, LayerSound::Timing { .framesPerSecond = composition.fps },
                                                                sampleRate, channels));
    }

    void prepareToPlay (int, double) override           {}
    void releaseResources() override                    {}
    juce::int64 getNextReadPosition() const override    { return position; }
    void end()                                          { isEnding = true; }    // also in the midst of a damaged file
    juce::int64 getTotalLength() const override         { return length; }
    bool isLooping() const override                     { return false; }

    void setNextReadPosition (juce::int64 wanted) override
    {
        const auto readers = endWithThis();

        // Layers are found by whole frames.
        position = (int64_t) std::ceil ((double) frameAt (wanted) * samplesPerFrame);

        for (auto& layer : layers)
            layer->seek (frameAt (wanted));

        readLayers ((int) (wanted - position), [] {});
    }

    void getNextAudioBlock (const juce::AudioSourceChannelInfo& info) override
    {
        info.clearActiveBufferRegion();
        const auto readers = endWithThis();

        for (int done = 0; done < info.numSamples;)
        {
            const auto count = std::min (info.numSamples - done, untilNextFrame());

            readLayers (count, [&]
            {
                for (int c = 0; c < std::min (channels, info.buffer->getNumChannels()); ++c)
                    for (int i = 0; i < count; ++i)
                        info.buffer->addSample (c, info.startSample + done + i, samples[(size_t) (i * channels + c)]);
            });

            done += count;
        }
    }

private:
    juce::ScopedValueSetter<std::function<bool()>> endWithThis()
    {
        return { media::readersEndWhen, [this] { return isEnding.load(); } };
    }

    int frameAt (int64_t sample) const      { return (int) std::floor ((double) sample / samplesPerFrame); }

    int untilNextFrame() const
    {
        return std::max (1, (int) ((int64_t) std::ceil ((frameAt (position) + 1) * samplesPerFrame) - position));
    }

    // Calls the function after each layer that is heard, with its samples.
    template <typename Function>
    void readLayers (int count, Function&& function)
    {
        samples.resize ((size_t) (count * channels));

        for (auto& layer : layers)
            if (layer->isHeardAt (frameAt (position)))
            {
                layer->read (samples.data(), count);
                function();
            }

        position += count;
    }

    const double samplesPerFrame;
    const int64_t length;
    std::vector<std::unique_ptr<LayerSound>> layers;
    std::vector<float> samples;
    std::atomic<int64_t> position { 0 };
    std::atomic<bool> isEnding { false };
};

// It is read ahead without a wait for it, as slow media would hold up the pictures.
PreviewSound::PreviewSound (const Composition& composition)
    : framesPerSecond (std::max (1.0, composition.fps)), mix (std::make_unique<Mix> (composition)),
      readAhead (mix.get(), output->reader(), false, sampleRate / 2, channels, false)
{
    transport.setSource (&readAhead, 0, nullptr, sampleRate, channels);
}

PreviewSound::~PreviewSound()
{
    mix->end();
    stop();
    transport.setSource (nullptr);
}

// The transport's own stop waits for the device to ask once more, in vain for a second when there is none.
void PreviewSound::stop()
{
    preparedSince = {};

    if (std::exchange (isHeard, false))
        output->remove (transport);
}

static constexpr int neededAhead = sampleRate / 10;

bool PreviewSound::isReady()
{
    const bool ready = readAhead.waitForNextAudioBlockReady ({ nullptr, 0, neededAhead }, 0);

    if (ready)
        preparedSince = {};

    return ready;
}

int PreviewSound::GetAudioStatus() const
{
    constexpr juce::uint32 noticedMs = 200;

    if (! preparedSince || juce::Time::getMillisecondCounter() - *preparedSince < noticedMs)
        return -1;

    return (int) juce::jlimit<int64_t> (0, 99, 100 * (mix->getNextReadPosition() - readAhead.getNextReadPosition()) / neededAhead);
}

void PreviewSound::playFrom (int frame)
{
    const auto wanted = frame / framesPerSecond;

    // Slow media would never be heard if each frame sent them on to another place.
    if (isHeard && (! isReady() || std::abs (transport.getCurrentPosition() - wanted) < 0.1))
        return;

    // Before the device takes it, or the last place would be heard for a moment; and after, as the first time it knows none before.
    transport.setPosition (wanted);
    preparedSince = juce::Time::getMillisecondCounter();

    if (! std::exchange (isHeard, true))
    {
        output->open();
        output->add (transport);
        transport.setPosition (wanted);

        constexpr int longestWaitMs = 50;
        readAhead.waitForNextAudioBlockReady ({ nullptr, 0, neededAhead }, longestWaitMs);
    }

    transport.start();
}
