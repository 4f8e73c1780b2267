// Waiting until the drive has what was written, so that it outlasts a loss of power.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    // A file's contents, or a folder's names. False: they can't be written, and errno tells why.
    bool sync (const juce::File&);

    // Each wait takes some milliseconds. While this lives, the new files that its thread finishes are waited for together, at its
    // end. One that replaces another is still waited for at once.
    class SyncedTogether
    {
    public:
        SyncedTogether();
        ~SyncedTogether();
        JUCE_DECLARE_NON_COPYABLE (SyncedTogether)

        // False: this thread has none, and nobody will wait.
        static bool add (const juce::File&);

        // For another thread to wait for; this one doesn't.
        std::set<juce::File> release()    { return std::exchange (files, {}); }
        static void waitFor (const std::set<juce::File>&);

    private:
        std::set<juce::File> files;
    };
}
