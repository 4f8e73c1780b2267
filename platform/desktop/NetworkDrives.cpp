// On the message thread the files of a network drive that doesn't answer are missing, as if it weren't plugged in: whoever looks for them
// there, or writes, goes on at once. Whoever holds the message thread's lock counts as that: the window waits for him.
#include <platform/LeftBehind.h>
#include <platform/desktop/Answers.h>
#include <toolkit/KeptThread.h>
#include <toolkit/OutOfReach.h>
#include <climits>
#include <fcntl.h>
#include <mntent.h>
#include <set>
#include <sys/stat.h>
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

// The topmost folder of the drive on which the path ends, as one drive may show several servers. Links that lead there are followed. Begins in
// `place`, which becomes where it leads.
static std::string findFolderToAsk (std::string path, const std::vector<std::string>& drives, std::string& place)
{
    constexpr int mostLinks = 40;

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
    std::string place;
    return ! findFolderToAsk (file.getFullPathName().toStdString(), readNetworkDrives(), place).empty();
}

namespace
{
    struct KnownDrives
    {
        // The folder to ask; empty when the path leads to no server. Under the lock.
        std::string find (const std::string& path)
        {
            constexpr juce::uint32 readAgainAfterMs = 1000;
            const auto now = juce::Time::getMillisecondCounter();

            if (whenRead == 0 || now - whenRead > readAgainAfterMs)
            {
                drives = readNetworkDrives();
                localFolders.clear();
                whenRead = now;
            }

            if (drives.empty())
                return {};

            const auto end = std::min (path.rfind ('/'), path.size());
            const auto [folder, isNew] = localFolders.try_emplace (path.substr (0, end));

            if (isNew && ! findFolderToAsk (folder->first, drives, folder->second).empty())
            {
                localFolders.erase (folder);
                std::string place;
                return findFolderToAsk (path, drives, place);
            }

            auto place = folder->second;
            return findFolderToAsk (path.substr (end), drives, place);
        }

        bool isGivenUp (const std::string& path)
        {
            if (givenUp.empty() && awaited.empty())
                return false;

            const auto place = find (path + "/");    // itself, when it lies at the top of the drive
            const auto isAround = [&] (auto& folder) { return isBelow (place, folder); };
            return std::ranges::any_of (givenUp, isAround) || std::ranges::any_of (awaited, isAround);
        }

        std::mutex lock;
        std::map<std::string, juce::uint32> whenMissing;

        // Where the window has waited in vain: for this event, as what was read in part mustn't be written, moved or deleted a moment later,
        // and until the call has ended
        std::set<std::string> givenUp;
        std::multiset<std::string> awaited;
        std::map<std::string, juce::uint32> whenGivenUp;

    private:
        std::vector<std::string> drives;
        std::map<std::string, std::string> localFolders;    // where they lead: files are asked for in rows
        juce::uint32 whenRead = 0;
    };
}

static KnownDrives& knownDrives()
{
    static auto& known = *new KnownDrives();    // files are asked for until the program's last moment
    return known;
}

static File fileAt (const std::string& path)    { return File (juce::String::fromUTF8 (path.c_str())); }

static bool isKeptBack (const std::string& path, const std::string& folder);
static bool haveQuestionsTakenLong (const std::string& path, const std::string& folder, juce::uint32 askedAt);

