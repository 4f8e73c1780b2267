// Whoever takes over a colleague's settings, or unpacks a copy of his home, also gets what that one has agreed to, and his links. No copy
// of a folder has its number and the time when it was made. So what the program notes in its own folders for itself alone has their mark,
// and counts only where it was written. A home that moves to another drive costs the user a question or two.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop::folderOrigin
{
    constexpr int lengthOfMark = 16;

    // Of this folder on this machine. Nobody can foresee it. Empty: the system doesn't tell.
    juce::String markOf (const juce::File& folder);

    // What the first start that finds one of them has noted there
    enum Fact { begunHere, ofEarlierVersion, fromElsewhere, linksShown, programsNoted, trusted, usedAlone };
    bool isNoted (const juce::File& folder, Fact);
    bool note (const juce::File& folder, Fact);
    bool isKnown (const juce::File& folder);                // where it comes from
    bool mayHoldFromBefore (const juce::File& folder);      // what an earlier version has begun or installed, and not marked or noted

    // Whoever had these settings before may still use it: it lies outside the home, or on a drive for several people, since before they came,
    // and the user hasn't said that nobody does. While that drive is away nothing tells what it is.
    bool mayBeUsedByFormer (const juce::File& settings, const juce::File&, bool isDriveAway = false);

    // It was there before this program came, and so an earlier version's; of a folder, where the drive doesn't tell, some of what it holds.
    // False, too, when nothing tells.
    bool isOlderThanProgram (const juce::File&);
}
