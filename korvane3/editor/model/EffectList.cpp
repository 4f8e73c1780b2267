/*
 * Gives one face to two stores of effects: with a text editor the effects are those of the text,
 * without one those of the layer. take hands an effect over to the caller and append hands it
 * back, so that it can leave and return as the same object.
 */
#include <korvane3/editor/model/EffectList.h>
#include <motionstage/text/editor/CgTextEditor.h>

std::vector<Effect*> EffectList::getAll() const
{
    if (text == nullptr)
        return { layer->GetAllEffects().begin(), layer->GetAllEffects().end() };

    std::vector<Effect*> all;

    for (int i = 0; i < text->GetNoOfEffects(); ++i)
        all.push_back (text->GetEffectAt (i));

    return all;
}

std::vector<Effect*> EffectList::getSelected() const
{
    auto selected = getAll();
    std::erase_if (selected, [] (auto* effect) { return ! effect->selected; });
    return selected;
}

// These fill one glyph at a time, and the whole text has none.
bool EffectList::accepts (const Effect& effect) const
{
    static const juce::StringArray ofGlyphs { "CG_ImageFillEffect", "TextureMatteEffect", "Gradient_Effect", "GradientMatte",
                                              "Color Flip Flop", "Texture Flip Flop" };
    return text == nullptr || ! ofGlyphs.contains (effect.GetUniqueEffectName(), true);
}

// On a text, a scale of 2 from letters 50 high becomes 4 on letters 100 high: 2 * 100 / 50. A
// scale of 1 stays, as does any other when the height given is 0.
void EffectList::fit (Effect& copy, float heightOfOthers) const
{
    if (text == nullptr)
        copy.scale = 1;    // single letters have pixels of their own
    else if (copy.scale != 1 && heightOfOthers > 0)
        copy.scale *= heightOfLetters (*text) / heightOfOthers;
}

float EffectList::heightOfLetters (const CgTextEditor& text)
{
    // At least 1, so that fit can divide by a height that was taken from here.
    return std::max (1.0f, text.isEmpty() ? text.GetCgFont().getHeight() : (float) text.GetMaximumFontHeight());
}

std::unique_ptr<Effect> EffectList::take (int index)    { return text != nullptr ? text->DeleteEffect (index) : layer->TakeEffect (index); }

void EffectList::append (std::unique_ptr<Effect> effect)
{
    if (text != nullptr)
        text->AddEffect (std::move (effect), -1);
    else
        layer->AddEffect (std::move (effect));
}
