/*
 * Gives a package to one holder at a time. The constructor puts it into a shared set, waiting if
 * somebody else's is there, and the destructor takes it out and wakes all waiters. The same mutex
 * guards the notes on renamed and not yet shown packages.
 */
#include <korvane3/downloads/PackageTurn.h>
#include <condition_variable>

using juce::File;

static std::mutex lock;
static std::condition_variable hasEnded;
static std::set<File> atWork, notShown;
static std::map<File, File> newNames;

PackageTurn::PackageTurn (const File& p, const std::function<bool()>& goesOn, const std::function<void()>& tellWaiting) : package (p)
{
    constexpr std::chrono::milliseconds pause (100);
    std::unique_lock guard (lock);

    if (atWork.contains (package))
    {
        // Unlocked, so that a slow callback holds up nobody else's turn.
        guard.unlock();
        tellWaiting();
        guard.lock();
    }

    // Without a notification `goesOn` is still asked about every 100 ms. It runs under the lock,
    // so it mustn't call into this class.
    while (atWork.contains (package) && goesOn())
        hasEnded.wait_for (guard, pause);

    // False after giving up; the destructor then leaves the other holder's entry alone.
    isMine = atWork.insert (package).second;
}

PackageTurn::~PackageTurn()
{
    {
        const std::scoped_lock guard (lock);

        if (isMine)
            atWork.erase (package);
    }

    hasEnded.notify_all();
}

void PackageTurn::noteRenamed (const File& from, const File& to)
{
    const std::scoped_lock guard (lock);
    newNames[from] = to;
}

File PackageTurn::findNow (const File& file)
{
    const auto renamed = [&]
    {
        const std::scoped_lock guard (lock);
        const auto found = newNames.find (file);
        return found != newNames.end() ? found->second : File();
    }();

    return renamed.exists() && ! file.exists() ? renamed : file;
}

void PackageTurn::noteNew (const File& file)
{
    const std::scoped_lock guard (lock);
    notShown.insert (file);
}

void PackageTurn::noteShown (const std::vector<File>& files)
{
    const std::scoped_lock guard (lock);

    for (const auto& file : files)
        notShown.erase (file);
}

bool PackageTurn::isNew (const File& file)
{
    const std::scoped_lock guard (lock);
    return notShown.contains (file);
}
