/*
 * Takes one volume from the search for its disc to the filing of its catalog document. run() finds
 * the disc and its previews, sends a part straight to installPart(), and otherwise checks edition
 * and identity, reads the catalog document where the job needs it, and goes on to installVolume()
 * or importOnly(). The steps hand their results on in members, so their order matters: findDisc()
 * sets the disc that findDocuments() searches, and readCatalog() sets isNew, on which store() and
 * keepCatalogDocument() depend. What goes wrong is told through the report, and run() ends with
 * the status.
 */
#include <korvane3/catalog/DrivesAsDiscs.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/install/DiscIdentity.h>
#include <korvane3/catalog/install/InstalledSinceBackup.h>
#include <korvane3/catalog/install/VolumeInstall.h>
#include <korvane3/catalog/refill/SavedVolumes.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/KnownEditions.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/database/CatalogDatabase.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/KeptDocument.h>
#include <markupscan/XmlNames.h>
#include <platform/desktop/Documents.h>

using juce::File;
using juce::String;

// A part may lie on a disc of its own.
static String previewDiscOf (const MyProductData& volume, bool isPart)
{
    return isPart ? KorvaneDB::getProdDetailOnVolume (volume.volumeName, volume.version).previewDiscId : volume.previewDiscId;
}

// The members are set up in the order in which the class declares them: volume has to come before
// line and made, as isPart() reads it. The options are held by reference and have to outlive this
// object.
VolumeInstall::VolumeInstall (CatalogManagerData& toInstall, InstallReport& toReportTo, const InstallOptions& o)
    : job (toInstall), volume (toInstall.productRecord), report (toReportTo), options (o),
      line (ProductLine::named (volume.productName)), made (previewDiscOf (volume, isPart()))
{
}

ProcedureStatus VolumeInstall::run()
{
    if (! isDiscId (volume.previewDiscId))
    {
        report.tellAfterwards (volume.volumeName + " can't be installed: \"" + volume.previewDiscId + "\" is no name of a disc.");
        return ProcedureStatus::Failed;
    }

    // He has uninstalled it, or the catalog was lost. What an install had copied when it was interrupted is its own.
    if (juce::StringArray discs (volume.previewDiscId); ! isPart() && ! options.goesOn && ! MyProductsDB::isMyProduct (discs))
        made.noteAsGivenUp();

    // No message here: findDisc() has either asked for the disc or noted the doubted one for the
    // caller.
    if (! findDisc())
        return ProcedureStatus::Failed;

    report.say ("Installing previews for " + volume.volumeName + "...", "Fetching Content Information...");

    // A part needs none of the checks and documents below.
    if (isPart())
        return installPart();

    // Only editions that have a mark are checked: the file of that name must be on the disc. An
    // empty mark lets the volume pass.
    if (const auto mark = KnownEditions::getMark (line.type, volume.version); mark.isNotEmpty() && ! findBelow (disc, mark).existsAsFile())
    {
        report.askFor (volume.productName + " " + (volume.volumeDisplayName.isNotEmpty() ? volume.volumeDisplayName : volume.volumeName)
                        + " version 1  is not supported in Korvane 3.");
        return ProcedureStatus::Failed;
    }

    findDocuments();
    const auto identity = identifyDisc (volume, catalogDocument, isDownloadedPack() || line.install.growsByPacks, made);
    takesPlaceOfOther = identity.isOnlyNamesake;
    refused = identity.refusal.isNotEmpty();

    if (refused)
    {
        report.remark (volume.volumeName + " can't be installed: " + identity.refusal);    // of several each has its reason
        return ProcedureStatus::Failed;
    }

    // A plain install reads the document here only when it takes the place of a namesake. The
    // other jobs read it for each pack, and for a volume that the catalog doesn't know. No
    // categories are loaded yet, so isInCatalog() goes by the disc alone.
    if (takesPlaceOfOther || (job.jobKind != kJobInstall && (isDownloadedPack() || ! isInCatalog())))
        if (const auto status = readCatalog(); status != ProcedureStatus::Success)
            return status;

    if (takesPlaceOfOther)
        volume.version = catalog.getDocument().volume.version;    // the other's was known

    const auto status = job.jobKind == kJobInstall || job.jobKind == kJobInstallWithCatalog ? installVolume() : importOnly();

    // Comes last, as it clears isNew, and only a volume that was installed or imported may leave
    // its document for a later catalog.
    if (status == ProcedureStatus::Success)
        keepCatalogDocument();

    return status;
}

