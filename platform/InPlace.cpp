/*
 * Opens, makes, renames and removes files relative to a handle of their folder, so that the folder
 * that was examined is also the one that is used. Folder opens a path in one go when it has no
 * links; otherwise it walks name by name and remembers links laid by others, whose targets count
 * just if those others could get there themselves. Most public functions wrap this in inTime or
 * answerInTime, and errno tells why one failed. Copying and removing trees keep handles of the
 * folders around them, and so limit their depth.
 */
#include <platform/InPlace.h>
#include <platform/FileMode.h>
#include <platform/SamePeople.h>
#include <platform/desktop/FoldersFromElsewhere.h>
#include <toolkit/CallsByName.h>
#include <toolkit/EndlessFile.h>
#include <toolkit/NewFiles.h>
#include <toolkit/OutOfReach.h>
#include <toolkit/WellFormedText.h>
#include <charconv>
#include <climits>
#include <dirent.h>
#include <fcntl.h>
#include <linux/openat2.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/vfs.h>
#include <unistd.h>

namespace desktop::inPlace
{
    // A path by a handle of the program begins with the folder that this leads to, whatever has become of its name.
    struct Way
    {
        // "/proc/<pid>/fd/7/a/b" gives start 7 and the path "a/b"; without anything behind the 7
        // the path is ".", the folder itself. For other paths start stays -1. The number is the
        // program's own handle, which Way doesn't close.
        explicit Way (const juce::File& file) : path (file.getFullPathName().toStdString())
        {
            const auto handles = "/proc/" + std::to_string (getpid()) + "/fd/";

            // Documents may name any path.
            if (path.starts_with (handles)
                 && std::from_chars (path.data() + handles.size(), path.data() + path.size(), start).ec == std::errc())
            {
                const auto end = path.find ('/', handles.size());
                path = end == std::string::npos ? "." : path.substr (end + 1);
            }
        }

        bool isFromHandle() const    { return start >= 0; }

        std::string path;
        int start = -1;
    };

    static int openWithoutLinks (const juce::File& folder)
    {
        if (isOutOfReach (folder.getFullPathName().toRawUTF8()))
            return -1;

        const Way way (folder);
        // The kernel refuses the path if any part of it is a link, the last one included. That is
        // the quick way for ordinary paths; Folder's constructor walks the others itself.
        open_how how { .flags = O_PATH | O_DIRECTORY | O_CLOEXEC, .resolve = RESOLVE_NO_SYMLINKS };
        return int (syscall (SYS_openat2, way.isFromHandle() ? way.start : AT_FDCWD, way.path.c_str(), &how, sizeof (how)));
    }

    // A server may show another number for the user, or one for all: then what is closed is his, and what others can read they may well
    // write.
    template <typename Can>
    static bool isAllowed (Access access, int handle, const Can& can)
    {
        struct stat file {};

        if (fstat (handle, &file) != 0)
            return false;

        // The plain answer holds if the owner shown can be relied on, or differs from the one that
        // the drive shows for new files of the user.
        if (isOursOrSystems (file) || keepsOwners (handle) || ownerOfNewFiles (handle) != file.st_uid)
            return can (access, handle, file);

        // This alters just the local copy of the facts: the file is judged as if it were the
        // user's. For writing it is then enough that the other could pass.
        file.st_uid = getuid();
        return can (access == Access::writing ? Access::passing : access, handle, file);
    }

    static const char* const notInUtf8 = "/not in UTF-8/";

    juce::File fileOf (std::string_view path)
    {
        const juce::File file (juce::String::fromUTF8 (path.data(), int (path.size())));
        // The whole path goes as hex digits into one folder name, because a juce::String can't
        // carry such bytes unchanged. The last name below it keeps the file's name and ending at
        // hand. readablePathOf turns this back.
        return ! mendUtf8 (path) ? file : juce::File (notInUtf8 + juce::String::toHexString (path.data(), int (path.size()), 0))
                                              .getChildFile (file.getFileName());
    }

    bool isInUtf8 (const juce::File& file)    { return ! file.getFullPathName().startsWith (notInUtf8); }

    juce::String readablePathOf (const juce::File& file)
    {
        if (isInUtf8 (file))
            return file.getFullPathName();

        // For the bytes of "/a/b" with "/b/c" behind the digits, whole is "/a/b", which is cut to
        // "/a", and further is "/b/c": together "/a/b/c".
        const auto names = file.getFullPathName().fromFirstOccurrenceOf (notInUtf8, false, false);
        juce::MemoryBlock bytes;
        bytes.loadFromHexString (names.upToFirstOccurrenceOf ("/", false, false));
        const auto whole = juce::String::fromUTF8 (static_cast<const char*> (bytes.getData()), int (bytes.getSize()));
        const auto further = names.fromFirstOccurrenceOf ("/", true, false);    // the last name of the whole path, and what lies below it
        return whole.upToLastOccurrenceOf ("/", false, false) + further;
    }

