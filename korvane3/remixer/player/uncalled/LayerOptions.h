// A panel over the right edge of a player's canvas, with the values of the layer that is chosen there.
#pragma once

#include <toolkit/toolkit.h>

class Layer;

struct LayerOptions : juce::Component
{
    virtual void CreateUI (Layer&) = 0;
};
