// Names of files that come from outside: from catalogs, or from other people's batch lists.
#pragma once

#include <toolkit/ForeignName.h>
#include <toolkit/toolkit.h>

namespace Utilities
{
    // As it was, but for what would lead out of the folder that it is put into.
    inline juce::String asFileName (const juce::String& name)
    {
        const auto plain = name.trim().replaceCharacter ('/', '-');
        return plain.startsWithChar ('~') || plain.containsOnly (".") ? "-" + plain : plain;
    }

    // For what the user is to find. Hidden folders hold the settings of other programs, and of "a\b" many scripts make "ab".
    inline juce::String asVisibleName (const juce::String& name)
    {
        auto first = name.getCharPointer();

        while (first.isWhitespace() || *first == '.')
            ++first;

        const auto plain = juce::String (first).trimEnd();
        juce::String visible;

        for (auto letter = plain.getCharPointer(); ! letter.isEmpty(); ++letter)
        {
            const bool isControl = *letter < ' ' || (*letter >= 0x7f && *letter < 0xa0);    // which terminals obey
            visible << juce::String::charToString (isControl || *letter == '/' || *letter == '\\' ? juce::juce_wchar ('-') : *letter);
        }

        return visible.isEmpty() ? "_" : ForeignName::withoutOrder (visible);
    }
}
