/*
 * Copies folders, adds up their sizes and unpacks single archive entries. The functions share no
 * state, and each reports failure through its return value or leaves the caller to look at the
 * status.
 */
#include <kit/files/FileJobs.h>
#include <kit/files/FileOperationCheck.h>
#include <platform/desktop/Documents.h>
#include <widgetry/dialogs/DialogTitles.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <filesystem>

using juce::File;
using juce::String;

namespace Utilities
{
    FolderCopy::Status copyDirectories (const File& source, const File& destination, KvThread& thread, bool checkSpace, String* whyFailed)
    {
        FolderCopy copy (thread, [&] (double fraction) { thread.setProgress (fraction); });
        // Has to be set before run(), which does the copying.
        copy.takesLinks = false;
        const auto status = copy.run (source, destination, checkSpace);

        // The reason is written only for `failed`; with another status the caller's string stays
        // as it was.
        if (whyFailed != nullptr && status == FolderCopy::failed)
            *whyFailed = copy.tellWhyFailed();

        return status;
    }

    double getFolderSize (const String& folder, bool recursive, bool inGigabytes)
    {
        double bytes = 0;

        // A path that isn't a folder gives 0, just like an empty folder. Links aren't followed, so
        // a loop of links can't keep the count going.
        if (File (folder).isDirectory())
            for (auto& entry : juce::RangedDirectoryIterator (File (folder), recursive, "*", File::findFiles, File::FollowSymlinks::no))
                bytes += double (entry.getFileSize());

        // A gigabyte is 2^30 bytes here: 1610612736 bytes give 1.5.
        return inGigabytes ? bytes / double (1 << 30) : bytes;
    }

    String UnZipTempFileLoc (const String& archive, const String& entryName, const String& subFolder, bool inTemp, const String& baseFolder)
    {
        // With `inTemp` the base folder is ignored. Otherwise "/data", subfolder "x" and entry
        // "a/b.txt" give "/data/x/a/b.txt".
        auto target = inTemp ? File::getSpecialLocation (File::tempDirectory) : File (baseFolder);

        if (subFolder.isNotEmpty())
            target = File (target.getFullPathName() + "/" + subFolder);

        // A name from outside can lead to something that is there anyway.
        const bool isUnpacked = CocoaK3Utils::extractIndividualFile (archive, entryName, target.getFullPathName());
        return isUnpacked ? target.getFullPathName() + "/" + entryName : String();
    }
}
