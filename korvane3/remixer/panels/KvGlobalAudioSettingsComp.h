// Conversion and format of a sound as one preset: the row above all its settings. The lines share their presets. The item remembers
// the preset's name until something of it is changed.
#pragma once

#include <korvane3/data/records/KvAudioItemSettings.h>
#include <korvane3/remixer/TablePanel.h>
#include <kit/presets/PresetChooser.h>

class KvGlobalAudioSettingsComp : public TablePanel
{
public:
    KvGlobalAudioSettingsComp();

    void connect (std::initializer_list<TablePanel*>);                   // they show what it loads, and tell it what the user changes

    // Of the item that is edited. False: the text is no such document, and nothing changed.
    juce::String SaveSettingsInXMLFormat() const;
    bool LoadSettingsFromXML (const juce::String&);

    void setItemBatchData (KvBatchItemDS*) override;
    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

protected:
    // What only some lines have in their output settings.
    virtual void saveOwnOutput (juce::XmlElement&) const {}
    virtual void loadOwnOutput (const juce::XmlElement&) {}

    KvAudioOutputSettings* output = nullptr;

private:
    KvAudioItemSettings* audio = nullptr;
    PresetChooser presets { "Audio Settings" };
};
