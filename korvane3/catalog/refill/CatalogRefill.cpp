#include <korvane3/catalog/refill/CatalogRefill.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/import/CatalogImport.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/manager/FoundVolume.h>
#include <korvane3/catalog/packages/BroughtFiles.h>
#include <korvane3/catalog/packages/TemplateVolume.h>
#include <korvane3/catalog/install/InstalledSinceBackup.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/ProgramFolders.h>
#include <kit/database/CatalogDatabase.h>
#include <kit/dialogs/CatalogProgressWindow.h>
#include <kit/dialogs/PatientWork.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/SameName.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

ProductRestoreThread::ProductRestoreThread (std::vector<SavedDocument> toImport) : KvThread (" "), documents (std::move (toImport))
{
    filtersOfOthers.bytes = 256 << 20;
}

// Who shares the catalog folder can lay as many documents there as he likes, and what they have brought stays. No library is half as large.
bool ProductRestoreThread::isFull()
{
    constexpr int mostVolumes = 20'000;
    const double pages = KorvaneDB::integerOf (SqlStatement ("PRAGMA page_count")),
                 bytesOfPage = KorvaneDB::integerOf (SqlStatement ("PRAGMA page_size"));
    return pages * bytesOfPage > mostMegabytes * 1e6
        || KorvaneDB::integerOf (SqlStatement ("SELECT count (*) FROM All_Products_Table")) > mostVolumes;
}

void ProductRestoreThread::run()
{
    const auto count = (int) documents.size();

    for (int i = 0; i < count && ! threadShouldExit(); ++i)
    {
        const auto& document = documents[(size_t) i];

        if (! document.isOnlyUsers() && isFull())
        {
            ++numLeftOut;
            continue;
        }

        if (window != nullptr)
        {
            window->setLeftMessage ("Updating " + String (i + 1) + " of " + String (count) + " products", 0);
            window->setLeftMessage ("Updating " + document.volume, 1);
            window->setProgress (double (i) / count, 0);
            window->setProgress (0, 1);
        }

        if (Databasefunc::Instance()->inTransaction ([&] { return restore (document); }))
            Utilities::WriteToPBLogFile (document.file);
        else if (! threadShouldExit())
            failedVolumes.add (document.volume);
    }
}

static File usualFolderOf (const SavedDocument& document)
{
    return document.file.getParentDirectory().getSiblingFile (document.getDiscId());
}

static File folderOf (const SavedDocument& document)
{
    String folder;
    auto option = kPreviewsOnWeb;
    MyProductsDB::getPreviewLocation (document.volume, document.version, folder, option);
    return File::isAbsolutePath (folder) ? File (folder) : usualFolderOf (document);
}

bool ProductRestoreThread::restore (const SavedDocument& document)
{
    const auto show = [this] (double fraction) { if (window != nullptr) window->setProgress (fraction, 1); };

    CatalogImport volume;
    const auto filters = SavedDocument::filtersOf (document.file);
    const bool isCovered = filtersOfOthers.covers (desktop::SharedFile (filters));

    if (volume.read (document.file, isCovered ? filters : File()) != ProcedureStatus::Success
         || volume.store (show) != ProcedureStatus::Success)
        return false;

    if (volume.hasDamagedFilters())
        volumesWithoutFilters.add (document.volume);

    KorvaneDB::setProductStateOnProductCategory (document.product, kSomethingInstalled);

    // A download may be called like any volume, but doesn't take the place of one that he had.
    const auto saved = ownership.find (document.getDiscId());
    const bool wasUsers = saved != ownership.end() && ! saved->second.isCarried
                       && (saved->second.state == kVolumeOwned || saved->second.state == kVolumeWithoutPreviews);

    if (wasUsers || ! KorvaneDB::IsTzDVolume (document.volume, document.version))
        return own (document) && (ProductLine::named (document.product).kind != ItemKind::project
                                   || restoreTemplates (document.getDiscId(), folderOf (document)));

    KorvaneDB::SetVolumeState (document.getDiscId(), kVolumeDownloaded);
    return true;
}

// Any document of a catalog from elsewhere can be called like a folder of the user's.
bool ProductRestoreThread::arePreviewsIn (const File& folder, const String& previewDiscId)
{
    if (! ofPackages)
        ofPackages = BroughtFiles::ofPackages();

    return MadeForVolume::arePreviewsIn (folder, previewDiscId, *ofPackages);
}

