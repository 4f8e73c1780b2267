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
    explicit FlipFlopWidget (Attribute&);

    int getComponentHeight() const override;
    void loadDataFromEngine() override;

    void paint (juce::Graphics&) override;
    void resized() override;

protected:
    virtual int getSwatchHeight() const = 0;
    virtual int getMiddleHeight() const    { return 0; }                        // between swatches and lines, for buttons
    void addSwatch (juce::Component&);
    void addLine (const juce::String& caption, juce::Component& control);       // above those that are there
    void changeListenerCallback (juce::ChangeBroadcaster*) override;

    // A choice that comes after the editor has gone is dropped.
    void addItem (juce::PopupMenu&, const juce::String& caption, bool isPossible, std::function<void()>);

    int getMiddleY() const                 { return getSwatchesBottom() + gap; }

private:
    void chooseType();
    int getSwatchesBottom() const    { return libraryLineHeight + 3 * (getSwatchHeight() + gap) + gap; }

    static constexpr int gap = 5, lineHeight = 20;
    int shownHeight = 0;
    std::vector<juce::Component*> swatches;
    std::vector<std::pair<std::unique_ptr<SkinCaption>, juce::Component*>> lines;

    juce::StringArray shownTypes;
    juce::ComboBox orderBox { "Flip Flop Order" };
    KvJuceComboBox typeBox { "Flip Flop Type" };
    KvDraggableSlider seedSlider { "Randomize", 1, juce::Slider::LinearHorizontal };
};
