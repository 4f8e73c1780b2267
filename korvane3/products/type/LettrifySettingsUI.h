// The panels with which a text is edited, and who of them hears whom.
#pragma once

#include <korvane3/products/type/LettrifyOutputSettings.h>
#include <korvane3/products/type/LettrifyPlayerComponent.h>
#include <korvane3/products/type/LettrifyRemixerSettings.h>
#include <korvane3/remixer/KvVideoRemixerEffects.h>
#include <korvane3/remixer/layers/KvLayerComponent.h>

// The layers of letters are stacked and coloured, but neither moved nor masked.
class LettrifyLayers : public KvVideoRemixerEffects
{
public:
    LettrifyLayers()
    {
        layers.SetRequiredComponentsForLayerComponents (KvLayerComponent::effectsSection);
        layers.SetLayersToShowBlendAndOpacity (true);
        layers.SetRightClickOptionEnabled (true);
        layers.SetLayerComponentsDraggable (true);
    }
};

class LettrifySettingsUI : public KvVideoSettingsUI
{
public:
    LettrifySettingsUI()
    {
        settings.addTarget (preview.getPlayer());
        effects.addTarget (preview.getPlayer());
        preview.getPlayer()->addTargets ({ &settings, &output });
    }

    KvSettingsComponent* getSettingsComponent() override    { return &settings; }
    KvOutputComponent* getOutputComponent() override        { return &output; }
    KvEffectsComponent* getEffectsComponent() override      { return &effects; }
    KvPreviewComponent* getPreviewComponent() override      { return &preview; }

private:
    LettrifyRemixerSettings settings;
    LettrifyLayers effects;
    LettrifyOutputSettings output;
    LettrifyPreview preview;
};
