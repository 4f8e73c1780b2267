// Numbers as they stand in project files: "0.5", "12,-3.25". Exact both ways, whatever the machine's language.
#pragma once

#include <toolkit/toolkit.h>

namespace NumberText
{
    // Never with an exponent: readers of older projects don't know them.
    juce::String of (double);
    juce::String list (std::initializer_list<double>);
    juce::String list (const std::vector<float>&);

    // With six decimals, and more where a number needs them: "12.000000,-3.250000".
    juce::String reals (std::initializer_list<double>);

    // What the text has before the first piece that is no number; exponents are read.
    std::vector<double> parse (const juce::String&);

    // An attribute with one number. Not-a-number and infinity count as missing.
    double attribute (const juce::XmlElement&, const char* name, double missing = 0.0);

    // Red, green and blue: "255,128,0". Numbers that the text lacks are 0, and the colour is opaque.
    juce::String ofColour (juce::Colour);
    juce::Colour parseColour (const juce::String&);
}
