/*
 * Finds which of the program's own folders the user can't work in as they are, and keeps two
 * lists, empty at each start, that callers change through the references they get.
 */
#include <platform/desktop/FoldersToTakeOver.h>
#include <platform/FileMode.h>
#include <platform/desktop/Folders.h>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

using juce::File;

bool desktop::isOfOtherComputer (const File& file)
{
    struct stat info {};
    // Of a link, its own owner counts, not that of its target; what isn't there gives false.
    return geteuid() != 0    // in a container root works in the folders of a user whom that doesn't know
        && ! FileMode (file).isOfUser() && lstat (file.getFullPathName().toRawUTF8(), &info) == 0 && getpwuid (info.st_uid) == nullptr;
}

static bool isClosedToUser (const File& folder)
{
    // A missing folder fails with ENOENT instead, so it doesn't count as closed.
    return access (folder.getFullPathName().toRawUTF8(), R_OK | W_OK | X_OK) != 0 && errno == EACCES;
}

juce::Array<File> desktop::foldersToTakeOver()
{
    juce::Array<File> folders { Folders::maker(), Folders::settings().getParentDirectory() };
    // Either reason alone keeps a folder in the list.
    folders.removeIf ([] (auto& folder) { return ! isOfOtherComputer (folder) && ! isClosedToUser (folder); });
    return folders;
}

juce::Array<File>& desktop::foldersSetAside()
{
    static juce::Array<File> folders;
    return folders;
}

juce::Array<File>& desktop::linksSetAside()
{
    static juce::Array<File> links;
    return links;
}
