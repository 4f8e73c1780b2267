// Gives a folder of the library another place: whatever names it learns the new one, then the old folder goes. On the same drive it only
// changes its name. A crash in between leaves a note with which the next start completes the move, or leaves all as it was.
#pragma once

#include <toolkit/toolkit.h>

struct FolderMove
{
    // Nothing has that name, or an empty folder, which gives way. A folder that holds something is somebody else's.
    static bool isFree (const juce::File& place);

    // The catalog can't note a new place on a full drive, nor that a volume goes, and a copy can take hours. Empty: it can.
    static juce::String tellNoRoomForNotes (const char* what = "the new location");

    // For questions: where it really lies, unless its path tells the user.
    static juce::File placeToTell (const juce::File&);

    // Templates have a link to each project above its folder, with the name of that. That of an earlier version leads nowhere since an
    // earlier move, and many drives take no links, but the project itself has arrived.
    static bool leadsToArrived (const juce::File& link, const juce::File& copy);

    // Whoever walks through folders keeps all around him open, and an archive can have thousands in each other.
    static constexpr int deepestWalk = 100;

    // `copy` fills a new folder on the other drive, and says whether that has all. False: everything is as before. Any thread.
    static bool move (const juce::File& from, const juce::File& to, const std::function<bool (const juce::File& copy)>& copy);

    // `copy` already holds all of it.
    static bool leaveFor (const juce::File& copy, const juce::File& from);

    // What of the user's has stayed in the old place of a folder that was moved, as he changed it meanwhile. Mostly empty.
    static juce::String tellWhatStayed (const juce::File& from);
    static juce::String tellWhatStayed (const std::vector<juce::File>&);    // these, from a folder that has others, too

    // Before the library moves: what lies there in the folders of volumes, but is the user's. Any thread.
    static std::vector<juce::File> findUsersFiles (const juce::File& library);
    static bool isWholeNoted (const juce::File& library);      // else nothing tells whose the files of some volumes are

    // Afterwards: where he finds what didn't stay. Mostly empty.
    static juce::String tellUsersFiles (const std::vector<juce::File>&, const juce::File& from, const juce::File& to,
                                        const juce::String& withWhat = "volumes");

    // Templates have moved along. Mostly empty.
    static juce::String tellOfProjects (const juce::File& to);

    // What a copy of the folder lacks: links in it may be a stranger's, and other people may keep something to themselves. Mostly empty.
    static juce::String tellWhatCopyLacks (const juce::File& folder, const juce::File& copy);
    static juce::StringArray getFoldersOfProgram();    // which it makes in the catalog, beside those of volumes

    // Only what names the folder learns its new place: the user has moved it himself.
    static bool follow (const juce::File& from, const juce::File& to);

    // The user has copied the catalog himself, and may delete the first one: its volumes play from the copy. Those that it lacks stay where
    // they are, and he is told.
    static bool useCopy (const juce::File& from, const juce::File& to);
    static juce::String tellVolumesLeftIn (const juce::File& from);    // mostly empty

    // It has not changed since it was copied. The copy's time may be its own.
    static bool isCopied (const juce::File& original, const juce::File& copy);

    // Whether both are copies of one file, as far as some of it can tell. Anybody's can be as large.
    static bool haveSamePart (const juce::File&, const juce::File&);

    // While the program starts. The text is for the user, and mostly empty.
    static juce::String settle();
};
