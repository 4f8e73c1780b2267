// The row above all settings of an item: a choice among presets that set them together. The item remembers the preset's name, which is
// shown as long as the item has the preset's values.
#pragma once

#include <korvane3/remixer/TablePanel.h>
#include <kit/presets/PresetChooser.h>

class GlobalSettingsRow : public TablePanel
{
protected:
    explicit GlobalSettingsRow (const juce::String& presetType);

    // The preset's document, of any item of the kind. False: it is no such document, and nothing changed.
    virtual juce::String save (const KvBatchItemDS&) const = 0;
    virtual bool load (KvBatchItemDS&, const juce::String&) const = 0;
    virtual void keepWhatIsNoValue (KvBatchItemDS&, const KvBatchItemDS& before) const {}    // of what a document brings

    virtual void tellOfLoaded() = 0;    // the other panels
    virtual void rememberPreset (const juce::String& name) = 0;

    PresetChooser presets;

private:
    bool hasValuesOf (const juce::String& document) const;
};
