// A program that is killed can't remove its unfinished files, and they lie wherever the user had it write. So each is noted while it
// is written, and the next start removes what the notes of dead processes name.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    struct Leftovers
    {
        // Removes them, and has this process keep its notes in the same folder. Before any thread writes. What can't be removed yet is tried
        // again by later starts. Among temporary files, which lie around the notes unless they are named, all that was noted goes.
        static void sweep (const juce::File& notesFolder, const juce::File& temporaryFolder = {});

        // Films of such a process may lie in a folder that the user has taken elsewhere since. Looks through all that is below these, which can
        // take minutes.
        static void giveFromMovedFolders (const std::vector<juce::File>& roots, const std::function<bool()>& goesOn);

        // Hidden, and one that nobody can foresee: in a folder that others can write to, a link could wait there.
        static juce::String nameOfUnfinished (const juce::String& what);

        // The folders are those of inPlace::OwnFolder. In one with films of the user's whatever is whole goes beside it, where he looks for
        // it: half a file has a hidden name.
        enum Kind { file, closedFolder, openFolder, films };

        // It is called .part, or lies in the program's folder of temporary files; there it can be of any kind.
        static void note (const juce::File& unfinished, Kind = file);
        static void forget (const juce::File& unfinished);

        // It is noted by its name, which nobody else has: a stick may have another place by now. Films are the user's.
        static bool contain (const juce::File&);
    };
}
