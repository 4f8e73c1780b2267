// The small light of a cell or a row, which says where an item's preview is. In a list it may be a folder that folds instead.
#pragma once

#include <toolkit/toolkit.h>

enum eLEDType : int { eNoLED, eDisable, eActive, eAmber, eBlinking, eFolderWithTwirlNor, eFolderWithTwirlDwn };

namespace Lamp
{
    constexpr int blinkMilliseconds = 250;    // who paints a blinking one repaints after that
    constexpr int twirlWidth = 14;            // at the left of a folder's area

    void paint (juce::Graphics&, eLEDType, juce::Rectangle<int> area);    // a light in its middle
}
