// Canvas and resolution of a layered picture that is flattened. Everything that is changed goes into the item at once.
#pragma once

#include <korvane3/remixer/KvSettingsNotifier.h>
#include <korvane3/remixer/SettingsPanels.h>
#include <korvane3/remixer/panels/CanvasSizeRow.h>

class KvQuilloraSettings;

class KvQuilloraRemixerSettings : public KvSettingsComponent, public KvSettingsTarget, public KvSettingsNotifier
{
public:
    KvQuilloraRemixerSettings();

    void setItemSettings (KvItemSettings*) override {}            // they come with their item
    void setItemBatchData (KvBatchItemDS*) override;
    void updateSettingsFromUI() override                          { table.endEdit(); }
    int getSettingsComponentHeight() override                     { return table.getNeededHeight(); }
    void RenderingProcessStarted() override                       { setItemBatchData (nullptr); }

    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

    void resized() override                                       { table.setBounds (getLocalBounds()); }

private:
    void update();
    void canvasEdited (int width, int height);
    void resolutionChosen();
    void markEdited();

    KvBatchItemDS* item = nullptr;
    KvQuilloraSettings* settings = nullptr;                       // the item's; null: nothing is edited
    bool masksAreEdited = false;

    SettingsTable table;
    CanvasSizeRow canvasSize { table, 6000 };
    juce::ComboBox resolution { "DPI" };
};
