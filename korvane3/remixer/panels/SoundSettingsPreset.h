// Conversion and format of a sound as one preset. The lines share their presets.
#pragma once

#include <korvane3/data/records/KvAudioItemSettings.h>
#include <korvane3/remixer/panels/GlobalSettingsRow.h>

class KvGlobalAudioSettingsComp : public GlobalSettingsRow
{
public:
    KvGlobalAudioSettingsComp() : GlobalSettingsRow ("Audio Settings") {}

    void connect (std::initializer_list<TablePanel*>);                   // they show what it loads, and tell it what the user changes

    juce::String SaveSettingsInXMLFormat() const override;
    bool LoadSettingsFromXML (const juce::String&) override;

    void setItemBatchData (KvBatchItemDS*) override;
    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

protected:
    // What only some lines have in their output settings.
    virtual void saveOwnOutput (juce::XmlElement&) const {}
    virtual void loadOwnOutput (const juce::XmlElement&) {}

    KvAudioOutputSettings* output = nullptr;

private:
    void rememberPreset (const juce::String& name) override    { audio->SetGlobalAudioSettingsPreset (name); }

    KvAudioItemSettings* audio = nullptr;
};
