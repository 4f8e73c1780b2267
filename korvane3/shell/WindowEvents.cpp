/*
 * Handles the events of the main window: closing it, switching between its two cards, showing and
 * hiding panels, and returning to the default size. The table at the end ties events to the
 * functions. Most of these first change KvStateManager and then pass the event to the cards
 * through tellCard(), so the cards find the new state when they react. Switching cards also stops
 * or resumes what belongs to the browser.
 */
#include <korvane3/browser/KvBrowserUI.h>
#include <korvane3/catalog/SearchThread.h>
#include <korvane3/data/KvDataModel.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/shell/CardEvents.h>
#include <korvane3/shell/KvApplicationWindow.h>
#include <korvane3/shell/KvGuiManager.h>
#include <korvane3/shell/ShownItems.h>
#include <korvane3/shell/WindowPlacement.h>
#include <kit/dialogs/MessageDialog.h>

static KvStateManager& state()                { return *KvStateManager::getInstance(); }
static void send (Event::Id event)            { KvEventHandler::getInstance()->handleEvent (event); }
static KvApplicationWindow* getMainWindow()   { return KvEventHandler::getInstance()->mainWindow; }

//---- Closing

static bool mayLeaveBatchList()
{
    if (! state().doesBatchHaveItems() || ! state().isBatchAltered())
        return true;

    constexpr int yes = 0, no = 1;
    const int answer = Utilities::showErrorMessageDialog (TzDialogNotification, "Do you want to save the Batch List?", Utilities::kButtonsYesNoCancel);

    // Only a plain "no" leaves without saving. Cancel is neither of the two answers and keeps the
    // program open.
    if (answer != yes)
        return answer == no;

    // A list that has a name is saved under it; one without has to ask for a name first.
    send (KvDataModel::getInstance()->getBatchListName().isNotEmpty() ? Event::saveBatchList : Event::saveBatchListAs);
    return ! state().isBatchAltered();    // the user may have thought better of it while he was asked for a name
}

// Goes from the outermost obstacle inwards: open menus, then modal windows, then the unsaved batch
// list. While menus close it calls itself again, so all the checks are made afresh. With the
// preference switched off, the question about the list is left out.
static void closeMainWindow()
{
    auto& modals = *juce::ModalComponentManager::getInstance();

    if (juce::PopupMenu::dismissAllActiveMenus())    // they are gone a moment later
        juce::Timer::callAfterDelay (20, closeMainWindow);
    else if (modals.getNumModalComponents() > 0)    // a job would end in the middle, and a question be answered by nobody
        modals.bringModalComponentsToFront();
    else if (! KvUserPreferences::getInstance()->general().notifyToSaveBatchOnAppExit || mayLeaveBatchList())
        send (Event::shutdownApplication);
}

//---- Cards and panels

void tellCard (Event::Id event)
{
    // Without a main window the event is dropped.
    if (auto* window = getMainWindow())
        window->getContent().getCardLayout().delegateEvent (Event::code (event));
}

static EventActions::Action forCard (Event::Id event)
{
    return { event, [event] { tellCard (event); } };
}

using ShowPanel = void (KvStateManager::*) (bool);

static EventActions::Action forPanel (Event::Id event, ShowPanel set, bool show)
{
    // The state comes first, since the card may read it while it handles the event.
    return { event, [=] { (state().*set) (show); tellCard (event); } };
}

static void showCard (Cards card)
{
    state().setActiveWindowState (card);

    if (auto* window = getMainWindow())
        window->getContent().showCard (card);
}

static void showRemixer()
{
    // A negative time waits without limit, so the search has ended before the page it fills is
    // unloaded.
    SearchThread::getInstance()->stopThread (-1);

    if (auto* page = KvGuiManager::GetCurrentBrowserUI())
        page->unloadBrowserUI();

    showCard (kSettingsCard);
    KvGuiManager::getInstance()->statusBar.setNumItemstoDisplay (0);
}

