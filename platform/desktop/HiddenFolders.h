// Where other programs keep their settings, fonts and scripts: below hidden folders of the home. Many people have links there, one by one, to
// where they keep them together. Any thread.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop::hiddenFolders
{
    // Such a one, or one to which a link there leads, whatever path it has. The link by which the user has named the place himself doesn't count,
    // nor do those to a whole drive, to what lies around the home, and to his folders for documents: they are for his own use.
    bool hold (const juce::File& place, const juce::File& named);

    // The same folder below the home, when that can be reached by another path, too. Any other stays.
    juce::File belowHome (const juce::File& place);
}