static bool isOnSilentDrive (const char* path)
{
    constexpr juce::uint32 staysMissingMs = 3000;    // whoever found no file there mustn't write one in its place a moment later
    constexpr int longestWaitMs = 2000;
    constexpr int holdsForMs = 50;    // a drive falls silent while it is used: in this time a call can still be caught

    if (! asksForReach && ! juce::MessageManager::existsAndIsLockedByCurrentThread())
        return false;

    auto& known = knownDrives();
    std::string folder;

    {
        const std::lock_guard hold (known.lock);

        if ((folder = known.find (path)).empty())
            return false;

        const auto missing = known.whenMissing.find (folder);

        if (known.isGivenUp (path)
             || (missing != known.whenMissing.end() && juce::Time::getMillisecondCounter() - missing->second < staysMissingMs))
            return true;
    }

    if (const auto askedAt = juce::Time::getMillisecondCounter(); desktop::answers (fileAt (folder), longestWaitMs, holdsForMs))
        return isKeptBack (path, folder) || haveQuestionsTakenLong (path, folder, askedAt);

    const std::lock_guard hold (known.lock);
    known.whenMissing[folder] = juce::Time::getMillisecondCounter();
    return true;
}

static const bool isKnownToToolkit = (reachQuestion = isOnSilentDrive, true);

//---- What the window reads and writes there. The server can take its time though the drive answers, so another thread makes each call, and
//     the window waits for it only for a while.

// Of the message thread, since its last event. What is over in a moment doesn't count: a large file may take as long as it gets on.
static int waitedMs = 0;

static void countEvent()
{
    static bool isCounted = false;

    if (! isCounted)
        isCounted = juce::MessageManager::callAsync ([]
        {
            isCounted = false;
            waitedMs = 0;
            const std::lock_guard hold (knownDrives().lock);
            knownDrives().givenUp.clear();
        });
}

namespace
{
    struct Call
    {
        explicit Call (std::function<ssize_t()> f) : toDo (std::move (f)) {}

        void run()
        {
            asksForReach = true;
            result = toDo();
            why = errno;
            asksForReach = false;
            isOver.signal();
        }

        const std::function<ssize_t()> toDo;    // with all that it uses: it may outlast whoever waits for it
        ssize_t result = -1;
        int why = 0;
        juce::WaitableEvent isOver { true };    // a semaphore of the library looks for its end only now and then
    };

    // Files that a call still uses though nobody waits for it, and whether they are to be closed after it
    struct LateFiles
    {
        bool close (int file)
        {
            const std::lock_guard hold (lock);
            const auto found = files.find (file);
            return found != files.end() && (found->second = true);
        }

        void add (int file)
        {
            const std::lock_guard hold (lock);
            files[file] = false;
        }

        void remove (int file)
        {
            const std::lock_guard hold (lock);

            if (const auto found = files.find (file); found != files.end() && files.extract (found).mapped())
                ::close (file);
        }

    private:
        std::mutex lock;
        std::map<int, bool> files;
    };
}

static LateFiles& lateFiles()
{
    static auto& files = *new LateFiles();
    return files;
}

static constexpr int none = -1;

// The one that the window reads, writes or lists, if no server has it: that takes many calls. Until it is closed
static std::atomic<int> localFile { none };

static void forgetLocalFile (int file)    { localFile.compare_exchange_strong (file, none); }

// Of an open file. No folder: this thread waits as long as it takes.
namespace
{
    struct Place
    {
        explicit Place (int file)
        {
            std::array<char, PATH_MAX> link;

            if (! juce::MessageManager::existsAndIsLockedByCurrentThread() || file == localFile)
                return;

            const auto length = readlink (("/proc/self/fd/" + std::to_string (file)).c_str(), link.data(), link.size());
            path.assign (link.data(), size_t (std::max<ssize_t> (0, length)));
            const std::lock_guard hold (knownDrives().lock);
            folder = knownDrives().find (path);

            if (folder.empty())
                localFile = file;
        }

        bool hasServer() const    { return ! folder.empty(); }
        bool isSilent() const     { return isOutOfReach (path.c_str()); }

        Place (const std::string& p, const std::string& f) : path (p), folder (f) {}

        std::string path, folder;
    };
}

// Then the window waits less: the user may well click again and again.
static bool wasGivenUpLately (const std::string& folder)
{
    constexpr juce::uint32 fiveMinutes = 300'000;
    const std::lock_guard hold (knownDrives().lock);
    const auto found = knownDrives().whenGivenUp.find (folder);
    return found != knownDrives().whenGivenUp.end() && juce::Time::getMillisecondCounter() - found->second < fiveMinutes;
}

