// Copies or moves files under a progress window. Every job says whether all arrived; a file arrives whole or not at all. Message thread.
#pragma once

#include <platform/MadeFiles.h>

namespace CopyProgressDialog
{
    using Pairs = std::vector<std::pair<juce::File, juce::File>>;    // from, to

    // With a list for new files nothing is replaced, and what arrives is noted there.
    bool CopyFiles (const Pairs&, bool moves, bool canBeCancelled, desktop::MadeFiles* newFiles = nullptr);
    bool CopyFileTo (const juce::File& source, const juce::File& destination, bool moves, bool canBeCancelled);

    void tellSilentDriveOf (const juce::File&);    // it isn't damaged, nor missing

    // Nothing in the program calls these.
    bool CopyFilesToFolder (const std::vector<juce::File>&, const juce::File& folder, bool moves, bool canBeCancelled);
    bool CopyFolder (const juce::File& source, const juce::File& destination, bool moves, bool canBeCancelled);    // with all below it

    // Any thread. A file that lies there already stays, and so does a colleague's, of which the user gets a copy. A source that can't be
    // deleted has arrived all the same.
    bool place (const juce::File& source, const juce::File& destination, bool moves, const std::function<bool (double fraction)>& goesOn);
}
