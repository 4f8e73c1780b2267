// What the program asks of the desktop: other programs, the file manager, the user's folders. Any thread.
#pragma once

#include <toolkit/toolkit.h>

enum FileOperationsType : int    // what is about to be done with a file; see KvFileUtils
{
    eReadAccess          = 1,
    eWriteAccess         = 2,
    eReadWriteAccess     = 3,
    eMoveFile            = 4,
    eDeleteFile          = 5,
    eCopyFile            = 6,
    eCopyFolder          = 7,
    eMoveFolder          = 8,
    eMoveFileCheckSource = 9
};

struct CocoaK3Utils
{
    // The whole text of a small document on the web. Empty when it can't be read, or the server answers with an error.
    static juce::String GetContentsOfURL (const juce::String& address);

    static void OpenFileInFinder (const juce::String& path);    // selects it; nothing happens for a missing file

    // A link that host applications find; one of that name is replaced, a file never.
    static void CreateAlias (const juce::String& target, const juce::String& folder, const juce::String& name);

    // False, with the reason in the log, when the archive or the entry can't be read.
    static bool extractIndividualFile (const juce::String& zip, const juce::String& entryName, const juce::String& folder);

    static bool GetFilePermission (const juce::String& path, FileOperationsType);    // eReadAccess or eWriteAccess; false for others

    static juce::String GetSystemLibraryPath();    // application data for all users
    static juce::String GetUserLibraryPath();      // application data of this user

    static void LoadCrashReporter();
};
