// Between the engine's frames and the pictures that packages show of themselves.
#pragma once

#include <rasterdeck/Canvas.h>

namespace PackagePictures
{
    juce::Image imageOf (const Canvas&);
    Canvas canvasOf (const juce::Image&);
}
