// The roots of the editor's views.
#pragma once

#include <korvane3/editor/model/CompositionRows.h>

class CompositionMainHeaderCombination : public MainHeaderCombination
{
public:
    static constexpr int layerWasSelected = 7;      // the kind of change: outside the tree, and the one with that id

    explicit CompositionMainHeaderCombination (K4CompositionModel& m) : model (m) {}

    void UpdateObserver (const K4UIActionInfo&) override;

private:
    K4CompositionModel& model;
};

// Shows how a layer stands, and changes nothing. It is empty while the layer is out of the composition. Nothing in the program calls this.
class LayerOptionsMainHeaderCombination : public MainHeaderCombination
{
public:
    LayerOptionsMainHeaderCombination (K4CompositionModel&, Layer&);

    void UpdateObserver (const K4UIActionInfo&) override    { followAll(); }

private:
    Combination& addSection (const char* caption);
};
