#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/install/InstalledSinceBackup.h>
#include <korvane3/catalog/install/VolumeInstall.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/catalog/refill/SavedVolumes.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/KnownEditions.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/database/CatalogDatabase.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/XmlNames.h>
#include <platform/desktop/Documents.h>

using juce::File;
using juce::String;

// A part may lie on a disc of its own.
static String previewDiscOf (const MyProductData& volume, bool isPart)
{
    return isPart ? KorvaneDB::getProdDetailOnVolume (volume.volumeName, volume.version).previewDiscId : volume.previewDiscId;
}

VolumeInstall::VolumeInstall (CatalogManagerData& toInstall, InstallReport& toReportTo, const InstallOptions& o)
    : job (toInstall), volume (toInstall.productRecord), report (toReportTo), options (o),
      line (ProductLine::named (volume.productName)), made (previewDiscOf (volume, isPart()))
{
}

// Packages and collections say themselves what the discs of their volumes are called. One that is called like a known volume's would
// replace that one's files, even those that stayed when it was given up.
static String findOwnerOf (const MyProductData& volume, const MadeForVolume& made)
{
    const auto owners = KorvaneDB::textsOf ("SELECT volumeName FROM All_Products_Table WHERE previewDiscId = ? COLLATE NOCASE",
                                            volume.previewDiscId);

    // It would lie in one folder with these. Without filters they are no volume, and otherwise theirs may be called alike, too.
    const auto templates = volume.previewDiscId + ".tzproject";
    const auto files = made.getFiles();
    const auto isDescription = [&] (auto& file) { return file.getFileName() == "TzProject.xml" && made.contains (file); };

    if (KorvaneDB::IsDownloadedContentExistsInDB (templates) && std::any_of (files.begin(), files.end(), isDescription))
        return templates;

    if (owners.isEmpty() || owners.contains (volume.volumeName))
        return {};

    if (! MadeForVolume::isOnlyTold (volume.previewDiscId))
        return owners[0];

    MadeForVolume::forgetTold (volume.previewDiscId);
    return {};
}

// Another disc's volume of the same name, or a download, may be in its place. It comes back when that one goes.
static bool hasVolumeOf (const String& previewDiscId, const MadeForVolume& made)
{
    return KorvaneDB::exists ("SELECT 1 FROM All_Products_Table WHERE previewDiscId = ? COLLATE NOCASE AND (productInfo IN (1, 3) OR "
                              "(productInfo < 0 AND ?))", previewDiscId, made.isEmpty() ? 0 : 1);
}

ProcedureStatus VolumeInstall::run()
{
    if (! isDiscId (volume.previewDiscId))
    {
        report.tellAfterwards (volume.volumeName + " can't be installed: \"" + volume.previewDiscId + "\" is no name of a disc.");
        return ProcedureStatus::Failed;
    }

    if (const auto owner = isPart() ? String() : findOwnerOf (volume, made); owner.isNotEmpty())
    {
        report.tellAfterwards (volume.volumeName + " can't be installed: its disc is called like that of " + owner.quoted() + ".");
        return ProcedureStatus::Failed;
    }

    if (! findDisc())
        return ProcedureStatus::Failed;

    report.say ("Installing previews for " + volume.volumeName + "...", "Fetching Content Information...");

    if (isPart())
        return installPart();

    if (const auto mark = KnownEditions::getMark (line.type, volume.version); mark.isNotEmpty() && ! findBelow (disc, mark).existsAsFile())
    {
        report.askFor (volume.productName + " " + (volume.volumeDisplayName.isNotEmpty() ? volume.volumeDisplayName : volume.volumeName)
                        + " version 1  is not supported in Korvane 3.");
        return ProcedureStatus::Failed;
    }

    findDocuments();
    takesPlaceOfOther = isOther();

    if (takesPlaceOfOther && hasVolumeOf (volume.previewDiscId, made))
    {
        report.tellAfterwards (volume.volumeName + " can't be installed: you have other items from a disc of the same name. Uninstall these "
                               "first if you don't need them.");
        return ProcedureStatus::Failed;
    }

    if (takesPlaceOfOther || (job.jobKind != kJobInstall && (isDownloadedPack() || ! isInCatalog())))
        if (const auto status = readCatalog(); status != ProcedureStatus::Success)
            return status;

    const auto status = job.jobKind == kJobInstall || job.jobKind == kJobInstallWithCatalog ? installVolume() : importOnly();

    if (status == ProcedureStatus::Success)
        keepCatalogDocument();

    return status;
}

// The disc ----------------------------------------------------------------------------------------------------------

