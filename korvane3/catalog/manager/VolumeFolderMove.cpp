#include <korvane3/catalog/manager/VolumeFolderMove.h>
#include <korvane3/catalog/manager/FolderMove.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <kit/ProgramFolders.h>
#include <kit/files/FileJobs.h>
#include <kit/files/RealFolders.h>
#include <platform/desktop/Documents.h>

using juce::File;
using juce::String;

static String previewDiscOf (const MyProductData& volume)
{
    return KorvaneDB::getProdDetailOnVolume (volume.volumeName, volume.version).previewDiscId;
}

// Volumes of sound effects share one folder.
bool InstalledFolder::isVolumeFolder (const File& folder) const
{
    return folder.getFileName() == previewDiscOf (job.productRecord) || folder.getFileName().equalsIgnoreCase ("Noisewell");
}

ProcedureStatus InstalledFolder::relocate (bool removeSource)
{
    auto& volume = job.productRecord;
    const File current (volume.catalogFolder), newParent (job.installPath);

    if (volume.catalogFolder.isEmpty() || Utilities::isSameFolder (current, newParent))
        return ProcedureStatus::Failed;

    if (Utilities::isSameFolder (current.getParentDirectory(), newParent))
        return ProcedureStatus::Success;

    const auto discId = previewDiscOf (volume);
    const auto source = isVolumeFolder (current) ? current : current.getChildFile (discId), destination = newParent.getChildFile (discId);

    // Volumes of one disc lie in one folder, which has moved with the first of them.
    if (removeSource && discId.isNotEmpty() && ! source.exists() && destination.isDirectory())
    {
        volume.catalogFolder = destination.getFullPathName();
        return ProcedureStatus::Success;
    }

    if (discId.isEmpty() || ! source.isDirectory() || Utilities::overlap (source, destination))
        return ProcedureStatus::Failed;

    report.say ("Installing previews for " + volume.volumeName + "...", "Current item");

    auto status = ProcedureStatus::Success;

    newParent.createDirectory();

    const auto copyTo = [&] (const File& place)
    {
        status = (ProcedureStatus) Utilities::copyDirectories (source, place, thread, true);
        return status == ProcedureStatus::Success;
    };

    const bool isThere = removeSource ? FolderMove::move (source, destination, copyTo)
                                      : FolderMove::isFree (destination) && copyTo (destination);

    if (! isThere && status == ProcedureStatus::Success)
        status = ProcedureStatus::Failed;

    if (status == ProcedureStatus::LowDiskSpace)
        report.tellAfterwards ("The destination drive does not have enough disk space.");

    if (status == ProcedureStatus::Success)
        volume.catalogFolder = destination.getFullPathName();

    return status;
}

bool InstalledFolder::assignFolder()
{
    const File chosen (job.installPath), below (chosen.getChildFile (previewDiscOf (job.productRecord)));

    if (! isVolumeFolder (chosen) && (below == chosen || ! below.isDirectory()))
        return false;

    job.productRecord.catalogFolder = (isVolumeFolder (chosen) ? chosen : below).getFullPathName();
    return true;
}

ProcedureStatus InstalledFolder::RemoveCatalogFolder()
{
    const File folder (job.installPath);
    const bool holdsAllVolumes = folder.getFileName().equalsIgnoreCase ("catalog")
                              || folder == File (Utilities::getDefaultKorvane3CatalogPath());

    if (job.installPath.isEmpty() || ! folder.isDirectory() || holdsAllVolumes)
        return ProcedureStatus::Failed;

    report.say ("Aborting Installation...", {});
    desktop::makeWritable (folder, true);
    const auto files = folder.findChildFiles (File::findFiles, true, "*", File::FollowSymlinks::no);

    for (int i = 0; i < files.size(); ++i)
    {
        if (thread.threadShouldExit())
            return ProcedureStatus::UserCanceld;

        files[i].deleteFile();
        report.setProgress (double (i + 1) / files.size());
    }

    if (! folder.deleteRecursively())
        return ProcedureStatus::Failed;

    auto& volume = job.productRecord;

    if (folder.getFileName().equalsIgnoreCase (previewDiscOf (volume)))
    {
        volume.catalogFolder.clear();
        MyProductsDB::removeMyProduct (volume);
    }

    return ProcedureStatus::Success;
}