// The disc ----------------------------------------------------------------------------------------------------------

bool VolumeInstall::findDisc()
{
    // A download has its folder named in the job, and no drive is searched for it.
    disc = job.downloadable ? File (job.packageFile) : Utilities::findDvdRoot (volume.previewDiscId);
    isOnLibraryDisc = job.downloadable && volume.libraryDiscId.isNotEmpty() && Utilities::getDiscId (disc) == volume.libraryDiscId;

    const auto isDoubtful = [this] { return ! job.downloadable && ! isKnownToStandForDisc (Utilities::getDiscId (disc)); };

    // The library's disc steps in when the volume's own isn't found, or when the one found is
    // doubtful and the library's is there. If neither is found, disc stays empty and askForDisc()
    // follows further down. A part doesn't look there.
    if (const auto library = Utilities::findDvdRoot (volume.libraryDiscId);
        ! isPart() && (disc == File() || (library != File() && isDoubtful())))
    {
        disc = library;
        isOnLibraryDisc = disc != File();
    }

    if (const auto drive = Utilities::getDiscId (disc); isDoubtful())
    {
        doubtedDisc = drive;    // whole folders are copied from it
        return false;
    }

    previews = isPart() ? findBelow (disc, (job.downloadable ? "Korvane3/" : "") + volume.catalogFolder) : findPreviews();

    if (disc == File() || ! previews.isDirectory())
    {
        askForDisc();
        return false;
    }

    return true;
}

// The first source that applies names the folder: merged or layered previews, the line's fixed
// folder, the volume's relative folder, then the database. On a library disc each volume has a
// folder of its own below that. With previewsType 0 and the disc ABC1, a layered volume is looked
// for in "Korvane3/Merged Previews/ABC1", and in "Previews" below it if the line's store is in
// collections.
File VolumeInstall::findPreviews() const
{
    const String ofLayers = options.previewsType != 0 ? "Korvane3/Layered Previews" : "Korvane3/Merged Previews";
    auto folder = line.store.hasLayers (volume.version) ? ofLayers
                : line.store.previews != nullptr        ? String (line.store.previews)
                : volume.relativeFolder.isNotEmpty()    ? volume.relativeFolder
                                                        : KorvaneDB::getPreviewDirectory (volume.volumeName, volume.version);
    if (isOnLibraryDisc)
        folder << "/" << volume.previewDiscId << (line.store.inCollections ? "/Previews" : "");

    // The inner folder is taken only if it is there; otherwise the previews lie directly in the
    // volume's folder.
    const auto found = findBelow (disc, folder), inner = findBelow (disc, folder + "/Previews");
    return isOnLibraryDisc && isOfCutbench() && inner.isDirectory() ? inner : found;
}

// Thumbnails and layers of some volumes lie above or beside the previews.
File VolumeInstall::findPictures() const
{
    // For a song volume off a library disc, previews in "Korvane3/Merged Previews" give
    // "Korvane3". The test for a child of the disc keeps the search from climbing above its root
    // when the previews are the root itself.
    const bool areAbove = isOnLibraryDisc ? isOfCutbench() && previews.getFileName().equalsIgnoreCase ("Previews")
                                          : line.kind == ItemKind::song && previews.isAChildOf (disc);
    return areAbove ? previews.getParentDirectory() : previews;
}

void VolumeInstall::askForDisc() const
{
    const bool forPart = isPart();
    const bool isOfLibrary = volume.libraryDiscId.isNotEmpty();
    const auto number = String (volume.discNumber);

    // For disc 2 of library L and product P this asks for "P: L disc 2". Where a line has many
    // discs and the volume is of no library, the product name is left out.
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
    // For a pack it isn't enough that the volume is known, since an earlier pack may have brought
    // it: its first category has to be there. Until the document is read there are no categories,
    // and the volume decides.
    const auto& categories = catalog.getDocument().categories;

    if (! isDownloadedPack() || categories.empty())
        return KorvaneDB::getVolumeAndVerForPreviewDiscID (volume.previewDiscId).name.isNotEmpty();

    return hasCategory (volume.previewDiscId, categories.front().id);
}

