// A layer that is seen and cuts through below is the matte of the next one. All other mattes are the layers' own, and a cut looks the
// same in a file as an own matte of inverted alpha: only the layer above tells them apart, so ask before it changes.
#pragma once

class Composition;
class Layer;

bool cutsBelow (const Layer&);
void setCut (Layer&, bool isCut);    // each time when it begins or ends

// To be called when the layer above begins or ceases to cut.
void setMatteFrom (const Layer& above, Layer& below);

// Before a change of which layers there are, or of their order, and before one is copied, without; after it with those that come from cuts.
void showCuts (Composition&, bool areShown);
