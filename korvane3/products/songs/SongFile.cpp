/*
 * Reads a song's header, track records and table of chunks from front to back, so each step has to
 * leave the stream where the next begins. Counts from the file are held against limits before
 * memory is sized by them. A failed read may leave some tracks filled in. After a good one,
 * openTrack joins a track's scattered chunks into one stream; such streams share the song's file,
 * but each keeps its own position.
 */
#include <korvane3/products/songs/SongFile.h>

using juce::int64;

// Of all tracks. Real songs have some thousand of each, and the window waits while they are read.
static constexpr int64 mostPoints = 1 << 22, mostChunks = 1 << 20;

//---- The tables

static bool says (const char* bytes, std::string_view text)
{
    // Only the file's side is raised to upper case, so the text has to be given in capitals.
    return std::equal (text.begin(), text.end(), bytes, [] (char a, char b) { return a == (b >= 'a' && b <= 'z' ? b - 32 : b); });
}

static bool fits (juce::InputStream& in, int64 bytes)    { return bytes >= 0 && bytes <= in.getTotalLength() - in.getPosition(); }

bool LHMFileParser::LoadFile (const juce::File& song, bool isOldLayout)
{
    *this = {};
    file = song;
    juce::FileInputStream stream (song);
    return stream.openedOk() && read (stream, isOldLayout);
}

// Adds to the tracks without clearing them, so it needs a fresh parser; LoadFile resets the object
// first.
bool LHMFileParser::read (juce::InputStream& stream, bool isOldLayout)
{
    constexpr int headerSize = 176, clickMark = 1001;
    char header[headerSize];

    if (stream.read (header, headerSize) != headerSize)
        return false;

    const char* kind = header + 4;
    // Unsigned before it is widened: 0xffffffff becomes 4294967295, so no field comes out
    // negative.
    const auto number = [&] (int at)    { return (int64) juce::ByteOrder::littleEndianInt (header + at); };
    const auto numTracks = number (140);
    isOgg = says (kind, "LOGG");
    sampleCount = number (148);
    hasClickTrack = number (152) == clickMark && numTracks > 1;
    clickOffset = hasClickTrack ? number (156) : 0;

    if (! (isOgg || says (kind, "LFLAC") || says (kind, "LFLC2")) || numTracks < 1 || numTracks > mostTracks || clickOffset > sampleCount)
        return false;

    juce::BufferedInputStream in (stream, 1 << 16);
    in.setPosition (headerSize);

    auto pointsLeft = mostPoints;

    // One pointsLeft serves all tracks, so that many modest counts can't add up beyond the limit.
    // An Ogg song is read with waveforms even if the caller calls its layout old.
    for (int64 i = 0; i < numTracks; ++i)
        if (! readTrack (in, isOldLayout && ! isOgg, pointsLeft))
            return false;

    return readChunks (in, (size_t) numTracks);
}

bool LHMFileParser::readTrack (juce::InputStream& in, bool isOldLayout, int64& pointsLeft)
{
    constexpr int recordSize = 316, nameAt = 4, longestName = 92, extensionSize = 1308;
    char record[recordSize];

    if (in.read (record, recordSize) != recordSize)
        return false;

    auto& track = tracks.emplace_back();

    for (int i = 0; i < longestName / 4; ++i)
        if (const auto character = (juce::juce_wchar) juce::ByteOrder::littleEndianInt (record + nameAt + 4 * i); character > 0
             && character < 0x110000)
            track.name += character;
        else
            break;

    if (isOldLayout)
        return true;

    char tag[7] {};
    const auto behindRecord = in.getPosition();
    // Without the tag these seven bytes already belong to the waveform and are read again. With
    // it, the count stands 7 + 1308 = 1315 bytes behind the record.
    const bool isExtended = in.read (tag, 7) == 7 && says (tag, "LHMADV");
    in.setPosition (behindRecord + (isExtended ? 7 + extensionSize : 0));

    // Taken as signed, a count of -1 would raise pointsLeft; unsigned it is 4294967295 and gets
    // refused.
    const auto points = (int64) (juce::uint32) in.readInt();

    if ((pointsLeft -= points) < 0 || ! fits (in, points * 4))
        return false;

    track.waveform.reserve ((size_t) points);

    for (int64 i = 0; i < points; ++i)
    {
        // In FLAC songs these floats are big-endian, unlike the counts around them.
        const auto height = isOgg ? in.readFloat() : in.readFloatBigEndian();
        track.waveform.push_back (std::isfinite (height) ? height : 0.0f);
    }

    return true;
}

