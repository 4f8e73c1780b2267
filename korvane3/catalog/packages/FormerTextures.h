// Whose textures those were that have gone with a package. All packages put theirs into one folder: another one's can get the place and the
// id there. For work that is saved with the former one it is no new edition, unless its package is called alike. Any thread.
#pragma once

#include <toolkit/toolkit.h>

namespace FormerTextures
{
    // What saved work notes of a texture's contents. All of it counts, as others can make one whose parts are the same here and there. The
    // window waits, so of a large one some parts have to do. Empty: nobody can read it, or a server has it.
    constexpr int lengthOfPrint = 16;
    struct Prints    { juce::String whole, byParts; };    // the second one as earlier versions noted it
    Prints printsOf (const juce::File& texture);

    void note (const std::vector<juce::File>& textures);    // before they are removed

    // Whether one with these contents has made way for what these have brought; see Holders. Nothing: nobody has noted it. The user may have
    // deleted it himself.
    std::optional<bool> wasOf (const std::set<juce::String>& bringers, const juce::String& contents);

    // For the user, who has installed the package with these textures. Anybody can call one like a next edition.
    juce::String tellFollowed (const juce::String& package, const std::vector<juce::File>& textures);
}
