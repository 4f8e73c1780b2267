#include <platform/InPlace.h>
#include <platform/FileMode.h>
#include <platform/SamePeople.h>
#include <toolkit/CallsByName.h>
#include <toolkit/NewFiles.h>
#include <toolkit/OutOfReach.h>
#include <climits>
#include <dirent.h>
#include <fcntl.h>
#include <linux/openat2.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace desktop::inPlace
{
    static bool isBehindHandle (const juce::File& file)
    {
        const auto& path = file.getFullPathName();
        return path.startsWith ("/proc/") && path.startsWith (behindHandle (0).getParentDirectory().getFullPathName() + "/");
    }

    static int openWithoutLinks (const juce::File& folder)
    {
        if (isOutOfReach (folder.getFullPathName().toRawUTF8()))
            return -1;

        // Nobody else can lay links where the program works by a handle.
        open_how how { .flags = O_PATH | O_DIRECTORY | O_CLOEXEC, .resolve = isBehindHandle (folder) ? 0ull : RESOLVE_NO_SYMLINKS };
        return int (syscall (SYS_openat2, AT_FDCWD, folder.getFullPathName().toRawUTF8(), &how, sizeof (how)));
    }

    // For what a stranger's link leads to. A server may show another number for the user, or one for all: then what is closed is his, and
    // what others can read they may well write.
    static bool canStrangers (Access access, int handle, struct stat file)
    {
        if (isOursOrSystems (file) || keepsOwners (handle) || ownerOfNewFiles (handle) != file.st_uid)
            return canOthers (access, handle, file);

        file.st_uid = getuid();
        return canOthers (access == Access::writing ? Access::passing : access, handle, file);
    }

    static bool canOthersPass (const juce::File& folder)
    {
        const int handle = ::open (folder.getFullPathName().toRawUTF8(), O_PATH | O_CLOEXEC);
        struct stat info {};
        const bool canPass = handle >= 0 && fstat (handle, &info) == 0 && canStrangers (Access::passing, handle, info);

        if (handle >= 0)
            close (handle);

        return canPass;
    }

    // Where links lead there, it is found from the topmost folder down, each from what was opened before it.
    class Folder
    {
    public:
        explicit Folder (const juce::File& folder, Purpose purpose = Purpose::writing) : handle (openWithoutLinks (folder))
        {
            if (handle >= 0 || ! folder.isDirectory())    // which also has a drive mounted that waits for being used
                return;

            add (folder.getFullPathName().toStdString());

            while (! names.empty() && handle >= 0)
                step();

            if (handle >= 0 && isThroughStrangersLink && ! isWithinReachOfOthers (purpose))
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

        // They can come there, too, and do the same.
        bool isWithinReachOfOthers (Purpose purpose) const
        {
            std::array<char, PATH_MAX> path;
            const auto length = readlink (("/proc/self/fd/" + std::to_string (handle)).c_str(), path.data(), path.size());
            juce::File place (juce::String::fromUTF8 (path.data(), int (std::max<ssize_t> (0, length))));
            struct stat info {};
            bool isInReach = length > 0 && fstat (handle, &info) == 0
                          && canStrangers (purpose == Purpose::reading ? Access::passing : Access::writing, handle, info);

            while (isInReach && ! place.isRoot())
            {
                place = place.getParentDirectory();
                isInReach = canOthersPass (place);
            }

            return isInReach;
        }

        // Of a link in it.
        bool isStrangers (const struct stat& link) const
        {
            struct stat info {};
            return ! isOursOrSystems (link) && fstat (handle, &info) == 0 && canOthers (Access::writing, handle, info);
        }

    private:
        static constexpr int asPlace = O_PATH | O_NOFOLLOW | O_CLOEXEC, mostLinks = 40;

        void add (const std::string& path)
        {
            if (path.starts_with ('/'))
                enter (::open ("/", asPlace));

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

            handle = next;
        }

        void fail (int reason)
        {
            enter (-1);
            errno = reason;
        }

        void step()
        {
            const int next = openat (handle, names.back().c_str(), asPlace);
            struct stat found {};
            names.pop_back();

            if (next < 0)
                return fail (errno);

            if (fstat (next, &found) != 0 || ! S_ISLNK (found.st_mode))
                return enter (next);

            isThroughStrangersLink = isThroughStrangersLink || isStrangers (found);
            std::array<char, PATH_MAX> target;
            const auto length = readlinkat (next, "", target.data(), target.size());
            close (next);

            if (length <= 0 || ++links > mostLinks)
                return fail (ELOOP);

            add ({ target.data(), size_t (length) });
        }

        std::vector<std::string> names;    // the next one last
        int handle, links = 0;
        bool isThroughStrangersLink = false;
    };

    static std::string nameOf (const juce::File& file)    { return file.getFileName().toStdString(); }
    static bool mayBeMade (const juce::File& file)        { return ::mayBeMade (file.getFullPathName().toRawUTF8()); }

    int open (const juce::File& file, int flags, mode_t mode)
    {
        if ((flags & O_CREAT) != 0 && ! mayBeMade (file))
            return -1;

        const Folder folder (file.getParentDirectory());
        return folder.isOpen() ? openat (folder.get(), nameOf (file).c_str(), flags, mode) : -1;
    }

    struct Link
    {
        juce::File target;
        bool isStrangers = false;
    };

    static Link readLink (const Folder& folder, const juce::File& link)
    {
        const int handle = openat (folder.get(), nameOf (link).c_str(), O_PATH | O_NOFOLLOW | O_CLOEXEC);
        std::array<char, PATH_MAX> target;
        struct stat info {};
        const auto length = handle >= 0 && fstat (handle, &info) == 0 ? readlinkat (handle, "", target.data(), target.size()) : -1;

        if (handle >= 0)
            close (handle);

        if (length <= 0)
            return {};

        const auto path = juce::String::fromUTF8 (target.data(), int (length));
        return { juce::File (path.startsWithChar ('/') ? path : link.getParentDirectory().getFullPathName() + "/" + path),
                 folder.isStrangers (info) };
    }

    // Whoever laid a link to it can get at it himself.
    static bool isForOthers (int file, const struct stat& info, const Folder& folder, Purpose purpose)
    {
        return canStrangers (Access::reading, file, info) && folder.isWithinReachOfOthers (purpose);
    }

    static int openExisting (const juce::File& file, int access, Purpose purpose)
    {
        Link next { file };

        for (int links = 0; links < 40 && next.target != juce::File(); ++links)
        {
            const auto& target = next.target;
            const Folder folder (target.getParentDirectory(), purpose);
            const bool isHandle = isBehindHandle (target) && ! isBehindHandle (target.getParentDirectory());
            const int flags = access | (isHandle ? 0 : O_NOFOLLOW) | O_NONBLOCK | O_CLOEXEC;    // a pipe opens at once
            const int handle = folder.isOpen() ? openat (folder.get(), nameOf (target).c_str(), flags) : -1;
            struct stat info {};
            const bool isOpen = handle >= 0 && fstat (handle, &info) == 0;

            if (isOpen && S_ISREG (info.st_mode) && (! next.isStrangers || isForOthers (handle, info, folder, purpose)))
                return handle;

            if (handle >= 0)
            {
                close (handle);
                errno = S_ISREG (info.st_mode) ? ELOOP : S_ISDIR (info.st_mode) ? EISDIR : EINVAL;
                return -1;
            }

            if (errno != ELOOP || ! folder.isOpen())
                return -1;

            const auto further = readLink (folder, target);
            next = { further.target, next.isStrangers || further.isStrangers };
        }

        errno = ELOOP;
        return -1;
    }

    int openExisting (const juce::File& file, int access)
    {
        return openExisting (file, access, (access & O_ACCMODE) == O_RDONLY ? Purpose::reading : Purpose::writing);
    }

    static bool leadsThroughStrangersLink (const juce::File& file)
    {
        Link next { file };

        for (int links = 0; links < 40 && ! next.isStrangers && next.target.isSymbolicLink(); ++links)
        {
            const Folder folder (next.target.getParentDirectory(), Purpose::reading);

            if (! folder.isOpen())
                return false;

            next = readLink (folder, next.target);
        }

        return next.isStrangers;
    }

    bool isStrangersLink (const juce::File& file, Purpose purpose)
    {
        if (! leadsThroughStrangersLink (file))
            return false;

        if (file.isDirectory())
            return ! Folder (file, purpose).isOpen();

        const int handle = openExisting (file, O_RDONLY, purpose);

        if (handle >= 0)
            close (handle);

        return handle < 0;
    }

    bool makeFolder (const juce::File& file, mode_t mode)
    {
        const Folder folder (file.getParentDirectory());
        return folder.isOpen() && mayBeMade (file) && mkdirat (folder.get(), nameOf (file).c_str(), mode) == 0;
    }

    juce::File behindHandle (int handle)    { return "/proc/" + juce::String (getpid()) + "/fd/" + juce::String (handle); }

    NewFolder::NewFolder (const juce::File& file)
    {
        if (! makeFolder (file, 0777))
            return;

        handle = open (file, O_PATH | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);

        if (isThere() && get().getNumberOfChildFiles (juce::File::findFilesAndDirectories) != 0)    // somebody was quicker
            close (std::exchange (handle, -1));
    }

    NewFolder::~NewFolder()
    {
        if (isThere())
            close (handle);
    }

    bool rename (const juce::File& from, const juce::File& to, unsigned flags)
    {
        const Folder source (from.getParentDirectory()), target (to.getParentDirectory());

        if (! source.isOpen() || ! target.isOpen() || ! mayBeMade (to))
            return false;

        return flags == 0 ? renameat (source.get(), nameOf (from).c_str(), target.get(), nameOf (to).c_str()) == 0
                          : renameat2 (source.get(), nameOf (from).c_str(), target.get(), nameOf (to).c_str(), flags) == 0;
    }

    bool remove (const juce::File& file)
    {
        const Folder folder (file.getParentDirectory());
        return folder.isOpen() && (unlinkat (folder.get(), nameOf (file).c_str(), 0) == 0
                                    || (errno == EISDIR && unlinkat (folder.get(), nameOf (file).c_str(), AT_REMOVEDIR) == 0));
    }

    static juce::File fileAt (const char* path)    { return juce::String::fromUTF8 (path); }

    static int make (const juce::File& file)    { return open (file, O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0644); }

    static constexpr CallsByName forToolkit { [] (const char* path) { return open (fileAt (path), O_PATH | O_NOFOLLOW | O_CLOEXEC); },
                                              [] (const char* path, int access) { return openExisting (fileAt (path), access); },
                                              [] (const char* path) { return make (fileAt (path)); },
                                              [] (const char* path) { return makeFolder (fileAt (path), 0777); },
                                              [] (const char* path) { return remove (fileAt (path)); },
                                              [] (const char* from, const char* to) { return rename (fileAt (from), fileAt (to)); } };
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

        if (handle < 0 || mountOf (handle) == mountOf (folder))
            return handle;

        close (handle);
        errno = EXDEV;
        return -1;
    }

    static bool removeWithContents (int folder, const char* name);

    // Goes on with the rest when something stays.
    static void removeContents (int handle)
    {
        if (const std::unique_ptr<DIR, int (*) (DIR*)> open (handle >= 0 ? fdopendir (handle) : nullptr, closedir); open != nullptr)
        {
            std::vector<std::string> entries;    // all first: some drives lose their place when one goes

            while (const auto* entry = readdir (open.get()))
                if (const std::string_view entryName (entry->d_name); entryName != "." && entryName != "..")
                    entries.emplace_back (entryName);

            for (const auto& entry : entries)
                removeWithContents (handle, entry.c_str());
        }
    }

    static bool removeWithContents (int folder, const char* name)
    {
        if (unlinkat (folder, name, 0) == 0 || errno == ENOENT)
            return true;

        if (errno == EISDIR)
            removeContents (openContents (folder, name));

        return unlinkat (folder, name, AT_REMOVEDIR) == 0;
    }

    bool removeTree (const juce::File& file)
    {
        const Folder folder (file.getParentDirectory());
        return folder.isOpen() ? removeWithContents (folder.get(), nameOf (file).c_str()) : errno == ENOENT;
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
            if (fstat (handle, &made) == 0 && fstatat (handle, name.c_str(), &inner, AT_SYMLINK_NOFOLLOW) == 0
                 && made.st_mode == inner.st_mode && made.st_uid == inner.st_uid)
                return { handle, isClosedToOthers (made) };

            unlinkat (handle, name.c_str(), AT_REMOVEDIR);
            errno = EBUSY;
        }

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
        const int handle = place.isOpen() ? openContents (place.get(), name.c_str()) : -1;
        struct stat found {};

        if (handle < 0)
            return errno == ENOENT || errno == ENOTDIR || errno == ELOOP;    // it has gone, or somebody has put something else there

        // Another folder may have got the name since.
        const bool isOurs = fstat (handle, &found) == 0 && (! wasClosed || isClosedToOthers (found));
        const bool isGone = ! isOurs || removeWithContents (handle, name.c_str());
        close (handle);
        unlinkat (place.get(), name.c_str(), AT_REMOVEDIR);    // when it is empty
        return isGone;
    }
}