void VolumeInstall::findDocuments()
{
    catalogDocument = findCatalogDocument (disc, volume.relativeFolder, volume.previewDiscId);

    const auto filters = volume.previewDiscId + "_Filter.xml";
    filterDocument = findBelow (disc, volume.relativeFolder + "/" + filters);

    // The filters may lie beside the catalog document instead. The file named here need not exist.
    if (filterDocument == File() && catalogDocument != File())
        filterDocument = catalogDocument.getSiblingFile (filters);
}

// A pack joins the volume of its version only. Any other would take the place of the one that the user has.
bool VolumeInstall::wouldHideOwned() const
{
    // Needs a document that has been read. If the user has version 1 and the pack is for version
    // 2, the answer is true; if the pack names the version that the catalog lists for this disc,
    // it is false.
    const auto& [name, version] = std::tie (catalog.getDocument().volume.name, catalog.getDocument().volume.version);
    juce::StringArray owned (volume.previewDiscId);
    return MyProductsDB::isMyProduct (owned)
        && ! (catalog.getDocument().product.downloadable
               && KorvaneDB::exists ("SELECT 1 FROM All_Products_Table WHERE previewDiscId = ? AND volumeName = ? AND version = ?",
                                     volume.previewDiscId, name, version));
}

ProcedureStatus VolumeInstall::readCatalog()
{
    auto status = catalog.read (catalogDocument, filterDocument);
    const auto& told = catalog.getDocument().volume.previewDiscId;

    // A collection may bring a document for the disc of a volume that the user has. Its items would join those.
    if (status == ProcedureStatus::Success && told.isNotEmpty() && ! told.equalsIgnoreCase (volume.previewDiscId))
        status = ProcedureStatus::Failed;

    // A document that names no disc is taken as this volume's and gets its id; one that names
    // another has failed above.
    if (told.isEmpty())
        catalog.setDisc (volume.previewDiscId);

    // A namesake's successor counts as new although the catalog may know the disc id already.
    isNew = status == ProcedureStatus::Success && (takesPlaceOfOther || ! isInCatalog());

    if (isNew && ! takesPlaceOfOther && wouldHideOwned())
    {
        report.tellAfterwards (volume.volumeName + " can't be installed: these items don't belong to the version that you have. Uninstall "
                                                   "that first if you don't need it.");
        return ProcedureStatus::Failed;
    }

    // A read that the user cancelled isn't Failed, so it goes back without a message.
    if (status == ProcedureStatus::Failed)
        report.tellAfterwards ("The disc of " + volume.volumeName
                               + " can't be installed, as its catalog information is missing or damaged.");

    // Damaged filters don't stop the install; the user is only told what is left out.
    if (isNew && catalog.hasDamagedFilters())
        report.tellLeftOut (filterDocument);

    return status;
}

ProcedureStatus VolumeInstall::store()
{
    report.say ("Updating database information...", "Updating " + volume.volumeName);
    auto status = ProcedureStatus::Success;

    // The lambda's result says whether the transaction holds; status tells why it doesn't. Finding
    // the volume there already is a success with nothing to store.
    const bool isStored = Databasefunc::Instance()->inTransaction ([&]
    {
        // Has to come before the check below: for a volume that is no pack, isInCatalog() is true
        // as long as the catalog knows the disc id, and nothing would be stored.
        if (isNew && takesPlaceOfOther)
            MadeForVolume::forgetTold (volume.previewDiscId);

        if (! isNew || isInCatalog())    // another thread or program may have brought the volume in meanwhile
            return true;

        // An earlier pack has brought the volume, so what the packs share is left out of this one.
        if (isDownloadedPack() && KorvaneDB::getVolumeAndVerForPreviewDiscID (volume.previewDiscId).name.isNotEmpty())
            catalog.leaveOutShared();

        status = catalog.store ([&] (double fraction) { report.setProgress (fraction); });
        report.setProgress (1);
        return status == ProcedureStatus::Success;
    });

    if (isStored || status == ProcedureStatus::UserCanceld)
        return status;

    // Failed is returned by name, as status can still be Success if the transaction itself didn't
    // go through.
    report.tellAfterwards (volume.volumeName + " could not be installed, as the catalog can't take it.");
    return ProcedureStatus::Failed;
}

