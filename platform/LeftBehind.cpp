/*
 * Keeps count of work that outlives whoever wanted it, and holds back new work while too much is
 * left. JUCE threads go to a list that a timer clears of those that have ended; other work runs on
 * detached threads and shares a Work with whoever waits for it. The flags of a Work are guarded by
 * one mutex for all, and its thread reports the end through `changed`. Both kinds add up in
 * hasRoom(), which new work asks before it begins.
 */
#include <platform/LeftBehind.h>
#include <platform/desktop/Answers.h>
#include <toolkit/FreeMemory.h>

namespace
{
    // Repeats the size of the list, so that other threads can read it without touching the vector.
    std::atomic<int> numWorking { 0 };

    // Of what belongs to nobody
    std::atomic<int> numBegun { 0 }, numLeft { 0 };
    std::mutex works;
    std::condition_variable changed;

    // Each can hold a gigabyte. But one that goes on for hours mustn't keep all others from beginning.
    bool hasRoom()
    {
        constexpr int few = 4, most = 16;
        constexpr size_t gigabyte = 1 << 30;
        const int number = numWorking + numLeft;
        // With 3 left there is room without a question, with 4 there must be memory for 4
        // gigabytes, and with 16 there is none however much is free.
        return number < few || (number < most && hasMemoryFor ((size_t) number * gigabyte));
    }

    struct Threads : juce::DeletedAtShutdown, juce::Timer
    {
        ~Threads() override
        {
            // -1 waits without limit: a thread must have ended before its object is deleted.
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
    while (! hasRoom() && ! next.threadShouldExit())
        juce::Thread::sleep (20);

    return ! next.threadShouldExit();
}

std::shared_ptr<LeftBehind::Work> LeftBehind::Work::begin (std::function<void()> toDo, std::function<void()> whenLate, bool awaitsRoom)
{
    const auto work = std::make_shared<Work>();
    ++numBegun;

    std::thread ([=, toDo = std::move (toDo), whenLate = std::move (whenLate)]() mutable
    {
        {
            constexpr std::chrono::milliseconds interval (20);    // threads end without a word
            std::unique_lock hold (works);

            while (awaitsRoom && ! hasRoom())
                changed.wait_for (hold, interval);

            work->isRunning = true;
            // Left while it still waited for room, it counts from here; left while running,
            // isOver() has counted it. Either way it counts once.
            numLeft += work->isLeft ? 1 : 0;
        }

        // The function moves into a temporary, so what it captured is released before the end is
        // reported. An exception from it would terminate the program.
        std::exchange (toDo, nullptr)();
        std::unique_lock hold (works);
        work->hasEnded = true;
        numLeft -= work->isLeft ? 1 : 0;
        changed.notify_all();
        hold.unlock();

        // Can be read without the lock: once hasEnded is set, isOver() no longer changes it.
        if (work->isLeft)
            whenLate();

        whenLate = nullptr;
        --numBegun;
    }).detach();

    return work;
}

bool LeftBehind::Work::isOver (int patienceMs, const std::function<bool()>& isEnough)
{
    using Clock = std::chrono::steady_clock;
    constexpr std::chrono::milliseconds interval (20);
    const auto end = Clock::now() + std::chrono::milliseconds (patienceMs);
    std::unique_lock hold (works);

    while (! hasEnded && Clock::now() < end && (isEnough == nullptr || ! isEnough()))
        changed.wait_until (hold, std::min (end, Clock::now() + interval));

    if (hasEnded)
        return true;

    if (! std::exchange (isLeft, true) && isRunning)
        ++numLeft;

    return false;
}

bool LeftBehind::isDoneWithin (double seconds, std::atomic<int>& left, std::function<void()> toDo)
{
    struct Clock
    {
        std::atomic<bool> isKnown { false };
        clockid_t id {};
    };
    // Shared, as the thread may go on after this call has returned. `left` is only referred to, so
    // it must outlive the work.
    const auto clock = std::make_shared<Clock>();
    const auto hasWorkedLong = [=]
    {
        timespec spent {};
        return clock->isKnown && clock_gettime (clock->id, &spent) == 0 && double (spent.tv_sec) + double (spent.tv_nsec) * 1e-9 > seconds;
    };
    const auto isEnough = [=, begun = juce::Time::getMillisecondCounter()]
    {
        constexpr juce::uint32 soonMs = 5000;
        return hasWorkedLong() || (desktop::isToEnd() && juce::Time::getMillisecondCounter() - begun > soonMs);
    };
    const auto work = Work::begin ([clock, toDo = std::move (toDo)]
    {
        // The id is written before isKnown, so whoever sees true reads a complete id.
        clock->isKnown = pthread_getcpuclockid (pthread_self(), &clock->id) == 0;
        toDo();
    }, [&left] { --left; }, false);
    const bool isDone = work->isOver (std::numeric_limits<int>::max(), isEnough);
    left += isDone ? 0 : 1;
    return isDone;
}

bool LeftBehind::isAny (int patienceMs)
{
    const auto* threads = Threads::getInstanceWithoutCreating();
    const auto start = juce::Time::getMillisecondCounter();
    // One patience for all threads together. It mustn't fall below 0, which JUCE would take as
    // waiting forever.
    const auto getPatience = [&] { return std::max (0, patienceMs - (int) (juce::Time::getMillisecondCounter() - start)); };

    while (numBegun > 0 && getPatience() > 0)
        juce::Thread::sleep (1);

    return numBegun > 0 || (threads != nullptr && std::ranges::any_of (threads->working, [&] (auto& thread)
    {
        return ! thread->waitForThreadToExit (getPatience());
    }));
}
