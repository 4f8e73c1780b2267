#include <widgetry/lists/KvMyTableListBox.h>
#include <widgetry/lists/EmptyScrollBar.h>
#include <widgetry/skin/SkinSelector.h>

void KvMyTableListBox::resized()
{
    auto& header = getHeader();
    header.setStretchToFitActive (true);
    TableListBox::resized();    // it fits the columns as if there were no scroll bar before the rows are there
    // Room for the upright scroll bar is kept free even while it is hidden. A table 300 wide with
    // a bar of 18 and an outline of 1 leaves 280.
    header.resizeAllColumnsToFit (getWidth() - getViewport()->getScrollBarThickness() - 2 * getOutlineThickness());
    setMinimumContentWidth (header.getTotalWidth());
    header.setStretchToFitActive (false);
}

void KvMyTableListBox::paintOverChildren (juce::Graphics& g)
{
    TableListBox::paintOverChildren (g);
    const auto& header = getHeader();
    const auto& view = *getViewport();
    const auto rows = view.getBounds().withSize (view.getMaximumVisibleWidth(), view.getMaximumVisibleHeight());
    g.setColour (SkinSelector::getSkinInstance().getCatalogMgrOuterLineColour());

    // The header moves along when the table is scrolled sideways, so its x carries the lines with
    // it. Those beyond the right end of the rows are left out.
    for (int i = 0; i < header.getNumColumns (true); ++i)
        if (const int x = header.getX() + header.getColumnPosition (i).getRight() - 1; x < rows.getRight())
            g.fillRect (x, rows.getY(), 1, rows.getHeight());

    if (! getViewport()->getVerticalScrollBar().isVisible())
        drawEmptyScrollBar (g, getViewport()->getBounds().removeFromRight (getViewport()->getScrollBarThickness()));

    g.setColour (juce::Colours::black);
    g.drawRect (getLocalBounds());
}