// The packs before had filters, too. What they share becomes one when it is read.
static void addFilters (const File& kept, const File& ofPack)
{
    // Both are parsed before makeWay() touches the kept file. If the pack's filters can't be read,
    // the kept ones stay as they are.
    const auto earlier = xml::parseForeign (kept), added = xml::parseForeign (ofPack);

    if (added == nullptr || ! SavedDocument::makeWay (kept))
        return;

    if (earlier == nullptr)
    {
        desktop::copyFile (ofPack, kept, {});
        return;
    }

    juce::XmlElement all (earlier->getTagName());
    std::vector<const juce::XmlElement*> filters;

    for (int i = 0; i < earlier->getNumAttributes(); ++i)
        all.setAttribute (earlier->getAttributeName (i), earlier->getAttributeValue (i));

    // Reading order is kept: with a and b from before and c from the pack, the loop below prepends
    // c, b, a, which gives a, b, c.
    for (const auto* document : { earlier.get(), added.get() })
        for (const auto* filter : document->getChildIterator())
            filters.push_back (filter);

    // To add one behind the others, all of them are passed, and a pack can have hundreds of thousands.
    for (auto filter = filters.rbegin(); filter != filters.rend(); ++filter)
        all.prependChildElement (new juce::XmlElement (**filter));

    xml::writeKept (kept, all);
}

// A catalog that is made anew gets its volumes back from these. An install that was cut short may have left a volume without.
void VolumeInstall::keepCatalogDocument()
{
    const auto kept = SavedDocument::placeOf (volume.previewDiscId);
    // isNew is read and cleared in one step, so that a later call doesn't take the volume for
    // newly imported.
    const bool wasImported = std::exchange (isNew, false), isKept = begun && begun->hasKeptDocument();

    // The volume is installed by now, so a desktop error is only logged and run() still reports
    // success.
    try
    {
        if (catalogDocument.existsAsFile() && ! isDownloadedPack())
        {
            SavedDocument::noteInstalled (volume.previewDiscId, catalogDocument);
            noteEdition (volume.previewDiscId, catalogDocument);
        }

        // A kept document is left alone unless this run imported something. A missing one is
        // written even then.
        if (catalogDocument == File() || (kept.existsAsFile() && ! wasImported))
            return;

        // A further pack is merged into the kept document. In the other cases the document is kept
        // whole, unless the begun install has done so, and only an import is logged.
        if (isDownloadedPack() && kept.existsAsFile() && ! takesPlaceOfOther && ! isKept)
        {
            addPack (kept);
            addFilters (SavedDocument::filtersOf (kept), filterDocument);
        }
        else if ((isKept || SavedDocument::keep (volume.previewDiscId, catalogDocument, filterDocument)) && wasImported)
            Utilities::WriteToPBLogFile (kept);
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (String::fromUTF8 (error.what()));
    }
}

// The volume's document gets the pack's folders, as the catalog did, but for those that all packs bring.
void VolumeInstall::addPack (const File& kept) const
{
    // Null if the file couldn't be parsed or either level is missing; the kept document then stays
    // untouched.
    const auto discIn = [] (const juce::XmlElement* root)
    {
        const auto* inVolume = root != nullptr ? xml::child (*root, "volume") : nullptr;
        return inVolume != nullptr ? xml::child (*inVolume, "disc") : nullptr;
    };

    const auto whole = xml::parseForeign (kept), pack = xml::parseForeign (catalogDocument);
    auto* disc = discIn (whole.get());
    const auto* packDisc = discIn (pack.get());

    if (disc == nullptr || packDisc == nullptr)
        return;

    // The whole element is compared, with its children but without regard to the order of
    // attributes. A folder that differs in a single item counts as another and is added beside the
    // first.
    const auto isThere = [&] (const juce::XmlElement& folder)
    {
        for (const auto* known : disc->getChildIterator())
            if (known->isEquivalentTo (&folder, true))
                return true;

        return false;
    };

    // isThere() also sees what this loop has added, so a folder that the pack holds twice comes in
    // once. The copy belongs to disc, which deletes it.
    for (const auto* folder : packDisc->getChildIterator())
        if (xml::hasTag (*folder, "parent") && ! isThere (*folder))
            disc->addChildElement (new juce::XmlElement (*folder));

    xml::writeKept (kept, *whole);    // packs of others can have more than it can hold: the volume itself has to come back
}
