#include <makemedia/SongFile.h>

using juce::MemoryOutputStream;

static juce::MemoryBlock encode (const juce::AudioBuffer<float>& sound)
{
    juce::MemoryBlock data;
    auto stream = std::make_unique<MemoryOutputStream> (data, false);
    std::unique_ptr<juce::AudioFormatWriter> writer (juce::FlacAudioFormat().createWriterFor (stream.get(), Score::sampleRate, 2, 16, {}, 5));

    if (writer == nullptr)
        throw std::runtime_error ("the song can't be encoded");

    stream.release();

    if (! writer->writeFromAudioSampleBuffer (sound, 0, sound.getNumSamples()))
        throw std::runtime_error ("the song can't be encoded");

    writer.reset();
    return data;
}

static void writeRecord (MemoryOutputStream& out, const juce::String& name)
{
    constexpr int recordSize = 316, longestName = 22;
    const auto start = out.getPosition();
    out.writeInt (0);

    for (auto character : name.substring (0, longestName))
        out.writeInt ((int) character);

    out.writeRepeatedByte (0, (size_t) (start + recordSize - out.getPosition()));
}

// How loud it is, in pixels of the row that shows it. The loudest track fills its row.
static void writeWaveform (MemoryOutputStream& out, const juce::AudioBuffer<float>& sound, float loudest)
{
    constexpr int points = 1000;
    constexpr float highest = 33;
    out.writeInt (points);

    for (int i = 0; i < points; ++i)
    {
        const auto at = [&] (int point)    { return (int) ((juce::int64) point * sound.getNumSamples() / points); };
        out.writeFloatBigEndian (highest * std::min (1.0f, sound.getMagnitude (at (i), at (i + 1) - at (i)) / loudest));
    }
}

juce::MemoryBlock encodeSong (std::vector<Score::Track> tracks, int countIn)
{
    constexpr int clickMark = 1001, chunks = 32;
    const int length = tracks.front().sound.getNumSamples();

    // No row of the song's list stands for the first track.
    Score::Track unlisted { {}, juce::AudioBuffer<float> (2, length) };
    unlisted.sound.clear();
    tracks.insert (tracks.begin(), std::move (unlisted));

    MemoryOutputStream out;
    out.writeInt (0);
    out.write ("LFLAC", 5);
    out.writeRepeatedByte (0, 131);
    out.writeInt ((int) tracks.size());
    out.writeInt (0);
    out.writeInt (length);
    out.writeInt (countIn > 0 ? clickMark : 0);
    out.writeInt (countIn);
    out.writeRepeatedByte (0, 16);

    std::vector<juce::MemoryBlock> streams;
    float loudest = 0.01f;

    for (size_t i = 0; i < tracks.size() - (countIn > 0 ? 1 : 0); ++i)
        loudest = std::max (loudest, tracks[i].sound.getMagnitude (0, length));

    for (const auto& track : tracks)
    {
        writeRecord (out, track.name);
        writeWaveform (out, track.sound, loudest);
        streams.push_back (encode (track.sound));
    }

    const auto end = [&] (size_t track, int chunk)    { return streams[track].getSize() * (size_t) (chunk + 1) / chunks; };
    MemoryOutputStream data;
    out.writeInt ((int) (chunks * tracks.size() * 4));

    for (int chunk = 0; chunk < chunks; ++chunk)
        for (size_t track = 0; track < tracks.size(); ++track)
        {
            const auto begin = chunk == 0 ? 0 : end (track, chunk - 1);
            out.writeInt ((int) data.getPosition());
            data.write (static_cast<const char*> (streams[track].getData()) + begin, end (track, chunk) - begin);
        }

    out << data.getMemoryBlock();
    return out.getMemoryBlock();
}
