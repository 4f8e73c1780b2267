#include <korvane3/catalog/LayeredDocuments.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/import/PacksOfVolume.h>
#include <korvane3/catalog/install/CatalogPatch.h>
#include <korvane3/catalog/install/DiscIdentity.h>
#include <korvane3/catalog/install/EditionPictures.h>
#include <korvane3/catalog/install/InstallJobs.h>
#include <korvane3/catalog/install/InstallRun.h>
#include <korvane3/catalog/install/VolumeInstall.h>
#include <korvane3/catalog/install/VolumePictures.h>
#include <korvane3/catalog/packages/Holders.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/records/NumberedPictures.h>
#include <korvane3/data/state/LineRoles.h>
#include <kit/ProgramFolders.h>
#include <kit/database/CatalogDatabase.h>
#include <kit/files/ForeignFileNames.h>
#include <kit/files/RealFolders.h>
#include <markupscan/ForeignXml.h>
#include <platform/MadeFiles.h>
#include <platform/NotedWrites.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Documents.h>

using juce::File;
using juce::String;

// What lies among the previews without being one: it goes to the folder of the product line, or is read where it is.
static bool isThumbnailPack (const File& file)    { return file.hasFileExtension ("tpk"); }

// "disc_1.png", but not "Discoball.png".
static bool isDiscPicture (const File& file)
{
    const auto name = file.getFileName();
    return file.hasFileExtension ("png") && name.startsWithIgnoreCase ("disc") && ! juce::CharacterFunctions::isLetter (name[4]);
}

static DiscCopy::Filter previewsOf (const String& discId)
{
    return [=] (const File& file)
    {
        const auto name = file.getFileNameWithoutExtension();
        const bool belongsToDisc = file.hasFileExtension ("xml;jpg;png")
                                    && (name.equalsIgnoreCase (discId) || name.equalsIgnoreCase (discId + "_ver")
                                         || name.equalsIgnoreCase (discId + "_Filter"));
        return ! isThumbnailPack (file) && ! isDiscPicture (file) && ! belongsToDisc && ! file.hasFileExtension ("pth");
    };
}

void VolumeInstall::noteAsNew (const std::set<File>& files)
{
    if (begun)
        begun->makes (files);
}

// A further pack lists its own items. What it has for those of the packs before would be played and rendered in their place. Where lines
// grow by packs, these also complete the first one.
VolumeInstall::ItemsOfPacks VolumeInstall::findItemsOfPacks() const
{
    CatalogImport pack;

    if (! isDownloadedPack() || takesPlaceOfOther || line.install.growsByPacks
         || pack.read (catalogDocument != File() ? catalogDocument : findCatalogDocument (disc, made.getDisc())) != ProcedureStatus::Success)
        return {};

    // In small letters, as files are found by any
    ItemsOfPacks items;
    const auto note = [&] (const String& id, PackOfItem found)
    {
        for (const auto& name : { id, line.kind == ItemKind::layeredPicture ? LayeredDocuments::nameOf (id) : id })
            if (const auto [item, isFirst] = items.try_emplace (name.toLowerCase(), found); ! isFirst && found == thisPack)
                item->second = std::max (item->second, bothPacks);
    };

    const SqlStatement ofDisc ("volumeIdentifier IN (SELECT volumeIdentifier FROM All_Products_Table WHERE previewDiscId = ?)",
                               made.getDisc());

    for (const auto& item : findPacksOfItems (pack.getDocument(), ofDisc))
        note (item.id, item.cameWith == ItemOfPacks::thisPack ? thisPack : earlierPack);

    for (const auto& item : pack.getDocument().items)
        note (item.id(), thisPack);

    const bool areAllOwn = std::ranges::all_of (items, [] (auto& item) { return item.second == thisPack; });    // mostly
    return areAllOwn ? ItemsOfPacks() : items;
}

