/*
 * Reads a patch file into pieces, writes these over a movie in place, and can tell whether a movie
 * already is the result. read() holds the pieces against the movie's length before there is a
 * patch at all. apply() keeps the old bytes in memory and puts them back if a write fails. Against
 * a change that is cut off, begin() has to leave a note before apply() runs; from it
 * completeBegun() finds the movie and the patch again and writes all pieces once more.
 */
#include <korvane3/catalog/packages/MoviePatch.h>
#include <korvane3/catalog/packages/BroughtFiles.h>
#include <kit/ProgramFolders.h>
#include <platform/InPlace.h>
#include <platform/SamePeople.h>
#include <platform/WhenMade.h>
#include <platform/desktop/Documents.h>
#include <platform/media/MovieParts.h>
#include <fcntl.h>
#include <unistd.h>

using juce::File;
using juce::String;

std::optional<MoviePatch> MoviePatch::read (const File& file, juce::int64 length)
{
    juce::FileInputStream in (file);

    if (in.failedToOpen())
        return {};

    MoviePatch patch;

    while (! in.isExhausted())
    {
        if (in.getNumBytesRemaining() < 8)
            return {};

        // Each piece is a 4-byte offset and a 4-byte count, both little-endian, and then its
        // bytes.
        const int offset = in.readInt(), count = in.readInt();

        // A piece may begin no later than where the movie ends with the earlier pieces, so there
        // are no gaps: if the first puts 50 bytes at the end of a movie of 1000, the next may
        // begin at 1050, but not at 1051. The count is checked before that much memory is taken.
        if (offset < 0 || offset > length || count < 0 || count > in.getNumBytesRemaining())
            return {};

        auto& piece = patch.pieces.emplace_back (Piece { offset, {} });
        in.readIntoMemoryBlock (piece.bytes, count);
        length = std::max<juce::int64> (length, (juce::int64) offset + count);

        if ((int) piece.bytes.getSize() != count)
            return {};
    }

    return patch;
}

bool MoviePatch::isOne (const File& file)
{
    // With the largest length each offset passes, so only the structure of the file itself
    // decides.
    constexpr juce::int64 largest = 100 << 20, anyMovie = std::numeric_limits<juce::int64>::max();
    return file.existsAsFile() && file.getSize() <= largest && read (file, anyMovie).has_value();
}

bool MoviePatch::write (const File& movie, const std::vector<Piece>& pieces, const std::function<void (double)>& progress)
{
    juce::FileOutputStream out (movie);    // it goes on where the movie ends

    if (out.failedToOpen())
        return false;

    for (size_t i = 0; i < pieces.size(); ++i)
    {
        const auto& bytes = pieces[i].bytes;

        if (! out.setPosition (pieces[i].offset) || (! bytes.isEmpty() && ! out.write (bytes.getData(), bytes.getSize())))
            return false;

        if (progress != nullptr)
            progress ((double) (i + 1) / (double) pieces.size());
    }

    // Writes are buffered, so a full disk may show in the status only after this.
    out.flush();
    return out.getStatus().wasOk();
}

// It stays the same file to the end, also when somebody else lays a link in its place.
bool MoviePatch::apply (const File& file, const std::function<void (double)>& progress) const
{
    const int handle = desktop::inPlace::openExisting (file, O_RDWR);
    const juce::ScopeGuard closing { [=] { if (handle >= 0) close (handle); } };
    const auto movie = desktop::inPlace::behindHandle (handle);
    const auto length = movie.getSize();
    std::vector<Piece> before;

    // All old bytes are read before the first write, so overlapping pieces can be undone too.
    // Where a piece reaches past the end, fewer are kept: 10 for a piece of 50 bytes at 990 in a
    // movie of 1000.
    if (juce::FileInputStream in (movie); ! in.failedToOpen())
        for (const auto& piece : pieces)
        {
            auto& old = before.emplace_back (Piece { piece.offset, {} });
            in.setPosition (piece.offset);
            in.readIntoMemoryBlock (old.bytes, (ssize_t) piece.bytes.getSize());
        }

    if (before.size() != pieces.size())
        return false;

    if (write (movie, pieces, progress))
        return true;

    write (movie, before, {});

    // Writing the old bytes back doesn't shorten the movie. What was appended is cut off here, 40
    // bytes in that example.
    if (juce::FileOutputStream out (movie); ! out.failedToOpen() && out.setPosition (length))
        out.truncate();

    return false;
}

//---- Installed movies

static constexpr const char* changing = "movie that is changed";

File MoviePatch::markerOf (const File& movie)    { return movie.getSiblingFile (movie.getFileNameWithoutExtension() + "_temp.mov"); }

