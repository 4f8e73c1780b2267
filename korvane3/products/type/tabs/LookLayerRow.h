// The panel of a layer in a list that edits a look: above its effects a row with its picture, its name and the switches that hide and
// fold it. Menu and keys are those of every such list.
#pragma once

#include <korvane3/remixer/layers/LayerPanel.h>

class LYLayerComponent : public KvLayerComponent
{
public:
    LYLayerComponent (Composition&, Layer&);

    std::function<juce::Image()> getThumbnail;             // of the layer with its effects; asked for at each refresh

    void Refresh() override;
    int calculateHeight() override;

    void paint (juce::Graphics&) override;
    void paintOverChildren (juce::Graphics&) override;
    void resized() override;
    void mouseMove (const juce::MouseEvent&) override;
    void mouseDoubleClick (const juce::MouseEvent&) override;

private:
    void fold();
    void rename();
    void alternateChosen();

    KvImageToggleButton layerToggleButton { "Layer Toggle" }, layerOnOffButton { "Layer OnOff" };
    SkinCaption layerNameLabel { {}, SkinColour::SettingsHeadingSelectedTextColour };
    juce::ComboBox alternatesCombo { "combo box" };        // in place of the name when the row has several layers
    juce::Image layerThumbImage;
};
