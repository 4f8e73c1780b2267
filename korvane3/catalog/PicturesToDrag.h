// Pictures of the library that the user drags to another program. They go as copies: what that saves must not end in the library. Message
// thread.
#pragma once

#include <toolkit/toolkit.h>

namespace PicturesToDrag
{
    // A drag can't wait for a large one. It is copied in the background then, and this has no path.
    juce::File copyOf (const juce::File& picture);

    juce::StringArray takeLate();    // those that weren't ready since this was last asked
}
