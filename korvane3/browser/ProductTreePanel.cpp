/*
 * Runs the product tree and the ways to narrow or regroup it: sections, shy mode, and all products
 * or the user's own. Each of these first changes the state shared through KvStateManager,
 * KvDataModel and the preferences, then calls redrawLeftTreeView, which has the rows made again.
 * The buttons, the title's menu and the keys F2 and F3 lead to the same few methods.
 */
#include <korvane3/browser/ProductTreePanel.h>
#include <korvane3/browser/tree/ProductTabs.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/frame/KvBrowserUI.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinDrawing.h>
#include <widgetry/skin/SkinSelector.h>

static KvDataModel& model()                 { return *KvDataModel::getInstance(); }
static KvStateManager& state()              { return *KvStateManager::getInstance(); }
static GeneralPreferences& preferences()    { return KvUserPreferences::getInstance()->general(); }

static ProductTabInfo* getProductTabs()
{
    // The tabs are made on first use and belong to the model; the panel only borrows them.
    if (model().rootTabInfo == nullptr)
        model().rootTabInfo = makeProductTabs();

    return model().rootTabInfo.get();
}

KvBrowserLeftView::KvBrowserLeftView() : rootItem (KvProductTreeItem::rootRow, getProductTabs())
{
    addAndMakeVisible (header);
    addAndMakeVisible (treeView);

    model().setRootItem (&rootItem);
    treeView.setRootItemVisible (false);
    treeView.setRootItem (&rootItem);

    shyModeButton.setImages ({ "shy_mode_off.png"_skin }, { "shy_mode_on.png"_skin });
    shyModeButton.setTooltip ("Toggles between all Products and currently selected Product");
    shyModeButton.onClick = [this] { shyModeClicked(); };
    addAndMakeVisible (shyModeButton);

    categorizedButton.setImages ({ "categorized_off.png"_skin }, { "categorized_on.png"_skin });
    categorizedButton.setToggleState (state().IsCategorizedTreeShown(), juce::dontSendNotification);
    categorizedButton.setTooltip ("Toggles between groups of Products and a single list");
    categorizedButton.onClick = [this] { CategorizedTreeBtnClicked(); };
    addAndMakeVisible (categorizedButton);
}

KvBrowserLeftView::~KvBrowserLeftView()
{
    if (window != nullptr)
        window->removeKeyListener (this);

    // Neither the model nor the tree view owns the root item, which is a member here, so both must
    // let go of it before it is destroyed.
    model().setRootItem (nullptr);
    treeView.setRootItem (nullptr);
}

void KvBrowserLeftView::redrawLeftTreeView (bool reopenAtInstalledProduct)
{
    if (auto* page = KvGuiManager::GetCurrentBrowserUI())
        page->unloadBrowserUI();

    // The old selection has to be gone and the installed product selected before the path is
    // opened below, since that path follows the selection.
    if (reopenAtInstalledProduct && state().getInstallProductType() != kNoProductType)
    {
        Utilities::deselectProductTabInfo (*model().rootTabInfo);
        Utilities::selectInstalledProduct (*model().rootTabInfo);
    }

    Utilities::openPathToSelection (*model().rootTabInfo);

    {
        // The row that is selected again lists its content.
        const juce::ScopedValueSetter<bool> loads (preferences().autoUpdateBrowser, true);
        rootItem.clearSubItems();
        // An item that is open already ignores setOpen (true), so it is closed first to make the
        // opening count as a change.
        rootItem.setOpen (false);
        rootItem.setOpen (true);
    }

    // The layout depends on whether the first row is a section, which may just have changed.
    resized();
    repaint();
    // The installed product is used up here, so a later redraw doesn't jump back to it.
    state().setInstallProductTpye (kNoProductType);
    state().setSelectedProductDisplayName ({});
}

//---- Sections

