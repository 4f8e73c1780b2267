// Plays the song that a wizard works on.
#pragma once

#include <korvane3/preview/SoundListPlayer.h>
#include <korvane3/remixer/wizard/WizardPanel.h>

class KvAudioPreviewComponent : public WizardPlayer
{
public:
    explicit KvAudioPreviewComponent (KvBatchItemDS&);

    int getNeededHeight() const override         { return top + KvPlayerComponent::height + margin; }
    void refresh() override                      { player.pausePlaying(); }    // the form of the sound has changed
    void Shutdown() override                     { player.stopPlaying(); }
    bool keyPressed (const juce::KeyPress&) override;

    void paintOverChildren (juce::Graphics&) override;
    void resized() override;

private:
    // Once muted, all wizards stay so until the user wants sound again.
    struct Player : KvPlayerComponent
    {
        Player();
        PreviewSource find (KvBatchItemDS&) override;    // it goes round until it is stopped
        void resized() override;
        static inline bool isMute = false;
    };

    Player player;
    bool isMissing = false;
};
