#include <korvane3/data/KvDataModel.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/shell/KvApplicationWindow.h>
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

    if (answer != yes)
        return answer == no;

    send (KvDataModel::getInstance()->getBatchListName().isNotEmpty() ? Event::saveBatchList : Event::saveBatchListAs);
    return ! state().isBatchAltered();    // the user may have thought better of it while he was asked for a name
}

static void closeMainWindow()
{
    auto& modals = *juce::ModalComponentManager::getInstance();

    if (modals.getNumModalComponents() > 0)    // a job would end in the middle, and a question be answered by nobody
        modals.bringModalComponentsToFront();
    else if (! KvUserPreferences::getInstance()->general().notifyToSaveBatchOnAppExit || mayLeaveBatchList())
        send (Event::shutdownApplication);
}

//---- Cards and panels

static void tellCard (int code)
{
    if (auto* window = getMainWindow())
        window->getContent().getCardLayout().delegateEvent (code);
}

static EventActions::Action forCard (Event::Id event)
{
    return { event, [event] { tellCard (Event::code (event)); } };
}

using ShowPanel = void (KvStateManager::*) (bool);

static EventActions::Action forPanel (Event::Id event, ShowPanel set, bool show)
{
    return { event, [=] { (state().*set) (show); tellCard (Event::code (event)); } };
}

static void takeDefaultSize()
{
    const bool isBrowser = state().getActiveWindowState() == kBrowserCard;

    if (isBrowser ? ! state().isProductShown() : ! state().isSettingsShown())
        send (isBrowser ? Event::showProductTree : Event::showSettingsPreview);

    if (! state().isBatchShown())
        send (Event::showBatchPane);

    tellCard (Event::code (Event::defaultWindowSize));    // it divides itself as at first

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
    { Event::refreshContent,    refreshContent },
    { Event::defaultWindowSize, takeDefaultSize },
    { Event::showItemsAnew,     [] { tellCard (Event::code (Event::categoryChosen)); } },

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
