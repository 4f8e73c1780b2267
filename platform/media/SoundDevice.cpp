/*
 * Turns the wishes to open or close into a flag under a lock, which one thread compares with what
 * it last did. The device's callback fills its blocks from the source under the same lock. At the
 * end the source is taken away first, then the thread gets a moment to finish. Its function shares
 * ownership of the Opener, which therefore outlives the SoundDevice if the wait runs out.
 */
#include <platform/LeftBehind.h>
#include <platform/media/SoundDevice.h>

namespace media
{
    // Belongs to the thread, too, which may have to be left behind with it.
    struct SoundDevice::Opener : juce::AudioIODeviceCallback
    {
        explicit Opener (juce::AudioSource& s) : source (&s)    { manager.addAudioCallback (this); }

        void run()
        {
            // A failed opening counts as open too, so it is tried again only after close() and
            // another open(). The lock is free during both calls, as opening leads to
            // audioDeviceAboutToStart, which takes it.
            for (bool isOpen = false; waitForChange (isOpen); isOpen = ! isOpen)
                isOpen ? manager.closeAudioDevice() : open();

            manager.closeAudioDevice();
            ended.signal();
        }

        // False at the end.
        bool waitForChange (bool isOpen)
        {
            std::unique_lock hold (lock);
            changed.wait (hold, [&] { return source == nullptr || wanted != isOpen; });
            return source != nullptr;
        }

        void open()
        {
            if (const auto error = manager.initialiseWithDefaultDevices (0, 2); error.isNotEmpty())
            {
                juce::Logger::writeToLog ("No sound: " + error);
                awaitedSince = 0;
            }
        }

        void want (bool open)
        {
            {
                const std::lock_guard hold (lock);

                // A repeated open() must not restart the time that isAwaited() measures.
                if (std::exchange (wanted, open) == open)
                    return;

                awaitedSince = open ? juce::Time::getMillisecondCounter() : 0;
            }

            changed.notify_one();
        }

        void end()
        {
            {
                // Waits for a block that is just being filled. Afterwards no callback touches the
                // source, so it may be deleted even while the thread still hangs.
                const std::lock_guard hold (lock);
                source = nullptr;
            }

            changed.notify_one();
        }

        void audioDeviceAboutToStart (juce::AudioIODevice* device) override
        {
            const std::lock_guard hold (lock);

            if (source != nullptr)
                source->prepareToPlay (device->getCurrentBufferSizeSamples(), device->getCurrentSampleRate());
        }

        void audioDeviceIOCallbackWithContext (const float* const*, int, float* const* channels, int numberOfChannels, int samples,
                                               const juce::AudioIODeviceCallbackContext&) override
        {
            juce::AudioBuffer<float> block (channels, numberOfChannels, samples);
            const std::lock_guard hold (lock);
            awaitedSince = 0;

            if (source != nullptr)
                source->getNextAudioBlock (juce::AudioSourceChannelInfo (block));
            else
                block.clear();
        }

        void audioDeviceStopped() override {}

        juce::AudioDeviceManager manager;
        std::atomic<juce::uint32> awaitedSince { 0 };
        juce::WaitableEvent ended;

        std::mutex lock;                        // for all that follows
        std::condition_variable changed;
        juce::AudioSource* source;              // none at the end
        bool wanted = false;
    };

    SoundDevice::SoundDevice (juce::AudioSource& source)
        : opener (std::make_shared<Opener> (source)), thread ([opener = opener] { opener->run(); })
    {
    }

    SoundDevice::~SoundDevice()
    {
        constexpr int longestWaitMs = 1000;
        opener->end();

        if (opener->ended.wait (longestWaitMs))
        {
            thread.join();
            return;
        }

        // A std::thread that is destroyed before it was joined or detached ends the program, so it
        // moves to where somebody can still join it.
        const auto left = std::make_shared<std::thread> (std::move (thread));
        LeftBehind::Work::begin ([left] { left->join(); }, nullptr, false);    // so that the program's end knows of it
    }

    void SoundDevice::open()     { opener->want (true); }
    void SoundDevice::close()    { opener->want (false); }

    bool SoundDevice::isAwaited() const
    {
        constexpr juce::uint32 longestWaitMs = 500;
        // Read once, as the callback may set it to 0 between the two tests.
        const juce::uint32 since = opener->awaitedSince;
        // The unsigned difference stays right when the counter wraps: from 4294967200 to 100 it is
        // 196, still below 500.
        return since != 0 && juce::Time::getMillisecondCounter() - since < longestWaitMs;
    }
}
