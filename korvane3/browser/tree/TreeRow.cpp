/*
 * Holds what rows of the tree have in common when they are clicked, opened, selected or restored.
 * Openness and selection are written into the row's node, and restoreState() reads them back after
 * a rebuild. Selecting follows a fixed order: other trees let go, the node is updated, an old
 * search and its items are cleared, the model learns the product, and the previous page is left. A
 * search that is kept during a selection by the program skips the clearing and the leaving.
 */
#include <korvane3/browser/tree/TreeRow.h>
#include <korvane3/browser/SearchField.h>
#include <korvane3/browser/library/LineInLibraryBrowser.h>
#include <korvane3/browser/tree/SectionAndLineRows.h>
#include <korvane3/browser/tree/TreeSection.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacade.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/frame/ItemsInView.h>
#include <korvane3/frame/KvBrowserUI.h>
#include <korvane3/frame/CardPanels.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/KvEventHandler.h>
#include <widgetry/tree/KvMyTreeView.h>

static KvDataModel& model()       { return *KvDataModel::getInstance(); }
static KvStateManager& state()    { return *KvStateManager::getInstance(); }

static bool isSearchKept()        { return state().programmaticSelection && state().isSearchOn(); }

static bool canBeSearched (const KvTreeViewItem& row)
{
    return row.volumeName != "Download Queue" && ! ProductLine::of (row.productType).browse.notSearched;
}

// Rows leave the scroll bar's place free, also while there is none.
void KvTreeViewItem::paintUnderMouse (juce::Graphics& g, int width, int height)
{
    auto& viewport = getOwnerView()->getViewport();
    // With a hidden bar of 13 pixels, a row 200 wide is painted up to 187; beside a visible bar
    // nothing is cut off.
    const int free = viewport.getVerticalScrollBar().isVisible() ? 0 : viewport.getScrollBarThickness();
    g.reduceClipRegion (0, 0, width - free, height);
    KvMyTreeViewItem::paintUnderMouse (g, width, height);
}

void KvTreeViewItem::restoreState()
{
    if (tabInfo == nullptr)
        return;

    // Selecting may run code that deletes this row, so the weak reference is checked before the
    // row is touched again. The openness is copied beforehand, as the node may change meanwhile.
    const juce::WeakReference<KvMyTreeViewItem> stillThere (this);
    const bool wasOpen = tabInfo->isOpen;

    if (tabInfo->isSelected)
        setSelected (true, false);

    if (stillThere != nullptr)
        setOpen (wasOpen);
}

ProductTabInfo* KvTreeViewItem::getNearestNode() const
{
    // Without a node of its own the row asks its parent, and so on upwards. The result is null if
    // the chain ends first.
    const auto* above = tabInfo == nullptr ? dynamic_cast<const KvTreeViewItem*> (getParentItem()) : nullptr;
    return above != nullptr ? above->getNearestNode() : tabInfo;
}

//---- Shy mode shows one branch of the tree

static bool isBelow (const ProductTabInfo* node, const ProductTabInfo& top)
{
    // A node counts as below itself: when both are the same, the loop ends at once and the answer
    // is true.
    while (node != nullptr && node != &top)
        node = node->parent;

    return node != nullptr;
}

bool KvTreeViewItem::isOutsideShownBranch() const
{
    const auto *branch = model().shyRootTabInfo, *node = getNearestNode();
    // Tested both ways, so that the rows leading to the branch stay as well as those in it. If the
    // branch is line A in section S, then S, A and A's volumes stay, while line B beside A gets
    // height 0. A row without a node stays too.
    return state().isShyModeOn() && branch != nullptr && node != nullptr && ! isBelow (node, *branch) && ! isBelow (branch, *node);
}

void KvTreeViewItem::itemClicked (const juce::MouseEvent&)
{
    auto& search = KvGuiManager::getPanel<KvSearchComponent>();
    search.clearSearchText();
    search.setEnabled (canBeSearched (*this));

    // Climbs to the nearest node with minShyFlag. If none has it below the section,
    // shyProductTabInfo keeps its value.
    for (auto* node = getNearestNode(); node != nullptr && node->productType != ProductTabInfo::section; node = node->parent)
    {
        if (node->minShyFlag)
        {
            model().shyProductTabInfo = node;
            break;
        }
    }
}

