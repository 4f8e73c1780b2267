// The kinds of layers a scene is made of.
#pragma once

#include <scenery/Settings.h>

namespace scenery
{
    struct Layer
    {
        // `moment` runs from 0 to 1 through the loop; at 1 everything is back where it began.
        void (*paint) (Canvas&, const Settings&, float moment);
        bool moves = true;
    };

    Layer findLayer (const juce::String& name);
}
