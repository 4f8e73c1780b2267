// How the sound of an item without a picture is converted.
#pragma once

#include <korvane3/data/records/KvAudioItemSettings.h>
#include <korvane3/remixer/TablePanel.h>

class KvAudioRemixerSettings : public TablePanel
{
public:
    explicit KvAudioRemixerSettings (ProductTypes);

    void setItemBatchData (KvBatchItemDS*) override;
    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

private:
    void show();
    void AddRateValues();                                          // that the chosen engine has
    void valueChosen();

    KvAudioItemSettings* audio = nullptr;
    int rateBefore = 0;                                            // which QuickTime doesn't have; 0: none
    juce::ComboBox engine { "render" }, sampleRate { "rate" }, channels { "channel" }, bitDepth { "frame" };
};
