// The panels that a product line shows in the settings card. The card places them; they belong to the line's facade.
#pragma once

#include <korvane3/frame/SettingsPanels.h>

class KvPlayer;
class KvSettingsTabController;

class KvPreviewComponent : public juce::Component
{
public:
    virtual void setActiveItem (KvBatchItemDS*) = 0;
    virtual KvPlayer* getPlayer() = 0;

    virtual void unloadComp() {}
    virtual void RenderingProcessStarted() {}
    virtual void RenderingProcessEnded() {}

    bool isPreviewsInstalled = false, isInstalledPreviewNotFound = false;
};

class KvSettingsUI
{
public:
    virtual ~KvSettingsUI() = default;

    virtual KvSettingsComponent* getSettingsComponent() = 0;
    virtual KvOutputComponent* getOutputComponent() = 0;
    virtual KvEffectsComponent* getEffectsComponent() = 0;
    virtual KvPreviewComponent* getPreviewComponent() = 0;

    // Null for lines without such a panel
    virtual KvSettingsComponent* getNoisewellComponent()                { return nullptr; }    // paired sound effects
    virtual KvSettingsComponent* getTickfallsComponent()                { return nullptr; }    // counts, timing or speed
    virtual KvSettingsComponent* getGloabalVideoSettingsComponent()     { return nullptr; }
    virtual KvSettingsComponent* getGloabalAudioSettingsComponent()     { return nullptr; }
    virtual KvSettingsTabController* getSettingsTabController()         { return nullptr; }
};

// Of the video lines: the card asks which kind it has.
class KvVideoSettingsUI : public KvSettingsUI {};
