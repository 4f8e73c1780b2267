#include <kit/files/FileJobs.h>
#include <kit/files/KvFileUtils.h>
#include <platform/desktop/Documents.h>
#include <widgetry/dialogs/DialogTitles.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <filesystem>

using juce::File;
using juce::String;

namespace Utilities
{
    FolderCopy::Status copyDirectories (const File& source, const File& destination, KvThread& thread, bool checkSpace)
    {
        return FolderCopy (thread, [&] (double fraction) { thread.setProgress (fraction); }).run (source, destination, checkSpace);
    }

    double getFolderSize (const String& folder, bool recursive, bool inGigabytes)
    {
        double bytes = 0;

        if (File (folder).isDirectory())
            for (auto& entry : juce::RangedDirectoryIterator (File (folder), recursive, "*", File::findFiles, File::FollowSymlinks::no))
                bytes += double (entry.getFileSize());

        return inGigabytes ? bytes / double (1 << 30) : bytes;
    }

    // Appends the first number that gives a free name, unless the name is free without one and may stay so.
    static void makeFree (String& basePath, const String& extension, const char* separator, bool alwaysNumbered)
    {
        auto candidate = basePath;

        for (int number = 1; alwaysNumbered || File (candidate + extension).existsAsFile(); ++number)
        {
            candidate = basePath + separator + String (number);
            alwaysNumbered = false;
        }

        basePath = candidate;
    }

    void getUniqueOutputFilename (String& basePath, const String& extension)
    {
        constexpr int longestName = 50;
        makeFree (basePath, extension, "_", false);

        if (basePath.fromLastOccurrenceOf ("/", false, false).length() > longestName)
        {
            basePath = basePath.dropLastCharacters (3);
            makeFree (basePath, extension, "~", true);
        }

        basePath << extension;
    }

    String UnZipTempFileLoc (const String& archive, const String& entryName, const String& subFolder, bool inTemp, const String& baseFolder)
    {
        auto target = inTemp ? File::getSpecialLocation (File::tempDirectory) : File (baseFolder);

        if (subFolder.isNotEmpty())
            target = File (target.getFullPathName() + "/" + subFolder);

        CocoaK3Utils::extractIndividualFile (archive, entryName, target.getFullPathName());
        return target.getFullPathName() + "/" + entryName;
    }
}
