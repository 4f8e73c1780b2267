// The layers of the chosen picture's document, the topmost first, with the blend mode and the opacity of the selected one. They are
// loaded on request.
#pragma once

#include <korvane3/products/layered/layers/BlendAndOpacity.h>
#include <korvane3/products/layered/layers/LayerListRow.h>
#include <widgetry/buttons/KvImageButton.h>

class KvQuilloraLayerHolderComponent : public juce::Component, juce::ChangeListener
{
public:
    explicit KvQuilloraLayerHolderComponent (KvQuilloraBrowserActions&);
    ~KvQuilloraLayerHolderComponent() override;

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void changeListenerCallback (juce::ChangeBroadcaster*) override;
    void makeRows();
    void layOutRows();

    KvQuilloraBrowserActions& actions;
    const ImageReader* shown = nullptr;          // whose layers stand in the list

    juce::Viewport list;
    juce::Component layers;
    std::vector<std::unique_ptr<TreeItemComponent>> rows;
    ControlsHolderComponent controls { actions };
    KvImageButton loadLayers { "Load Layers" };
};
