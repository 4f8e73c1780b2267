// File work that many features share.
#pragma once

#include <kit/files/FolderCopy.h>
#include <widgetry/dialogs/KvThread.h>

namespace Utilities
{
    // True when the whole file has arrived. Until then, and after a cancel (`cancelFlag` 1), the destination is as it was.
    bool CopyFileWithProgress (const juce::String& source, const juce::String& destination, std::atomic<int>& percent, std::atomic<long>& cancelFlag);

    // On the thread, which hears of the progress and may be told to stop.
    FolderCopy::Status copyDirectories (const juce::File& source, const juce::File& destination, KvThread&, bool checkSpace);

    double getFolderSize (const juce::String& folder, bool recursive, bool inGigabytes = false);    // else bytes

    // Before previews are installed: both folders are there, and the destination is writable and has room. Otherwise the user
    // is told, and the answer is false. Message thread.
    bool CheckDestFreeSpce (const juce::String& source, const juce::String& destination);

    // `basePath` comes without extension and becomes a full path that names no existing file: "name_1.mov" for instance.
    void getUniqueOutputFilename (juce::String& basePath, const juce::String& extension);

    // A folder that an image-sequence writer made for a single frame becomes that image. False: there is none.
    bool MoveFileAndDelFolder (const juce::String& folder);

    // Extracts one entry and returns its path; no file is there when that failed. The target is a subfolder of the temporary
    // folder or of `baseFolder`.
    juce::String UnZipTempFileLoc (const juce::String& archive, const juce::String& entryName, const juce::String& subFolder, bool inTemp,
                                   const juce::String& baseFolder);

    bool OpenInExternalEditor (const juce::String& editorApplication, const std::vector<juce::File>& files);    // false: one was not taken
    bool openExplorer (const juce::String& path);    // shows it in the file manager
}
