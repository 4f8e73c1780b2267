/*
 * Finds the attributes with which an effect names its picture, and reads or changes them in one
 * way for all kinds of effects. Fill::of recognises a single effect, and the allOf functions apply
 * it to swatches, lists and compositions. A Fill holds pointers into its effect, so it must not
 * outlive the effect, and its copies all change the same attributes. What place and name mean
 * together is decided by isPackage and plainFile, on which getFile relies.
 */
#include <motionstage/packages/Fill.h>
#include <motionstage/effects/textures/TextureFlipFlopEffect.h>
#include <motionstage/effects/textures/TypeliftEffect.h>
#include <motionstage/scene/Composition.h>

// Places among the attributes, which are those of stored presets
enum { texturePlace = 9, textureIsSmall = 10, textureName = 13, patternPlace = 18, patternName = 19 };

// The cast gives null for a pattern, and isPattern goes by that.
Fill::Fill (Effect& effect, int placeIndex, int nameIndex)
    : texture (dynamic_cast<ImageFillEffect*> (&effect)), place (effect.getAttributeAt (placeIndex)),
    name (effect.getAttributeAt (nameIndex))
{
}

std::optional<Fill> Fill::of (Effect* effect)
{
    // An extruded text is replaced by the texture fill of its body, which then passes the test
    // below like any other.
    if (auto* body = dynamic_cast<TypeliftEffect*> (effect))
        effect = &body->GetTextureFillEffect();

    if (dynamic_cast<ImageFillEffect*> (effect) != nullptr)
        return Fill (*effect, texturePlace, textureName);

    if (effect != nullptr && effect->GetUniqueEffectName() == "Pattern Fill")
        return Fill (*effect, patternPlace, patternName);

    return {};
}

std::vector<Fill> Fill::allOf (Effect& effect)
{
    std::vector<Fill> fills;

    if (const auto own = of (&effect))
        fills.push_back (*own);

    // Swatches come in the order of their index, but those without a fill are left out, so a place
    // in the result is not a swatch's index.
    if (const auto* flipFlop = dynamic_cast<TextureFlipFlopEffect*> (&effect))
        for (int i = 0; i < FlipFlopEffect::numberOfSwatches; ++i)
            if (const auto swatch = of (flipFlop->GetTextureFillEffectAtSwatch (i)))
                fills.push_back (*swatch);

    return fills;
}

std::vector<Fill> Fill::allOf (const std::vector<Effect*>& effects)
{
    std::vector<Fill> fills;

    for (auto* effect : effects)
        for (const auto& fill : allOf (*effect))
            fills.push_back (fill);

    return fills;
}

std::vector<Effect*> Fill::effectsOf (const Composition& composition)
{
    std::vector<Effect*> effects;

    for (const auto* layer : composition.GetAllLayers())
        effects.insert (effects.end(), layer->GetAllEffects().begin(), layer->GetAllEffects().end());

    // The effects on the finished frame come after those of all layers.
    effects.insert (effects.end(), composition.GetAllCompositeEffects().begin(), composition.GetAllCompositeEffects().end());
    return effects;
}

std::vector<Fill> Fill::allOf (const Composition& composition)    { return allOf (effectsOf (composition)); }

bool Fill::isPackage (const juce::String& place)
{
    // Goes by the path's ending alone, in upper or lower case, and never looks at the disk.
    return juce::File::isAbsolutePath (place) && juce::File (place).hasFileExtension ("tzTexture;tzPattern;tzGrainblend");
}

bool Fill::isFromPackage() const    { return isPackage (getPlace()); }

// Looks and lists come from others, too. What counts as a package is read as nothing else, though it be missing, and a name leads nowhere
// but into its folder: whoever asks where a picture lies must not be told another place.
juce::File Fill::plainFile (const juce::String& place, const juce::String& name)
{
    // "/pics" with "oak.png" gives "/pics/oak.png". The names "../oak.png" and "/oak.png" have a
    // slash and give no file, as does an empty name.
    const bool isName = name.isNotEmpty() && ! name.containsChar ('/') && name != "..";
    return isName && juce::File::isAbsolutePath (place) && ! isPackage (place) ? juce::File (place).getChildFile (name) : juce::File();
}

// For a package the result is the package itself, whatever the name says.
juce::File Fill::getFile() const    { return isFromPackage() ? juce::File (getPlace()) : plainFile (getPlace(), getName()); }

void Fill::set (const juce::String& newPlace, const juce::String& newName) const
{
    place->SetValue (newPlace);
    name->SetValue (newName);
}

void Fill::useWholePicture (const juce::String& nameInPackage) const
{
    // Must come first: a pattern's texture is null.
    if (isPattern())
        return;

    texture->getAttributeAt (textureIsSmall)->SetValue (false);

    // A plain file is the same picture at both sizes, so it keeps its name; for it only the flag
    // above changes.
    if (isFromPackage())
        name->SetValue (nameInPackage);
}
