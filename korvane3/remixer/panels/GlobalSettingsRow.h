// The row above all settings of an item: a choice among presets that set them together. The item remembers the preset's name until
// something of it is changed.
#pragma once

#include <korvane3/remixer/TablePanel.h>
#include <kit/presets/PresetChooser.h>

class GlobalSettingsRow : public TablePanel
{
protected:
    explicit GlobalSettingsRow (const juce::String& presetType);

    // The preset's document, of the item that is edited. False: it is no such document, and nothing changed.
    virtual juce::String SaveSettingsInXMLFormat() const = 0;
    virtual bool LoadSettingsFromXML (const juce::String&) = 0;
    virtual void rememberPreset (const juce::String& name) = 0;

    PresetChooser presets;
};
