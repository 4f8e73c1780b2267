#include <korvane3/products/kit/GridPage.h>
#include <korvane3/data/KvStateManager.h>
#include <korvane3/shell/KvGuiManager.h>
#include <widgetry/skin/SkinSelector.h>

GridPage::GridPage()
{
    rows.setItemLayout (0, -0.25, -0.75, -0.3);
    rows.setItemLayout (1, 8, 8, 8);
    rows.setItemLayout (2, -0.4, -0.8, -0.7);
    grid.setDataSource (&items);
    addAndMakeVisible (grid);
    addChildComponent (bar);
    addChildComponent (player);
}

void GridPage::eventOccurred (int code, int)
{
    constexpr int inPlace = 0;
    const bool showsPlayer = KvStateManager::getInstance()->getViewType() != inPlace;
    player.stopPlaying();
    player.unloadMovie();
    player.setVisible (showsPlayer);
    bar.setVisible (showsPlayer);
    resized();

    if (code != loadItems && code != loadFolders)
        return;

    grid.startLoading();
    KvGuiManager::getInstance()->thumbnailViewController.setDataForController (items, showsPlayer ? &player : nullptr);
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
    juce::Component* parts[] { &player, &bar, &grid };

    if (player.isVisible())
        rows.layOutComponents (parts, 3, 0, 2, getWidth(), getHeight() - 4, true, true);
    else
        grid.setBounds (getLocalBounds().withTrimmedLeft (6).withTrimmedTop (6).withTrimmedBottom (2));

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
