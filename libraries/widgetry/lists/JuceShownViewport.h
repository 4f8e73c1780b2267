// A viewport whose scroll bars keep their place when there is nothing to scroll.
#pragma once

#include <toolkit/toolkit.h>

class JuceShownViewport : public juce::Viewport
{
public:
    JuceShownViewport()
    {
        getVerticalScrollBar().setAutoHide (false);
        getHorizontalScrollBar().setAutoHide (false);
    }
};
