/*
 * Tests the permissions that a file operation needs and supplies the message for the first test
 * that fails. It changes nothing on the drive, so the answer holds only for the moment of the
 * call, and the operation itself can still fail.
 */
#include <kit/files/FileOperationCheck.h>

using juce::File;
using juce::String;

static bool readable (const File& file)    { return CocoaK3Utils::GetFilePermission (file.getFullPathName(), eReadAccess); }
static bool writable (const File& file)    { return CocoaK3Utils::GetFilePermission (file.getFullPathName(), eWriteAccess); }

bool KvFileUtils::PrepareFileForOprn (String& errorText, FileOperationsType operation, const String& sourcePath,
                                      const String& destinationPath)
{
    const File source (sourcePath), destination (destinationPath);
    // The folder is tested along with the destination because a new or replaced file changes the
    // entries of its folder.
    const auto folder = destination.getParentDirectory();

    // Sets or empties the text with each test. Joined by &&, the tests stop at the first failure,
    // so its message is the one that remains; if all pass, the last one leaves the text empty.
    // Tests that go first therefore decide what the user reads.
    const auto check = [&] (bool passed, const char* message)
    {
        errorText = passed ? String() : String (message);
        return passed;
    };

    switch (operation)
    {
        case eReadAccess:
            return check (readable (source), "Error opening file. File does not exists or does not have permissions");

        case eWriteAccess:
        // Reading and writing shares the test for writing; readability isn't asked separately.
        case eReadWriteAccess:
            return check (writable (source), "File does not have permissions to perform this operation");

        case eMoveFile:
            return check (writable (source), "Error opening file. File does not exists or does not have permissions")
                && check (writable (folder) && writable (destination),
                          "You dont have permissions to move this file. Choose different location");

        // Existence is tested first so that a missing file and a protected one get different
        // messages.
        case eDeleteFile:
            return check (source.exists(), "File does not exists or does not have permissions")
                && check (writable (source), "You do not have permission to delete this file");

        case eCopyFile:
            return check (source.exists(), "Error opening file. File does not exists or does not have permissions")
                && check (writable (folder) && writable (destination),
                          "You dont have permissions to copy this file. Choose different location");

        // Both folders must be there already: a destination that doesn't exist is refused here and
        // isn't made.
        case eCopyFolder:
            return check (source.isDirectory() && destination.isDirectory(),
                          "Error opening file. File does not exists or does not have permissions")
                && check (writable (destination), "You dont have permissions to copy. Choose different location");

        // Looks only at the source, so a caller who passes a destination learns nothing about it.
        case eMoveFolder:
            return check (source.exists(), "Dir does not exists or does not have permissions")
                && check (writable (source), "You dont have permissions Mov. Choose different location");

        case eMoveFileCheckSource:
            return check (source.exists(), "File does not exists or does not have permissions")
                && check (writable (source), "You dont have permissions Mov. Choose different location");
    }

    // Reached only by an operation without a case above. The answer is no, and `errorText` keeps
    // what the caller had in it.
    return false;
}