// The tree may have been installed into, or changed by an edited item, while it was out of sight.
static void reloadTree()
{
    // The redraw needs the tree in view. A hidden one is shown for it and hidden again, so the
    // user's choice of panels ends as it was.
    const bool isShown = state().isProductShown();

    if (! isShown)
        send (Event::showProductTree);

    send (Event::redrawProductTree);

    if (! isShown)
        send (Event::hideProductTree);

    // Otherwise each return to the browser would reload the tree again.
    state().SetReloadTreePanel (false);
}

static void showBrowser()
{
    auto& model = *KvDataModel::getInstance();
    constexpr int masterDiscs = 8;

    // What was chosen in the old tree is dropped before the reload, except in product group 8.
    if (state().IsReloadTreePanel() && model.GetActiveProductGrpId() != masterDiscs)
    {
        model.setActiveVolume ({});
        model.setActiveVolumeVersion ({});
        model.setActiveCategory ({});
        model.setActiveFolderItem ({});
        model.SetActiveProductGrpId (0);
    }

    if (state().isSearchOn())
        model.setActiveVirtualFolderItem ({});

    // Spans both the change of card and the reload, so that selections caused by them aren't taken
    // for the user's. A return added before the reset below would leave it set.
    state().programmaticSelection = true;
    showCard (kBrowserCard);

    // A due reload takes precedence. Otherwise the card is asked to show its items again, provided
    // that there are play items or folder items.
    if (state().IsReloadTreePanel())
        reloadTree();
    else if (model.getPlayItemsList() != nullptr || ! model.getFolderItemsList().empty())
        tellCard (Event::categoryChosen);

    state().programmaticSelection = false;    // the next choice is the user's
    state().currentBatchItem = nullptr;

    // showRemixer() has set the count to 0, so it is restored from the items now in view.
    if (auto* items = getItemsInView())
        KvGuiManager::getInstance()->statusBar.setNumItemstoDisplay (items->getNumOfItems());
}

static void takeDefaultSize()
{
    const bool isBrowser = state().getActiveWindowState() == kBrowserCard;

    // Only the left panel of the card in front is opened; the other card's keeps its state.
    if (isBrowser ? ! state().isProductShown() : ! state().isSettingsShown())
        send (isBrowser ? Event::showProductTree : Event::showSettingsPreview);

    if (! state().isBatchShown())
        send (Event::showBatchPane);

    // Goes to the card directly. Sent through send(), this event would lead back into this
    // function.
    tellCard (Event::defaultWindowSize);    // it divides itself as at first

    if (auto* window = getMainWindow())
        window->setBounds (getDefaultWindowBounds());
}

static void refreshContent()
{
    if (auto* window = getMainWindow())
        window->getContent().RefreshComponentData();
}

static const EventActions actions
{
    { Event::closeMainWindow,   closeMainWindow },
    { Event::showRemixer,       showRemixer },
    { Event::showBrowser,       showBrowser },
    { Event::refreshContent,    refreshContent },
    { Event::defaultWindowSize, takeDefaultSize },
    { Event::showItemsAnew,     [] { tellCard (Event::categoryChosen); } },

    forPanel (Event::hideProductTree,     &KvStateManager::setProductShown, false),
    forPanel (Event::showProductTree,     &KvStateManager::setProductShown, true),
    forPanel (Event::hideBatchPane,       &KvStateManager::setBatchShown, false),
    forPanel (Event::showBatchPane,       &KvStateManager::setBatchShown, true),
    forPanel (Event::hideSettingsPreview, &KvStateManager::setSettingsShown, false),
    forPanel (Event::showSettingsPreview, &KvStateManager::setSettingsShown, true),

    forCard (Event::unloadPreview),
    forCard (Event::redrawProductTree),
    forCard (Event::reloadProductTree),
    forCard (Event::showOneBranch),
    forCard (Event::layOutCard)
};
