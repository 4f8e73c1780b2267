/*
 * Keeps copies of copied effects, with the blends of their textures and the height of the letters
 * they came from. Each paste gets fresh copies, so the kept ones can be pasted repeatedly.
 */
#include <korvane3/remixer/CopiedEffects.h>
#include <korvane3/frame/ProgramStep.h>

JUCE_IMPLEMENT_SINGLETON (LYClipBoard)

static const ProgramStep closing { ProgramStep::releaseItems, LYClipBoard::deleteInstance };

void LYClipBoard::CopyEffects (const std::vector<Effect*>& copied, const SourceInfoGroup* from, float heightOfLetters)
{
    letters = heightOfLetters;
    blends.clear();
    effects.clear();

    for (const auto* effect : copied)
    {
        effects.push_back (effect->CreateCopy());
        effects.back()->selected = false;

        // Filed under the kept copy and not under the original, so the blend can be found by what
        // getEffects() returns.
        if (from != nullptr)
            blends.copyEntry (*from, *effect, *effects.back());
    }
}

std::vector<std::unique_ptr<Effect>> LYClipBoard::GetEffectsToPaste() const
{
    std::vector<std::unique_ptr<Effect>> copies;

    for (auto& effect : effects)
    {
        copies.push_back (effect->CreateCopy());
        copies.back()->scale = 1;    // of no text
    }

    return copies;
}

std::vector<const Effect*> LYClipBoard::getEffects() const
{
    std::vector<const Effect*> all;

    for (auto& effect : effects)
        all.push_back (effect.get());

    return all;
}
