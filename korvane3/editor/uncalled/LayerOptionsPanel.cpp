/*
 * Shows one layer's values in a view that is rebuilt from the composition's model for each layer.
 * The model is only borrowed, so its life is checked before it is used.
 */
#include <korvane3/editor/uncalled/LayerOptionsPanel.h>
#include <korvane3/editor/model/CompositionRows.h>
#include <widgetry/skin/SkinSelector.h>

void LayerOptionsMvcComponent::SetData (K4CompositionModel& newModel)
{
    model = &newModel;
    life = newModel.getLife();
}

void LayerOptionsMvcComponent::CreateUI (Layer& layer)
{
    // The old view goes first, so the panel is left empty if the model is gone.
    view = nullptr;

    if (life.expired())
        return;

    // The model has to turn to this layer before the view is made from it.
    model->GetLayerOptionsCombination (layer);
    view = model->controller.GetUIForModel (*model, layerOptionsView);
    addAndMakeVisible (*view);
    resized();
}

void LayerOptionsMvcComponent::paint (juce::Graphics& g)
{
    const auto& skin = SkinSelector::getSkinInstance();
    g.fillAll (skin.getColour (SkinColour::Remixer_ToolbarBg));
    g.setColour (skin.getLabelBorderColour());
    g.drawRect (getLocalBounds());
}

void LayerOptionsMvcComponent::resized()
{
    // The margin of 2 pixels keeps the border from paint() visible.
    if (view != nullptr)
        view->setBounds (getLocalBounds().reduced (2));
}
