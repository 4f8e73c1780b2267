// Archives keep links, and whoever unpacks one owns them. So a link that has come in or above what the program has made counts as the user's only
// when he has said so, and only as long as it leads to the same place. Any thread.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop::usersLinks
{
    bool contain (const juce::File& link);
    bool leadTo (const juce::File& folder);     // each link on the way there is one of them
    bool agreeTo (const juce::File& folder);    // they are from now on. False: it can't be noted
    bool agreeToLink (const juce::File&);       // to this one alone
    juce::File findOther (const juce::File& folder, const juce::File& around);    // between them, or the folder itself; no file: there is none
    int numAgreed();                            // changes whenever the others may answer anew

    // On the way there, but for those to his home and the like. That he has chosen a folder behind one says nothing of what was installed there.
    enum Consent { toAll, toChoice };
    std::vector<juce::File> findOthers (const juce::File& folder, Consent);
    bool agreeToChoice (const juce::File& folder);

    // For documents that he saves himself. What is installed there would take the names of his files, so it counts for nothing else.
    bool leadToDocument (const juce::File&);
    bool agreeToDocument (const juce::File&);    // to a new one alone: nobody has told him where its folder leads

    // The user knows where his home and his documents lie, also on another drive. Any other link may have come from somebody else.
    bool isWhereNamed (const juce::File&, const juce::File& place);

    bool isLink (const juce::File&);
    juce::File findPlace (const juce::File&);         // behind all links, also when its drive isn't connected

    // Of such a place. A home that moves takes it along, and so does the user who gives the program's folder another drive.
    juce::String describe (const juce::File& place);
}
