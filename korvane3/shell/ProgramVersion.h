// Of this build, as users, web pages and the updates manager know it.
#pragma once

#include <toolkit/toolkit.h>

namespace ProgramVersion
{
    inline constexpr const char* name  = "Korvane3";
    inline constexpr const char* major = "3";
    inline constexpr const char* minor = "89a";
    inline constexpr int build         = 172;

    inline juce::String getText()    { return juce::String (major) + "." + minor + "  Build " + juce::String (build); }
}
