// One small piece of work that follows an install or an export, while the user sees its progress.
#pragma once

#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

class KvComnEventsThread : public KvThread
{
public:
    // Called on the thread. Answers what to tell the user afterwards, which may be nothing.
    using Work = std::function<juce::String (KvComnEventsThread&)>;

    // Message thread: does the work under a window that shows the message, then tells what there is to tell. `canBeCancelled`: the work
    // looks whether its thread should exit.
    static void runModally (const juce::String& message, Work, bool canBeCancelled = false);

    void run() override                            { result = work (*this); }
    void setProgress (double fraction) override    { window.setProgress (fraction, 0); }

private:
    KvComnEventsThread (TzThreadWithProgressWindow& shownIn, Work toDo) : KvThread (" "), window (shownIn), work (std::move (toDo)) {}

    TzThreadWithProgressWindow& window;
    const Work work;
    juce::String result;
};
