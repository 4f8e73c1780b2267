/*
 * Finds out whether a drive responds by letting a detached thread ask for its free space, while
 * the caller waits only so long. The outcome goes into one record behind a lock: folders that
 * answered lately, and silent ones, which stay so until their thread gets through. Folders that a
 * living Silence names count as silent as well. Later calls look there before they start another
 * thread.
 */
#include <platform/desktop/Answers.h>
#include <platform/desktop/Discs.h>
#include <set>

namespace
{
    struct KnownFolders
    {
        static bool isBelow (const auto& folders, const juce::File& wanted)
        {
            return std::ranges::any_of (folders, [&] (auto& folder) { return wanted == folder || wanted.isAChildOf (folder); });
        }

        std::mutex lock;
        std::set<juce::File> silent;
        std::multiset<juce::File> awaited;              // see Silence
        std::map<juce::File, juce::uint32> answered;    // and when
    };
}

static KnownFolders& knownFolders()
{
    static auto& known = *new KnownFolders();    // a thread may wait for longer than the program lives
    return known;
}

desktop::Silence::Silence (const juce::File& f) : folder (f)
{
    const std::lock_guard hold (knownFolders().lock);
    knownFolders().awaited.insert (folder);
}

desktop::Silence::~Silence()
{
    const std::lock_guard hold (knownFolders().lock);
    // Erased by iterator: by value, the entries of other Silences for the same folder would go,
    // too.
    knownFolders().awaited.erase (knownFolders().awaited.find (folder));
}

bool desktop::answers (const juce::File& folder, int longestWaitMs, int holdsForMs)
{
    constexpr juce::uint32 longestHoldMs = 1000;
    auto& known = knownFolders();
    // Shared, as the thread may signal it long after this call has returned. It stays signalled,
    // because it is looked at twice below.
    const auto answered = std::make_shared<juce::WaitableEvent> (true);

    {
        const std::lock_guard hold (known.lock);

        const auto now = juce::Time::getMillisecondCounter();
        // Whatever holdsForMs says, an answer counts for less than a second. The unsigned
        // difference stays right when the counter wraps round.
        std::erase_if (known.answered, [now] (auto& entry) { return now - entry.second >= longestHoldMs; });

        if (KnownFolders::isBelow (known.awaited, folder))
            return false;

        if (const auto last = known.answered.find (folder); last != known.answered.end() && now - last->second < (juce::uint32) holdsForMs)
            return true;

        if (KnownFolders::isBelow (known.silent, folder))
            return false;
    }

    std::thread ([=, &known]
    {
        const CallLimit none (CallLimit::endless);
        std::ignore = folder.getBytesFreeOnVolume();    // what exists is known for a while without the server
        const std::lock_guard hold (known.lock);
        answered->signal();
        known.silent.erase (folder);
        known.answered[folder] = juce::Time::getMillisecondCounter();
    }).detach();

    if (answered->wait (longestWaitMs))
        return true;

    {
        const std::lock_guard hold (known.lock);

        // The answer may have come between the end of the wait and the lock. Without this second
        // look the folder would be marked silent after its thread had already cleared it, and stay
        // so.
        if (answered->wait (0))
            return true;

        known.silent.insert (folder);
    }

    // Outside the block above, as this call takes the same lock again.
    if (const auto drive = mountPoint (folder); ! drive.isRoot())    // then nobody waits for its other folders either
        std::ignore = answers (drive);

    return false;
}

bool desktop::mayLookInto (const juce::File& folder)
{
    return ! juce::MessageManager::existsAndIsLockedByCurrentThread() || answers (folder);
}

bool desktop::isThere (const juce::File& file)       { return answers (file.getParentDirectory()) && file.exists(); }
bool desktop::isFolder (const juce::File& folder)    { return answers (folder) && folder.isDirectory(); }

bool desktop::isFile (const juce::File& file)
{
    return file != juce::File() && mayLookInto (file.getParentDirectory()) && file.existsAsFile();
}

juce::File desktop::waitFor (const std::function<bool (int)>& isDone, const std::vector<juce::File>& folders)
{
    constexpr int pause = 500, longestWait = 1000;

    // isDone is asked once more after a silent drive, since the work may have ended during that
    // wait.
    while (! isDone (pause))
        for (const auto& folder : folders)
            if (! answers (folder, longestWait) && ! isDone (0))
                return folder;

    return {};
}
