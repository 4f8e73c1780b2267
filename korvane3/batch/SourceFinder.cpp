/*
 * Decides whether an item can be rendered, with a text for the user as the answer and an empty one
 * for success. find() drops the copies of the item before, copies the files that the settings
 * list, looks for doubts about the item's own disc, and sets `root` last; the first text that
 * isn't empty ends it. `withCopies` points to the settings that have copies until letGo(), which
 * the next find() and the destructor call as well, so those settings must live until then.
 */
#include <korvane3/batch/SourceFinder.h>
#include <korvane3/batch/DiscCell.h>
#include <korvane3/catalog/DrivesAsDiscs.h>
#include <korvane3/catalog/LibraryFile.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/packages/BroughtFiles.h>
#include <korvane3/catalog/packages/InstalledPackage.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <platform/desktop/Documents.h>

using juce::File;
using juce::String;

// One has come since the render was begun, or nobody could be asked.
static String findDoubtOfDisc (const String& disc)
{
    // Nothing is asked here: the text sends the user to render again, where the question can be
    // put. The edition is looked at only when the disc itself is no longer in doubt.
    if (! isKnownToStandForDisc (disc))
        return isDriveOfUsers (Utilities::findDvdRoot (disc))
                 ? "You have a drive called " + disc.quoted() + ". Please render this again, and say whether it is a copy of that disc."
                 : "The disc " + disc.quoted() + " that is inserted may be another one than yours. Please insert yours, or render this "
                   "again, and say whether it is a copy.";

    return isEditionAccepted (disc) ? String()
                                    : "Please Insert the disc " + disc.quoted() + " from which you installed. The one that is inserted has "
                                      "another edition.";
}

String SourceFinder::find (KvBatchItemDS& item)
{
    // Comes first, since copySources() overwrites `withCopies`, and the former settings would then
    // not be told to clear their copies.
    letGo();

    if (item.itemSettings != nullptr)
        if (const auto request = copySources (*item.itemSettings, *item.productData); request.isNotEmpty())
            return request;

    const auto doubt = findDoubtOfDisc (KvDiscItemCell::getDiscOf (item));
    return doubt.isNotEmpty() ? doubt : findRoot (item);
}

//---- Root folder

String askToInstallAgain (const KvProductData& data)
{
    const auto replaced = data.qffFileName.isNotEmpty() ? InstalledPackage (data.qffFileName).tellReplaced() : String();

    if (replaced.isNotEmpty())
        return "Rendering failed. " + replaced;

    const auto name = data.isFromContainer() && data.qffFileName.isNotEmpty() ? data.qffFileName : data.volumeDisplayName;
    return "Rendering failed. One of files required for rendering " + name
         + " is missing. Re-install this volume and try again.";
}

static String nameDiscOf (const KvProductData& data)    { return data.productName + " : " + data.getDiscIDWithProductName(); }

static String askForDisc (const KvProductData& data)
{
    const auto volume = KorvaneDB::getProdDetailOnVolume (data.volumeName, data.volumeVersion);

    // If the preview disc leads to a volume of another product line as well, the text offers both.
    if (const auto alsoIn = KorvaneDB::GetMultiProductLineVolume (volume.previewDiscId))
        return "Please Insert " + data.productName + " : " + data.volumeName + " or Moodbench " + alsoIn->volumeDisplayName + " "
             + data.getDiscIDInDisplayFormat();

    return "Please Insert " + nameDiscOf (data);
}

static String reportLackOf (const KvProductData& data)
{
    return "Rendering failed. " + nameDiscOf (data) + " doesn't have the source of " + data.getItemID() + ".";
}

// In a watch folder of the user's may lie a folder of his that is called like a download. Templates are never installed into one.
static bool isOfPackage (const String& folder, const String& package)
{
    // The path is tested first because juce::File expects an absolute one, and the root can be
    // empty.
    return File::isAbsolutePath (folder)
        && (package.endsWithIgnoreCase (".tzproject") || BroughtFiles (File (folder).getSiblingFile (package)).contains (File (folder)));
}

