/*
 * Plays the song of a wizard's item in a loop, until it is paused or stopped. The nested player
 * adapts the general one: it remembers muting in a static flag shared by later wizards, and moves
 * the volume controls. If setItem() fails, a notice replaces the player and the space key is left
 * to others.
 */
#include <korvane3/remixer/wizard/SongPreview.h>
#include <korvane3/preview/PreviewSource.h>
#include <widgetry/skin/SkinSelector.h>

KvAudioPreviewComponent::Player::Player() : KvPlayerComponent ("AudioPlayer")
{
    muteButton.setToggleState (isMute, juce::dontSendNotification);
    // The handler set by the base class is captured first and still does the actual switching.
    muteButton.onClick = [this, apply = muteButton.onClick]
    {
        isMute = muteButton.getToggleState();
        apply();
    };
}

PreviewSource KvAudioPreviewComponent::Player::find (KvBatchItemDS& item)
{
    auto preview = KvPlayerComponent::find (item);
    preview.loops = true;
    return preview;
}

void KvAudioPreviewComponent::Player::resized()
{
    // The base class lays out first, then two controls are moved: at a width of 400 the slider
    // starts at 316 and the mute button at 301.
    KvPlayerComponent::resized();
    volumeSlider.setTopLeftPosition (getWidth() - 84, getHeight() - 20);
    muteButton.setTopLeftPosition (volumeSlider.getX() - 15, volumeSlider.getY() + 2);
}

KvAudioPreviewComponent::KvAudioPreviewComponent (KvBatchItemDS& item)
{
    setWantsKeyboardFocus (true);
    player.setAutoPlayHide();
    addAndMakeVisible (player);
    isMissing = ! player.setItem (&item);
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
    // The text block is centred: a width of 400 gives (400 - 315) / 2 = 42 as its left edge.
    constexpr int lineWidth = 315, firstBaseline = 35;
    g.setFont (SkinSelector::getSkinInstance().getFont (15));
    g.drawMultiLineText (previewsNotInstalled, (getWidth() - lineWidth) / 2, firstBaseline, lineWidth);
}
