// Tells a file or folder from another one that has its place later. It stays when that gets another name or moves on its drive, and nobody can
// choose it.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    // Hundredths of a second, as some drives have no finer ones. 0: the drive doesn't tell.
    juce::int64 whenMade (const juce::File&);

    // Also when a program has given it its former time again. On some drives that of the last writing.
    juce::int64 whenChanged (const juce::File&);

    // The file's own time, as finely as these two: the toolkit reads seconds.
    juce::Time whenWritten (const juce::File&);

    // Whatever its own time.
    bool wasMadeSince (const juce::File&, juce::Time);
    bool hasChangedSince (const juce::File&, juce::Time);
}
