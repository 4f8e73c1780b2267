/*
 * Keeps its own copies of effects and hands out further ones, so that it shares no effect with the
 * layer copied from or the one pasted onto.
 */
#include <korvane3/remixer/LYClipBoard.h>

JUCE_IMPLEMENT_SINGLETON (LYClipBoard)

void LYClipBoard::CopyEffects (const std::vector<Effect*>& copied)
{
    effects.clear();

    for (const auto* effect : copied)
    {
        effects.push_back (effect->CreateCopy());
        effects.back()->selected = false;
    }
}

std::vector<std::unique_ptr<Effect>> LYClipBoard::GetEffectsToPaste() const
{
    std::vector<std::unique_ptr<Effect>> copies;

    for (auto& effect : effects)
        copies.push_back (effect->CreateCopy());

    return copies;
}
