// Canvas, output and sound of a video item as one preset: the row above all its settings. The item remembers the preset's name until
// something of it is changed.
#pragma once

#include <korvane3/remixer/KvSettingsNotifier.h>
#include <korvane3/remixer/SettingsPanels.h>
#include <korvane3/remixer/SettingsTable.h>
#include <kit/presets/PresetChooser.h>

class KvVideoItemSettings;
class KvVideoOutputSettings;
struct LayeredImageValues;

class KvGlobalVideoSettingsComp : public KvSettingsComponent, public KvSettingsTarget, public KvSettingsNotifier
{
public:
    KvGlobalVideoSettingsComp();

    void setItemSettings (KvItemSettings*) override {}            // they come with their item
    void setItemBatchData (KvBatchItemDS*) override;
    void updateSettingsFromUI() override {}                       // what is chosen is in the item at once
    int getSettingsComponentHeight() override                     { return table.getNeededHeight() + 1; }
    void RenderingProcessStarted() override                       { setItemBatchData (nullptr); }

    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

    void resized() override                                       { table.setBounds (getLocalBounds()); }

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
    void takeOutput (const juce::XmlElement&);
    void takeSound (const juce::XmlElement&);

    KvBatchItemDS* item = nullptr;
    KvVideoItemSettings* video = nullptr;
    KvVideoOutputSettings* output = nullptr;                      // both of the item; null: nothing is edited
    LayeredImageValues* picture = nullptr;                        // the same settings, of a picture with a layered document
    bool isLoading = false;                                       // the panels that hear of it answer

    SettingsTable table;
    PresetChooser presets { "Video Settings" };
};
