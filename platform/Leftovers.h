// A program that is killed can't remove its unfinished files, and they lie wherever the user had it write. So each is noted while it
// is written, and the next start removes what the notes of dead processes name.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    struct Leftovers
    {
        // Removes them, and has this process keep its notes in the same folder. Before any thread writes.
        static void sweep (const juce::File& notesFolder);

        // Hidden, and one that nobody can foresee: in a folder that others can write to, a link could wait there.
        static juce::String nameOfUnfinished (const juce::String& what);

        // A file or folder that is called .part, or lies in the program's folder of temporary files.
        static void note (const juce::File& unfinished);    // of a folder once more when it was made: by its number it is known
        static void forget (const juce::File& unfinished);

        // Whoever can write beside a folder can give its name to one of the user's. Only the folder with this identifier goes.
        static juce::uint64 identifierOf (const juce::File& folder);
        static bool removeFolder (const juce::File&, juce::uint64 identifier);
    };
}
