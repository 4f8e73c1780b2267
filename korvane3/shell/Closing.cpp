#include <korvane3/batch/BatchListFiles.h>
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/batch/EditedSettings.h>
#include <korvane3/batch/RescuedBatchList.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/preferences/SavePreferences.h>
#include <kit/KvEventHandler.h>
#include <typeshelf/UploadManager.h>
#include <widgetry/dialogs/MessageDialog.h>

static void send (Event::Id event)    { KvEventHandler::getInstance()->handleEvent (event); }

static bool mayBreakOffUploads()
{
    return ! UploadManager::GetInstance().isUploading()
        || Utilities::showErrorMessageDialog (TzDialogNotification, "What you share is still being uploaded, and would not arrive. Do you "
                                                                    "want to quit all the same?", Utilities::kButtonsYesNo) == 1;
}

static bool mayLeaveBatchList()
{
    const auto& state = *KvStateManager::getInstance();
    takeWithoutTrial();

    if (! state.doesBatchHaveItems() || ! state.isBatchAltered())
        return true;

    constexpr int yes = 0, no = 1;
    const int answer = Utilities::showErrorMessageDialog (TzDialogNotification, "Do you want to save the Batch List?",
                                                          Utilities::kButtonsYesNoCancel);

    if (answer != yes)
        return answer == no;

    send (KvDataModel::getInstance()->getBatchListName().isNotEmpty() ? Event::saveBatchList : Event::saveBatchListAs);
    finishSavingBatchList();
    return ! state.isBatchAltered();    // the user may have thought better of it while he was asked for a name
}

// The preferences are written once more when the window has gone; by then nobody could be told. Who wasn't asked whether to save his list,
// as earlier versions let him wish, has it again at the next start.
static void end (bool hasLeftBatchList)
{
    if (KvStateManager::getInstance()->savePreferences)
        savePreferences();

    if (hasLeftBatchList)
        leaveBatchList();

    send (Event::shutdownApplication);
}

static void closeMainWindow()
{
    auto& modals = *juce::ModalComponentManager::getInstance();
    const bool asks = KvUserPreferences::getInstance()->general().notifyToSaveBatchOnAppExit;

    if (juce::PopupMenu::dismissAllActiveMenus())    // they are gone a moment later
        juce::Timer::callAfterDelay (20, closeMainWindow);
    else if (modals.getNumModalComponents() > 0)    // a job would end in the middle, and a question be answered by nobody
        modals.bringModalComponentsToFront();
    else if (finishSavingBatchList() && mayBreakOffUploads() && (! asks || mayLeaveBatchList()))
        end (asks);
}

static const EventActions actions { { Event::closeMainWindow, closeMainWindow } };