static int getMostInEventMs (int share)    { return desktop::longestCallMs * 5 / 2 / share; }

static void giveUp (const std::string& path, const std::string& folder)
{
    juce::Logger::writeToLog ("The server of " + fileAt (path).getFullPathName() + " keeps the window waiting");
    const std::lock_guard hold (knownDrives().lock);
    knownDrives().givenUp.insert (folder);
    knownDrives().whenGivenUp[folder] = knownDrives().whenMissing[folder] = juce::Time::getMillisecondCounter();
}

static ssize_t callInTime (const Place& place, int file, int longestMs, std::function<ssize_t()> toDo, bool opens = false)
{
    constexpr int momentMs = 100;
    countEvent();

    const auto call = std::make_shared<Call> (std::move (toDo));
    const auto thread = std::make_shared<KeptThread>();
    const auto begun = juce::Time::getMillisecondCounter();
    thread->start ([call] { call->run(); });

    const int share = longestMs <= desktop::longestCallMs && wasGivenUpLately (place.folder) ? 5 : 1;
    const auto patience = std::min (longestMs / share, std::max (momentMs, getMostInEventMs (share) - waitedMs));
    const bool isOver = call->isOver.wait (patience);
    waitedMs += std::max (0, int (juce::Time::getMillisecondCounter() - begun) - momentMs);

    if (isOver)
    {
        errno = call->why;
        return call->result;
    }

    giveUp (place.path, place.folder);

    {
        const std::lock_guard hold (knownDrives().lock);
        knownDrives().awaited.insert (place.folder);
    }

    if (file != none)
        lateFiles().add (file);

    LeftBehind::Work::begin ([thread, call, opens, file, folder = place.folder, silence = std::make_shared<desktop::Silence> (fileAt (place.folder))]
    {
        thread->join();
        lateFiles().remove (file);

        if (opens && call->result > STDERR_FILENO)
            ::close (int (call->result));

        const std::lock_guard hold (knownDrives().lock);
        knownDrives().awaited.erase (knownDrives().awaited.find (folder));
    }, nullptr, false);
    errno = ETIMEDOUT;
    return -1;
}

// The drive answers, but the server doesn't tell of this file.
static bool isKeptBack (const std::string& path, const std::string& folder)
{
    constexpr juce::uint32 momentMs = 50;
    static std::map<std::string, juce::uint32> told;    // by folder, and when: files are asked for in rows

    if (! juce::MessageManager::existsAndIsLockedByCurrentThread())
        return false;

    if (const auto last = told.find (folder); last != told.end() && juce::Time::getMillisecondCounter() - last->second < momentMs)
        return false;

    const auto ask = [path]
    {
        struct statx info {};
        std::ignore = statx (AT_FDCWD, path.c_str(), 0, STATX_TYPE, &info);
        return 0;
    };
    const bool isTold = callInTime ({ path, folder }, none, desktop::longestCallMs, ask) == 0;

    if (isTold)
        told[folder] = juce::Time::getMillisecondCounter();

    return ! isTold;
}

// A volume shows hundreds of files. Though a server answers each question in a moment, all of them can take minutes.
static bool haveQuestionsTakenLong (const std::string& path, const std::string& folder, juce::uint32 askedAt)
{
    if (! desktop::isUserAtWork || ! juce::MessageManager::existsAndIsLockedByCurrentThread())
        return false;

    countEvent();
    waitedMs += 2 * int (juce::Time::getMillisecondCounter() - askedAt);    // the call that follows waits as well

    if (waitedMs <= getMostInEventMs (wasGivenUpLately (folder) ? 5 : 1))
        return false;

    giveUp (path, folder);
    errno = ETIMEDOUT;
    return true;
}

