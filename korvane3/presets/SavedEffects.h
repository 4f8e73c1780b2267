// Stores effects as presets of their libraries, and takes them from there: gradients and their mattes, both flip-flops, bevels,
// strokes, levels, curves and extruded text.
#pragma once

#include <korvane3/data/state/ProductLine.h>
#include <korvane3/presets/TextureExporter.h>
#include <motionstage/packages/EffectPackage.h>

class SourceInfoGroup;

namespace EffectLibrary
{
    inline bool hasPresets (const Effect& effect)    { return EffectPackage::kindOf (effect) != nullptr; }

    juce::File getFolder (const Effect&);               // of its library; none without one
    juce::File getUsersFolder (const Effect&);          // in there, where the user's own go

    // Asks for a name that is free, and for those of the plain pictures that the effect draws, which go into the texture library
    // first. The new package; none when the user cancels or it fails, which he is told. Message thread.
    // A texture that was edited for its text goes with the preset, and comes back with it.
    juce::File SaveEffect (Effect&, const SourceInfoGroup* texturesOfText = nullptr);

    // A preset has packages only, so a picture whose drive is away would be gone for good: asks the user then.
    bool mayLeaveOutMissing (const std::vector<Fill>&);

    // Lets the user name and describe pictures before they become textures; false when he cancels. Without it they keep their names.
    inline std::function<bool (std::vector<EffectSaveInfo>&)> describePictures;

    // Lets the user choose a preset or a texture for the effect in a window, and says each time that the effect has changed.
    inline std::function<void (Effect&, bool ofTextures, std::function<void()> changed)> browse;

    bool SaveEffectToLibrary (const Effect&, const juce::File& package, const SourceInfoGroup* texturesOfText = nullptr);

    // The effect becomes the preset, with the textures of this machine's library, but stays on or off. What is wrong with the
    // package, for the user, with the effect as it was; empty when it is done.
    [[nodiscard]] juce::String apply (const juce::File& package, Effect&, SourceInfoGroup* texturesOfText = nullptr);

    // A new effect of the given kind; null when the package holds none.
    std::unique_ptr<Effect> load (const juce::File& package, const juce::String& uniqueEffectName);

    // Takes over all that a copy of the effect says, while those that point at the effect and its attributes can go on doing so. Only
    // the colours of a gradient and the fills of a flip-flop are made anew.
    void restore (Effect&, const Effect& copy);

    // In the element of a preset, beside what the effect itself stores. Who takes it draws no other edited texture any more.
    void storeEditedTexture (juce::XmlElement& preset, const Effect&, const SourceInfoGroup* texturesOfText);
    void takeEditedTexture (const juce::XmlElement& preset, Effect&, SourceInfoGroup* texturesOfText);
}
