// Thumbnails and pictures of discs are called after the number of their volume, and lie in the folder of its line. Two volumes can have one
// number: the later one then has a folder of its own there. It is the same with pictures of songs that are called after a volume, like
// "lhm_41_30_sml_select.jpg" for those of 30 seconds. "lhm_new_30_sml_select.jpg" is for all others of the line.
#pragma once

#include <toolkit/toolkit.h>

namespace NumberedPictures
{
    inline constexpr auto ofOtherSongs = "new";    // in the place of a volume's name

    bool areOf (const juce::String& product, const juce::String& volume, int volumeNumber, const juce::String& fileName);
    bool areOfLine (const juce::String& product, const juce::String& fileName);           // and of no volume
    bool areForOwnSongs (const juce::String& product, const juce::String& fileName);      // of a volume: only its disc brings them

    juce::File folderOfLine (const juce::String& product);
    juce::File ownFolder (const juce::String& product, const juce::String& volume);    // of most volumes there is none

    juce::File find (const juce::String& product, const juce::String& volume, int volumeNumber, const juce::String& fileName);
    juce::File placeFor (const juce::String& product, const juce::String& volume, int volumeNumber, const juce::String& fileName);
}
