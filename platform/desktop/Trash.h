// Where files go that may be the user's: he can take them back.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    // A file, or a folder with all that it holds. False: it stays, as its drive has no trash. Any thread.
    bool moveToTrash (const juce::File&);

    // For another file that needs its name. Where there is no trash, it stays beside that one, under a new name. Where it lies then; no
    // file: it can't be moved.
    juce::File moveOutOfWay (const juce::File&);

    // That one isn't wanted after all. It goes, if it is still there. What lay around it may have moved since, also to another drive.
    bool bringBack (const juce::File& movedAway, const juce::File& placeThen, const juce::File& placeNow);
    inline bool bringBack (const juce::File& movedAway, const juce::File& place)    { return bringBack (movedAway, place, place); }

    // Finds what moved out of the way when the program was killed before it could note where to: by a mark that was noted before. Where it is
    // known a path will do, too.
    class MovedAway
    {
    public:
        static juce::String markOf (const juce::File&);    // empty: there is none
        juce::File find (const juce::File& place, const juce::String& mark);    // no file: it is in its place, or gone

    private:
        using Files = std::multimap<juce::String, juce::File>;    // by mark
        const Files& filesIn (const juce::File& folder);
        std::map<juce::File, Files> folders;    // thousands of files can have moved to one
    };

    // For a new file that is whole, and is to have that name. What is there goes out of its way, unless it is the same.
    bool makeWay (const juce::File& written, const juce::File& target);

    // The same, and gives it the name. False: it can't be moved there, and what was there is back.
    bool moveInPlaceOf (const juce::File& written, const juce::File& target);
}
