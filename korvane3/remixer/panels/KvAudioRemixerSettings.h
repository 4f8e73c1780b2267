// How the sound of an item without a picture is converted.
#pragma once

#include <korvane3/data/KvAudioItemSettings.h>
#include <korvane3/remixer/KvSettingsNotifier.h>
#include <korvane3/remixer/SettingsPanels.h>
#include <korvane3/remixer/SettingsTable.h>

class KvAudioRemixerSettings : public KvSettingsComponent, public KvSettingsTarget, public KvSettingsNotifier
{
public:
    explicit KvAudioRemixerSettings (ProductTypes);

    void setItemSettings (KvItemSettings*) override;
    void updateSettingsFromUI() override {}                        // every choice is stored at once
    int getSettingsComponentHeight() override                      { return table.getNeededHeight(); }
    void RenderingProcessStarted() override                        { setItemSettings (nullptr); }

    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

    void resized() override                                        { table.setBounds (getLocalBounds()); }

protected:
    SettingsTable table;

private:
    void AddRateValues();                                          // that the chosen engine has
    void valueChosen();

    KvAudioItemSettings* audio = nullptr;                          // null: nothing is edited
    juce::ComboBox engine { "render" }, sampleRate { "rate" }, channels { "channel" }, bitDepth { "frame" };
};
