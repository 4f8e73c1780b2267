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