// "UM0101_Low.aep" is of the item "UM0101", whatever the pack calls its own ones.
std::optional<VolumeInstall::PackOfItem> VolumeInstall::findPackOf (const File& file, const ItemsOfPacks& items)
{
    std::optional<PackOfItem> pack;

    for (auto name = file.getFileNameWithoutExtension().toLowerCase();; name = name.upToLastOccurrenceOf ("_", false, false))
    {
        if (const auto item = items.find (name); item != items.end())
            pack = std::min (pack.value_or (item->second), item->second);

        if (! name.containsChar ('_'))
            return pack;
    }
}

// What both list this one may complete, as who has tried a free sampler buys the volume.
std::function<bool (const File&)> VolumeInstall::findFilesOfOtherPacks() const
{
    const auto items = findItemsOfPacks();

    if (items.empty())
        return {};

    return [items] (const File& file)
    {
        const auto pack = findPackOf (file, items);
        return pack == earlierPack || (pack == bothPacks && file.exists());
    };
}

// A stranger's pack can have come first, with files for items that only this one has. Animations and fonts also need files of no item's name,
// which another pack could call its own. What an uninstall has left is the user's. The same files need no way: a newer edition lists more of
// those that the first one has brought.
void VolumeInstall::makeWayForOwnItems()
{
    juce::StringArray discs (made.getDisc());

    if (! isNew || ! MyProductsDB::isMyProduct (discs) || line.install.manyDiscs || line.catalog.form == CatalogTraits::Form::fonts)
        return;

    const auto items = findItemsOfPacks();

    if (items.empty())
        return;

    const auto installed = File (job.installPath).getChildFile (volume.previewDiscId);
    std::multimap<String, File> coming;    // by name

    for (const auto& file : disc.findChildFiles (File::findFiles, true, "*", File::FollowSymlinks::no))
        coming.emplace (file.getFileName(), file);

    const auto comesAgain = [&] (const File& file)
    {
        const auto place = "/" + file.getRelativePathFrom (installed);
        const auto [first, last] = coming.equal_range (file.getFileName());
        return std::any_of (first, last, [&] (auto& onDisc)
        {
            return onDisc.second.getFullPathName().endsWith (place) && onDisc.second.hasIdenticalContentTo (file);
        });
    };

    for (const auto& file : made.getFiles())
        if (file.existsAsFile() && findPackOf (file, items) == thisPack && made.contains (file) && ! comesAgain (file))
            others.moveAway (file, false);
}

ProcedureStatus VolumeInstall::copy (const std::vector<DiscCopy::Folder>& folders, const File& place)
{
    DiscCopy copying (report, made, *madeForAll, others, options.keepExistingFiles, options.goesOn);
    copying.onStart = [this] (auto& files) { noteAsNew (files); };
    copying.onPlaceFound = [this] { return isPart() || ! isNew ? ProcedureStatus::Success : storeBeforeCopying(); };
    copying.tellsOfKept = isDownloadedPack();    // others of the volume may have files of the same names
    copying.isOfOtherPack = findFilesOfOtherPacks();

    const bool isInSmallLetters = catalogDocument != File() && catalogDocument.getFileName() != volume.previewDiscId + ".xml";

    if (const auto document = isInSmallLetters ? xml::parseForeign (catalogDocument) : nullptr)
        copying.takeNamesFrom (*document);

    const auto status = copying.copy (folders, place);
    locationLost = copying.isLocationLost();
    refused = copying.isPlaceTaken() && ! isPart();

    if (begun && status == ProcedureStatus::Success)    // its pictures follow
        return status;

    if (status != ProcedureStatus::Success && ! disc.isDirectory())
        askForDisc();

    // Sources are many files: the next install finds those that are there.
    const bool isKept = isPart() || (status == ProcedureStatus::UserCanceld && isKeptWhenStopped());

    if (isKept && ! isPart() && place.isDirectory() && desktop::isOnDriveOfItsOwn (place))    // where it goes on, whatever lay there before
        desktop::noteDriveOf (place, desktop::Drive::chosenAlone);

    if (isKept)
        keep();
    else
        undo();

    return status;
}

