/*
 * Builds the texts for a folder out of reach by going from the surest cause to the vaguest. Both
 * later functions ask tellMissingDrive first, and look for another drive of the same name only
 * when it has nothing to say. tellResultsAway may come back empty, but tellFolderAway ends in a
 * text whatever it finds, so ask it only about a folder that is known to be away.
 */
#include <kit/ProgramFolders.h>
#include <kit/files/MissingDrive.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/DriveNumbers.h>

// The folder may be all that is left of a drive that the user has given away. Once something lies in it, it counts as any other, unless the
// system still expects the drive there.
juce::String Utilities::tellMissingDrive (const juce::File& place)
{
    const auto drive = desktop::findUnmounted (place);
    // The second paragraph is only for a mount point that still exists as a folder. Where the
    // system expects the drive, a file put into it wouldn't change the answer, so the advice is
    // different there.
    return drive == juce::File() ? juce::String()
                                 : "The drive of " + drive.getFullPathName() + " isn't connected, or not mounted. Please connect it, or "
                                   "choose another folder."
                                       + (! drive.exists()                      ? ""
                                          : desktop::isExpectedBySystem (drive) ? "\n\nIf this has become a plain folder, take the drive out of "
                                                                                  "/etc/fstab."
                                                                                : "\n\nIf this has become a plain folder, put any file into it "
                                                                                  "and try again.");
}

static constexpr auto otherDrive = "Another drive of that name is connected. Please connect the right one alone, or choose the folder anew if "
                                   "this drive has taken its place.";

juce::String Utilities::tellResultsAway (const juce::File& folder)
{
    const auto trouble = tellMissingDrive (folder);
    // Without a namesake this returns the empty trouble, which means that the folder is there.
    return trouble.isNotEmpty() || ! desktop::areResultsOnNamesake (folder)
             ? trouble : folder.getFullPathName() + " can't be reached. " + otherDrive;
}

juce::String Utilities::tellFolderAway (const juce::File& folder)
{
    if (const auto trouble = tellMissingDrive (folder); trouble.isNotEmpty())
        return trouble;

    // Comes after the drive, so that a folder on an unplugged one isn't reported as moved.
    if (wasMovedAway (folder))
        return folder.getFullPathName() + " isn't there any more. If you have moved it, please choose its new location in Korvane 3 > "
               "Preferences... > Catalog. Otherwise a new one begins with the next start.";

    return folder.getFullPathName() + " can't be reached. "
         + (desktop::isOnNamesake (folder) ? otherDrive : "Please connect the drive, or choose another folder.");
}
