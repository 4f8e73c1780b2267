// Canvas, output and sound of a video item as one preset: the row above all its settings. The item remembers the preset's name until
// something of it is changed.
#pragma once

#include <korvane3/remixer/TablePanel.h>
#include <kit/presets/PresetChooser.h>

class KvVideoItemSettings;
class KvVideoOutputSettings;
struct LayeredImageValues;

class KvGlobalVideoSettingsComp : public TablePanel
{
public:
    KvGlobalVideoSettingsComp();

    void setItemBatchData (KvBatchItemDS*) override;
    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

private:
    // The preset's document. False: it is no such document, and nothing changed.
    juce::String SaveSettingsInXMLFormat() const;
    void SaveGraphicSettingsInXmlFormat (juce::XmlElement&) const;
    void SaveVideoSettingsInXmlFormat (juce::XmlElement&) const;
    bool LoadSettingsFromXML (const juce::String&);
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

    PresetChooser presets { "Video Settings" };
};
