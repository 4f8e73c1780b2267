// Whether a file comes from the maker of the program. Any thread.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    // Whether the maker signed the file (installation::signingIdentity): its last bytes are an XML comment that holds an
    // Ed25519ph signature of all bytes before. In a ZIP file they are the archive's comment.
    bool isAuthentic (const juce::File&);
}
