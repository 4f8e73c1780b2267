/*
 * Tells whether a path ends on a server's drive, from the system's table of mounts. `findFolder`
 * follows the path and its links name by name and stops at the first drive in the list, before it
 * asks the file system about that one, so a silent server can't hold it up. `KnownDrives` keeps
 * the table for a second, and with it where folders lead, as many files of one folder are asked
 * for in a row. Its lock guards the table and the folders; two atomics answer the common case
 * without it.
 */
#include <platform/desktop/Answers.h>
#include <platform/desktop/ServerDrives.h>
#include <climits>
#include <mntent.h>
#include <unistd.h>

namespace desktop
{
    bool isBelow (const std::string& path, const std::string& folder)
    {
        // The slash keeps "/mnt/ab" from being below "/mnt/a". `folder` comes without one at its
        // end.
        return path.starts_with (folder) && (path.size() == folder.size() || path[folder.size()] == '/');
    }

    static bool isOfServer (std::string_view type)
    {
        constexpr std::array<std::string_view, 10> types { "9p", "afs", "autofs", "ceph", "cifs", "fuse", "lustre", "nfs", "nfs4", "smb3" };
        // Types that begin with "fuse." count, whether a server stands behind them or not.
        return type.starts_with ("fuse.") || std::ranges::find (types, type) != types.end();
    }

    static std::vector<std::string> readNetworkDrives()
    {
        std::vector<std::string> found;
        std::array<char, 4 * PATH_MAX> text;
        mntent entry {};

        if (auto* table = setmntent ("/proc/self/mounts", "r"))
        {
            // `entry` points into `text`, which the next round overwrites; the folder's name is
            // therefore copied into a string at once.
            while (getmntent_r (table, &entry, text.data(), int (text.size())) != nullptr)
                if (isOfServer (entry.mnt_type))
                    found.emplace_back (entry.mnt_dir);

            endmntent (table);
        }

        // With a HOME of "/home/me" a drive on "/home" leaves the list, while one on
        // "/home/me/nas" stays.
        if (const auto* home = std::getenv ("HOME"))
            std::erase_if (found, [home] (auto& drive) { return isBelow (home, drive); });

        return found;
    }

    // Begins in `place`, which becomes where the path leads.
    static std::string findFolder (std::string path, const std::vector<std::string>& drives, std::string& place)
    {
        // Links can lead in a circle. After this many the path counts as one without a server.
        constexpr int mostLinks = 40;

        for (int links = 0; ! path.empty() && links < mostLinks;)
        {
            // `path` is what is left and begins with a slash. Each round takes one name with its
            // slash: "/mnt/nas/x" gives "/mnt", then "/nas", then "/x".
            const auto end = std::min (path.find ('/', 1), path.size());
            const auto name = path.substr (0, end);
            path.erase (0, end);

            if (name == "/" || name == "/.")
                continue;

            if (name == "/..")
            {
                // Links before this are already resolved, so this is the real parent, as the
                // system sees it. At the root nothing is left to erase, and it stays there.
                place.erase (std::min (place.rfind ('/'), place.size()));
                continue;
            }

            place += name;

            // One more name is added if another follows it: "/mnt/nas/share/file" gives
            // "/mnt/nas/share". "/mnt/nas/file" gives "/mnt/nas", as the last name may be a file.
            if (std::ranges::find (drives, place) != drives.end())
                return place + path.substr (0, path.find ('/', 1) == std::string::npos ? 0 : path.find ('/', 1));

            std::array<char, PATH_MAX> target;

            // Fails for what is no link or doesn't exist, and the name then stays as it is. The
            // target has no zero at its end, hence the length.
            if (const auto length = readlink (place.c_str(), target.data(), target.size()); length > 0)
            {
                const std::string leadsTo (target.data(), size_t (length));
                // From "/home/me/l" a link to "../x" leaves "/home/me" and puts "/../x" before the
                // rest, which leads to "/home/x". An absolute target begins again at the root.
                place.erase (leadsTo.starts_with ('/') ? 0 : place.rfind ('/'));
                path = (leadsTo.starts_with ('/') ? "" : "/") + leadsTo + path;
                ++links;
            }
        }

        return {};
    }

    bool hasServer (const juce::File& file)
    {
        std::string place;
        // Reads the table anew, without the second's delay of the known drives.
        return ! findFolder (file.getFullPathName().toStdString(), readNetworkDrives(), place).empty();
    }

    namespace
    {
        class KnownDrives
        {
        public:
            bool isAny()
            {
                if (isOld())
                {
                    const std::lock_guard hold (lock);
                    readAgain();
                }

                return hasAny;
            }

            std::string find (const std::string& path)
            {
                if (! isAny())
                    return {};

                const std::lock_guard hold (lock);
                const auto end = std::min (path.rfind ('/'), path.size());
                // For "/a/b/c" the links in "/a/b" are followed once and the result is kept; later
                // files of that folder need only their last name looked at.
                const auto [folder, isNew] = localFolders.try_emplace (path.substr (0, end));

                if (isNew && ! findFolder (folder->first, drives, folder->second).empty())
                {
                    // Only folders without a server are kept. The whole path is followed again
                    // because the last name counts: the folder "/mnt/nas/share" alone would give
                    // "/mnt/nas".
                    localFolders.erase (folder);
                    std::string place;
                    return findFolder (path, drives, place);
                }

                // A copy, since `findFolder` changes it and the folder's entry must stay. The last
                // name can itself be a link to a server.
                auto place = folder->second;
                return findFolder (path.substr (end), drives, place);
            }

        private:
            bool isOld() const
            {
                constexpr juce::uint32 readAgainAfterMs = 1000;
                const auto last = whenRead.load();
                // Zero means never read. The unsigned difference stays right when the counter
                // starts over.
                return last == 0 || juce::Time::getMillisecondCounter() - last > readAgainAfterMs;
            }

            void readAgain()
            {
                if (! isOld())    // another thread did
                    return;

                drives = readNetworkDrives();
                localFolders.clear();
                hasAny = ! drives.empty();
                // Set last: others look at the time without the lock, and would otherwise take an
                // old `hasAny` for a new one.
                whenRead = juce::Time::getMillisecondCounter();
            }

            std::mutex lock;
            std::vector<std::string> drives;
            std::map<std::string, std::string> localFolders;    // where they lead: files are asked for in rows
            std::atomic<juce::uint32> whenRead { 0 };
            std::atomic<bool> hasAny { false };
        };
    }

    static KnownDrives& knownDrives()
    {
        static auto& known = *new KnownDrives();    // files are asked for until the program's last moment
        return known;
    }

    bool isAnyServerThere()                                   { return knownDrives().isAny(); }
    std::string findFolderOnServer (const std::string& path)    { return knownDrives().find (path); }
}
