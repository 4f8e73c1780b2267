// The program's own still format (".cgi"): a colour picture, or one colour, and an alpha picture, each encoded by itself.
#pragma once

#include <toolkit/toolkit.h>

struct EncodedStill
{
    enum class Type { files = 2, solidColour = 4, pixels = 5 };     // what it was encoded from

    Type type = Type::pixels;
    int width = 0, height = 0;
    bool hasAlpha = false;
    juce::uint32 colour = 0;                                        // 0xAARRGGBB, of a solid colour
    juce::MemoryBlock colours, alpha;                               // encoded pictures

    // Reads a stream that holds nothing else. None unless the size is sensible and all data lies in the stream.
    static std::optional<EncodedStill> read (juce::InputStream&);

    // At the stream's position; false when writing fails.
    bool write (juce::OutputStream&) const;

    // More is taken for damage: the size of a solid colour costs the file nothing, but its reader that much memory.
    static constexpr juce::int64 maxPixels = 1 << 28;
};
