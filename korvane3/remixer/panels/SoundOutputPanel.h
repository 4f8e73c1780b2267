// Where the sound of an item without a picture goes, and in which format.
#pragma once

#include <korvane3/remixer/TablePanel.h>
#include <korvane3/remixer/panels/OutputPlace.h>

class KvAudioRemixerOutput : public TablePanel
{
public:
    KvAudioRemixerOutput();

    void setItemBatchData (KvBatchItemDS*) override;
    void updateSettingsFromUI() override    { TablePanel::updateSettingsFromUI(); place.rememberLocation(); }
    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

private:
    void showFormat();

    KvAudioOutputSettings* audio = nullptr;
    OutputPlace place { table };
    juce::ComboBox format { "saveAsCombo" };
};
