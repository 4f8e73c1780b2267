// Folders that the user has taken over from elsewhere, such as a catalog from an archive. Their links may lead to what is his own, and others
// can come with the next archive, or lead elsewhere one day. So nothing is made, moved or removed by one that leads out of such a folder, but
// in places to which he has agreed. In all other folders his links count. Any thread.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop::foldersFromElsewhere
{
    void takeOver (const juce::File& folder, const std::vector<juce::File>& placesOutside);    // to these he agrees, and to no earlier ones
    void forget (const juce::File& folder);                                                    // it is his own
    void moved (const juce::File& from, const juce::File& to);
    bool contain (const juce::File&);                                                          // one of them itself

    bool mayChangeIn (const juce::File& folder);    // false: errno is ELOOP, and the log says why
}
