// The files of a network drive that doesn't answer are missing, as if it weren't plugged in: on the message thread after a moment, elsewhere
// once the limit of a thread is over. Whoever holds the message thread's lock counts as that: the window waits for him.
#include <platform/LeftBehind.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/ServerDrives.h>
#include <platform/media/OpenedMovie.h>
#include <toolkit/KeptThread.h>
#include <toolkit/OutOfReach.h>
#include <climits>
#include <fcntl.h>
#include <set>
#include <sys/stat.h>
#include <unistd.h>

using desktop::findFolderOnServer;
using juce::File;

static bool holdsUpWindow()    { return juce::MessageManager::existsAndIsLockedByCurrentThread(); }

static juce::uint32 now()      { return juce::Time::getMillisecondCounter(); }

namespace
{
    struct SilentDrives
    {
        // Under the lock, like all of it. For the message thread
        bool isGivenUp (const std::string& place) const
        {
            const auto isAround = [&] (auto& folder) { return desktop::isBelow (place, folder); };
            return std::ranges::any_of (givenUp, isAround) || std::ranges::any_of (awaited, isAround);
        }

        std::mutex lock;
        std::map<std::string, juce::uint32> whenMissing;

        // Where the window has waited in vain: for this event, as what was read in part mustn't be written, moved or deleted a moment later,
        // and until the call has ended
        std::set<std::string> givenUp;
        std::multiset<std::string> awaited;
        std::map<std::string, juce::uint32> whenGivenUp;

        // Where other threads have: by the numbers of their attempts, and when, and calls that go on since when
        std::map<std::pair<int, std::string>, juce::uint32> givenUpByOthers;
        std::multimap<std::string, juce::uint32> awaitedByOthers;
    };
}

static SilentDrives& silentDrives()
{
    static auto& known = *new SilentDrives();    // files are asked for until the program's last moment
    return known;
}

static File fileAt (const std::string& path)    { return File (juce::String::fromUTF8 (path.c_str())); }

static bool isKeptBack (const std::string& path, const std::string& folder);
static bool haveQuestionsTakenLong (const std::string& path, const std::string& folder, juce::uint32 askedAt);

static bool isKeptFromThread (const char* path);

static bool isOnSilentDrive (const char* path)
{
    constexpr juce::uint32 staysMissingMs = 3000;    // whoever found no file there mustn't write one in its place a moment later
    constexpr int longestWaitMs = 2000;
    constexpr int holdsForMs = 50;    // a drive falls silent while it is used: in this time a call can still be caught

    if (! asksForReach && ! holdsUpWindow())
        return isKeptFromThread (path);

    const auto folder = findFolderOnServer (path);

    if (folder.empty())
        return false;

    auto& silent = silentDrives();

    {
        const auto place = findFolderOnServer (path + std::string ("/"));    // itself, when it lies at the top of the drive
        const std::lock_guard hold (silent.lock);
        const auto missing = silent.whenMissing.find (folder);

        if (silent.isGivenUp (place) || (missing != silent.whenMissing.end() && now() - missing->second < staysMissingMs))
            return true;
    }

    if (const auto askedAt = now(); desktop::answers (fileAt (folder), longestWaitMs, holdsForMs))
        return isKeptBack (path, folder) || haveQuestionsTakenLong (path, folder, askedAt);

    const std::lock_guard hold (silent.lock);
    silent.whenMissing[folder] = now();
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
            const std::lock_guard hold (silentDrives().lock);
            silentDrives().givenUp.clear();
        });
}

namespace
{
    struct Call
    {
        explicit Call (std::function<ssize_t()> f) : toDo (std::move (f)) {}

        void run()
        {
            const desktop::CallLimit ofWhoeverWaits (desktop::CallLimit::endless);
            const auto strangers = areStrangersFiles ? std::make_optional<desktop::StrangersFiles>() : std::nullopt;
            asksForReach = isForWindow;
            result = toDo();
            why = errno;
            asksForReach = false;
            isOver.signal();
        }

