/*
 * Shows an item in the player and draws a notice over it when its settings give a reason.
 * setActiveItem settles the notice first, then gives the item to the player and repaints.
 */
#include <korvane3/products/kit/VideoItemPreview.h>
#include <korvane3/remixer/wizard/ItemPreview.h>
#include <widgetry/skin/SkinSelector.h>

// Centres a column of at most 315 pixels. The text starts at the lower of two places: a height of
// 400 with top 0 gives max (30, 60), so 60.
void drawPreviewNotice (juce::Graphics& g, const juce::String& notice, int width, int height, int top)
{
    constexpr int lineWidth = 315, usualHeight = 280;
    const int shownWidth = std::min (lineWidth, width);
    auto& skin = SkinSelector::getSkinInstance();
    g.setColour (skin.getHelpTextColour());
    g.setFont (skin.getFont (25));
    g.drawMultiLineText (notice, (width - shownWidth) / 2, std::max (top + 30, (height - usualHeight) / 2), shownWidth);
}

VideoItemPreview::VideoItemPreview (std::unique_ptr<KvVideoPlayerComponent> p) : player (std::move (p))    { addAndMakeVisible (*player); }

void VideoItemPreview::setActiveItem (KvBatchItemDS* item)
{
    enum { noFolder, installed, missing };
    notice = {};

    if (const auto* settings = item != nullptr ? dynamic_cast<const KvVideoItemSettings*> (item->itemSettings.get()) : nullptr)
    {
        isPreviewsInstalled = settings->previewState != noFolder;
        isInstalledPreviewNotFound = settings->previewState == missing;
        notice = getPreviewNotice (*settings);
    }

    player->setItem (item);
    repaint();
}
