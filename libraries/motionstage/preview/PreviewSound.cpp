/*
 * Plays the audio layers of a composition along with the frames that the preview shows. The
 * window's thread calls playFrom and stop, the Mix thread fills a ring of half a second, and the
 * device takes its blocks from there through the transport. These share the ring, its two ends and
 * the restart count under one lock. The layers are read without that lock, by the Mix thread
 * alone.
 */
#include <motionstage/preview/PreviewSound.h>
#include <motionstage/scene/Project.h>
#include <motionstage/sound/LayerSound.h>
#include <platform/LeftBehind.h>
#include <platform/desktop/Answers.h>
#include <platform/media/OpenedMovie.h>

static constexpr int sampleRate = 48000, channels = 2, neededAhead = sampleRate / 10;

// Mixes the layers ahead on its own thread. Neither the device nor the window waits for their media, which may lie on a drive that falls
// silent.
class PreviewSound::Mix : public juce::Thread, public juce::PositionableAudioSource
{
public:
    // At 25 frames per second a frame has 1920 samples, so 100 frames give a length of 192000.
    // Visibility is looked at here once; a later change needs a new object.
    explicit Mix (const Composition& composition)
        : Thread ("Preview sound"), samplesPerFrame (sampleRate / std::max (1.0, composition.fps)),
          length (std::max<int64_t> (1, (int64_t) (composition.duration * samplesPerFrame)))
    {
        for (const auto* layer : composition.GetAllAudioLayers())
            if (layer->visible)
            {
                layers.push_back (std::make_unique<LayerSound> (*layer, LayerSound::Timing { .framesPerSecond = composition.fps },
                                                                sampleRate, channels));

                // An entry of a container counts with the container's folder. The set has each
                // folder once, however many layers read from it.
                if (const auto* source = Project::GetInstance().GetSourceWithId (layer->GetSourceId()))
                    folders.insert ((source->usesContainerEntry ? juce::File (source->containerEntry.fileName) : source->file)
                                        .getParentDirectory());
            }
    }

    // Waits without limit, as the thread uses the members that are destroyed next.
    ~Mix() override    { stopThread (-1); }

    int numAhead() const
    {
        const std::lock_guard hold (lock);
        return (int) std::max<int64_t> (0, end - position);
    }

    // Each of the two calls takes the lock for itself. It isn't recursive, so it must not be held
    // here.
    bool isReady() const    { return numAhead() >= neededAhead || getNextReadPosition() > length; }

    void prepareToPlay (int, double) override           {}
    void releaseResources() override                    {}
    juce::int64 getTotalLength() const override         { return length; }
    bool isLooping() const override                     { return false; }

    juce::int64 getNextReadPosition() const override
    {
        const std::lock_guard hold (lock);
        return position;
    }

    void setNextReadPosition (juce::int64 wanted) override
    {
        const std::lock_guard hold (lock);

        // A move within what is mixed keeps the rest: with 10000 to 20000 ready, going to 15000
        // leaves 5000 samples. Going to 9000 or 30000 empties the ring, and the new count tells
        // mixAhead that the chunk under way belongs to the old place.
        if (wanted < position || wanted > end)
        {
            end = wanted;
            ++restarts;
        }

        position = wanted;
        notify();
    }

    // Waits, silent, for media that are late.
    void getNextAudioBlock (const juce::AudioSourceChannelInfo& info) override
    {
        info.clearActiveBufferRegion();
        const std::lock_guard hold (lock);
        const auto count = (int) juce::jlimit<int64_t> (0, info.numSamples, end - position);

        for (int c = 0; c < std::min (channels, info.buffer->getNumChannels()); ++c)
            for (int i = 0; i < count; ++i)
                info.buffer->setSample (c, info.startSample + i, ready[placeOf (position + i) + (size_t) c]);

        // With nothing ready the position stands still. With a part ready it moves on by the whole
        // block: if 200 of 512 samples are there, the other 312 pass as silence. The position may
        // then lie beyond the end until mixAhead catches up.
        position += count > 0 ? info.numSamples : 0;
    }

private:
    static constexpr int mostAhead = sampleRate / 2, chunk = 1024;

    // Sample 24000 lands on index 0 again, and 24001 on index 2, as the two channels alternate.
    static size_t placeOf (int64_t sample)    { return (size_t) (sample % mostAhead * channels); }

    void run() override
    {
        constexpr int pauseMs = 50;
        media::readersEndWhen = [this] { return threadShouldExit(); };    // also in the midst of a damaged file

        for (const auto& folder : folders)
            while (! threadShouldExit() && ! desktop::answers (folder))
                wait (pauseMs);

        while (! threadShouldExit())
            if (! mixAhead())
                wait (pauseMs);
    }

