// Where a text goes, and in which format: a picture, or a document whose layers the user chooses.
#pragma once

#include <korvane3/products/type/TextOutputSettings.h>
#include <korvane3/products/type/converter/FontConverter.h>
#include <korvane3/remixer/TablePanel.h>
#include <korvane3/remixer/panels/OutputPlace.h>
#include <widgetry/buttons/KvImageButton.h>
#include <widgetry/buttons/KvImageToggleButton.h>

// Shows and edits the output settings of one text in a table of rows. The rows come into being
// through the member initializers below, so the order in which the members are declared is the
// order in which the table receives them, and the controls have to stand above the rows that take
// them. What the user enters goes through updateSettingsFromUI, which also brings the words and
// the remembered folder up to date.
class LettrifyOutputSettings : public TablePanel
{
public:
    LettrifyOutputSettings();

    void setItemBatchData (KvBatchItemDS*) override;
    void updateSettingsFromUI() override
    {
        // The base class goes first, so the two steps below run after its own update.
        TablePanel::updateSettingsFromUI();
        followWords();    // the canvas tells of the last ones only later
        place.rememberLocation();
    }

    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

    int getSettingsComponentHeight() override
    {
        // Without the converter the table alone decides; a visible converter adds its usual height
        // and 8 pixels.
        return table.getNeededHeight() + (converter.isVisible() ? FontConverter::usualHeight + 8 : 0);
    }

    void resized() override;

private:
    void show();
    void chooseOptions();
    void chooseQuality();
    void categorize();
    void saveStandardXml();
    void followWords();
    void nameAfterText();
    void switchAutoName();
    juce::String getWords() const;

    struct Found
    {
        // -1 matches no number of a list, so nothing counts as found at first.
        int item = -1;                                 // its number in the list
        juce::String words, name;
    };

    // Null at first, and never deleted through this pointer.
    LettrifyItemOutputSettings* output = nullptr;
    Found found;                                       // who only looks at a text doesn't name its file
    juce::String nameOfUser;                           // that "Auto Name" has replaced
    juce::ComboBox format { "Format Combo" }, scaling { "Font Scaling Quality" }, quality { "Image Quality" }, layers { "Layer Options" };
    KvImageToggleButton options { "Format Chooser" }, samples { "Image Quality Samples" }, help { "PSD Help Button" };
    KvImageButton standardXml { "Save Std Xml" };
    juce::ToggleButton groups, subLayers, visibleOnly, autoName;
    SettingsTable::Row& formatRow = table.addRow ("Format", { format, { options, 16 } });
    SettingsTable::Row& layersRow = table.addRow ("Layer Options", { layers, { help, 16 } });
    SettingsTable::Row& groupsRow = table.addRow ("Categorize to Layer groups", { groups });
    SettingsTable::Row& subLayersRow = table.addRow ("Preserve Sub-Layers", { subLayers });
    SettingsTable::Row& visibleOnlyRow = table.addRow ("Export Visible Layers Only", { visibleOnly });
    SettingsTable::Row& scalingRow = table.addRow ("Font scaling quality", { scaling });
    SettingsTable::Row& qualityRow = table.addRow ("Image Quality", { quality, { samples, 16 } });
    // It is handed the same table while it is constructed, so whatever rows it adds there come
    // between "Image Quality" and "Auto Name".
    OutputPlace place { table, OutputPlace::Host::settingsCard, "Location", "Name" };
    SettingsTable::Row& autoNameRow = table.addRow ("Auto Name", { autoName });
    SettingsTable::Row& authorsRow = table.addRow ("Sample Text", { { standardXml, 100 } });
    FontConverter converter;                           // for authors too
};
