// Where the sound of an item without a picture goes, and in which format.
#pragma once

#include <korvane3/data/KvOutputSettings.h>
#include <korvane3/remixer/KvSettingsNotifier.h>
#include <korvane3/remixer/SettingsPanels.h>
#include <korvane3/remixer/panels/OutputPlace.h>

// Shows where a sound item is written and in which format, as rows of one table. The item goes to
// place, its output settings to the format box, and both have to be set for the panel to be
// complete. The table is declared before place, which is constructed from it, so their order must
// stay.
class KvAudioRemixerOutput : public KvOutputComponent, public KvSettingsTarget, public KvSettingsNotifier
{
public:
    KvAudioRemixerOutput();

    void setItemOutputSettings (KvOutputSettings*) override;
    void setItemBatchData (KvBatchItemDS* item) override           { place.show (item); }
    void updateOutputSettingsFromUI() override                     { table.endEdit(); }
    int getOutputComponentHeight() override                        { return table.getNeededHeight() + 1; }
    void RenderingProcessStarted() override;

    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

    void resized() override                                        { table.setBounds (getLocalBounds()); }

protected:
    SettingsTable table;

private:
    void formatChosen();

    KvAudioOutputSettings* audio = nullptr;                        // null: nothing is edited
    OutputPlace place { table };
    juce::ComboBox format { "saveAsCombo" };
};
