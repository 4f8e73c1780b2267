// Canvas, output and sound of a video item as one preset.
#pragma once

#include <korvane3/remixer/panels/GlobalSettingsRow.h>

class KvVideoItemSettings;
class KvVideoOutputSettings;
struct LayeredImageValues;

class KvGlobalVideoSettingsComp : public GlobalSettingsRow
{
public:
    KvGlobalVideoSettingsComp() : GlobalSettingsRow ("Video Settings") {}

    void setItemBatchData (KvBatchItemDS*) override;
    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

private:
    juce::String SaveSettingsInXMLFormat() const override;
    void SaveGraphicSettingsInXmlFormat (juce::XmlElement&) const;
    void SaveVideoSettingsInXmlFormat (juce::XmlElement&) const;
    bool LoadSettingsFromXML (const juce::String&) override;
    void rememberPreset (const juce::String& name) override;
    void LoadGraphicSettingsFromXml (const juce::XmlElement&);
    void LoadVideoSettingsFromXML (const juce::XmlElement&);
    void takeCanvasSize (const juce::XmlElement&);
    void takeCanvas (const juce::XmlElement&);
    void takeFormat (const juce::XmlElement&);
    void takeSound (const juce::XmlElement&);

    KvVideoItemSettings* video = nullptr;
    KvVideoOutputSettings* output = nullptr;
    LayeredImageValues* picture = nullptr;                        // the same settings, of a picture with a layered document
    bool isLoading = false;                                       // the panels that hear of it answer
};
