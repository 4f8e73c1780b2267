// Pictures between canvases, the toolkit's images and files.
#pragma once

#include <rasterdeck/Canvas.h>

namespace Utility
{
    // True when the file was written; a type is a four-character code as of ImageSequenceType, quality goes up to 1024.
    bool WriteFrame (const Canvas&, const juce::File&, juce::uint32 type = 'PNGf', int quality = 1000);

    juce::Image toImage (Canvas);       // as the toolkit draws it

    // Invalid when it can't be read.
    juce::Image GetImageUsingQT (const juce::File&);
    juce::Image GetImageUsingQT (const void* data, size_t size);

    using CanvasFunctions::Rescale;
}
