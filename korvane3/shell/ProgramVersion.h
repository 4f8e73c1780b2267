// Of this build, as users, web pages and the updates manager know it.
#pragma once

#include <markuporders/VersionOrder.h>
#include <platform/desktop/Installation.h>

namespace ProgramVersion
{
    inline constexpr const char* name = "Korvane3";

    // "3.89a  Build 172", of the installation's "3.89 Build 172_a".
    inline juce::String getText()
    {
        const auto installed = desktop::Installation::version();
        const VersionOrder parts (installed);
        return installed.upToFirstOccurrenceOf (" ", false, false) + juce::String::charToString (parts.letter) + "  Build "
             + juce::String (parts.build);
    }
}