    bool mixAhead()
    {
        std::unique_lock hold (lock);
        end = std::max (end, position);
        const auto from = end;
        const auto restart = restarts;

        // Another chunk would overwrite samples that haven't been played yet.
        if (from + chunk - position > mostAhead)
            return false;

        hold.unlock();

        // Chunks that follow each other need no seek. One is needed at the start, after a jump,
        // and when the device has run past the end.
        if (mixed != from)
            moveTo (from);

        mix();
        hold.lock();

        // The lock was open while mixing. If the position jumped meanwhile, the chunk is dropped
        // and the next call begins at the new end.
        if (restart == restarts)
        {
            for (int i = 0; i < chunk; ++i)
                std::copy_n (next.data() + i * channels, channels, ready.data() + placeOf (from + i));

            end += chunk;
        }

        return true;
    }

    void moveTo (int64_t wanted)
    {
        // Layers are found by whole frames.
        mixed = (int64_t) std::ceil ((double) frameAt (wanted) * samplesPerFrame);

        for (auto& layer : layers)
            if (! threadShouldExit())
                layer->seek (frameAt (wanted));

        // Reads up to the wanted sample and throws it away. At 25 frames per second, sample 5000
        // lies in frame 2, which begins at 3840, so 1160 samples go.
        readLayers ((int) (wanted - mixed), [] {});
    }

    void mix()
    {
        std::ranges::fill (next, 0.0f);

        for (int done = 0; done < chunk;)
        {
            // No piece crosses a frame's edge, because isHeardAt is asked once for each piece.
            // From sample 5000 with 1920 to a frame, a chunk is 760 and then 264.
            const auto count = std::min (chunk - done, untilNextFrame());

            readLayers (count, [&]
            {
                for (int i = 0; i < count * channels; ++i)
                    next[(size_t) (done * channels + i)] += samples[(size_t) i];
            });

            done += count;
        }
    }

    int frameAt (int64_t sample) const      { return (int) std::floor ((double) sample / samplesPerFrame); }

    int untilNextFrame() const
    {
        // At least 1, so that the loop in mix gets on even where rounding leaves nothing.
        return std::max (1, (int) ((int64_t) std::ceil ((frameAt (mixed) + 1) * samplesPerFrame) - mixed));
    }

    // Calls the function after each layer that is heard, with its samples. What the layers read may be gone once this is to end.
    template <typename Function>
    void readLayers (int count, Function&& function)
    {
        samples.resize ((size_t) (count * channels));

        for (auto& layer : layers)
            if (! threadShouldExit() && layer->isHeardAt (frameAt (mixed)))
            {
                layer->read (samples.data(), count);
                function();
            }

        mixed += count;
    }

    const double samplesPerFrame;
    const int64_t length;
    std::vector<std::unique_ptr<LayerSound>> layers;
    std::set<juce::File> folders;

    // The thread's
    std::vector<float> samples, next = std::vector<float> (chunk * channels);
    // No real position, so the first chunk starts with a seek.
    int64_t mixed = -1;

    mutable std::mutex lock;
    std::vector<float> ready = std::vector<float> (mostAhead * channels);    // from `position` to `end`
    int64_t position = 0, end = 0;
    int restarts = 0;
};

PreviewSound::PreviewSound (const Composition& composition)
    : framesPerSecond (std::max (1.0, composition.fps)), mix (std::make_unique<Mix> (composition))
{
    // No read-ahead by the transport, since Mix has its own. The rate lets it convert for a device
    // that runs at another.
    transport.setSource (mix.get(), 0, nullptr, sampleRate, channels);
}

PreviewSound::~PreviewSound()
{
    stop();
    // The transport must let go of the mix before it is handed on.
    transport.setSource (nullptr);
    LeftBehind::end (std::move (mix));
}

// The transport's own stop waits for the device to ask once more, in vain for a second when there is none.
void PreviewSound::stop()
{
    preparedSince = {};

    if (std::exchange (isHeard, false))
        output->remove (transport);
}

bool PreviewSound::isReady()
{
    const bool ready = mix->isReady();

    // Ends the preparation, so GetAudioStatus gives -1 from then on.
    if (ready)
        preparedSince = {};

    return ready;
}

int PreviewSound::GetAudioStatus() const
{
    constexpr juce::uint32 noticedMs = 200;

    if (! preparedSince || juce::Time::getMillisecondCounter() - *preparedSince < noticedMs)
        return -1;

    // 1200 of the 4800 samples needed give 25. It stops at 99.
    return std::min (99, 100 * mix->numAhead() / neededAhead);
}

void PreviewSound::playFrom (int frame)
{
    // Frame 50 at 25 per second is 2 s. A transport at 2.05 s is left alone, one at 2.2 s is
    // moved.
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

        if (! mix->isThreadRunning())
            mix->startThread();

        constexpr juce::uint32 longestWaitMs = 50;

        // Gives the mix up to 50 ms, so that sound and picture can begin together; after that the
        // picture goes on without it.
        while (! mix->isReady() && juce::Time::getMillisecondCounter() - *preparedSince < longestWaitMs)
            juce::Thread::sleep (1);
    }

    transport.start();
}
