/*
 * Switches a page between a grid that plays in place and a player above a grid or list. On an
 * event, eventOccurred picks the component for the current view, has it framed, adds it and lays
 * the page out; only a loading event then hands over the items. The list is one panel shared by
 * the pages, so the code asks who its parent is now instead of remembering that it was added here.
 */
#include <korvane3/products/kit/GridPage.h>
#include <korvane3/browser/grid/SelectionAndPlayer.h>
#include <korvane3/browser/list/DetailedList.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/frame/CardPanels.h>
#include <widgetry/skin/SkinSelector.h>

enum View : int { inPlace, detailed, thumbnails };

static DetailViewComponent& list()    { return KvGuiManager::getPanel<DetailViewComponent>(); }    // lent to the page in view

static constexpr auto soundColumn = "Noisewell";    // the first one of lines whose clips have sounds

std::vector<HeaderInfo> GridPage::usualColumns (std::initializer_list<HeaderInfo> ofTheLine)
{
    // Only the first of the line's columns is compared, so a line with sounds has to name that one
    // first.
    const bool hasSounds = ofTheLine.size() > 0 && ofTheLine.begin()->title == soundColumn;
    std::vector<HeaderInfo> columns { { {}, 25 }, { "Description", 95 }, { "Content Type", 100 }, { "Duration", 75 },
                                      { "Source Resolution", 125 },
                                      { "File Name", 105 }, { "Disc ID", 70 }, { "Keywords", hasSounds ? 70 : 100 } };
    // They go behind the untitled column: a page with sounds gets widths 25, 50, 95 and so on, and
    // Keywords gives up 30 of its 100 for them.
    columns.insert (columns.begin() + 1, ofTheLine);
    return columns;
}

GridPage::GridPage (std::vector<HeaderInfo> columns) : listColumns (std::move (columns))
{
    // The rows are player, bar and items, in the order of the parts in resized(). Negative sizes
    // are fractions of the height, positive ones pixels: of 1000 pixels the player gets at least
    // 250, at most 750 and preferably 300, while the bar stays at 8.
    rows.setItemLayout (0, -0.25, -0.75, -0.3);
    rows.setItemLayout (1, 8, 8, 8);
    rows.setItemLayout (2, -0.4, -0.8, -0.7);
    grid.setDataSource (&items);
    addChildComponent (bar);
    addChildComponent (player);
}

// This looks through all levels below the page, so a list inside a frame counts, too.
bool GridPage::showsList() const    { return isParentOf (&list()); }

KvItemPreview* GridPage::getItemPreview()
{
    return showsList() ? static_cast<KvItemPreview*> (&list()) : &grid;
}

void GridPage::updateSearchItem (int index)
{
    if (showsList())
        list().itemChanged (index);
    else
        grid.itemChanged (index);
}

void GridPage::eventOccurred (int code, int)
{
    const int view = KvStateManager::getInstance()->getViewType();
    player.stopPlaying();
    player.unloadMovie();
    player.setVisible (view != inPlace && hasPlayer());
    bar.setVisible (player.isVisible());

    auto& newItems = frameItems (grid, view == detailed ? static_cast<juce::Component&> (list()) : grid);

    // If another page has taken the component meanwhile, it is no child of this one any more and
    // the call does nothing.
    if (shownItems != nullptr && shownItems != &newItems)
        removeChildComponent (shownItems);

    shownItems = &newItems;
    addAndMakeVisible (newItems);
    resized();

    if (code != loadItems && code != loadFolders)
        return;

    // Among folders there is nothing to play. A frame around them opens them by itself, without a word to the page.
    const bool isFramed = &newItems != &grid && &newItems != &list();
    player.setEnabled (code == loadItems || isFramed);

    if (view == detailed)
    {
        grid.haltPreviousLoading();
        list().displayItemList (items, listColumns, &player);
    }
    else
    {
        grid.startLoading();
        // The page's player goes along only in the view that shows it above the grid; for playing
        // in place it is null.
        KvGuiManager::getPanel<KvThumbnailViewController>().setDataForController (items, view == thumbnails ? &player : nullptr);
    }
}

void GridPage::unloadBrowserUI()
{
    KvBrowserUI::unloadBrowserUI();
    grid.haltPreviousLoading();
    player.unloadMovie();
    setVisible (false);
}

void GridPage::resized()
{
    auto* below = isParentOf (shownItems) ? shownItems.getComponent() : nullptr;    // another page may have them by now
    juce::Component* parts[] { &player, &bar, below };
    const int header = getHeaderHeight();
    // Without a header 2 pixels stay free at the top; a header of 30 takes just its 30.
    const auto area = getLocalBounds().withTrimmedTop (header > 0 ? header : 2).withTrimmedBottom (2);

    if (player.isVisible())
        rows.layOutComponents (parts, 3, area.getX(), area.getY(), area.getWidth(), area.getHeight(), true, true);
    else if (below == &grid)
        grid.setBounds (area.withTrimmedLeft (6).withTrimmedTop (header > 0 ? 1 : 4));
    else if (below != nullptr)
        below->setBounds (area);

    repaint();
}

void GridPage::paint (juce::Graphics& g)
{
    if (player.isVisible())
    {
        g.setColour (SkinSelector::getSkinInstance().getPlayerBackgroundColour());
        g.fillRect (getLocalBounds().withBottom (bar.getBottom()));
    }
}

void GridPage::mouseDown (const juce::MouseEvent&)
{
    grid.removeQuicktime();
    grid.deselectAllItems();
}
