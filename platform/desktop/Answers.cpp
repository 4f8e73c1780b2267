#include <platform/desktop/Answers.h>
#include <set>

namespace
{
    struct KnownFolders
    {
        bool isSilent (const juce::File& wanted) const
        {
            return std::any_of (silent.begin(), silent.end(),
                                [&] (auto& folder) { return wanted == folder || wanted.isAChildOf (folder); });
        }

        std::mutex lock;
        std::set<juce::File> silent;

        // Whoever asks for many files asks for their folder as often.
        juce::File lastThatAnswered;
        juce::uint32 when = 0;
    };
}

bool desktop::answers (const juce::File& folder)
{
    constexpr int longestWaitMs = 500;
    constexpr juce::uint32 holdsForMs = 1000;
    static auto& known = *new KnownFolders();    // a thread may wait for longer than the program lives
    const auto answered = std::make_shared<juce::WaitableEvent> (true);

    {
        const std::lock_guard hold (known.lock);

        if (known.lastThatAnswered == folder && juce::Time::getMillisecondCounter() - known.when < holdsForMs)
            return true;

        if (known.isSilent (folder))
            return false;
    }

    std::thread ([=]
    {
        std::ignore = folder.exists();
        const std::lock_guard hold (known.lock);
        answered->signal();
        known.silent.erase (folder);
        known.lastThatAnswered = folder;
        known.when = juce::Time::getMillisecondCounter();
    }).detach();

    if (answered->wait (longestWaitMs))
        return true;

    const std::lock_guard hold (known.lock);

    if (answered->wait (0))
        return true;

    known.silent.insert (folder);
    return false;
}
