#include <platform/LeftBehind.h>

namespace
{
    struct Threads : juce::DeletedAtShutdown, juce::Timer
    {
        ~Threads() override
        {
            for (auto& thread : working)
                thread->waitForThreadToExit (-1);

            clearSingletonInstance();
        }

        void timerCallback() override
        {
            std::erase_if (working, [] (auto& thread) { return ! thread->isThreadRunning(); });

            if (working.empty())
                stopTimer();
        }

        JUCE_DECLARE_SINGLETON_SINGLETHREADED (Threads, false)

        std::vector<std::unique_ptr<juce::Thread>> working;
    };

    JUCE_IMPLEMENT_SINGLETON (Threads)
}

void LeftBehind::end (std::unique_ptr<juce::Thread> thread)
{
    constexpr int usualMs = 200;
    constexpr std::size_t most = 4;    // each can hold a gigabyte
    thread->signalThreadShouldExit();
    thread->notify();

    if (thread->waitForThreadToExit (usualMs))
        return;

    auto& threads = *Threads::getInstance();

    if (threads.working.size() >= most)
    {
        threads.working.front()->waitForThreadToExit (-1);
        threads.timerCallback();
    }

    threads.working.push_back (std::move (thread));
    threads.startTimer (500);
}

bool LeftBehind::isAny()
{
    const auto* threads = Threads::getInstanceWithoutCreating();
    return threads != nullptr && std::ranges::any_of (threads->working, [] (auto& thread) { return thread->isThreadRunning(); });
}
