// The fragment programs that blend one picture into another on the graphics device: what each mode computes, by name.
#pragma once

#include <toolkit/toolkit.h>

namespace media
{
    // Its text in the device's language; empty when there is no program of this name.
    juce::String blendProgram (const juce::String& entryPoint);

    const std::vector<juce::String>& blendProgramNames();
}