    static juce::File placeOf (int handle)
    {
        std::array<char, PATH_MAX> path;
        // readlink puts no zero at the end, so the length must go along with the characters.
        const auto length = readlink (("/proc/self/fd/" + std::to_string (handle)).c_str(), path.data(), path.size());
        return length > 0 ? fileOf ({ path.data(), size_t (length) }) : juce::File();
    }

    static dev_t driveOf (int handle)
    {
        struct stat info {};
        return fstat (handle, &info) == 0 ? info.st_dev : 0;
    }

    static int openAbove (int folder)    { return openat (folder, "..", O_PATH | O_CLOEXEC); }

    static bool isTopmost (int folder)
    {
        struct stat here {}, above {};
        // In the topmost folder ".." leads back to the same folder. A failed fstat, as for the
        // handle -1, gives no.
        return fstat (folder, &here) == 0 && fstatat (folder, "..", &above, 0) == 0 && here.st_dev == above.st_dev
            && here.st_ino == above.st_ino;
    }

    struct StrangersLink
    {
        // Passes the link's owner as the one to be asked about; isAllowed then supplies the
        // access, the handle and the file's facts, changed where the drive shows odd owners.
        bool isOpenToHim (Access access, int handle) const
        {
            return isAllowed (access, handle, [this] (auto... question) { return stranger.can (question...); });
        }

        // Whatever is mounted where only the user comes, as his sticks are: who has laid a link there has had the drive. The folders above are
        // found from here on: by its name, a closed one could be one of his for a moment.
        bool isWithinHisReach (Access access, int folder) const
        {
            // A folder on the link's own drive is checked up to where that drive is mounted, and
            // what lies above the mount isn't asked about. On another drive, the folders above are
            // asked up to the topmost one, which isn't asked itself.
            const bool isOnSameDrive = driveOf (folder) == drive;
            bool isInReach = isOpenToHim (access, folder), goesOn = true;
            int above = openAbove (folder);

            while (isInReach && goesOn && ! isTopmost (above))
            {
                // If the folder above couldn't be opened, goesOn stays true, so that the next line
                // asks about the handle -1, gets a no and ends the loop.
                goesOn = ! isOnSameDrive || above < 0 || driveOf (above) == drive;
                isInReach = ! goesOn || isOpenToHim (Access::passing, above);

                // The next folder up is opened from this one before this one is closed.
                if (above >= 0)
                    close (std::exchange (above, openAbove (above)));
            }

            if (above >= 0)
                close (above);

            return isInReach;
        }

        // Where each can only remove what is his, as in /tmp, who can write into a folder still can't replace what others have there.
        bool canReplace (int file, int folder) const
        {
            struct stat place {};
            // With the sticky bit, the owner of the folder may still replace files in it; others
            // must be able to write the file itself.
            return fstat (folder, &place) == 0
                && ((place.st_mode & S_ISVTX) == 0 || place.st_uid == owner || isOpenToHim (Access::writing, file));
        }

        dev_t drive;    // on which it lies
        uid_t owner;
        Colleague stranger { owner };
    };

    // Where links lead there, it is found from the topmost folder down, each from what was opened before it.
    class Folder
    {
    public:
        explicit Folder (const juce::File& folder, Purpose p = Purpose::writing) : purpose (p), handle (openWithoutLinks (folder))
        {
            if (handle >= 0 || ! folder.isDirectory())    // which also has a drive mounted that waits for being used
                return;

            const Way way (folder);

            // The folder closes its handle at the end, so it works on a duplicate and leaves the
            // one named in the path open.
            if (way.isFromHandle())
                enter (fcntl (way.start, F_DUPFD_CLOEXEC, 0));

            add (way.path);

            // Each step takes one name off the list, but a link puts the names of its target on
            // it. A failure sets the handle to -1 and ends the walk.
            while (! names.empty() && handle >= 0)
                step();

            // The check needs the folder where the walk ended, so it can't come earlier. After it
            // fails, the object is closed with ELOOP, as if the links went in a circle.
            if (handle >= 0 && ! isForStrangers())
                fail (ELOOP);
        }

        ~Folder()
        {
            if (handle >= 0)
                close (handle);
        }

        JUCE_DECLARE_NON_COPYABLE (Folder)

        bool isOpen() const    { return handle >= 0; }
        int get() const        { return handle; }

