// Pictures of a sequence can be the work of days, and each of them is whole. So their folder doesn't stay in the hidden one of the render until
// the last is there: it comes to its place, where the user finds them whatever becomes of the render, or of the computer. Any thread.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop::picturesInSight
{
    // Where the next ones go. The folder itself: it lies in no WorkFolder, or can't leave that now.
    juce::File show (const juce::File& folder);

    juce::File placeOf (const juce::File& folder);    // by now; mostly where it was

    // Those that have left this WorkFolder: their names there, and where they lie.
    std::map<juce::String, juce::File> from (const juce::File& work);
    void forget (const juce::File& work);
}
