// Movies and sounds, decoded by whichever process asks. MovieReader and SoundReader, which do the same, have another one ask.
#pragma once

#include <platform/media/Movie.h>

namespace media
{
    class MovieDecoder
    {
    public:
        explicit MovieDecoder (Input);
        ~MovieDecoder();

        const MovieReader::Info& info() const;
        bool frame (int index, Pixels dest);

        std::span<const int64_t> times() const;    // when each frame is shown
        double unitOfTimes() const;                // in seconds

    private:
        struct Impl;
        std::unique_ptr<Impl> impl;
    };

    class SoundDecoder
    {
    public:
        explicit SoundDecoder (Input);
        ~SoundDecoder();

        // A damaged file may tell any rate. Some hundred bytes at one sample a second would become gigabytes at that of a device, and the
        // way down from millions needs a filter as large.
        static bool isCredible (int rate, int channels = 1)
        {
            constexpr int lowest = 1000, highest = 2000000, mostChannels = 512;
            return rate >= lowest && rate <= highest && channels > 0 && channels <= mostChannels;
        }

        int sampleRate() const;
        int channels() const;
        int bitsPerSample() const;
        double seconds() const;

        void setFormat (int rate, int bits, int channels, bool isSigned, bool bigEndian);
        void seek (double seconds);
        int read (void* dest, int sampleFrames);

    private:
        struct Impl;
        std::unique_ptr<Impl> impl;
    };
}
