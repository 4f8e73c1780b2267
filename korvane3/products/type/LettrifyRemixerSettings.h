// Canvas, font and spacing of a text. The values are those of the selected letters or, without any, of the place where one would type.
#pragma once

#include <korvane3/products/type/LettrifySettings.h>
#include <korvane3/remixer/KvSettingsNotifier.h>
#include <korvane3/remixer/SettingsPanels.h>
#include <korvane3/remixer/SettingsTable.h>
#include <widgetry/values/KvDraggableLabel.h>

class LettrifyRemixerSettings : public KvSettingsComponent, public KvSettingsTarget, public KvSettingsNotifier
{
public:
    LettrifyRemixerSettings();

    void setItemSettings (KvItemSettings*) override {}              // they come with their item
    void setItemBatchData (KvBatchItemDS*) override;
    void updateSettingsFromUI() override                            { table.endEdit(); }
    int getSettingsComponentHeight() override                       { return table.getNeededHeight(); }
    void RenderingProcessStarted() override                         { setItemBatchData (nullptr); }

    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

    void resized() override                                         { table.setBounds (getLocalBounds()); }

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
    void show();
    void fontChosen();
    void edited();

    KvBatchItemDS* item = nullptr;
    LettrifySettings* text = nullptr;
    std::vector<Value> values;
    juce::ComboBox typeface { "Font" }, alignment { "Alignment" };
    SettingsTable table;                                            // goes first: it holds the others
};
