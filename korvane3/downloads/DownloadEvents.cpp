// How packages reach the installer: the user opens one, asks for it, or a watch folder has new ones when the program starts.
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/records/TzDownloadProductData.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/downloads/PackageInstaller.h>
#include <korvane3/downloads/WatchFolderDownloads.h>
#include <korvane3/downloads/WatchFolderWindows.h>
#include <korvane3/frame/OpenedDocument.h>
#include <korvane3/frame/ProgramStep.h>
#include <kit/KvEventHandler.h>
#include <platform/desktop/Folders.h>
#include <widgetry/dialogs/ChooseFile.h>
#include <widgetry/dialogs/MessagesTogether.h>

static void install (const juce::File& package)    { TzDownloadInstaller::Install (package); }

// The packages that come with the program, while one of them isn't installed.
static juce::File getShippedPackages()
{
    const auto folder = desktop::Folders::resources (desktop::Program::korvane).getSiblingFile ("Packages");

    for (auto& package : folder.findChildFiles (juce::File::findFiles, false))
        if (! KorvaneDB::IsDownloadedContentExistsInDB (package.getFileName()))
            return folder;

    return {};
}

static void chooseAndInstall()
{
    const auto package = Utilities::chooseFileToOpen ("Install Downloaded Content",
                                                      "*.tzd;*.tzproject;*.tzprojects;*.tzmusic;*.tzslidewisps",
                                                      getShippedPackages());

    if (package.existsAsFile())
        OpenedDocument::open (package.getFullPathName());
}

static void chooseTemplates()
{
    if (auto path = Utilities::chooseFileToOpen ("Choose a Tessary download content", "*.tzproject").getFullPathName(); path.isNotEmpty())
        KvEventHandler::getInstance()->handleEvent (Event::installPlugIn, &path);
}

static void listAgain()
{
    if (const auto line = KvDataModel::getInstance()->getCurrentViewedProduct(); line == kTzDownloads || line == kPlugIns)
        KvEventHandler::getInstance()->handleEvent (Event::categoryChosen);
}

static const OpenedDocument packages { TzDownloadProductData::packageExtension, install };

static const EventActions actions
{
    { Event::installNewDownloads,    chooseAndInstall },
    { Event::installTemplatePackage, chooseTemplates },
    { Event::scanDownloads,
      [] { if (! NewDownloads::getInstance()->GetIsThreadIsRunning()) TzDownloadInstaller::ScanAndInstall (false); } },
    { Event::scanDownloadsQuietly,   [] { NewDownloads::getInstance()->ScanAndInstall (false); } },
    { Event::refreshDownloads,       listAgain },
    { Event::showPreferencePage5,    showWatchFolders }
};

static const ProgramStep upgrading { ProgramStep::beforeWindow, []
{
    if (! KorvaneDB::upgradeDownloadTables())
        juce::Logger::writeToLog ("The catalog's tables of downloads could not be upgraded");
} };

// Once the window works. A catalog that was lost gets its packages back this way. Whoever starts the program to render a list may not sit
// here to answer: the next start asks.
static const ProgramStep scan { ProgramStep::windowShown, []
{
    if (MessagesTogether::areWaiting())
        return;

    juce::MessageManager::callAsync ([]
    {
        if (KvEventHandler::getInstance()->mainWindow != nullptr)
            KvEventHandler::getInstance()->handleEvent (Event::scanDownloadsQuietly);
    });
} };
