#include <platform/media/ClaimedSamples.h>

using juce::int64;

namespace media
{
    namespace
    {
        constexpr int64 mostSteps = 1 << 26;    // samples x edits
        constexpr int64 harmless = 1 << 18;      // samples, also of a file that was cut off
        constexpr double mostTitles = 1000;      // each can be the same 65 KB of the file
        constexpr int deepest = 12;

        // All in which the library looks for tables, also where none belong
        constexpr std::array holdOthers { "moov", "trak", "mdia", "minf", "stbl", "edts", "moof", "traf", "cmov", "dinf", "udta", "tref",
                                          "mvex", "ilst", "sinf", "schi", "wave", "free", "hoov" };

        struct Atom
        {
            std::string type;
            int64 contents = 0, end = 0;    // places in the file
        };

        // From this chunk on each has so many samples.
        struct Run
        {
            int64 firstChunk, samples;
        };

        // What the tables of one track claim.
        struct Track
        {
            std::vector<Run> runs;
            int64 id = 0, sampleBytes = 0, samples = 0, chunks = 0, edits = 0;
            bool isSound = false, hasMoments = false;    // samples of the shortest length, of which packed sound has many in a byte
        };

        class Tables
        {
        public:
            Tables (juce::InputStream& file, int64 wholeLength, int64 mayUnpack)
                : in (&file, 1 << 16, false), length (wholeLength), packedLeft (mayUnpack) {}

            ClaimedSamples count()
            {
                readAtoms (0, in.getTotalLength(), 0);
                result.haveManyChapters = result.haveManyChapters || countTitles() > mostTitles;
                result.areCredible = result.areCredible && inFragments <= std::max (harmless, length);
                return result;
            }

        private:
            int64 number()    { return (juce::uint32) in.readIntBigEndian(); }

            // False at the end.
            bool next (Atom& atom, int64 end)
            {
                const auto start = atom.end;

                if (start > end - 8 || ! in.setPosition (start))
                    return false;

                auto size = number();
                char type[4] {};
                in.read (type, 4);
                atom.type.assign (type, 4);
                size = size == 1 ? in.readInt64BigEndian() : size;
                atom.contents = in.getPosition();
                atom.end = size == 0 || size > end - start ? end : start + size;    // one that is cut off is read as far as it goes
                return atom.end >= atom.contents;
            }

            void readAtoms (int64 from, int64 end, int depth)
            {
                for (Atom atom { {}, 0, from }; depth < deepest && result.areCredible && next (atom, end);)
                {
                    const auto is = [&] (auto... types) { return ((atom.type == types) || ...); };

                    if (is ("trak"))
                        track = {};

                    if (std::ranges::count (holdOthers, atom.type) > 0)
                        readAtoms (atom.contents, atom.end, depth + 1);
                    else if (is ("meta"))
                        readAtoms (findFirstIn (atom), atom.end, depth + 1);
                    else if (is ("stsd"))
                        result.areCredible = result.areCredible && ! hidesTables (atom);
                    else
                        readTable (atom);

                    if (is ("trak"))
                        judgeTrack();
                }
            }

            // Of remarks, which begin with a number sometimes.
            int64 findFirstIn (const Atom& remarks)
            {
                constexpr int64 notFound = std::numeric_limits<int64>::max();
                in.setPosition (remarks.contents);

                for (auto place = remarks.contents; place + 4 <= remarks.end; place += 4)
                    if (number() == 'hdlr')
                        return place - 4;

                return notFound;
            }

            // Each kind of sample is described in its own way, with other atoms behind that.
            bool hidesTables (const Atom& descriptions)
            {
                constexpr int64 longest = 16 << 20;
                juce::MemoryBlock contents;
                in.setPosition (descriptions.contents);
                in.readIntoMemoryBlock (contents, (ssize_t) std::min (longest, descriptions.end - descriptions.contents));
                const std::string_view bytes (contents.begin(), contents.getSize());
                const auto isThere = [&] (auto* table) { return bytes.find (table) != bytes.npos; };
                return descriptions.end - descriptions.contents > longest
                    || std::ranges::any_of (std::array { "stsz", "stz2", "stsc", "trun", "chap" }, isThere);
            }

            void readTable (const Atom& atom)
            {
                if (atom.type == "cmvd")
                    return readPacked (atom);

                in.setPosition (atom.contents);
                const auto flags = number(), first = number(), second = number(), third = number();

                if (atom.type == "stsz")
                    std::tie (track.sampleBytes, track.samples) = std::pair (first, second);
                else if (atom.type == "hdlr" && (second == 'soun' || second == 'vide'))
                    track.isSound = second == 'soun';
                else if (atom.type == "stts")
                    track.hasMoments = first == 1 && third == 1;
                else if (atom.type == "tkhd" && track.id == 0)
                    track.id = readId (atom);
                else if (atom.type == "chap")
                    readChapterTracks (atom);
                else if (atom.type == "stco" || atom.type == "co64")
                    track.chunks = std::max (track.chunks, std::min (first, length / 4));    // it is read beyond the atom's end
                else if (atom.type == "stsc" && track.runs.empty())
                    readRuns (atom, first);
                else if (atom.type == "elst")
                    track.edits = std::min (first, (atom.end - atom.contents) / 12);
                else if (atom.type == "trun" && (flags & 0xf00) == 0)    // each is as the one before, and takes no room in the table
                    inFragments += first;
            }

