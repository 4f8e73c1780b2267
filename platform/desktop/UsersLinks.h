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

    // Of these links he was told where each leads, for a purpose. A folder that he has chosen, or a document that he has saved there, says nothing
    // of what was installed behind them.
    enum Consent { toAll, toChoice, toDocuments };
    juce::String tellOthers (const juce::File&, Consent);    // the links on the way there to which he hasn't agreed, but for those to his home
    bool agreeToShown (const juce::File&, Consent);          // and the like. Empty: there are none
    std::vector<juce::File> findOthers (const juce::File&, Consent);

    // He was told where this one lies, and nothing of its folder.
    bool leadToDocument (const juce::File&);
    bool agreeToDocument (const juce::File&);

    // The user knows where his home and his documents lie, also on another drive. Any other link may have come from somebody else.
    bool isWhereNamed (const juce::File&, const juce::File& place);

    juce::String tellPlace (const juce::File&);       // its path, and where it leads when that doesn't say so

    bool isLink (const juce::File&);
    juce::File findPlace (const juce::File&);         // behind all links, also when its drive isn't connected

    // Of such a place. A home that moves takes it along, and so does the user who gives the program's folder another drive.
    juce::String describe (const juce::File& place);
}
