// The textures, patterns and effect presets that come with the program, so that its libraries are never empty.
#pragma once

namespace StarterLibrary
{
    // Copies into the libraries what they lack of it. Any thread.
    void install();
}
