// The row of an output panel with the format of the file, and a button for the options of that format.
#pragma once

#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/records/KvVideoOutputSettings.h>
#include <korvane3/remixer/SettingsTable.h>
#include <widgetry/buttons/KvImageToggleButton.h>

class FormatRow
{
public:
    explicit FormatRow (SettingsTable&);

    void setItem (const KvVideoItemSettings*, KvVideoOutputSettings*);    // null: nothing is edited
    void update();                                       // shows the item's format
    void setEnabled (bool);
    std::function<void()> onChange;                      // by the user

    void setFormat (outputFormat);                       // of the item
    bool offers (int format) const                       { return box.indexOfItemId (format) >= 0; }
    void rename (outputFormat format, const char* name)  { box.changeItemText (format, name); }
    juce::String getText() const                         { return box.getText(); }
    bool canEmbedSound() const;

private:
    void fill();
    void chooseOptions();
    void changed();

    const KvVideoItemSettings* video = nullptr;
    KvVideoOutputSettings* output = nullptr;
    juce::ComboBox box { "saveAsCombo" };
    KvImageToggleButton options { "MovieSettings" };
};
