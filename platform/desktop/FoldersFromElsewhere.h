// Folders that the user has taken over from elsewhere, such as a catalog from an archive, or has moved to where others may come. Their links
// may lead to what is his own, and others can come with the next archive, or lead elsewhere one day. So nothing is made, moved or removed by
// one that leads out of such a folder, but in places to which he has agreed. In all other folders his links count. Any thread.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop::foldersFromElsewhere
{
    // To these places he agrees, and to no earlier ones. A folder that isn't there yet may come with another archive. False: it can't be noted.
    bool takeOver (const std::vector<juce::File>& folders, const std::vector<juce::File>& placesOutside);

    // The settings with these came to this machine. Until he is asked, nothing to which anybody has agreed before counts here. Other machines
    // with the same home go on as they did.
    bool closeHere (const std::vector<juce::File>& folders);
    std::vector<juce::File> getClosed();                     // of which he wasn't asked since

    void forget (const std::vector<juce::File>& folders);    // they are his own
    void moved (const juce::File& from, const juce::File& to);
    bool agreeTo (const juce::File& folder, const juce::File& place);    // to where a link in one of them leads. False as above
    bool contain (const juce::File&);                        // one of them itself
    std::vector<juce::File> getAll();                        // also those of other machines; some may come twice

    bool mayChangeIn (const juce::File& folder);             // false: errno is ELOOP, and the log says why

    // Of a file that is there, and may be a link: the folder in which it really lies. What takes its place needs no question, as that replaces
    // the link. False as above.
    bool mayWriteBehind (const juce::File&, const juce::File& folder);

    juce::String tellWhyNot (const juce::File& folder);      // for the user; empty: it may

    // Behind a message that something there could not be written: the reason and the way out, if this is why.
    juce::String withReason (const juce::String& message, const juce::File& folder);
}
