/*
 * Packs tracks of equal length into one file that a mixer can read side by side. encodeSong writes
 * a header, then a record for each track, with a waveform unless the layout is old, then a table
 * of places and the encoded streams, cut into 32 pieces each and interleaved. encodeWaveforms
 * makes the separate waveforms from the same peaks. Fields have fixed sizes and names are padded
 * with zeros, so a changed width moves all that follows.
 */
#include <makemedia/SongFile.h>

using juce::MemoryOutputStream;

static juce::MemoryBlock encode (const juce::AudioBuffer<float>& sound)
{
    juce::MemoryBlock data;
    auto stream = std::make_unique<MemoryOutputStream> (data, false);
    std::unique_ptr<juce::AudioFormatWriter> writer (juce::FlacAudioFormat().createWriterFor (stream.get(), Score::sampleRate, 2,
                                                                                              16, {}, 5));

    if (writer == nullptr)
        throw std::runtime_error ("the song can't be encoded");

    // From here on the writer owns the stream. Had it not been created, the stream would still be
    // ours to delete.
    stream.release();

    if (! writer->writeFromAudioSampleBuffer (sound, 0, sound.getNumSamples()))
        throw std::runtime_error ("the song can't be encoded");

    // Deleting the writer finishes the FLAC stream and brings the block to its final size, so it
    // must come before the return.
    writer.reset();
    return data;
}

// Always 316 bytes: a zero, up to 22 characters of four bytes each, and zeros for the rest.
// "Click" takes 4 + 20 bytes and 292 zeros.
static void writeRecord (MemoryOutputStream& out, const juce::String& name)
{
    constexpr int recordSize = 316, longestName = 22;
    const auto start = out.getPosition();
    out.writeInt (0);

    for (auto character : name.substring (0, longestName))
        out.writeInt ((int) character);

    out.writeRepeatedByte (0, (size_t) (start + recordSize - out.getPosition()));
}

static constexpr int points = 1000;    // of a waveform

static float peakAt (const juce::AudioBuffer<float>& sound, int point)
{
    // A span ends where the next begins, so no sample is left out. The product needs 64 bits:
    // times 1000, the samples of 49 seconds exceed an int.
    const auto at = [&] (int p)    { return (int) ((juce::int64) p * sound.getNumSamples() / points); };
    return sound.getMagnitude (at (point), at (point + 1) - at (point));
}

// How loud it is, in pixels of the row that shows it. The loudest track fills its row.
static void writeWaveform (MemoryOutputStream& out, const juce::AudioBuffer<float>& sound, float loudest, bool isOgg)
{
    constexpr float highest = 33;
    out.writeInt (points);

    for (int i = 0; i < points; ++i)
    {
        const float height = highest * std::min (1.0f, peakAt (sound, i) / loudest);
        isOgg ? out.writeFloat (height) : out.writeFloatBigEndian (height);
    }
}

// Each track takes 4 + 520 + 4000 bytes: the size of the points, the padded name, and for each
// point its peak upwards and downwards. A peak of 0.8 becomes 9600 and -9600.
juce::MemoryBlock encodeWaveforms (const juce::String& songId, const std::vector<Score::Track>& tracks)
{
    constexpr size_t nameSize = 520;
    constexpr float highest = 12000;
    MemoryOutputStream out;

    for (const auto& track : tracks)
    {
        const auto name = songId + "_" + track.name;
        out.writeInt (points * 4);
        out << name;
        out.writeRepeatedByte (0, nameSize - name.getNumBytesAsUTF8());

        for (int i = 0; i < points; ++i)
            for (const int direction : { 1, -1 })
                out.writeShort ((short) ((float) direction * highest * peakAt (track.sound, i)));
    }

    return out.getMemoryBlock();
}

// Songs of that kind keep the right channel first.
static juce::AudioBuffer<float> withSidesSwapped (juce::AudioBuffer<float> sound)
{
    std::swap_ranges (sound.getWritePointer (0), sound.getWritePointer (0) + sound.getNumSamples(), sound.getWritePointer (1));
    return sound;
}

juce::MemoryBlock encodeSong (std::vector<Score::Track> tracks, int countIn, const SongLayout& layout)
{
    constexpr int clickMark = 1001, chunks = 32;
    const int length = tracks.front().sound.getNumSamples();
    const bool isOgg = layout.toOgg != nullptr;

    Score::Track unlisted { {}, juce::AudioBuffer<float> (2, length) };
    unlisted.sound.clear();

    if (layout.hasUnlistedTrack)
        tracks.insert (tracks.begin(), std::move (unlisted));

    MemoryOutputStream out;
    out.writeInt (0);
    // Five bytes either way: the shorter name brings its terminating zero along.
    out.write (isOgg ? "LOGG" : "LFLAC", 5);
    out.writeRepeatedByte (0, 131);
    out.writeInt ((int) tracks.size());
    out.writeInt (0);
    out.writeInt (length);
    out.writeInt (countIn > 0 ? clickMark : 0);
    out.writeInt (countIn);
    out.writeRepeatedByte (0, 16);

    std::vector<juce::MemoryBlock> streams;
    float loudest = 0.01f;

    // The metronome, last if there is a count-in, doesn't count here. If it is louder than the
    // music, writeWaveform cuts it off at the full height.
    for (size_t i = 0; i < tracks.size() - (countIn > 0 ? 1 : 0); ++i)
        loudest = std::max (loudest, tracks[i].sound.getMagnitude (0, length));

    for (const auto& track : tracks)
    {
        writeRecord (out, track.name);
        streams.push_back (isOgg ? layout.toOgg (withSidesSwapped (track.sound)) : encode (track.sound));

        if (! layout.isOld)
            writeWaveform (out, track.sound, loudest, isOgg);
    }

    // Where a piece ends in its stream. Of 1000 bytes the first piece ends at 31, the second at 62
    // and the last at 1000, so rounding loses nothing.
    const auto end = [&] (size_t track, int chunk)    { return streams[track].getSize() * (size_t) (chunk + 1) / chunks; };
    MemoryOutputStream data;
    out.writeInt ((int) (chunks * tracks.size() * 4));

    for (int chunk = 0; chunk < chunks; ++chunk)
        for (size_t track = 0; track < tracks.size(); ++track)
        {
            const auto begin = chunk == 0 ? 0 : end (track, chunk - 1);
            // Counted from the start of the data, not of the file; the table runs through all
            // tracks of a piece before the next piece.
            out.writeInt ((int) data.getPosition());
            data.write (static_cast<const char*> (streams[track].getData()) + begin, end (track, chunk) - begin);
        }

    out << data.getMemoryBlock();
    return out.getMemoryBlock();
}
