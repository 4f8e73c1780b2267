#include <platform/FileMode.h>
#include <platform/Leftovers.h>
#include <toolkit/OutOfReach.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace desktop
{
    static int open (const char* path)    { return isOutOfReach (path) ? -1 : ::open (path, O_PATH | O_NOFOLLOW | O_CLOEXEC); }

    FileMode::FileMode (const juce::File& f) : file (f), handle (open (file.getFullPathName().toRawUTF8()))
    {
        if (struct stat info {}; handle >= 0 && ::fstat (handle, &info) == 0)
        {
            kind = info.st_mode & S_IFMT;
            mode = info.st_mode & 07777;
            owner = info.st_uid;
            drive = info.st_dev;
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
        return isThere() && (owner == 0 || owner == FileMode (folder).owner);
    }

    // Nothing: none can be made there.
    static std::optional<uid_t> ownerOfNewFileIn (const juce::File& folder)
    {
        const auto path = folder.getChildFile (Leftovers::nameOfUnfinished ("owner")).getFullPathName().toStdString();
        const int made = ::open (path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
        struct stat info {};
        const bool isKnown = made >= 0 && ::fstat (made, &info) == 0;

        if (made >= 0)
        {
            ::close (made);
            ::unlink (path.c_str());
        }

        return isKnown ? std::optional (info.st_uid) : std::nullopt;
    }

    static bool isUserOnDrive (uid_t owner, dev_t drive, const juce::File& folder)
    {
        static std::mutex lock;
        static std::map<dev_t, uid_t> known;
        const std::scoped_lock hold (lock);

        if (const auto user = known.contains (drive) ? std::nullopt : ownerOfNewFileIn (folder))
            known.emplace (drive, *user);

        const auto user = known.find (drive);
        return user != known.end() && user->second == owner;
    }

    bool FileMode::isOfUser() const
    {
        const auto home = juce::File::getSpecialLocation (juce::File::userHomeDirectory);
        struct stat info {};    // homes are often reached by a link of root's
        return isThere() && (owner == 0 || owner == geteuid()
                              || (stat (home.getFullPathName().toRawUTF8(), &info) == 0
                                   && (owner == info.st_uid
                                        || (drive != info.st_dev && isUserOnDrive (owner, drive, file.getParentDirectory())))));
    }

    bool FileMode::set (mode_t wanted)
    {
        if (wanted == mode)
            return true;

        // A handle of this kind takes no other way.
        const auto itself = "/proc/self/fd/" + std::to_string (handle);

        if (! isThere() || isLink() || ::chmod (itself.c_str(), wanted) != 0)
            return false;

        mode = wanted;
        return true;
    }
}