// Also while a collection is installed that begins with a volume of many discs.
bool VolumeInstall::isKeptWhenStopped() const    { return options.keepsPartialInstall != nullptr && options.keepsPartialInstall(); }

void VolumeInstall::keep()
{
    if (others.isAnyAway())
        report.remark (others.tellAway());

    InstallRun::canBePaused (job) || isKeptWhenStopped() ? others.keepUntilGivenUp() : others.keep();
}

// The user may have had the volume, and have given up to install it once more: maybe from a disc that is only called like his.
void VolumeInstall::undo()
{
    begun->undo();

    if (! others.bringBack (made, *madeForAll))
        report.remark (MadeForVolume::outOfWay);
}

// Sources, or one folder of a preview disc: the volume itself is there already.
ProcedureStatus VolumeInstall::installPart()
{
    const bool areSources = volume.installationType == kInstallSourceDisc;
    report.say (areSources ? "Installing source for " + volume.volumeName + "..." : "Installing previews for " + volume.volumeName + "...",
                "Current item");
    report.show (getPoster (volume, previews));
    const bool isBegun = isOnSharedDiscToo (volume.previewDiscId, volume.catalogFolder);
    const bool isShared = ! areSources && line.store.partFolder != nullptr;
    return copy ({ { .from = previews, .to = File (job.installPath), .keepsExisting = isBegun, .isShared = isShared } },
                 File (job.installPath));
}

// The user has moved them there, and projects of his may need them. So they stay, and he learns where they are.
static File findFormerPreviews (const String& volume, const File& installed, const MadeForVolume& made)
{
    const auto before = MyProductsDB::getMyProduct (volume);
    const File folder (before && File::isAbsolutePath (before->catalogFolder) ? before->catalogFolder : String());

    if (folder == File() || ! desktop::answers (folder) || Utilities::isSameFolder (folder, installed))
        return {};

    const auto files = made.getFiles();
    const auto isThere = [&] (auto& file) { return file.isAChildOf (folder) && file.existsAsFile(); };
    return std::any_of (files.begin(), files.end(), isThere) ? folder : File();
}

// The user has given up another edition, and kept its previews. Looks and textures lie in folders that are called like the volume, and what
// this one has, too, is its own now. The rest stays his.
static void takeOverFromOthers (const MyProductData& volume, const FolderToCopy& folder, MadeForVolume& made)
{
    const auto isBrought = [&] (const File& file)
    {
        return file == folder.to
            || (file.isAChildOf (folder.to) && folder.from.getChildFile (file.getRelativePathFrom (folder.to)).exists());
    };

    for (const auto row : KorvaneDB::select ("SELECT previewDiscId FROM All_Products_Table WHERE volumeName = ? AND previewDiscId NOT IN "
                                             "('', ?)", volume.volumeName, volume.previewDiscId))
    {
        MadeForVolume other (row.text (0));
        std::set<File> taken;

        for (const auto& file : other.getFiles())
            if (isBrought (file) && other.contains (file))
            {
                made.add (file);
                taken.insert (file);
            }

        other.leave (taken);

        if (! taken.empty())
            made.noteAsKept();
    }
}

// An install of many discs can be paused, and goes on only for a volume that the catalog knows.
ProcedureStatus VolumeInstall::storeBeforeCopying()
{
    if (! line.install.manyDiscs)
        return ProcedureStatus::Success;

    const auto status = store();

    if (status == ProcedureStatus::Success)
        keepCatalogDocument();

    report.say ("Installing previews for " + volume.volumeName + "...", "Current item");
    report.beginStep (1);
    return status;
}

