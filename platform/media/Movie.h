// Movies and their sound, read and written frame by frame. An object is used by one thread at a time.
#pragma once

#include <platform/media/Media.h>

namespace media
{
    // The compression a user chose. Stored settings carry all ten values, so those that no encoder reads are kept as loaded.
    struct MovieCodec
    {
        FourCC codec = 'rle ';
        int depth = 32;                    // 32 with alpha, 24 without
        int quality = 1024;                // 0 to 1024
        int temporalQuality = 1024;
        int frameRate = 30 << 16;          // 16.16 fixed
        int keyFrameEvery = 24;
        int dataRate = 0;                  // bytes a second; 0: by quality
        int frameDuration = -32768;
        int minQuality = 256;
        int minTemporalQuality = 256;
    };

    class MovieReader
    {
    public:
        struct Info
        {
            int width = 0, height = 0, frames = 0;
            int depth = 24;                // 32: with alpha
            double seconds = 0;            // of the longest track
            double frameRate = 0;          // that which most programs tell; the mean where frames last differently
            bool isSteady = true;          // false: they do
            int hSpacing = 1, vSpacing = 1;
            Fields fields = Fields::none;
            FourCC codec = 0;
            bool hasSound = false;
        };

        explicit MovieReader (const juce::File&);
        explicit MovieReader (Input);
        ~MovieReader();

        const Info& info() const;

        // Scaled to the size of `dest`. False, with `dest` untouched: there is no such frame. Throws for a damaged one.
        bool frame (int index, Pixels dest);

        // The frame that was asked for last has ended whatever was to read it, twice in a row: it does harm, or its drive has a fault.
        bool hasEndedReaders() const;

        // When a frame is shown, in seconds from the first one, and which one is shown then. Frames can differ in length.
        double timeOf (int frame) const;
        int frameAt (double seconds) const;

    private:
        struct Impl;
        std::unique_ptr<Impl> impl;
    };

    // Writes one .mov. It grows beside its final name and takes that name in close(); without a successful close() it is deleted.
    class MovieWriter
    {
    public:
        struct Format
        {
            MovieCodec codec;
            int width = 0, height = 0;
            int hSpacing = 1, vSpacing = 1;    // pixel aspect
            float frameRate = 30;
            Fields fields = Fields::none;
            int sampleRate = 0;                // 0: no sound track
            int bitsPerSample = 16, channels = 2;
        };

        MovieWriter (const juce::File&, const Format&);
        ~MovieWriter();

        void addFrame (const Pixels&);
        void addSound (const void* signedLittleEndianPcm, int sampleFrames);
        void close();

        // What the options dialog offers.
        struct Choice
        {
            FourCC codec;
            const char* name;
            bool alpha, quality;
        };

        static const std::vector<Choice>& choices();
        static const Choice* choice (FourCC);      // null: not offered

    private:
        struct Impl;
        std::unique_ptr<Impl> impl;
    };

    // The first sound track of a movie or sound file, as PCM in any format.
    class SoundReader
    {
    public:
        explicit SoundReader (const juce::File&);
        explicit SoundReader (Input, bool isOwn = false);    // made by the program while it is read
        ~SoundReader();

        // Of the source.
        int sampleRate() const;
        int channels() const;
        int bitsPerSample() const;
        double seconds() const;

        // Of what read() gives; interleaved. The source's own rate and channels, 16 bits signed, until set.
        void setFormat (int rate, int bits, int channels, bool isSigned, bool bigEndian);

        void seek (double seconds);                   // exact to the sample
        int read (void* dest, int sampleFrames);      // fewer than asked: the sound has ended

    private:
        struct Impl;
        std::unique_ptr<Impl> impl;
    };

    // Writes a WAV or AIFF file. Without a successful close() nothing is left of it.
    class SoundWriter
    {
    public:
        SoundWriter (const juce::File&, bool aiff, int rate, int bits, int channels);
        ~SoundWriter();

        void write (const void* signedLittleEndianPcm, int sampleFrames);
        void close();

    private:
        struct Impl;
        std::unique_ptr<Impl> impl;
    };

    // Modal. False: cancelled, nothing changed.
    bool showMovieOptions (MovieCodec&);
}
