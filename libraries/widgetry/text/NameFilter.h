// For the fields in which the user names what he makes: they take letters and digits of all languages, and of the other signs of ASCII
// those that are given.
#pragma once

#include <toolkit/toolkit.h>

class NameFilter : public juce::TextEditor::InputFilter
{
public:
    NameFilter (int longestName, const juce::String& takenSigns) : longest (longestName), signs (takenSigns) {}

    juce::String filterNewText (juce::TextEditor&, const juce::String& typed) override;

    // Of a preset, a font, a layout or a texture, and for what is said of it. A text field deletes its filter.
    static NameFilter* forPreset (int longest = 25)    { return new NameFilter (longest, " _'.+-!@#$%^&()"); }

private:
    const int longest;
    const juce::String signs;
};
