// Backups, and tools that look for doubles, give one file several names (hard links). What is changed in place changes under all of them.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    // Before such a change: the file under this name is one of its own from here on. False: it can't be written anew, and is as it was.
    bool partFromHardLinks (const juce::File&);
}
