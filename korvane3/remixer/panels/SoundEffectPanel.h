// Which of the sound effects that belong to a clip is heard with it.
#pragma once

#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/remixer/TablePanel.h>

class KvNoisewellComponent : public TablePanel
{
public:
    KvNoisewellComponent();

    void setItemBatchData (KvBatchItemDS*) override;
    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

private:
    enum Choice { full, lite, none, numChoices };

    void choose (Choice);
    void updateUIFromSettings();

    KvVideoItemSettings* video = nullptr;
    bool canChoose = false;

    juce::ToggleButton buttons[numChoices];
    SettingsTable::Row* rows[numChoices] {};
};
