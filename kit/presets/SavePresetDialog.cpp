/*
 * Lets only a name through that isn't empty and that the type doesn't have yet. OK leads to
 * save(), which ends the modal run with 1 itself; after a message the dialog stays open for
 * another try.
 */
#include <kit/presets/SavePresetDialog.h>
#include <kit/database/PresetsDB.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/text/NameFilter.h>

using juce::KeyPress;

SavePresetDialog::SavePresetDialog (const juce::String& type, const juce::String& initialName) : TzDialog (SavePreset), presetType (type)
{
    body.setMessage ("Name:");
    body.addTextBox (initialName).setInputFilter (NameFilter::forPreset(), true);
    body.addButton ("OK", 1, KeyPress (KeyPress::returnKey)).onClick = [this] { save(); };
    body.addButton ("Cancel", 0, KeyPress (KeyPress::escapeKey));
}

void SavePresetDialog::save()
{
    // Comes trimmed, so a name of blanks counts as empty.
    const auto name = getPresetName();

    if (name.isEmpty())
        Utilities::showErrorMessageDialog (TzDialogNotification, "Please enter the preset name.");
    else if (PresetsDB::isNameTaken (presetType, name))
        Utilities::showErrorMessageDialog (TzDialogNotification, "A preset with the same name already exists.");
    else
        exitModalState (1);
}
