// Canvas, work area, speed and sound of a video item. Everything that is changed goes into the item at once.
#pragma once

#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/remixer/TablePanel.h>
#include <korvane3/remixer/panels/CanvasRows.h>
#include <korvane3/remixer/panels/SoundRows.h>
#include <korvane3/remixer/panels/TimeInput.h>

// Controls and rows are built in the order of declaration: controls come first because addRow
// takes them, and canvas and sound receive the table at the point where their rows belong.
class KvVideoRemixerSettings : public TablePanel
{
public:
    KvVideoRemixerSettings();

    void setItemBatchData (KvBatchItemDS*) override;
    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

    void updateUIFromSettings();

private:
    void bindControls();
    void showRows();
    void showTimes();
    void enableControls();

    // What the user changed
    void canvasChanged (CanvasRows::Change);
    void startEdited();
    void durationEdited();
    void crossDissolveEdited();
    void speedChosen();
    void soundChosen (bool isPreset);

    // Fits the item's dissolve to half the part and to the canvas rate, starting from the
    // remembered wish. It has to run after a change to inPoint, outPoint or the length of the
    // clip.
    void limitCrossDissolve();
    void takeCrossDissolve();    // from its fields
    void keepDissolvedFrames();  // at another rate
    // Takes an entry number of the speed box from 1 to 5; others are moved to the nearest end, so
    // callers have to sort out 0, no choice, beforehand.
    float getSpeed (int id) const;

    KvVideoItemSettings* video = nullptr;
    // Belongs to the current item and is handed to SetSpeedValues whenever an item is set.
    SpeedValues speeds;
    bool masksAreEdited = false;

    TimeFields start { "Start" }, duration { "Duration" }, crossDissolve { "Cross Dissolve" };
    juce::ComboBox speed { "Speed" };
    juce::ToggleButton frameBlending;

    SettingsTable::Heading& videoHeading = table.addHeading ("Video");
    CanvasRows canvas { table, false };
    SettingsTable::Row& startRow = table.addRow ("Start", { { start, TimeFields::width } });
    SettingsTable::Row& durationRow = table.addRow ("Duration", { { duration, TimeFields::width } });
    SettingsTable::Row& crossDissolveRow = table.addRow ("Cross Dissolve", { { crossDissolve, TimeFields::width } });
    SettingsTable::Row& speedRow = table.addRow ("Speed", { { speed, SettingsTable::shortControl } });
    SettingsTable::Row& frameBlendingRow = table.addRow ("Frame Blending", { { frameBlending, SettingsTable::shortControl } });

    SettingsTable::Heading& soundHeading = table.addHeading ("Audio");
    SoundRows sound { table };
};
