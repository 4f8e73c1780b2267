// The sound of a movie that plays: decoded ahead, handed to the device, and the clock that the pictures follow.
#pragma once

#include <platform/media/Movie.h>
#include <platform/media/SoundOutput.h>

namespace media
{
    class MovieSound : private juce::AudioSource,
                       private juce::TimeSliceClient
    {
    public:
        // The movie may be longer than its sound, which is then followed by silence. A sound that changes while it plays is read only
        // shortly before it is heard.
        MovieSound (std::unique_ptr<SoundReader>, double movieSeconds, bool changes = false);
        ~MovieSound() override;                          // waits until its drive answers, so not on the message thread

        void play();
        void stop();
        void setLooping (bool);
        void setVolume (float);
        void setPosition (double seconds);

        // Of the sample that the device was given last; none when no device is asking or the sound is over.
        std::optional<double> position() const;

    private:
        void prepareToPlay (int, double sampleRate) override;
        void releaseResources() override {}
        void getNextAudioBlock (const juce::AudioSourceChannelInfo&) override;
        int useTimeSlice() override;

        void restartAt (double seconds);
        void readAhead (juce::int64 from, int wanted);
        juce::int64 length() const    { return (juce::int64) (seconds * rate); }

        juce::SharedResourcePointer<SoundOutput> output;
        juce::TimeSliceThread thread { "Sound" };        // its own: the next sound may lie on a drive that answers
        std::atomic<bool> isEnding { false };
        const std::unique_ptr<SoundReader> reader;       // the reading thread's, like the next three
        std::vector<juce::int16> samples;
        int readerRate = 0;
        juce::int64 readerPosition = -1;

        mutable std::mutex lock;                         // for all that follows
        const double seconds;
        const bool changes;
        int deviceBlock = 512;
        double rate = 48000;
        std::vector<juce::int16> ready;                  // a ring of stereo samples, from `given` to `read`
        juce::int64 given = 0, read = 0;                 // counted on through every repetition
        int restarts = 0;
        float volume = 1, lastVolume = 1;
        bool playing = false, looping = false;
    };
}