void KvBrowserLeftView::CategorizedTreeBtnClicked()
{
    // This is the state to come; the shared state keeps the old one until SetCategorizeTreeStatus
    // below.
    const bool on = ! state().IsCategorizedTreeShown();
    auto& isTold = preferences().notifyWhenCategorizeOffWillAlsoResetShyMode;

    // A shy branch that belongs to no product can't stay once the sections go, so shy mode ends
    // with them.
    if (! on && state().isShyModeOn() && model().shyRootTabInfo != nullptr
        && Utilities::getProductAbove (model().shyRootTabInfo) == nullptr)
    {
        // The tick only silences the message. Shy mode is reset below in either case.
        if (isTold)
        {
            bool isTicked = false;
            Utilities::showErrorMessageDialog (TzDialogNotification,
                                               "Since no products are selected in the Tree Panel, turning off Categorize will also reset "
                                               "Shy Mode.", Utilities::kButtonsOKDontShow, &isTicked);
            isTold = ! isTicked;
        }

        setShyMode (false);
    }

    // What was chosen without them decides which is open.
    for (auto& section : model().rootTabInfo->childTabs)
        section->isSelected = section->isSelected && ! on;

    state().SetCategorizeTreeStatus (on);
    preferences().categoryMode = on;
    categorizedButton.setToggleState (on, juce::dontSendNotification);

    // Stays set until the method returns, so that it covers the redraw too, and then goes back to
    // its former value.
    const juce::ScopedValueSetter<bool> selecting (state().programmaticSelection, true);
    model().forgetChoice();
    redrawLeftTreeView (false);
}

//---- Shy mode

void KvBrowserLeftView::setShyMode (bool on)
{
    // Sets only the flag, the button and, when turning off, the branch. Whoever turns shy mode on
    // has to supply the branch, and the redraw is the caller's job.
    state().setShyModeStatus (on);
    shyModeButton.setToggleState (on, juce::dontSendNotification);

    if (! on)
        model().shyRootTabInfo = nullptr;
}

void KvBrowserLeftView::shyModeClicked()
{
    constexpr int masterDiscs = 8;
    const auto viewed = model().getCurrentViewedProduct();
    const bool on = ! state().isShyModeOn();

    // With nothing viewed there is no branch to show. A section that is still the viewed item
    // after the sections were turned off counts as nothing too.
    if (viewed == kNoProductType || (! state().IsCategorizedTreeShown() && viewed == KvProductTreeItem::sectionRow))
    {
        auto& isTold = preferences().notifyOnShyModeEmptyClick;
        setShyMode (false);

        if (isTold)
        {
            bool isTicked = false;
            Utilities::showErrorMessageDialog (TzDialogNotification, "Select at least one product in the tree view to change the Shy Mode.",
                                               Utilities::kButtonsOKDontShow, &isTicked);
            isTold = ! isTicked;
        }

        return;
    }

    const juce::ScopedValueSetter<bool> selecting (state().programmaticSelection, true);
    // Noted before forgetChoice below, because the branch is worked out from this tab.
    model().shyRequestTabInfo = model().selectedTabInfo;
    setShyMode (on);

    if (on)
        model().shyRootTabInfo = Utilities::getBranchForShyMode (model().shyRequestTabInfo);

    // For this one product group the choice is kept through the redraw.
    if (model().GetActiveProductGrpId() != masterDiscs)
        model().forgetChoice();

    redrawLeftTreeView (false);

    // Has to follow the redraw, which makes the rows that are closed here.
    if (! on && ! state().IsCategorizedTreeShown())
        rootItem.CloseAllTheMainProductTab();

    juce::Logger::writeToLog (on ? "SHY Mode is On " : "SHY Mode is Off ");
}

//---- All products or the user's own

void KvBrowserLeftView::toggleAllProducts()
{
    preferences().showAllProducts = ! preferences().showAllProducts;
    model().forgetChoice();
    // The title strip names the choice as well, so it has to be painted again along with the tree.
    repaint();
    redrawLeftTreeView (false);
}

