// The canvas of a text. With linked sides the text grows and shrinks with it. "Spanwick" leads to the page that offers more.
#pragma once

#include <korvane3/products/type/TextSettings.h>
#include <korvane3/remixer/TablePanel.h>
#include <korvane3/remixer/panels/CanvasSizeFields.h>
#include <kit/presets/PresetChooser.h>
#include <widgetry/buttons/ArrowButton.h>

class LettrifyRemixerSettings : public TablePanel
{
public:
    LettrifyRemixerSettings();

    void setItemBatchData (KvBatchItemDS*) override;
    void updateSettingsFromUI() override    { canvas.endEdit(); }
    int getSettingsComponentHeight() override;
    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;    // from the page on which the canvas is scaled
    void resized() override;

private:
    void canvasSizeChanged (bool scalesText);
    bool presetChosen (const PresetsData&);
    void fontChosen();

    LettrifySettings* text = nullptr;
    PresetChooser presets { CanvasComponent::presetType };
    CanvasComponent canvas { CanvasComponent::Proportions::linked };
    SettingsTable lastRows;
    juce::ComboBox typeface { "Font" };
    SettingsTable::Row* typefaceRow = nullptr;
    ArrowButton powerScaling { {} };
    juce::Label powerScalingTitle { {}, "Spanwick" };    // left of the button's arrow
};
