// At which of its speeds a compositing element is rendered.
#pragma once

#include <korvane3/products/kit/VideoSettingsPage.h>
#include <korvane3/remixer/SettingsTable.h>

class KvLBKSettings;

class KvLBKSpeedOptions : public KvSettingsComponent, public KvSettingsNotifier
{
public:
    KvLBKSpeedOptions();

    void setItemSettings (KvItemSettings*) override {}
    void setItemBatchData (KvBatchItemDS*) override;
    void updateSettingsFromUI() override {}
    int  getSettingsComponentHeight() override       { return table.getNeededHeight(); }
    void RenderingProcessStarted() override          { setItemBatchData (nullptr); }
    void resized() override                          { table.setBounds (getLocalBounds()); }

private:
    void choose (int option);

    KvBatchItemDS* item = nullptr;
    SettingsTable table;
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