        // What has the name, or what a link of that name leads to: then this becomes the folder in which that lies. A pipe opens at once.
        int openFile (const std::string& name, int access)
        {
            const auto before = strangersLinks.size();
            struct stat info {};
            int file = -1;

            // With one name left, that name is tried as the file. ELOOP means that it is a link:
            // step then reads it, the folder moves along its target, and the last name there is
            // tried next. The break leaves the folder where the file was found, or where it is
            // lacking, which the later checks rely on.
            for (names = { name }; isOpen() && ! names.empty(); step())
                if (names.size() == 1)
                {
                    file = openOnceFree (names.back().c_str(), access | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC);

                    if (file >= 0 || errno != ELOOP)
                        break;

                    // The result doesn't matter: following the link once is what gets the drive
                    // mounted, before step goes there without following anything.
                    fstatat (handle, names.back().c_str(), &info, 0);    // a link, which may lead to a drive that waits for being used
                }

            // Just links met from the file's own name on count here; those on the way to its
            // folder were in the list before.
            isFileBehindStrangersLink = strangersLinks.size() > before;
            return file;
        }

        bool hasFollowedStrangersLink() const    { return isFileBehindStrangersLink; }

        juce::File targetOf (const std::string& name)
        {
            const auto before = strangersLinks.size();
            const int link = openat (handle, name.c_str(), asPlace);
            const auto target = readLink (link);

            if (link >= 0)
                close (link);

            if (target.empty())
                return {};

            // A relative target starts from the folder of the link, and the steps below move the
            // handle away from it, so the place is noted first.
            const auto place = placeOf (handle);
            add (target);

            while (! names.empty() && isOpen())
                step();

            // The link must count for its stranger at the place where it ends. What is returned is
            // the target as written in this link, even if further links follow it.
            const bool counts = strangersLinks.size() == before || (isOpen() && isForStrangers());
            return counts ? place.getChildFile (juce::String (target)) : juce::File();
        }

        // Whoever laid a link to it can get at it himself. The user may keep a file for himself in a folder that they share.
        bool isForStrangers (int file) const
        {
            // Without links of others the list is empty, all_of is true and nothing is refused.
            // With several, the file must pass for the owner of each.
            return isForStrangers() && std::ranges::all_of (strangersLinks, [&] (auto& link)
            {
                // If just the way to the folder went by his link, being able to write in that
                // folder is enough, though he can't read this file. If the link led to the file
                // itself, he must be able to read it.
                const bool isOpen = link.isOpenToHim (Access::reading, file)
                                 || (! isFileBehindStrangersLink && link.isOpenToHim (Access::writing, handle));
                return isOpen && (purpose == Purpose::reading || link.canReplace (file, handle));
            });
        }

        // By a colleague's link nothing takes the place of what he couldn't replace himself.
        bool mayReplace (const std::string& name) const
        {
            // Where the name is free there is nothing to protect, and the answer is yes.
            const int file = strangersLinks.empty() ? -1 : openat (handle, name.c_str(), asPlace);
            const bool isHis = file < 0 || std::ranges::all_of (strangersLinks, [&] (auto& link) { return link.canReplace (file, handle); });

            if (file >= 0)
                close (file);

            // Set after close, which could change errno.
            if (! isHis)
                errno = EACCES;

            return isHis;
        }

    private:
        static constexpr int asPlace = O_PATH | O_NOFOLLOW | O_CLOEXEC, mostLinks = 40;

        // Another program can have a file on loan, or another computer to which this one serves it. They mostly give it back at once. The
        // user's own, his settings among them, are worth waiting for; others could keep him waiting, with thousands of files in a row: after
        // one that didn't come back, the next ones aren't waited for.
        int openOnceFree (const char* name, int flags) const
        {
            constexpr juce::uint32 usualMs = 200, longestMs = 60000, rowMs = 5000;
            static std::atomic<juce::uint32> waitedInVain { 0 };
            const auto now = [] { return juce::Time::getMillisecondCounter(); };
            int file = openat (handle, name, flags);
            struct stat info {};

            // EWOULDBLOCK is how an open with O_NONBLOCK reports a file on loan. Any other result
            // is final.
            if (file >= 0 || errno != EWOULDBLOCK || fstatat (handle, name, &info, AT_SYMLINK_NOFOLLOW) != 0)
                return file;

            const bool isOwn = info.st_uid == getuid(), isInRow = waitedInVain != 0 && now() - waitedInVain < rowMs;
            // The user's own file is waited for up to a minute, another's 200 ms. If one of the
            // others was waited for in vain less than 5 seconds ago, the loop isn't entered for
            // them.
            const auto begun = now(), longest = isOwn ? longestMs : isInRow ? 0 : usualMs;

            while (file < 0 && errno == EWOULDBLOCK && now() - begun < longest)
            {
                juce::Thread::sleep (5);
                file = openat (handle, name, flags);
            }

            // Files that weren't waited for don't renew the time. So in a long row there is one
            // wait of 200 ms about every 5 seconds, not one for each file.
            if (file < 0 && ! isOwn && ! isInRow)
                waitedInVain = now();

            return file;
        }

