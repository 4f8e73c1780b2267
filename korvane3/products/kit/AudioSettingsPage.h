// The panels with which an item of sound is edited: how it is converted, where it goes, and a player for its preview.
#pragma once

#include <korvane3/frame/KvSettingsUI.h>
#include <korvane3/preview/SoundListPlayer.h>
#include <korvane3/remixer/panels/SoundOutputPanel.h>
#include <korvane3/remixer/panels/SoundSettingsPanel.h>
#include <korvane3/remixer/panels/SoundSettingsPreset.h>

class AudioItemPreview : public KvPreviewComponent
{
public:
    explicit AudioItemPreview (std::unique_ptr<KvPlayerComponent> = std::make_unique<KvPlayerComponent> ("AudioPlayer"));

    void setActiveItem (KvBatchItemDS*) override;
    KvPlayer* getPlayer() override                          { return player.get(); }
    void unloadComp() override                              { player->unloadMovie(); }
    void RenderingProcessStarted() override                 { player->stopPlaying(); }

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    const std::unique_ptr<KvPlayerComponent> player;
    bool isMissing = false;                                 // there is an item, but nothing to hear of it
};

class AudioSettingsPage : public KvSettingsUI
{
public:
    explicit AudioSettingsPage (ProductTypes line) : settings (line)    { presets.connect ({ &settings, &output }); }

    KvSettingsComponent* getSettingsComponent() override    { return &settings; }
    KvOutputComponent* getOutputComponent() override        { return &output; }
    KvEffectsComponent* getEffectsComponent() override      { return nullptr; }
    KvPreviewComponent* getPreviewComponent() override      { return &preview; }
    KvSettingsComponent* getGloabalAudioSettingsComponent() override    { return &presets; }

protected:
    KvAudioRemixerSettings settings;
    KvAudioRemixerOutput output;
    AudioItemPreview preview;
    KvGlobalAudioSettingsComp presets;
};
