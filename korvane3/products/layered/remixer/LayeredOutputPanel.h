// What a layered picture is rendered to: a copy of its document as it is, or a flattened file, and where to. Everything that is changed
// goes into the item at once.
#pragma once

#include <korvane3/remixer/TablePanel.h>
#include <korvane3/remixer/panels/FormatRow.h>
#include <korvane3/remixer/panels/OutputPlace.h>

class KvQuilloraSettings;

class KvQuilloraOutputSettings : public TablePanel
{
public:
    KvQuilloraOutputSettings();

    void setItemBatchData (KvBatchItemDS*) override;
    void updateSettingsFromUI() override    { TablePanel::updateSettingsFromUI(); place.rememberLocation(); }
    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

private:
    void update();
    void changed();

    KvQuilloraSettings* settings = nullptr;

    // Side by side, each with its text.
    struct Choice : juce::Component
    {
        Choice();
        void resized() override;

        juce::ToggleButton copiesDocument { "Copy Layered Psd" }, flattens { "Render Flattened File" };
    } choice;

    juce::ToggleButton rendersMatte;
    SettingsTable::Row& choiceRow = table.addRow ({}, { choice });
    FormatRow format { table };
    SettingsTable::Row& matteRow = table.addRow ("Render Double Alpha", { rendersMatte });
    OutputPlace place { table };
};
