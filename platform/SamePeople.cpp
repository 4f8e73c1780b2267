/*
 * Carries owner, group and access list from one file to another, and tells who can reach a file.
 * letSamePeopleIn first tries to hand over owner and group, then reads the old rights into a
 * People, rewrites them for whatever couldn't be handed over, and stores them as a list or,
 * failing that, as a mode. canOthers and Colleague ask the same People for their answers, and
 * Privacy joins such an answer with a mark by which the file is known again. The work goes through
 * open handles, so a name that changes hands meanwhile doesn't matter.
 */
#include <platform/SamePeople.h>
#include <platform/FileMode.h>
#include <platform/InPlace.h>
#include <toolkit/OutOfReach.h>
#include <cstring>
#include <fcntl.h>
#include <fstream>
#include <grp.h>
#include <linux/magic.h>
#include <pwd.h>
#include <sys/vfs.h>
#include <sys/xattr.h>
#include <unistd.h>

namespace desktop
{
    // A handle of any kind, also one that can't be read from.
    static std::string pathOf (int handle)    { return "/proc/self/fd/" + std::to_string (handle); }

    static constexpr const char *listOfPeople = "system.posix_acl_access", *listForNewFiles = "system.posix_acl_default";

    using List = std::vector<char>;

    static List readList (int handle, const char* name)
    {
        // A failed call gives -1, which becomes an empty list, as for a file that has none.
        List list (4096);
        list.resize ((size_t) std::max<ssize_t> (0, getxattr (pathOf (handle).c_str(), name, list.data(), list.size())));
        return list;
    }

    namespace
    {
        // The rights of each, as the system's lists have them, and in their order.
        class People
        {
        public:
            People (int handle, const struct stat& file)
            {
                const auto list = readList (handle, listOfPeople);

                // The list is a version of four bytes, then entries of eight. An incomplete entry
                // at the end is left out.
                for (size_t at = sizeof (version); at + sizeof (Entry) <= list.size(); at += sizeof (Entry))
                {
                    Entry entry;
                    std::memcpy (&entry, list.data() + at, sizeof (entry));
                    rights[{ entry.kind, entry.id }] = entry.rights;
                }

                // Without a list the mode says it all: 0640 gives the owner 6, the owning group 4
                // and anybody 0.
                if (rights.empty())
                {
                    of (owner) = (file.st_mode >> 6) & 7;
                    of (owningGroup) = (file.st_mode >> 3) & 7;
                    of (anybody) = file.st_mode & 7;
                }
            }

            // Owner, owning group and anybody make three entries. A fourth is a person, another
            // group or the limit.
            bool areNamed() const    { return rights.size() > 3; }

            // What one of them may do who isn't the owner. By the system's rule any of his groups will do.
            int rightsOf (uid_t user, const std::vector<gid_t>& groups, gid_t ownGroup)
            {
                applyLimit();

                // An entry of his own decides alone, even if one of his groups may do more.
                if (const auto named = rights.find ({ person, user }); named != rights.end())
                    return named->second;

                int inGroups = 0;
                bool isInAny = false;

                for (const auto& [who, may] : rights)
                    if (const auto id = who.first == owningGroup ? ownGroup : who.second; (who.first == owningGroup || who.first == group)
                         && std::ranges::find (groups, id) != groups.end())
                    {
                        isInAny = true;
                        inGroups |= may;
                    }

                // Being in a group shuts out what anybody may do: with 0604 a member of the owning
                // group gets 0, not 4.
                return isInAny ? inGroups : of (anybody);
            }

            // The former owner can do what he could, unless he can as one of the group.
            void change (uid_t newOwner, uid_t formerOwner)
            {
                // The limit goes first, since the entries are compared and moved by what they
                // really allow.
                applyLimit();
                // The new owner is judged by the owner's entry from now on, so one under his name
                // would have no effect.
                rights.erase ({ person, newOwner });

                // With owner 6 and group 4, 6 & ~4 leaves 2, and the former owner gets an entry
                // with 6. With 6 and 6 nothing is left, and he gets none.
                if ((of (owner) & ~of (owningGroup)) != 0)
                    of (person, formerOwner) = of (owner);
            }

            // Another group may do what anybody may.
            void changeGroup (gid_t newGroup, gid_t formerGroup)
            {
                applyLimit();
                // A group that was on the list takes its rights along to the owning group's entry,
                // and its old entry goes.
                const auto known = rights.extract ({ group, newGroup });
                const auto before = std::exchange (of (owningGroup), known.empty() ? of (anybody) : known.mapped());

                // From 0640, a new group that isn't listed gets 0 and the former one is listed
                // with 4. From 0644, the former group had no more than anybody, so it needs no
                // entry.
                if ((before & ~of (anybody)) != 0)
                    of (group, formerGroup) = before;
            }

