// Waiting until the drive has what was written, so that it outlasts a loss of power.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    // A file's contents, or a folder's names. False: they can't be written, and errno tells why.
    bool sync (const juce::File&);

    // Sends a file's contents to a slow drive piece by piece, as that may take minutes; `sync` does the rest. False: this thread is to end
    // meanwhile.
    bool writeOut (const juce::File&);

    // Each wait takes some milliseconds. While this lives, the new files that its thread finishes are waited for together, at its
    // end; one that lives within another leaves them to that. A file that replaces another is still waited for at once.
    class SyncedTogether
    {
    public:
        SyncedTogether();
        ~SyncedTogether();
        JUCE_DECLARE_NON_COPYABLE (SyncedTogether)

        // Waits now. False: the drive doesn't have all of them, and errno tells why. Whoever deletes an original next has to ask.
        bool wait()                       { return waitFor (release()); }

        // False: this thread has none, and nobody will wait.
        static bool add (const juce::File&);

        // For another thread to wait for; this one doesn't.
        std::set<juce::File> release()    { return std::exchange (files, {}); }
        static bool waitFor (const std::set<juce::File>&);

    private:
        SyncedTogether* const outer;
        std::set<juce::File> files;
    };
}
