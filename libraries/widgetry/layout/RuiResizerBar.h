// A strip that the user drags to resize what lies beside it. The owner moves it. Most lie on an edge that is seen anyway; one that doesn't
// has a handle, as the bars of other pages do.
#pragma once

#include <toolkit/toolkit.h>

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
        if (hasHandle)
            getLookAndFeel().drawStretchableLayoutResizerBar (g, getWidth(), getHeight(), sideways, isMouseOver(), isMouseButtonDown());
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
