#include <korvane3/shell/ApplicationUpdates.h>
#include <korvane3/catalog/refill/CatalogRefill.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/frame/OpenedDocument.h>
#include <korvane3/frame/ProgramStep.h>
#include <korvane3/shell/BundleUpdates.h>
#include <kit/KvEventHandler.h>
#include <kit/ProgramFolders.h>
#include <kit/files/FirstLines.h>
#include <kit/system/CatalogScripts.h>
#include <kit/system/UpdateFiles.h>
#include <kit/web/WebLinks.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/BegunJob.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/FolderOrigin.h>
#include <platform/desktop/Programs.h>
#include <widgetry/dialogs/MessageDialog.h>

using desktop::Program;
using desktop::Programs;
using juce::File;
using juce::String;

static constexpr const char* restart = "ReStart";

static bool startUpdatesManager (const char* order)
{
    const auto manager = Programs::file (Program::updates);
    return manager.existsAsFile() && Programs::start (manager, { order }, manager.getParentDirectory());
}

// One that is damaged ends before it counts as running. This program would end for it at each start.
static bool hasUpdatesManagerTakenOver()
{
    const auto manager = Programs::file (Program::updates);
    const auto end = Programs::begin (manager, { "INSTALL" }, manager.getParentDirectory());
    constexpr auto pause = std::chrono::milliseconds (20);

    for (int patience = 1000; patience > 0 && ! Programs::isRunning (Program::updates); --patience)
        if (end.wait_for (pause) == std::future_status::ready)
            return Programs::isRunning (Program::updates);

    return true;
}

static File keptDocuments()    { return desktop::Folders::settings().getChildFile ("OpenAfterUpdate.json"); }

static String markOfSettings()    { return desktop::folderOrigin::markOf (desktop::Folders::settings()); }

// One of them can ask for a render. So those that came with somebody else's settings aren't opened.
juce::StringArray ApplicationUpdates::takeKeptDocuments()
{
    if (! keptDocuments().exists())    // as at most starts, which needn't ask where it came from
        return {};

    const bool isOfEarlierVersion = desktop::folderOrigin::isOlderThanProgram (keptDocuments());
    juce::StringArray documents;

    if (const auto kept = juce::JSON::parse (keptDocuments()); kept.isArray())
        for (auto& document : *kept.getArray())
            documents.add (document);

    keptDocuments().deleteFile();

    if (const int mark = documents.indexOf (markOfSettings()); mark >= 0)
        documents.remove (mark);
    else if (! isOfEarlierVersion)
        documents.clear();

    return documents;
}

// After those of another start during the same update.
static void keep (const juce::StringArray& documents)
{
    auto all = ApplicationUpdates::takeKeptDocuments();

    for (auto& document : documents)    // the next start has another working folder
        all.addIfNotAlreadyThere (File::getCurrentWorkingDirectory().getChildFile (document).getFullPathName());

    if (all.isEmpty())
        return;

    all.add (markOfSettings());
    const auto text = juce::JSON::toString (all);
    desktop::UnfinishedFile::write (keptDocuments(), text.toRawUTF8(), text.getNumBytesAsUTF8());
}

bool ApplicationUpdates::InstallKorvaneUpdates (const juce::StringArray& documents)
{
    if (! Programs::isRunning (Program::rollBack))
        UpdateFiles::settleRollBack();

    if (! UpdateFiles::marker().existsAsFile())
        return false;

    if (Programs::isOnOtherScreen (Program::updates))    // where a message of it may wait for somebody
        return false;

    // An install asks about the backup, and nobody may sit here. The message that updates have come can still stand.
    if (const bool isInstalling = Programs::isRunning (Program::updates) && UpdateFiles::begunInstall().exists();
        ! isInstalling && (UpdateFiles::isMarkerForOthers() || std::ranges::any_of (documents, OpenedDocument::isToBeRendered)))
        return false;

    // A marker that can't be deleted would keep this program from ever starting again.
    const bool mayInstall = UpdateFiles::downloads().hasWriteAccess() && Programs::file (Program::updates).existsAsFile();

    if (mayInstall && hasUpdatesManagerTakenOver())
        return keep (documents), true;

    Utilities::showErrorMessageDialog (TzDialogNotification,
                                       mayInstall ? "The updates that wait can't be installed, as the updates manager doesn't start. It may "
                                                    "be damaged. To repair it, please install Korvane 3 again."
                                                  : "Don't have rights to install updates.");
    return false;
}

