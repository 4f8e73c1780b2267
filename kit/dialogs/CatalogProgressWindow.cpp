/*
 * Puts an error of the working thread to the user as OK, Skip or Cancel and hands the answer back
 * to the caller; Cancel also marks the work as cancelled.
 */
#include <kit/dialogs/CatalogProgressWindow.h>
#include <widgetry/dialogs/TzDialog.h>

int KvCatalogProgressWindow::threadReportedError (juce::Thread*, const juce::String& message)
{
    TzDialog dialog (TzDialogInstall);
    dialog.body.addButton ("OK", again, juce::KeyPress (juce::KeyPress::returnKey));
    dialog.body.addButton ("Skip", skip);
    dialog.body.addButton ("Cancel", finish, juce::KeyPress (juce::KeyPress::escapeKey));
    dialog.body.setMessage (message);
    const int answer = dialog.run();

    if (answer == finish)
        setCancelled (0);

    return answer;
}
