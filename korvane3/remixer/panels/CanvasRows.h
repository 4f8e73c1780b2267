// The rows with the canvas of a video item: its presets, size, pixel aspect and frame rate. What is changed goes into the item at once.
#pragma once

#include <korvane3/remixer/panels/WidthAndHeightRow.h>
#include <kit/presets/PresetChooser.h>

class Composition;
class KvBatchItemDS;
class KvVideoItemSettings;

class CanvasRows
{
public:
    static constexpr auto sourceResolution = "Source Resolution";    // in place of a preset: the canvas follows the item's source

    // Wizards take no tiny canvas and no rate of 15.
    CanvasRows (SettingsTable&, bool isInWizard);

    void setItem (KvBatchItemDS*);                       // null: nothing is edited
    void update();
    void setShown (bool moves);                          // a still has only a size
    void setEnabled (bool canResize, bool canChangeRest);
    bool useSourceResolution();                          // false: the item's format refuses it
    void leaveSourceResolution();                        // the canvas stays as it is

    enum Change { name, size, preset, aspect, rate };
    std::function<void (Change)> onChange;               // by the user

private:
    void sizeEdited (int width, int height, bool isWidthTyped);
    bool presetChosen (const PresetsData&);
    void changedByHand (Change);
    void fitFields();
    void bringFieldsBack();
    bool mayHaveCanvas (int width, int height, const char* refusalOfSize);
    void setSize (int width, int height);

    SettingsTable& table;
    const bool isInWizard;
    KvBatchItemDS* item = nullptr;
    KvVideoItemSettings* video = nullptr;

    struct Fields { int order = 0; juce::String preset, settingsWithout; };
    Fields dropped;                                      // by a canvas that can't have them, until another one can
    double rateAtSource = 0;                             // until it was left; 0: the user has set the rate since

    PresetChooser presets { "Video Canvas" };
    juce::ComboBox pixelAspect { "Aspect" }, frameRate { "FPS" };
    SettingsTable::Row& presetRow = table.addRow ("Presets", { presets });
    CanvasSizeRow canvasSize { table, 4096, isInWizard ? 50 : 20 };
    SettingsTable::Row& pixelAspectRow = table.addRow ("Pixel Aspect Ratio", { pixelAspect });
    SettingsTable::Row& frameRateRow = table.addRow ("Frame Rate", { { frameRate, SettingsTable::shortControl } });
};