void ApplicationUpdates::restartIfWanted (const String& batchListName)
{
    const auto marker = UpdateFiles::marker();
    const auto orders = marker.loadFileAsString();

    if (! orders.contains (restart))
        return;

    try
    {
        const auto text = orders.replace (restart, {}) + "cmd=\"" + batchListName + "\"";
        desktop::replaceFile (marker, text.toStdString());
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (String::fromUTF8 (error.what()));
        return;    // the program would start itself again and again
    }

    Programs::start (Programs::file (Program::korvane), {});
}

//---- The catalog's record of the version follows the installation, through a new build, an update or a roll-back.

static void recordVersion()
{
    const auto version = desktop::Installation::version();

    for (auto& bundle : KorvaneUpdatesDB::GetItemDetailsFromDb())
        if (bundle.number == "2" && version.isNotEmpty() && bundle.version != version)
            KorvaneUpdatesDB::UpdateDB (bundle.number, version);
}

//---- Updates of product descriptions may bring a script that changes the catalog.

static const ProgramStep catalogScripts { ProgramStep::beforeWindow, []
{
    recordVersion();                           // which decides what volumes can be had
    checkAndUpdateIfProductNeedToRestore();    // the scripts count on them
    CatalogScripts::run ({ Utilities::getCatalogLocation().getChildFile ("catalog/UpdatesXML"),
                           File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile ("UpdatesXML") });
} };

//---- A roll-back that was killed couldn't say how it ended.

static const ProgramStep reportRollBack { ProgramStep::windowShown, []
{
    bool wasKilled = false;
    desktop::BegunJob::settle (UpdateFiles::begunRollBack, [&] (auto&) { return wasKilled = true; });

    if (! wasKilled)
        return;

    const auto message = "The rollback was interrupted. The installed version is Korvane " + desktop::Installation::version() + ".";
    juce::Logger::writeToLog (message);
    juce::MessageManager::callAsync ([message] { Utilities::showErrorMessageDialog (TzDialogNotification, message); });
} };

//---- An update or a roll-back can bring files by the names of the user's, also when the program ends, and nobody reads a message any more.

static const ProgramStep reportRenamed { ProgramStep::windowShown, []
{
    juce::StringArray renamed;
    desktop::BegunJob::settle (desktop::Installation::renamedFiles, [&] (auto& note) { renamed.addArray (note); return true; });

    if (renamed.isEmpty())
        return;

    constexpr int mostNamed = 5;
    const auto message = "Korvane 3 has brought files by the names of yours. Yours are kept in "
                       + desktop::Folders::installation().getFullPathName() + ", and are called now:\n\n" + firstLines (renamed, mostNamed);
    juce::Logger::writeToLog (message);
    juce::MessageManager::callAsync ([message] { Utilities::showErrorMessageDialog (TzDialogNotification, message); });
} };

//---- Looking for updates. Newer bundles come first; the updates manager looks only when there are none, or they can't be had.

struct UpdateCheck : juce::Timer
{
    UpdateCheck()    { startTimer (500); }

    void timerCallback() override
    {
        auto& state = KvStateManager::getInstance()->webUpdateState;
        const auto address = KvPathsManager::getInstance()->KorvaneUpdatesURL;

        if (address.isEmpty())    // the links may be on their way from a server
        {
            if (--ticksToWait == 0)
                stopTimer();
        }
        else if (! bundles)
        {
            bundles.emplace (address, state);
        }
        else if (state == 1)
        {
            stopTimer();

            if (! bundles->hasUpdates() && ! Programs::isRunning (Program::updates))
                startUpdatesManager ("CHECK");
        }
    }

    void stop()
    {
        stopTimer();

        if (bundles)
            bundles->stop();
    }

    std::optional<KvKorvaneWebUpdates> bundles;
    int ticksToWait = 60;
};

static std::unique_ptr<UpdateCheck> check;

static const ProgramStep begin { ProgramStep::windowShown, [] { check = std::make_unique<UpdateCheck>(); } };
static const ProgramStep stop  { ProgramStep::stopWork, [] { if (check != nullptr) check->stop(); } };

// Nothing is read from the installation after this. Updates that the user has asked for come at the next start, and offer him a backup.
static const ProgramStep end { ProgramStep::releaseItems, []
{
    if (const auto ended = std::move (check); ended != nullptr && ended->bundles && ! UpdateFiles::isProgramChosen())
        ended->bundles->UpdateDBVersionAndExchange();
} };

static const EventActions actions { { Event::checkForUpdates, [] { startUpdatesManager ("DOWNLOAD"); } } };