        const std::function<ssize_t()> toDo;    // with all that it uses: it may outlast whoever waits for it
        const bool isForWindow = holdsUpWindow(), areStrangersFiles = desktop::StrangersFiles::areAny();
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

// Open ones that no server has, by their numbers, until they are closed: each is read or written by many calls.
namespace LocalFiles
{
    static std::array<std::atomic<bool>, 4096> known;

    static bool isKnown (int file)               { return file >= 0 && file < int (known.size()) && known[size_t (file)]; }
    static void note (int file, bool isLocal)    { if (file >= 0 && file < int (known.size())) known[size_t (file)] = isLocal; }
}

//---- Other threads

static thread_local int longestForThread = desktop::CallLimit::usual;

desktop::CallLimit::CallLimit (int ms)
    : before (std::exchange (longestForThread, ms)), attemptBefore (std::exchange (attemptOfThread, 0))
{
}

desktop::CallLimit::~CallLimit()
{
    longestForThread = before;
    attemptOfThread = attemptBefore;
}

bool desktop::isToEnd()
{
    const auto* job = juce::ThreadPoolJob::getCurrentThreadPoolJob();
    return juce::Thread::currentThreadShouldExit() || media::shouldReadersEnd() || (job != nullptr && job->shouldExit());
}

static bool hasLimit()    { return longestForThread != desktop::CallLimit::endless || holdsUpWindow(); }

static void giveUpForThread (const std::string& path, const std::string& folder)
{
    static std::atomic<int> numAttempts { 0 };
    juce::Logger::writeToLog ("The server of " + fileAt (path).getFullPathName() + " isn't waited for any longer");

    if (attemptOfThread == 0)
        attemptOfThread = ++numAttempts;

    const std::lock_guard hold (silentDrives().lock);
    silentDrives().givenUpByOthers[{ attemptOfThread, folder }] = now();
}

// What it has read in part mustn't be taken for all a moment later. A drive for which another thread has waited as long isn't waited for anew.
static bool isGivenUpForThread (const std::string& path)
{
    constexpr juce::uint32 tenMinutes = 600'000;    // some threads get ever new work
    const auto place = findFolderOnServer (path + "/");
    std::unique_lock hold (silentDrives().lock);
    const bool isGivenUp = std::ranges::any_of (silentDrives().givenUpByOthers, [&] (auto& known)
    {
        return known.first.first == attemptOfThread && desktop::isBelow (place, known.first.second) && now() - known.second < tenMinutes;
    });
    const bool isAwaited = std::ranges::any_of (silentDrives().awaitedByOthers, [&] (auto& call)
    {
        return desktop::isBelow (place, call.first) && now() - call.second >= juce::uint32 (longestForThread);
    });
    hold.unlock();

    if (! isGivenUp && (! isAwaited || desktop::answers (fileAt (place))))
        return false;

    errno = ETIMEDOUT;
    return true;
}

//---- Calls

// Of an open file. No folder: this thread waits as long as it takes.
namespace
{
    struct Place
    {
        explicit Place (int file)
        {
            std::array<char, PATH_MAX> link;

            if (LocalFiles::isKnown (file) || ! hasLimit())
                return;

            if (desktop::isAnyServerThere())
            {
                const auto length = readlink (("/proc/self/fd/" + std::to_string (file)).c_str(), link.data(), link.size());
                path.assign (link.data(), size_t (std::max<ssize_t> (0, length)));
                folder = findFolderOnServer (path);
            }

            LocalFiles::note (file, folder.empty());
        }

        bool hasServer() const    { return ! folder.empty(); }
        bool isSilent() const     { return asksForReach || holdsUpWindow() ? isOutOfReach (path.c_str()) : isGivenUpForThread (path); }

        Place (const std::string& p, const std::string& f) : path (p), folder (f) {}

        std::string path, folder;
    };

