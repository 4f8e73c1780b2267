// The panels with which a text is edited, and who of them hears whom.
#pragma once

#include <korvane3/products/type/LettrifyOutputSettings.h>
#include <korvane3/products/type/LettrifyPlayerComponent.h>
#include <korvane3/products/type/LettrifyRemixerSettings.h>
#include <korvane3/remixer/KvVideoRemixerEffects.h>

class LettrifySettingsUI : public KvVideoSettingsUI
{
public:
    LettrifySettingsUI()
    {
        settings.addTarget (preview.getPlayer());
        effects.addTarget (preview.getPlayer());
        preview.getPlayer()->addTarget (&settings);
    }

    KvSettingsComponent* getSettingsComponent() override    { return &settings; }
    KvOutputComponent* getOutputComponent() override        { return &output; }
    KvEffectsComponent* getEffectsComponent() override      { return &effects; }
    KvPreviewComponent* getPreviewComponent() override      { return &preview; }

private:
    LettrifyRemixerSettings settings;
    KvVideoRemixerEffects effects;
    LettrifyOutputSettings output;
    LettrifyPreview preview;
};
