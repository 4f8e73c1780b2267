#include <platform/InPlace.h>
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
    static bool isOursOrSystems (const struct stat& info)    { return info.st_uid == getuid() || info.st_uid == 0; }

    // Many users have a group of their own, but nothing tells whether they have.
    enum OwnGroup { isAlone, hasOthers };

    static bool canOthersWriteTo (const struct stat& folder, OwnGroup group)
    {
        const bool isGroupOfOthers = group == hasOthers || folder.st_gid != getgid();
        return ! isOursOrSystems (folder) || (folder.st_mode & S_IWOTH) != 0 || ((folder.st_mode & S_IWGRP) != 0 && isGroupOfOthers);
    }

    static int openWithoutLinks (const juce::File& folder)
    {
        if (isOutOfReach (folder.getFullPathName().toRawUTF8()))
            return -1;

        open_how how { .flags = O_PATH | O_DIRECTORY | O_CLOEXEC, .resolve = RESOLVE_NO_SYMLINKS };
        return int (syscall (SYS_openat2, AT_FDCWD, folder.getFullPathName().toRawUTF8(), &how, sizeof (how)));
    }

    // Where links lead there, it is found from the topmost folder down, each from what was opened before it.
    class Folder
    {
    public:
        explicit Folder (const juce::File& folder) : handle (openWithoutLinks (folder))
        {
            if (handle >= 0 || ! folder.isDirectory())    // which also has a drive mounted that waits for being used
                return;

            add (folder.getFullPathName().toStdString());

            while (! names.empty() && handle >= 0)
                step();

            if (handle >= 0 && isThroughStrangersLink && ! isOpenTo (isAlone))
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

        // Of a link in it.
        bool isStrangers (const struct stat& link) const    { return ! isOursOrSystems (link) && isOpenTo (hasOthers); }

    private:
        static constexpr int asPlace = O_PATH | O_NOFOLLOW | O_CLOEXEC, mostLinks = 40;

        bool isOpenTo (OwnGroup group) const
        {
            struct stat info {};
            return fstat (handle, &info) == 0 && canOthersWriteTo (info, group);
        }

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

    // Where the link leads, unless it is a stranger's.
    static juce::File targetOf (const Folder& folder, const juce::File& link)
    {
        const int handle = openat (folder.get(), nameOf (link).c_str(), O_PATH | O_NOFOLLOW | O_CLOEXEC);
        std::array<char, PATH_MAX> target;
        struct stat info {};
        const auto length = handle >= 0 && fstat (handle, &info) == 0 ? readlinkat (handle, "", target.data(), target.size()) : -1;

        if (handle >= 0)
            close (handle);

        if (length <= 0 || folder.isStrangers (info))
            return {};

        const auto path = juce::String::fromUTF8 (target.data(), int (length));
        return juce::File (path.startsWithChar ('/') ? path : link.getParentDirectory().getFullPathName() + "/" + path);
    }

    int openExisting (const juce::File& file, int access)
    {
        auto target = file;

        for (int links = 0; links < 40 && target != juce::File(); ++links)
        {
            const Folder folder (target.getParentDirectory());
            const int handle = folder.isOpen() ? openat (folder.get(), nameOf (target).c_str(),
                                                         access | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC) : -1;    // a pipe opens at once
            struct stat info {};

            if (handle >= 0 && fstat (handle, &info) == 0 && S_ISREG (info.st_mode))
                return handle;

            if (handle >= 0)
            {
                close (handle);
                errno = S_ISDIR (info.st_mode) ? EISDIR : EINVAL;
                return -1;
            }

            if (errno != ELOOP || ! folder.isOpen())
                return -1;

            target = targetOf (folder, target);
        }

        errno = ELOOP;
        return -1;
    }

    bool isStrangersLink (const juce::File& file)
    {
        auto target = file;

        for (int links = 0; links < 40 && target.isSymbolicLink(); ++links)
        {
            const Folder folder (target.getParentDirectory());

            if (! folder.isOpen())
                return false;

            target = targetOf (folder, target);

            if (target == juce::File())
                return true;
        }

        return false;
    }

    bool makeFolder (const juce::File& file, mode_t mode)
    {
        const Folder folder (file.getParentDirectory());
        return folder.isOpen() && mayBeMade (file) && mkdirat (folder.get(), nameOf (file).c_str(), mode) == 0;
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

    // What is mounted in a folder is another drive, or another folder of the user's. It stays, and so does its place.
    static int openContents (int folder, const char* name)
    {
        constexpr int flags = O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC;
        open_how how { .flags = flags, .resolve = RESOLVE_NO_XDEV };
        const int handle = int (syscall (SYS_openat2, folder, name, &how, sizeof (how)));
        return handle >= 0 || errno == EXDEV ? handle : openat (folder, name, flags);    // some containers don't know the first call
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

    bool removeTree (const juce::File& file, juce::uint64 identifier)
    {
        const Folder folder (file.getParentDirectory());
        const int handle = folder.isOpen() ? openContents (folder.get(), nameOf (file).c_str()) : -1;
        struct stat info {};

        if (handle < 0 || fstat (handle, &info) != 0 || info.st_ino != identifier)
        {
            if (handle >= 0)
                close (handle);

            return false;
        }

        removeContents (handle);
        return unlinkat (folder.get(), nameOf (file).c_str(), AT_REMOVEDIR) == 0;
    }
}
