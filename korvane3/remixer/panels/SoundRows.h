// The rows that say in which form sound is written, with the presets of such forms.
#pragma once

#include <korvane3/remixer/SettingsTable.h>
#include <kit/presets/PresetChooser.h>

class SoundRows
{
public:
    explicit SoundRows (SettingsTable&, bool isInWizard = false);

    struct Form
    {
        int sampleRate = 48000, bitsPerSample = 16, channels = 2;
        juce::String preset;
    };

    void show (const Form&);
    const Form& getForm() const                 { return form; }
    std::function<void (bool isPreset)> onChange;      // by the user

    void setShown (bool);
    void setEnabled (bool);

private:
    bool presetChosen (const PresetsData&);
    void valueChosen();

    SettingsTable& table;
    Form form;
    PresetChooser presets { "Audio" };
    juce::ComboBox sampleRate { "Sample Rate" }, bitDepth { "Bit Depth" }, channels { "Channels" };
    std::vector<SettingsTable::Row*> rows;
};
