/*
 * Supplies the download queue with what it needs from this program: where purchases go, whether
 * downloads run at once, where status text appears and how a finished file is opened. Purchases go
 * into the Plugins folder below the default watch folder, which is asked for at each call, so no
 * path is kept here.
 */
#include <korvane3/downloads/community/DownloadQueuePanel.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/downloads/TzDPreferences.h>
#include <korvane3/frame/KvGuiManager.h>
#include <korvane3/frame/OpenedDocument.h>
#include <platform/desktop/Documents.h>

static void showStatus (const juce::String& message)
{
    auto& bar = KvGuiManager::getInstance()->statusBar;
    bar.setNumItemstoDisplay (message.isEmpty() ? 0 : 1);
    bar.SetMessage (message);
}

// What isn't ours may be a program, and is only shown.
static void openDownloaded (const juce::File& file)
{
    // The extension alone decides, and the file's contents are not looked at.
    if (OpenedDocument::isRead (file.getFileExtension()))
        OpenedDocument::open (file.getFullPathName());
    else
        desktop::reveal (file);
}

DownloadQueuePanel::DownloadQueuePanel()
    : DQController ({ .getPurchasesFolder = [] { return TzDPreferences::GetInstance()->getDefaultWatchFolder().getChildFile ("Plugins"); },
                      .isSimultaneous = [] { return TzDPreferences::GetInstance()->downloadsAtOnce; },
                      .setSimultaneous = [] (bool atOnce) { TzDPreferences::GetInstance()->downloadsAtOnce = atOnce; },
                      .showStatus = showStatus, .open = openDownloaded })
{
}

// Case is ignored, so "download queue" counts as well.
bool DownloadQueuePanel::isChosen()    { return KvDataModel::getInstance()->getActiveVolume().equalsIgnoreCase ("Download Queue"); }