ProcedureStatus VolumeInstall::installVolume()
{
    constexpr double partOfImport = 0.2;    // of the bar

    const auto& store = line.store;
    const auto installed = File (job.installPath).getChildFile (volume.previewDiscId);
    const auto target = store.ownFolder != nullptr ? store.ownFolder (volume.volumeName)
                      : store.previews != nullptr  ? installed.getChildFile (store.previews)
                                                   : installed;
    std::vector<DiscCopy::Folder> folders { { previews, target, previewsOf (volume.previewDiscId) } };

    for (const auto& folder : store.others)
        if (const auto onDisc = folder.onDisc != nullptr && volume.installationType >= folder.from
                ? findBelow (disc, folder.onDisc) : File(); onDisc.isDirectory())
            folders.push_back (*folder.installed != 0 ? DiscCopy::Folder { onDisc, installed.getChildFile (folder.installed) }
                                                      : DiscCopy::Folder { onDisc, installed, previewsOf (volume.previewDiscId) });

    if (line.install.findExtras != nullptr)
        for (const auto& extra : line.install.findExtras (*this))
            folders.push_back (extra);

    report.say ("Installing previews for " + volume.volumeName + "...", "Current item");
    report.show (getPoster (volume, previews));

    report.beginStep (! isNew ? 1 : line.install.manyDiscs ? partOfImport : 1 - partOfImport);

    const auto own = store.ownFolder != nullptr ? target : installed;

    // To list a disc takes a while, and he may pause meanwhile. Where something lies only that tells whether the volume can.
    if (const auto status = own.exists() ? ProcedureStatus::Success : storeBeforeCopying(); status != ProcedureStatus::Success)
        return status;

    const auto former = findFormerPreviews (volume.volumeName, installed, made);
    const Holders::Arrival arrival (made.getThing());
    begun.emplace (volume.previewDiscId, made, *madeForAll);
    const juce::ScopeGuard ended { [&] { begun.reset(); } };
    makeWayForOwnItems();

    if (const auto status = copy (folders, own); status != ProcedureStatus::Success)
        return status;

    auto status = copyThumbnails (true);
    moveUnpackedThumbnails (own);

    if (status == ProcedureStatus::Success)
        status = extractLayerPreviews();

    if (status == ProcedureStatus::Success && ! (made.isStored() && madeForAll->isStored()))    // they would count as the user's
        status = DiscCopy::reportNoRoom (report);

    if (status == ProcedureStatus::Success)
    {
        volume.catalogFolder = store.ownFolder != nullptr && volume.installationType == kInstallLow ? String()
                                                                                                    : installed.getFullPathName();
        volume.option = kPreviewsInstalled;
        MadeForVolume::noteReplaced (volume.volumeName, volume.previewDiscId);
        begun->keepDocument (catalogDocument, filterDocument);
        status = makeOwned();
    }

    if (status != ProcedureStatus::Success)
    {
        undo();
        EditionPictures::bringBack (volume.volumeName);
        return status;
    }

    MadeForVolume::noteShown (volume.previewDiscId);
    keepCatalogDocument();

    if (line.install.afterCopying != nullptr)    // what it replaces wouldn't come back
        line.install.afterCopying (*this);

    keep();

    if (EditionPictures::removeOlder (volume.volumeName, pictures))
        report.remark (MadeForVolume::outOfWay);

    if (! canHaveEditions (volume.productName))
        for (const auto& folder : folders)
            takeOverFromOthers (volume, folder, made);

    if (former != File())
        report.remark ("The previews that " + volume.volumeName + " had before are still in " + former.getFullPathName() + ".");

    return status;
}

// Of the pictures and layers that the user's own edition has in the same place.
bool VolumeInstall::makeWayBesideEdition (const File& written, const File& target)
{
    pictures.insert (target);
    return EditionPictures::makeWay (written, target, volume.volumeName, volume.previewDiscId, [this] (auto& fresh, auto& there)
    {
        return others.makeWay (fresh, there, true);
    });
}

