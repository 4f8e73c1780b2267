// On the message thread the files of a network drive that doesn't answer are missing, as if it weren't plugged in: whoever looks for them
// there, or writes, goes on at once.
#include <platform/desktop/Answers.h>
#include <toolkit/OutOfReach.h>
#include <climits>
#include <mntent.h>
#include <unistd.h>

using juce::File;

static bool isBelow (const std::string& path, const std::string& folder)
{
    return path.starts_with (folder) && (path.size() == folder.size() || path[folder.size()] == '/');
}

static bool isOfServer (std::string_view type)
{
    constexpr std::array<std::string_view, 10> types { "9p", "afs", "autofs", "ceph", "cifs", "fuse", "lustre", "nfs", "nfs4", "smb3" };
    return type.starts_with ("fuse.") || std::ranges::find (types, type) != types.end();
}

static std::vector<std::string> readNetworkDrives()
{
    std::vector<std::string> found;
    std::array<char, 4 * PATH_MAX> text;
    mntent entry {};

    if (auto* table = setmntent ("/proc/self/mounts", "r"))
    {
        while (getmntent_r (table, &entry, text.data(), int (text.size())) != nullptr)
            if (isOfServer (entry.mnt_type))
                found.emplace_back (entry.mnt_dir);

        endmntent (table);
    }

    // The user's settings are waited for: new ones would replace them.
    if (const auto* home = std::getenv ("HOME"))
        std::erase_if (found, [home] (auto& drive) { return isBelow (home, drive); });

    return found;
}

// The topmost folder of the drive on which the path ends, as one drive may show several servers. Links that lead there are followed.
static std::string findFolderToAsk (std::string path, const std::vector<std::string>& drives)
{
    constexpr int mostLinks = 40;
    std::string place;

    for (int links = 0; ! path.empty() && links < mostLinks;)
    {
        const auto end = std::min (path.find ('/', 1), path.size());
        const auto name = path.substr (0, end);
        path.erase (0, end);

        if (name == "/" || name == "/.")
            continue;

        if (name == "/..")
        {
            place.erase (std::min (place.rfind ('/'), place.size()));
            continue;
        }

        place += name;

        if (std::ranges::find (drives, place) != drives.end())
            return place + path.substr (0, path.find ('/', 1) == std::string::npos ? 0 : path.find ('/', 1));

        std::array<char, PATH_MAX> target;

        if (const auto length = readlink (place.c_str(), target.data(), target.size()); length > 0)
        {
            const std::string leadsTo (target.data(), size_t (length));
            place.erase (leadsTo.starts_with ('/') ? 0 : place.rfind ('/'));
            path = (leadsTo.starts_with ('/') ? "" : "/") + leadsTo + path;
            ++links;
        }
    }

    return {};
}

bool desktop::hasServer (const File& file)
{
    return ! findFolderToAsk (file.getFullPathName().toStdString(), readNetworkDrives()).empty();
}

namespace
{
    struct KnownDrives
    {
        std::mutex lock;
        std::vector<std::string> drives;
        juce::uint32 whenRead = 0;
        std::map<std::string, juce::uint32> whenMissing;
    };
}

static bool isOnSilentDrive (const char* path)
{
    constexpr juce::uint32 readAgainAfterMs = 1000;
    constexpr juce::uint32 staysMissingMs = 3000;    // whoever found no file there mustn't write one in its place a moment later
    constexpr int longestWaitMs = 2000;
    constexpr int holdsForMs = 50;    // a drive falls silent while it is used: in this time a call can still be caught

    if (! asksForReach && ! juce::MessageManager::existsAndIsCurrentThread())
        return false;

    static auto& known = *new KnownDrives();    // files are asked for until the program's last moment
    std::string folder;

    {
        const std::lock_guard hold (known.lock);
        const auto now = juce::Time::getMillisecondCounter();

        if (known.whenRead == 0 || now - known.whenRead > readAgainAfterMs)
        {
            known.drives = readNetworkDrives();
            known.whenRead = now;
        }

        if (known.drives.empty() || (folder = findFolderToAsk (path, known.drives)).empty())
            return false;

        const auto missing = known.whenMissing.find (folder);

        if (missing != known.whenMissing.end() && now - missing->second < staysMissingMs)
            return true;
    }

    if (desktop::answers (File (juce::String::fromUTF8 (folder.c_str())), longestWaitMs, holdsForMs))
        return false;

    const std::lock_guard hold (known.lock);
    known.whenMissing[folder] = juce::Time::getMillisecondCounter();
    return true;
}

static const bool isKnownToToolkit = (reachQuestion = isOnSilentDrive, true);
