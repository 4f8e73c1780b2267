// Edits the nine colours of a colour flip-flop, and how they are put on the letters.
#pragma once

#include <korvane3/editor/widgets/FlipFlopWidget.h>
#include <kit/colours/RGBColorPickerButton.h>
#include <motionstage/effects/textures/ColourFlipFlopEffect.h>

class KvColorFlipFlopAttributeComponent : public FlipFlopWidget
{
public:
    explicit KvColorFlipFlopAttributeComponent (Attribute&);

    void loadDataFromEngine() override;
    void paintOverChildren (juce::Graphics&) override;

private:
    int getSwatchHeight() const override    { return 34; }
    void changeListenerCallback (juce::ChangeBroadcaster*) override;
    void showMenu (int swatch);

    ColourFlipFlopEffect& colours = static_cast<ColourFlipFlopEffect&> (effect);
    juce::OwnedArray<RGBColorPickerButton> buttons;
    juce::ComboBox kindBox { "Flip Flop Effect" };
    std::optional<juce::Colour> copied;
};
