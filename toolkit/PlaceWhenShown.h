// Keeps a window where it was opened. A window manager that puts a frame around it begins in the screen's corner: who asks in that moment
// hears that place, and JUCE asks, more than once, and puts the window there. Message thread.
#pragma once

#include <toolkit/toolkit.h>

class PlaceWhenShown : juce::ComponentListener, juce::Timer
{
public:
    explicit PlaceWhenShown (juce::Component& w) : window (w)    { window.addComponentListener (this); }
    ~PlaceWhenShown() override                                   { window.removeComponentListener (this); }

    // The user moves it. By itself this happens a few seconds after the window was shown.
    void letGo()
    {
        stopTimer();
        place = {};
    }

private:
    void componentVisibilityChanged (juce::Component&) override
    {
        constexpr int slowestFrame = 5000;    // milliseconds
        letGo();

        if (window.isVisible())
        {
            place = window.getPosition();
            startTimer (slowestFrame);
        }
    }

    void componentMovedOrResized (juce::Component&, bool wasMoved, bool) override
    {
        if (wasMoved && window.getPosition().isOrigin() && ! place.isOrigin())
            window.setTopLeftPosition (place);
    }

    void timerCallback() override    { letGo(); }

    juce::Component& window;
    juce::Point<int> place;              // the origin: none
};
