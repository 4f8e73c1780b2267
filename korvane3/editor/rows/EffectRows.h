// The rows of a layer's effects, with those of their parameters.
#pragma once

#include <korvane3/editor/actions/RowAction.h>

namespace CreateEffectsCombination
{
    // From now on the effects of the layer stand below the rows that the parent has.
    void followEffects (K4CompositionModel&, Combination& parent, Layer&);

    // "Effects", with its menu, for editors in which they fold away by themselves.
    Combination::Ptr GetEffectHeaderCombination (K4CompositionModel&, Layer&);

    // The button shows the menu of that offer (AddEffectMenu), and adds what is chosen.
    void offerEffects (K4CompositionModel&, Layer&, NotificationAction&, const WidgetProperties& button, int offer);

    void openEffectsOf (K4CompositionModel&, Layer&);       // and the rows above them
}