        bool isForStrangers() const
        {
            // For reading it is enough if the stranger can get into the folder; for writing he
            // must be able to write there.
            const auto access = purpose == Purpose::reading ? Access::passing : Access::writing;
            return std::ranges::all_of (strangersLinks, [&] (auto& link) { return link.isWithinHisReach (access, handle); });
        }

        void add (const std::string& path)
        {
            // An absolute target starts again at the root. A relative one goes on from the present
            // folder, which for a link is the one that holds it.
            if (path.starts_with ('/'))
                enter (::open ("/", asPlace));

            // Goes from the end to the front, as the last element is the next to be used: "/a//b"
            // adds "b" and then "a", and the empty part between the slashes is skipped. Names that
            // are still waiting lie below these and come after them.
            for (auto end = path.size(); end != 0;)
            {
                const auto slash = path.rfind ('/', end - 1);
                const auto start = slash == std::string::npos ? 0 : slash + 1;

                if (start < end)
                    names.push_back (path.substr (start, end - start));

                end = slash == std::string::npos ? 0 : slash;
            }
        }

        void enter (int next)
        {
            if (handle >= 0)
                close (handle);

            // From here on the handle belongs to this object, which closes it when the next one
            // comes or at the end.
            handle = next;
        }

        void fail (int reason)
        {
            // Closing may change errno, so the reason is set afterwards.
            enter (-1);
            errno = reason;
        }

        // One that only the user or the system could have laid there is theirs, whatever its owner.
        bool isStrangers (const struct stat& link) const
        {
            // A link of another user counts as a stranger's just if others can write into the
            // folder that holds it, which is the present handle.
            return ! isOursOrSystems (link) && isAllowed (Access::writing, handle, canOthers);
        }

        void step()
        {
            // With O_NOFOLLOW a link is opened itself and can be looked at before anything is done
            // with its target.
            const int next = openat (handle, names.back().c_str(), asPlace);
            struct stat found {};
            names.pop_back();

            if (next < 0)
                return fail (errno);

            if (fstat (next, &found) != 0 || ! S_ISLNK (found.st_mode))
                return enter (next);

            // Must be read while the handle still is the link's folder, since readLink judges the
            // link by that folder and the target is walked from there.
            const auto target = readLink (next);
            close (next);

            // Links that go in a circle would add names for ever; the 41st ends the walk.
            if (target.empty() || ++links > mostLinks)
                return fail (ELOOP);

            add (target);
        }

        // Empty when it is none. A stranger's is remembered.
        std::string readLink (int link)
        {
            struct stat found {};
            std::array<char, PATH_MAX> target;

            if (link < 0 || fstat (link, &found) != 0 || ! S_ISLNK (found.st_mode))
                return {};

            if (isStrangers (found))
                strangersLinks.push_back ({ found.st_dev, found.st_uid });

            // The empty name makes readlinkat read the link behind the handle, the same one whose
            // owner was just examined. An error gives an empty string, as does something that is
            // no link.
            return { target.data(), size_t (std::max<ssize_t> (0, readlinkat (link, "", target.data(), target.size()))) };
        }

        const Purpose purpose;
        std::vector<std::string> names;    // the next one last
        std::vector<StrangersLink> strangersLinks;
        // The folder reached so far, or -1 once something has failed. The links are counted over
        // the whole life of the object, so its folder and its file share the limit.
        int handle, links = 0;
        bool isFileBehindStrangersLink = false;
    };

    static std::string nameOf (const juce::File& file)    { return file.getFileName().toStdString(); }
    static bool mayBeMade (const juce::File& file)        { return ::mayBeMade (file.getFullPathName().toRawUTF8()); }

    // The window doesn't wait for ever for a server.
    static int inTime (const juce::File& file, const std::function<int()>& toDo)
    {
        return withinReach().byName (file.getFullPathName().toRawUTF8(), toDo);
    }

