// A WAV or AIFF file that is being written. It gets its name when it is closed. Throws Error.
#pragma once

#include <platform/UnfinishedFile.h>
#include <platform/media/Media.h>

namespace media
{
    class SoundFile
    {
    public:
        // With a description a WAV file is a broadcast wave, made now. AIFF has no place for one.
        SoundFile (const juce::File&, bool aiff, int rate, int bits, int channels, const std::optional<juce::String>& description = {});
        ~SoundFile();
        JUCE_DECLARE_NON_COPYABLE (SoundFile)

        void write (const void* signedLittleEndianPcm, int sampleFrames);
        void close();

        struct Progress
        {
            juce::int64 end = 0;
            bool failed = false;
        };

    private:
        Error failure (int reason) const;    // as errno
        int findReason() const;

        const juce::File target;
        const size_t bytes;
        desktop::UnfinishedFile unfinished;
        const int handle;
        juce::FileOutputStream file;
        Progress progress;
        std::unique_ptr<juce::AudioFormatWriter> writer;
        std::vector<std::vector<int>> tracks;
    };
}
