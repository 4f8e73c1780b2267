/*
 * Carries out what the user chose in the Catalog Manager window. The jobs are split in two: those
 * that aren't installs run together on one thread, and then each install asks for its disc by
 * itself. The refresh comes between the two, so the finished jobs show before the first disc is
 * asked for.
 */
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/install/InstallThread.h>
#include <korvane3/catalog/install/InstallRun.h>
#include <korvane3/catalog/manager/VolumePlacesTable.h>
#include <korvane3/data/queries/LibraryQueries.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/LineRoles.h>
#include <korvane3/frame/ItemsInView.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/KvEventHandler.h>
#include <kit/dialogs/CatalogProgressWindow.h>
#include <widgetry/dialogs/FakeWindow.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/dialogs/MessageDialog.h>

using Jobs = std::vector<CatalogManagerData>;

// Nothing: the user has cancelled.
static std::optional<Jobs> askWhatToChange()
{
    auto volumes = MyProductsDB::getMyProducts();
    std::erase_if (volumes, [] (auto& volume) { return volume.isDownloaded; });

    FakeWindow window ("Korvane 3 - Catalog Manager", true);
    const auto& list = window.setContentComponent (std::make_unique<KvCatalogViewComponent> (volumes));
    window.setBounds (Utilities::getXY (780, 450));
    const MenuBarLock lock;
    // The window owns the list, so the jobs are copied out before it goes. Any result but 1 counts
    // as cancelled.
    return window.runModalLoop() == 1 ? std::optional (list.getJobs()) : std::nullopt;
}

static juce::String nameDiscOf (const ProductDetail& volume)
{
    const auto number = NewKorvaneDB::GetSourceDiscNumOnDiscId (volume.previewDiscId);

    // Text that doesn't begin with a number gives 0, too, and then the disc is named after the
    // volume alone.
    if (number.getIntValue() == 0)
        return "Install Disc of " + volume.volumeName;

    const auto disc = volume.volumeName + " Disc " + number;
    // With volume "Fire 2" and number 3 this gives "Fire 2 Disc 3" if the display name is "fire",
    // but "Smoke : Fire 2 Disc 3" if it is "Smoke".
    return disc.containsIgnoreCase (volume.displayName) ? disc : volume.displayName + " : " + disc;
}

// From their discs, one after the other, with the questions that belong to each.
static void install (const Jobs& jobs)
{
    for (const auto& job : jobs)
    {
        auto detail = CreateProductDetailData (job.productRecord.volumeName, job.productRecord.version);

        // Without its disc a volume is passed over, and the next one still gets its turn.
        if (! askForDisc (detail, "Please Insert " + nameDiscOf (detail)))
            continue;

        detail.inCatalog = false;    // he has just said that he wants it again

        if (job.installPath.isNotEmpty())    // otherwise the wizard asks
            KvUserPreferences::getInstance()->general().installPath = job.installPath;

        InstallProduct (detail, kPreviewsInstalled, true);
    }
}

static void change (Jobs& jobs)
{
    if (jobs.empty())
        return;

    CatalogThread::Jobs queue;

    // The queue points into jobs, which must not grow or be reordered until the thread is done.
    for (auto& job : jobs)
        queue.push_back (&job);

    CatalogThread thread;
    KvCatalogProgressWindow window;
    window.setNumberOfProgressBars (2);
    window.setThread (&thread);
    thread.setProgressBarHandler (&window);
    thread.populateDataList (queue);
    window.runThread();
    noteCompletedJobs (jobs);

    if (thread.getNotice().isNotEmpty())
        Utilities::showErrorMessageDialog (TzDialogNotification, thread.getNotice());
}

static void manageCatalog()
{
    pauseActivePlayer();
    auto jobs = askWhatToChange();

    if (! jobs || jobs->empty())
        return;

    const auto isInstall = [] (const CatalogManagerData& job) { return job.jobKind == kJobInstall; };
    // Installs go to the end, and both parts keep their order: install A, other B, install C,
    // other D become B, D, A, C, with the iterator at A. They are copied before the erasure makes
    // it invalid.
    const auto installs = std::stable_partition (jobs->begin(), jobs->end(), std::not_fn (isInstall));
    const Jobs toInstall (installs, jobs->end());
    jobs->erase (installs, jobs->end());
    change (*jobs);

    if (! jobs->empty())
    {
        // The volume being edited is shown if it is among these jobs, whatever the case of its
        // name, else that of the first job.
        const auto edited = std::find_if (jobs->begin(), jobs->end(), [name = getEditedVolume()] (auto& job)
        {
            return job.productRecord.volumeName.equalsIgnoreCase (name);
        });
        const auto& shown = (edited != jobs->end() ? *edited : jobs->front()).productRecord;
        RefreshKorvaneOnInstallation (CreateProductDetailData (shown.volumeName, shown.version));
    }

    install (toInstall);    // each shows itself in the tree, unless the user cancels
    KorvaneDB::SetVolumeInstallationState (ProductNames::getProductNameOnProductType (LineRoles::soundEffects));
}

static const EventActions actions
{
    { Event::installProducts,          manageCatalog },
    { Event::installProductsAndSounds, manageCatalog }
};