// Layers go by the names of their items, and a disc may call its own like those of a volume that the user has. With the volume's name.
static std::map<File, String> findLayersOfOthers (const String& volume)
{
    std::map<File, String> documents;

    for (const auto other : KorvaneDB::select ("SELECT v.volumeIdentifier, v.volumeName, p.productCategory, v.previewDiscId, v.productInfo, "
                                               "v.option FROM All_Products_Table v JOIN Products_Schema_Table p USING (productIdentifier) "
                                               "WHERE v.productInfo <> 0 AND v.volumeName <> ?", volume))
        if (const auto folder = LayeredDocuments::folderOf (ProductLine::named (other.text (2)).type, other.text (1));
            folder != File() && MadeForVolume::isUsers (other.text (3), other.integer (4), other.integer (5)))
            for (const auto row : KorvaneDB::select ("SELECT DISTINCT i.field1 FROM Products_Data_Table i JOIN Category_Info_Table c USING "
                                                     "(contentIdentifier) WHERE c.volumeIdentifier = ?", other.integer (0)))
                for (const auto& name : { row.text (0), LayeredDocuments::nameOf (row.text (0)) })    // bundles have whole names
                    documents.emplace (folder.getChildFile (Utilities::asFileName (name + ".qdf")), other.text (1));

    return documents;
}

// The patch has others than those that are there.
static bool hasOthers (const File& patch, const std::set<File>& documents)
{
    const desktop::WorkFolder work;
    std::set<File> copies;

    for (const auto& document : documents)
        copies.insert (work.get().getChildFile (document.getFileName()));

    return work.isThere()
        && KvApplyPatch::ExtractPatch (patch, { {}, {}, work.get(), {} }, [&] (auto& copy) { return copies.contains (copy); })
        && std::any_of (documents.begin(), documents.end(), [&] (auto& document)
           {
               return ! work.get().getChildFile (document.getFileName()).hasIdenticalContentTo (document);
           });
}

// Of a layered-image volume: they are kept apart, and stay when the volume is given up.
ProcedureStatus VolumeInstall::extractLayerPreviews()
{
    juce::Array folders { LayeredDocuments::folderOf (line.type, volume.volumeName) };
    juce::Array<File> patches;

    if (folders[0] != File())
        for (const auto& place : std::set { previews, findPictures() })
            patches.addArray (place.findChildFiles (File::findFiles, false, "*.pth"));

    if (patches.size() != 1)
        return ProcedureStatus::Success;

    report.tellStep ("Copying Layer Info...");
    const juce::ScopeGuard said { [&] { report.tellStep ({}); } };

    if (KorvaneDB::IsMultiProductLineVolume (volume.previewDiscId))
        folders.addIfNotAlreadyThere (LayeredDocuments::folderOf (LineRoles::secondHome, volume.volumeName));

    for (const auto& folder : folders)
        if (begun)
            begun->makes (KvApplyPatch::findFilesOf (patches[0], { {}, {}, folder, {} }));

    std::set<File> passedOver;
    String other;
    const juce::ScopeGuard telling { [&]
    {
        if (! passedOver.empty() && hasOthers (patches[0], passedOver))
            report.remark ("The layers of " + volume.volumeName + " are not complete, as " + other + " has pictures of the same names. To "
                           "have them, uninstall that, and install " + volume.volumeName + " again.");
    } };

    desktop::NotedWrites noted (*madeForAll, desktop::NotedWrites::replaced);
    noted.makeWay = [this] (auto& written, auto& target) { return makeWayBesideEdition (written, target); };

    for (const auto& folder : folders)
        if (KvApplyPatch::getUnpackedSize (patches[0], { {}, {}, folder, {} }) > folder.getBytesFreeOnVolume())
            return DiscCopy::reportNoRoom (report);

    const auto isOfOtherPack = findFilesOfOtherPacks();
    const Holders holders ({ made.getThing(), MadeForAllVolumes::name });
    std::optional<std::map<File, String>> ofOthers;
    const auto earlier = madeForAll->getFiles();
    const std::set<File> everMade (earlier.begin(), earlier.end());

    const auto isWanted = [&] (const File& document)
    {
        if (! document.hasFileExtension ("qdf") || desktop::isOrderInSight (document))    // nothing else is ever read there
            return false;

        if (document.existsAsFile() && everMade.contains (document) && ! madeForAll->maySuit (document) && ! holders.isHeld (document))
        {
            report.tellKept (document, {});    // the user has put another one in its place, and no download
            return false;
        }

        if (document.exists() && ! ofOthers)
            ofOthers = findLayersOfOthers (volume.volumeName);

        if (isOfOtherPack != nullptr && isOfOtherPack (document))
            other = "another pack";
        else if (document.exists() && ofOthers->contains (document))
            other = ofOthers->at (document);
        else
            return true;

        passedOver.insert (document);
        return false;
    };

    for (const auto& folder : folders)
        if (! KvApplyPatch::ExtractPatch (patches[0], { {}, {}, folder, {} }, isWanted))
        {
            if (juce::Thread::currentThreadShouldExit())
                return ProcedureStatus::UserCanceld;

            if (KvApplyPatch::ExtractPatch (patches[0], {}))    // it is sound, and only read this time
                return DiscCopy::reportUnwritten (report, patches[0], folder);

            report.tellLeftOut (patches[0]);
            return ProcedureStatus::Success;
        }

    hasLayers = true;
    return ProcedureStatus::Success;
}

