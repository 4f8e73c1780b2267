#include <fetchwarden/SlowWork.h>
#include <kit/HelperProgram.h>

bool SlowWork::isInstallWanted()    { return HelperProgram::isLaterJob ("INSTALL"); }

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

        if (isInstallWanted() || (isUnasked && HelperProgram::isLaterJob ("DOWNLOAD")))
            worker.signalThreadShouldExit();
    }

    return worker.isDone;
}
