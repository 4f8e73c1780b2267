// How far an installation has been patched, as its versionCheck.xml tells: the version that its patches are for, and the last of them.
#pragma once

#include <toolkit/toolkit.h>

struct PatchLevel
{
    explicit PatchLevel (const juce::File& record);    // the lowest, when it can't be read

    // A newer version that left no record, as not all updates do, has none of its patches.
    static PatchLevel installed();

    auto operator<=> (const PatchLevel&) const = default;

    float version = 0;
    int build = 0, patch = 0;
};
