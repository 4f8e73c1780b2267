/*
 * Makes small JPEG previews of the pictures that a volume's install has brought.
 * makeTexturePreviews gets the list of pictures and their size from the database, picks the
 * completed jobs that installed the folder in question, and has makePreviews scale the pictures
 * one by one under a progress window that can be cancelled.
 */
#include <korvane3/catalog/ImageScaling.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/install/SmallJob.h>
#include <korvane3/catalog/install/TexturePreviews.h>
#include <korvane3/data/queries/LibraryQueries.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <platform/NotedWrites.h>

using juce::File;
using juce::String;

static void makePreviews (const StaticTextPrevDtls& previews, const String& disc, const File& from, const File& to)
{
    KvComnEventsThread::runModally ("Copying textures", [&] (KvComnEventsThread& thread)
    {
        // Declared before `noted`, which is built on it, and so destroyed after it.
        MadeForVolume made (disc);
        const MadeForAllVolumes madeForAll;
        desktop::NotedWrites noted (made);
        noted.makeWay = MadeForVolume::makeWay;

        // Asked before each picture, so a cancel leaves the previews made until then.
        for (int i = 0; i < previews.itemIds.size() && ! thread.threadShouldExit(); ++i)
        {
            const auto picture = from.getChildFile (previews.itemIds[i]),
                preview = to.getChildFile (previews.itemIds[i]).withFileExtension ("jpg");

            // The name comes from a disc, and must not lead elsewhere, nor to a picture of the user's, which would count as the volume's.
            if ((made.contains (picture) || madeForAll.contains (picture)) && preview.isAChildOf (to))
                Utilities::ImageScale (picture, previews.resX, previews.resY, preview, { .type = JPEGSequence });

            // Pictures that were skipped count too, so the last one always brings it to 1.0.
            thread.setProgress ((i + 1.0) / previews.itemIds.size());
        }

        return String();
    }, true);
}

void makeTexturePreviews (const ProductDetail& volume, const std::vector<CatalogManagerData>& jobs)
{
    const auto previews = NewKorvaneDB::GetVolTextMapToCreatePrev (volume.volumeName, volume.version);

    if (! previews)
        return;

    String location;
    PlayOption option;
    MyProductsDB::getPreviewLocation (volume.volumeName, volume.version, location, option);
    // Without an absolute location this stays empty, isDirectory fails for each job, and no
    // previews are made.
    const auto target = File::isAbsolutePath (location) ? File (location).getChildFile ("24bit_Preview") : File();

    for (const auto& job : jobs)
        if (job.completed && job.productRecord.catalogFolder.equalsIgnoreCase (previews->previewFolderId) && target.isDirectory()
             && File (job.installPath).isDirectory())
            makePreviews (*previews, volume.previewDiscId, job.installPath, target);
}
