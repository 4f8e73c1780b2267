// A viewport whose scroll bars keep their place when there is nothing to scroll, in a light frame.
#pragma once

#include <toolkit/toolkit.h>

class JuceShownViewport : public juce::Viewport
{
public:
    JuceShownViewport();

    void paint (juce::Graphics&) override;
    void paintOverChildren (juce::Graphics&) override;
    bool keyPressed (const juce::KeyPress&) override;       // takes all but those that a parent scrolls by, too
    void mouseWheelMove (const juce::MouseEvent&, const juce::MouseWheelDetails&) override;
};
