// Where an effect takes a picture from: a package of a library, or a plain file. Texture fills, pattern fills, the swatches of a
// texture flip-flop and the body of an extruded text all say it with the same two attributes.
#pragma once

#include <motionstage/effects/Effect.h>

class ImageFillEffect;

class Fill
{
public:
    // That of a texture or pattern fill, or of an extruded text; none for other effects.
    static std::optional<Fill> of (Effect*);

    // The same, or those of all swatches; of all effects.
    static std::vector<Fill> allOf (Effect&);
    static std::vector<Fill> allOf (const std::vector<Effect*>&);
    static std::vector<Fill> allOf (const Composition&);
    static std::vector<Effect*> effectsOf (const Composition&);    // of its layers, and on the finished frame

    static constexpr auto smallPicture = "SettingsPreview.png";    // of a texture package, in whichever format it holds it

    bool isPattern() const              { return texture == nullptr; }
    juce::String getPlace() const       { return place->value.text; }       // a package, or a folder
    juce::String getName() const        { return name->value.text; }        // of the picture in there
    bool isFromPackage() const;
    juce::File getFile() const;                                             // the package or the plain file; none when nothing is chosen

    static bool isPackage (const juce::String& place);
    static juce::File plainFile (const juce::String& place, const juce::String& name);    // none: they mean a package, or nothing

    void set (const juce::String& newPlace, const juce::String& newName) const;

    // The canvas works with a texture at a quarter of its size, output with all of it. A package has each under another name.
    void useWholePicture (const juce::String& nameInPackage) const;

    ImageFillEffect* texture = nullptr;                                     // null for a pattern

private:
    Fill (Effect&, int placeIndex, int nameIndex);

    Attribute* place;
    Attribute* name;
};
