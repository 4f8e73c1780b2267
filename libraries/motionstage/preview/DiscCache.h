// Frames of one size in a file. It has no name from the start, so nothing is left behind however the program ends.
#pragma once

#include <toolkit/toolkit.h>

class DiscCache
{
public:
    DiscCache (int width, int height);
    ~DiscCache();

    static juce::File getFolder();                      // the program's temporary one, which lies among the user's caches

    bool AddFrametoDisc (const juce::Image&, int frame);        // false when it couldn't be written
    juce::Image ReadFramefromDisc (int frame) const;            // invalid when it can't be read. The next ones are read ahead

private:
    const int width, height;
    const int64_t frameBytes;
    int file = -1;

    JUCE_DECLARE_NON_COPYABLE (DiscCache)
};
