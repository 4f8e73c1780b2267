// Paths as people type them. Only here "~" stands for the home folder; everywhere else it is a letter of a name.
#pragma once

#include <juce_core/juce_core.h>

// Half a path begins at `base`; without one it names no file. A blank at the end is taken for a mistake, unless a folder's name has one.
inline juce::File typedFile (const juce::String& text, const juce::File& base = {})
{
    const auto read = [&] (const juce::String& typed)
    {
        if (juce::File::isAbsolutePath (typed) || typed == "~" || typed.startsWith ("~/"))
            return juce::File (typed);

        if (const juce::URL copied (typed); typed.startsWithIgnoreCase ("file://") && copied.isLocalFile())    // in a file manager
            return copied.getLocalFile();

        return base == juce::File() ? juce::File() : base.getChildFile (typed);
    };

    const auto whole = read (text.trimStart()), withoutBlank = read (text.trim());
    return whole != withoutBlank && whole.exists() ? whole : withoutBlank;
}
