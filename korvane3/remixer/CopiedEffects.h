// Effects that were copied from a layer, to be pasted onto others. They stay until others are copied. Message thread.
#pragma once

#include <korvane3/presets/SourceInfoGroup.h>
#include <motionstage/effects/Effect.h>

class LYClipBoard : public juce::DeletedAtShutdown
{
public:
    ~LYClipBoard() override                         { clearSingletonInstance(); }
    JUCE_DECLARE_SINGLETON (LYClipBoard, false)

    // Keeps copies, none of them selected, and of the blends of textures that they draw. Those on a text may have grown with its letters.
    void CopyEffects (const std::vector<Effect*>&, const SourceInfoGroup* blends = nullptr, float heightOfLetters = 0);
    std::vector<std::unique_ptr<Effect>> GetEffectsToPaste() const;     // new copies
    bool IsClipBoardEmpty() const                   { return effects.empty(); }

    std::vector<const Effect*> getEffects() const;                      // themselves, by which their blends are known
    const SourceInfoGroup& getBlends() const        { return blends; }
    float getHeightOfLetters() const                { return letters; }

private:
    std::vector<std::unique_ptr<Effect>> effects;
    SourceInfoGroup blends;
    float letters = 0;
};
