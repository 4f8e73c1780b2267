/*
 * Builds the rows of the product tree as they are opened, and defines how they react and look. A
 * row that has a node but no rows yet is filled on opening: the root and groups from the nodes, a
 * line by its facade. A section row gets a component with a second tree instead, whose hidden
 * sectionRoot row shares the section's node and adds the lines. New rows are restored from their
 * nodes, which may open them and so start the same filling one level down.
 */
#include <korvane3/browser/tree/ProductTabs.h>
#include <korvane3/browser/tree/SectionAndLineRows.h>
#include <korvane3/browser/tree/TreeSection.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <widgetry/skin/SkinDrawing.h>
#include <widgetry/skin/SkinSelector.h>

static KvStateManager& state()    { return *KvStateManager::getInstance(); }

static KvFacade* facadeOf (ProductTypes type)    { return KvFacadeFactory::getInstance()->getFacadeByType (type); }

KvProductTreeItem::KvProductTreeItem (ProductTypes type, ProductTabInfo* node)
{
    productType = type;
    setTabInfo (node);
}

//---- Rows below

void KvProductTreeItem::addProductRows (ProductTabInfo& parent)
{
    for (auto* node : Utilities::getOfferedNodes (parent))
    {
        auto& row = addSubItem (std::make_unique<KvProductTreeItem> ((ProductTypes) node->productType, node));
        row.restoreState();
        row.getItemComponent();    // now: what a section's rows ask for holds only until the tree is built
    }
}

void KvProductTreeItem::addRootRows()
{
    auto* node = getTabInfo();
    // With sections shown, shy mode reduces the root to the line or group around shyRootTabInfo.
    // Null, as when that node is a section, leads to the usual list.
    auto* shown = state().isShyModeOn() && state().IsCategorizedTreeShown()
            ? Utilities::getProductAbove (KvDataModel::getInstance()->shyRootTabInfo) : nullptr;

    if (! state().IsCategorizedTreeShown())
        node = &Utilities::getFlatProductTabs (*node);

    // What is shown gets settled on the nodes before addProductRows asks which of them are
    // offered.
    if (KvUserPreferences::getInstance()->general().showAllProducts)
        Utilities::resetProductTabInfo (*node);
    else
        Utilities::showOnlyMyProducts (*node);

    // A single line needs no section around it.
    if (shown != nullptr)
        addSubItem (std::make_unique<KvProductTreeItem> ((ProductTypes) shown->productType, shown)).restoreState();
    else
        addProductRows (*node);
}

void KvProductTreeItem::itemOpennessChanged (bool isNowOpen)
{
    // The base writes isOpen into the node, so sectionRoot would overwrite the state of the
    // section row with its own.
    if (productType != sectionRoot)    // its node is the section's
        KvTreeViewItem::itemOpennessChanged (isNowOpen);

    // A section takes all the height that is left.
    for (int i = 0; isNowOpen && productType == sectionRow && getParentItem() != nullptr && i < getParentItem()->getNumSubItems(); ++i)
        if (auto* other = getParentItem()->getSubItem (i); other != this)
            other->setOpen (false);

    // A row that is opened again keeps the rows it has. One that is still empty, perhaps because
    // its facade added nothing, is filled anew at each opening.
    if (! isNowOpen || getTabInfo() == nullptr || getNumSubItems() > 0)
        return;

    if (productType == rootRow)
        addRootRows();
    else if (productType == groupRow || productType == sectionRoot)
        addProductRows (*getTabInfo());
    else if (auto* facade = facadeOf (productType))
        facade->addTreeItems (*this);
}

void KvProductTreeItem::CloseAllTheMainProductTab()
{
    for (int i = 0; i < getNumSubItems(); ++i)
        getSubItem (i)->setOpen (false);
}

std::unique_ptr<juce::Component> KvProductTreeItem::createItemComponent()
{
    if (productType != sectionRow)
        return nullptr;

    auto component = std::make_unique<MainGroupTreeItemComp> (*this);
    // The base receives the component; this pointer lets key handling, deselection and the search
    // for a product reach the nested tree.
    section = component.get();
    return component;
}

//---- What the user does

void KvProductTreeItem::itemClicked (const juce::MouseEvent& e)
{
    KvTreeViewItem::itemClicked (e);

    // The base's walk up the nodes stops short of sections, so a clicked section is recorded here.
    if (productType == sectionRow)
        KvDataModel::getInstance()->shyProductTabInfo = getTabInfo();

    if (e.getNumberOfClicks() % 2 == 0)    // it would undo the first click
        return;

    // In a quick series, clicks 1 and 3 get here and toggle the row, while 2 and 4 are dropped.
    setOpen (! isOpen());

    // What it holds comes into view, as far as the row itself stays there.
    if (auto* view = getOwnerView(); isOpen() && productType != sectionRow && getNumSubItems() > 0)
        for (auto* row : std::initializer_list<KvMyTreeViewItem*> { getSubItem (getNumSubItems() - 1), this })
            view->scrollToKeepItemVisible (row);
}

