// Canvas and resolution of a layered picture that is flattened. Everything that is changed goes into the item at once.
#pragma once

#include <korvane3/remixer/TablePanel.h>
#include <korvane3/remixer/panels/WidthAndHeightRow.h>

class KvQuilloraSettings;

class KvQuilloraRemixerSettings : public TablePanel
{
public:
    KvQuilloraRemixerSettings();

    void setItemBatchData (KvBatchItemDS*) override;
    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

private:
    void update();
    void canvasEdited (int width, int height);
    void resolutionChosen();

    KvQuilloraSettings* settings = nullptr;
    bool masksAreEdited = false;

    CanvasSizeRow canvasSize { table, 6000 };
    juce::ComboBox resolution { "DPI" };
};
