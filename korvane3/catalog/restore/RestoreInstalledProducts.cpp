/*
 * Lets the user pick a catalog folder, scans it under a progress window and shows what was found.
 * repairCatalog() runs the scan and can be called without the dialogs around it;
 * RestoreInstalledProducts() adds the plug-ins, reports the result and refreshes the program.
 */
#include <korvane3/catalog/restore/RestoreInstalledProducts.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/install/ProductDescription.h>
#include <korvane3/catalog/packages/PlugInManager.h>
#include <korvane3/catalog/restore/RestoreWindows.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <kit/KvEventHandler.h>
#include <kit/dialogs/CatalogProgressWindow.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

static void tell (const char* message)    { Utilities::showErrorMessageDialog (TzDialogNotification, message); }

NewCatalogThread::RestoredProducts repairCatalog (const File& folder, const juce::StringArray& volumesToSkip)
{
    NewCatalogThread thread (folder);
    thread.SetListOfVolumesToSkip (volumesToSkip);
    // The list must be set before runThread(), as the scan reads it. The window is declared after
    // the thread, so it is destroyed first, while the thread that it points to still exists.
    KvCatalogProgressWindow window;
    window.setLeftMessage ("Scanning " + folder.getFullPathName(), 0);
    window.setThread (&thread);
    thread.setProgressBarHandler (&window);
    window.runThread();

    if (const auto& fonts = thread.getFontsWithOtherLetters(); ! fonts.isEmpty())
        Utilities::showErrorMessageDialog (TzDialogNotification, "These fonts have other letters than those that you had. Texts that you "
                                                                 "have saved with them may look different:\n" + fonts.joinIntoString ("\n"));

    return thread.GetRestoredProducts();
}

// The volume of the item whose settings are open: the tree goes back to it when it is among those found.
static std::optional<MyProductData> findEditedVolume (const NewCatalogThread::RestoredProducts& found)
{
    const auto edited = getEditedVolume();

    // The comparison ignores case, and an empty name, with no volume being edited, matches
    // nothing.
    for (const auto& [product, volumes] : found)
        if (edited.isNotEmpty() && volumes.contains (edited, true))
            return MyProductsDB::getMyProduct (edited);

    return {};
}

void RestoreInstalledProducts()
{
    RestoreProducts windows;

    if (! windows.ShowOptionWindow())
        return;

    auto found = repairCatalog (windows.GetSelectedCatalogPath(), windows.volumesToSkip);
    // Has to come before GetRestoredPlugIns(), which is asked for the outcome.
    KvEventHandler::getInstance()->handleEvent (Event::restorePlugIns);

    // The entry comes into being with the first plug-in, so without any the map can stay empty for
    // the test below.
    for (const auto& plugIn : PlugInManager::GetRestoredPlugIns())
        found["Plug-Ins"].add (String (plugIn));

    if (found.empty())
        tell ("Korvane did not find any items.");
    else
        RestoreProducts::ShowRestoreLogWindow (found);

    if (const auto volume = findEditedVolume (found))
        RefreshKorvaneOnInstallation (CreateProductDetailData (volume->volumeName, volume->version));
    else
        refreshAfterCatalogChange();
}

static const EventActions actions { { Event::restoreInstalledProducts, RestoreInstalledProducts } };
