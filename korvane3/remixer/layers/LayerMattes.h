// A layer that is seen and cuts through below is the matte of the next one.
#pragma once

class Composition;
class Layer;

void setMatteFrom (const Layer& above, Layer& below);

// After every change of which layers there are, or of their order. Layers without a panel are passed over, and all other mattes go.
void RefreshBlendAndTrackModes (Composition&);

// For layers that have mattes of their own: before such a change without, and after it with those that come from cuts.
void showCuts (Composition&, bool areShown);