bool LHMFileParser::readChunks (juce::InputStream& in, size_t numTracks)
{
    const auto length = (int64) (juce::uint32) in.readInt();

    // Each track needs at least one chunk, because TrackStream takes the end of its last one as
    // its length.
    if (! fits (in, length) || length / 4 < (int64) numTracks || length / 4 > mostChunks)
        return false;

    std::vector<int64> starts;

    for (int64 i = 0; i < length / 4; ++i)
        starts.push_back ((juce::uint32) in.readInt());

    in.skipNextBytes (length % 4);
    const auto data = in.getPosition();
    // The end of the file closes the last chunk. Once the list proves sorted, it also bounds all
    // other starts. Equal starts pass and give empty chunks.
    starts.push_back (in.getTotalLength() - data);

    if (! std::is_sorted (starts.begin(), starts.end()))
        return false;

    // With two tracks, data at 1000 and starts 0, 100, 250 and 400, the last being the end, track
    // 0 gets 1000 to 1100 and 1250 to 1400, track 1 gets 1100 to 1250.
    for (size_t i = 0; i + 1 < starts.size(); ++i)
        tracks[i % numTracks].chunks.emplace_back (data + starts[i], data + starts[i + 1]);

    return true;
}

//---- One track

namespace
{
    // The file as one of several readers sees it, who don't know where the others have left it.
    class SharedSong : public juce::InputStream
    {
    public:
        explicit SharedSong (std::shared_ptr<juce::InputStream> f) : file (std::move (f)) {}

        int64 getTotalLength() override            { return file->getTotalLength(); }
        int64 getPosition() override               { return position; }
        bool isExhausted() override                { return position >= getTotalLength(); }
        bool setPosition (int64 to) override       { position = to; return true; }

        int read (void* to, int wanted) override
        {
            const int got = file->setPosition (position) ? file->read (to, wanted) : 0;
            position += got;
            return got;
        }

    private:
        const std::shared_ptr<juce::InputStream> file;
        int64 position = 0;
    };

    class TrackStream : public juce::InputStream
    {
    public:
        TrackStream (std::shared_ptr<juce::InputStream> song, const std::vector<juce::Range<int64>>& ofTrack)
            : file (std::move (song)), in (file, 1 << 15), chunks (ofTrack)
        {
            for (const auto& chunk : chunks)
                ends.push_back ((ends.empty() ? 0 : ends.back()) + chunk.getLength());
        }

        int64 getTotalLength() override            { return ends.back(); }
        int64 getPosition() override               { return position; }
        bool isExhausted() override                { return position >= ends.back(); }

        bool setPosition (int64 to) override
        {
            position = juce::jlimit<int64> (0, ends.back(), to);
            return position == to;
        }

        int read (void* to, int wanted) override
        {
            int got = 0;

            while (got < wanted && position < ends.back())
            {
                // Chunks of 100, 150 and 50 bytes have the ends 100, 250 and 300. Position 120
                // lies in chunk 1 with 130 bytes left, so reading starts 20 bytes into it.
                // Position 100 belongs to chunk 1 already, and empty chunks are passed over.
                const auto i = (size_t) (std::upper_bound (ends.begin(), ends.end(), position) - ends.begin());
                const auto left = ends[i] - position;
                const int number = (int) std::min<int64> (wanted - got, left);

                if (! in.setPosition (chunks[i].getEnd() - left) || in.read (static_cast<char*> (to) + got, number) != number)
                    break;

                got += number;
                position += number;
            }

            return got;
        }

    private:
        // Has to stay above the buffer, which is built on it.
        SharedSong file;
        juce::BufferedInputStream in;
        const std::vector<juce::Range<int64>> chunks;
        std::vector<int64> ends;                   // of the chunks, in the track's own stream
        int64 position = 0;
    };
}

std::unique_ptr<juce::InputStream> LHMFileParser::openTrack (int index, std::shared_ptr<juce::InputStream> song) const
{
    return std::make_unique<TrackStream> (std::move (song), tracks[(size_t) index].chunks);
}
