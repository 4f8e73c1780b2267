// The system's sound device. A thread of its own opens and closes it, as a sound server that hangs can take for ever: nobody waits for it.
#pragma once

#include <toolkit/toolkit.h>

namespace media
{
    class SoundDevice
    {
    public:
        explicit SoundDevice (juce::AudioSource&);      // what is heard while it is open
        ~SoundDevice();

        void open();
        void close();

        // It was opened a moment ago and hasn't asked for samples yet, but still may.
        bool isAwaited() const;

    private:
        struct Opener;
        const std::shared_ptr<Opener> opener;
        std::thread thread;
    };
}
