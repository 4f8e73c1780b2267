// Runs a worker on its own thread while the user sees its progress and can cancel it. Long jobs of all kinds derive from it
// to ask what to do when the worker reports an error.
#pragma once

#include <widgetry/ProgramState.h>
#include <widgetry/dialogs/DialogTitles.h>
#include <widgetry/dialogs/KvThread.h>
#include <widgetry/dialogs/ProgressDialog.h>

class TzThreadWithProgressWindow : juce::Timer
{
public:
    explicit TzThreadWithProgressWindow (const juce::String& title = ProgressWindow, bool hasCancelButton = true);
    ~TzThreadWithProgressWindow() override;

    // Before runThread.
    void setThread (KvThread* worker)               { thread = worker; }       // not owned
    void setNumberOfProgressBars (int);                                        // 1 at first
    void setStatusBarText (const juce::String&);                               // a note below the bars

    // Message thread: shows the window until the worker has ended. True when it did all it had to.
    virtual bool runThread (juce::Thread::Priority = juce::Thread::Priority::normal);

    // From the worker, at any rate it likes.
    virtual void setProgress (double value, int bar);
    virtual void setLeftMessage (const juce::String&, int bar);
    virtual void setRightMessage (const juce::String&, int bar);
    virtual void SetMesaage (const juce::String&, bool show);                  // a line with "Please wait" below it
    void SetLeftImage (const juce::Image&);
    void SetShowImage (bool);                                                  // also beside several bars
    void showProgressInDots (bool);

    // What the worker says before it returns from run() because of an error.
    void setErrorMessage (const juce::String&);

    // 1 lets the run count as complete, anything else doesn't.
    void setCancelled (int newReturnValue)          { returnValue = newReturnValue; }

    // For a worker that stopped with its error 'wait': it left a step to the message thread. Done, the worker goes on with
    // the next one; otherwise the text is reported like an error of the worker.
    virtual void continueRenderingProcess (bool moveToNext, const juce::String& text);

    void restoreWindow();                                                      // from the task bar, to show the next step

protected:
    enum ErrorAnswer { finish, again, skip, wait };

    // Message thread, while the worker stands still.
    virtual int threadReportedError (juce::Thread*, const juce::String& message)    { return finish; }

    // Message thread, as soon as the user cancels. The worker may still be running.
    virtual void CancelledRendering() {}

    // Message thread, once the worker has stopped after a cancel. False: the user thought better of it, and it goes on.
    virtual bool isCancelMeant()    { return true; }

    // Message thread, while a worker that should end is still at work. True: it waits for a drive, and the window doesn't wait for it. Then
    // whoever called runThread keeps all that the worker uses until it has ended.
    virtual bool mayLeaveWorker()    { return false; }

    // The window that stands meanwhile, at its place on the screen. It looks at the report by itself.
    virtual std::unique_ptr<FakeWindow> createWindow (const ProgressReport&);

    void cancel();                                                             // the window stays until the worker has stopped

    KvThread* thread = nullptr;
    std::unique_ptr<FakeWindow> window;                                        // while it runs

private:
    void timerCallback() override;
    void startWorker();
    void stopWorker();
    void enableButtons (bool);
    void act (int errorAnswer);
    void end();

    const juce::String title;
    const bool hasCancelButton;
    bool isCancelled = false, hasEnded = false;
    std::atomic<int> returnValue { 1 };
    juce::Thread::Priority priority = juce::Thread::Priority::normal;
    SharedText errorMessage;
    ProgressReport report;
};
