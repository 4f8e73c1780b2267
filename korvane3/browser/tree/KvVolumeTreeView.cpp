/*
 * Draws the tree on the skin's background and, while there is nothing to scroll, an idle scroll
 * bar along the right edge, over the rows.
 */
#include <korvane3/browser/tree/KvVolumeTreeView.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

static constexpr int scrollBarWidth = 13;

KvVolumeTreeView::KvVolumeTreeView()
{
    getViewport().setScrollBarThickness (scrollBarWidth);
    lookAndFeelChanged();
}

void KvVolumeTreeView::lookAndFeelChanged()
{
    setBackgroundColour (SkinSelector::getSkinInstance().getProductPanelBackgroundColour());
    KvMyTreeView::lookAndFeelChanged();
}

void KvVolumeTreeView::SetScrollBarToDraw (bool draw)
{
    drawsScrollBar = draw;
    repaint();
}

void KvVolumeTreeView::paintOverChildren (juce::Graphics& g)
{
    KvMyTreeView::paintOverChildren (g);

    // The real bar has the same width and takes this place when it is shown.
    if (! drawsScrollBar || getViewport().isVerticalScrollBarShown())
        return;

    auto& skin = SkinSelector::getSkinInstance();
    const auto strip = getLocalBounds().removeFromRight (scrollBarWidth);
    g.setColour (skin.getProductPanelBackgroundColour());
    g.fillRect (strip);
    // Dims the two arrows only; the colour set after them replaces it for the lines.
    g.setOpacity (0.4f);
    g.drawImageAt ("scroller_up_normal.png"_skin, strip.getX() + 1, 1);
    g.drawImageAt ("scroller_down_normal.png"_skin, strip.getX() + 1, strip.getBottom() - 12);
    g.setColour (skin.getLinesDrawnColour());
    g.fillRect (strip.getX() + 1, 12, scrollBarWidth - 2, 1);
    g.fillRect (strip.getX() + 1, strip.getBottom() - 13, scrollBarWidth - 2, 1);
    g.drawRect (strip);
}
