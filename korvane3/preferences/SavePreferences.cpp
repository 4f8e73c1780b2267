/*
 * Writes the preferences and stays silent when that succeeds. After a failure it works out the
 * likeliest reason from the state of the file and the preferences, and shows it in one dialog.
 */
#include <korvane3/preferences/SavePreferences.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <widgetry/dialogs/MessageDialog.h>

void savePreferences()
{
    if (KvUserPreferences::getInstance()->WritePreferencesToFile())
        return;

    const auto file = KvUserPreferences::preferenceFile();
    // The link itself is there but what it leads to is not, as with a drive that isn't connected.
    const bool isAway = file.isSymbolicLink() && ! file.exists();
    // The order matters, since the first reason that fits is the one shown. A link that leads
    // nowhere comes first, then preferences that couldn't be read again; a full or read-only drive
    // is what remains when neither applies.
    const auto reason = isAway ? ". " + file.getFullPathName() + " leads to " + file.getLinkedTarget().getFullPathName()
                                     + ", which can't be reached."
                      : ! KvUserPreferences::getInstance()->canBeReadAgain()
                               ? ": they have become too large to be read again. " + file.getFullPathName() + " stays as it was."
                               : " in " + file.getParentDirectory().getFullPathName() + ". The drive is full or read-only.";
    Utilities::showErrorMessageDialog (TzDialogNotification, "The preferences could not be saved" + reason);
}