            void letRun (bool isProgram)
            {
                // Whoever can read a program can run it: 6 becomes 7, while 2 stays 2. For
                // anything else 5 becomes 4.
                for (auto& [who, may] : rights)
                    may = juce::uint16 ((may & ~running) | (isProgram && (may & reading) != 0 ? running : 0));
            }

            mode_t modeWithoutNames()
            {
                // The mode has no place for a limit, so it is worked in: a group with 6 under a
                // limit of 4 counts as 4.
                applyLimit();
                return mode_t (of (owner) << 6 | of (owningGroup) << 3 | of (anybody));
            }

            // Where nobody is named, this sets the mode. False: the drive knows no lists.
            bool store (const std::string& path)
            {
                // The system refuses a list with names but no limit. The new one is the sum of all
                // whom it binds, so it takes nothing from them: a person with 6 and a group with 4
                // give 6.
                if (areNamed() && ! rights.contains ({ limit, nobody }))
                {
                    const auto all = std::accumulate (rights.begin(), rights.end(), 0, [] (int sum, auto& entry)
                    {
                        return entry.first.first == owner || entry.first.first == anybody ? sum : sum | entry.second;
                    });
                    of (limit) = juce::uint16 (all);
                }

                List list (sizeof (version));
                std::memcpy (list.data(), &version, sizeof (version));

                // The map sorts by kind, then by number, which is the order that the system
                // demands.
                for (const auto& [who, may] : rights)
                {
                    const Entry entry { who.first, may, who.second };
                    const auto* bytes = reinterpret_cast<const char*> (&entry);
                    list.insert (list.end(), bytes, bytes + sizeof (entry));
                }

                return setxattr (path.c_str(), listOfPeople, list.data(), list.size(), 0) == 0;
            }

        private:
            enum Kind : juce::uint16 { owner = 1, person = 2, owningGroup = 4, group = 8, limit = 16, anybody = 32 };
            static constexpr juce::uint16 running = 1, reading = 4;
            static constexpr juce::uint32 version = 2, nobody = ~0u;

            struct Entry
            {
                juce::uint16 kind, rights;
                juce::uint32 id;
            };

            // Makes a missing entry with no rights. Kinds that stand for nobody in particular have
            // `nobody` as their number, as in the system's lists.
            juce::uint16& of (Kind kind, juce::uint32 id = nobody)    { return rights[{ kind, id }]; }

            // It is the most that the group and all who are named may do.
            void applyLimit()
            {
                // Taking the limit out makes a second call harmless. It also means that store
                // works out a new one for the entries as they are by then.
                if (const auto most = rights.extract ({ limit, nobody }); ! most.empty())
                    for (auto& [who, may] : rights)
                        if (who.first != owner && who.first != anybody)
                            may &= most.mapped();
            }

            std::map<std::pair<juce::uint16, juce::uint32>, juce::uint16> rights;
        };

        struct KnownFile
        {
            // O_PATH needs no right to read the file. With O_NOFOLLOW a link is opened itself, and
            // then fails the test for a file or folder.
            explicit KnownFile (const juce::File& file)
                : KnownFile (openWithinReach (file.getFullPathName().toRawUTF8(), O_PATH | O_NOFOLLOW | O_CLOEXEC)) {}

            // The handle belongs to this object from here on and is closed with it, also when
            // isThere is false.
            explicit KnownFile (int ownHandle) : handle (ownHandle)
            {
                isThere = handle >= 0 && look() && (S_ISREG (status.st_mode) || isFolder());
            }

            ~KnownFile()
            {
                if (handle >= 0)
                    close (handle);
            }

            JUCE_DECLARE_NON_COPYABLE (KnownFile)

            bool look()              { return fstat (handle, &status) == 0; }
            bool isFolder() const    { return S_ISDIR (status.st_mode); }

            const int handle;
            bool isThere = false;
            struct stat status {};
        };
    }

    mode_t modeWithoutList (int handle, const struct stat& file, gid_t newGroup)
    {
        const auto mode = People (handle, file).modeWithoutNames();
        // 0640 becomes 0600 for a different group, but 0644 stays, as everybody could read it
        // anyway.
        return file.st_gid == newGroup || (mode & 007) != 0 ? mode : mode & 0700;
    }

