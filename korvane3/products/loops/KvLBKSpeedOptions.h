// At which of its speeds a compositing element is rendered.
#pragma once

#include <korvane3/products/kit/VideoSettingsPage.h>

class KvLBKProductData;
class KvLBKSettings;

class KvLBKSpeedOptions : public TablePanel
{
public:
    KvLBKSpeedOptions();

    void setItemBatchData (KvBatchItemDS*) override;

private:
    void choose (int option);

    KvLBKSettings* settings = nullptr;
    const KvLBKProductData* clip = nullptr;
    juce::ToggleButton choices[3];
    SettingsTable::Row* rows[3];
};

class KvLBKSettingsUI : public VideoSettingsPage
{
public:
    KvLBKSettingsUI()                                          { speed.addTargets ({ preview.getPlayer(), &settings }); }
    KvSettingsComponent* getTickfallsComponent() override      { return &speed; }

private:
    KvLBKSpeedOptions speed;
};
