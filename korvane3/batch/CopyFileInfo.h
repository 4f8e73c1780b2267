// A source file that is copied from its disc before an item is rendered. It belongs to the item settings that list it.
#pragma once

#include <toolkit/toolkit.h>

struct CopyFileInfo
{
    juce::String discId;              // empty: nothing to copy
    juce::String pathOnDisc;          // below the disc's root
    juce::String insertMessage;       // for the user, while the disc is missing
    juce::File   destinationFolder;   // of the settings' own: the copy keeps its name
    juce::File   localFile;           // the copy, once it exists
};
