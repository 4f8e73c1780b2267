/*
 * Keeps a Form of sample rate, bit depth and channels in step with three boxes and a preset
 * chooser. show() fills the controls silently; a choice by the user updates the form and calls
 * onChange, which the owner must have set by then. Presets are matched by the texts of the
 * entries, not by their numbers, so a changed text no longer fits presets stored with the old one.
 */
#include <korvane3/remixer/panels/SoundRows.h>

using juce::String;
using juce::dontSendNotification;

SoundRows::SoundRows (SettingsTable& t, bool isInWizard) : table (t)
{
    // The number of an entry is the value that it stands for.
    for (int rate : { 96000, 48000, 44100 })
        sampleRate.addItem (String (rate / 1000) + " KHz", rate);

    for (int bits : { 24, 16, 8 })
        bitDepth.addItem (String (bits) + " bits", bits);

    bitDepth.setTooltip ("Sound that is embedded in a movie has 16 bits at most");

    if (isInWizard)
    {
        channels.setName ("Channel");
        channels.addItem ("Mono", 1);
    }

    channels.addItem ("Stereo", 2);

    if (! isInWizard)
        channels.addItem ("Mono", 1);

    rows.push_back (&table.addRow ("Presets", { presets }));

    // The name of a box is its caption, so "Channel" has to be set above before the rows are made.
    for (auto* box : { &sampleRate, &bitDepth, &channels })
    {
        rows.push_back (&table.addRow (box->getName(), { { *box, isInWizard ? 66 : SettingsTable::shortControl } }));
        box->onChange = [this] { valueChosen(); };
    }

    presets.onChoose = [this] (const PresetsData& preset) { return presetChosen (preset); };
    presets.onNameChange = [this]
    {
        form.preset = presets.getPreset();
        onChange (true);
    };
    // Gives "48 KHz,16 bits,Stereo", for example, the form that presetChosen() takes apart. 44100
    // reads "44 KHz", as the division drops the rest.
    presets.getValue = [this] { return sampleRate.getText() + "," + bitDepth.getText() + "," + channels.getText(); };
    presets.isShown = [this] (const String& value)
    {
        // Spaces and case do not count: "48khz, 16 bits,stereo" is the same preset.
        const auto plain = [] (const String& text) { return text.removeCharacters (" ").toLowerCase(); };
        return plain (value) == plain (presets.getValue());
    };
    presets.getProposedName = [this] { return "Custom-" + sampleRate.getText() + " " + bitDepth.getText() + " ("
                                       + channels.getText() + ")"; };
}

void SoundRows::show (const Form& newForm)
{
    form = newForm;
    // A value without an entry leaves its box empty, while the form keeps it.
    sampleRate.setSelectedId (form.sampleRate, dontSendNotification);
    bitDepth.setSelectedId (form.bitsPerSample, dontSendNotification);
    channels.setSelectedId (form.channels, dontSendNotification);
    presets.setPreset (form.preset);
}

void SoundRows::setShown (bool shown)
{
    for (auto* row : rows)
        table.setShown (*row, shown);
}

void SoundRows::setEnabled (bool enabled)
{
    for (auto* control : std::initializer_list<juce::Component*> { &presets, &sampleRate, &bitDepth, &channels })
        control->setEnabled (enabled);
}

// A value that no entry stands for stays until another is chosen.
void SoundRows::valueChosen()
{
    const auto take = [] (int& value, const juce::ComboBox& box) { value = box.getSelectedId() != 0 ? box.getSelectedId() : value; };
    take (form.sampleRate, sampleRate);
    take (form.bitsPerSample, bitDepth);
    take (form.channels, channels);
    presets.setPreset (PresetChooser::custom);
    form.preset = PresetChooser::custom;
    onChange (false);
}

bool SoundRows::presetChosen (const PresetsData& preset)
{
    const auto values = juce::StringArray::fromTokens (preset.presetValue, ",", {});

    // Without three parts there is nothing to set, which is right only for the custom preset;
    // another one is refused.
    if (values.size() < 3)
        return preset.presetName == PresetChooser::custom;

    // "44 KHz,24 bits,Mono" selects the entries 44100, 24 and 1. A part that fits no entry leaves
    // its box as it was.
    for (auto [box, index] : { std::pair { &sampleRate, 0 }, { &bitDepth, 1 }, { &channels, 2 } })
        for (int i = 0; i < box->getNumItems(); ++i)
            if (box->getItemText (i).equalsIgnoreCase (values[index].trim()))
                box->setSelectedItemIndex (i, dontSendNotification);

    // This reads the boxes into the form, but also marks it as custom, until onNameChange takes
    // over the name from the chooser.
    valueChosen();
    juce::Logger::writeToLog (preset.presetName + " audio preset is selected in remixer settings");
    return true;
}
