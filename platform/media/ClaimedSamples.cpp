#include <platform/media/ClaimedSamples.h>

using juce::int64;

namespace media
{
    namespace
    {
        constexpr int64 mostSteps = 1 << 26;    // samples x edits
        constexpr int64 harmless = 1 << 18;      // samples, also of a file that was cut off
        constexpr int deepest = 12;

        struct Atom
        {
            std::string type;
            int64 contents = 0, end = 0;    // places in the file
        };

        // What the tables of one track claim.
        struct Track
        {
            int64 sampleBytes = 0, samples = 0, chunks = 0, edits = 0;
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
                result.areCredible = result.areCredible && inFragments <= std::max (harmless, length);
                return result;
            }

        private:
            int64 number()    { return (juce::uint32) in.readIntBigEndian(); }

            // False at the end.
            bool next (Atom& atom, int64 end)
            {
                const auto start = atom.end;

                if (start + 8 > end || ! in.setPosition (start))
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

                    if (is ("moov", "trak", "mdia", "minf", "stbl", "edts", "moof", "traf", "cmov"))
                        readAtoms (atom.contents, atom.end, depth + 1);
                    else
                        readTable (atom);

                    if (is ("trak"))
                        judgeTrack();
                }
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
                else if (atom.type == "stco" || atom.type == "co64")
                    track.chunks = std::min (first, (atom.end - atom.contents) / 4);
                else if (atom.type == "elst")
                    track.edits = std::min (first, (atom.end - atom.contents) / 12);
                else if (atom.type == "trun" && (flags & 0xf00) == 0)    // each is as the one before, and takes no room in the table
                    inFragments += first;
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
            }

            void judgeTrack()
            {
                constexpr int64 momentsInAByte = 64, bytesOfFrame = 16;    // at least
                const auto smallest = std::max (track.isSound ? 1 : bytesOfFrame, track.sampleBytes);
                const auto most = track.isSound && track.hasMoments ? length * momentsInAByte : length / smallest;

                // Those of different sizes stand in the table one by one.
                result.areCredible = result.areCredible && (track.sampleBytes == 0 || track.samples <= std::max (harmless, most));

                // Of plain sound, which has them by the million, the library goes through pieces of at least so many.
                constexpr int64 ofPiece = 160;
                const auto steps = track.isSound && track.hasMoments ? track.chunks + track.samples / ofPiece : track.samples;
                result.haveManyEdits = result.haveManyEdits || track.edits * steps > mostSteps;
            }

            juce::BufferedInputStream in;
            const int64 length;
            int64 packedLeft;    // bytes that may still be unpacked
            Track track;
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
