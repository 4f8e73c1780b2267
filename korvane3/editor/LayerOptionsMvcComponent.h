// A panel beside a canvas, with the values of one layer.
#pragma once

#include <triadframe/view/ViewRenderer.h>

class K4CompositionModel;
class Layer;

class LayerOptionsMvcComponent : public juce::Component
{
public:
    void CreateUI (K4CompositionModel&, Layer&);        // the panel is empty once the model is gone

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    std::unique_ptr<ViewRenderer> view;
};
