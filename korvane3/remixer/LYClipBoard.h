// Effects that were copied from a layer, to be pasted onto others. They stay until others are copied. Message thread.
#pragma once

#include <motionstage/effects/Effect.h>

class LYClipBoard : public juce::DeletedAtShutdown
{
public:
    ~LYClipBoard() override                         { clearSingletonInstance(); }
    JUCE_DECLARE_SINGLETON (LYClipBoard, false)

    void CopyEffects (const std::vector<Effect*>&);                     // keeps copies, none of them selected
    std::vector<std::unique_ptr<Effect>> GetEffectsToPaste() const;     // new copies
    bool IsClipBoardEmpty() const                   { return effects.empty(); }

private:
    std::vector<std::unique_ptr<Effect>> effects;
};