bool VolumeInstall::findDisc()
{
    disc = job.downloadable ? File (job.packageFile) : Utilities::findDvdRoot (volume.previewDiscId);
    isOnLibraryDisc = job.downloadable && volume.libraryDiscId.isNotEmpty() && disc.getFileName() == volume.libraryDiscId;

    if (disc == File() && ! isPart())
    {
        disc = Utilities::findDvdRoot (volume.libraryDiscId);
        isOnLibraryDisc = disc != File();
    }

    previews = isPart() ? findBelow (disc, (job.downloadable ? "Korvane3/" : "") + volume.catalogFolder) : findPreviews();

    if (disc == File() || ! previews.isDirectory())
    {
        askForDisc();
        return false;
    }

    return true;
}

File VolumeInstall::findPreviews() const
{
    const String ofLayers = options.previewsType != 0 ? "Korvane3/Layered Previews" : "Korvane3/Merged Previews";
    auto folder = line.store.hasLayers (volume.version) ? ofLayers
                : line.store.previews != nullptr        ? String (line.store.previews)
                : volume.relativeFolder.isNotEmpty()    ? volume.relativeFolder
                                                        : KorvaneDB::getPreviewDirectory (volume.volumeName, volume.version);
    if (isOnLibraryDisc)
        folder << "/" << volume.previewDiscId << (line.store.inCollections ? "/Previews" : "");

    const auto found = findBelow (disc, folder), inner = findBelow (disc, folder + "/Previews");
    return isOnLibraryDisc && isOfCutbench() && inner.isDirectory() ? inner : found;
}

// Thumbnails and layers of some volumes lie above or beside the previews.
File VolumeInstall::findPictures() const
{
    const bool areAbove = isOnLibraryDisc ? isOfCutbench() && previews.getFileName().equalsIgnoreCase ("Previews")
                                          : line.kind == ItemKind::song && previews.isAChildOf (disc);
    return areAbove ? previews.getParentDirectory() : previews;
}

void VolumeInstall::askForDisc() const
{
    const bool forPart = isPart();
    const bool isOfLibrary = volume.libraryDiscId.isNotEmpty();
    const auto number = String (volume.discNumber);

    if (forPart && volume.discNumber > 0)
        report.askFor ("Please Insert " + (line.install.manyDiscs && ! isOfLibrary ? String() : volume.productName + ": ")
                        + (isOfLibrary ? volume.libraryVolumeName : volume.volumeName) + " disc " + number + " to continue installation.");
    else if (forPart && line.store.partFolder != nullptr)
        report.askFor ("Please Insert " + volume.volumeName + ": Install Disc");
    else if (! forPart && disc.isDirectory())    // it lacks the volume's previews
        report.askFor ("Please Insert Tessary DVD " + volume.volumeName);
    else if (! forPart && line.install.manyDiscs)
        report.askFor ("Please Insert Install Disc of " + volume.volumeName);
    else if (! forPart && isOfLibrary && volume.discNumber > 0)
        report.askFor ("Please Insert preview disc " + number + " to continue installation of previews");
    else
        report.askFor ("Please Insert Tessary DVD " + volume.volumeName);
}

// The catalog -------------------------------------------------------------------------------------------------------

bool VolumeInstall::isInCatalog() const
{
    const auto& categories = catalog.getDocument().categories;

    if (! isDownloadedPack() || categories.empty())
        return KorvaneDB::getVolumeAndVerForPreviewDiscID (volume.previewDiscId).name.isNotEmpty();

    return KorvaneDB::exists (SqlStatement ("SELECT 1 FROM Category_Info_Table c JOIN All_Products_Table v ON v.volumeIdentifier = "
                                            "c.volumeIdentifier WHERE v.previewDiscId = ? COLLATE NOCASE AND c.category1_Id = ? COLLATE "
                                            "NOCASE",
                                            volume.previewDiscId, categories.front().id));
}

// Any disc can have the name of a bought one, and call its volume alike. Then the catalog has the items of whichever came first.
bool VolumeInstall::isOther() const
{
    std::set<String> known;

    for (const auto row : KorvaneDB::select ("SELECT i.field1 FROM Products_Data_Table i JOIN Category_Info_Table c USING "
                                             "(contentIdentifier) JOIN All_Products_Table v ON v.volumeIdentifier = c.volumeIdentifier "
                                             "WHERE v.previewDiscId = ? COLLATE NOCASE", volume.previewDiscId))
        known.insert (row.text (0).toLowerCase());

    CatalogImport onDisc;

    if (known.empty() || isDownloadedPack() || line.install.growsByPacks || onDisc.read (catalogDocument) != ProcedureStatus::Success)
        return false;

    const auto& items = onDisc.getDocument().items;
    const auto common = std::count_if (items.begin(), items.end(), [&] (auto& item) { return known.contains (item.id().toLowerCase()); });
    return common < std::ssize (items) / 2.0;    // updates and new editions change a few
}

