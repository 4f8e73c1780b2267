// Whoever copies his home to another computer can have another number there. His folders then seem to be somebody else's, and after a copy
// with "sudo" they are root's. Only root can give them back.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    bool isOfOtherComputer (const juce::File&);    // nobody who works on this one has its owner's number

    // The program's own folders that the user has to make his first.
    juce::Array<juce::File> foldersToTakeOver();

    // Those that another user of this computer owns, under the names that they have since this start: he may have laid them there.
    juce::Array<juce::File>& foldersSetAside();

    // Links in their places that led to other files, also under the names that they have since this start.
    juce::Array<juce::File>& linksSetAside();
}
