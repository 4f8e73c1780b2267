// How large a picture of so many pixels is in a layout: "16.9 x 9.5 cm at 300 dpi"
#pragma once

#include <toolkit/toolkit.h>

inline juce::String describePrintedSize (int width, int height, double dpi)
{
    const auto centimetres = [dpi] (int pixels) { return juce::String (pixels * 2.54 / dpi, 1); };
    return centimetres (width) + " x " + centimetres (height) + " cm at " + juce::String (juce::roundToInt (dpi)) + " dpi";
}
