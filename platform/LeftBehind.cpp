#include <platform/LeftBehind.h>

namespace
{
    std::atomic<int> numWorking { 0 };

    struct Threads : juce::DeletedAtShutdown, juce::Timer
    {
        ~Threads() override
        {
            for (auto& thread : working)
                thread->waitForThreadToExit (-1);

            numWorking = 0;
            clearSingletonInstance();
        }

        void timerCallback() override
        {
            std::erase_if (working, [] (auto& thread) { return ! thread->isThreadRunning(); });
            numWorking = (int) working.size();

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
    threads.startTimer (500);
    ++numWorking;
}

bool LeftBehind::awaitRoom (const juce::Thread& next)
{
    constexpr int most = 4;

    while (numWorking >= most && ! next.threadShouldExit())
        juce::Thread::sleep (20);

    return ! next.threadShouldExit();
}

bool LeftBehind::isAny (int patienceMs)
{
    const auto* threads = Threads::getInstanceWithoutCreating();
    const auto start = juce::Time::getMillisecondCounter();
    const auto goesOn = [&] (auto& thread)
    {
        const auto waited = (int) (juce::Time::getMillisecondCounter() - start);
        return ! thread->waitForThreadToExit (std::max (0, patienceMs - waited));
    };
    return threads != nullptr && std::ranges::any_of (threads->working, goesOn);
}
