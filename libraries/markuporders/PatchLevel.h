// A patch, by the version that it is for and its number. The last one of an installation stands in its versionCheck.xml.
#pragma once

#include <toolkit/toolkit.h>

struct PatchLevel
{
    using Version = std::pair<float, int>;    // with its build
    static Version installedVersion();

    // As lists and records name it. Without a version, or without a build, it is for each.
    PatchLevel (const juce::String& baseVersion, int number);
    explicit PatchLevel (const juce::File& record);    // the lowest, when it can't be read

    bool isInstalled() const;                          // it, or a later one

    // Into an installation that is being made. Throws desktop::Error.
    static void write (const juce::File& record, const juce::String& baseVersion, int number);

    auto operator<=> (const PatchLevel&) const = default;

    Version base;
    int patch = 0;
};
