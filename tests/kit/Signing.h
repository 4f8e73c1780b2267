// Signs files as the maker does, with a key that the installation trusts for the rest of the test program.
#pragma once

#include <toolkit/toolkit.h>

namespace test
{
    void sign (const juce::File&);    // a ZIP archive without a comment, or an XML file
}
