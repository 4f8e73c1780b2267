#include <kit/presets/SavePresetDialog.h>
#include <kit/database/PresetsDB.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::KeyPress;

SavePresetDialog::SavePresetDialog (const juce::String& type, const juce::String& initialName) : TzDialog (SavePreset), presetType (type)
{
    body.setMessage ("Name:");
    body.addTextBox (initialName)
        .setInputRestrictions (25, "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789 _'.+-!@#$%^&()");
    body.addButton ("OK", 1, KeyPress (KeyPress::returnKey)).onClick = [this] { save(); };
    body.addButton ("Cancel", 0, KeyPress (KeyPress::escapeKey));
}

void SavePresetDialog::save()
{
    const auto name = getPresetName();
    const auto presets = PresetsDB::getPresetRecord (presetType);

    // "Custom" is what panels show when no preset applies.
    const bool isTaken = name.equalsIgnoreCase ("Custom")
                      || std::any_of (presets.begin(), presets.end(), [&] (auto& p) { return p.presetName == name; });

    if (name.isEmpty())
        Utilities::showErrorMessageDialog (TzDialogNotification, "Please enter the preset name.");
    else if (isTaken)
        Utilities::showErrorMessageDialog (TzDialogNotification, "A preset with the same name already exists.");
    else
        exitModalState (1);
}
