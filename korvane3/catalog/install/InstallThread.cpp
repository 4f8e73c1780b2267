/*
 * Works through install, copy, move and removal jobs in order, with one mutex shared by the runs
 * of all objects. populateDataList() comes first; run() then hands jobs to InstalledFolder or
 * VolumeInstall by their kind and writes the outcome into the job itself. The place in the list
 * outlives a run: after a failure the next run() repeats the same job, unless skipToNext() has
 * moved on in between.
 */
#include <korvane3/catalog/install/InstallThread.h>
#include <korvane3/catalog/manager/VolumeFolderMove.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/state/KvDataModel.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/FoldersFromElsewhere.h>

static std::timed_mutex atWork;

// Doesn't wait: the caller must ask owns_lock() of what it gets, and release it on the same
// thread, as a standard mutex demands.
std::unique_lock<std::timed_mutex> CatalogThread::holdUp()    { return std::unique_lock (atWork, std::try_to_lock); }

CatalogThread::CatalogThread() : KvThread (" ")
{
    options.previewsType = KvDataModel::getInstance()->GetPreviewsTypeToInstall();
    options.keepsPartialInstall = [this] { return paused || aborted; };
}

void CatalogThread::populateDataList (const Jobs& newJobs, double installedBefore)
{
    jobs = newJobs;
    // Before the sizes are taken, since the report and `current` count by place in the list that
    // is left: of { null, A, B }, A becomes job 0.
    std::erase_if (jobs, [] (auto* job) { return job == nullptr || job->jobKind == InstallJobKind(); });
    std::vector<double> sizes;

    for (auto* job : jobs)
        sizes.push_back (job->productRecord.installationType == kInstallSourceDisc ? job->productRecord.totalSourceSize
                                                                                   : job->productRecord.totalPreviewSize);

    report.setSizes (std::move (sizes), installedBefore);
}

void CatalogThread::run()
{
    std::unique_lock hold (atWork, std::defer_lock);
    constexpr int longestSeconds = 60;

    // Steps of a second let a stop be noticed soon. After 60 vain tries the run goes on without
    // the lock, so that one that hangs can't block it for good.
    for (int i = 0; i < longestSeconds && ! threadShouldExit() && ! hold.try_lock_for (std::chrono::seconds (1)); ++i) {}

    report.begin();
    BegunInstall::settle();    // one that was interrupted may have lain on a drive that was away since: here this one can go
    const desktop::StrangersFiles brought;

    // exchange() gives the old value: false in the first run, true in later ones. Only a run
    // started again after a pause goes on by itself with what was copied.
    if (std::exchange (hasBegun, true) && paused)
        goOn();

    for (; current < jobs.size() && ! threadShouldExit(); ++current)
    {
        auto& job = *jobs[current];
        const auto& volume = job.productRecord.volumeName;

        if (refused.contains (volume))    // a part of it would come among the files of the other one
            continue;

        const bool isRemoval = job.jobKind == kJobRemove;
        report.beginJob (current, ! isRemoval);

        if (! isRemoval)
            report.say ("Installing product - All items", "Current item");

        const auto isOfSameLine = [&] (auto* before)
        {
            return before->completed && before->productRecord.productName == job.productRecord.productName;
        };
        // Failed jobs don't count: if the first volume of a line was skipped, the second is still
        // the first of its line.
        options.isFirstOfLine = std::none_of (jobs.begin(), jobs.begin() + (std::ptrdiff_t) current, isOfSameLine);
        job.completed = runJob (job);

        if (job.completed && onCompleted != nullptr)
            onCompleted();

        // Volumes that stay where they are, or whose names another one has, don't keep others from being moved or installed.
        const bool othersCanGoOn = job.jobKind == kJobCopy || job.jobKind == kJobMove || job.jobKind == kJobAssignFolder
                                || refused.contains (volume);

        // Returns before ++current, so `current` still points to the failed job for a repeat or
        // for skipToNext().
        if (! job.completed && ! othersCanGoOn)
            return report.fail();
    }
}

bool CatalogThread::runJob (CatalogManagerData& job)
{
    auto& volume = job.productRecord;
    InstalledFolder folder (job, report, *this);

    // The record is stored only if the work on the files succeeded, and the copy is left to the
    // user only once the record is stored. Either failure gives the message and false.
    const auto isStored = [&] (bool isDone, const char* failure)
    {
        if (isDone && MyProductsDB::updateMyProduct (volume))
        {
            MyProductsDB::noteDriveOf (volume, desktop::Drive::chosenAlone);

            if (job.jobKind == kJobCopy || job.jobKind == kJobMove)
                folder.leaveCopyToUser();

            return true;
        }

        const auto told = juce::String (failure) + volume.volumeName + ".";
        const bool isNewPlace = job.jobKind == kJobCopy || job.jobKind == kJobMove;
        report.tellAfterwards (isNewPlace ? desktop::foldersFromElsewhere::withReason (told, juce::File (job.installPath)) : told);
        return false;
    };

    switch (job.jobKind)
    {
        case kJobCopy:            return isStored (folder.copyFiles() == ProcedureStatus::Success, "The previews could not be copied for ");
        case kJobMove:            return isStored (folder.moveFiles() == ProcedureStatus::Success, "The previews could not be moved for ");
        case kJobAssignFolder:    return isStored (folder.assignFolder(), "The chosen folder does not hold the previews of ");
        case kJobRemove:          return folder.RemoveCatalogFolder() == ProcedureStatus::Success;
        default:                  break;
    }

    const bool importsCatalog = job.jobKind == kJobImportCatalog || job.jobKind == kJobCatalogOnly;

    // Here only the record changes. Jobs that import a catalog pass on to VolumeInstall whatever
    // the volume's option is, unless the kind is kJobNothing.
    if (job.jobKind == kJobNothing || (volume.option != kPreviewsInstalled && ! importsCatalog))
    {
        if (volume.option != kPreviewsInstalled && juce::File::isAbsolutePath (volume.catalogFolder))    // he may change his mind
        {
            MadeForVolume::noteHidden (volume.previewDiscId, juce::File (volume.catalogFolder));
            volume.catalogFolder.clear();
        }

        return isStored (true, "The catalog could not be changed for ");
    }

    VolumeInstall install (job, report, options);
    const bool isInstalled = install.run() == ProcedureStatus::Success;
    // A lost location is remembered over all jobs, whereas the doubted disc is that of the latest
    // install.
    locationLost = locationLost || install.isLocationLost();
    doubtedDisc = install.getDoubtedDisc();

    if (install.isRefused())
        refused.add (volume.volumeName);

    return isInstalled;
}

// What belongs to the failed job is skipped with it: the other folders of the same disc, or the other volumes on a numbered disc of the
// same library.
void CatalogThread::skipToNext()
{
    if (current >= jobs.size())
        return;

    const auto& failed = jobs[current]->productRecord;
    const bool isPart = failed.installationType == kInstallSourceDisc || failed.installationType == kInstallPreviewFolder;

    const bool isNumbered = failed.libraryDiscId.isNotEmpty() && failed.discNumber > 0;

    const auto belongs = [&] (const MyProductData& next)
    {
        return ! isPart && isNumbered ? next.libraryDiscId.equalsIgnoreCase (failed.libraryDiscId)
                                      : next.previewDiscId.equalsIgnoreCase (failed.previewDiscId);
    };

    // The failed job itself is always passed, then its neighbours up to the first that doesn't
    // belong. With jobs of libraries L, L, M and a numbered failure at 0, `current` becomes 2.
    do
        ++current;
    while (current < jobs.size() && belongs (jobs[current]->productRecord));
}
