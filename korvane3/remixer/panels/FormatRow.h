// The row of an output panel with the format of the file, and a button for the options of that format.
#pragma once

#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/records/KvVideoOutputSettings.h>
#include <korvane3/remixer/SettingsTable.h>
#include <kit/database/PresetsDB.h>
#include <widgetry/buttons/KvImageToggleButton.h>

class FormatRow
{
public:
    explicit FormatRow (SettingsTable&);

    void setItem (const KvVideoItemSettings*, KvVideoOutputSettings*);    // null: nothing is edited
    void update();                                       // shows the item's format
    void setEnabled (bool);
    bool hasMatte = false;                               // the panel writes one beside the picture
    std::function<void()> onChange;                      // by the user

    void setFormat (outputFormat);                       // of the item
    bool offers (int format) const                       { return box.indexOfItemId (format) >= 0; }
    void rename (outputFormat, const char* name);
    juce::String getText() const                         { return box.getText(); }

    // Presets of the type "Video Output": fields, kind of alpha, format, and the settings of its writer
    juce::String getPresetValue() const;
    bool takePreset (const PresetsData&);                // false, once the user knows: its format isn't offered
    bool showsPreset (const juce::String& value) const;  // whatever the item does with its sound

    // File, size, length and rate stand beside what the user chose.
    static void keepWhatRendersSet (OutputSettings& loaded, const OutputSettings& before);
    static void keepSound (OutputSettings& loaded, const OutputSettings& before);

    // The number of an entry is the value that it stands for.
    static void addFieldOrders (juce::ComboBox&);
    static void addTrackOptions (juce::ComboBox& track, juce::ComboBox& soundFormat);

private:
    void fill();
    void chooseOptions();
    void changed();

    const KvVideoItemSettings* video = nullptr;
    KvVideoOutputSettings* output = nullptr;
    juce::ComboBox box { "saveAsCombo" };
    KvImageToggleButton options { "MovieSettings" };
};
