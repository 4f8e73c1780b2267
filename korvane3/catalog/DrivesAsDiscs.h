// Users copy discs to drives, and the program takes the copy for the disc. But any volume can name a drive of the user's as its disc, and
// a path on it: then his own film would be rendered, or installed, in place of an item. So he is asked once for each, and also for a disc
// that says itself that it has another volume than the one of its name that he has, or says nothing while that one did. Message thread.
#pragma once

#include <toolkit/toolkit.h>

// False: a drive of his is only called like the disc. True also when there is no drive of that name.
bool mayStandForDisc (const juce::String& discId);
bool isKnownToStandForDisc (const juce::String& discId);    // any thread: nobody is asked. False: he has to be

// The same for a disc that has another edition of his volume: what is rendered from it looks different from his list. Installs ask about it
// themselves. True also when nobody knows which one he has installed.
bool acceptsEdition (const juce::String& discId);
bool isEditionAccepted (const juce::String& discId);    // any thread: nobody is asked
