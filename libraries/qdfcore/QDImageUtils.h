// What is told of a whole picture at a glance.
#pragma once

#include <toolkit/toolkit.h>

namespace QDImageUtils
{
    // Of all pixels, whatever their alpha. Opaque; black for none. Nothing in the program calls this.
    juce::Colour CalAverageColor (const uint32_t* pixels, int width, int height);

    // A JPEG file of 98 by 62, whatever the picture's shape. False when it can't be written.
    bool renderJPEGThumbNail (const uint32_t* pixels, int width, int height, const juce::File&);
}
