/*
 * Places the product tree, the items and the batch list side by side, and answers the events sent
 * to this card. The sizes live in two layouts that the gui manager holds, so resized() reads them,
 * moves the panels and reports the resulting fractions to the data model. Events that show or hide
 * a side end there as well. Choosing a category or folder goes through showPage(), while changes
 * to the tree mostly clear the items before the tree is redrawn. The batch panel also comes from
 * the gui manager and joins this card in cardShown().
 */
#include <korvane3/browser/BrowserCard.h>
#include <korvane3/browser/SearchField.h>
#include <korvane3/browser/grid/DraggedItems.h>
#include <korvane3/catalog/PicturesToDrag.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/frame/ItemsInView.h>
#include <kit/KvEventHandler.h>
#include <widgetry/grid/ThumbnailLoader.h>

static KvStateManager& state()    { return *KvStateManager::getInstance(); }
static KvGuiManager& gui()        { return *KvGuiManager::getInstance(); }

// Each bar is item 1 of its layout, which has to match its slot in the panels arrays of resized().
KvBrowserCard::KvBrowserCard()
    : treeResizerBar (&gui().treeLayout, 1, true, false), batchResizerBar (&gui().batchLayout, 1, true, false)
{
    for (auto* child : std::initializer_list<juce::Component*> { &leftView, &rightView, &treeResizerBar, &batchResizerBar })
        addAndMakeVisible (*child);
}

KvBrowserCard::~KvBrowserCard() = default;

// The other card shows the same batch list.
void KvBrowserCard::cardShown()
{
    // Adding the panel here takes it away from the parent that it had before. It also makes it
    // visible, so resized() must follow to hide it again if the batch list is switched off.
    if (gui().batchPanel != nullptr)
        addAndMakeVisible (*gui().batchPanel);

    resized();
}

void KvBrowserCard::resized()
{
    if (getWidth() <= 0)
        return;

    auto area = getLocalBounds();
    const bool hasTree = state().isProductShown(), hasBatch = state().isBatchShown() && gui().batchPanel != nullptr;
    leftView.setVisible (hasTree);
    treeResizerBar.setVisible (hasTree);

    if (hasTree)
    {
        // The empty third slot keeps room for the items, which get their bounds further down from
        // what is left of the area.
        juce::Component* panels[] { &leftView, &treeResizerBar, nullptr };
        gui().treeLayout.layOutComponents (panels, 3, 0, 0, getWidth(), getHeight(), false, true);
        // The area starts at 0, so the right edge of the bar is also the width to take off: with
        // 1000 pixels and a bar that ends at 250, 750 remain.
        area.removeFromLeft (treeResizerBar.getRight());

        if (state().getActiveWindowState() == kBrowserCard)
            KvDataModel::getInstance()->SetTreePanelWidth (gui().treeLayout.getItemCurrentRelativeSize (0));
    }

    batchResizerBar.setVisible (hasBatch);

    // While the panel sits in another parent, its visibility is that parent's business.
    if (gui().batchPanel != nullptr && gui().batchPanel->getParentComponent() == this)
        gui().batchPanel->setVisible (hasBatch);

    if (hasBatch)
    {
        // This layout divides only what the tree has left over. A batch list of 150 pixels in an
        // area of 750 is stored as 0.2, whatever the width of the whole card.
        juce::Component* panels[] { &rightView, &batchResizerBar, gui().batchPanel.get() };
        gui().batchLayout.layOutComponents (panels, 3, area.getX(), 0, area.getWidth(), getHeight(), false, true);

        if (state().getActiveWindowState() == kBrowserCard)
            KvDataModel::getInstance()->SetBatchPanelWidth (gui().batchLayout.getItemCurrentRelativeSize (2));
    }
    else
    {
        rightView.setBounds (area);
    }

    // JUCE calls resized() by itself only when the size changes, and a panel can be hidden without
    // that.
    rightView.resized();    // it shows the headers of hidden panels
    rightView.repaint();
}

// Items leave the window as copies of their files, if their line offers that.
bool KvBrowserCard::shouldDropFilesWhenDraggedExternally (const juce::DragAndDropTarget::SourceDetails& drag, juce::StringArray& files,
                                                          bool& canMoveFiles)
{
    canMoveFiles = false;

    // Items without data, or of a type that has no facade, add no files and don't stop the others.
    if (auto* source = dynamic_cast<KvItemDropData*> (drag.sourceComponent.get()))
        for (const auto* item : source->getSelectedItems())
            if (auto* facade = item->productData != nullptr
                    ? KvFacadeFactory::getInstance()->getFacadeByType (item->productData->productType) : nullptr)
                files.addArray (facade->getFilesToDrag (*item));

    // If one of five items is late, the files of the other four are dropped too, and the false
    // returned below keeps the drag inside the window.
    if (const auto late = PicturesToDrag::takeLate(); ! late.isEmpty())    // all of them or none
    {
        files.clear();
        gui().statusBar.SetMessage ("Preparing " + late.joinIntoString (", ") + " for other programs. Please drag it again in a moment.");
    }

    return ! files.isEmpty();
}

void KvBrowserCard::clearBrowser()
{
    if (auto* shown = getItemsInView())
        shown->clearBrowser();
}

void KvBrowserCard::showPage (bool folderSelected)
{
    rightView.updateBrowserUI (folderSelected);

    // Counted after the page has been updated, so the flag speaks of the new items. With no items
    // view the flag keeps its value.
    if (auto* shown = getItemsInView())
        state().setBrowserHaveItems (shown->getNumOfItems() != 0);
}

void KvBrowserCard::eventOccurred (int event)
{
    using Event::code;

    switch (event)
    {
        case code (Event::categoryChosen):       showPage (false); break;
        case code (Event::folderChosen):         showPage (true); break;

        case code (Event::hideProductTree):
        case code (Event::showProductTree):
        case code (Event::hideBatchPane):
        case code (Event::showBatchPane):
        case code (Event::layOutCard):           resized(); break;

        case code (Event::defaultWindowSize):
            KvGuiManager::setDefaultSizes();
            resized();
            break;

        case code (Event::redrawProductTree):
            // A selection made by the program during a search redraws the tree but leaves the
            // items in view alone.
            if (! (state().programmaticSelection && state().isSearchOn()))
                clearBrowser();

            leftView.redrawLeftTreeView (false);
            break;

        case code (Event::reloadProductTree):    // something was installed
            // Unlike the plain redraw, this clears the items even during a search, and has the
            // thumbnails forgotten before the tree is rebuilt.
            clearBrowser();
            ThumbnailLoader::getInstance()->forgetAll();
            leftView.redrawLeftTreeView (true);
            rightView.repaint();
            break;

        case code (Event::showOneBranch):
            clearBrowser();
            leftView.shyModeClicked();
            break;
    }
}
