#include <fetchwarden/SlowWork.h>
#include <kit/HelperProgram.h>

bool SlowWork::isInstallWanted()    { return HelperProgram::isLaterJob ("INSTALL"); }

// He sees nothing of this work, nor that his wish waits for it.
static bool hasUserWaitedForUpdates()
{
    constexpr juce::uint32 longestWaitMs = 10000;
    static std::optional<juce::uint32> begun;

    if (! HelperProgram::isLaterJob ("DOWNLOAD"))
    {
        begun.reset();
        return false;
    }

    const auto now = juce::Time::getMillisecondCounter();
    begun = begun.value_or (now);
    return SlowWork::isUnasked || now - *begun > longestWaitMs;
}

bool SlowWork::run (const std::function<bool()>& work)
{
    struct Worker : juce::Thread
    {
        explicit Worker (const std::function<bool()>& w) : Thread ("Slow work"), toDo (w) {}
        ~Worker() override    { stopThread (-1); }
        void run() override   { isDone = toDo(); }

        const std::function<bool()>& toDo;
        bool isDone = false;
    } worker (work);

    worker.startThread();

    while (worker.isThreadRunning())
    {
        juce::MessageManager::getInstance()->runDispatchLoopUntil (10);

        if (isInstallWanted() || hasUserWaitedForUpdates())
            worker.signalThreadShouldExit();
    }

    return worker.isDone;
}
