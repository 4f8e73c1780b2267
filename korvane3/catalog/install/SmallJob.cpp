/*
 * Runs one piece of work on a thread under a progress window and, once the window's run has ended,
 * shows the text that the work answered, if any.
 */
#include <korvane3/catalog/install/SmallJob.h>
#include <widgetry/dialogs/MessageDialog.h>

void KvComnEventsThread::runModally (const juce::String& message, Work work, bool canBeCancelled)
{
    TzThreadWithProgressWindow window (ProgressWindow, canBeCancelled);
    KvComnEventsThread thread (window, std::move (work));
    window.setLeftMessage (message, 0);
    window.setThread (&thread);
    window.runThread();

    if (thread.result.isNotEmpty())
        Utilities::showErrorMessageDialog (TzDialogNotification, thread.result);
}