    static void letSamePeopleIn (KnownFile own, KnownFile before, const std::function<bool (int handle)>& isMeant)
    {
        if (! own.isThere || ! before.isThere)
            return;

        // Where a check is asked for, folders are left alone, and the check sees the very handle
        // that is changed below.
        if (isMeant != nullptr && (own.isFolder() || before.isFolder() || ! isMeant (own.handle)))
            return;

        // Calls such as fchmod refuse an O_PATH handle; its path under /proc reaches the same
        // file.
        const auto path = pathOf (own.handle);
        // A reference, so that after look() it shows the owner and group that the file really got.
        const auto& now = own.status;
        const auto owner = before.status.st_uid;
        const auto group = before.status.st_gid;
        const bool isProgram = ! own.isFolder() && (now.st_mode & S_IXUSR) != 0;

        // Whoever saves with sudo leaves the file its owner's. Nobody else can give one away.
        if ((now.st_uid != owner && chown (path.c_str(), owner, group) == 0)
             || (now.st_gid != group && chown (path.c_str(), uid_t (-1), group) == 0))
            own.look();

        People people (before.handle, before.status);

        // The group comes before the owner, because change() compares the former owner with the
        // group that the file has now. From 0660 with neither handed over, the new group gets 0,
        // so the former owner is listed with 6; the other way round, 6 against 6 would leave him
        // out.
        if (now.st_gid != group)
            people.changeGroup (now.st_gid, group);

        // Say user 1001 saves a 0640 file of user 1000 and could only keep its group: he becomes
        // owner with 6, 1000 is listed with 6, the group keeps 4, and the limit is 6.
        if (now.st_uid != owner)
            people.change (now.st_uid, owner);

        // On a folder the lowest bit means passing through, so a plain file that takes a folder's
        // rights must lose it.
        if (isProgram || own.isFolder() != before.isFolder())
            people.letRun (isProgram);

        // Files that come to a folder later can be for its group, and for those on another list.
        const mode_t ofFolder = own.isFolder() ? before.status.st_mode & 07000 : 0;

        // The list sets only the nine bits of the rights, so the special ones come first. Until it
        // is stored, the folder is open to its owner alone.
        if (own.isFolder())
            chmod (path.c_str(), ofFolder | 0700);

        // Without lists those who are named lose their rights; the mode keeps the three others,
        // with the limit worked in.
        if (! people.store (path))
            chmod (path.c_str(), ofFolder | people.modeWithoutNames());

        if (const auto list = own.isFolder() ? readList (before.handle, listForNewFiles) : List(); ! list.empty())
            setxattr (path.c_str(), listForNewFiles, list.data(), list.size(), 0);
    }

    void letSamePeopleIn (const juce::File& file, const juce::File& before, const std::function<bool (int handle)>& isMeant)
    {
        letSamePeopleIn (KnownFile (file), KnownFile (before), isMeant);
    }

    void letSamePeopleIn (const juce::File& file, int before, const std::function<bool (int handle)>& isMeant)
    {
        // KnownFile closes what it gets, so it is given a duplicate, and the caller's handle stays
        // open.
        letSamePeopleIn (KnownFile (file), KnownFile (fcntl (before, F_DUPFD_CLOEXEC, 0)), isMeant);
    }

    // The system gives a user a group of his own by calling it like him. Where there are no names, the numbers are alike.
    static bool isOfUserAlone (gid_t id)
    {
        std::array<char, 16384> ofUser, ofGroup;
        struct passwd user {}, *foundUser = nullptr;
        struct group group {}, *foundGroup = nullptr;
        getpwuid_r (getuid(), &user, ofUser.data(), ofUser.size(), &foundUser);
        getgrgid_r (id, &group, ofGroup.data(), ofGroup.size(), &foundGroup);

        // Without both names only the numbers can tell: group 1000 is user 1000's own.
        if (foundUser == nullptr || foundGroup == nullptr)
            return id == getuid();

        const std::string_view name (user.pw_name);
        auto* const* member = group.gr_mem;

        // The user himself may be listed as a member. Anyone else stops the loop early, and the
        // group counts as shared.
        while (*member != nullptr && *member == name)
            ++member;

        return *member == nullptr && group.gr_name == name;
    }

    bool isSystems (uid_t owner)
    {
        constexpr uid_t unknown = 65534;

        // Outside this one number the answer is simple: root is 0.
        if (owner != unknown)
            return owner == 0;

        std::ifstream known ("/proc/self/uid_map");    // ranges of users: the first one here and outside, and how many
        bool isRootUnknown = known.is_open();

        // Root can only be the first of a range. "0 0 4294967295" includes him, so 65534 is
        // somebody else; "0 1000 1" and "1 100000 65536" don't, so 65534 may be root. If the map
        // can't be opened, the answer is no.
        for (uint64_t here, outside, count; known >> here >> outside >> count;)
            isRootUnknown = isRootUnknown && outside != 0;

        return isRootUnknown;
    }

