#include <korvane3/preferences/SavePreferences.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <widgetry/dialogs/MessageDialog.h>

void savePreferences()
{
    if (! KvUserPreferences::getInstance()->WritePreferencesToFile())
        Utilities::showErrorMessageDialog (TzDialogNotification, "The preferences could not be saved in "
            + KvUserPreferences::preferenceFile().getParentDirectory().getFullPathName() + ". The drive is full or read-only.");
}
