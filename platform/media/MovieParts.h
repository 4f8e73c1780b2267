// The parts of a QuickTime or MPEG-4 film, each of which begins with its size and name, without a look at what they hold.
#pragma once

#include <toolkit/toolkit.h>

namespace media
{
    struct MoviePart
    {
        juce::int64 start = 0, contents = 0, end = 0;    // as it says itself: the file may have been cut off before
        bool isMedia = false;                            // pictures and sound, not what describes them
    };

    std::vector<MoviePart> partsOf (juce::InputStream& movie);    // up to the first that makes no sense
}
