// How packages reach the installer: the user opens one, asks for it, or a watch folder has new ones when the program starts.
#include <korvane3/data/records/TzDownloadProductData.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/downloads/TzDownloadInstaller.h>
#include <korvane3/frame/OpenedDocument.h>
#include <korvane3/frame/ProgramStep.h>
#include <kit/KvEventHandler.h>
#include <widgetry/dialogs/ChooseFile.h>

static void install (const juce::File& package)    { TzDownloadInstaller::Install (package); }

static void chooseAndInstall()
{
    if (const auto package = Utilities::chooseFileToOpen ("Choose a Tessary download content", "*.tzd"); package.existsAsFile())
        install (package);
}

static void listAgain()
{
    if (KvDataModel::getInstance()->getCurrentViewedProduct() == kTzDownloads)
        KvEventHandler::getInstance()->handleEvent (Event::categoryChosen);
}

static const OpenedDocument packages { TzDownloadProductData::packageExtension, install };

static const EventActions actions
{
    { Event::installNewDownloads,  chooseAndInstall },
    { Event::scanDownloads,        [] { TzDownloadInstaller::ScanAndInstall (true); } },
    { Event::scanDownloadsQuietly, [] { TzDownloadInstaller::ScanAndInstall (false); } },
    { Event::refreshDownloads,     listAgain }
};

// Once the window works. Whoever started the program with a document has his own questions to answer.
static const ProgramStep scan { ProgramStep::windowShown, []
{
    juce::MessageManager::callAsync ([]
    {
        if (juce::Component::getCurrentlyModalComponent() == nullptr && KvEventHandler::getInstance()->mainWindow != nullptr)
            KvEventHandler::getInstance()->handleEvent (Event::scanDownloadsQuietly);
    });
} };
