#include <korvane3/preferences/SavePreferences.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <widgetry/dialogs/MessageDialog.h>

void savePreferences()
{
    if (KvUserPreferences::getInstance()->WritePreferencesToFile())
        return;

    const auto file = KvUserPreferences::preferenceFile();
    const auto reason = file.isSymbolicLink() && ! file.exists()
                          ? file.getFullPathName() + " leads to " + file.getLinkedTarget().getFullPathName() + ", which can't be reached."
                          : juce::String ("The drive is full or read-only.");
    Utilities::showErrorMessageDialog (TzDialogNotification, "The preferences could not be saved in "
                                                                 + file.getParentDirectory().getFullPathName() + ". " + reason);
}