bool ProductRestoreThread::own (const SavedDocument& document)
{
    const auto disc = document.getDiscId();
    const auto usualFolder = usualFolderOf (document);
    const auto saved = ownership.find (disc);

    if (saved == ownership.end() || ! saved->second.isCredible())    // then its previews tell
    {
        const auto found = FoundVolume::withDisc (disc);
        const auto ownFolder = ProductLine::named (document.product).store.ownFolder;
        return ! found || leadsElsewhere (usualFolder)
            || ! (ownFolder != nullptr ? ownFolder (document.volume).isDirectory() : arePreviewsIn (usualFolder, disc))
            || found->ownIn (usualFolder);
    }

    const auto& [state, option, folder, previewsType, isCarried] = saved->second;

    if (state == kVolumeWithPreviews)
        KorvaneDB::SetVolumeState (disc, state);

    if (state == kVolumeCatalogued || state == kVolumeWithPreviews)    // the option tells whether he had it: see findFormerVolume
        return KorvaneDB::execute ("UPDATE All_Products_Table SET option = ? WHERE previewDiscId = ? AND productInfo = ?", option, disc,
                                   state);

    if (state != kVolumeOwned && state != kVolumeWithoutPreviews)
        return true;

    MyProductData volume;
    volume.volumeName = document.volume;
    volume.version = document.version;
    volume.option = option;

    // The catalog folder may have been carried elsewhere; a drive that is only unplugged keeps its volumes.
    const bool isInUsual = folder.isNotEmpty() && ! File (folder).isDirectory() && usualFolder.isDirectory() && ! leadsElsewhere (usualFolder);
    volume.catalogFolder = isInUsual ? usualFolder.getFullPathName() : folder;

    if (isCarried)    // textures and looks lie elsewhere, and can be the user's, too
    {
        const auto place = File::isAbsolutePath (volume.catalogFolder) ? File (volume.catalogFolder) : usualFolder;

        if (File::isAbsolutePath (volume.catalogFolder) && place.isDirectory() && ! arePreviewsIn (place, disc))
            return true;

        MadeForVolume::noteAsFound (place, disc);
    }

    KorvaneDB::UpdateInstalledPreviewsType (volume.volumeName, volume.version, previewsType);
    return MyProductsDB::addMyProduct (volume, state == kVolumeOwned ? String() : document.product);
}

// A volume that the catalog has: the download that stood in its place may be gone, or an update may have changed its document.
static void refresh (const SavedDocument& document, std::set<String>& volumesInUse)
{
    const auto disc = document.getDiscId();
    juce::StringPairArray known;

    for (auto* key : { "volumeName", "version", "productGroupId" })
        known.set (key, {});

    KorvaneDB::GetVolumeAttributes (disc, known);

    if (known["volumeName"].isEmpty())
        return;

    if (KorvaneDB::getProductStateOnProductCategory (document.product) == kNothingInstalled)
        KorvaneDB::setProductStateOnProductCategory (document.product, kSomethingInstalled);

    if (KorvaneDB::IsTzDVolume (known["volumeName"], known["version"]))
        return;

    if (volumesInUse.insert (known["volumeName"]).second)
        KorvaneDB::SetVolumeState (disc, kVolumeCatalogued);

    if (document.groupId != -1 && document.groupId != known["productGroupId"].getIntValue())
    {
        juce::StringPairArray changed;
        changed.set ("productGroupId", String (document.groupId));
        KorvaneDB::SetVolumeAttributes (disc, changed);
    }

    if (! MyProductsDB::IsMultiProductLineVolumeIsInUse (disc, known["volumeName"]))
    {
        MyProductData identity;
        identity.previewDiscId = disc;
        identity.option = kPreviewsOnWeb;
        MyProductsDB::UpdateMultiProductLineVolume (identity, kVolumeCatalogued);
    }
}

