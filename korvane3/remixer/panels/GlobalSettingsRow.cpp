/*
 * Keeps a preset chooser in step with the item: it saves the item's values as a document, loads a
 * chosen document into the item and tells the other panels. Derived classes supply the saving,
 * loading and telling. A preset counts as shown when loading it would change nothing.
 */
#include <korvane3/remixer/panels/GlobalSettingsRow.h>
#include <widgetry/dialogs/MessageDialog.h>

GlobalSettingsRow::GlobalSettingsRow (const juce::String& presetType) : presets (presetType)
{
    table.addRow ("Load Settings", { presets });

    presets.getValue = [this] { return save (*item); };
    presets.isShown = [this] (const juce::String& document) { return item != nullptr && hasValuesOf (document); };
    presets.getProposedName = [] { return juce::String(); };
    presets.menuWord = "Settings";
    presets.onNameChange = edits ([this]
    {
        if (presets.getPreset() != PresetChooser::custom)    // the item keeps the name until one of its settings changes
            rememberPreset (presets.getPreset());
    });
    presets.onChoose = [this] (const PresetsData& preset)
    {
        const bool isCustom = ! preset.isStored() && preset.presetName == PresetChooser::custom;

        // The custom entry stands for the item's own values, so there is nothing to load.
        if (item == nullptr || isCustom)
            return item != nullptr;

        if (load (*item, preset.presetValue))
        {
            tellOfLoaded();
            // The item is tested again, since telling the others may have changed it.
            return item != nullptr;
        }

        Utilities::showErrorMessageDialog (TzDialogNotification, "The preset \"" + preset.presetName + "\" can't be used.");
        return false;
    };
    presets.setEnabled (false);
}

// Of another item's preset, this one takes only what it can have.
bool GlobalSettingsRow::hasValuesOf (const juce::String& document) const
{
    // The document is tried on a copy, so asking leaves the item alone.
    const auto copy = item->createCopy();

    if (! load (*copy, document))
        return false;

    keepWhatIsNoValue (*copy, *item);
    return save (*copy) == save (*item);
}
