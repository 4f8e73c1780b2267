// The textures, patterns and effect presets that come with the program, so that its libraries are never empty.
#pragma once

#include <toolkit/toolkit.h>

namespace StarterLibrary
{
    // Copies into the libraries what they lack of it. Any thread.
    void install();

    // The kind of a desktop::BegunJob: the textures move, and this folder with mixes of them, which lies beside, has to follow.
    inline constexpr auto movingBlends = "blends";

    // The user may have sorted it into a folder of his own.
    inline bool isOfProgram (const juce::String& uniqueId)    { return uniqueId.startsWith ("starter-"); }

    // What the user deletes in the program doesn't come back. What is lost otherwise does: looks may need it.
    void noteDeleted (const juce::File& package);
}
