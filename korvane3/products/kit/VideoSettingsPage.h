// The panels with which a video item is edited, and who of them hears whom.
#pragma once

#include <korvane3/products/kit/VideoItemPreview.h>
#include <korvane3/remixer/KvVideoRemixerEffects.h>
#include <korvane3/remixer/panels/KvGlobalVideoSettingsComp.h>
#include <korvane3/remixer/panels/KvVideoRemixerOutput.h>
#include <korvane3/remixer/panels/KvVideoRemixerSettings.h>

class VideoSettingsPage : public KvVideoSettingsUI
{
public:
    VideoSettingsPage();

    KvSettingsComponent* getSettingsComponent() override    { return &settings; }
    KvOutputComponent* getOutputComponent() override        { return &output; }
    KvEffectsComponent* getEffectsComponent() override      { return &effects; }
    KvPreviewComponent* getPreviewComponent() override      { return &preview; }
    KvSettingsComponent* getGloabalVideoSettingsComponent() override    { return &presets; }

protected:
    KvGlobalVideoSettingsComp presets;
    KvVideoRemixerSettings settings;
    KvVideoRemixerOutput output;
    VideoItemPreview preview;
    KvVideoRemixerEffects effects;
};
