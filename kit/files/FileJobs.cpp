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
    bool CopyFileWithProgress (const String& source, const String& destination, std::atomic<int>& percent, std::atomic<long>& cancelFlag)
    {
        percent = 0;
        std::error_code ignored;

        if (std::filesystem::equivalent (source.toStdString(), destination.toStdString(), ignored))
            return false;    // whoever moves a file deletes the source next

        try
        {
            return desktop::copyFile (File (source), File (destination), [&, empty = File (source).getSize() == 0] (double fraction)
            {
                percent = empty ? 0 : int (fraction * 100);
                return cancelFlag != 1;
            });
        }
        catch (const desktop::Error& error)
        {
            juce::Logger::writeToLog (String::fromUTF8 (error.what()));
            return false;
        }
    }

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

    bool CheckDestFreeSpce (const String& source, const String& destination)
    {
        String error;
        const char* message = ! File (source).exists()                                                              ? "Source Path Does not exist!!!"
                            : ! File (destination).exists()                                                         ? "Destination Path Does not exist!!!"
                            : double (File (destination).getBytesFreeOnVolume()) < getFolderSize (source, true)     ? "There is not enough disk space."
                            : ! KvFileUtils::PrepareFileForOprn (error, eWriteAccess, destination)                  ? "The folder does not have enough permissions to install previews"
                                                                                                                    : nullptr;
        if (message != nullptr)
            showErrorMessageDialog (TzDialogNotification, message);

        return message == nullptr;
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

    bool MoveFileAndDelFolder (const String& path)
    {
        const File folder (path);
        const auto frames = folder.findChildFiles (File::findFiles, false, folder.getFileName() + "_00000.*");

        if (frames.isEmpty())
            return false;

        const auto beside = folder.getSiblingFile (frames[0].getFileName());
        return frames[0].moveFileTo (beside) && folder.deleteRecursively() && beside.moveFileTo (folder);
    }

    String UnZipTempFileLoc (const String& archive, const String& entryName, const String& subFolder, bool inTemp, const String& baseFolder)
    {
        auto target = inTemp ? File::getSpecialLocation (File::tempDirectory) : File (baseFolder);

        if (subFolder.isNotEmpty())
            target = File (target.getFullPathName() + "/" + subFolder);

        CocoaK3Utils::extractIndividualFile (archive, entryName, target.getFullPathName());
        return target.getFullPathName() + "/" + entryName;
    }

    bool OpenInExternalEditor (const String& editorApplication, const std::vector<File>& files)
    {
        return std::all_of (files.begin(), files.end(), [&] (const File& file) { return desktop::openWith (File (editorApplication), file); });
    }

    bool openExplorer (const String& path)
    {
        CocoaK3Utils::OpenFileInFinder (path);
        return true;
    }
}
