// Which of the sound effects that belong to a clip is heard with it.
#pragma once

#include <korvane3/data/KvVideoItemSettings.h>
#include <korvane3/remixer/KvSettingsNotifier.h>
#include <korvane3/remixer/SettingsPanels.h>
#include <korvane3/remixer/SettingsTable.h>

class KvNoisewellComponent : public KvSettingsComponent, public KvSettingsTarget, public KvSettingsNotifier
{
public:
    KvNoisewellComponent();

    void setItemSettings (KvItemSettings*) override {}            // they come with their item
    void setItemBatchData (KvBatchItemDS*) override;
    void updateSettingsFromUI() override {}                       // every choice is stored at once
    int getSettingsComponentHeight() override                     { return table.getNeededHeight(); }
    void RenderingProcessStarted() override                       { setItemBatchData (nullptr); }

    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

    void resized() override                                       { table.setBounds (getLocalBounds()); }

private:
    enum Choice { full, lite, none, numChoices };

    void choose (Choice);
    void updateUIFromSettings();

    KvVideoItemSettings* video = nullptr;                         // null: nothing is edited
    bool masksAreEdited = false;

    SettingsTable table;
    juce::ToggleButton buttons[numChoices];
    SettingsTable::Row* rows[numChoices] {};
};
