// The strip below a custom widget by which its row is made higher or lower.
#pragma once

#include <toolkit/toolkit.h>

class K4ResizerBar : public juce::Component
{
public:
    K4ResizerBar()
    {
        setRepaintsOnMouseActivity (true);
        setMouseCursor (juce::MouseCursor::UpDownResizeCursor);
    }

    std::function<void()> onDragStart;
    std::function<void (int distance)> onDrag;

    void paint (juce::Graphics& g) override
    {
        if (isMouseOverOrDragging())
            g.fillAll (juce::Colours::blue.withAlpha ((juce::uint8) 25));
    }

    void mouseDown (const juce::MouseEvent&) override      { onDragStart(); }
    void mouseDrag (const juce::MouseEvent& e) override    { onDrag (e.getScreenY() - e.getMouseDownScreenY()); }
};
