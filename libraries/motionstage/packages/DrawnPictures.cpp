/*
 * Finds pictures by descending: a composition gives its effects, each effect its fills and overlay
 * attributes, and each fill the compositions inside its texture, where the walk starts anew. The
 * callback gets a short-lived DrawnPicture that points at the effects' own attributes, so follow
 * changes the effects themselves.
 */
#include <motionstage/packages/DrawnPictures.h>
#include <motionstage/effects/textures/ImageFillEffect.h>
#include <motionstage/scene/Composition.h>

static constexpr auto documentLaidOver = "Change Overlay";

juce::File DrawnPicture::getFile() const
{
    if (fill)
        return fill->getFile();

    // Without a fill there must be an overlay, as in what forEach hands out. A relative path
    // counts as nothing chosen.
    return juce::File::isAbsolutePath (overlay->value.text) ? juce::File (overlay->value.text) : juce::File();
}

void DrawnPicture::follow (const juce::File& moved) const
{
    if (fill)
        return fill->set (moved.getParentDirectory().getFullPathName(), moved.getFileName());

    overlay->value.text = moved.getFullPathName();    // the effect would take it for another document, which brings other values
    overlay->changed = true;
}

void DrawnPicture::forEach (const Fill& fill, const Use& use)
{
    use ({ fill });

    // A pattern has no texture, so the descent ends with the pattern itself.
    if (fill.texture != nullptr)
        for (const auto* inside : { fill.texture->GetEffectComposition(), fill.texture->GetSourceComposition() })
            if (inside != nullptr)
                forEach (*inside, use);
}

void DrawnPicture::forEach (const std::vector<Effect*>& effects, const Use& use)
{
    for (auto* effect : effects)
    {
        for (const auto& fill : Fill::allOf (*effect))
            forEach (fill, use);

        for (int i = 0; i < effect->getNumberOfAttribute(); ++i)
            if (auto* attribute = effect->getAttributeAt (i); attribute->name == documentLaidOver)
                use ({ {}, attribute });
    }
}

void DrawnPicture::forEach (const Composition& composition, const Use& use)    { forEach (Fill::effectsOf (composition), use); }
