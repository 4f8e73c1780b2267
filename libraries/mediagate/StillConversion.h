// Pictures between canvases, the toolkit's images and files.
#pragma once

#include <platform/media/Still.h>
#include <rasterdeck/Canvas.h>

namespace Utility
{
    // What becomes of a single picture in its file.
    struct StillFormat
    {
        juce::uint32 type = 'PNGf';             // a four-character code as of ImageSequenceType
        media::StillOptions options;
        int dpi = 72;
        juce::MemoryBlock colourProfile;        // of the source
        bool isPremultiplied = false;           // it lies on black; always where the type has no alpha
    };

    void WriteStill (Canvas, const juce::File&, const StillFormat&);        // throws media::Error

    // True when the file was written; quality goes up to 1024.
    bool WriteFrame (const Canvas&, const juce::File&, juce::uint32 type = 'PNGf', int quality = 1000, int dpi = 72);

    juce::Image toImage (Canvas);       // as the toolkit draws it

    // Invalid when it can't be read.
    juce::Image GetImageUsingQT (const juce::File&);
    juce::Image GetImageUsingQT (const void* data, size_t size);

    using CanvasFunctions::Rescale;
}
