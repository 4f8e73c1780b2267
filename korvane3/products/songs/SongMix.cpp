#include <korvane3/products/songs/SongMix.h>
#include <platform/WorkTime.h>

using juce::int64;

// What a track says of its length is believed as far as its bytes can bear it out, and up to some hours.
static int64 getCredibleLength (int64 samples, int64 bytes)
{
    constexpr int64 mostInAByte = 6000, longest = 1 << 29;    // silence, packed at best
    return juce::jlimit<int64> (0, std::min (longest, bytes * mostInAByte), samples);
}

namespace
{
    // To open a sound, a decoder reads its head and looks for its end, and for a block it reads little more. One that reads on and on has
    // met thousands of sounds one behind the other, for each of which the one for Ogg calls itself, or nothing but junk. Such a track has
    // ended.
    class TrackToDecode : public juce::InputStream
    {
    public:
        explicit TrackToDecode (std::unique_ptr<juce::InputStream> t) : track (std::move (t)) {}

        void allow (int bytes)    { left = left > 0 ? bytes : 0; }

        int read (void* to, int wanted) override
        {
            left -= std::min (left, wanted);
            const int got = left > 0 ? track->read (to, wanted) : 0;

            if (got == 0 && ! isExhausted())    // the drive is gone
                left = 0;

            // Each decoder has its own sign without which it would go on asking: this, and isExhausted.
            if (left == 0)
                errno = EIO;

            return got;
        }

        int64 getTotalLength() override             { return track->getTotalLength(); }
        int64 getPosition() override                { return track->getPosition(); }
        bool isExhausted() override                 { return left == 0 || track->isExhausted(); }
        bool setPosition (int64 position) override  { return track->setPosition (position); }

    private:
        const std::unique_ptr<juce::InputStream> track;
        int left = 1 << 20;
    };

    void readBlock (juce::AudioFormatReader& reader, juce::AudioBuffer<float>& sound, int number, int64 from)
    {
        constexpr int most = 8 << 20;    // where the reader jumps, it tries several places
        static_cast<TrackToDecode*> (reader.input)->allow (most);
        reader.read (&sound, 0, number, from, true, true);
    }
}

SongMix::SongMix (LHMFileParser&& parsed) : song (std::move (parsed)), tracks (song.tracks.size())
{
    juce::FlacAudioFormat flac;
    juce::OggVorbisAudioFormat ogg;

    for (int i = 0; i < getNumTracks(); ++i)
    {
        auto& reader = tracks[(size_t) i].reader;
        juce::AudioFormat& format = song.isOgg ? static_cast<juce::AudioFormat&> (ogg) : flac;
        auto stream = std::make_unique<TrackToDecode> (song.openTrack (i));
        const auto bytes = stream->getTotalLength();
        reader.reset (format.createReaderFor (stream.release(), true));

        if (reader != nullptr)    // a track that doesn't tell its length has the song's
            reader->lengthInSamples = getCredibleLength (reader->lengthInSamples > 0 ? reader->lengthInSamples : song.sampleCount, bytes);

        if (reader == nullptr)
            juce::Logger::writeToLog (song.file.getFullPathName() + ": track " + juce::String (i + 1) + " can't be decoded");
        else if (std::exchange (length, std::max (length, (int64) reader->lengthInSamples)) == 0)
            rate = reader->sampleRate;
    }
}

std::shared_ptr<SongMix> SongMix::open (const juce::File& file, bool isOldLayout)
{
    LHMFileParser parsed;

    if (! parsed.LoadFile (file, isOldLayout))
        return {};

    const std::shared_ptr<SongMix> mix (new SongMix (std::move (parsed)));
    return mix->length > 0 && mix->rate > 0 ? mix : nullptr;
}

void SongMix::setVolumeOfAll (float volume)
{
    for (auto& track : tracks)
        track.volume = volume;
}

void SongMix::setStart (int64 sample)
{
    const std::scoped_lock hold (reading);
    start = juce::jlimit<int64> (0, length, sample);
}

void SongMix::setEnd (int64 sample)
{
    const std::scoped_lock hold (reading);
    length = std::max (start, sample);
}

//---- Mixing

void SongMix::read (int64 position, juce::AudioBuffer<float>& mix)
{
    const std::scoped_lock hold (reading);
    const int number = (int) juce::jlimit<int64> (0, mix.getNumSamples(), getLength() - position);
    const bool goesOn = std::exchange (next, position + mix.getNumSamples()) == position;
    mix.clear();
    trackSound.setSize (2, mix.getNumSamples(), false, false, true);

    for (auto& track : tracks)
    {
        const float volume = track.volume, before = std::exchange (track.heard, volume);

        if (track.reader == nullptr || number == 0 || (volume <= 0 && (before <= 0 || ! goesOn)))
            continue;

        readBlock (*track.reader, trackSound, number, start + position);

        // A track that is switched fades within a few milliseconds: a step would click.
        const int fade = volume == before || ! goesOn ? 0 : std::min (number, 256);

        for (int channel = 0; channel < 2; ++channel)
        {
            // Songs in Ogg files have the right channel first.
            const auto* sound = trackSound.getReadPointer (song.isOgg ? 1 - channel : channel);
            mix.addFromWithRamp (channel, 0, sound, fade, before, volume);
            mix.addFrom (channel, fade, sound + fade, number - fade, volume);
        }
    }
}

