// The kinds of layers a scene is made of.
#pragma once

#include <scenery/Settings.h>

namespace scenery
{
    // `moment` runs from 0 to 1 through the loop; at 1 everything is back where it began.
    using Layer = void (*) (Canvas&, const Settings&, float moment);

    Layer findLayer (const juce::String& name);
}