void KvBrowserLeftView::showMenu (juce::Component& button)
{
    // A menu closed without a choice gives 0, so the real items start at 1.
    enum { dismissed, allProducts, myProducts };
    const bool showsAll = preferences().showAllProducts;

    juce::PopupMenu menu;
    menu.addItem (allProducts, "All Products", true, showsAll);
    menu.addItem (myProducts, "My Products", true, ! showsAll);
    const int chosen = menu.showAt (&button);

    if (chosen == dismissed)
        return;

    // Acts only on a real change: if all products are shown, "My Products" gives false != true and
    // toggles, while "All Products" gives true != true and leaves the tree alone.
    if ((chosen == allProducts) != showsAll)
    {
        if (state().isSearchOn())
            KvGuiManager::getInstance()->statusBar.setNumItemstoDisplay (0);

        toggleAllProducts();
        KvUserPreferences::getInstance()->WritePreferencesToFile();
    }

    juce::Logger::writeToLog (juce::String ("Tree Panel : ") + (chosen == allProducts ? "All Products" : "My Products") + " is Selected ");
}

//---- Keys

void KvBrowserLeftView::parentHierarchyChanged()
{
    auto* newWindow = getTopLevelComponent();

    if (newWindow == window)
        return;

    if (window != nullptr)
        window->removeKeyListener (this);

    // A component without a parent is its own top level component, which here means that there is
    // no window to listen to yet.
    window = newWindow != this ? newWindow : nullptr;

    if (window != nullptr)
        window->addKeyListener (this);
}

bool KvBrowserLeftView::keyPressed (const juce::KeyPress& key, juce::Component*)
{
    // The keys come from the whole window, so they are let through unused while a dialog blocks
    // this panel or another card is in front.
    if (isCurrentlyBlockedByAnotherModalComponent() || state().getActiveWindowState() != kBrowserCard)
        return false;

    if (key == juce::KeyPress::F2Key)
        toggleAllProducts();
    else if (key == juce::KeyPress::F3Key)
        shyModeClicked();
    else
        return false;

    return true;
}

//---- Look

void KvBrowserLeftView::paint (juce::Graphics& g)
{
    g.fillAll (SkinSelector::getSkinInstance().getProductPanelBackgroundColour());
    const SkinStrip bottom { "prod_bottomleft.png"_skin, "prod_bottomtilebg.png"_skin, "prod_bottomright.png"_skin };
    bottom.drawAcross (g, getLocalBounds().removeFromBottom (bottom.end.getHeight()));
}

void KvBrowserLeftView::resized()
{
    constexpr int bottom = 18;
    // Goes by the rows that are really there and not by the flag. An empty tree gives a null
    // pointer and is laid out like one without sections.
    const auto* first = dynamic_cast<KvProductTreeItem*> (rootItem.getSubItem (0));
    const bool categorized = first != nullptr && first->productType == KvProductTreeItem::sectionRow;
    auto area = getLocalBounds();
    header.setBounds (area.removeFromTop (KvBrowserHeader::height).withTrimmedLeft (2));

    // The sections draw their own edge where the scroll bar would be.
    const auto buttons = area.removeFromBottom (bottom);
    treeView.SetScrollBarToDraw (! categorized);
    // With sections the tree is 13 pixels wider than the panel, 313 in a panel of 300, so its
    // right edge is cut off.
    treeView.setBounds (categorized ? area.withTrimmedTop (1).withWidth (getWidth() + 13) : area.withTrimmedTop (1).withTrimmedLeft (1));

    // The pictures are small, so there is room to click around them.
    constexpr int buttonWidth = 36;
    shyModeButton.setBounds (buttons.withTrimmedLeft (4).withWidth (buttonWidth));
    categorizedButton.setBounds (buttons.withLeft (buttons.getRight() - buttonWidth));
    // The status bar begins where this panel ends, so it has to hear of each new width.
    KvGuiManager::getInstance()->statusBar.SetStatusBarXLocation (getWidth());
}
