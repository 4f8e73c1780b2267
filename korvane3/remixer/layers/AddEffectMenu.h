// The effects that a user can add to a layer.
#pragma once

#include <motionstage/effects/Effect.h>

namespace AddEffectMenu
{
    // What a menu offers besides the effects that suit any picture; a sum of them.
    enum Offer : int
    {
        usualEffects = 0,
        tile = 1,
        textureFill = 2,
        gradientFill = 4,
        flipFlops = 8,
        authorsEffects = 16,        // while an author is logged in
        firstTexture = 32           // a new texture fill starts with the first one of the library
    };

    juce::PopupMenu create (int offer = authorsEffects);                        // of those that the engine has
    std::unique_ptr<Effect> getEffect (int chosenItem, int offer = 0);          // ready for a panel; null for none
}
