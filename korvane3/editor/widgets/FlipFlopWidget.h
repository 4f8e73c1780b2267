// What the editors of both flip-flops have: nine swatches, and below them the lines that say in which order they come.
#pragma once

#include <korvane3/editor/widgets/EffectWidget.h>
#include <motionstage/effects/textures/FlipFlopEffect.h>
#include <widgetry/buttons/KvJuceComboBox.h>
#include <widgetry/text/SkinCaption.h>
#include <widgetry/values/KvDraggableSlider.h>

class FlipFlopWidget : public EffectWidget<FlipFlopEffect>, public juce::DragAndDropContainer, protected juce::ChangeListener
{
public:
    FlipFlopWidget (Attribute&, int heightOfSwatches);

    int getComponentHeight() const override;
    void loadDataFromEngine() override;

    void paint (juce::Graphics&) override;
    void paintOverChildren (juce::Graphics&) override;
    void resized() override;

protected:
    void addSwatch (juce::Component&);
    void addLine (const juce::String& caption, juce::Component& control);       // above those that are there
    virtual bool isEmpty (int swatch) const = 0;
    void changeListenerCallback (juce::ChangeBroadcaster*) override;

    // A choice that comes after the editor has gone is dropped.
    void addItem (juce::PopupMenu&, const juce::String& caption, bool isPossible, std::function<void()>);

private:
    void chooseType();
    int getGridHeight() const    { return 3 * (swatchHeight + gap) + gap; }

    static constexpr int gap = 5, lineHeight = 20;
    const int swatchHeight;
    std::vector<juce::Component*> swatches;
    std::vector<std::pair<std::unique_ptr<SkinCaption>, juce::Component*>> lines;

    juce::StringArray shownTypes;
    juce::ComboBox orderBox { "Flip Flop Order" };
    KvJuceComboBox typeBox { "Flip Flop Type" };
    KvDraggableSlider seedSlider { "Randomize", 1, juce::Slider::LinearHorizontal };
};
