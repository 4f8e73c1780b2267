// How far an installation has been patched, as its versionCheck.xml tells: the version that its patches are for, and the last of them.
#pragma once

#include <toolkit/toolkit.h>

struct PatchLevel
{
    explicit PatchLevel (const juce::File& record);    // the lowest, when it can't be read

    // A newer version that left no record, as not all updates do, has none of its patches.
    static PatchLevel installed();

    // What a patch would make of this installation, by the record in its archive and the number that the maker's list gives it. The build
    // writes records without a number, so one that comes without a list may tell nothing.
    enum Effect { unknown, older, there, newer };
    static Effect effectOf (const juce::File& record, int listed = 0);

    // Has the record of a patch say at least the number that the list gives it. Throws desktop::Error.
    static void giveNumber (const juce::File& record, int listed);

    auto operator<=> (const PatchLevel&) const = default;

    float version = 0;
    int build = 0, patch = 0;
};
