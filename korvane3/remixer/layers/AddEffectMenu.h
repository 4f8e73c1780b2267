// The effects that a user can add to a layer.
#pragma once

#include <motionstage/effects/Effect.h>

namespace AddEffectMenu
{
    juce::PopupMenu create();                                // of those that the engine has
    std::unique_ptr<Effect> getEffect (int chosenItem);      // ready for a panel; null for none
}
