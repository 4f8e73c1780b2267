#include <platform/media/SoundFile.h>
#include <platform/InPlace.h>
#include <platform/media/FFmpeg.h>
#include <platform/media/Movie.h>
#include <fcntl.h>
#include <unistd.h>

namespace media
{
    // The toolkit's writers own their stream and write the header once more when they end: this one lets us ask afterwards. They know of no
    // full drive, and count on each byte that they have written.
    struct Through : juce::OutputStream
    {
        Through (juce::FileOutputStream& t, SoundFile::Progress& p) : to (t), progress (p) {}
        void flush() override                                    { to.flush(); }
        juce::int64 getPosition() override                       { return position; }
        bool setPosition (juce::int64 p) override                { position = p; return to.setPosition (p); }

        bool write (const void* data, size_t size) override
        {
            const bool isWritten = to.write (data, size);
            progress.failed = progress.failed || ! isWritten;
            position += (juce::int64) size;
            progress.end = std::max (progress.end, position);
            return isWritten;
        }

        juce::FileOutputStream& to;
        SoundFile::Progress& progress;
        juce::int64 position = 0;
    };

    static juce::StringPairArray describe (juce::String description)
    {
        constexpr size_t fieldSize = 256;
        description = description.substring (0, fieldSize);

        while (description.getNumBytesAsUTF8() > fieldSize)
            description = description.dropLastCharacters (1);

        return juce::WavAudioFormat::createBWAVMetadata (description, {}, {}, juce::Time::getCurrentTime(), 0, {});
    }

    SoundFile::SoundFile (const juce::File& t, bool aiff, int rate, int bits, int channels, const std::optional<juce::String>& description)
        : target (t), bytes ((size_t) bits / 8), unfinished (t), handle (unfinished.open (O_RDWR)),
          file (desktop::inPlace::behindHandle (handle)), tracks ((size_t) channels)
    {
        if (file.failedToOpen())
            throw failure (findReason());

        const auto format = aiff ? std::unique_ptr<juce::AudioFormat> (new juce::AiffAudioFormat())
                                 : std::make_unique<juce::WavAudioFormat>();
        auto through = std::make_unique<Through> (file, progress);
        writer.reset (format->createWriterFor (through.get(), rate, (unsigned) channels, bits,
                                               description && ! aiff ? describe (*description) : juce::StringPairArray(), 0));

        if (writer == nullptr)
            throw Error (Error::unsupported, "Sound of this kind cannot be written.");

        through.release();
    }

    SoundFile::~SoundFile()
    {
        if (handle >= 0)
            ::close (handle);
    }

    // A drive takes what still fits, and gives its reason only for the rest.
    int SoundFile::findReason() const
    {
        return handle < 0 || lseek (handle, 0, SEEK_END) < 0 || ::write (handle, "", 1) < 0 ? errno : ENOSPC;
    }

    Error SoundFile::failure (int reason) const
    {
        return ffmpeg::errorFor (AVERROR (reason), target.getFullPathName() + " cannot be written");
    }

    void SoundFile::write (const void* samples, int number)
    {
        if (number <= 0)
            return;

        std::vector<const int*> starts;

        for (auto& track : tracks)
        {
            track.resize ((size_t) number);
            starts.push_back (track.data());
        }

        starts.push_back (nullptr);

        // The writer takes samples from the highest bit down.
        for (size_t i = 0; i < (size_t) number * tracks.size(); ++i)
        {
            juce::uint32 sample = 0;
            std::memcpy ((char*) &sample + 4 - bytes, static_cast<const char*> (samples) + i * bytes, bytes);
            tracks[i % tracks.size()][i / tracks.size()] = (int) sample;
        }

        // An AIFF file counts its bytes in 32 bits.
        if (! writer->write (starts.data(), number))
            throw progress.failed ? failure (findReason())
                                  : Error (Error::failed, "An AIFF file takes no more than 4 GB. Choose WAV for this sound.");
    }

    void SoundFile::close()
    {
        writer.reset();
        file.flush();

        // The last bytes may still have waited for their drive.
        if (progress.failed || file.getStatus().failed() || desktop::inPlace::behindHandle (handle).getSize() < progress.end)
            throw failure (findReason());

        if (! unfinished.finish())
            throw failure (errno);
    }

    struct SoundWriter::Impl : SoundFile { using SoundFile::SoundFile; };

    SoundWriter::SoundWriter (const juce::File& file, bool aiff, int rate, int bits, int channels)
        : impl (std::make_unique<Impl> (file, aiff, rate, bits, channels)) {}

    SoundWriter::~SoundWriter() = default;

    void SoundWriter::write (const void* samples, int number)    { impl->write (samples, number); }
    void SoundWriter::close()                                    { impl->close(); }
}
