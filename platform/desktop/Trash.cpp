#include <platform/InPlace.h>
#include <platform/desktop/GLib.h>
#include <platform/desktop/Trash.h>
#include <fcntl.h>
#include <unistd.h>

bool desktop::moveToTrash (const juce::File& file)
{
    const int there = inPlace::open (file, O_PATH | O_NOFOLLOW | O_CLOEXEC);    // below no link of a stranger's

    if (there < 0)
        return false;

    close (there);

    const Owned<GFile> toMove (g_file_new_for_path (file.getFullPathName().toRawUTF8()));
    CallError error;
    const bool isMoved = g_file_trash (toMove.get(), nullptr, error);

    if (! isMoved)
        juce::Logger::writeToLog (error.text());

    return isMoved;
}

bool desktop::moveOutOfWay (const juce::File& file)
{
    return moveToTrash (file) || inPlace::rename (file, file.getNonexistentSibling());
}
