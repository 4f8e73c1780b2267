// Signs files as the maker does, with a key that is new in each process. StandIn makes started programs trust it too.
#pragma once

#include <toolkit/toolkit.h>

namespace standin
{
    // A ZIP archive without a comment, or an XML file. This process trusts the key from now on.
    void sign (const juce::File&);
    void signList (const juce::File&, const juce::String& kind);    // see SignedList; the files that it names lie beside it
    juce::String signingIdentity();
}
