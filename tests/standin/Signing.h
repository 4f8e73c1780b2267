// Signs files as the maker does, with a key that is new in each process. StandIn makes started programs trust it too.
#pragma once

#include <toolkit/toolkit.h>

namespace standin
{
    void sign (const juce::File&);    // a ZIP archive without a comment, or an XML file; this process trusts the key from now on
    juce::String signingIdentity();
}
