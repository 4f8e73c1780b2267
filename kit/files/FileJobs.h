// File work that many features share.
#pragma once

#include <kit/files/FolderCopy.h>
#include <widgetry/dialogs/KvThread.h>

namespace Utilities
{
    // On the thread, which hears of the progress and may be told to stop. For folders of volumes: links in them are a stranger's, and stay
    // behind.
    FolderCopy::Status copyDirectories (const juce::File& source, const juce::File& destination, KvThread&, bool checkSpace,
                                        juce::String* whyFailed = nullptr);    // for the user

    double getFolderSize (const juce::String& folder, bool recursive, bool inGigabytes = false);    // else bytes

    // Extracts one entry and returns its path; no file is there when that failed. The target is a subfolder of the temporary
    // folder or of `baseFolder`.
    juce::String UnZipTempFileLoc (const juce::String& archive, const juce::String& entryName, const juce::String& subFolder, bool inTemp,
                                   const juce::String& baseFolder);
}
