/*
 * Carries out the window events that change which card is in view, which panels it shows and how
 * large the window is. The table at the end binds each event to its function. A panel event sets
 * its flag in the state manager before the card is told, so the card already finds the new state.
 * Some functions send further events through the same handler. Without a main window the card
 * isn't told, yet the state still changes.
 */
#include <korvane3/catalog/SearchHitDetails.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/frame/CardPanels.h>
#include <korvane3/frame/ItemsInView.h>
#include <korvane3/frame/KvBrowserUI.h>
#include <korvane3/shell/CardEvents.h>
#include <korvane3/shell/MainWindow.h>
#include <korvane3/shell/WindowPlacement.h>

static KvStateManager& state()                { return *KvStateManager::getInstance(); }
static void send (Event::Id event)            { KvEventHandler::getInstance()->handleEvent (event); }
static KvApplicationWindow* getMainWindow()   { return KvEventHandler::getInstance()->mainWindow; }

void tellCard (Event::Id event)
{
    if (auto* window = getMainWindow())
        window->getContent().getCardLayout().delegateEvent (Event::code (event));
}

static EventActions::Action forCard (Event::Id event)
{
    return { event, [event] { tellCard (event); } };
}

using ShowPanel = void (KvStateManager::*) (bool);

// One function serves three panels, as each has a setter that takes a bool and one event for
// either value. The arguments are captured by copy, because the action runs long after this has
// returned.
static EventActions::Action forPanel (Event::Id event, ShowPanel set, bool show)
{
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
    // Waits without a time limit, so the search thread has ended before the page is unloaded.
    SearchThread::getInstance()->stopThread (-1);

    if (auto* page = KvGuiManager::GetCurrentBrowserUI())
        page->unloadBrowserUI();

    showCard (kSettingsCard);
    KvGuiManager::getInstance()->statusBar.setNumItemstoDisplay (0);
}

// The tree may have been installed into, or changed by an edited item, while it was out of sight.
static void reloadTree()
{
    // Remembered first, because showing the tree for the redraw changes the flag. A tree that was
    // hidden ends hidden, one that was shown gets only the redraw.
    const bool isShown = state().isProductShown();

    if (! isShown)
        send (Event::showProductTree);

    send (Event::redrawProductTree);

    if (! isShown)
        send (Event::hideProductTree);

    state().SetReloadTreePanel (false);
}

static void showBrowser()
{
    auto& model = *KvDataModel::getInstance();
    constexpr int masterDiscs = 8;

    // Has to come before reloadTree(), which clears the flag asked for here.
    if (state().IsReloadTreePanel() && model.GetActiveProductGrpId() != masterDiscs)
        model.forgetChoice();

    // Read before showCard(), which overwrites the active window state.
    const bool wasEditing = state().getActiveWindowState() == kSettingsCard;
    state().programmaticSelection = true;
    showCard (kBrowserCard);

    constexpr int items = 1;
    // The exchange stands first, so the mark of new presets is used up at each return, even if
    // something other than items is in view.
    const bool isOutdated = std::exchange (state().hasNewPresets, false) && state().GetBrowserViewItem() == items;

    // A reload of the tree comes before the other two. With new presets the event goes through the
    // handler, otherwise straight to the card, which shows what is already held. With both lists
    // empty nothing is sent.
    if (state().IsReloadTreePanel())
        reloadTree();
    else if (isOutdated && model.getPlayItemsList() != nullptr && ! state().isSearchOn())
        send (Event::categoryChosen);    // reads it anew
    else if (model.getPlayItemsList() != nullptr || ! model.getFolderItemsList().empty())
        tellCard (Event::categoryChosen);

    state().programmaticSelection = false;    // the next choice is the user's
    state().currentBatchItem = nullptr;

    if (auto* batch = KvGuiManager::getInstance()->batchPanel.get(); wasEditing && batch != nullptr && batch->isShowing())
        batch->grabKeyboardFocus();
}

static void takeDefaultSize()
{
    const bool isBrowser = state().getActiveWindowState() == kBrowserCard;

    if (isBrowser ? ! state().isProductShown() : ! state().isSettingsShown())
        send (isBrowser ? Event::showProductTree : Event::showSettingsPreview);

    if (! state().isBatchShown())
        send (Event::showBatchPane);

    tellCard (Event::defaultWindowSize);    // it divides itself as at first

    if (auto* window = getMainWindow())
    {
        // Leaving full screen brings back the earlier bounds, so the default ones must be set
        // afterwards.
        window->setFullScreen (false);
        window->setBounds (getDefaultWindowBounds());
    }
}

static void refreshContent()
{
    if (auto* window = getMainWindow())
        window->getContent().RefreshComponentData();
}

// Event::showItemsAnew reaches the card as categoryChosen without passing the handler, like the
// last case in showBrowser().
static const EventActions actions
{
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
