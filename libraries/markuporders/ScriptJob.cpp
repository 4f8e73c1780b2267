#include <markuporders/ScriptJob.h>
#include <markuporders/XMLLogger.h>
#include <platform/Error.h>

bool ScriptJob::runInWindow()
{
    window.setThread (this);
    startTimer (100);
    const bool hasEnded = window.runThread();
    stopTimer();
    runner.IsCancelOperations (false);
    return hasEnded && isDone;
}

void ScriptJob::run()
{
    try
    {
        isDone = work();
    }
    catch (const desktop::Error& error)
    {
        XMLLogger::write (juce::String::fromUTF8 (error.what()));
    }
}

void ScriptJob::timerCallback()
{
    if (threadShouldExit())
        runner.IsCancelOperations (true);

    showProgress();
}
