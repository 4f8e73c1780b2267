/*
 * Builds the page of layered pictures and its split view: the picture on top, a draggable bar, the
 * grid below. frameItems() decides whether the grid goes into the split view or stands alone, and
 * resized() follows that choice by asking whose child the view is. The picture is cleared whenever
 * the items are framed anew or unloaded.
 */
#include <korvane3/products/layered/LayeredPicturesPage.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvStateManager.h>
#include <kit/ProductNumbers.h>
#include <widgetry/skin/SkinSelector.h>

LayeredView::LayeredView()
{
    const bool isForms = KvDataModel::getInstance()->getCurrentViewedProduct() == kInkforms;    // whose previews are squares
    // Negative values are shares of the height, positive ones pixels, given as minimum, maximum
    // and preferred size. The picture may take 25 to 75 percent; the bar is always 8 pixels.
    rows.setItemLayout (0, -0.25, -0.75, isForms ? -0.75 : -0.7);
    rows.setItemLayout (1, 8, 8, 8);
    rows.setItemLayout (2, isForms ? -0.32 : -0.4, -0.8, isForms ? -0.32 : -0.3);
    addAndMakeVisible (picture);
    addAndMakeVisible (bar);
}

void LayeredView::setGrid (juce::Component& newGrid)
{
    grid = &newGrid;
    addAndMakeVisible (newGrid);
    resized();
}

void LayeredView::Bar::paint (juce::Graphics& g)
{
    g.setColour (SkinSelector::getSkinInstance().getBrowserThumbnailTextNormalColour());
    g.fillRect (0, 0, getWidth(), 2);

    for (const int y : { 4, 7 })
        g.fillRect (getWidth() / 2 - 10, y, 20, 1);
}

void LayeredView::resized()
{
    juce::Component* parts[] { &picture, &bar, grid };
    // Before setGrid() the third part is null, which the layout manager skips.
    rows.layOutComponents (parts, 3, 6, 0, getWidth() - 6, getHeight() - 2, true, true);
}

KvQuilloraBrowserUI::KvQuilloraBrowserUI()
    : GridPage ({ { {}, 25 }, { "Description", 95 }, { "Content Type", 100 }, { "Source Resolution", 125 }, { "File Name", 105 },
                  { "Disc ID", 70 }, { "Keywords", 70 } })
{
    getGrid().getComponentMatrix().onBackgroundPressed = [this] { layeredView.picture.setItem (nullptr); };
}

juce::Component& KvQuilloraBrowserUI::frameItems (KvThumbnailViewport& grid, juce::Component& gridOrList)
{
    constexpr int layered = 0;
    layeredView.picture.setItem (nullptr);

    if (KvStateManager::getInstance()->getViewType() != layered)
        return gridOrList;

    // The thumbnail grid itself is passed, not gridOrList, so this view never holds the list.
    layeredView.setGrid (grid);
    return layeredView;
}

// It has margins of its own.
void KvQuilloraBrowserUI::resized()
{
    // Not being a child means that another view is shown, which GridPage lays out.
    if (! isParentOf (&layeredView))
        return GridPage::resized();

    layeredView.setBounds (getLocalBounds());
    repaint();
}

void KvQuilloraBrowserUI::unloadBrowserUI()
{
    // Let go of the item before the base class unloads the page.
    layeredView.picture.setItem (nullptr);
    GridPage::unloadBrowserUI();
}
