/*
 * Builds the jobs that tell the install thread what to install, of which kind and into which
 * folder. PopulateCatalogManagerData makes the one for a volume's previews;
 * PopulateSourceCatalogData takes such jobs, looks up the discs with their sources, and makes one
 * or more jobs for each. How the folders are nested depends on the settings of the product line,
 * and for one disc also on the table foldersOfOthers.
 */
#include <korvane3/catalog/import/CatalogDocument.h>
#include <korvane3/catalog/install/InstallJobs.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/state/ProductLine.h>

using juce::File;
using juce::String;

// With installPath "/V", a library disc "LIB" and a part folder "P" this gives "/V/LIB/P", or
// "/V/LIB" if the line keeps its parts in one folder. Without a library the part's own disc takes
// the place of "LIB". A line with a partFolder function ignores installPath altogether.
static String folderForPreviews (const ProductDetail& part, const String& installPath, const ProductDetail* library)
{
    const auto& store = ProductLine::named (part.productName).store;
    const auto disc = installPath + "/" + (library != nullptr ? library->previewDiscId : part.previewDiscId);

    if (store.partFolder != nullptr)
        return store.partFolder (part.volumeName).getFullPathName();

    return store.partsInOneFolder ? disc : disc + "/" + part.previewInstallDir;
}

CatalogManagerData PopulateCatalogManagerData (const ProductDetail& detail, const String& installPath, const ProductDetail* library)
{
    CatalogManagerData job;
    auto& volume = job.productRecord;
    volume.productName = detail.productName;
    volume.productDisplayName = detail.displayName;
    volume.volumeName = detail.volumeName;
    volume.version = detail.version;
    volume.previewDiscId = detail.previewDiscId;
    volume.productGroupId = detail.groupId;
    volume.volumeNumber = detail.volumeNumber;
    volume.discNumber = detail.discNumber;
    volume.installationType = detail.installationType;
    volume.totalSourceSize = detail.totalSourceSize;
    volume.totalPreviewSize = ProductLine::named (detail.productName).install.sizeOfTracks ? detail.layeredPreviewsInstallSize
                                                                                           : detail.totalPreviewSize;
    volume.option = kPreviewsInstalled;
    job.jobKind = detail.isNewProduct ? kJobInstallWithCatalog : kJobInstall;
    job.installPath = installPath;
    job.downloadable = detail.isDownloadableProduct;
    job.packageFile = detail.discRootPath;

    // For a preview folder installPath becomes the folder of the part itself. For other types it
    // stays the folder above that of the disc, and AbortInstallation relies on this when it adds
    // the disc's ID to it.
    if (detail.installationType == kInstallPreviewFolder)
    {
        volume.catalogFolder = detail.previewInstallDir;
        job.installPath = folderForPreviews (detail, installPath, library);
    }
    else
    {
        volume.relativeFolder = detail.previewInstallDir;
    }

    // A library without a master disc matches neither branch, and then both library fields stay as
    // they were created.
    if (library != nullptr && library->hasMasterDisc)
    {
        volume.libraryVolumeName = library->volumeName;
        volume.libraryDiscId = detail.masterPreviewDiscId.isNotEmpty() ? detail.masterPreviewDiscId : library->previewDiscId;
    }
    else if (library == nullptr)
    {
        volume.libraryDiscId = detail.masterPreviewDiscId;    // alone, from the disc of its collection
    }

    return job;
}

// One disc of the animation line carries folders that belong to others.
static constexpr auto sharedDisc = "ABK_V02D01D_R1";
static constexpr std::pair<const char*, const char*> foldersOfOthers[]
{
    { "ABK_V02D07D_R1", "Source_Code" }, { "ABK_V02D11D_R1", "Whorlstreams" }
};

bool isOnSharedDiscToo (const String& discId, const String& folder)
{
    return std::any_of (std::begin (foldersOfOthers), std::end (foldersOfOthers),
                        [&] (auto& other) { return discId.equalsIgnoreCase (other.first) && folder.equalsIgnoreCase (other.second); });
}

String folderForSources (const String& volumeFolder, const String& discId, const String& folder)
{
    auto disc = discId;

    // Sources from the shared disc go where their own disc would put them: "Whorlstreams" ends
    // below "/Source/ABK_V02D11D_R1/". A folder that isn't in the table stays below the shared
    // disc's own ID.
    if (discId.equalsIgnoreCase (sharedDisc))
        for (const auto& [otherDisc, folderOfOther] : foldersOfOthers)
            if (folder.equalsIgnoreCase (folderOfOther))
                disc = otherDisc;

    return volumeFolder + "/Source/" + disc + "/" + folder;
}

std::vector<CatalogManagerData> PopulateSourceCatalogData (const std::vector<CatalogManagerData>& volumes, ProductTypes line)
{
    const bool hasManyDiscs = ProductLine::of (line).install.manyDiscs;
    std::vector<CatalogManagerData> jobs;
    bool hasSharedDisc = false;

    // Each job that comes in must have the folder of its installed volume in catalogFolder, as the
    // paths of the sources are built on it.
    for (const auto& volume : volumes)
        for (const auto& disc : KorvaneDB::GetSourceDiscInfoOnVolume (volume.productRecord.volumeName, volume.productRecord.version,
                                                                      volume.productRecord.installationType, line))
        {
            auto job = volume;
            job.completed = false;
            auto& record = job.productRecord;
            // Taken before add puts the source folder into the same field. Otherwise the second
            // path would be built on the first folder instead of the volume's.
            const auto installed = record.catalogFolder;
            record.previewDiscId = disc.discId;
            record.discNumber = disc.discNumber;
            record.installationType = kInstallSourceDisc;

            const auto add = [&] (const String& folder)
            {
                record.catalogFolder = folder;
                job.installPath = hasManyDiscs ? folderForSources (installed, disc.discId, folder) : installed + "/" + folder;

                // add changes the one job and stores a copy of it, so each entry keeps its own
                // folder. Jobs beyond the limit are left out.
                if (jobs.size() < CatalogLimits::parts)    // the user is asked for each disc
                    jobs.push_back (job);
            };

            // For lines without many discs the size that came with the volume stays.
            if (hasManyDiscs)
                record.totalSourceSize = disc.sourceSize;

            add (disc.parentId);

            // The exchange sets the flag at the first shared disc, so the folders of the others
            // are added once for the whole list, even if several volumes name that disc.
            if (disc.discId.equalsIgnoreCase (sharedDisc) && ! std::exchange (hasSharedDisc, true))
                for (const auto& [otherDisc, folder] : foldersOfOthers)
                    add (folder);
        }

    return jobs;
}
