/*
 * Keeps a texture fill, or none, for each swatch and lets the one at the current swatch do the
 * drawing. PrepareForGlyph() has to come before render(), as it readies the fill for the glyph
 * that is drawn next. Copying, saving and loading run through the base class first and then over
 * the swatches by position, so a fill stays at its index and a gap stays a gap.
 */
#include <motionstage/effects/textures/TextureFlipFlopEffect.h>
#include <motionstage/scene/MostLayers.h>

static const Effect::Registration<TextureFlipFlopEffect> textureFlipFlop;

void TextureFlipFlopEffect::render (Canvas& canvas, const FrameContext& frame)
{
    // An empty swatch leaves the canvas untouched.
    if (auto* fill = GetTextureFillEffectAtSwatch (currentSwatch))
        fill->render (canvas, frame);
}

ImageFillEffect* TextureFlipFlopEffect::GetTextureFillEffectAtSwatch (int index) const
{
    // The fill stays owned by this effect, so the pointer ends when the swatch is given another
    // one.
    return juce::isPositiveAndBelow (index, numberOfSwatches) ? fills[(size_t) index].get() : nullptr;
}

void TextureFlipFlopEffect::SetTextureFillEffectAtSwatch (std::unique_ptr<ImageFillEffect> fill, int index)
{
    // With an index out of range the fill is destroyed on return, since it was handed over by
    // value.
    if (juce::isPositiveAndBelow (index, numberOfSwatches))
        fills[(size_t) index] = std::move (fill);
}

void TextureFlipFlopEffect::PrepareForGlyph (const GlyphPlace& glyph)
{
    // The base comes first, so that the swatch is looked up only after it has dealt with the
    // glyph.
    FlipFlopEffect::PrepareForGlyph (glyph);

    if (auto* fill = GetTextureFillEffectAtSwatch (currentSwatch))
        fill->PrepareForGlyph (glyph);
}

void TextureFlipFlopEffect::UnloadResources()
{
    // Not just the current one: other swatches may still hold what earlier glyphs had them load.
    for (auto& fill : fills)
        if (fill != nullptr)
            fill->UnloadResources();
}

static std::unique_ptr<ImageFillEffect> asFill (std::unique_ptr<Effect> effect)
{
    // The cast isn't checked, so this is only for effects known to be texture fills, such as a
    // copy of one.
    return std::unique_ptr<ImageFillEffect> (static_cast<ImageFillEffect*> (effect.release()));
}

void TextureFlipFlopEffect::copyStateTo (Effect& copy) const
{
    FlipFlopEffect::copyStateTo (copy);

    for (int i = 0; i < numberOfSwatches; ++i)
        if (const auto* fill = GetTextureFillEffectAtSwatch (i))
            static_cast<TextureFlipFlopEffect&> (copy).SetTextureFillEffectAtSwatch (asFill (fill->CreateCopy()), i);
}

std::unique_ptr<juce::XmlElement> TextureFlipFlopEffect::getXmlElement (int id) const
{
    auto element = FlipFlopEffect::getXmlElement (id);
    auto* swatches = element->createNewChildElement ("SwatchEffectArrayElement");

    for (int i = 0; i < numberOfSwatches; ++i)
    {
        // Empty swatches get an element too, because loading goes by position. If only index 3 has
        // a fill, it must still be the fourth child.
        auto* swatch = swatches->createNewChildElement ("SwatchEffectElement");

        if (const auto* fill = GetTextureFillEffectAtSwatch (i))
            swatch->addChildElement (fill->getXmlElement (i).release());
    }

    return element;
}

// Or in a folder of the user's, which can be on a drive that is away.
static bool isInPackage (const juce::String& place)
{
    if (! juce::File::isAbsolutePath (place))
        return true;

    const juce::File file (place);
    // The extension is tested first, so a package counts even when its file can't be found at the
    // moment. A plain folder gives false.
    return file.hasFileExtension ("tzTexture;tzPattern;tzGrainblend") || file.existsAsFile();
}

bool TextureFlipFlopEffect::LoadDataFromXml (const juce::XmlElement& element)
{
    if (! FlipFlopEffect::LoadDataFromXml (element))
        return false;

    const auto* swatches = element.getChildByName ("SwatchEffectArrayElement");

    for (int i = 0; i < numberOfSwatches; ++i)
    {
        // A missing list or a list that is too short gives null here, which ends as an empty
        // swatch.
        const auto* swatch = swatches == nullptr ? nullptr : swatches->getChildElement (i);
        const auto* saved = swatch == nullptr ? nullptr : swatch->getFirstChildElement();
        std::unique_ptr<ImageFillEffect> fill;

        // takeOne() is asked only when a fill was saved. If it refuses, this swatch stays empty
        // and loading goes on.
        if (saved != nullptr && CountedParts::takeOne())
        {
            fill = std::make_unique<ImageFillEffect>();
            fill->LoadDataFromXml (*saved);
            // Set after loading, so that a saved state can't leave the fill switched off.
            fill->enabled = true;
            fill->ShowTextureControls();

            // Packages hold the texture under this name.
            if (isInPackage (fill->GetPreviewLocation()))
                fill->SetTextureName ("SettingsPreview.png");
        }

        // Runs for null as well, which clears what the swatch held before loading.
        SetTextureFillEffectAtSwatch (std::move (fill), i);
    }

    return true;
}
