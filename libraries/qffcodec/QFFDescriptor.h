// Names one entry of a content container, so that it can be read in place, without a file of its own.
#pragma once

#include <toolkit/toolkit.h>

struct QFFDescriptor
{
    juce::String fileName;                          // the container's full path
    juce::String fileToAccess;                      // the entry's name, where the filler knows it

    juce::FileInputStream* fileStream = nullptr;    // borrowed: an open stream on the container; readers open the file themselves
    const char* filedata = nullptr;                 // borrowed: the entry's bytes, when they are in memory already

    juce::int64 begin = 0;                          // offsets in the container's file, the second just past the entry
    juce::int64 end = 0;
    bool isEncrypted = false;                       // stored enciphered
};
