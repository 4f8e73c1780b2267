// A panel beside a canvas, with the values of one layer.
#pragma once

#include <korvane3/remixer/player/uncalled/LayerOptions.h>
#include <triadframe/view/ViewRenderer.h>

class K4CompositionModel;

class LayerOptionsMvcComponent : public LayerOptions
{
public:
    explicit LayerOptionsMvcComponent (K4CompositionModel& m)    { SetData (m); }

    void SetData (K4CompositionModel&);         // what is on show stays
    void CreateUI (Layer&) override;            // the panel is empty once the model is gone

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    K4CompositionModel* model;
    std::weak_ptr<void> life;                   // the model's
    std::unique_ptr<ViewRenderer> view;
};
