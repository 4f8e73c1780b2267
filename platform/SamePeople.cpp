#include <platform/SamePeople.h>
#include <toolkit/OutOfReach.h>
#include <cstring>
#include <fcntl.h>
#include <sys/xattr.h>
#include <unistd.h>

namespace desktop
{
    static constexpr const char* listOfPeople = "system.posix_acl_access";

    // A handle of any kind, also one that can't be read from.
    static std::string pathOf (int handle)    { return "/proc/self/fd/" + std::to_string (handle); }

    using List = std::vector<char>;

    static List readList (int handle)
    {
        List list (4096);
        list.resize ((size_t) std::max<ssize_t> (0, getxattr (pathOf (handle).c_str(), listOfPeople, list.data(), list.size())));
        return list;
    }

    static mode_t modeBesideList (const List& list, mode_t mode)
    {
        struct Entry    // as the system stores it, behind four bytes
        {
            juce::uint16 kind, rights;
            juce::uint32 id;
        };

        constexpr juce::uint16 owningGroup = 4;

        for (size_t at = 4; at + sizeof (Entry) <= list.size(); at += sizeof (Entry))
        {
            Entry entry;
            std::memcpy (&entry, list.data() + at, sizeof (entry));

            if (entry.kind == owningGroup)
                return mode & (~070u | mode_t (entry.rights & 7) << 3);
        }

        return mode;
    }

    mode_t modeWithoutList (int handle, const struct stat& file, gid_t newGroup)
    {
        const auto mode = modeBesideList (readList (handle), file.st_mode & 0777);
        return file.st_gid == newGroup || (mode & 007) != 0 ? mode : mode & 0700;
    }

    struct KnownFile
    {
        explicit KnownFile (const juce::File& file)
            : handle (isOutOfReach (file.getFullPathName().toRawUTF8()) ? -1 : ::open (file.getFullPathName().toRawUTF8(),
                                                                                       O_PATH | O_NOFOLLOW | O_CLOEXEC))
        {
            isThere = handle >= 0 && fstat (handle, &status) == 0 && S_ISREG (status.st_mode);
        }

        ~KnownFile()
        {
            if (handle >= 0)
                close (handle);
        }

        JUCE_DECLARE_NON_COPYABLE (KnownFile)

        const int handle;
        bool isThere = false;
        struct stat status {};
    };

    void letSamePeopleIn (const juce::File& file, const juce::File& earlier)
    {
        const KnownFile own (file), before (earlier);

        if (! own.isThere || ! before.isThere)
            return;

        const auto path = pathOf (own.handle);
        const auto list = readList (before.handle);
        const auto owner = before.status.st_uid;
        const auto group = before.status.st_gid;

        // Whoever saves with sudo leaves the file its owner's. Nobody else can give one away.
        const bool isGivenBack = own.status.st_uid != owner && chown (path.c_str(), owner, group) == 0;
        const bool hasGroup = isGivenBack || own.status.st_gid == group || chown (path.c_str(), uid_t (-1), group) == 0;
        auto mode = before.status.st_mode & 0777;

        if (list.empty() || ! hasGroup || setxattr (path.c_str(), listOfPeople, list.data(), list.size(), 0) != 0)
        {
            if (! readList (own.handle).empty())    // that of the folder, whose rights would become the group's
            {
                chmod (path.c_str(), mode & 0700);
                removexattr (path.c_str(), listOfPeople);
            }

            mode = modeBesideList (list, mode);
        }

        if (! hasGroup)
            mode = (mode & ~070u) | (mode & 007) << 3;    // another group may do what anybody may

        if (struct stat now {}; fstat (own.handle, &now) == 0 && (now.st_mode & 0777) != mode)
            chmod (path.c_str(), mode);    // some drives know no modes
    }
}
