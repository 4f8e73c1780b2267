/*
 * Restores volumes and plug-ins found in a folder, and lists them for the user. The options window
 * supplies the folder and the volumes to skip, repairCatalog scans under a progress window, and
 * the plug-ins join its result before it is shown.
 */
#include <korvane3/catalog/manager/CatalogMaintenance.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/manager/RestoreProducts.h>
#include <korvane3/catalog/packages/PlugInManager.h>
#include <kit/KvEventHandler.h>
#include <kit/dialogs/KvCatalogProgressWindow.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

static void tell (const char* message)    { Utilities::showErrorMessageDialog (TzDialogNotification, message); }

NewCatalogThread::RestoredProducts repairCatalog (const File& folder, const juce::StringArray& volumesToSkip)
{
    // The window gets a pointer to it, so it is made first and destroyed last.
    NewCatalogThread thread (folder);
    thread.SetListOfVolumesToSkip (volumesToSkip);
    KvCatalogProgressWindow window;
    window.setLeftMessage ("Scanning " + folder.getFullPathName(), 0);
    window.setThread (&thread);
    thread.setProgressBarHandler (&window);
    window.runThread();
    return thread.GetRestoredProducts();
}

void RestoreInstalledProducts()
{
    RestoreProducts windows;

    if (! windows.ShowOptionWindow())
        return;

    auto found = repairCatalog (windows.GetSelectedCatalogPath(), windows.volumesToSkip);
    KvEventHandler::getInstance()->handleEvent (Event::restorePlugIns);

    // The entry is made only inside the loop, so without any plug-in the map stays as the scan
    // left it, and can still be empty below.
    for (const auto& plugIn : PlugInManager::GetRestoredPlugIns())
        found["Plug-Ins"].add (String (plugIn));

    if (found.empty())
        tell ("Korvane did not find any items.");
    else
        RestoreProducts::ShowRestoreLogWindow (found);

    // Also after an empty result; only cancelling skips it.
    refreshAfterCatalogChange();
}

static const EventActions actions { { Event::restoreInstalledProducts, RestoreInstalledProducts } };
