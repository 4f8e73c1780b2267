// How a layer lies over those below it: the blend mode and the opacity.
#pragma once

#include <rasterdeck/Enumerations.h>
#include <widgetry/text/SkinCaption.h>
#include <widgetry/values/KvDraggableLabel.h>

class LayerBlendRow : public juce::Component, juce::ChangeListener
{
public:
    LayerBlendRow();

    void show (BlendMode, int opacity);             // tells nobody

    std::function<void (BlendMode)> onBlendMode;
    std::function<void (int)> onOpacity;            // percent, at the end of a drag

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void changeListenerCallback (juce::ChangeBroadcaster*) override    { onOpacity ((int) opacity.getValue()); }

    SkinCaption modeCaption { "Mode", SkinColour::EffectsSelectionTextColour },
        opacityCaption { "Opacity", SkinColour::EffectsSelectionTextColour };
    juce::ComboBox mode { "Mode Combo" };
    KvDraggableLabel opacity { "Opacity", 100 };
};