void KvProductTreeItem::itemSelectionChanged (bool isNowSelected)
{
    // The base goes first because it may unload the current page, which must not happen after the
    // facade has loaded its own.
    KvTreeViewItem::itemSelectionChanged (isNowSelected);

    if (auto* facade = isNowSelected ? facadeOf (productType) : nullptr)
        facade->LoadBrowser();
}

//---- Look

int KvProductTreeItem::getShownHeight() const
{
    constexpr int rowHeight = 41, leastOpenHeight = 150;

    if (productType != sectionRow)
        return rowHeight;

    if (! isOpen() || getOwnerView() == nullptr)
        return MainGroupTreeItemComp::headingHeight;

    // Starts from the full height of the view and leaves one heading for each other section shown.
    // With 600 pixels and three others, 600 less three headings remain. Sections outside the shy
    // branch have no height and take nothing away.
    int height = getOwnerView()->getHeight();

    for (int i = 0; i < getParentItem()->getNumSubItems(); ++i)
        if (auto* other = dynamic_cast<KvProductTreeItem*> (getParentItem()->getSubItem (i)); other != this && other != nullptr
            && ! other->isOutsideShownBranch())
            height -= MainGroupTreeItemComp::headingHeight;

    // In a low view the difference can drop under 150 or even below zero; the section then keeps
    // 150 and the rows together may outgrow the view.
    return juce::jmax (leastOpenHeight, height);
}

// Searches sub items depth first and stops at the first hit, so a closed line is still lit for a
// volume selected below it. The tree inside a section isn't among the sub items: a selection there
// isn't found from the section row.
bool hasSelection (const KvMyTreeViewItem& row)
{
    if (row.isSelected())
        return true;

    for (int i = 0; i < row.getNumSubItems(); ++i)
        if (hasSelection (*row.getSubItem (i)))
            return true;

    return false;
}

// The lines of a group are of one kind.
juce::String KvProductTreeItem::getTooltip() const
{
    const auto* node = getTabInfo();
    const bool isGroup = productType == groupRow && node != nullptr && ! node->childTabs.empty();
    return ProductLine::of (isGroup ? (ProductTypes) node->childTabs.front()->productType : productType).browse.holds;
}

void KvProductTreeItem::paintItem (juce::Graphics& g, int width, int height)
{
    if (productType == sectionRow)
        return;

    static constexpr SkinStrip bands[] { { "Product_41_nor.png"_skin,       "Product_41_nor_tile.png"_skin,
                                           "Product_41_nor_end.png"_skin },
                                         { "Product_41_nor_down.png"_skin,  "Product_41_nor_tile.png"_skin,
                                           "Product_41_nor_end.png"_skin },
                                         { "Product_41_over.png"_skin,      "Product_41_over_tile.png"_skin,
                                           "Product_41_over_end.png"_skin },
                                         { "Product_41_over_down.png"_skin, "Product_41_over_tile.png"_skin,
                                           "Product_41_over_end.png"_skin } };
    // Stops 13 pixels short of the view's width, which is the width the view gives its scroll bar.
    const juce::Rectangle<int> band (juce::jmin (width, getOwnerView()->getWidth() - 13), height);
    constexpr int nameLeft = 48;
    const bool isLit = hasSelection (*this);
    // The order of the table matters: lit adds 2 and open adds 1, so an open row that isn't lit
    // takes bands[1] and a lit, open one bands[3].
    bands[(isLit ? 2 : 0) + (isOpen() ? 1 : 0)].drawAcross (g, band);

    auto* facade = facadeOf (productType);

    const auto logo = facade != nullptr ? facade->loadProductItemImages (*getTabInfo()) : juce::Image();

    if (logo.isValid())
    {
        g.setOpacity (1);
        g.drawImageAt (logo, nameLeft - 2, 0);    // its letters begin where the names of groups do
        return;
    }

    auto& skin = SkinSelector::getSkinInstance();
    g.setFont (skin.getFont (12, juce::Font::bold));
    // The name is drawn twice, first one pixel to the right and down as a shadow, then in the text
    // colour over it.
    g.setColour (isLit ? skin.getProductSelectedTextBgColour() : skin.getProductNormalTextBgColour());
    g.drawText (getUniqueName(), nameLeft + 1, 2, band.getWidth() - 60, 39, juce::Justification::centredLeft);
    g.setColour (isLit ? skin.getProductSelectedTextColour() : skin.getProductNormalTextColour());
    g.drawText (getUniqueName(), nameLeft, 1, band.getWidth() - 60, 39, juce::Justification::centredLeft);
}
