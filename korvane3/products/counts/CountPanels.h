// The panels of the settings card that only number sequences have.
#pragma once

#include <korvane3/products/counts/KvTickfallSettings.h>
#include <korvane3/remixer/TablePanel.h>

// The rows of the first and the last number, here and in the wizard.
class CountRows
{
public:
    explicit CountRows (SettingsTable&);
    static juce::String nameOf (int number);

    void show (KvTickfallSettings*);    // null: none is edited
    void setEnabled (bool);

    std::function<void()> onChange;

private:
    KvTickfallSettings* settings = nullptr;
    juce::ComboBox start { "Start Count" }, end { "End Count" };
};

class KvTickfallCountComponent : public TablePanel
{
public:
    KvTickfallCountComponent();

    void setItemBatchData (KvBatchItemDS*) override;
    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

private:
    void countChanged();
    void setBoxesEnabled (bool);

    KvTickfallSettings* settings = nullptr;
    CountRows numbers { table };
    juce::ComboBox inMove { "In Move" }, outMove { "Out Move" };
};

// Which sounds are heard: those of a count and its moves, or that of a move alone.
class KvTickfallNWXComponent : public TablePanel
{
public:
    KvTickfallNWXComponent();

    void setItemBatchData (KvBatchItemDS*) override;
    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool&) override    { updateUIFromSettings(); }

private:
    void updateUIFromSettings();

    KvTickfallSettings* settings = nullptr;
    juce::ToggleButton toggles[KvTickfallSettings::numLayers];    // both by layer
    SettingsTable::Row* rows[KvTickfallSettings::numLayers] {};
};
