// Texts as one piece of bytes. Each ends with a zero byte, which no path holds.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    inline std::string joinZeroEnded (const juce::StringArray& texts)
    {
        std::string joined;

        for (const auto& text : texts)
            joined.append (text.toRawUTF8(), text.getNumBytesAsUTF8() + 1);

        return joined;
    }

    inline juce::StringArray readZeroEnded (const juce::File& file)
    {
        juce::MemoryBlock bytes;
        juce::StringArray texts;
        file.loadFileAsData (bytes);

        for (const char* at = bytes.begin(); at < bytes.end();)
        {
            const auto* zero = std::find<const char*> (at, bytes.end(), '\0');
            texts.add (juce::String::fromUTF8 (at, int (zero - at)));
            at = zero + 1;
        }

        return texts;
    }
}
