// Encodes a picture in the program's own still format: see EncodedStill.
#pragma once

#include <toolkit/toolkit.h>

class CgImageEncoder
{
public:
    // 24 bits leave the alpha out; any other number keeps it. The pixels are borrowed until the picture is encoded.
    CgImageEncoder (juce::uint32* pixels, long width, long height, short bitsPerPixel);

    // Writes at the stream's position. Quality 0 to 1024. False when encoding or writing fails.
    bool EncodeCgImage (juce::OutputStream*, int quality) const;

    // Of the pictures inside stills and frame streams, as the JPEG encoder takes it.
    static int jpegPercent (int quality)    { return juce::jlimit (0, 100, juce::roundToInt (quality / 10.24)); }

private:
    juce::uint32* pixels;
    int width, height;
    bool hasAlpha;
};
