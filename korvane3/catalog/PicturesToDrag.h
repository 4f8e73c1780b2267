// Pictures of the library that the user drags to another program. They go as copies, and each drag has its own: what that program saves must
// end neither in the library nor in another layout. Message thread.
#pragma once

#include <toolkit/toolkit.h>

namespace PicturesToDrag
{
    // A drag can't wait for a large one. It is copied in the background then, and this has no path.
    juce::File copyOf (const juce::File& picture);

    // Those that weren't ready since this was last asked: the drag has to wait for them. None: it takes the copies, and the next one gets others.
    juce::StringArray takeLate();
}
