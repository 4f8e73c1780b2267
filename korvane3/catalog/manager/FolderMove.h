// Gives a folder of the library another place: it is copied, then whatever names it learns the new place, then the old one goes. A crash
// in between leaves a note with which the next start completes the move, or takes the copy back.
#pragma once

#include <toolkit/toolkit.h>

struct FolderMove
{
    // `copy` brings the files there, be it by a new name for the folder, and leaves nothing of its own when it fails. False: everything is
    // as before. Any thread.
    static bool move (const juce::File& from, const juce::File& to, const std::function<bool()>& copy);

    // While the program starts. The text is for the user, and mostly empty.
    static juce::String settle();
};
