// The text form of output settings: values in a fixed order, each closed by "$".
#pragma once

#include <toolkit/toolkit.h>

class SettingsText
{
public:
    void add (const juce::String& value)       { text << value << "$"; }
    void add (juce::int64 value)               { text << value << "$"; }
    void addFraction (double value)            { text << juce::String (value, 6) << "$"; }

    // As unsigned numbers, so -1 is written as 4294967295.
    void addUnsigned (int value)               { add ((juce::int64) (juce::uint32) value); }

    juce::String text;

    // The values of a stored text. The file's name comes first and may hold a "$" itself, so it ends where one of these numbers of
    // values remains (older texts lack the last two). All others are numbers, except the one at `textAt`. Empty: no such text.
    static juce::StringArray split (const juce::String&, std::initializer_list<int> valuesAfterName, int textAt = -1);

    static int number (const juce::String& value)    { return (int) value.getLargeIntValue(); }
};
