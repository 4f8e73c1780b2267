// Which parts of an animated element play, and how long the middle one lasts.
#pragma once

#include <korvane3/remixer/TablePanel.h>
#include <kit/widgets/RememberingField.h>

class KvAbkProductData;
class KvAbkSettings;

class KvAbkAnimateCompSettings : public TablePanel
{
public:
    KvAbkAnimateCompSettings();

    void setItemBatchData (KvBatchItemDS*) override;

private:
    void updateUI();
    void partSwitched (int layer);
    void lengthTyped();
    void changed();

    KvAbkSettings* settings = nullptr;
    const KvAbkProductData* element = nullptr;
    std::vector<int> parts;                          // of the composition's layers

    juce::ToggleButton switches[3];
    KvLabel length { "Number Of Loops", "1" };
    juce::Label unit;
    SettingsTable::Row* rows[3];
};