void VolumeInstall::findDocuments()
{
    catalogDocument = findBelow (disc, volume.relativeFolder + "/" + volume.previewDiscId + ".xml");

    if (catalogDocument == File())
        catalogDocument = findCatalogDocument (disc, volume.previewDiscId);

    const auto filters = volume.previewDiscId + "_Filter.xml";
    filterDocument = findBelow (disc, volume.relativeFolder + "/" + filters);

    if (filterDocument == File() && catalogDocument != File())
        filterDocument = catalogDocument.getSiblingFile (filters);
}

ProcedureStatus VolumeInstall::readCatalog()
{
    auto status = catalog.read (catalogDocument, filterDocument);
    const auto& told = catalog.getDocument().volume.previewDiscId;

    // A collection may bring a document for the disc of a volume that the user has. Its items would join those.
    if (status == ProcedureStatus::Success && told.isNotEmpty() && ! told.equalsIgnoreCase (volume.previewDiscId))
        status = ProcedureStatus::Failed;

    isNew = status == ProcedureStatus::Success && (takesPlaceOfOther || ! isInCatalog());

    if (status == ProcedureStatus::Failed)
        report.tellAfterwards ("The disc of " + volume.volumeName
                               + " can't be installed, as its catalog information is missing or damaged.");

    if (isNew && catalog.hasDamagedFilters())
        report.tellLeftOut (filterDocument);

    return status;
}

ProcedureStatus VolumeInstall::store()
{
    report.say ("Updating database information...", "Updating " + volume.volumeName);
    auto status = ProcedureStatus::Success;

    const bool isStored = Databasefunc::Instance()->inTransaction ([&]
    {
        if (isNew && takesPlaceOfOther)
            MadeForVolume::forgetTold (volume.previewDiscId);

        if (! isNew || isInCatalog())    // another thread or program may have brought the volume in meanwhile
            return true;

        // The others came with the first pack.
        if (isDownloadedPack() && KorvaneDB::getVolumeAndVerForPreviewDiscID (volume.previewDiscId).name.isNotEmpty())
            catalog.keepFirstFolder();

        status = catalog.store ([&] (double fraction) { report.setProgress (fraction); });
        report.setProgress (1);
        return status == ProcedureStatus::Success;
    });

    return isStored || status != ProcedureStatus::Success ? status : ProcedureStatus::Failed;
}

// The packs before had filters, too. What they share becomes one when it is read.
static void addFilters (const File& kept, const File& ofPack)
{
    const auto all = xml::parseForeign (kept), added = xml::parseForeign (ofPack);

    if (added == nullptr)
        return;

    if (all == nullptr)
    {
        desktop::copyFile (ofPack, kept, {});
        return;
    }

    for (const auto* filter : added->getChildIterator())
        all->addChildElement (new juce::XmlElement (*filter));

    desktop::replaceFile (kept, all->toString().toStdString());
}

// A catalog that is made anew gets its volumes back from these. An install that was cut short may have left a volume without.
void VolumeInstall::keepCatalogDocument()
{
    const auto kept = SavedDocument::placeOf (volume.previewDiscId);
    const bool wasImported = std::exchange (isNew, false);

    if (catalogDocument == File() || (kept.existsAsFile() && ! wasImported))
        return;

    try
    {
        if (isDownloadedPack() && kept.existsAsFile())
        {
            addPack (kept);
            addFilters (SavedDocument::filtersOf (kept), filterDocument);
        }
        else if (SavedDocument::keep (volume.previewDiscId, catalogDocument, filterDocument) && wasImported)
            Utilities::WriteToPBLogFile (kept);
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (String::fromUTF8 (error.what()));
    }
}

// The volume's document gets the pack's first folder, as the catalog did.
void VolumeInstall::addPack (const File& kept) const
{
    const auto discIn = [] (const juce::XmlElement* root)
    {
        const auto* inVolume = root != nullptr ? xml::child (*root, "volume") : nullptr;
        return inVolume != nullptr ? xml::child (*inVolume, "disc") : nullptr;
    };

    const auto whole = xml::parseForeign (kept), pack = xml::parseForeign (catalogDocument);
    auto* disc = discIn (whole.get());
    const auto* packDisc = discIn (pack.get());
    const auto* added = packDisc != nullptr ? xml::child (*packDisc, "parent") : nullptr;

    if (disc != nullptr && added != nullptr)
    {
        disc->addChildElement (new juce::XmlElement (*added));
        desktop::replaceFile (kept, whole->toString().toStdString());
    }
}
