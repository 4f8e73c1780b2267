/*
 * Handles the event that migrates an older catalog: the wizard names the place, survey() finds the
 * volumes there that aren't installed here, and migrate() takes over those that the user ticks and
 * reports the outcome. Giving up at one step skips the later ones. The threads leave their results
 * in their own members, which are read here once runThread() has returned.
 */
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/migrate/ChooseMigratedVolumes.h>
#include <korvane3/catalog/migrate/FindOldCatalogDialog.h>
#include <korvane3/catalog/refill/SavedVolumes.h>
#include <korvane3/frame/ItemsInView.h>
#include <kit/KvEventHandler.h>
#include <kit/dialogs/CatalogProgressWindow.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/dialogs/MessageDialog.h>

using Volumes = std::vector<OldKorvaneProductData>;

// Nothing: the user has stopped it.
static std::optional<Volumes> survey (const MigrateCatalogInfo& info)
{
    KvCatalogProgressWindow window;
    MigrateInfoThread thread (info, window);
    window.setThread (&thread);
    // A scan that was stopped halfway gives nothing, while a finished one that found no volume
    // gives an empty list. The caller tells the two apart.
    return window.runThread() && thread.getInfoStatus() ? std::optional (thread.found) : std::nullopt;
}

static void migrate (const Volumes& found)
{
    FakeWindow dialog (KvMigrateCatalogWizard::title, true);
    const auto& choice = dialog.setContentComponent (std::make_unique<KvInstallCatalogDialog> (found));
    dialog.setBounds (Utilities::getXY (700, 450));
    const MenuBarLock lock;

    if (dialog.runModalLoop() != 1)
        return;

    // The dialog is only hidden, as it owns the content that choice refers to and that is read
    // below.
    dialog.setVisible (false);
    KvCatalogProgressWindow window;
    // An empty File stands for sharing: the volumes are then used where they lie.
    MigrateThread thread (choice.getProductArray(), choice.getCopyButtonStatus() ? choice.getSelectedPath() : juce::File(), window);
    window.setNumberOfProgressBars (2);
    window.setThread (&thread);
    // The result isn't asked, since volumes taken over before a stop or an error still have to be
    // saved, shown and counted.
    window.runThread();
    SavedOwnership::save();
    refreshAfterCatalogChange();

    const int count = thread.migrated;
    juce::StringArray told ((count == 0 ? "No volume has" : count == 1 ? "One volume has" : juce::String (count) + " volumes have")
                            + " been added to your catalog.");
    told.addArray (thread.refused);
    told.addArray (thread.lacking);
    told.add (thread.leftBehind);
    told.removeEmptyStrings();

    // One volume added and two refused still counts as success, with both reasons in the text.
    if (const auto text = told.joinIntoString ("\n\n"); count > 0)
        Utilities::tellSuccess (text);
    else
        Utilities::showErrorMessageDialog (TzDialogNotification, text);
}

static void migrateCatalogClicked()
{
    juce::Logger::writeToLog ("Migrate Catalog Clicked");
    pauseActivePlayer();
    const auto info = KvMigrateCatalogWizard::showWizard();

    if (! info)
        return juce::Logger::writeToLog ("Cancel or close button is pressed in Migrate Wizard");

    if (const auto found = survey (*info); found && found->empty())
        Utilities::showErrorMessageDialog (TzDialogNotification, "Migration failed as Catalog is empty.\n\nNo volume that you lack was found "
                                                                 "there, and nothing was copied.");
    else if (found)
        migrate (*found);
}

static const EventActions actions { { Event::migrateCatalog, migrateCatalogClicked } };