    int open (const juce::File& file, int flags, mode_t mode)
    {
        return inTime (file, [=]
        {
            if ((flags & O_CREAT) != 0 && ! mayBeMade (file))
                return -1;

            const Folder folder (file.getParentDirectory());
            return folder.isOpen() ? openat (folder.get(), nameOf (file).c_str(), flags, mode) : -1;
        });
    }

    int openFolderOf (const juce::File& file)
    {
        return inTime (file, [=]
        {
            const Folder folder (file.getParentDirectory());
            // Folder closes its own handle on return, so the caller gets a duplicate, which he
            // must close.
            return folder.isOpen() ? fcntl (folder.get(), F_DUPFD_CLOEXEC, 0) : -1;
        });
    }

    // Nearly all lie where their path says.
    static bool mayWriteBehindLinks (const juce::File& file, const juce::File& folder)
    {
        return folder == file.getParentDirectory() || foldersFromElsewhere::mayWriteBehind (file, folder);
    }

    static int openExisting (const juce::File& file, int access, Purpose purpose)
    {
        if (isOutOfReach (file.getFullPathName().toRawUTF8()))
            return -1;

        // Paths right below the program's own handles in /proc are links by nature. They are
        // opened directly and followed, for Folder would take the handle's number for an ordinary
        // name.
        const bool isHandle = file.getParentDirectory() == behindHandle (0).getParentDirectory();
        Folder folder (file.getParentDirectory(), purpose);
        const int handle = isHandle ? ::open (file.getFullPathName().toRawUTF8(), access | O_NONBLOCK | O_CLOEXEC)
                                    : folder.openFile (nameOf (file), access);
        struct stat info {};

        const bool hasNoEnd = handle >= 0 && isEndless (handle);

        // The folder has moved along any links by now, so placeOf shows where the file really
        // lies, which may differ from the folder in its path.
        if (handle >= 0 && purpose == Purpose::writing && ! isHandle && ! mayWriteBehindLinks (file, placeOf (folder.get())))
        {
            close (handle);
            errno = ELOOP;
            return -1;
        }

        // O_NONBLOCK let a pipe open without waiting; here everything but a regular file with an
        // end is turned away. A failed open goes back with its errno.
        if (handle < 0 || (fstat (handle, &info) == 0 && S_ISREG (info.st_mode) && folder.isForStrangers (handle) && ! hasNoEnd))
            return handle;

        close (handle);
        // A file is EFBIG when it is endless and otherwise ELOOP, a folder EISDIR and the rest
        // EINVAL, also when fstat failed and info is zeroed.
        errno = S_ISREG (info.st_mode) ? (hasNoEnd ? EFBIG : ELOOP) : S_ISDIR (info.st_mode) ? EISDIR : EINVAL;
        return -1;
    }

    bool isBeingWritten (const juce::File& file)
    {
        const int handle = open (file, O_RDONLY | O_NONBLOCK | O_CLOEXEC);

        if (handle < 0)
            return false;

        struct statfs drive {};
        constexpr unsigned nfs = 0x6969, smb = 0x517b, smb2 = 0xfe534d42, cifs = 0xff534d42;
        fstatfs (handle, &drive);

        // For drives served over a network the lease isn't tried, and the answer is no.
        if (const auto kind = (unsigned) drive.f_type; kind == nfs || kind == smb || kind == smb2 || kind == cifs)
        {
            close (handle);
            return false;
        }

        fcntl (handle, F_SETSIG, SIGURG);    // which ends nobody, should another program want to write just now
        // The kernel refuses a read lease with EAGAIN while somebody has the file open for
        // writing. If it grants one, closing the handle gives it back.
        const bool isWritten = fcntl (handle, F_SETLEASE, F_RDLCK) != 0 && errno == EAGAIN;
        close (handle);
        return isWritten;
    }

    int openExisting (const juce::File& file, int access)
    {
        // O_RDWR counts as writing, and so gets the stricter checks.
        const auto purpose = (access & O_ACCMODE) == O_RDONLY ? Purpose::reading : Purpose::writing;
        return inTime (file, [=] { return openExisting (file, access, purpose); });
    }

    static bool leadsAstray (const juce::File& file, Purpose purpose)
    {
        Folder folder (file.getParentDirectory(), purpose);
        const int handle = folder.openFile (nameOf (file), O_RDONLY);
        // For a link to a folder, the target is walked again as a folder of its own, since it must
        // be within the stranger's reach itself. Opening it fails otherwise.
        const bool counts = handle >= 0 && (file.isDirectory() ? Folder (file, purpose).isOpen() : folder.isForStrangers (handle));

        if (handle >= 0)
            close (handle);

        // A link of the user's own doesn't lead astray even if its target is lacking; one of a
        // stranger's that can't be opened does.
        return folder.hasFollowedStrangersLink() && ! counts;
    }

