// Family and style of a font in stored projects. Other versions know "bold" and "italic"; a further style, like "Light", they pass over.
#pragma once

#include <toolkit/toolkit.h>

namespace StoredTypeface
{
    void write (const juce::Font&, juce::XmlElement&);
    void read (juce::Font&, const juce::XmlElement&);    // without a name the family stays
}
