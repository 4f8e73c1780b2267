// What a layered picture is rendered to: a copy of its document as it is, or a flattened file, and where to. Everything that is changed
// goes into the item at once.
#pragma once

#include <korvane3/remixer/KvSettingsNotifier.h>
#include <korvane3/remixer/SettingsPanels.h>
#include <korvane3/remixer/panels/FormatRow.h>
#include <korvane3/remixer/panels/OutputPlace.h>

class KvQuilloraSettings;

class KvQuilloraOutputSettings : public KvOutputComponent, public KvSettingsTarget, public KvSettingsNotifier
{
public:
    KvQuilloraOutputSettings();

    void setItemOutputSettings (KvOutputSettings*) override {}    // they come with their item
    void setItemBatchData (KvBatchItemDS*) override;
    void updateOutputSettingsFromUI() override                    { table.endEdit(); }
    int getOutputComponentHeight() override                       { return table.getNeededHeight() + 1; }
    void RenderingProcessStarted() override                       { setItemBatchData (nullptr); }

    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

    void resized() override                                       { table.setBounds (getLocalBounds()); }

private:
    void update();
    void changed();

    KvQuilloraSettings* settings = nullptr;                       // the item's; null: nothing is edited

    SettingsTable table;
    juce::ToggleButton copiesDocument, flattens, rendersMatte;
    SettingsTable::Row& documentRow = table.addRow ("Copy Layered Psd", { copiesDocument });
    SettingsTable::Row& pictureRow = table.addRow ("Render Flattened File", { flattens });
    FormatRow format { table };
    SettingsTable::Row& matteRow = table.addRow ("Render Double Alpha", { rendersMatte });
    OutputPlace place { table };
};
