// A long batch list is written while the user goes on. Whatever would lose the list, or needs its file, waits for that first.
#pragma once

#include <toolkit/toolkit.h>

class KvBatchItemDS;
class PicturesOfDocument;

bool finishSavingBatchList();    // false: it couldn't be written. The user has been told, and the list is unsaved again. Message thread
bool isBatchListBeingWritten();  // or may still come to a drive that has fallen silent

// The file of the list in the panel can be written by others, too. What they saved isn't replaced unasked, also not after a restart.
juce::Time whenBatchListWasWritten();                               // the file, as it was last seen
juce::String whichPrivateFileHeldBatchList();                       // as desktop::Privacy knows it; empty: others could read it
juce::String whichDriveHeldBatchList();                             // another one may have its name, or its folder be empty
juce::int64 howLargeBatchListWas();                                 // the same; -1: unknown
void continueBatchList (const juce::File&, juce::Time lastSeen, juce::int64 size, const juce::String& privateFile,
                        const juce::String& drive, juce::StringArray end);

juce::StringArray getEndOfBatchList (bool isPutBy = false);         // of that file, see PicturesOfDocument

bool isSomeoneReading();    // what the user is told now, and not later with other messages, or never

// Nothing without any. Documents from elsewhere can name pictures that the user wouldn't give away. He is told once.
void tellOfHiddenPictures (const juce::File& document, PicturesOfDocument&);
