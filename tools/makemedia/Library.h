// The libraries that come with the program: textures, patterns (both Material.h), their blends, presets of effects, and layouts
// (Letters.h).
//
//     <presets>
//       <texture name="Oak" .../>
//       <effect name="Gradient_Effect" preset="Shared/Presets/Gradient/Standard/Dawn" colours="203060 0.4:f08060 ffe0a0"/>
//       <blend name="Pool" width="1500"> <layer volume="..." texture="..."> <scene/> </layer> </blend>
//       <picture-layout name="Postcard"> <scene/> </picture-layout>
//     </presets>
//
// The layers of a blend stand from the top; each scene is that of its texture, for the pictures of the package.
//
// An effect, here and in the layers of letters, is described by:
//   <set name= value=/>    an attribute, as project files have it
//   colours                of a gradient, those between its ends with their places; of a flip-flop its swatches
//   fills                  names of textures or of a pattern of the library, separated by commas
//   curve                  how far the quarter tones are raised, in levels: "-12 0 12"; for all colours, or red, green and blue
#pragma once

#include <motionstage/packages/Fill.h>

namespace Library
{
    void make (const juce::XmlElement& presets, const juce::File& target);

    inline juce::File folder;               // where `fills` are found

    std::unique_ptr<Effect> makeEffect (const juce::XmlElement&);
    juce::String idOf (const Fill&);        // empty without a package
}
