#include <platform/InPlace.h>
#include <platform/desktop/GLib.h>
#include <platform/desktop/Trash.h>
#include <toolkit/ForeignName.h>
#include <fcntl.h>
#include <unistd.h>

static bool trash (const juce::File& file)
{
    const desktop::Owned<GFile> toMove (g_file_new_for_path (file.getFullPathName().toRawUTF8()));
    desktop::CallError error;
    const bool isMoved = g_file_trash (toMove.get(), nullptr, error);

    if (! isMoved)
        juce::Logger::writeToLog (error.text());

    return isMoved;
}

bool desktop::moveToTrash (const juce::File& file)
{
    const int there = inPlace::open (file, O_PATH | O_NOFOLLOW | O_CLOEXEC);    // below no link of a stranger's

    if (there < 0)
        return false;

    close (there);

    if (constexpr size_t longest = 245; file.getFileName().getNumBytesAsUTF8() <= longest)    // ".trashinfo" comes behind it
        return trash (file);

    const auto name = ForeignName::adapted (file.getFileNameWithoutExtension()).text() + file.getFileExtension().substring (0, 5);
    const auto shorter = file.getSiblingFile (name).getNonexistentSibling();
    return inPlace::rename (file, shorter) && (trash (shorter) || (inPlace::rename (shorter, file), false));
}

bool desktop::moveOutOfWay (const juce::File& file)
{
    return moveToTrash (file) || inPlace::rename (file, file.getNonexistentSibling());
}

bool desktop::makeWay (const juce::File& written, const juce::File& target)
{
    return ! target.existsAsFile() || (! target.isSymbolicLink() && target.hasIdenticalContentTo (written)) || moveOutOfWay (target);
}
