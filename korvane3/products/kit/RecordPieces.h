// What several lines' records store in a form of its own: flags as whole numbers, and lists of names.
#pragma once

#include <korvane3/data/records/RecordStream.h>

namespace RecordPieces
{
    inline void flag (RecordWriter& write, bool value)     { write (value ? 1 : 0); }
    inline void flag (RecordReader& read, bool& value)     { value = read.next<int>() != 0; }

    inline void names (RecordWriter& write, const juce::StringArray& values)
    {
        write (values.size());

        for (const auto& value : values)
            write (value);
    }

    inline void names (RecordReader& read, juce::StringArray& values)
    {
        for (int i = read.count (1); --i >= 0;)
            values.add (read.next<juce::String>());

        values.removeDuplicates (true);
    }

    // As the catalog lists them: the plug-ins that an element was made with.
    inline juce::StringArray fromCatalog (const juce::String& listed)
    {
        auto names = juce::StringArray::fromTokens (listed, ",", {});
        names.trim();
        names.removeEmptyStrings();
        names.removeDuplicates (true);
        return names;
    }
}
