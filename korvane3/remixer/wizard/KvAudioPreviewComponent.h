// Plays the song that a wizard works on. All pages show the same player, so that a volume once set stays.
#pragma once

#include <korvane3/preview/KvPlayerComponent.h>
#include <korvane3/remixer/wizard/WizardPanel.h>

class KvAudioPreviewComponent : public WizardPanel
{
public:
    static constexpr int height = 20 + KvPlayerComponent::height + 10;

    explicit KvAudioPreviewComponent (KvBatchItemDS&);

    void Shutdown()                              { player.stopPlaying(); }     // the page is left
    bool keyPressed (const juce::KeyPress&) override;

    void paintOverChildren (juce::Graphics&) override;
    void resized() override;

private:
    KvPlayerComponent player { "AudioPlayer" };
    bool isMissing = false;
};
