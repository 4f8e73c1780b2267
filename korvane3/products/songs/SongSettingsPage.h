// The panels with which a song is edited: its sound, which tracks are heard, and what is written.
#pragma once

#include <korvane3/products/kit/AudioSettingsPage.h>
#include <korvane3/products/songs/SongPlayerPanel.h>
#include <kit/ProductNumbers.h>

class KvAudioLHMOutputSettings : public KvAudioRemixerOutput
{
public:
    KvAudioLHMOutputSettings();

    void setItemBatchData (KvBatchItemDS*) override;
    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;
    int getSettingsComponentHeight() override;
    void resized() override;
    void paint (juce::Graphics&) override;

    void show();                                                // after a change elsewhere
    std::function<void()> onChange;                             // by the user, here

private:
    void changed();

    KvLayerhumSettings* mix = nullptr;
    KvLayerhumOutputSettings* files = nullptr;
    juce::ToggleButton oneFile { "One File" }, filePerLayer { "One File Per Layer" }, alternates, click, normalise;
    SettingsTable mixTable;                                     // above that of all sounds
    SettingsTable::Row *alternatesRow = nullptr, *clickRow = nullptr;
};

class KvAudioLHMEffects : public TablePanel
{
public:
    void setItemBatchData (KvBatchItemDS*) override;

    void refreshTracks();                                       // the choice was changed elsewhere
    std::function<void()> onChoice, onTake;                     // by the user, here; the second also for another take

private:
    struct Row
    {
        juce::ToggleButton isOn;
        juce::ComboBox takes;
        juce::ImageComponent link;
    };

    std::optional<SongChoice> choice;
    std::vector<std::unique_ptr<Row>> rows;                     // made anew for each song
};

// A preset that was made of a song also says how its tracks are written.
class SongPresets : public KvGlobalAudioSettingsComp
{
    void saveOwnOutput (const KvBatchItemDS&, juce::XmlElement&) const override;
    void loadOwnOutput (KvBatchItemDS&, const juce::XmlElement&) const override;
};

class KvLayerhumSettingsUI : public KvSettingsUI
{
public:
    KvLayerhumSettingsUI();

    KvSettingsComponent* getSettingsComponent() override        { return &settings; }
    KvOutputComponent* getOutputComponent() override            { return &output; }
    KvEffectsComponent* getEffectsComponent() override          { return &tracks; }
    KvPreviewComponent* getPreviewComponent() override          { return &preview; }
    KvSettingsComponent* getGloabalAudioSettingsComponent() override    { return &presets; }

private:
    KvAudioRemixerSettings settings { kLayerhum };
    KvAudioLHMOutputSettings output;
    KvAudioLHMEffects tracks;
    AudioItemPreview preview { std::make_unique<LhmComponent> (LhmComponent::Card::settings) };
    SongPresets presets;
};
