// Encodes a picture in the program's own still format: see EncodedStill.
#pragma once

#include <toolkit/toolkit.h>

struct EncodedStill;

class CgImageEncoder
{
public:
    // 24 bits leave the alpha out; any other number keeps it. The pixels are borrowed until the picture is encoded.
    CgImageEncoder (juce::uint32* pixels, long width, long height, short bitsPerPixel);

    // A picture drawn on black, or one colour, with a grey picture of the same size as its alpha. The files are read when it is encoded.
    CgImageEncoder (const juce::String& colourFile, const juce::String& alphaFile);
    CgImageEncoder (juce::uint32 colour, const juce::String& alphaFile);

    // Writes at the stream's position. Quality 0 to 1024. False when encoding or writing fails.
    bool EncodeCgImage (juce::OutputStream*, int quality) const;

    // Of the pictures inside stills and frame streams, as the JPEG encoder takes it.
    static int jpegPercent (int quality)    { return juce::jlimit (0, 100, juce::roundToInt (quality / 10.24)); }

private:
    EncodedStill encodePixels (int quality) const;
    EncodedStill encodeFiles (int quality) const;

    juce::uint32* pixels = nullptr;
    int width = 0, height = 0;
    bool hasAlpha = true;
    juce::String colourFile, alphaFile;
    std::optional<juce::uint32> colour;
};