            int64 readId (const Atom& trackHead)
            {
                constexpr int placeOfId = 12, placeAfterLongTimes = 20;
                in.setPosition (trackHead.contents);
                const bool hasLongTimes = in.readByte() != 0;
                in.setPosition (trackHead.contents + (hasLongTimes ? placeAfterLongTimes : placeOfId));
                return number();
            }

            // The titles of a movie's chapters are the samples of a track, which it can name again and again.
            void readChapterTracks (const Atom& atom)
            {
                in.setPosition (atom.contents);

                for (auto left = (atom.end - atom.contents) / 4; left > 0; --left)
                    chapterTracks.push_back (number());
            }

            double countTitles() const
            {
                double titles = 0;

                for (const auto id : chapterTracks)
                    if (const auto found = samplesById.find (id); found != samplesById.end())
                        titles += found->second;

                return titles;
            }

            void readRuns (const Atom& atom, int64 numRuns)
            {
                constexpr int headSize = 8, runSize = 12;
                in.setPosition (atom.contents + headSize);

                for (auto left = std::min (numRuns, (atom.end - atom.contents - headSize) / runSize); left > 0; --left)
                {
                    const auto firstChunk = number(), samples = number();
                    track.runs.push_back ({ firstChunk, samples });
                    number();
                }
            }

            // Of plain sound the library doesn't count samples, but notes pieces of at least so many, chunk by chunk.
            double countPieces (int64 samplesOfPiece) const
            {
                double pieces = 0;

                for (size_t i = 0; i < track.runs.size(); ++i)
                {
                    const auto next = i + 1 < track.runs.size() ? track.runs[i + 1].firstChunk : track.chunks + 1;
                    const auto chunks = next - track.runs[i].firstChunk;
                    pieces += double (chunks > 0 ? chunks : track.chunks) * double (track.runs[i].samples / samplesOfPiece + 1);
                }

                return pieces;
            }

            // Old movies have their tables packed. In a file made to do harm, there are packed tables in these, and so on.
            void readPacked (const Atom& atom)
            {
                in.setPosition (atom.contents);
                const auto size = number();
                juce::MemoryBlock tables;
                packedLeft -= size;

                if (packedLeft >= 0)
                {
                    juce::GZIPDecompressorInputStream unpacked (&in, false);
                    unpacked.readIntoMemoryBlock (tables, (ssize_t) size);
                }

                juce::MemoryInputStream stream (tables, false);
                const auto inside = packedLeft >= 0 ? Tables (stream, length, 0).count() : ClaimedSamples { .areCredible = false };
                result.areCredible = result.areCredible && inside.areCredible;
                result.haveManyEdits = result.haveManyEdits || inside.haveManyEdits;
                result.haveManyChapters = result.haveManyChapters || inside.haveManyChapters;
            }

            void judgeTrack()
            {
                constexpr int64 momentsInAByte = 64, bytesOfFrame = 16;    // at least
                const auto smallest = std::max (track.isSound ? 1 : bytesOfFrame, track.sampleBytes);
                const auto most = track.isSound && track.hasMoments ? length * momentsInAByte : length / smallest;

                // Those of different sizes stand in the table one by one.
                result.areCredible = result.areCredible && (track.sampleBytes == 0 || track.samples <= std::max (harmless, most));

                constexpr int64 ofPiece = 160;
                const auto pieces = countPieces (ofPiece);
                result.areCredible = result.areCredible && pieces <= (double) std::max (harmless, length);
                samplesById[track.id] += (double) track.samples + pieces;

                const auto steps = track.isSound && track.hasMoments ? track.chunks + track.samples / ofPiece : track.samples;
                result.haveManyEdits = result.haveManyEdits || track.edits * steps > mostSteps;
            }

            juce::BufferedInputStream in;
            const int64 length;
            int64 packedLeft;    // bytes that may still be unpacked
            Track track;
            std::map<int64, double> samplesById;    // of tracks
            std::vector<int64> chapterTracks;
            int64 inFragments = 0;
            ClaimedSamples result;
        };
    }

    ClaimedSamples countClaimedSamples (juce::InputStream& file)
    {
        constexpr int64 mostUnpacked = 64 << 20;
        return Tables (file, file.getTotalLength(), mostUnpacked).count();
    }
}