// Silence is decoded thousands of times as fast as it plays, unless a file is made to take long.
bool SongMix::isSilent (int index)
{
    constexpr int block = 1 << 14;
    constexpr float quietest = 0.0002f;
    auto* reader = tracks[(size_t) index].reader.get();
    juce::AudioBuffer<float> sound (2, block);
    const auto end = desktop::secondsOfWork() + secondsToListen;
    const juce::ScopeGuard taken { [&] { secondsToListen = std::max (0.0, end - desktop::secondsOfWork()); } };

    for (int64 at = 0; reader != nullptr && at < reader->lengthInSamples && desktop::secondsOfWork() < end; at += block)
    {
        sound.clear();
        readBlock (*reader, sound, block, at);

        if (sound.getMagnitude (0, block) > quietest)
            return false;
    }

    return true;
}

float SongMix::getPeak (const std::function<bool()>& isWanted)
{
    constexpr int block = 1 << 14;
    juce::AudioBuffer<float> mix (2, block);
    float peak = 0;

    for (int64 at = 0; at < getLength() && isWanted(); at += block)
    {
        read (at, mix);
        peak = std::max (peak, mix.getMagnitude (0, block));
    }

    return peak;
}

//---- As a file

namespace
{
    class SongWave : public juce::InputStream
    {
    public:
        SongWave (std::shared_ptr<SongMix> m, bool played) : mix (std::move (m)), size (headerSize + frameSize * mix->getLength()),
            isPlayed (played)
        {
            constexpr int floats = 3, channels = 2;
            juce::MemoryOutputStream out (header, headerSize);
            const auto rate = juce::roundToInt (mix->getSampleRate());
            out << "RIFF";
            out.writeInt ((int) (size - 8));
            out << "WAVEfmt ";
            out.writeInt (16);
            out.writeShort (floats);
            out.writeShort (channels);
            out.writeInt (rate);
            out.writeInt (rate * frameSize);
            out.writeShort (frameSize);
            out.writeShort (32);
            out << "JUNK";                         // so that the sound begins at a whole frame, and readers ask for whole ones
            out.writeInt (4);
            out.writeInt (0);
            out << "data";
            out.writeInt ((int) (size - headerSize));
        }

        int64 getTotalLength() override            { return size; }
        int64 getPosition() override               { return position; }
        bool isExhausted() override                { return position >= size; }

        bool setPosition (int64 to) override
        {
            position = juce::jlimit<int64> (0, size, to);
            return position == to;
        }

        int read (void* to, int wanted) override
        {
            wanted = (int) std::min<int64> (isPlayed ? std::min (wanted, 256 * frameSize) : wanted, size - position);

            for (int got = 0; got < wanted;)
            {
                const auto part = position < headerSize ? std::span<const char> (header + position, (size_t) (headerSize - position))
                                                        : getFrames (wanted - got);
                const auto number = std::min (part.size(), (size_t) (wanted - got));
                std::memcpy (static_cast<char*> (to) + got, part.data(), number);
                got += (int) number;
                position += (int64) number;
            }

            return wanted;
        }

    private:
        // From the position on, at most as many as are wanted.
        std::span<const char> getFrames (int bytes)
        {
            const auto frame = (position - headerSize) / frameSize, offset = (position - headerSize) % frameSize;
            const int number = std::min (2048, (int) (offset + bytes + frameSize - 1) / frameSize);
            block.setSize (2, number, false, false, true);
            mix->read (frame, block);
            frames.resize ((size_t) number * 2);

            for (int i = 0; i < number; ++i)
                for (int channel = 0; channel < 2; ++channel)
                    frames[(size_t) (2 * i + channel)] = block.getSample (channel, i);

            return { reinterpret_cast<const char*> (frames.data()) + offset, (size_t) (number * frameSize - offset) };
        }

        static constexpr int headerSize = 56, frameSize = 8;

        const std::shared_ptr<SongMix> mix;
        const int64 size;
        const bool isPlayed;
        int64 position = 0;
        char header[headerSize];
        juce::AudioBuffer<float> block;
        std::vector<float> frames;
    };
}

std::unique_ptr<juce::InputStream> SongMix::asWave (std::shared_ptr<SongMix> mix, bool isPlayed)
{
    return std::make_unique<SongWave> (std::move (mix), isPlayed);
}
