/*
 * Mixes the decoded tracks of a song into stereo, each at its own volume, and can pass the result
 * off as a WAV stream. The wave and getPeak both go through SongMix::read, which decodes just the
 * tracks that are heard. One lock covers reading, the silence test and changes of start and end,
 * because the decoder's sound is good only until its next call. A block that can't be decoded
 * stays silent.
 */
#include <korvane3/products/songs/SongMix.h>

using juce::int64;

SongMix::SongMix (LHMFileParser&& parsed, bool isOldLayout)
    : song (std::move (parsed)), decoder (song, isOldLayout), tracks (song.tracks.size()), length (decoder.get().length),
      rate (decoder.get().rate)
{
    // Such a track stays in the list but is left out of every mix; the others still play.
    for (int i = 0; i < getNumTracks(); ++i)
        if (! decoder.get().tracks[(size_t) i])
            juce::Logger::writeToLog (song.file.getFullPathName() + ": track " + juce::String (i + 1) + " can't be decoded");
}

std::shared_ptr<SongMix> SongMix::open (const juce::File& file, bool isOldLayout)
{
    LHMFileParser parsed;

    if (! parsed.LoadFile (file, isOldLayout))
        return {};

    try
    {
        const std::shared_ptr<SongMix> mix (new SongMix (std::move (parsed), isOldLayout));
        return mix->length > 0 && mix->rate > 0 ? mix : nullptr;
    }
    catch (const media::Error& error)
    {
        juce::Logger::writeToLog (file.getFullPathName() + ": " + error.text());
        return {};
    }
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
    // An end before the start gives an empty song, so that start never lies behind length.
    length = std::max (start, sample);
}

//---- Mixing

void SongMix::read (int64 position, juce::AudioBuffer<float>& mix)
{
    const std::scoped_lock hold (reading);
    // With 1000 samples in all, a block of 512 at 900 gets 100; the rest stays as cleared.
    const int number = (int) juce::jlimit<int64> (0, mix.getNumSamples(), getLength() - position);
    // True if this block begins where the last one ended. After a jump there is no earlier sound
    // to fade from.
    const bool goesOn = std::exchange (next, position + mix.getNumSamples()) == position;
    mix.clear();

    struct Heard
    {
        float before, now;
    };
    SongDecoder::Tracks heard;
    std::vector<Heard> volumes;

    for (size_t i = 0; i < tracks.size(); ++i)
    {
        // The volume is taken once, so that this block's fade ends exactly where the next one
        // starts.
        const float volume = tracks[i].volume, before = std::exchange (tracks[i].heard, volume);
        // A track that was just switched off is decoded for one more block, in which it fades out.
        heard[i] = decoder.get().tracks[i] && number > 0 && (volume > 0 || (before > 0 && goesOn));

        if (heard[i])
            volumes.push_back ({ before, volume });
    }

    if (heard.none())
        return;

    try
    {
        const auto* sound = decoder.read (heard, start + position, number);

        // Volumes were gathered in track order, as the sound is laid out. With 512 samples, the
        // first track's channels begin at 0 and 512, the second's at 1024 and 1536.
        for (const auto [before, volume] : volumes)
        {
            // A track that is switched fades within a few milliseconds: a step would click.
            const int fade = volume == before || ! goesOn ? 0 : std::min (number, 256);

            for (int channel = 0; channel < 2; ++channel, sound += number)
            {
                // Songs in Ogg files have the right channel first.
                const int side = song.isOgg ? 1 - channel : channel;
                // In a block of 512 with a fade of 256, the ramp covers samples 0 to 255 and the
                // next line the rest. Without a fade, the next line does it all.
                mix.addFromWithRamp (side, 0, sound, fade, before, volume);
                mix.addFrom (side, fade, sound + fade, number - fade, volume);
            }
        }
    }
    catch (const media::Error& error)
    {
        // The log gets one line per song, however many blocks fail, and none while readers are
        // being ended.
        if (! media::shouldReadersEnd() && ! isGapped.exchange (true))
            juce::Logger::writeToLog (song.file.getFullPathName() + ": " + error.text());
    }
}

bool SongMix::isSilent (int track)
{
    const std::scoped_lock hold (reading);

    try
    {
        return decoder.isSilent (track);
    }
    catch (const media::Error&)
    {
        return true;
    }
}

float SongMix::getPeak (const std::function<bool()>& isWanted)
{
    constexpr int block = 1 << 14;
    juce::AudioBuffer<float> mix (2, block);
    float peak = 0;

    // 40000 samples take three blocks; the last holds 7232 and then silence, which can't raise the
    // peak. If it is no longer wanted, the peak so far is returned.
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
        // The size is fixed here and written into the header, so start and end have to be set
        // before.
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
            // Played sound is handed out at most 256 frames at a time, since volumes are looked at
            // once per mixed block.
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
            // 20 bytes into the sound is frame 2, offset 4. For 10 bytes, (4 + 10 + 7) / 8 = 2
            // frames are mixed, and 12 bytes can be used. The next call then begins inside frame
            // 3, which is mixed again and counts as a jump.
            const auto frame = (position - headerSize) / frameSize, offset = (position - headerSize) % frameSize;
            const int number = std::min (2048, (int) (offset + bytes + frameSize - 1) / frameSize);
            // Keeps its memory from call to call; old samples don't matter, as read clears the
            // block.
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
