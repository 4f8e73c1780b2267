// Sticks and other drives are found by their names, or by the place at which they are mounted. Many have the same one, above all a drive and
// its backup. The number that each got when it was formatted tells them apart. Any thread.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    bool isOnStick (const juce::File&);    // or another drive that is found by its name
    bool mayBeShared (const juce::File&);  // it lies on such a one, a server's, or a further disk: somebody else may use it, too

    // The user keeps the library, his packages or a volume in this folder. `chosen`: he has just said so, and means the drive that is there
    // now. What else lay on the one before is on this one, too, but for `chosenAlone`, a volume among others. `inUse`: it counts unless
    // another is known already. No folder: nothing is noted.
    enum class Drive { chosen, chosenAlone, inUse, noLonger };
    void noteDriveOf (const juce::File& folder, Drive);

    // All that lay in this folder has another place now. What comes there next may be on another drive of that name.
    void forgetDrivesIn (const juce::File& folder);

    // The same for a folder that he renders to. These are known apart, as his own files may lie on another drive of that name.
    void noteDriveOfResults (const juce::File& folder, Drive);

    // Of the stick that is there now; empty for other drives.
    juce::String numberOfStick (const juce::File&);

    // Also of a further disk that has a fixed place, like /mnt/data. Empty for the home's and the system's.
    juce::String numberOfLibrarysDrive (const juce::File&);

    // Also of drives without one, as long as they are mounted
    juce::String numberOfMount (const juce::File&);

    // The drives on which these places lie, or will: to compare behind a question, while which one can be exchanged
    juce::String numbersOfMounts (const std::vector<juce::File>&);

    // It can be exchanged for another one, as sticks and further disks can.
    inline bool isOnDriveOfItsOwn (const juce::File& file)    { return isOnStick (file) || numberOfLibrarysDrive (file).isNotEmpty(); }

    // For a job that was cut off: the file is on the stick or disk with the number that was noted. An empty one tells nothing.
    inline bool isOnDrive (const juce::File& file, const juce::String& number)
    {
        return number.isEmpty() || numberOfLibrarysDrive (file) == number;
    }

    // Of the drive on which the user keeps this folder, also while it is away. Empty: nobody has noted it.
    juce::String numberNotedFor (const juce::File& folder);

    // The same, and the stick may have another name by now, as after it was pulled out.
    bool isSamePlace (const juce::File& noted, const juce::String& number, const juce::File& now);

    // It lies in such a folder, and another drive has the name of the one that holds it.
    bool isOnNamesake (const juce::File&);
    bool areResultsOnNamesake (const juce::File& folder);

    // The system's links to all drives, called by their numbers. Only tests have others.
    juce::File& linksToDrives();
}
