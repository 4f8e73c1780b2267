// Looks tags and attributes up without regard to case. The system's XML files were written by hands and programs that
// didn't agree on it, and the toolkit's own look-ups are exact.
#pragma once

#include <toolkit/toolkit.h>

namespace xml
{
    bool hasTag (const juce::XmlElement&, juce::StringRef tag);
    juce::XmlElement* child (const juce::XmlElement&, juce::StringRef tag);      // the first one, or null

    // The first attribute of that name; null when there is none, or no element.
    const juce::String* findAttribute (const juce::XmlElement*, juce::StringRef name);

    juce::String attribute (const juce::XmlElement&, juce::StringRef name, const juce::String& valueIfMissing = {});
    int intAttribute (const juce::XmlElement&, juce::StringRef name, int valueIfMissing = 0);
    double doubleAttribute (const juce::XmlElement&, juce::StringRef name, double valueIfMissing = 0);
    bool boolAttribute (const juce::XmlElement&, juce::StringRef name, bool valueIfMissing = false);

    // True for a text that begins with 1, t or y, after any blanks.
    bool toBool (const juce::String& text);
}
