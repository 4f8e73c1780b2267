// What a package tells about itself on a page of its own. Message thread.
#pragma once

#include <toolkit/toolkit.h>

namespace PlugInInfoDialog
{
    void show (const juce::File& package);    // with nothing to tell only the frame comes
}
