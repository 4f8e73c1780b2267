// Where files go that may be the user's: he can take them back.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    // A file, or a folder with all that it holds. False: it stays, as its drive has no trash. Any thread.
    bool moveToTrash (const juce::File&);

    // The trash that a drive has beside all that lies on it, and what the system keeps there. Neither moves along with that: the desktop can
    // put files back from there alone.
    bool isOwnOfDrive (const juce::File&);

    // For another file that needs its name. Where there is no trash, it stays beside that one, under a new name. Where it lies then; no
    // file: it can't be moved.
    juce::File moveOutOfWay (const juce::File&);

    // That one isn't wanted after all. It goes, if it is still there. What lay around it may have moved since, also to another drive.
    bool bringBack (const juce::File& movedAway, const juce::File& placeThen, const juce::File& placeNow);
    inline bool bringBack (const juce::File& movedAway, const juce::File& place)    { return bringBack (movedAway, place, place); }

    // For what a volume or package had brought, when an install fails that replaced it. It is no more the user's own than the new file, and an
    // archive can have laid a link on its way since. So it comes back only to the folder that it left, and never among settings.
    class BringingBack
    {
    public:
        BringingBack() = default;
        ~BringingBack();    // tells the user what stays away, and where it is
        JUCE_DECLARE_NON_COPYABLE (BringingBack)

        static juce::String findLinkedFolder (const juce::File& place);    // where the one around it really is; empty if no link leads there

        // False: it stays. `linkedFolder`: what was found before it moved away.
        bool mayComeTo (const juce::File& place, const juce::String& linkedFolder, const juce::File& movedAway);
        static bool bringBack (const juce::File& movedAway, const juce::File& placeThen, const juce::File& placeNow);

    private:
        juce::StringArray staying;
    };

    // Whoever shows windows has it, and is told at once of those before. Any thread brings files back.
    void onStayingAway (std::function<void (const juce::StringArray& files)>);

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
