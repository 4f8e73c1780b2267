// Folders on drives that other people, other homes or other computers use, too. Each has its own settings and notes, and an uninstall or a
// move on one side would take what the other plays from. So whoever begins to use what may be another's leaves a small hidden note there, and
// whoever finds one asks before he takes anything.
#pragma once

#include <toolkit/toolkit.h>

namespace sharedFolders
{
    // The note, in a library or the folder of a volume. It moves along, and is empty then. Its time tells who has just begun.
    void noteAsShared (const juce::File& folder, bool isShared);
    bool isNotedAsShared (const juce::File& folder);
    bool isNoteAsShared (const juce::File&);                       // by its name
    juce::File findNoteAsShared (const juce::File& folder);        // that the program has written. No file: there is none
    juce::File findShared (juce::File folder);                     // this one, or the nearest around it that is noted. No file: there is none
    bool wasSharedSince (const juce::File& folder, juce::Time);    // another machine has begun to use it

    // Whether the user wants what others have put there to move along, where several people share the folder. Any thread.
    bool mayTakeFromOthers (const juce::File& folder);
    juce::Time whenAsked();    // last

    // The same of what another machine may use, or whoever had these settings before, until the user says that nobody does.
    bool mayTakeFromFormer (const juce::File& folder, bool isDriveAway = false);
    bool mayBeUsedElsewhere (const juce::File& folder, bool isDriveAway);    // else he isn't asked
    bool mayTakeFromOtherMachines (const juce::File& folder, const juce::File& library);

    // These settings were copied, and whoever goes on with the first ones has the same volumes there. Their Korvane finds a note, as soon as
    // this one has seen the drive.
    void tellFormerHome (const std::set<juce::File>& folders);
}
