// Work that runs scripts on a thread of its own, behind a progress window that follows the runner.
#pragma once

#include <markuporders/XmlCommands.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

class ScriptJob : KvThread, juce::Timer
{
public:
    // Message thread: the window stands until the work has ended. True when all of it was done.
    bool runInWindow();

protected:
    ScriptJob (const juce::String& name, XmlCommands& commands, bool canBeCancelled = false)
        : KvThread (name), runner (commands), window (ProgressWindow, canBeCancelled)
    {
        runner.isPatient = canBeCancelled;
    }

    bool wasCancelled() const    { return isCancelled; }

    virtual bool work() = 0;    // on the thread; a desktop::Error is a failure
    virtual void showProgress()    { window.setProgress (runner.getMainProgress(), 0); }

    XmlCommands& runner;
    TzThreadWithProgressWindow window;

private:
    void run() final;
    void timerCallback() final;

    bool isDone = false, isCancelled = false;
};
