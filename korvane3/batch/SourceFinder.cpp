#include <korvane3/batch/SourceFinder.h>
#include <korvane3/batch/CopyFileInfo.h>
#include <korvane3/batch/KvItemRenderer.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/data/DownloadQueries.h>
#include <korvane3/data/KvFacadeFactory.h>
#include <korvane3/data/VolumeQueries.h>
#include <platform/Documents.h>

using juce::File;
using juce::String;

String SourceFinder::find (KvBatchItemDS& item)
{
    letGo();

    if (item.itemSettings != nullptr)
        if (const auto request = copySources (*item.itemSettings); request.isNotEmpty())
            return request;

    const auto reason = findRoot (item);
    lastDisc = item.productData->discId;
    return reason;
}

//---- Root folder

static String askForDisc (const KvProductData& data)
{
    const auto request = "Please Insert " + data.productName + " : ";

    if (const auto alsoIn = KorvaneDB::GetMultiProductLineVolume (data.previewDiscId))
        return request + data.volumeName + " or Moodbench " + alsoIn->volumeDisplayName + " " + data.getDiscIDInDisplayFormat();

    return request + data.getDiscIDWithProductName();
}

String SourceFinder::findRoot (KvBatchItemDS& item)
{
    const auto& data = *item.productData;
    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (data.productType);

    if (auto ownRule = facade->sourceRoot (item, lastDisc))
    {
        root = *ownRule;
    }
    else if (data.isFromContainer() || KorvaneDB::IsTzDVolume (data.volumeName, data.volumeVersion))
    {
        root = File (KorvaneDB::GetWatchFolderPathOnQFF (data.qffFileName)).getChildFile (data.qffFileName).withFileExtension ({}).getFullPathName();

        if (data.isFromContainer())
            return File (root + ".tzd").existsAsFile() ? String()
                       : "Rendering failed. One of files required for rendering " + data.volumeDisplayName + " is missing. Re-install this volume and try again.";
    }
    else
    {
        root = Utilities::getRootDriveForDisc (data.discId);
    }

    return root.isNotEmpty() && data.isValidPath (root) ? String() : askForDisc (data);
}

//---- Copies

static File getDestination (const CopyFileInfo& info, const File& source)
{
    if (! info.destinationFolder.isDirectory())
        return File::createTempFile (source.getFileExtension());

    const auto below = info.pathOnDisc.replaceCharacter ('\\', '/').fromFirstOccurrenceOf ("/", false, false);
    const auto path = info.destinationFolder.getChildFile (below).withFileExtension ({}).getFullPathName();
    return File (KvItemRenderer::getUniqueOutputFilename (path, source.getFileExtension()));
}

String SourceFinder::copySources (KvItemSettings& settings)
{
    const auto files = settings.GetCopyInfo();

    if (files.empty())
        return {};

    withCopies = &settings;

    for (auto* info : files)
    {
        if (info->discId.isEmpty() || info->localFile.existsAsFile())
            continue;

        const auto disc = Utilities::findDvdRoot (info->discId);
        const auto source = disc != File() ? findBelow (disc, info->pathOnDisc) : File();

        if (! source.existsAsFile())
            return info->insertMessage;

        try
        {
            const auto destination = getDestination (*info, source);
            destination.getParentDirectory().createDirectory();
            desktop::copy (source, destination);
            info->localFile = destination;
        }
        catch (const std::exception& error)
        {
            juce::Logger::writeToLog ("A source can't be copied from its disc: " + String (error.what()));
            return info->insertMessage;
        }
    }

    settings.CopyInfoUpdated (files);
    return {};
}

void SourceFinder::letGo()
{
    if (auto* settings = std::exchange (withCopies, nullptr))
        settings->ClearCopiedFile();
}
