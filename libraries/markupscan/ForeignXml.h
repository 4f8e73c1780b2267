// Opens XML from outside: a disc, a package, the web. Refused is what could exhaust the memory or the stack, or make the parser
// read further files.
#pragma once

#include <toolkit/toolkit.h>

namespace xml
{
    constexpr juce::int64 largestForeignDocument = 32 << 20;    // bytes
    constexpr int deepestForeignNesting = 100;

    // Null, with the reason in the log, when the file can't be read or is refused. It may still fail to parse.
    std::unique_ptr<juce::XmlDocument> openForeign (const juce::File&);

    // What is wrong with the text, or null.
    const char* findHarm (std::string_view text);
}
