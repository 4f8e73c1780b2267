/*
 * Joins the download queue to this program by handing DQController a set of callbacks: the folder
 * for purchases, the preference for simultaneous downloads, the status bar and the way a finished
 * file is opened. The callbacks read the preferences anew at each call and hold no copy of them.
 * Opening a file first settles where it is now, then whether it is a document that the program
 * reads.
 */
#include <korvane3/downloads/community/DownloadQueueHost.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/downloads/WatchFolderSettings.h>
#include <korvane3/frame/CardPanels.h>
#include <korvane3/frame/OpenedDocument.h>
#include <platform/desktop/Documents.h>
#include <widgetry/dialogs/MessageDialog.h>

static void showStatus (const juce::String& message)
{
    auto& bar = KvGuiManager::getInstance()->statusBar;
    bar.setNumItemstoDisplay (message.isEmpty() ? 0 : 1);
    bar.SetMessage (message);
}

// An install may have moved it to another watch folder.
static juce::File findDownloaded (const juce::File& file)
{
    // The first folder holding a file of the same name wins, and only while the original is gone.
    for (const auto& folder : TzDPreferences::GetInstance()->GetAllWatchFolders())
        if (const auto moved = folder.getChildFile (file.getFileName()); ! file.existsAsFile() && moved.existsAsFile())
            return moved;

    // Found nowhere, it comes back as it was given, so openDownloaded sees that it is missing and
    // names its original folder.
    return file;
}

// What isn't ours may be a program, and is only shown.
static void openDownloaded (const juce::File& downloaded)
{
    const auto file = findDownloaded (downloaded);

    if (! file.existsAsFile())
        Utilities::showErrorMessageDialog (TzDialogNotification, file.getFileName() + " is no longer in "
                                                                 + file.getParentDirectory().getFullPathName() + ".");
    else if (OpenedDocument::isRead (file.getFileExtension()))
        OpenedDocument::open (file.getFullPathName());
    else
        desktop::reveal (file);
}

DownloadQueuePanel::DownloadQueuePanel()
    : DQController ({ .getPurchasesFolder = [] { return TzDPreferences::GetInstance()->getDefaultWatchFolder(); },
                      .isSimultaneous = [] { return TzDPreferences::GetInstance()->downloadsAtOnce; },
                      .setSimultaneous = [] (bool atOnce) { TzDPreferences::GetInstance()->downloadsAtOnce = atOnce; },
                      .showStatus = showStatus, .open = openDownloaded })
{
}

bool DownloadQueuePanel::isChosen()    { return KvDataModel::getInstance()->getActiveVolume().equalsIgnoreCase ("Download Queue"); }
