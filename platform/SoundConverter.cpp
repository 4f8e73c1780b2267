/*
 * Converts a sound file to WAV or AIFF block by block. SoundReader delivers interleaved samples in
 * the wanted format, the loop sorts them into one track for each channel, and the toolkit's writer
 * puts them through Through into an unfinished file. The inner scope ends the writer before the
 * result is checked, and only then is the file finished.
 */
#include <platform/FFmpeg.h>
#include <platform/Movie.h>
#include <platform/UnfinishedFile.h>

namespace media
{
    // The toolkit's writers own their stream and write the header once more when they end: this one lets us ask afterwards.
    struct Through : juce::OutputStream
    {
        explicit Through (juce::FileOutputStream& t) : to (t) {}
        void flush() override                                    { to.flush(); }
        juce::int64 getPosition() override                       { return to.getPosition(); }
        bool setPosition (juce::int64 p) override                { return to.setPosition (p); }
        bool write (const void* data, size_t size) override      { return to.write (data, size); }
        juce::FileOutputStream& to;
    };

    void convertSound (const juce::File& source, const juce::File& dest, bool aiff, int rate, int bits, int channels)
    {
        constexpr int block = 1 << 14;
        // Reads errno when it is called, so it has to come right after what failed.
        const auto failure = [&] { return ffmpeg::errorFor (AVERROR (errno), dest.getFullPathName() + " cannot be written"); };

        SoundReader reader (source);
        reader.setFormat (rate, bits, channels, true, false);

        desktop::UnfinishedFile unfinished (dest);
        juce::FileOutputStream file (unfinished.file());

        if (file.failedToOpen())
            throw failure();

        {
            const auto format = aiff ? std::unique_ptr<juce::AudioFormat> (new juce::AiffAudioFormat()) : std::make_unique<juce::WavAudioFormat>();
            auto through = std::make_unique<Through> (file);
            // Without a writer the stream still belongs to `through`, which frees it. With one the
            // writer owns it, hence the release after the test.
            const std::unique_ptr<juce::AudioFormatWriter> writer (format->createWriterFor (through.get(), rate, (unsigned) channels, bits, {}, 0));

            if (writer == nullptr)
                throw Error (Error::unsupported, "Sound of this kind cannot be written.");

            through.release();
            const auto bytes = (size_t) bits / 8;
            std::vector<juce::uint8> samples ((size_t) (block * channels) * bytes);
            std::vector<std::vector<int>> tracks ((size_t) channels, std::vector<int> (block));
            std::vector<const int*> starts;

            for (auto& t : tracks)
                starts.push_back (t.data());

            // The writer finds the end of the channels by this null pointer.
            starts.push_back (nullptr);

            // A block of fewer than 16384 frames is the last.
            for (int got = block; got == block;)
            {
                got = reader.read (samples.data(), block);

                // The writer takes samples from the highest bit down.
                for (size_t i = 0; i < (size_t) (got * channels); ++i)
                {
                    juce::uint32 sample = 0;
                    // Fills the upper bytes and leaves zeros below: with 16 bits, 0x1234 goes to
                    // offset 2 and becomes 0x12340000. This relies on the lowest byte coming first
                    // in memory.
                    std::memcpy ((char*) &sample + 4 - bytes, samples.data() + i * bytes, bytes);
                    // In stereo, sample 5 is the third of the second track: 5 % 2 = 1, 5 / 2 = 2.
                    tracks[i % (size_t) channels][i / (size_t) channels] = (int) sample;
                }

                if (! writer->write (starts.data(), got))
                    throw failure();
            }
        }

        // By now the writer is gone and has rewritten the header, so the status covers that, too.
        file.flush();

        if (file.getStatus().failed() || ! unfinished.finish())
            throw failure();
    }
}
