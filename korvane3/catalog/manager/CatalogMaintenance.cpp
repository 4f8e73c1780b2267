#include <korvane3/catalog/manager/CatalogMaintenance.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/manager/RestoreProducts.h>
#include <korvane3/catalog/packages/PlugInManager.h>
#include <kit/KvEventHandler.h>
#include <kit/dialogs/KvCatalogProgressWindow.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

static void run (NewCatalogThread& thread, const String& message)
{
    KvCatalogProgressWindow window;
    window.setLeftMessage (message, 0);
    window.setThread (&thread);
    thread.setProgressBarHandler (&window);
    window.runThread();
}

static void tell (const char* message)    { Utilities::showErrorMessageDialog (TzDialogNotification, message); }

void moveInstalledCatalogs (const File& folder)
{
    if (! folder.isDirectory() || ! folder.hasWriteAccess())
        return tell ("There is no write permission to the selected path.");

    NewCatalogThread thread (NewCatalogThread::moveInstalled, folder);
    run (thread, "Moving installed previews...");

    switch (thread.getProcedureStatus())
    {
        case NewCatalogThread::nothingToMove:   return tell ("There is no product previews installed.");
        case NewCatalogThread::noSpace:         return tell ("There is not enough disk space.");
        case NewCatalogThread::failed:          return tell ("Moving install products previews has failed.");
        default:                                return;
    }
}

NewCatalogThread::RestoredProducts repairCatalog (const File& folder, const juce::StringArray& volumesToSkip)
{
    NewCatalogThread thread (NewCatalogThread::repair, folder);
    thread.SetListOfVolumesToSkip (volumesToSkip);
    run (thread, "Scanning " + folder.getFullPathName());
    return thread.GetRestoredProducts();
}

void RestoreInstalledProducts()
{
    RestoreProducts windows;

    if (! windows.ShowOptionWindow())
        return;

    auto found = repairCatalog (windows.GetSelectedCatalogPath(), windows.volumesToSkip);
    KvEventHandler::getInstance()->handleEvent (Event::restorePlugIns);

    for (const auto& plugIn : PlugInManager::GetRestoredPlugIns())
        found["Plug-Ins"].add (String (plugIn));

    if (found.empty())
        tell ("Korvane did not find any items.");
    else
        RestoreProducts::ShowRestoreLogWindow (found);

    refreshAfterCatalogChange();
}

static const EventActions actions { { Event::restoreInstalledProducts, RestoreInstalledProducts } };
