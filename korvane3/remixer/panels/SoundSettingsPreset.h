// Conversion and format of a sound as one preset. The lines share their presets.
#pragma once

#include <korvane3/data/records/KvAudioItemSettings.h>
#include <korvane3/remixer/panels/GlobalSettingsRow.h>

class KvGlobalAudioSettingsComp : public GlobalSettingsRow
{
public:
    KvGlobalAudioSettingsComp();

    void connect (std::initializer_list<TablePanel*>);                   // they show what it loads, and tell it what the user changes

    void setItemBatchData (KvBatchItemDS*) override;
    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

protected:
    // What only some lines have.
    virtual void saveOwnOutput (const KvBatchItemDS&, juce::XmlElement&) const {}
    virtual void loadOwnOutput (KvBatchItemDS&, const juce::XmlElement&) const {}

private:
    juce::String save (const KvBatchItemDS&) const override;
    bool load (KvBatchItemDS&, const juce::String&) const override;
    void tellOfLoaded() override                               { notifyTarget (SettingsMessage::soundSettingsChanged); }
    void rememberPreset (const juce::String& name) override    { audio->SetGlobalAudioSettingsPreset (name); }

    KvAudioItemSettings* audio = nullptr;
};
