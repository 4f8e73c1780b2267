// Still pictures, read and written, and the compressed pictures inside frame streams and layered documents.
#pragma once

#include <platform/media/Media.h>

namespace media
{
    // Options of the still writers as stored settings carry them. Those that no writer reads are kept as loaded, and values
    // out of range (old presets hold some) count as "the type's default".
    struct StillOptions
    {
        int dontRecompress = 0;
        int interlaceStyle = -1;
        int targetSize = -1;
        int method = 0;
        int quality = -1;          // 0 to 1024
        int depth = 0;             // 24 or 32
    };

    struct Still
    {
        std::vector<juce::uint32> pixels;
        int width = 0, height = 0;
        int depth = 24;            // 32: with alpha
        juce::MemoryBlock iccProfile;

        Pixels view()    { return { pixels.data(), width, height }; }
    };

    Still readStill (juce::InputStream&);
    Still readStill (const juce::File&);

    // The type is one of 'PNGf' 'JPEG' 'TPIC' 'TIFF' '8BPS' 'BMPf'. Nothing half-written is left under the file's name.
    void writeStill (const juce::File&, FourCC type, const Pixels&, const StillOptions&, int dpi = 72,
                     const juce::MemoryBlock& iccProfile = {});

    // The depth with which this type is written under these options: 24 or 32.
    int stillDepth (FourCC type, const StillOptions&);

    // Quality 0 to 100.
    juce::MemoryBlock encodeJpeg (const Pixels&, int quality);

    // Small pictures by the thousand: each thread keeps its decoder. Invalid when the data is no JPEG, or too damaged to begin.
    juce::Image decodeJpeg (const void* data, size_t size);

    // With alpha. Quality 0 to 100; 100 gives back every byte.
    juce::MemoryBlock encodeJp2 (const Pixels&, int quality);
    void decodeJp2 (const void* data, size_t size, Pixels dest);

    // Modal. False: cancelled, nothing changed.
    bool showStillOptions (FourCC type, StillOptions&);
}
