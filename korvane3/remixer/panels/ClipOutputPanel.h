// How a video item is rendered: into which format, with which fields, alpha channel and sound, and where to. Everything that is changed
// goes into the item at once.
#pragma once

#include <korvane3/remixer/TablePanel.h>
#include <korvane3/remixer/panels/FormatRow.h>
#include <korvane3/remixer/panels/OutputPlace.h>
#include <kit/presets/PresetChooser.h>

// The rows are references to what table.addRow and table.addHeading return, so constructing the
// panel fills the table in the order of these declarations. A control has to be declared above the
// row that takes it, and moving a row's declaration changes when that row is added.
class KvVideoRemixerOutput : public TablePanel
{
public:
    KvVideoRemixerOutput();

    void setItemBatchData (KvBatchItemDS*) override;
    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

    void updateUIFromOutputSettings();

private:
    void bindControls();
    void showRows();
    void enableControls();

    // What the user changed
    void alphaOptionChosen();
    void renderSwitched (bool& isRendered);
    bool presetChosen (const PresetsData&);

    void settingsChanged();                                       // by hand, so that no preset applies

    // Both pointers start as null, so code that can run before an item is set has to test them
    // first.
    KvVideoItemSettings* video = nullptr;
    KvVideoOutputSettings* output = nullptr;

    PresetChooser presets { "Video Output" };
    juce::ToggleButton animation, alphaSeparately, doubleAlpha;
    juce::ComboBox alphaOptions { "Alpha Render Type" }, fields { "fieldOptionsCombo" }, alphaType { "AplhaTypeCombo" };
    juce::ComboBox track { "trackOptionsCombo" }, soundFormat { "audioFormatCombo" };

    SettingsTable::Row& presetRow = table.addRow ("Presets", { presets });
    SettingsTable::Heading& videoHeading = table.addHeading ("Video");
    SettingsTable::Row& animationRow = table.addRow ("Render Animation", { animation });
    SettingsTable::Row& alphaSeparatelyRow = table.addRow ("Render Alpha Separately", { alphaSeparately });
    SettingsTable::Row& alphaOptionsRow = table.addRow ("Alpha Options", { alphaOptions });
    SettingsTable::Row& doubleAlphaRow = table.addRow ("Render Double Alpha", { doubleAlpha });
    SettingsTable::Row& fieldsRow = table.addRow ("Field Order", { fields });
    // FormatRow adds a row labelled Format to the table when it is constructed, so its place here
    // puts that row between Field Order and Alpha Type. The row with the same label under Audio
    // belongs to soundFormat.
    FormatRow format { table };
    SettingsTable::Row& alphaTypeRow = table.addRow ("Alpha Type", { alphaType });
    SettingsTable::Heading& soundHeading = table.addHeading ("Audio");
    SettingsTable::Row& trackRow = table.addRow ("Track Options", { track });
    SettingsTable::Row& soundFormatRow = table.addRow ("Format", { soundFormat });
    OutputPlace place { table };
};
