#include <korvane3/shell/ApplicationUpdates.h>
#include <korvane3/catalog/restore/ProductRestoreThread.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/frame/ProgramStep.h>
#include <kit/KvEventHandler.h>
#include <kit/ProgramFolders.h>
#include <kit/database/Databasefunc.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Programs.h>
#include <widgetry/dialogs/MessageDialog.h>

using desktop::Program;
using desktop::Programs;
using juce::File;
using juce::String;

static constexpr const char* restart = "ReStart";

static File getMarker()    { return File (Utilities::GetDownLoadsFolderPath()).getChildFile ("Install.ini"); }

static bool startUpdatesManager (const char* order)
{
    const auto manager = Programs::file (Program::updates);
    return manager.existsAsFile() && Programs::start (manager, { order }, manager.getParentDirectory());
}

bool ApplicationUpdates::InstallKorvaneUpdates()
{
    if (! getMarker().existsAsFile())
        return false;

    if (desktop::Folders::installation().hasWriteAccess() && startUpdatesManager ("INSTALL"))
        return true;

    Utilities::showErrorMessageDialog (TzDialogNotification, "Don't have rights to install updates.");
    return false;
}

void ApplicationUpdates::restartIfWanted (const String& batchListName)
{
    const auto marker = getMarker();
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
        juce::Logger::writeToLog (error.what());
        return;    // the program would start itself again and again
    }

    Programs::start (Programs::file (Program::korvane), {});
}

//---- Updates of product descriptions may bring a script that changes the catalog.

static void runCatalogScripts()
{
    for (const auto& catalog : { Utilities::getCatalogLocation().getChildFile ("catalog"), File (Utilities::getDefaultKorvane3CatalogPath()) })
        if (const auto script = catalog.getChildFile ("UpdatesXML/productCatalog.sql"); Databasefunc::Instance()->runScript (script))
            script.deleteFile();
}

static const ProgramStep catalogScripts { ProgramStep::beforeWindow, []
{
    checkAndUpdateIfProductNeedToRestore();    // the scripts count on the volumes
    runCatalogScripts();
} };

//---- Looking for updates. Those of items come first: while they are installed, the catalog changes.

struct UpdateCheck : juce::Timer
{
    UpdateCheck()    { startTimer (500); }

    void timerCallback() override
    {
        const auto itemUpdates = KvStateManager::getInstance()->webUpdateState.load();

        if (itemUpdates < 0)
            return;

        stopTimer();

        if (itemUpdates == 1 && ! Programs::isRunning (Program::updates))
            startUpdatesManager ("CHECK");
    }
};

static std::unique_ptr<UpdateCheck> check;

static const ProgramStep begin { ProgramStep::windowShown, [] { check = std::make_unique<UpdateCheck>(); } };
static const ProgramStep end   { ProgramStep::stopWork, [] { check.reset(); } };

static const EventActions actions { { Event::checkForUpdates, [] { startUpdatesManager ("DOWNLOAD"); } } };
