// The check before a file is written, copied, moved or deleted: may it be done, and if not, what to tell the user.
#pragma once

#include <kit/system/DesktopRequests.h>

struct KvFileUtils
{
    // `errorText` is emptied when the operation may start. Only eMoveFile, eCopyFile and eCopyFolder look at the destination.
    static bool PrepareFileForOprn (juce::String& errorText, FileOperationsType, const juce::String& source,
                                    const juce::String& destination = {});
};