ProcedureStatus VolumeInstall::makeOwned()
{
    auto status = ProcedureStatus::Failed;

    const bool isOwned = Databasefunc::Instance()->inTransaction ([&]
    {
        if (isNew)
            report.beginStep (1);

        status = store();

        if (status != ProcedureStatus::Success)
            return false;

        const auto category = KorvaneDB::getProdDetailOnVolume (volume.volumeName, volume.version).category;
        KorvaneDB::UpdateInstalledPreviewsType (volume.volumeName, volume.version, options.previewsType);

        MyProductsDB::noteDriveOf (volume, desktop::Drive::chosenAlone);

        if (! MyProductsDB::addMyProduct (volume, category))
            return false;

        if (hasLayers)
            KorvaneDB::updateQuilloraVolumeState (volume.volumeName, volume.version);

        return isNew || storeWhatOthersCanTake (line, catalogDocument);
    });

    return isOwned ? status : status == ProcedureStatus::Success ? ProcedureStatus::Failed : status;
}

// The previews play from the disc or the web.
ProcedureStatus VolumeInstall::importOnly()
{
    const auto status = store();

    if (status != ProcedureStatus::Success)
        return status;

    keepCatalogDocument();
    copyThumbnails (false);
    extractLayerPreviews();
    keep();

    if (hasLayers)
        KorvaneDB::updateQuilloraVolumeState (volume.volumeName, volume.version);

    return status;
}

// Thumbnails and pictures of discs go by the volume's number, and a disc may have any; without one they are the line's. Those of a volume
// that the user has stay, and its songs get no pictures from other discs. The line's own make way once all who brought them have gone. No
// place: the picture isn't taken.
File VolumeInstall::placeOf (const File& picture) const
{
    const auto name = picture.getFileName();
    const auto& product = volume.productName;
    const auto ofLine = NumberedPictures::folderOfLine (product).getChildFile (name);
    const auto own = NumberedPictures::ownFolder (product, volume.volumeName);
    const bool isOwn = NumberedPictures::areOf (product, volume.volumeName, volume.volumeNumber, name);
    const bool isForAll = NumberedPictures::areOfLine (product, name);
    bool isTaken = false;

    if (! isOwn && NumberedPictures::areForOwnSongs (product, name))
        return {};

    for (const auto other : KorvaneDB::select ("SELECT previewDiscId, productInfo, option, volumeName, volumeNumber FROM "
                                               "All_Products_Table JOIN Products_Schema_Table USING (productIdentifier) WHERE "
                                               "productCategory = ? AND volumeName <> ? AND productInfo <> 0", product, volume.volumeName))
        isTaken = isTaken || ((isForAll || NumberedPictures::areOf (product, other.text (3), other.integer (4), name))
                              && MadeForVolume::isUsers (other.text (0), other.integer (1), other.integer (2)));

    if (isOwn && (isTaken || own.isDirectory()))
        return own.getChildFile (name);

    const auto isLeft = [&] { return isForAll && ! Holders ({ made.getThing(), MadeForAllVolumes::name }).findFormer (ofLine).empty(); };
    return isTaken && ofLine.exists() && ! isLeft() ? File() : ofLine;
}

