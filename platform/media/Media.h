// What movies, stills, the player and the graphics device share: pixels, codes and errors.
#pragma once

#include <toolkit/toolkit.h>

namespace media
{
    // Four characters as a number, the first one highest: 'rle ' is 1919706400, as stored settings write it.
    using FourCC = juce::uint32;

    juce::String toString (FourCC);

    // A seekable source. An entry of a container is a juce::SubregionStream over its file.
    using Input = std::unique_ptr<juce::InputStream>;

    // Interlaced frames: which field comes first in time. The values stand in stored settings.
    enum class Fields { none = 1, upper = 2, lower = 3 };

    // Someone's memory: 0xAARRGGBB words, straight alpha, top row first, no gaps.
    struct Pixels
    {
        juce::uint32* data;
        int width, height;
    };

    // Thrown by everything that can fail. The text is fit for the user and the log.
    struct Error : std::runtime_error
    {
        enum Kind { cannotOpen, noSuchTrack, unsupported, noSpace, noMemory, failed };

        Error (Kind k, const juce::String& text) : std::runtime_error (text.toStdString()), kind (k) {}
        juce::String text() const    { return juce::String::fromUTF8 (what()); }

        Kind kind;
    };
}
