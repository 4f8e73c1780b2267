/*
 * Answers who owns a file or folder and changes its permissions, by handles, so that a name given
 * to something else in between makes no difference. FileMode takes a handle and the facts about it
 * once, in its constructor, and its other methods build on these. isOfUser first compares owners;
 * where a drive may show a foreign owner for the user's own files, it asks ownerOfNewFiles, which
 * makes a nameless file there and looks at whose it seems to be. Those answers are kept for a
 * short time for each drive.
 */
#include <platform/FileMode.h>
#include <platform/SamePeople.h>
#include <toolkit/OutOfReach.h>
#include <fcntl.h>
#include <filesystem>
#include <linux/magic.h>
#include <sys/stat.h>
#include <sys/vfs.h>
#include <unistd.h>

namespace desktop
{
    // O_PATH needs no right to read the file, and with O_NOFOLLOW a link is opened itself. If
    // anything fails, kind stays 0, and isThere says no.
    FileMode::FileMode (const juce::File& file) : handle (openWithinReach (file.getFullPathName().toRawUTF8(), O_PATH | O_NOFOLLOW | O_CLOEXEC))
    {
        if (struct stat info {}; handle >= 0 && ::fstat (handle, &info) == 0)
        {
            kind = info.st_mode & S_IFMT;
            mode = info.st_mode & 07777;
            owner = info.st_uid;
        }
    }

    FileMode::~FileMode()
    {
        if (handle >= 0)
            ::close (handle);
    }

    bool FileMode::isFile() const      { return S_ISREG (kind); }
    bool FileMode::isFolder() const    { return S_ISDIR (kind); }
    bool FileMode::isLink() const      { return S_ISLNK (kind); }

    bool FileMode::isOfOwnerOf (const juce::File& folder) const
    {
        return isThere() && (isSystems (owner) || owner == FileMode (folder).owner);
    }

    bool keepsOwners (int file)
    {
        constexpr std::array<unsigned long, 7> known { EXT4_SUPER_MAGIC, XFS_SUPER_MAGIC, BTRFS_SUPER_MAGIC, F2FS_SUPER_MAGIC, TMPFS_MAGIC,
                                                       OVERLAYFS_SUPER_MAGIC, 0x2fc12fc1 };    // the last is ZFS
        struct statfs drive {};
        return fstatfs (file, &drive) == 0 && std::ranges::find (known, (unsigned long) drive.f_type) != known.end();
    }

    bool wasMadeSince (juce::int64 begun, int file)
    {
        constexpr juce::int64 rounded = 2;    // by some drives
        struct statx info {};
        const bool isKnown = statx (file, "", AT_EMPTY_PATH, STATX_BTIME, &info) == 0 && (info.stx_mask & STATX_BTIME) != 0;
        // What can't be found out counts as new. With begun at 100, a file made at 98 passes,
        // since 98 + 2 reaches 100, and one made at 97 does not.
        return ! isKnown || ! keepsOwners (file) || info.stx_btime.tv_sec + rounded >= begun;    // a server has a clock of its own
    }

    static int openNewFile (const std::string& folder)
    {
        const int file = ::open (folder.c_str(), O_TMPFILE | O_RDWR | O_CLOEXEC, 0600);

        // Where the user may not write, a file with a name would be refused as well. The errno
        // stays for isOfUser, which tells this case from the others.
        if (file >= 0 || errno == EACCES)
            return file;

        // mkostemp writes the name it chose into this string, which unlink then needs. The file
        // lives on without a name until its handle is closed.
        auto name = folder + "/.XXXXXX";    // not every drive has files without a name
        const int named = mkostemp (name.data(), O_CLOEXEC);

        if (named >= 0)
            unlink (name.c_str());

        return named;
    }

    struct OwnerOfNewFiles
    {
        uid_t owner;
        juce::uint32 whenAsked;
    };

    // A new file tells it.
    static std::optional<uid_t> ownerOfNewFiles (const std::string& folder, dev_t drive)
    {
        constexpr juce::uint32 holdsForMs = 10000;    // the next drive that is plugged in can get the number of this one
        static std::mutex lock;
        static auto& known = *new std::map<dev_t, OwnerOfNewFiles>();    // files are asked for until the very end
        const auto now = juce::Time::getMillisecondCounter();

        {
            const std::scoped_lock hold (lock);

            // The difference is unsigned, so it stays right when the millisecond counter starts
            // again at 0.
            if (const auto found = known.find (drive); found != known.end() && now - found->second.whenAsked < holdsForMs)
                return found->second.owner;
        }

        // The lock is free here. Two threads may therefore ask about the same drive at once, and
        // the later answer replaces the earlier one.
        const int file = openNewFile (folder);    // a server can take its time, and nobody else waits for it
        struct stat info {};

        if (file < 0 || fstat (file, &info) != 0)
            return {};

        ::close (file);
        const std::scoped_lock hold (lock);
        known[drive] = { info.st_uid, now };
        return info.st_uid;
    }

    std::optional<uid_t> ownerOfNewFiles (int file)
    {
        struct stat info {};
        std::error_code error;
        // The link in /proc gives the present path of an open handle. A file can't hold the new
        // one, so its parent folder is taken.
        const auto place = std::filesystem::read_symlink ("/proc/self/fd/" + std::to_string (file), error);

        if (fstat (file, &info) != 0)
            return {};

        return ownerOfNewFiles (S_ISDIR (info.st_mode) ? place.string() : place.parent_path().string(), info.st_dev);
    }

    bool isOfUser (int file)
    {
        struct stat found {}, info {};

        // If fstat failed, found is still zeroed and the answer is no; whatever exists has its
        // type in st_mode, so for the user and the system it is yes.
        if (fstat (file, &found) != 0 || isSystems (found.st_uid) || found.st_uid == geteuid())
            return found.st_mode != 0;

        const auto home = juce::File::getSpecialLocation (juce::File::userHomeDirectory);    // often reached by a link of root's

        // The home's owner decides when he matches, when the file is on the same drive as the
        // home, or when the drive records owners as they are. Just the remaining drives need a
        // trial file.
        if (stat (home.getFullPathName().toRawUTF8(), &info) != 0 || found.st_uid == info.st_uid || found.st_dev == info.st_dev
             || keepsOwners (file))
            return found.st_uid == info.st_uid;

        const auto shown = ownerOfNewFiles (file);
        return shown ? *shown == found.st_uid : errno != EACCES;    // a full drive tells nothing
    }

    bool isClosed (const juce::File& folder)
    {
        const auto isListed = [path = folder.getFullPathName().toStdString()]
        {
            std::error_code error;

            // The listing is read to its end, as an error can come after the first entries.
            for (std::filesystem::directory_iterator entry (path, error); ! error && entry != std::filesystem::directory_iterator();)
                entry.increment (error);

            return ! error;
        };
        struct stat info {};
        const auto* path = folder.getFullPathName().toRawUTF8();

        // When nothing is there, the folder isn't closed. Any other error means that it can't be
        // looked into.
        if (statWithinReach (path, info) != 0)
            return errno != ENOENT && errno != ENOTDIR;

        return S_ISDIR (info.st_mode) && ! answerWithinReach<bool> (path, isListed);
    }

    bool FileMode::set (mode_t wanted)
    {
        if (wanted == mode)
            return true;

        // A handle of this kind takes no other way.
        const auto itself = "/proc/self/fd/" + std::to_string (handle);

        if (! isThere() || isLink() || ::chmod (itself.c_str(), wanted) != 0)
            return false;

        // Keeps get() right and lets a second call with the same mode return at once.
        mode = wanted;
        return true;
    }
}
