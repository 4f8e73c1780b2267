// The panels of wizards that say how their item is written, and where to.
#pragma once

#include <korvane3/remixer/panels/FormatRow.h>
#include <korvane3/remixer/panels/OutputPlace.h>
#include <korvane3/remixer/wizard/WizardPanel.h>
#include <kit/presets/PresetChooser.h>

// The rows of field order and format.
class PictureFormatRows
{
public:
    PictureFormatRows (SettingsTable&, KvBatchItemDS&, std::function<void()>& onChange);

    void update();

    KvVideoOutputSettings& output;

private:
    juce::ComboBox fields { "Field" };
    SettingsTable::Row& fieldsRow;

public:
    FormatRow format;
};

// The rows that say whether the sound lies in the movie or in a file of its own, and in which.
class SoundTrackRows
{
public:
    SoundTrackRows (SettingsTable&, KvBatchItemDS&, std::function<void()>& onChange);

    void update();

private:
    SettingsTable& table;
    const KvVideoItemSettings& video;
    KvVideoOutputSettings& output;
    juce::ComboBox track { "Option" }, soundFormat { "OptionFormat" };
    SettingsTable::Row* const rows[2] { &table.addRow ("Track Options", { track }), &table.addRow ("Format", { soundFormat }) };
};

class WzrdVideoOutputFormatComponent : public WizardPanel
{
public:
    WzrdVideoOutputFormatComponent (KvBatchItemDS&, const juce::String& nameOfLine);

    void refresh() override;

private:
    bool presetChosen (const PresetsData&);

    PresetChooser presets { "Video Output" };
    SettingsTable::Row& presetRow = table.addRow ("Presets", { presets });
    PictureFormatRows rows;
};

class TickfallTrackOptionComponent : public WizardPanel
{
public:
    TickfallTrackOptionComponent (KvBatchItemDS&, const juce::String& nameOfLine);

    void refresh() override    { rows.update(); }

private:
    SoundTrackRows rows;
};

class OutPutSettingsSaveLocation : public WizardPanel
{
public:
    explicit OutPutSettingsSaveLocation (KvBatchItemDS& item) : WizardPanel ("Save Where?")    { place.show (&item); }

    int getGapAbove() const override    { return 16; }

private:
    OutputPlace place { table, OutputPlace::Host::wizard };
};

// All three in one frame, without presets.
class OutputSetting : public WizardPanel
{
public:
    explicit OutputSetting (KvBatchItemDS&);

    void refresh() override;

private:
    SettingsTable& below (const char* heading);

    PictureFormatRows picture;
    SoundTrackRows sound;
    OutputPlace place;
};
