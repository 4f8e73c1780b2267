#include <platform/LeftBehind.h>

static std::atomic<std::size_t> numWorking { 0 };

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
            numWorking = working.size();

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
    thread->signalThreadShouldExit();
    thread->notify();

    if (thread->waitForThreadToExit (usualMs))
        return;

    auto& threads = *Threads::getInstance();
    threads.working.push_back (std::move (thread));
    numWorking = threads.working.size();
    threads.startTimer (500);
}

bool LeftBehind::waitForRoom()
{
    constexpr std::size_t most = 4;    // each can hold a gigabyte

    while (numWorking >= most && ! juce::Thread::currentThreadShouldExit())
        juce::Thread::sleep (20);

    return ! juce::Thread::currentThreadShouldExit();
}

bool LeftBehind::isAny()
{
    const auto* threads = Threads::getInstanceWithoutCreating();
    return threads != nullptr && std::ranges::any_of (threads->working, [] (auto& thread) { return thread->isThreadRunning(); });
}
