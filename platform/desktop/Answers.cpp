#include <platform/desktop/Answers.h>
#include <set>

namespace
{
    struct SilentFolders
    {
        bool contain (const juce::File& wanted) const
        {
            return std::any_of (folders.begin(), folders.end(),
                                [&] (auto& folder) { return wanted == folder || wanted.isAChildOf (folder); });
        }

        std::mutex lock;
        std::set<juce::File> folders;
    };
}

bool desktop::answers (const juce::File& folder)
{
    constexpr int longestWaitMs = 500;
    static auto& silent = *new SilentFolders();    // a thread may wait for longer than the program lives
    const auto answered = std::make_shared<juce::WaitableEvent> (true);

    if (const std::lock_guard hold (silent.lock); silent.contain (folder))
        return false;

    std::thread ([=]
    {
        std::ignore = folder.exists();
        const std::lock_guard hold (silent.lock);
        answered->signal();
        silent.folders.erase (folder);
    }).detach();

    if (answered->wait (longestWaitMs))
        return true;

    const std::lock_guard hold (silent.lock);

    if (answered->wait (0))
        return true;

    silent.folders.insert (folder);
    return false;
}