    template <typename Answer>
    static Answer answerInTime (const juce::File& file, const std::function<Answer()>& question, const Answer& withoutOne = {})
    {
        return answerWithinReach<Answer> (file.getFullPathName().toRawUTF8(), question, withoutOne);
    }

    bool isStrangersLink (const juce::File& file, Purpose purpose)
    {
        // Without an answer in time the link is taken for a stranger's. Files that are no links
        // are settled without asking.
        return file.isSymbolicLink() && answerInTime<bool> (file, [=] { return leadsAstray (file, purpose); }, true);
    }

    juce::File targetOf (const juce::File& link)
    {
        return answerInTime<juce::File> (link, [=]
        {
            Folder folder (link.getParentDirectory(), Purpose::reading);
            return folder.isOpen() ? folder.targetOf (nameOf (link)) : juce::File();
        });
    }

    static juce::File findPlaceToWrite (const juce::File& file)
    {
        Folder folder (file.getParentDirectory());
        const int handle = folder.openFile (nameOf (file), O_RDONLY);
        // The path comes from the open file, so links are already resolved in it. It is empty if
        // the file doesn't exist or a stranger's link led to what he couldn't reach.
        const auto place = handle >= 0 && folder.isForStrangers (handle) ? placeOf (handle) : juce::File();

        if (handle >= 0)
            close (handle);

        return place;
    }

    juce::File placeToWrite (const juce::File& file)
    {
        return answerInTime<juce::File> (file, [=] { return findPlaceToWrite (file); });
    }

    bool makeFolder (const juce::File& file, mode_t mode)
    {
        return inTime (file, [=]
        {
            const Folder folder (file.getParentDirectory());
            return folder.isOpen() && mayBeMade (file) ? mkdirat (folder.get(), nameOf (file).c_str(), mode) : -1;
        }) == 0;
    }

    juce::File behindHandle (int handle)    { return "/proc/" + juce::String (getpid()) + "/fd/" + juce::String (handle); }

    juce::File asNamed (const juce::File& file)
    {
        const Way way (file);
        // The reverse of behindHandle: if handle 7 is open at "/home/x", "/proc/<pid>/fd/7/a"
        // becomes "/home/x/a". Other paths come back unchanged.
        const auto start = way.isFromHandle() ? placeOf (way.start) : file;
        return way.isFromHandle() && way.path != "." ? start.getChildFile (juce::String (way.path)) : start;
    }

    // Each folder around one that is being copied stays open as well, and a program can have some thousand files open.
    static thread_local int numCopiedFolders = 0;

    CopiedFolder::CopiedFolder (const juce::File& folder, bool isChosen)
    {
        constexpr int deepest = 200;

        // Counted even when refused, because the destructor counts down in any case. A chosen
        // folder may be a link: it is opened as the parent of a made-up name, which needn't exist,
        // while one found inside a tree must not be a link.
        if (++numCopiedFolders > deepest)
            errno = ELOOP;
        else
            handle = isChosen ? openFolderOf (folder.getChildFile ("any")) : open (folder, O_PATH | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);

        if (isThere() && isClosed (behindHandle (handle)))    // it would look empty
        {
            close (std::exchange (handle, -1));
            errno = EACCES;
        }
    }

    CopiedFolder::~CopiedFolder()
    {
        --numCopiedFolders;

        if (isThere())
            close (handle);
    }

    juce::Array<juce::File> CopiedFolder::getContents() const
    {
        // The paths go through the handle, so they still lead into this folder after it was
        // renamed or its name was given to another.
        return behindHandle (handle).findChildFiles (juce::File::findFilesAndDirectories, false, "*", juce::File::FollowSymlinks::no);
    }

    NewFolder::NewFolder (const juce::File& file)
    {
        if (! makeFolder (file, 0777))
            return;

        // Between making and opening, the name could have been given to another folder. One that
        // already has contents can't be the new one and is let go, which leaves isThere false.
        handle = open (file, O_PATH | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);

        if (isThere() && get().getNumberOfChildFiles (juce::File::findFilesAndDirectories) != 0)    // somebody was quicker
            close (std::exchange (handle, -1));
    }

    NewFolder::~NewFolder()
    {
        if (isThere())
            close (handle);
    }

    static bool mayChange (const juce::File& file)    { return foldersFromElsewhere::mayChangeIn (file.getParentDirectory()); }