static constexpr size_t mostAtOnce = 1 << 18;

template <typename Read>
static ssize_t readInTime (int file, void* data, size_t size, const Read& read)
{
    const Place place (file);

    if (! place.hasServer())
        return read (data, size, 0);

    for (size_t done = 0;;)
    {
        const auto part = std::min (size - done, mostAtOnce);
        const auto block = std::make_shared<std::vector<char>> (part);
        const auto count = place.isSilent()
                             ? -1 : callInTime (place, file, desktop::longestCallMs, [=] { return read (block->data(), part, done); });

        if (count < 0)
            return -1;

        std::copy_n (block->data(), count, static_cast<char*> (data) + done);
        done += size_t (count);

        if (size_t (count) < part || done == size)
            return ssize_t (done);
    }
}

static ssize_t writeInTime (int file, const void* data, size_t size)
{
    const Place place (file);

    if (! place.hasServer())
        return ::write (file, data, size);

    const auto* begin = static_cast<const char*> (data);
    const auto block = std::make_shared<std::vector<char>> (begin, begin + std::min (size, mostAtOnce));
    return place.isSilent()
             ? -1 : callInTime (place, file, desktop::longestCallMs, [=] { return ::write (file, block->data(), block->size()); });
}

static int syncInTime (int file)
{
    const Place place (file);
    constexpr int endless = std::numeric_limits<int>::max();    // it sends all that was written

    if (! place.hasServer())
        return ::fsync (file);

    return place.isSilent() ? -1 : int (callInTime (place, file, endless, [=] { return ::fsync (file); }));
}

static int closeInTime (int file)
{
    if (lateFiles().close (file))
    {
        errno = ETIMEDOUT;
        return -1;
    }

    const Place place (file);
    forgetLocalFile (file);

    if (! place.hasServer())
        return ::close (file);

    // It sends what is left, too.
    return int (callInTime (place, none, place.isSilent() ? 0 : desktop::longestCallMs.load(), [=] { return ::close (file); }));
}

static int callByName (const char* path, const std::function<int()>& toDo)
{
    if (! juce::MessageManager::existsAndIsLockedByCurrentThread())
        return toDo();

    std::string folder;
    {
        const std::lock_guard hold (knownDrives().lock);
        folder = knownDrives().find (path);
    }

    if (folder.empty())
        return toDo();

    return isOutOfReach (path) ? -1 : int (callInTime ({ path, folder }, none, desktop::longestCallMs, toDo, true));
}

static dirent* nextInTime (DIR* folder)
{
    const Place place (dirfd (folder));

    if (! place.hasServer())
        return ::readdir (folder);

    const auto read = [folder] { return reinterpret_cast<ssize_t> (::readdir (folder)); };
    const auto entry = place.isSilent() ? -1 : callInTime (place, dirfd (folder), desktop::longestCallMs, read);
    return entry == -1 ? nullptr : reinterpret_cast<dirent*> (entry);
}

// The memory of one that a call still uses stays taken.
static int closeFolder (DIR* folder)
{
    forgetLocalFile (dirfd (folder));
    return lateFiles().close (dirfd (folder)) ? 0 : ::closedir (folder);
}

static bool leadsToServer (const char* path)
{
    const std::lock_guard hold (knownDrives().lock);
    return ! knownDrives().find (path).empty();
}

static constexpr FileCalls inTime
{
    [] (int file, void* data, size_t size)
    {
        return readInTime (file, data, size, [=] (void* to, size_t part, size_t) { return ::read (file, to, part); });
    },
    [] (int file, void* data, size_t size, off_t place)
    {
        return readInTime (file, data, size, [=] (void* to, size_t part, size_t done) { return ::pread (file, to, part, place + off_t (done)); });
    },
    writeInTime, syncInTime, closeInTime, callByName, nextInTime, closeFolder, leadsToServer
};
static const bool areCallsKnownToToolkit = (fileCalls = &inTime, true);
