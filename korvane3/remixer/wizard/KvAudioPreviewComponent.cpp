/*
 * Plays the sound of a wizard's item and lets the space key switch between play and pause. Whether
 * a preview exists is settled once, in the constructor; without one the player is hidden, the key
 * is passed on and a notice is drawn in its place.
 */
#include <korvane3/remixer/wizard/KvAudioPreviewComponent.h>
#include <korvane3/preview/PreviewSource.h>
#include <widgetry/skin/SkinSelector.h>

KvAudioPreviewComponent::Player::Player() : KvPlayerComponent ("AudioPlayer")
{
    muteButton.setToggleState (isMute, juce::dontSendNotification);
    // The former handler is captured before it is replaced, and runs after the new state is
    // stored.
    muteButton.onClick = [this, apply = muteButton.onClick]
    {
        isMute = muteButton.getToggleState();
        apply();
    };
}

KvAudioPreviewComponent::KvAudioPreviewComponent (KvBatchItemDS& item)
{
    setWantsKeyboardFocus (true);
    player.setAutoPlayHide();
    addAndMakeVisible (player);
    isMissing = ! player.setItem (&item);
    // Stopped at once, so that opening the wizard plays nothing.
    player.stopPlaying();
    player.setVisible (! isMissing);
}

bool KvAudioPreviewComponent::keyPressed (const juce::KeyPress& key)
{
    if (! key.isKeyCode (juce::KeyPress::spaceKey) || isMissing)
        return false;

    if (player.isMoviePlaying())
        player.pausePlaying();
    else
        player.startPlaying();

    return true;
}

void KvAudioPreviewComponent::resized()
{
    WizardPanel::resized();
    player.setBounds (table.getBounds());
}

void KvAudioPreviewComponent::paintOverChildren (juce::Graphics& g)
{
    if (! isMissing)
        return;

    g.setColour (SkinSelector::getSkinInstance().getHelpTextColour());
    g.setFont (SkinSelector::getSkinInstance().getFont (13));
    g.drawFittedText (previewsNotInstalled, table.getBounds().reduced (10, 4), juce::Justification::centred, 6, 1.0f);
}
