// Whose textures those were that have gone with a package. All packages put theirs into one folder: another one's can get the place and the id
// there. For work that is saved with the former one it is no new edition. Any thread.
#pragma once

#include <toolkit/toolkit.h>

namespace FormerTextures
{
    void note (const std::vector<juce::File>& textures);    // before they are removed
    std::set<juce::String> findBringers (const juce::String& contents);    // as Holders name them. None: nobody knows
}
