// Which parts of an animated element play, and how long the middle one lasts.
#pragma once

#include <korvane3/remixer/KvSettingsNotifier.h>
#include <korvane3/remixer/SettingsPanels.h>
#include <korvane3/remixer/SettingsTable.h>
#include <kit/widgets/KvLabel.h>

class KvAbkProductData;
class KvAbkSettings;

class KvAbkAnimateCompSettings : public KvSettingsComponent, public KvSettingsNotifier
{
public:
    KvAbkAnimateCompSettings();

    void setItemSettings (KvItemSettings*) override {}
    void setItemBatchData (KvBatchItemDS*) override;
    void updateSettingsFromUI() override             { table.endEdit(); }
    int  getSettingsComponentHeight() override       { return table.getNeededHeight(); }
    // Takes the same path as having no item to show, so parts is emptied before rendering goes on.
    void RenderingProcessStarted() override          { setItemBatchData (nullptr); }
    void resized() override                          { table.setBounds (getLocalBounds()); }

private:
    void updateUI();
    void partSwitched (int layer);
    void lengthTyped();
    void changed();

    // Neither pointer is owned. Both belong to the item last given to setItemBatchData().
    KvAbkSettings* settings = nullptr;
    const KvAbkProductData* item = nullptr;
    // Indexed by layer, with MotionParts values: { 1, 4 } means layer 0 shows the entry and layer
    // 1 the exit.
    std::vector<int> parts;                          // of the composition's layers

    SettingsTable table;
    juce::ToggleButton switches[3];
    KvLabel length { "Number Of Loops", "1" };
    juce::Label unit;
    // Owned by the table and set in the constructor, in the order of switches: entry, loop, exit.
    SettingsTable::Row* rows[3];
};
