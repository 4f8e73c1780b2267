// An editor with the parameter's name in its left half and the controls in its right one.
#pragma once

#include <korvane3/remixer/effects/attributes/KvAttributeComponent.h>
#include <widgetry/text/SkinCaption.h>

class KvDraggableSlider;

class AttributeRow : public KvAttributeComponent
{
public:
    explicit AttributeRow (Attribute&);

    int getComponentHeight() const override    { return rowHeight; }
    void setControlsEnabled (bool) override;

    void paint (juce::Graphics&) override;
    void resized() override;

    static constexpr int rowHeight = 19, controlHeight = 15;

    void setNote (const juce::String& text, const juce::String& tip);    // beside a control that leaves room, such as a tick box

    // Where the controls of a panel begin.
    static int controlsLeft (int width)        { return width / 2 + 5; }

protected:
    void addControl (juce::Component&);        // is enabled and disabled with the editor
    virtual void placeControls (juce::Rectangle<int> rightHalf) = 0;
    static void placeSlider (KvDraggableSlider&, juce::Rectangle<int>);

    SkinCaption nameLabel;

private:
    std::vector<juce::Component*> controls;
    SkinCaption note { {} };
};
