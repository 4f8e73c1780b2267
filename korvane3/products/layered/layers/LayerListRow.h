// A layer in the list: an eye that shows and hides it, a small picture and its name. Its effects stand below it once they are opened.
#pragma once

#include <korvane3/products/layered/layers/ShownDocument.h>
#include <widgetry/buttons/KvImageToggleButton.h>

class TreeItemComponent : public juce::Component
{
public:
    TreeItemComponent (KvQuilloraBrowserActions&, int layer);
    ~TreeItemComponent() override;

    void update();                           // what was changed of the layer
    int getNeededHeight() const;
    std::function<void()> onHeightChange;    // by the user, who opened or closed the effects

    void paint (juce::Graphics&) override;
    void resized() override;
    void mouseDown (const juce::MouseEvent&) override    { actions.setSelectedLayerNumber (layer); }

private:
    class TreeEffectComponent;

    KvQuilloraBrowserActions& actions;
    const int layer;
    KvImageToggleButton visibility { "Show Layer" }, loadEffects { "Load Effects" };
    std::vector<std::unique_ptr<TreeEffectComponent>> effects;
};
