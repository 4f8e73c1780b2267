/*
 * Adds up the bytes of all folders first, then deletes depth first and reports the share that is
 * gone after each entry.
 */
#include <korvane3/catalog/manager/FolderDeletion.h>
#include <kit/files/FileJobs.h>
#include <platform/desktop/Documents.h>

using juce::File;

void DeleteDirectoryThread::run()
{
    total = deleted = 0;

    for (const auto& folder : folders)
        total += Utilities::getFolderSize (folder.getFullPathName(), true);

    for (const auto& folder : folders)
        if (folder.isDirectory() && ! folder.isSymbolicLink() && deleteContents (folder))
            folder.deleteFile();
}

bool DeleteDirectoryThread::deleteContents (const File& folder)
{
    // Entries can't be removed from a folder that isn't writable.
    desktop::makeWritable (folder, false);
    bool isEmpty = true;

    for (const auto& entry : folder.findChildFiles (File::findFilesAndDirectories, false, "*", File::FollowSymlinks::no))
    {
        if (threadShouldExit())
            return false;

        const bool isFolder = entry.isDirectory() && ! entry.isSymbolicLink();
        // The inner call has already counted the files in a folder.
        const auto size = isFolder ? 0.0 : double (entry.getSize());
        // deleteFile removes a folder only when it is empty, so the contents go first. A failure
        // keeps the folders above, but the loop goes on.
        const bool isGone = (! isFolder || deleteContents (entry)) && entry.deleteFile();
        isEmpty = isEmpty && isGone;

        if (isGone && total > 0)
        {
            deleted += size;

            if (window != nullptr)
                window->setProgress (deleted / total, 0);
        }
    }

    return isEmpty;
}
