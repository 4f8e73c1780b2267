// The panels with which a text is edited, and who of them hears whom.
#pragma once

#include <korvane3/editor/LYMvcComponent.h>
#include <korvane3/products/type/LettrifyOutputSettings.h>
#include <korvane3/products/type/LettrifyPlayerComponent.h>
#include <korvane3/products/type/LettrifyRemixerSettings.h>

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
    LYMvcComponent effects;
    LettrifyOutputSettings output;
    LettrifyPreview preview;
};
