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
        static void note (const juce::File& unfinished, std::optional<juce::uint64> ofFolder = {});    // once more when that was made
        static void forget (const juce::File& unfinished);

        // Only the one that is known by it (see InPlace.h); 0: whatever has the name.
        static bool removeFolder (const juce::File&, juce::uint64 identifier);
    };
}
