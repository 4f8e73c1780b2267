// Installs packages that the user opens, or that have come into a watch folder, with all questions that belong to it. Message thread.
#pragma once

#include <toolkit/toolkit.h>

class TzDownloadInstaller
{
public:
    // False: it was refused, or the user gave up. A package that is there already is installed anew only after a question, and not
    // at all when it isn't the one that is expected under this name.
    static bool Install (const juce::File& package, const juce::String& expectedName = {});

    // Those that failed. The browser shows the downloads.
    static std::vector<juce::File> Install (const std::vector<juce::File>& packages);

    // New packages in the watch folders. Unasked, only those that have come since the last time, and nothing appears without any.
    static void ScanAndInstall (bool isAskedFor);

    // The package of an item is gone: asks where it is now. True when it is back.
    static bool RelocateQFF (const juce::File& expected);

    static bool IsValidQff (const juce::File&);                     // reads all of it, under a progress window
    static void DisplayCorruptedQFF (const std::vector<juce::File>&);

    // The name that a package had when it was made. Items find it by that.
    static juce::String getStoredName (const juce::File& package);

    // Copies or moves it; a package that lies there already stays. False: it failed, and the package is where it was.
    static bool place (const juce::File& package, const juce::File& target, bool moves, const std::function<bool (double fraction)>& progress);

    static void showDownloads();
};