// In the folder of a volume or package a list can name any file of the user's as an item.
static bool mayBeOfUser (const KvProductData& item, const String& root)
{
    // True for an item that lies among installed files without being an installed item itself.
    // findRoot() then makes a request, though the path is valid.
    return File::isAbsolutePath (root) && isInstalled (File (root).getChildFile (item.getItemID())) && ! isInstalledItem (item);
}

String SourceFinder::findRoot (KvBatchItemDS& item)
{
    const auto& data = *item.productData;
    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (data.productType);

    // A rule of the facade goes before volume and disc. It can also give an empty root, which
    // leads to the request at the end.
    if (auto ownRule = facade->sourceRoot (item))
    {
        root = *ownRule;
    }
    else if (data.isFromContainer() || KorvaneDB::IsTzDVolume (data.volumeName, data.volumeVersion))
    {
        // The folder is called like the package without its extension: "Foo.tzd" gives "Foo"
        // beside it.
        root = KorvaneDB::findPackage (data.qffFileName).withFileExtension ({}).getFullPathName();

        // For these the package file itself must be there and in place. Both answers end here, so
        // neither the path check nor the request for a disc below applies to them.
        if (data.isFromContainer())
            return File (root + ".tzd").existsAsFile() && InstalledPackage (data.qffFileName).isInPlace() ? String()
                                                                                                          : askToInstallAgain (data);

        // An empty root fails the check below, so the folder isn't used and the user gets a
        // request.
        if (! isOfPackage (root, data.qffFileName))
            root.clear();
    }
    else
    {
        root = Utilities::getRootDriveForDisc (data.discId);

        // A drive is there, but it isn't accepted for this item. Asking for the disc would not
        // help, so the lack is reported.
        if (root.isNotEmpty() && findDiscFor (data, data.discId) == File())
            return reportLackOf (data);
    }

    if (root.isNotEmpty() && data.isValidPath (root) && ! mayBeOfUser (data, root))
        return {};

    const auto ownRequest = facade->askForSources (item);
    const auto request = ownRequest.isNotEmpty() ? ownRequest : askForDisc (data);
    const bool isDiscIn = root.isNotEmpty() && Utilities::findDvdRoot (data.discId) != File();

    // A request to insert a disc that is already in would lead the user in a circle, and becomes a
    // report. Other requests of the facade are passed on as they are.
    return isDiscIn && request.startsWith ("Please Insert") ? reportLackOf (data) : request;
}

//---- Copies

static String reportMissing (const CopyFileInfo& file)
{
    // The disc's name is what follows in the request: "Please Insert Foo : Bar 3" gives "Foo : Bar
    // 3".
    const auto disc = file.insertMessage.fromFirstOccurrenceOf ("Please Insert ", false, false);
    return "Rendering failed. " + disc + " doesn't have " + file.pathOnDisc.fromLastOccurrenceOf ("/", false, false) + ".";
}

String SourceFinder::copySources (KvItemSettings& settings, const KvProductData& data)
{
    const auto files = settings.GetCopyInfo (data);

    if (files.empty())
        return {};

    // Set before the first file is copied, so that letGo() also clears up when a later one is
    // missing or fails.
    withCopies = &settings;

    for (const auto& info : files)
    {
        // Checked for each file, as they can come from different discs.
        if (const auto doubt = findDoubtOfDisc (info.discId); doubt.isNotEmpty())
            return doubt;

        const auto disc = Utilities::findDvdRoot (info.discId);
        const auto source = disc != File() ? findBelow (disc, info.pathOnDisc) : File();

        // Without the disc the user is asked to insert it; with it, the file is reported as
        // missing from it.
        if (! source.existsAsFile())
            return disc == File() ? info.insertMessage : reportMissing (info);

        try
        {
            // The disc may have small letters only, but the copy is looked for by the name in the catalog.
            const auto name = info.pathOnDisc.fromLastOccurrenceOf ("/", false, false);
            desktop::copy (source, File (info.destinationFolder.getFullPathName() + "/" + name));
        }
        catch (const std::exception& error)
        {
            return source.getFileName() + " can't be copied from its disc: " + String::fromUTF8 (error.what());
        }
    }

    return {};
}

void SourceFinder::letGo()
{
    // The pointer is emptied before the call, so a second letGo(), such as the destructor's, does
    // nothing.
    if (auto* settings = std::exchange (withCopies, nullptr))
        settings->ClearCopiedFile();
}
