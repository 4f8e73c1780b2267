// Whether a file comes from the maker of the program. Any thread.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    // Whether the maker signed the file (installation::signingIdentity): its last bytes are an XML comment that holds an
    // Ed25519ph signature of all bytes before. In a ZIP file they are the archive's comment.
    bool isAuthentic (const juce::File&);
    bool isAuthentic (juce::InputStream&);

    // Of a file that something signed names: SHA-256, as 64 small hexadecimal digits. Empty when it can't be read, or somebody has enough.
    juce::String digestOf (const juce::File&, const std::function<bool()>& goesOn = {});
    juce::String digestOf (std::string_view);
}
