// Effects on the whole text of an editor, and what lies behind the text.
#include <mediagate/StillConversion.h>
#include <motionstage/text/editor/CgTextEditor.h>
#include <platform/media/InTime.h>
#include <platform/media/OpenedMovie.h>
#include <rasterdeck/CanvasFunctions.h>

void CgTextEditor::AddEffect (std::unique_ptr<Effect> effect, int index)
{
    if (effect == nullptr)
        return;

    effects.insert (juce::isPositiveAndBelow (index, GetNoOfEffects()) ? effects.begin() + index : effects.end(), std::move (effect));
    repaintText();
}

std::unique_ptr<Effect> CgTextEditor::DeleteEffect (int index)
{
    if (! juce::isPositiveAndBelow (index, GetNoOfEffects()))
        return nullptr;

    auto effect = std::move (effects[(size_t) index]);
    effects.erase (effects.begin() + index);
    repaintText();
    return effect;
}

void CgTextEditor::ClearEffects()
{
    effects.clear();
    repaintText();
}

void CgTextEditor::MoveEffect (int from, int to)
{
    AddEffect (DeleteEffect (from), to);
}

int CgTextEditor::GetEffectIndex (const Effect* effect) const
{
    const auto found = std::find_if (effects.begin(), effects.end(), [effect] (const auto& each) { return each.get() == effect; });
    return found == effects.end() ? -1 : (int) (found - effects.begin());
}

void CgTextEditor::DeselectAllEffects()
{
    for (auto& effect : effects)
        effect->selected = false;
}

bool CgTextEditor::hasEnabledEffect() const
{
    return std::any_of (effects.begin(), effects.end(), [] (const auto& effect) { return effect->enabled; });
}

// A shadow grows with its letters.
void CgTextEditor::scaleEffects (float ratio)
{
    effectsScale *= ratio;

    for (auto& effect : effects)
        effect->scale *= ratio;
}

void CgTextEditor::ApplyEffects (juce::Image& image, float zoom) const
{
    if (! hasEnabledEffect() || ! image.isValid())
        return;

    jassert (image.getFormat() == juce::Image::ARGB);
    const juce::Image::BitmapData data (image, juce::Image::BitmapData::readWrite);
    auto* pixels = (uint32_t*) data.data;
    jassert (data.lineStride == data.width * (int) sizeof (uint32_t));

    CanvasFunctions::UnPremultiply (pixels, data.width, data.height);

    for (const auto& effect : effects)
        if (effect->enabled && ! media::shouldReadersEnd())
            effect->render (pixels, data.width, data.height, { 0, 1 / zoom });

    CanvasFunctions::PremultiplyData (pixels, data.width, data.height);
}

//---- Background

void CgTextEditor::setBackground (const TextBackground& other)
{
    background = other;
    repaintCanvas();
}

void CgTextEditor::SetBackgroundStatus (BackGroundOptions status)
{
    background.status = status;
    repaintCanvas();
}

void CgTextEditor::SetBackGroundColour (juce::Colour colour)
{
    background.colour = colour;

    if (background.status != checkerBoardBackground)
        repaintCanvas();
}

void CgTextEditor::SetCheckerBoardColour (juce::Colour first, juce::Colour second)
{
    background.checkerColour1 = first;
    background.checkerColour2 = second;

    if (background.status == checkerBoardBackground)
        repaintCanvas();
}

void CgTextEditor::SetOnScreenClearColour (juce::Colour colour)
{
    onScreenClearColour = colour;
    repaintAll();
}

void CgTextEditor::SetBGImage (const juce::Image& image, juce::RectanglePlacement placement, bool tile)
{
    background.image = image;
    background.placement = placement;
    background.isTiled = tile;
    repaintCanvas();
}

void CgTextEditor::GetBGImage (juce::Image& target, bool fillBackground) const
{
    background.drawInto (target, getCanvasArea().withZeroOrigin(), fillBackground, glyphWishes.interpolation);
}

void CgTextEditor::SetTilingOnForBGImage (bool tile)
{
    background.isTiled = tile;
    repaintCanvas();
}

void CgTextEditor::SetRectanglePlaceMentForBGImage (juce::RectanglePlacement placement)
{
    background.placement = placement;
    repaintCanvas();
}

void CgTextEditor::SetBackgroundImagePath (const juce::String& path)
{
    background.imagePath = path;
    Load();
    repaintCanvas();
}

// A window that shows it loads it again when it has come.
void CgTextEditor::Load()
{
    constexpr int noticedMs = 300;
    const media::Patience patience (media::Patience::ofWindow (noticedMs));
    Unload();

    if (juce::File::isAbsolutePath (background.imagePath))
        background.image = Utility::GetImageUsingQT (juce::File (background.imagePath));
}

void CgTextEditor::Unload()
{
    background.image = {};
}