// Others may have put documents into the catalog folder since, and called what these describe like something that the user has, or had before
// his catalog was lost. They never come in: much of what belongs to a volume is found by its name alone.
static void leaveOutNamesakes (std::vector<SavedDocument>& missing)
{
    const auto ownership = SavedOwnership::read();
    std::set<String> volumes, discs;    // in all forms

    const auto findOwn = [&] (const SavedDocument& document)
    {
        const auto saved = ownership.find (document.getDiscId());
        return saved != ownership.end() && ! saved->second.isCarried ? &saved->second : nullptr;
    };
    const auto addNames = [&] (const String& volume, const String& disc)
    {
        volumes.merge (desktop::formsOf (volume));
        discs.merge (desktop::formsOf (disc));
    };

    for (const auto& volume : MyProductsDB::getMyProducts())    // a download has a folder of its name where others have that of their disc
        addNames (volume.volumeName, volume.isDownloaded ? volume.volumeName : volume.previewDiscId);

    for (const auto& document : missing)
        if (const auto* saved = findOwn (document);
            saved != nullptr && (saved->state == kVolumeOwned || saved->state == kVolumeWithoutPreviews))
            addNames (document.volume, document.getDiscId());

    // Saved work would take the volume of another disc for one that he has uninstalled.
    std::map<String, String> uninstalled;    // the disc, by all forms of the volume's name

    for (const auto row : KorvaneDB::select ("SELECT volumeName, previewDiscId FROM All_Products_Table WHERE option = ? AND previewDiscId <> ''",
                                             (int) kPreviewsOnWeb))
        for (const auto& form : desktop::formsOf (row.text (0)))
            uninstalled[form] = row.text (1);

    const auto takesPlaceOfFormer = [&] (const SavedDocument& document)
    {
        return ! document.isOnlyUsers() && std::ranges::any_of (desktop::formsOf (document.volume), [&] (auto& form)
        {
            const auto former = uninstalled.find (form);
            return former != uninstalled.end() && former->second != document.getDiscId();
        });
    };

    std::erase_if (missing, [&] (auto& document)
    {
        const auto isAmong = [] (auto& names, const String& name)
        {
            const auto forms = desktop::formsOf (name);
            return name.isNotEmpty() && std::any_of (forms.begin(), forms.end(), [&] (auto& form) { return names.contains (form); });
        };

        return findOwn (document) == nullptr && (isAmong (volumes, document.volume) || isAmong (discs, document.getDiscId())
                                                   || takesPlaceOfFormer (document));
    });
}

// A server can take minutes for all of them, and no window stands yet. Who doesn't wait for them only lacks what has come there since.
static std::vector<SavedDocument> findDocuments()
{
    using Documents = std::vector<SavedDocument>;
    const File catalog (Utilities::getDefaultKorvane3CatalogPath());
    const auto find = [folders = std::vector { catalog, Utilities::getCatalogLocation().getChildFile ("catalog") }]
    {
        return SavedDocument::findIn (folders);
    };

    if (! desktop::hasServer (catalog))
        return find();

    return Utilities::doUnlessGivenUp<Documents> ("Looking for new products", [find] (auto&) { return find(); }).value_or (Documents());
}

void checkAndUpdateIfProductNeedToRestore()
{
    std::vector<SavedDocument> missing;
    std::set<String> volumesInUse;    // asked for once: a volume can have thousands of versions

    for (const auto row : KorvaneDB::select (SqlStatement ("SELECT DISTINCT volumeName FROM All_Products_Table WHERE productInfo >= 0")))
        volumesInUse.insert (row.text (0));

    for (auto& document : findDocuments())
        if (document.isToBeImported())
            missing.push_back (std::move (document));
        else if (document.isUsable())
            refresh (document, volumesInUse);

    if (missing.empty())
        return;

    leaveOutNamesakes (missing);

    if (! missing.empty() && ProductRestoreThread::isFull())    // he has been told
        std::erase_if (missing, [] (auto& document) { return ! document.isOnlyUsers(); });

    if (missing.empty())
        return;

    ProductRestoreThread thread (std::move (missing));
    KvCatalogProgressWindow window;
    window.setNumberOfProgressBars (2);
    window.setThread (&thread);
    thread.setProgressBarHandler (&window);
    window.runThread();

    const auto tell = [] (const String& trouble, const juce::StringArray& volumes)
    {
        if (! volumes.isEmpty())
            Utilities::showErrorMessageDialog (TzDialogNotification,
                                               trouble + " Please install them again from their discs:\n" + volumes.joinIntoString (", "));
    };

    tell ("These products could not be restored.", thread.failedVolumes);
    tell ("These products are back without their filters, which are damaged.", thread.volumesWithoutFilters);

    if (thread.numLeftOut > 0)
        Utilities::showErrorMessageDialog (TzDialogNotification, String (thread.numLeftOut) + " products that others have put into the "
                                                                 "catalog folder are left out, as there are too many of them.");
}
