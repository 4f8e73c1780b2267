// Some effects have parameters that are set together with others, or by whoever adds the effect. Their panels don't show them.
#pragma once

class Effect;

void hideInnerParameters (Effect&);

// Others count only with certain values of the rest. True when that has changed which are shown, or what they offer.
bool showParametersThatApply (Effect&);