std::unique_ptr<desktop::BegunJob> MoviePatch::begin (const File& package, const File& movie, const File& patch)
{
    // completeBegun() reads these by their index, so the order must stay. The size has to be the
    // one before the change.
    return std::make_unique<desktop::BegunJob> (changing, juce::StringArray (package.getFullPathName(), movie.getFullPathName(),
                                                                             patch.getFullPathName(), String (movie.getSize()),
                                                                             desktop::Privacy::of (movie).file));
}

void MoviePatch::completeBegun()
{
    desktop::BegunJob::settle (changing, [] (const juce::StringArray& note, juce::Time noted)
    {
        const File package (note[0]), movie (note[1]);
        const auto before = note[3].getLargeIntValue(), now = movie.getSize();

        if (Utilities::isOnMissingDrive (movie.getParentDirectory()))
            return false;

        desktop::MadeFiles (markers).remove (std::set { markerOf (movie) });
        // Held against the old length, as the movie may have grown already.
        const auto patch = read (File (note[2]), before);
        BroughtFiles brought (package);

        // Else the user has put a film of his own in its place, or worked in this one. The change takes seconds on most drives.
        const bool isSame = note[4].isNotEmpty() && desktop::Privacy::of (movie).file == note[4] && brought.isNoted (movie)
                         && ! desktop::hasChangedSince (movie, noted + juce::RelativeTime::minutes (10));

        // A change that was cut off leaves a length from the old one up to the complete one, such
        // as 1000 to 1040. With any other the movie stays as it is.
        if (! isSame || ! patch || now < before || now > patch->getLengthAfter (before))
            return true;

        const auto anew = begin (package, movie, File (note[2]));    // it may be cut off once more
        // The pieces have fixed places, so writing all of them over a half-changed movie gives the
        // same as one whole run.
        const bool isComplete = desktop::makeWritable (movie, false) && patch->apply (movie);
        juce::Logger::writeToLog ("The change of " + movie.getFullPathName() + " was interrupted, and "
                                  + (isComplete ? "is complete now" : "can't be completed"));
        movie.setReadOnly (true);
        brought.add (movie);
        return brought.isStored();
    });
}

juce::int64 MoviePatch::getLengthAfter (juce::int64 length) const
{
    for (const auto& piece : pieces)
        length = std::max (length, piece.offset + (juce::int64) piece.bytes.getSize());

    return length;
}

bool MoviePatch::changesFrames (const File& movie) const
{
    juce::FileInputStream in (movie);
    const auto length = in.openedOk() ? in.getTotalLength() : 0;

    for (const auto& part : in.openedOk() ? media::partsOf (in) : std::vector<media::MoviePart>())
    {
        if (part.end - part.start > length)
            return false;

        // Compares just the stretch that the piece shares with the part's contents and the file.
        // For contents from 100 to 900 and a piece of 100 bytes at 850, that is 850 to 900. Pieces
        // that repeat the bytes there, or go elsewhere, don't count.
        for (const auto& [offset, bytes] : pieces)
            if (const auto from = std::max (part.contents, offset), to = std::min ({ length, part.end, offset + (juce::int64) bytes.getSize() });
                part.isMedia && from < to)
            {
                juce::MemoryBlock there;
                in.setPosition (from);
                in.readIntoMemoryBlock (there, to - from);

                if (there != juce::MemoryBlock (bytes.begin() + (from - offset), (size_t) (to - from)))
                    return true;
            }
    }

    return false;
}

bool MoviePatch::wasAppliedTo (juce::InputStream& original, const File& movie) const
{
    juce::FileInputStream in (movie);
    const auto length = getLengthAfter (original.getTotalLength());

    if (! in.openedOk() || in.getTotalLength() != length || ! original.setPosition (0))
        return false;

    std::vector<char> expected (1 << 20), there (expected.size());

    for (juce::int64 start = 0; start < length; start += std::ssize (expected))
    {
        const auto end = std::min (length, start + std::ssize (expected));
        // Behind the original's end the buffer keeps older bytes. The pieces cover these if the
        // patch was read for this length, as read() allows no gaps.
        original.read (expected.data(), (int) (end - start));

        // In the order of write(), so a later piece wins. One of 10 bytes at 1048570 puts 6 into
        // the first block, and its last 4 at the start of the second.
        for (const auto& [offset, bytes] : pieces)
            if (const auto from = std::max (start, offset), to = std::min (end, offset + (juce::int64) bytes.getSize()); from < to)
                std::copy_n (bytes.begin() + (from - offset), to - from, expected.begin() + (from - start));

        if (in.read (there.data(), (int) (end - start)) != end - start
             || ! std::equal (expected.begin(), expected.begin() + (end - start), there.begin()))
            return false;
    }

    return true;
}
