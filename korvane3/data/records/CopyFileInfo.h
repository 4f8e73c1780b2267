// A source file that is copied from its disc before an item is rendered.
#pragma once

#include <toolkit/toolkit.h>

struct CopyFileInfo
{
    juce::String discId;
    juce::String pathOnDisc;          // below the disc's root
    juce::String insertMessage;       // for the user, while the disc is missing
    juce::File   destinationFolder;   // of the item's settings; the copy keeps its name
};