    bool rename (const juce::File& from, const juce::File& to, unsigned flags)
    {
        return inTime (to, [=]
        {
            const Folder source (from.getParentDirectory()), target (to.getParentDirectory());

            // Both folders must be open before the rest is asked, as mayReplace looks the name up
            // in the target's handle.
            if (! source.isOpen() || ! target.isOpen() || ! mayChange (from) || ! mayBeMade (to) || ! target.mayReplace (nameOf (to)))
                return -1;

            // Without flags the older call does, which doesn't depend on the drive knowing
            // renameat2.
            return flags == 0 ? renameat (source.get(), nameOf (from).c_str(), target.get(), nameOf (to).c_str())
                              : renameat2 (source.get(), nameOf (from).c_str(), target.get(), nameOf (to).c_str(), flags);
        }) == 0;
    }

    bool link (const juce::File& from, const juce::File& to)
    {
        return inTime (to, [=]
        {
            const Folder source (from.getParentDirectory()), target (to.getParentDirectory());
            return source.isOpen() && target.isOpen() && mayBeMade (to)
                       ? linkat (source.get(), nameOf (from).c_str(), target.get(), nameOf (to).c_str(), 0) : -1;
        }) == 0;
    }

    bool remove (const juce::File& file)
    {
        return inTime (file, [=]
        {
            const Folder folder (file.getParentDirectory());
            const auto removeAs = [&] (int kind) { return unlinkat (folder.get(), nameOf (file).c_str(), kind) == 0; };
            // Linux answers EISDIR when a folder is to be removed as a file; just then the second
            // way is tried. It takes empty folders alone, and of a link it is the link that goes.
            return folder.isOpen() && mayChange (file) && (removeAs (0) || (errno == EISDIR && removeAs (AT_REMOVEDIR))) ? 0 : -1;
        }) == 0;
    }

    static juce::File fileAt (const char* path)    { return juce::String::fromUTF8 (path); }

    // O_EXCL makes this fail if the name exists already, also as a link.
    static int make (const juce::File& file)    { return open (file, O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0644); }

    // The toolkit calls these by their position, so the order must match CallsByName: look at,
    // open, make, make a folder, remove, rename.
    static constexpr CallsByName forToolkit { [] (const char* path) { return open (fileAt (path), O_PATH | O_NOFOLLOW | O_CLOEXEC); },
                                              [] (const char* path, int access) { return openExisting (fileAt (path), access); },
                                              [] (const char* path) { return make (fileAt (path)); },
                                              [] (const char* path) { return makeFolder (fileAt (path), 0777); },
                                              [] (const char* path) { return remove (fileAt (path)); },
                                              [] (const char* from, const char* to) { return rename (fileAt (from), fileAt (to)); } };
    // The comma sets the pointer while static variables are initialised. The table is constexpr
    // and so is ready by then.
    static const bool isKnownToToolkit = (callsByName = &forToolkit, true);

    static juce::uint64 mountOf (int folder)
    {
        struct statx info {};
        return statx (folder, "", AT_EMPTY_PATH, STATX_MNT_ID, &info) == 0 ? info.stx_mnt_id : 0;
    }

    // What is mounted in a folder is another drive, or another folder of the user's. It stays, and so does its place.
    static int openContents (int folder, const char* name)
    {
        const int handle = openat (folder, name, O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);

        // A failed open also goes back here, with its own errno. EXDEV marks a folder on another
        // mount, which the removal then leaves as it is.
        if (handle < 0 || mountOf (handle) == mountOf (folder))
            return handle;

        close (handle);
        errno = EXDEV;
        return -1;
    }

    // Each folder around the one that is being emptied stays open, and a program can have a thousand files open. What lies deeper in the tree
    // moves to its topmost folder first.
    class TreeRemoval
    {
    public:
        bool remove (int folder, const char* name)
        {
            // What has gone already counts as removed, so somebody else removing the same tree
            // does no harm.
            if (unlinkat (folder, name, 0) == 0 || errno == ENOENT)
                return true;

            if (errno == EISDIR && depth >= deepest && moveUp (folder, name))
                return true;

            // errno still comes from unlinkat or was put back by moveUp. The folder is emptied
            // first; the last line then removes it, or fails if anything stayed.
            if (errno == EISDIR)
                removeContents (openContents (folder, name));

            return unlinkat (folder, name, AT_REMOVEDIR) == 0;
        }

