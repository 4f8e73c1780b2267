// What the mouse carries while things are dragged.
#pragma once

#include <toolkit/toolkit.h>

namespace DragImage
{
    juce::ScaledImage ofNumber (const juce::Image& picture, int number);                    // the skin's picture for several things
    juce::ScaledImage ofStrip (juce::Component&, juce::Rectangle<int>);                     // the component itself, faint
}
