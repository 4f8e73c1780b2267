// Readers for the print formats that the movie library reads only in part.
#pragma once

#include <platform/media/Still.h>

namespace media
{
    Still readTiff (const juce::MemoryBlock& file);
    Still readPsd (const juce::MemoryBlock& file);      // the flattened picture

    // Such a file has no mark, only a header whose bytes all have to make sense.
    bool isTarga (std::string_view file);

    Error damagedPicture (const juce::String& why);

    // A damaged header must not take all memory.
    constexpr juce::int64 mostPixels = 1 << 28;
    constexpr bool isCredibleSize (juce::int64 width, juce::int64 height)
    {
        return width > 0 && height > 0 && width <= 100000 && height <= 100000 && width * height <= mostPixels;
    }

    void needCredibleSize (juce::int64 width, juce::int64 height);    // throws as well

    // A still of this size, or an error when it is absurd.
    Still emptyStill (juce::int64 width, juce::int64 height);

    void needMemoryFor (size_t bytes);    // throws when there is too little
}
