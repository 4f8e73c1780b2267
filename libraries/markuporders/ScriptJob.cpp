#include <markuporders/ScriptJob.h>
#include <markuporders/XMLLogger.h>
#include <platform/Error.h>

bool ScriptJob::runInWindow()
{
    window.setThread (this);
    startTimer (100);
    isCancelled = ! window.runThread();
    stopTimer();
    runner.IsCancelOperations (false);
    return isDone && ! isCancelled;
}

void ScriptJob::run()
{
    try
    {
        isDone = work();
    }
    catch (const desktop::Error& error)
    {
        XMLLogger::writeFailure (juce::String::fromUTF8 (error.what()));
    }
}

void ScriptJob::timerCallback()
{
    if (threadShouldExit())
        runner.IsCancelOperations (true);

    showProgress();
}
