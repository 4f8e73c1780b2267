// Versions of the program as product discs and packages name them: "3.89 Build 172_a".
#pragma once

#include <toolkit/toolkit.h>

namespace Utilities
{
    // Whether a program of the available version can use what needs the required one. Without an available version: this program.
    bool IsVersionCompatible (const juce::String& required, const juce::String& available = {});
}
