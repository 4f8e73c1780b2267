// What a package of a texture or a pattern holds: the picture, a quarter as large for the canvas, and two to look at. Any thread.
#pragma once

#include <qffcodec/PackageWriter.h>
#include <rasterdeck/Canvas.h>

struct TexturePackage
{
    static constexpr const char* productId = "907318";

    juce::String displayName, keyWords, comments;
    int seamless = -1;

    bool preEncoded = false;                // the picture goes in as it is, and so does the small one, if there is one:
    juce::File settingsPreview;

    std::function<void (double)> onProgress = [] (double) {};

    // False when the file holds no picture.
    bool fill (PackageWriter&, const juce::File& picture) const;

    // In the format that the name says: ".cgi", ".png", else a JPEG. Empty when that fails.
    static juce::MemoryBlock encode (const Canvas&, const juce::String& name, int quality = 1000);
};
