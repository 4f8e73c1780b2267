// The panels with which a video item is edited, and who of them hears whom.
#pragma once

#include <korvane3/products/kit/VideoItemPreview.h>
#include <korvane3/remixer/LayersPanel.h>
#include <korvane3/remixer/panels/ClipOutputPanel.h>
#include <korvane3/remixer/panels/ClipSettingsPanel.h>
#include <korvane3/remixer/panels/SoundEffectPanel.h>
#include <korvane3/remixer/panels/VideoSettingsPreset.h>

// Owns the panels as members and gives them out as plain pointers, which are valid as long as the
// page lives. A derived page can add a panel and link it to these.
class VideoSettingsPage : public KvVideoSettingsUI
{
public:
    // The preview takes over the player and uses it at once, so a null pointer must not be passed.
    explicit VideoSettingsPage (std::unique_ptr<KvVideoPlayerComponent> = std::make_unique<KvVideoPlayerComponent>());

    KvSettingsComponent* getSettingsComponent() override    { return &settings; }
    KvOutputComponent* getOutputComponent() override        { return &output; }
    KvEffectsComponent* getEffectsComponent() override      { return &effects; }
    KvPreviewComponent* getPreviewComponent() override      { return &preview; }
    KvSettingsComponent* getGloabalVideoSettingsComponent() override    { return &presets; }

protected:
    // These members are complete before the body of the constructor runs, which is why it can
    // exchange their addresses there.
    KvGlobalVideoSettingsComp presets;
    KvVideoRemixerSettings settings;
    KvVideoRemixerOutput output;
    VideoItemPreview preview;
    KvVideoRemixerEffects effects;
};

// Of a line whose clips may have sound effects.
class SettingsPageWithSounds : public VideoSettingsPage
{
public:
    explicit SettingsPageWithSounds (std::unique_ptr<KvVideoPlayerComponent> = std::make_unique<KvVideoPlayerComponent>());
    KvSettingsComponent* getNoisewellComponent() override   { return &sounds; }

protected:
    // Built after the panels of the base, so the base can't link it and the constructor of this
    // class does.
    KvNoisewellComponent sounds;
};
