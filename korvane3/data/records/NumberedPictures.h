// Thumbnails and pictures of discs are called after the number of their volume, and lie in the folder of its line. Two volumes can have one
// number: the later one then has a folder of its own there.
#pragma once

#include <toolkit/toolkit.h>

namespace NumberedPictures
{
    int numberIn (const juce::String& fileName);    // 0: none
    bool areOf (int volumeNumber, const juce::String& fileName);

    juce::File folderOfLine (const juce::String& product);
    juce::File ownFolder (const juce::String& product, const juce::String& volume);    // of most volumes there is none

    juce::File find (const juce::String& product, const juce::String& volume, int volumeNumber, const juce::String& fileName);
    juce::File placeFor (const juce::String& product, const juce::String& volume, int volumeNumber, const juce::String& fileName);
}
