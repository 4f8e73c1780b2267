/*
 * Builds the File menu with its submenus for paused installations and plug-ins. Entries either
 * send an event or run a function from here, and their conditions are functions that are asked
 * later. The paused installations have a fixed number of entries, whose names are looked up when
 * needed, since the sessions can change after the menu is built.
 */
#include <korvane3/batch/EditedSettings.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/frame/Commands.h>
#include <korvane3/frame/OpenedDocument.h>
#include <widgetry/dialogs/ChooseFile.h>

static juce::String nameOfPausedInstall (int index)
{
    const auto& installs = KvDataModel::getInstance()->GetInstallSessionInfo();

    if (index >= (int) installs.size())
        return {};

    const auto& install = installs[(size_t) index];
    // The first child's disc number goes before the session's own. A 3 gives the volume name with
    // " Disc 3", while 0 or less gives " Install Disc".
    const auto disc = install.children.empty() ? install.discNumber : install.children.front().discNumber;
    return install.volumeName + (disc <= 0 ? " Install Disc" : " Disc " + juce::String (disc));
}

static Commands pausedInstalls()
{
    // Takes the ids 400 to 419, which no other command may use, as commands are found by id. A
    // session after the twentieth gets no entry.
    constexpr int first = 400, most = 20;
    Commands commands;

    for (int i = 0; i < most; ++i)
        commands.push_back ({ first + i, "Continue Install", {}, [i]
        {
            // The event counts from 1, so the entry with id 400 sends 1. It gets a pointer to a
            // local variable, which a handler may not keep.
            int number = i + 1;
            KvEventHandler::getInstance()->handleEvent (Event::resumeInstallation, &number);
        }, [] { return KvEventHandler::isHandled (Event::resumeInstallation); }, [i] { return nameOfPausedInstall (i); } });

    return commands;
}

static void chooseAndInstallPlugIn()
{
    // If what comes back is no existing file, nothing is opened.
    if (const auto file = Utilities::chooseFileToOpen ("Open a Tz Plug-In to install", "*.tzplugin",
                                                       juce::File::getSpecialLocation (juce::File::userHomeDirectory)); file.existsAsFile())
        OpenedDocument::open (file.getFullPathName());
}

static void uninstallPlugIns()
{
    auto line = ProductNames::getProductNameOnProductType (kPlugIns);
    KvEventHandler::getInstance()->handleEvent (Event::uninstallDownloads, &line);
}

Commands fileCommands()
{
    const auto canLoad = [] { return ! areDiscsShown(); };
    const auto canSaveAs = [] { return hasBatchItems() && ! areDiscsShown(); };
    // Copies canSaveAs, because the condition outlives this call. Text still being typed counts as
    // a change, even if the list isn't marked as altered yet.
    const auto canSave = [=] { return canSaveAs() && (KvStateManager::getInstance()->isBatchAltered() || isItemBeingTyped()); };

    // While a texture of a text is in view, they would take the text's settings.
    const auto onSettings = [] { return isOnSettingsCard() && ! areDiscsShown() && ! KvStateManager::getInstance()->childEdit; };

    // The ids needn't follow the order of the menu, but each must stay unique. The two plug-in
    // commands run functions, so their conditions name the event they depend on.
    return
    {
        { 1,  "Load Batch List...",                      commandAnd ('o'), Event::loadBatchList, canLoad },
        { 2,  "Save Batch List...",                      commandAnd ('s'), Event::saveBatchList, canSave },
        { 3,  "Save Batch List As...",                   {}, Event::saveBatchListAs, canSaveAs },
        Command::line(),
        { 4,  "Load Settings...",                        {}, Event::loadSettings, onSettings },
        { 5,  "Save Settings...",                        {}, Event::saveSettings, onSettings },
        { 6,  "Save Settings as Default for this type",  {}, Event::storeDefaultSettings, onSettings },
        Command::line(),
        { 7,  "Install Products...",                     {}, Event::installFromDisc },
        { 10, "Install Downloaded Content...",           {}, Event::installNewDownloads },
        { 560, "Scan Watch Folders for Downloads",       {}, Event::scanDownloads },
        { 561, "Tz Download Watch Folders...",           {}, Event::showPreferencePage5 },
        Command::menu ("Continue Install Session", pausedInstalls()),
        { 9,  "Restore Installed Products...",           {}, Event::restoreInstalledProducts },
        { 8,  "Uninstall Products...",                   {}, Event::uninstallProducts },
        Command::line(),
        Command::menu ("Plug-Ins",
        {
            { 550, "Install a New Plug-In...",           {}, chooseAndInstallPlugIn,
              [] { return KvEventHandler::isHandled (Event::installPlugIn); } },
            { 551, "Uninstall Plug-In...",               {}, uninstallPlugIns,
              [] { return KvEventHandler::isHandled (Event::uninstallDownloads); } }
        }),
        { 12, "Catalog Manager...",                      {}, Event::installProductsAndSounds },
        { 13, "Migrate Catalog...",                      {}, Event::migrateCatalog }
    };
}
