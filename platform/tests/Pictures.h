// Pictures for the media tests: each shows its number as a row of black and white bars, so that any codec keeps it readable.
#pragma once

#include <platform/media/Media.h>

namespace test
{
    struct Picture
    {
        Picture (int w, int h) : words ((size_t) (w * h)), width (w), height (h) {}

        juce::uint32& at (int x, int y)          { return words[(size_t) (y * width + x)]; }
        juce::uint32 at (int x, int y) const     { return words[(size_t) (y * width + x)]; }
        media::Pixels view()                     { return { words.data(), width, height }; }

        std::vector<juce::uint32> words;
        int width, height;
    };

    constexpr int numberBits = 8;

    // Above the bars smooth colours, at the left transparent ones.
    inline Picture numbered (int number, int width, int height)
    {
        Picture p (width, height);

        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
            {
                const auto ramp = [] (int at, int size) { return (juce::uint32) (16 + at * 200 / size); };
                const bool bar = (number >> (x * numberBits / width) & 1) != 0;
                const auto colour = y >= height / 2 ? (bar ? 0xffffffu : 0)
                                                    : ramp (x, width) << 16 | ramp (y, height) << 8 | ramp (width - x, width);
                p.at (x, y) = (juce::uint32) std::min (255, x * 1020 / width) << 24 | colour;
            }

        return p;
    }

    inline int numberOf (const Picture& p)
    {
        int number = 0;

        for (int bit = 0; bit < numberBits; ++bit)
            if ((p.at ((2 * bit + 1) * p.width / (2 * numberBits), p.height * 3 / 4) & 255) > 127)
                number |= 1 << bit;

        return number;
    }

    // The largest difference of any channel in the smooth half, above the rows that share their colours with the bars; without alpha, what
    // was read has to be opaque.
    inline int difference (const Picture& a, const Picture& b, bool alpha)
    {
        int largest = 0;

        for (int y = 0; y < a.height / 2 - 2; ++y)
            for (int x = 0; x < a.width; ++x)
                for (int shift = 0; shift < 32; shift += 8)
                {
                    const int expected = shift == 24 && ! alpha ? 255 : int (b.at (x, y) >> shift & 255);
                    largest = std::max (largest, std::abs (int (a.at (x, y) >> shift & 255) - expected));
                }

        return largest;
    }

    inline juce::MemoryBlock colourProfile()
    {
        // The smallest profile that the PNG writer takes: header and an empty table of tags.
        juce::MemoryBlock profile (132, true);
        auto* bytes = (juce::uint8*) profile.getData();
        bytes[3] = 132;
        bytes[8] = 2;
        std::memcpy (bytes + 12, "mntrRGB XYZ ", 12);
        std::memcpy (bytes + 36, "acsp", 4);
        const juce::uint8 whitePoint[] = { 0, 0, 0xf6, 0xd6, 0, 1, 0, 0, 0, 0, 0xd3, 0x2d };
        std::memcpy (bytes + 68, whitePoint, 12);
        return profile;
    }
}