ProcedureStatus VolumeInstall::copyThumbnails (bool replaceExisting)
{
    desktop::NotedWrites noted (*madeForAll, desktop::NotedWrites::replaced);
    noted.makeWay = [this] (auto& written, auto& target) { return makeWayBesideEdition (written, target); };
    desktop::MadeFiles ofVolume (FilesOfOthers::getNameOfShared (made));
    auto status = ProcedureStatus::Success;
    const bool withPictures = line.store.hasPictures;
    const auto ofLine = NumberedPictures::folderOfLine (volume.productName);
    const auto isForAll = [this] (const File& file) { return NumberedPictures::areOfLine (volume.productName, file.getFileName()); };

    const auto copyFrom = [&] (const File& place, const DiscCopy::Filter& isWanted)
    {
        std::map<File, File> copies;    // by what lies on the disc
        std::set<File> places;

        for (const auto& file : place.findChildFiles (File::findFiles, true, "*", File::FollowSymlinks::no))
            if (const auto copy = file.isSymbolicLink() || ! isWanted (file) ? File() : placeOf (file); copy != File())
            {
                copies.emplace (file, copy);
                places.insert (copy);
            }
            else if (const auto there = ofLine.getChildFile (file.getFileName()); isForAll (file) && there.hasIdenticalContentTo (file))
                others.need (there, true);

        noteAsNew (places);

        for (const auto& [file, copy] : copies)
            try
            {
                const bool isOfOne = isForAll (file) || NumberedPictures::areForOwnSongs (volume.productName, copy.getFileName());
                noted.madeForOne = isOfOne ? &ofVolume : nullptr;
                desktop::copyFile (file, copy, {});
            }
            catch (const desktop::Error& error)
            {
                juce::Logger::writeToLog (String::fromUTF8 (error.what()));

                if (DiscCopy::isReadable (file))
                    status = DiscCopy::reportUnwritten (report, file, copy.getParentDirectory());
                else
                    report.tellLeftOut (file);
            }
    };

    const auto isMissing = [&] (const File& file) { return ! placeOf (file).existsAsFile(); };

    const auto isOfLine = [&] (const File& file)
    {
        return isThumbnailPack (file) ? replaceExisting || isMissing (file) : isDiscPicture (file)
            || (withPictures && file.hasFileExtension ("jpg"));
    };

    // Where the previews are one of several folders, the pictures lie above or beside them.
    const auto ofDisc = isOnLibraryDisc ? File() : findBelow (disc, "Korvane3");

    if (ofDisc.isDirectory())
        copyFrom (ofDisc, isOfLine);

    if (previews != ofDisc && ! previews.isAChildOf (ofDisc))
        copyFrom (findPictures(), isOfLine);

    if (isOnLibraryDisc && line.store.inCollections)
        copyFrom (previews.getParentDirectory().getParentDirectory(),
                  [&] (const File& file) { return isDiscPicture (file) && isMissing (file); });

    return status;
}

// Those that came in an archive.
void VolumeInstall::moveUnpackedThumbnails (const File& installed)
{
    auto packs = installed.findChildFiles (File::findFiles, true, "*.tpk", File::FollowSymlinks::no);
    packs.removeIf ([this] (auto& pack) { return ! made.contains (pack) || placeOf (pack) == File(); });

    for (const auto& pack : packs)
        try
        {
            const auto target = placeOf (pack);
            noteAsNew ({ target });

            if (! makeWayBesideEdition (pack, target))
                continue;

            desktop::move (pack, target);
            madeForAll->add (target);
        }
        catch (const desktop::Error& error)
        {
            juce::Logger::writeToLog (String::fromUTF8 (error.what()));
            report.tellLeftOut (pack);
        }
}
