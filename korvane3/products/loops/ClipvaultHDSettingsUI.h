// The settings card of a film loop in high definition: one tab says at which speed it plays, the other has a video item's panels.
#pragma once

#include <korvane3/products/kit/VideoSettingsPage.h>
#include <korvane3/remixer/tabs/KvSettingsTabComponent.h>

class ClipvaultHDSpeedPreview : public juce::Component
{
public:
    ClipvaultHDSpeedPreview();

    void show (const KvBatchItemDS*);              // null: none

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    juce::Rectangle<int> getPictureArea() const;

    juce::Image thumbnail;
    juce::Label speed { "Chosen Speed" };
};

class ClipvaultHDSettingsTabModel : public KvSettingsTabModel
{
public:
    enum Tab { speedTab, settingsTab };

    explicit ClipvaultHDSettingsTabModel (std::vector<KvSettingsComponent*> panelsOfPage);

    juce::String GetTabName (int tab) const override            { return tab == speedTab ? "Speed" : "Settings"; }
    int GetNumberOfComponentsForTab (int tab) const override    { return tab == speedTab ? 1 : (int) panels.size(); }
    juce::Component* GetComponentAtIndex (int tab, int index) override;
    int GetComponentHeightAtIndex (int tab, int index, int available) const override;
    int GetTabDepth() const override                            { return 25; }

    void populateAllTabsData() override                         { showMainTabs ({ { speedTab, settingsTab }, settingsTab }); }
    void SetCurrentBatchItemSettings (KvBatchItemDS*) override;
    void storeSettings() override;

    ClipvaultHDSpeedPreview speedPreview;

private:
    const std::vector<KvSettingsComponent*> panels;
};

// Hears the box "Speed" of the settings panel, and gives the clip the previews of that speed where it has them.
class ClipvaultHDSettingsTabController : public KvSettingsTabController
{
public:
    explicit ClipvaultHDSettingsTabController (ClipvaultHDSettingsTabModel& model) : KvSettingsTabController (model),
        speedPreview (model.speedPreview) {}

    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

private:
    ClipvaultHDSpeedPreview& speedPreview;
};

class KvClipvaultHDSettingsUI : public VideoSettingsPage
{
public:
    KvClipvaultHDSettingsUI()    { settings.addTarget (&controller); }

    ClipvaultHDSettingsTabModel tabs { { &presets, &settings, &effects, &output } };
    ClipvaultHDSettingsTabController controller { tabs };
    KvSettingsTabComponent frame { controller };
};