    enum class Wait { no, forCall, whileItSends };    // all that was written, which can take as long as it gets on
}

// Then the window waits less: the user may well click again and again.
static bool wasGivenUpLately (const std::string& folder)
{
    constexpr juce::uint32 fiveMinutes = 300'000;
    const std::lock_guard hold (silentDrives().lock);
    const auto found = silentDrives().whenGivenUp.find (folder);
    return found != silentDrives().whenGivenUp.end() && now() - found->second < fiveMinutes;
}

static int getMostInEventMs (int share)    { return desktop::longestCallMs * 5 / 2 / share; }

static void giveUp (const std::string& path, const std::string& folder)
{
    juce::Logger::writeToLog ("The server of " + fileAt (path).getFullPathName() + " keeps the window waiting");
    const std::lock_guard hold (silentDrives().lock);
    silentDrives().givenUp.insert (folder);
    silentDrives().whenGivenUp[folder] = silentDrives().whenMissing[folder] = now();
}

static bool endsForWindow (Call& call, Wait wait, const std::string& folder)
{
    constexpr int momentMs = 100;
    countEvent();

    const auto begun = now();
    const int share = wait != Wait::whileItSends && wasGivenUpLately (folder) ? 5 : 1;
    const int leftMs = std::max (momentMs, getMostInEventMs (share) - waitedMs);
    const int patienceMs = wait == Wait::no ? 0 : wait == Wait::whileItSends ? leftMs : std::min (leftMs, desktop::longestCallMs / share);
    const bool isOver = call.isOver.wait (patienceMs);
    waitedMs += std::max (0, int (now() - begun) - momentMs);
    return isOver;
}

static bool endsForThread (Call& call, Wait wait, const std::string& folder)
{
    constexpr int pauseMs = 100;
    constexpr juce::uint32 anHour = 3600'000;
    const auto begun = now();

    for (auto heard = begun; ! call.isOver.wait (wait == Wait::no ? 0 : pauseMs);)
    {
        if (wait == Wait::whileItSends && now() - begun < anHour && desktop::answers (fileAt (folder), pauseMs))
            heard = now();

        const bool isToEnd = desktop::isToEnd() && now() - begun > juce::uint32 (desktop::longestCallMs / 2);    // the window may wait for it

        if (wait == Wait::no || isToEnd || now() - heard > juce::uint32 (longestForThread))
            return false;
    }

    return true;
}

namespace
{
    // One that goes on though nobody waits for it any more
    class AwaitedCall
    {
    public:
        AwaitedCall (const std::string& folder, juce::uint32 begun, bool isForWindow)
        {
            const std::lock_guard hold (silentDrives().lock);

            if (isForWindow)
                ofWindow.emplace (silentDrives().awaited.insert (folder), fileAt (folder));
            else
                ofOthers = silentDrives().awaitedByOthers.emplace (folder, begun);
        }

        ~AwaitedCall()
        {
            const std::lock_guard hold (silentDrives().lock);

            if (ofWindow)
                silentDrives().awaited.erase (ofWindow->place);
            else
                silentDrives().awaitedByOthers.erase (ofOthers);
        }

        JUCE_DECLARE_NON_COPYABLE (AwaitedCall)

    private:
        struct OfWindow
        {
            OfWindow (std::multiset<std::string>::iterator p, const File& folder) : place (p), silence (folder) {}

            const std::multiset<std::string>::iterator place;
            const desktop::Silence silence;
        };