    bool isOursOrSystems (const struct stat& file)    { return file.st_uid == getuid() || isSystems (file.st_uid); }

    bool canOthers (Access access, int handle, const struct stat& file)
    {
        // Access has the values of the mode's last three bits; the group's are three places
        // higher, so writing is 2 and 020.
        const auto anybody = mode_t (access), group = anybody << 3;
        // With a list the group's bits show the limit, so even in the user's own group they can
        // stand for somebody named. The list is read last, when the mode leaves that open.
        return ! isOursOrSystems (file) || (file.st_mode & anybody) != 0
            || ((file.st_mode & group) != 0 && (! isOfUserAlone (file.st_gid) || People (handle, file).areNamed()));
    }

    // Two kinds of drives number their files anew each time that they are mounted. One of them also stores times by the clock on the wall:
    // once the user has travelled, or summer time has begun, all differ by the same quarters of an hour.
    static juce::String whichFile (int handle, const struct stat& file, juce::int64 made, juce::uint32 nanoseconds)
    {
        constexpr juce::int64 quarter = 900;
        struct statfs drive {};
        const bool isKnown = (made != 0 || nanoseconds != 0) && fstatfs (handle, &drive) == 0;
        const bool isByWallClock = isKnown && drive.f_type == MSDOS_SUPER_MAGIC;
        // An hour is four quarters, so the remainder outlasts a shift: 7300 and 10900 both leave
        // 100.
        const auto time = juce::String (isByWallClock ? made % quarter : made) + "." + juce::String (nanoseconds);
        // Without a time of making, the file's number has to do on any drive.
        return isByWallClock || (isKnown && drive.f_type == EXFAT_SUPER_MAGIC) ? time : juce::String (file.st_ino) + " " + time;
    }

    Privacy Privacy::of (int handle)
    {
        struct stat info {};
        struct statx more {};

        // A bad handle ends here with an empty mark and "not private". A drive that doesn't tell
        // the time of making leaves zeros, which whichFile takes as unknown.
        if (fstat (handle, &info) != 0 || statx (handle, "", AT_EMPTY_PATH, STATX_BTIME, &more) != 0)
            return {};

        return { ! canOthers (Access::reading, handle, info), whichFile (handle, info, more.stx_btime.tv_sec, more.stx_btime.tv_nsec) };
    }

    Privacy Privacy::of (const juce::File& file)
    {
        // O_NONBLOCK keeps a pipe without a writer from holding up the call. A failed opening
        // passes -1 on, which gives the empty answer.
        const int handle = inPlace::open (file, O_RDONLY | O_NONBLOCK | O_NOFOLLOW | O_CLOEXEC);
        const juce::ScopeGuard closing { [=] { if (handle >= 0) close (handle); } };
        return of (handle);
    }

    // Two files that couldn't be looked at both have an empty mark, and mustn't count as the same.
    bool Privacy::isThatOf (int handle) const    { return file.isNotEmpty() && file == of (handle).file; }

    static std::vector<gid_t> groupsOf (uid_t id)
    {
        std::array<char, 16384> text;
        struct passwd user {}, *found = nullptr;

        if (getpwuid_r (id, &user, text.data(), text.size(), &found) != 0 || found == nullptr)
            return {};

        int number = 1000;
        std::vector<gid_t> groups ((size_t) number);
        // The user's main group is among them, so an empty list means that he isn't known, or is
        // in more than 1000 groups.
        groups.resize (getgrouplist (user.pw_name, user.pw_gid, groups.data(), &number) >= 0 ? (size_t) number : 0);
        return groups;
    }

    Colleague::Colleague (uid_t i) : id (i), groups (groupsOf (id)) {}

    bool Colleague::can (Access access, int handle, const struct stat& file) const
    {
        constexpr uid_t firstOfContainers = 100000;    // whoever runs one can give his links such a number

        // An unknown number from 100000 on isn't taken for all others: below, it is judged as
        // itself, by ownership, an entry of its own or what anybody may do.
        if (groups.empty() && id < firstOfContainers)
            return canOthers (access, handle, file);

        // An owner can whatever the mode says, since he can change it.
        return file.st_uid == id || (People (handle, file).rightsOf (id, groups, file.st_gid) & int (access)) != 0;
    }
}
