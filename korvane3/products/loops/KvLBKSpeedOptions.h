// At which of its speeds a compositing element is rendered.
#pragma once

#include <korvane3/products/kit/VideoSettingsPage.h>

// Declares the panel of speed buttons and the settings page that owns it and hands it out as its
// Tickfalls component. The two classes are only announced here, because Layerbench.h itself
// includes this header.
class KvLBKProductData;
class KvLBKSettings;

class KvLBKSpeedOptions : public TablePanel
{
public:
    KvLBKSpeedOptions();

    void setItemBatchData (KvBatchItemDS*) override;
    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

private:
    void choose (int option);
    void UpdateSpeedOfMovie();

    KvLBKSettings* settings = nullptr;
    const KvLBKProductData* clip = nullptr;
    juce::ToggleButton choices[3];
    // Set by the constructor, and indexed like choices by the value of PreviewOptions.
    SettingsTable::Row* rows[3];
};

class KvLBKSettingsUI : public VideoSettingsPage
{
public:
    KvLBKSettingsUI();
    KvSettingsComponent* getTickfallsComponent() override      { return &speed; }

private:
    KvLBKSpeedOptions speed;
};
