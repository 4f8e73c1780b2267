// Opens XML from outside: a disc, a package, the web. Refused is what could exhaust the memory or the stack, or make the parser
// read further files. Whatever the user or anybody else can have written is from outside: preferences and presets too.
#pragma once

#include <toolkit/toolkit.h>

namespace xml
{
    constexpr juce::int64 largestForeignDocument = 32 << 20;    // bytes
    constexpr int deepestForeignNesting = 100;
    constexpr int mostForeignAttributes = 300;                  // of an element; real ones have some dozens
    constexpr int mostForeignElements = 1'000'000;              // the smallest takes ten times its bytes, and documents are copied

    // In place of juce::parseXML. Null when the document is refused (the log says why), doesn't parse, or has another root than `tag`.
    std::unique_ptr<juce::XmlElement> parseForeign (const juce::String& text, juce::StringRef tag = {});
    std::unique_ptr<juce::XmlElement> parseForeign (const juce::File&, juce::StringRef tag = {});

    // For an XMLParser. Null, with the reason in the log, when it can't be read or is refused. It may still fail to parse.
    std::unique_ptr<juce::XmlDocument> openForeign (const juce::String& text);
    std::unique_ptr<juce::XmlDocument> openForeign (const juce::File&);

    // What is wrong with the text, or null. Ask it before a document takes the place of one that can be read.
    const char* findHarm (std::string_view text);

    // The program writes some elements and attributes of its own around what came from outside, and can read that again. Others can have
    // written it, too.
    std::unique_ptr<juce::XmlElement> parseOwn (const juce::String& text);
    std::unique_ptr<juce::XmlElement> parseOwn (const juce::File&);
    const char* findHarmInOwn (std::string_view text);    // ask it before a document takes the place of one that can be read
}