    private:
        // Goes on with the rest when something stays.
        void removeContents (int handle)
        {
            // fdopendir takes the handle over and closedir closes it, so it holds until this
            // function returns, and nothing else may close it.
            const std::unique_ptr<DIR, int (*) (DIR*)> open (handle >= 0 ? fdopendir (handle) : nullptr, closedir);

            if (open == nullptr)
                return;

            std::vector<std::string> entries;    // all first: some drives lose their place when one goes

            while (const auto* entry = readdir (open.get()))
                if (const std::string_view entryName (entry->d_name); entryName != "." && entryName != "..")
                    entries.emplace_back (entryName);

            // The first folder entered is the one that deep folders are moved to. Its handle stays
            // open until the whole removal ends.
            if (++depth == 1)
                topmost = handle;

            for (const auto& entry : entries)
                remove (handle, entry.c_str());

            // Runs just in the topmost folder, with one folder open again. Emptying a moved one
            // can move up more, so the list is asked anew each time. A name is taken off before
            // its removal and isn't tried twice if that fails.
            while (depth == 1 && ! movedUp.empty())
            {
                const auto name = movedUp.back();
                movedUp.pop_back();
                remove (handle, name.c_str());
            }

            --depth;
        }

        bool moveUp (int folder, const char* name)
        {
            // A new random name can't meet one that lies in the topmost folder already, as the old
            // name might.
            const auto fresh = juce::Uuid().toString().toStdString();
            const bool isMoved = renameat (folder, name, topmost, fresh.c_str()) == 0;

            if (isMoved)
                movedUp.push_back (fresh);
            else
                errno = EISDIR;    // it is emptied where it lies

            return isMoved;
        }

        static constexpr int deepest = 100;
        // The number of folders open now: at 100, the next one found is moved up and not entered.
        // So a tree of 250 levels is emptied in several pieces.
        int depth = 0, topmost = -1;
        std::vector<std::string> movedUp;
    };

    static bool removeWithContents (int folder, const char* name)    { return TreeRemoval().remove (folder, name); }

    bool removeTree (const juce::File& file)
    {
        const Folder folder (file.getParentDirectory());
        // If the folder around it doesn't exist, neither does the tree, and that counts as done.
        return folder.isOpen() ? mayChange (file) && removeWithContents (folder.get(), nameOf (file).c_str()) : errno == ENOENT;
    }

    static bool isClosedToOthers (const struct stat& folder)    { return (folder.st_mode & 077) == 0; }

    OwnFolder makeOwnFolder (const juce::File& outer)
    {
        const auto name = nameOf (outer);
        const Folder place (outer.getParentDirectory());

        if (! place.isOpen() || ! mayBeMade (outer) || mkdirat (place.get(), name.c_str(), 0700) != 0)
            return {};

        const int handle = openat (place.get(), name.c_str(), O_PATH | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
        struct stat made {}, inner {};

        // Both are as the drive makes them. Otherwise somebody was quicker, and has given the name to another folder.
        if (handle >= 0 && mkdirat (handle, name.c_str(), 0700) == 0)
        {
            // The folder opened by name is compared with one just made inside it. Equal owner and
            // mode show that it is the new one, whatever the drive makes of 0700. The inner folder
            // stays, under the same name; the caller gets the handle of the outer one and whether
            // it is closed to others.
            if (fstat (handle, &made) == 0 && fstatat (handle, name.c_str(), &inner, AT_SYMLINK_NOFOLLOW) == 0
                 && made.st_mode == inner.st_mode && made.st_uid == inner.st_uid)
                return { handle, isClosedToOthers (made) };

            unlinkat (handle, name.c_str(), AT_REMOVEDIR);
            errno = EBUSY;
        }

        // The cleaning up below can change errno, so the reason is kept and put back. An outer
        // folder with something in it survives the unlinkat.
        const int why = errno;

        if (handle >= 0)
            close (handle);

        unlinkat (place.get(), name.c_str(), AT_REMOVEDIR);
        errno = why;
        return {};
    }

    bool removeOwnFolder (const juce::File& outer, bool wasClosed)
    {
        const auto name = nameOf (outer);
        const Folder place (outer.getParentDirectory());
        // Without following links and without entering another mount, so a link or a drive that
        // has got the name stays untouched.
        const int handle = place.isOpen() ? openContents (place.get(), name.c_str()) : -1;
        struct stat found {};

        if (handle < 0)
            return errno == ENOENT || errno == ENOTDIR || errno == ELOOP;    // it has gone, or somebody has put something else there

        // Another folder may have got the name since.
        const bool isOurs = fstat (handle, &found) == 0 && (! wasClosed || isClosedToOthers (found));
        // Just the inner folder of the same name is emptied. If the outer one was closed and now
        // is open to others, it is another folder: nothing in it is touched, and ours counts as
        // gone.
        const bool isGone = ! isOurs || removeWithContents (handle, name.c_str());
        close (handle);
        unlinkat (place.get(), name.c_str(), AT_REMOVEDIR);    // when it is empty
        return isGone;
    }
}
