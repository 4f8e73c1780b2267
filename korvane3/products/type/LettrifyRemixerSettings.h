// Canvas, font and spacing of a text. The values are those of the selected letters or, without any, of the place where one would type.
#pragma once

#include <korvane3/products/type/LettrifySettings.h>
#include <korvane3/remixer/TablePanel.h>
#include <widgetry/values/KvDraggableLabel.h>

class LettrifyRemixerSettings : public TablePanel, juce::ChangeListener, juce::AsyncUpdater
{
public:
    LettrifyRemixerSettings();

    void setItemBatchData (KvBatchItemDS*) override;
    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

private:
    struct Value
    {
        const char* caption;
        std::unique_ptr<KvDraggableLabel> label;
        std::function<double (const LettrifySettings&)> get;
        std::function<void (LettrifySettings&, double)> set;
    };

    void addValue (const char* caption, double lowest, double highest, double step, std::function<double (const LettrifySettings&)> get,
                   std::function<void (LettrifySettings&, double)> set);
    void resizeCanvas (double across, double down);                     // by these factors
    void changeListenerCallback (juce::ChangeBroadcaster*) override;    // a number was typed, stepped or dragged
    void handleAsyncUpdate() override;
    void show();
    void fontChosen();
    void edited();

    LettrifySettings* text = nullptr;
    bool isDragging = false;                                        // one gesture is undone at once
    std::vector<Value> values;
    juce::ToggleButton keepProportions;
    juce::ComboBox typeface { "Font" }, alignment { "Alignment" };
};
