// Stores an extruded-text effect as a package of the effect library: its parameters, with pictures of what it looks like.
#pragma once

#include <toolkit/toolkit.h>

class Effect;

namespace TypeliftPackage
{
    inline constexpr auto extension = ".tztypelift";

    bool isMadeOf (const Effect&);
    juce::File getLibraryFolder();

    juce::Image GetPreviewImage (Effect&);                   // on a grey disc
    bool SaveTypeliftEffectToLibrary (Effect&, const juce::File& package);
}
