/*
 * Shows a player for the item being edited, with a frame around it. setActiveItem finds out
 * whether there is something to hear, and paint uses that result to add a notice.
 */
#include <korvane3/products/kit/AudioSettingsPage.h>
#include <korvane3/preview/PreviewSource.h>
#include <korvane3/products/kit/VideoItemPreview.h>
#include <widgetry/skin/SkinSelector.h>

AudioItemPreview::AudioItemPreview (std::unique_ptr<KvPlayerComponent> p) : player (std::move (p))
{
    player->onHeightChange = [this]
    {
        resized();
        // The frame and the notice follow the player's bounds, so they must be drawn anew when
        // these change.
        repaint();
    };
    player->IsAutoPlayBtnEnabele (false);
    addAndMakeVisible (*player);
}

void AudioItemPreview::setActiveItem (KvBatchItemDS* item)
{
    // No item is not the same as a missing preview: with null the player stays enabled and no
    // notice appears.
    isMissing = ! player->setItem (item) && item != nullptr;
    player->stopPlaying();
    player->setEnabled (! isMissing);
    player->setAlpha (isMissing ? 0.4f : 1.0f);
    repaint();
}

void AudioItemPreview::resized()
{
    const auto area = getLocalBounds().reduced (10, 8);
    // The player gets the height that it needs, but no more than the area has, unless the area is
    // lower than KvPlayerComponent::height.
    player->setBounds (area.withHeight (std::min (player->getNeededHeight(), std::max (KvPlayerComponent::height, area.getHeight()))));
}

void AudioItemPreview::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    const auto frame = player->getBounds().toFloat().reduced (1);
    g.setColour (skin.getPlayerBackgroundColour());
    g.fillRoundedRectangle (frame, 10);
    g.setColour (skin.getPlayerBoundaryColour());
    g.drawRoundedRectangle (frame, 10, 2);

    if (isMissing)
        drawPreviewNotice (g, previewsNotInstalled, getWidth(), getHeight(), player->getBottom());
}
