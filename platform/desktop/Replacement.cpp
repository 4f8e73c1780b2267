/*
 * Writes a file through an unfinished one that takes its place only at the end. The constructor
 * makes the folder and opens it, `write` and `leaveHole` go on from the current position, and
 * `putInPlace` closes, renames and syncs. Whoever leaves before that, by an exception for
 * instance, leaves `dest` without the new content. Counters of each thread, raised by objects for
 * as long as they live, tell what kind of files is being written.
 */
#include <platform/desktop/Replacement.h>
#include <platform/InPlace.h>
#include <platform/NotedWrites.h>
#include <platform/Sync.h>
#include <platform/desktop/Documents.h>
#include <toolkit/OutOfReach.h>
#include <cstring>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace desktop
{
    using juce::File;
    using juce::String;

    void fail (const String& what, const File& file, int reason)
    {
        const auto path = inPlace::asNamed (file).getFullPathName();
        throw Error ((what + " " + path + ": " + String::fromUTF8 (std::strerror (reason))).toStdString());
    }

    // Counts and not flags, so that such objects can be nested. Work that is handed to another
    // thread starts there with its own zeros.
    static thread_local int strangersFiles = 0, onlyDocuments = 0;

    StrangersFiles::StrangersFiles()     { ++strangersFiles; }
    StrangersFiles::~StrangersFiles()    { --strangersFiles; }
    bool StrangersFiles::areAny()        { return strangersFiles > 0; }

    // Takes the count to zero for its own lifetime and then puts the old one back, however deep
    // the nesting was.
    StrangersFiles::ButUsers::ButUsers() : before (std::exchange (strangersFiles, 0)) {}
    StrangersFiles::ButUsers::~ButUsers()    { strangersFiles = before; }

    OnlyDocuments::OnlyDocuments()     { ++onlyDocuments; }
    OnlyDocuments::~OnlyDocuments()    { --onlyDocuments; }
    bool OnlyDocuments::isAny()        { return onlyDocuments > 0; }

    Replacement::Replacement (const File& d, mode_t mode)
        : dest (d), unfinished (dest)
    {
        if (const auto created = NotedWrites::makeFolder (dest.getParentDirectory()); created.failed())
            throw Error ((dest.getParentDirectory().getFullPathName() + ": " + created.getErrorMessage()).toStdString());

        constexpr mode_t anybodyMayRun = 0111;
        // With OnlyDocuments 0755 becomes 0644.
        handle = unfinished.open (O_WRONLY, OnlyDocuments::isAny() ? mode & ~anybodyMayRun : mode);

        if (handle < 0)
            fail ("Can't write", dest);
    }

    Replacement::~Replacement()
    {
        if (handle >= 0)
            withinReach().close (handle);
    }

    void Replacement::write (const char* data, std::size_t size)
    {
        const auto beginning = [=] { return std::make_unique<juce::MemoryInputStream> (data, size, false); };

        // Only the first piece is looked at, so it has to be long enough to tell a program by. The
        // stream reads `data` without a copy and is of no use after this call.
        if (! std::exchange (isBegun, true) && OnlyDocuments::isAny() && wouldBeRun (dest, beginning))
            throw Error ((inPlace::asNamed (dest).getFullPathName() + " may be a program, and isn't written").toStdString());

        if (! UnfinishedFile::writeAll (handle, data, size))
            fail ("Can't write", dest);
    }

    void Replacement::giveTime (timespec written) const
    {
        // First the time of access, then that of the last change. Writing sets the latter anew, so
        // this comes after the last piece.
        const timespec times[] { { .tv_nsec = UTIME_NOW }, written };    // some drives take none or both
        futimens (handle, times);    // some drives keep their own
    }

    bool Replacement::leaveHole (off_t size)
    {
        // At position 4096 a hole of 8192 bytes makes the file 12288 long, and the next piece goes
        // there. After a failure the position is the old one, and zeros can be written from it.
        const auto end = lseek (handle, 0, SEEK_CUR) + size;
        return ftruncate (handle, end) == 0 && lseek (handle, end, SEEK_SET) == end;
    }

    void Replacement::putInPlace()
    {
        // The handle is given up before the result is known, or the destructor would close it a
        // second time. Errors of earlier writes can show up only in closing, so `finish` waits for
        // that.
        if (! unfinished.close (std::exchange (handle, -1)) || ! unfinished.finish())
            fail ("Can't write", dest);

        // The original of a copy may be deleted next.
        if (const auto folder = dest.getParentDirectory(); ! SyncedTogether::add (folder) && ! sync (folder))
            fail ("Can't write", dest);
    }
}