void KvTreeViewItem::itemOpennessChanged (bool isNowOpen)
{
    if (tabInfo != nullptr)
        tabInfo->isOpen = isNowOpen;
}

//---- Selection

bool KvTreeViewItem::loadsOnSelection() const
{
    return state().programmaticSelection || state().getProductSelectionChanged() || selectingByMouse
        || KvUserPreferences::getInstance()->general().autoUpdateBrowser;
}

void KvTreeViewItem::deselectOtherTrees()
{
    auto* root = model().getRootItem();

    if (root == nullptr)
        return;

    const auto deselect = [this] (KvMyTreeViewItem& tree)
    {
        // The tree that this row is in is left alone, since clearing it would take away the new
        // selection too.
        if (auto* view = tree.getOwnerView(); view != nullptr && &tree != &getTopLevelItem())
            view->clearSelectedItems();
    };

    for (int i = 0; i < root->getNumSubItems(); ++i)
        if (auto* row = dynamic_cast<KvProductTreeItem*> (root->getSubItem (i)); row != nullptr && row->getSection() != nullptr)
            deselect (*row->getSection()->GetRootItem());

    deselect (*root);
}

void KvTreeViewItem::forgetPreviousChoice()
{
    constexpr int masterDiscs = 8;

    if (model().GetActiveProductGrpId() == masterDiscs)
        return;

    model().forgetChoice();
}

// A row that lists something brings its line's page back, at the top of its folders.
static void leavePage()
{
    if (auto* page = KvGuiManager::GetCurrentBrowserUI())
        page->unloadBrowserUI();

    if (auto* line = model().getCurrentFacade() != nullptr ? model().getCurrentFacade()->getBrowserController() : nullptr)
        line->ResetBackItemStack();

    KvEventHandler::getInstance()->handleEvent (Event::layOutCard);
}

// Nothing is listed until a row does it.
static void clearItems()
{
    if (auto* shown = getItemsInView())
        shown->clearBrowser();

    KvGuiManager::getInstance()->statusBar.setNumItemstoDisplay (0);    // the queue of downloads has no items, but words of its own there
    model().setPlayItemsList (nullptr);
}

void KvTreeViewItem::itemSelectionChanged (bool isNowSelected)
{
    // First of all: rows that are let go write their own values.
    if (isNowSelected && state().IsCategorizedTreeShown())
        deselectOtherTrees();

    if (tabInfo != nullptr)
        tabInfo->isSelected = isNowSelected;

    constexpr int items = 1;
    // Rows that are let go pass here too. When the selection moves from section S1 to S2, the row
    // in S1 writes its node first and the new row's node replaces it.
    model().selectedTabInfo = getNearestNode();
    state().SetBrowserViewItem (items);

    if (! isSearchKept())
        KvGuiManager::getPanel<KvSearchComponent>().SetSearchSelection (false);

    if (! isNowSelected && ! isSearchKept())
        clearItems();

    if (! isNowSelected)
        return;

    KvGuiManager::getPanel<KvSearchComponent>().setEnabled (canBeSearched (*this));

    // Reached with a search on only if the program isn't selecting: the user's choice of a row
    // ends the search.
    if (! isSearchKept() && state().isSearchOn())
    {
        clearItems();    // no row had listed them
        state().setSearchOn (false);
    }

    if (productType != kNoProductType)
    {
        // Bundles and lines with plainFolders pass on their own type, others kNoProductType; the
        // viewed product is the row's type in either case. A row without a type leaves both as
        // they were.
        model().setActualProductType (kindOf (productType) == ItemKind::bundle || ProductLine::of (productType).browse.plainFolders
                                          ? productType : kNoProductType);
        model().setCurrentViewedProduct (productType);
        forgetPreviousChoice();
    }

    if (! isSearchKept())
        leavePage();

    if (auto* view = getOwnerView())
        view->scrollToKeepItemVisible (this);
}
