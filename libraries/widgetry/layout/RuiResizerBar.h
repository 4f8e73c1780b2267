// A strip that the user drags to resize what lies beside it. The owner moves it. Most lie on an edge that is seen anyway; one that doesn't
// has a handle.
#pragma once

#include <widgetry/skin/SkinSelector.h>

class RuiResizerBar : public juce::Component
{
public:
    RuiResizerBar (bool isDraggedSideways, bool reportsOnMouseUpOnly) : sideways (isDraggedSideways),
        silentWhileDragged (reportsOnMouseUpOnly)
    {
        setMouseCursor (sideways ? juce::MouseCursor::LeftRightResizeCursor : juce::MouseCursor::UpDownResizeCursor);
    }

    void showHandle()    { hasHandle = true; setRepaintsOnMouseActivity (true); }

    void paint (juce::Graphics& g) override
    {
        if (! hasHandle)
            return;

        g.setColour (SkinSelector::getSkinInstance().getLabelTextColour().withAlpha (isMouseOverOrDragging() ? 0.8f : 0.4f));

        for (int i = -2; i <= 2; ++i)
            g.fillEllipse (juce::Rectangle<float> (2, 2).withCentre (getLocalBounds().toFloat().getCentre()
                                                                         .translated (sideways ? 0 : 6.0f * (float) i, sideways ? 6.0f * (float) i : 0)));
    }

    std::function<void()> onDragStarted, onDragEnded;
    std::function<void (int position)> onNewPosition;    // of the mouse, from the edge of the bar as it lies now

    void mouseDown (const juce::MouseEvent&) override
    {
        if (onDragStarted != nullptr)
            onDragStarted();
    }

    void mouseDrag (const juce::MouseEvent& e) override
    {
        if (! silentWhileDragged)
            report (e);
    }

    void mouseUp (const juce::MouseEvent& e) override
    {
        if (silentWhileDragged)
            report (e);

        if (onDragEnded != nullptr)
            onDragEnded();
    }

private:
    void report (const juce::MouseEvent& e)
    {
        if (onNewPosition != nullptr)
            onNewPosition (sideways ? e.x : e.y);
    }

    const bool sideways, silentWhileDragged;
    bool hasHandle = false;
};
