// What lies in the place of a document that the user saves again. He is told when it can't simply be replaced.
#pragma once

#include <toolkit/toolkit.h>

namespace Utilities
{
    // Users protect a document from which others are to begin. Mail programs protect the copies that they open, as those soon go.
    bool isProtected (const juce::File&);

    // The user's link, to a document on a drive that is away. What is saved now would take the link's place.
    bool leadsNowhere (const juce::File&);
    juce::String tellWhereItLeads (const juce::File& link);    // for him, with what he can do

    // Asks whether he wants to save in the document's place. An archive can have brought a link there, so he is told where an unknown one
    // leads, and "Yes" counts for that as well.
    bool mayReplace (const juce::File& document, const juce::File& place, const juce::String& question);
}
