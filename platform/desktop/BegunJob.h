// A job of several steps that change files, and what is stored about them. It is noted before the first step and forgotten after the last,
// so that the next start finds what a crash or a loss of power cut short, and completes it or takes it back.
//
// A note counts only in the folder, and on the machine, where it was written. In a copied home, or settings that were somebody else's, the
// files that it names are others, or nobody has begun anything with them: there it stays, and nothing is done.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    class BegunJob
    {
    public:
        // The note is on the drive when this returns. What it says, mostly paths, is all that the next start learns.
        BegunJob (const juce::String& kind, const juce::StringArray& note);
        ~BegunJob();
        JUCE_DECLARE_NON_COPYABLE (BegunJob)

        void note (const juce::StringArray&);    // instead of the first: from here on the next start has other things to do
        void add (const juce::StringArray&);     // behind what is noted: a crash may leave a part of it

        void stay()    { isLeft = true; }        // for the next settling, though this ends

        // Nothing can be done before a later start.
        static void leave (const juce::String& kind, const juce::StringArray& note);

        // Hands over the notes of this kind whose processes have gone. A job that can't be settled yet, as its drive isn't there, is kept
        // for a later start: false.
        static void settle (const juce::String& kind, const std::function<bool (const juce::StringArray& note)>&);

        // Also when it was noted. What has come to its places since then may be the user's: see MadeFiles::findChangedSince.
        static void settle (const juce::String& kind, const std::function<bool (const juce::StringArray& note, juce::Time noted)>&);

        // All that is noted names places in a folder that lies elsewhere now, or of which this is a copy.
        static void follow (const juce::File& from, const juce::File& to);

    private:
        const juce::File file;
        int handle = -1;
        bool isLeft = false;
    };
}
