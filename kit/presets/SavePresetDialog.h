// Asks for the name of a new preset. It takes none that the type has already; whoever asks stores the preset.
#pragma once

#include <widgetry/dialogs/TzDialog.h>

class SavePresetDialog : public TzDialog
{
public:
    SavePresetDialog (const juce::String& presetType, const juce::String& initialName);

    // run() returns 1 when there is one.
    juce::String getPresetName() const    { return body.getTextBoxText().trim(); }

private:
    void save();

    const juce::String presetType;
};
