// A layer that is seen and cuts through below is the matte of the next one.
#pragma once

class Composition;
class Layer;

void setMatteFrom (const Layer& above, Layer& below);

// After every change of which layers there are, or of their order. Lists that show only some layers pass over the others.
void RefreshBlendAndTrackModes (Composition&, bool onlyThoseWithPanels);
