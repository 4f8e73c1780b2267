/*
 * Gives a regular file with several names an inode of its own by copying it onto its own path;
 * anything else, even a missing file, counts as done.
 */
#include <platform/desktop/Documents.h>
#include <platform/desktop/HardLinks.h>
#include <sys/stat.h>

bool desktop::partFromHardLinks (const juce::File& file)
{
    struct stat info {};

    if (lstat (file.getFullPathName().toRawUTF8(), &info) != 0 || ! S_ISREG (info.st_mode) || info.st_nlink < 2)
        return true;

    try
    {
        return copyWithTime (file, file, {});    // by which it is known
    }
    catch (const Error& error)
    {
        juce::Logger::writeToLog (juce::String::fromUTF8 (error.what()));
        return false;
    }
}