        std::optional<OfWindow> ofWindow;
        std::multimap<std::string, juce::uint32>::iterator ofOthers;
    };
}

static ssize_t callInTime (const Place& place, int file, Wait wait, std::function<ssize_t()> toDo, bool opens = false)
{
    const auto call = std::make_shared<Call> (std::move (toDo));
    const auto thread = std::make_shared<KeptThread>();
    const auto begun = now();
    thread->start ([call] { call->run(); });

    if (call->isForWindow ? endsForWindow (*call, wait, place.folder) : endsForThread (*call, wait, place.folder))
    {
        errno = call->why;
        return call->result;
    }

    call->isForWindow ? giveUp (place.path, place.folder) : giveUpForThread (place.path, place.folder);

    if (file != none)
        lateFiles().add (file);

    LeftBehind::Work::begin ([thread, call, opens, file, awaited = std::make_shared<AwaitedCall> (place.folder, begun, call->isForWindow)]
    {
        thread->join();
        lateFiles().remove (file);

        if (opens && call->result > STDERR_FILENO)
            ::close (int (call->result));
    }, nullptr, false);
    errno = ETIMEDOUT;
    return -1;
}

static int ask (const std::string& path)
{
    struct statx info {};
    std::ignore = statx (AT_FDCWD, path.c_str(), 0, STATX_TYPE, &info);
    return 0;
}

static bool isKeptFromThread (const char* path)
{
    const auto folder = hasLimit() ? findFolderOnServer (path) : std::string();
    const auto question = [path = std::string (path)] { return ask (path); };
    return ! folder.empty() && (isGivenUpForThread (path) || callInTime ({ path, folder }, none, Wait::forCall, question) != 0);
}

// The drive answers, but the server doesn't tell of this file.
static bool isKeptBack (const std::string& path, const std::string& folder)
{
    constexpr juce::uint32 momentMs = 50;
    static std::map<std::string, juce::uint32> told;    // by folder, and when: files are asked for in rows

    if (! holdsUpWindow())
        return false;

    if (const auto last = told.find (folder); last != told.end() && now() - last->second < momentMs)
        return false;

    const bool isTold = callInTime ({ path, folder }, none, Wait::forCall, [path] { return ask (path); }) == 0;

    if (isTold)
        told[folder] = now();

    return ! isTold;
}

// A volume shows hundreds of files. Though a server answers each question in a moment, all of them can take minutes.
static bool haveQuestionsTakenLong (const std::string& path, const std::string& folder, juce::uint32 askedAt)
{
    if (! desktop::isUserAtWork || ! holdsUpWindow())
        return false;

    countEvent();
    waitedMs += 2 * int (now() - askedAt);    // the call that follows waits as well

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
        const auto count = place.isSilent() ? -1 : callInTime (place, file, Wait::forCall, [=] { return read (block->data(), part, done); });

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
    return place.isSilent() ? -1 : callInTime (place, file, Wait::forCall, [=] { return ::write (file, block->data(), block->size()); });
}

static int syncInTime (int file)
{
    const Place place (file);

    if (! place.hasServer())
        return ::fsync (file);

    return place.isSilent() ? -1 : int (callInTime (place, file, Wait::whileItSends, [=] { return ::fsync (file); }));
}

static int closeInTime (int file)
{
    if (lateFiles().close (file))
    {
        errno = ETIMEDOUT;
        return -1;
    }

    const Place place (file);
    LocalFiles::note (file, false);

    if (! place.hasServer())
        return ::close (file);

    const auto wait = place.isSilent() ? Wait::no : holdsUpWindow() ? Wait::forCall : Wait::whileItSends;    // what is left
    return int (callInTime (place, none, wait, [=] { return ::close (file); }));
}

static int callByName (const char* path, const std::function<int()>& toDo)
{
    const Place place (path, asksForReach || hasLimit() ? findFolderOnServer (path) : std::string());
    const int result = ! place.hasServer() ? toDo()
                     : place.isSilent()    ? -1
                     : ! hasLimit()        ? toDo()
                                           : int (callInTime (place, none, Wait::forCall, toDo, true));
    LocalFiles::note (result, false);    // a new file's number may have belonged to another one
    return result;
}

static dirent* nextInTime (DIR* folder)
{
    const Place place (dirfd (folder));

    if (! place.hasServer())
        return ::readdir (folder);

    const auto read = [folder] { return reinterpret_cast<ssize_t> (::readdir (folder)); };
    const auto entry = place.isSilent() ? -1 : callInTime (place, dirfd (folder), Wait::forCall, read);
    return entry == -1 ? nullptr : reinterpret_cast<dirent*> (entry);
}

// The memory of one that a call still uses stays taken.
static int closeFolder (DIR* folder)
{
    LocalFiles::note (dirfd (folder), false);
    return lateFiles().close (dirfd (folder)) ? 0 : ::closedir (folder);
}

static bool leadsToServer (const char* path)    { return desktop::isAnyServerThere() && ! findFolderOnServer (path).empty(); }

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
