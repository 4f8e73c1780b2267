#include <korvane3/catalog/manager/CatalogMaintenance.h>
#include <korvane3/data/KvDataModel.h>
#include <korvane3/data/KvStateManager.h>
#include <kit/dialogs/ChooseFile.h>
#include <kit/dialogs/KvCatalogProgressWindow.h>
#include <kit/dialogs/MessageDialog.h>
#include <kit/KvEventHandler.h>
#include <kit/ProgramFolders.h>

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
    const auto folder = Utilities::chooseFolder ("Choose the catalog location", File (Utilities::getDefaultKorvane3CatalogPath()));

    if (folder == File())
        return;

    const auto found = repairCatalog (folder);
    KvEventHandler::getInstance()->handleEvent (Event::reloadProductTree);

    if (found.empty())
        return tell ("Korvane did not find any items.");

    juce::StringArray lines;

    for (const auto& [product, volumes] : found)
        for (const auto& volume : volumes)
            lines.add (product + " - " + volume);

    TzDialog dialog (TzDialogNotification);
    dialog.body.setMessage ("These products are installed again:");
    dialog.body.addListViewPortComponent (lines);
    dialog.body.addButton ("OK", 0, juce::KeyPress (juce::KeyPress::returnKey), juce::KeyPress (juce::KeyPress::escapeKey));
    dialog.run (460, 260);
}

static const EventActions actions { { Event::restoreInstalledProducts, RestoreInstalledProducts } };
