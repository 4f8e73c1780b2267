/*
 * Builds the lists of volumes, folders, presets and installed fonts that the browser shows for
 * text. ofVolume picks a source by the volume's name, and GetChildItems goes on from a folder: an
 * empty kind means that the catalog holds it, a filled one that presetPath is a folder on this
 * machine. New records are copied from one like them, so volume and font pass down from a folder
 * to its contents. Both ways end in withPreviews, which finds the packages of the presets.
 * FontFolders keeps the opened folders as a stack and lists the one on top.
 */
#include <korvane3/products/type/FontLists.h>
#include <korvane3/catalog/Listings.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/TrueTypeFonts.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/records/ParentEntry.h>
#include <korvane3/data/records/TzDownloadProductData.h>
#include <korvane3/downloads/DownloadListings.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/TextureImporter.h>
#include <korvane3/products/type/FontLayout.h>
#include <kit/ProductNumbers.h>

using juce::File;
using juce::String;
using Record = LettrifyProductData;

namespace
{
    // As the kind of a folder this equals no entry of libraries, and addPackages relies on that:
    // findLibrary then gives null, which marks the folder as one with looks of a catalog font.
    constexpr auto fontKinds = "tzfont;myfont";

    // The volumes that are folders on this machine
    struct Library
    {
        // kind is the extension of the packages as well as a key for findLibrary. The suffix
        // begins with a space because it is joined to a folder's name: "My" and " Layouts" give
        // "My Layouts".
        const char *volume, *kind, *folderSuffix;
        int status;                         // of its packages
        bool holdsTexts;                    // they can join the batch list
    };

    constexpr Library libraries[]
    {
        { gFontTextureFolderName,   "tzTexture",  " Textures",       Record::texture,  false },
        { gFontLayoutFolderName,    "tzlayout",   " Layouts",        Record::myLayout, true },
        { gMyFontsPresetFolderName, "myfont",     " My Font",        Record::my,       true },
        { gFontPatternFolderName,   "tzPattern",  " Patterns",       Record::pattern,  false },
        { gFontGradientFolderName,  "tzgradient", " Gradient",       Record::my,       false },
        { gGradientMatteFolderName, "tzgramatte", " Gradient Matte", Record::my,       false }
    };

    // The member pointer lets one search serve for volume and for kind. The result points into the
    // constant table and is null when nothing matches.
    const Library* findLibrary (const String& text, const char* Library::* what)
    {
        const auto found = std::find_if (std::begin (libraries), std::end (libraries),
                                         [&] (auto& library) { return text == library.*what; });
        return found != std::end (libraries) ? found : nullptr;
    }

    // The cast is unchecked, so it may be used just on lists whose items hold a
    // LettrifyProductData.
    Record& recordOf (const KvBatchItemDS* item)    { return static_cast<Record&> (*item->productData); }

    // With all that the other one says of its volume and its font.
    Record& add (KvBatchItems& items, const Record& like, const String& id, const String& name, bool isFolder)
    {
        // The copy brings volume, version and font along, and the lines below reset what belongs
        // to a single item. The list owns the new item, so the returned reference holds as long as
        // the item stays in it.
        auto& record = static_cast<Record&> (*(items.add (new KvBatchItemDS())->productData = like.createCopy()));
        record.itemId = id;
        record.itemName = name;
        record.itemType = record.description = record.keywords = {};
        record.itemIdentifier = record.containerState = 0;
        record.isFolder = isFolder;
        record.package = File();
        // A model that is no folder leaves the parent empty; getTypicalLook makes use of this for
        // the user's folders.
        record.parentFolderId = like.isFolder ? like.itemId : String();
        return record;
    }

    Record& addFolder (KvBatchItems& items, const Record& like, const File& folder, const String& id, const String& name,
                       const String& kind, int status)
    {
        auto& record = add (items, like, id, name, true);
        record.presetPath = folder.getFullPathName() + File::getSeparatorString();
        record.kind = kind;
        record.statusInfo = status;
        return record;
    }

    Record volumeNamed (const String& name, const String& displayName, const String& version)
    {
        Record volume;
        volume.setVolumeProperties (name, displayName, version);
        return volume;
    }

    //---- Folders on this machine

    std::vector<Record> listNamesakes (const Record& folder);

    // Others can call a volume like a font of the user's, and all of one name list the looks that he has saved. Each keeps its letters.
    Record findFontWith (const String& letters, const Record& folder, std::optional<std::vector<Record>>& namesakes)
    {
        // The folder's own font is tried first, and the catalog is asked for other versions of the
        // volume only if that fails. The optional then keeps the answer, even an empty one, for
        // the remaining packages of the folder. Letters are taken into copies, so a failed try
        // leaves the folder's record alone.
        if (auto font = folder; font.takeLettersFrom (letters))
            return font;

        if (! namesakes)
            namesakes = listNamesakes (folder);

        for (auto font : *namesakes)
            if (font.takeLettersFrom (letters))
                return font;

        return folder;
    }

    void addPackages (KvBatchItems& items, const Record& folder)
    {
        const auto* library = findLibrary (folder.kind, &Library::kind);
        const File place (folder.presetPath);
        std::optional<std::vector<Record>> namesakes;

        for (const auto& file : PresetUtilities::findPackages (place, folder.kind))
        {
            // A layout has a font of its own.
            const auto layout = file.hasFileExtension ("tzlayout") ? FontLayout::readRecord (file) : nullptr;
            const TextureImporter package (file);

            // Without a library these are looks of a font, and a package that isn't sound is left
            // out.
            if (library == nullptr && ! package.isSound())
                continue;

            const auto id = file.getFileNameWithoutExtension();
            // Textures and patterns carry their name in another attribute than the rest. If it is
            // empty, the file's name without its extension is shown.
            const auto* nameOfKind = file.hasFileExtension ("tzTexture;tzPattern") ? "DisplayName" : "presetName";
            const auto name = package.getInfo().getStringAttribute (nameOfKind);
            const auto letters = package.getInfo().getStringAttribute (originOfLetters);

            if (layout != nullptr)
                layout->takeLettersFrom (letters);

            auto& record = add (items, layout != nullptr ? *layout : findFontWith (letters, folder, namesakes), id,
                                name.isNotEmpty() ? name : id, false);
            record.package = file;
            record.presetPath = folder.presetPath;
            record.description = package.getInfo().getStringAttribute ("description");
            record.keywords = package.getInfo().getStringAttribute ("keywords");
            // Looks, layouts and drafts take the status of their folder, other packages that of
            // their library. A texture under "Downloaded" is thus Record::texture although its
            // folder is Record::downloaded, while one under "Draft" is Record::draft.
            const bool isAsItsFolder = library == nullptr || folder.isLayout() || folder.statusInfo == Record::draft;
            record.statusInfo = isAsItsFolder ? folder.statusInfo : library->status;
            items.getLast()->canBeAdded = library == nullptr || library->holdsTexts;
        }
    }

    // Goes down one level. The folders found there inherit kind and status, so they are read by
    // the same rules once they are opened.
    void addContents (KvBatchItems& items, const Record& folder)
    {
        addPackages (items, folder);

        for (const auto& below : PresetUtilities::findFolders (File (folder.presetPath)))
            addFolder (items, folder, below, below.getFileName(), below.getFileName(), folder.kind, folder.statusInfo);
    }

    // Those that hold something, the usual ones first, and what the user has put beside them.
    void addFoldersOf (KvBatchItems& items, const Library& library)
    {
        struct Usual { const char* name; int status, ofLayouts; };
        static constexpr Usual usual[] { { "Standard", Record::standard, Record::standard }, { "My", Record::my, Record::myLayout },
                                         { "Downloaded", Record::downloaded, Record::downloadedLayout },
                                         { "Community", Record::community, Record::communityLayout },
                                         { "Draft", Record::draft, Record::draft } };

        // The result is a place in usual, and the sort below compares these places: "Standard"
        // comes first and "Draft" fifth. Other folders share the end of the table, and the stable
        // sort keeps them in the order in which they were found.
        const auto find = [] (const File& folder) {
            return std::find_if (std::begin (usual), std::end (usual),
                                 [&] (auto& u) { return folder.getFileName().equalsIgnoreCase (u.name); });
        };
        const auto place = PresetUtilities::GetPathOnExtension (library.kind);
        auto folders = PresetUtilities::findFolders (place);
        std::stable_sort (folders.begin(), folders.end(), [&] (auto& a, auto& b) { return find (a) < find (b); });

        for (const auto& folder : folders)
            if (const auto* known = find (folder); ! PresetUtilities::findPackages (folder, library.kind, true).empty())
            {
                const auto id = folder.getFileName() + library.folderSuffix;
                const bool isOfLooks = library.volume == String (gMyFontsPresetFolderName);
                // The id is made from the folder's name, the shown name can differ: among the
                // looks "My" has the id "My My Font" but shows gMyFontsPresetFolderName, and
                // "Draft" shows "Drafts Bin" in every library. Others show their id, such as
                // "Standard Textures".
                const auto name = known != std::end (usual) && known->status == Record::draft ? "Drafts Bin"
                                : isOfLooks && known != std::end (usual) && known->status == Record::my ? gMyFontsPresetFolderName : id;
                // The same folder name has another status among layouts: "My" gives
                // Record::myLayout there and Record::my among textures. A name that isn't in the
                // table gives otherStatus.
                const int status = known == std::end (usual) ? Record::otherStatus
                                 : library.status == Record::myLayout ? known->ofLayouts : known->status;
                addFolder (items, volumeNamed (library.volume, library.volume, "1"), folder, id, name, library.kind, status);
            }

        // Packages that lie directly in the library's place, beside the folders, come last. The
        // record made here is just their model and isn't listed itself.
        auto whole = volumeNamed (library.volume, library.volume, "1");
        whole.presetPath = place.getFullPathName() + File::getSeparatorString();
        whole.kind = library.kind;
        whole.statusInfo = library.status;
        addPackages (items, whole);
    }

    //---- The catalog

    // Its TrueType fonts are listed with all others.
    std::unique_ptr<KvBatchItems> downloadedFolder (const String& volume, const String& version, const String& folder)
    {
        auto downloads = KorvaneDB::GetTzDContentsOnVolume (KorvaneDB::contentTypes, {}, volume, version);
        auto items = std::make_unique<KvBatchItems>();

        // For the volume itself the first query is the answer. For a folder, its items only tell
        // which packages to ask; each package is asked once, and what it has in the folder takes
        // the place of the volume's items.
        if (folder != volume)
        {
            juce::StringArray packages;    // any may say that it belongs to the volume

            for (const auto* item : *downloads)
                packages.addIfNotAlreadyThere (item->productData->qffFileName);

            downloads->clear();

            for (const auto& package : packages)
                for (const auto below = KorvaneDB::GetTzDownloadFolderItems (package, folder); ! below->isEmpty();)
                    downloads->add (below->removeAndReturn (0));
        }

        // Downloads come as another type and are turned into a Record here, because recordOf casts
        // to that type without a check.
        for (const auto* item : *downloads)
            if (const auto& download = static_cast<const TzDownloadProductData&> (*item->productData);
                ! download.itemType.containsIgnoreCase ("ttf"))
            {
                auto& record = add (*items, volumeNamed (volume, download.volumeDisplayName, version), download.itemId, download.itemName,
                                    download.isFolder);
                record.CopyFromTzDProductData (download);
                record.itemType = download.itemType;
                record.description = download.description;
                record.keywords = download.keywords;
                record.qffFileName = download.qffFileName;
                record.parentFolderId = folder;
                record.isDownloadedContent = true;
            }

        return items;
    }

    std::unique_ptr<KvBatchItems> catalogFolder (const String& volume, const String& version, const String& folder)
    {
        if (KorvaneDB::IsTzDVolume (volume, version))
            return downloadedFolder (volume, version, folder);

        auto items = KorvaneDB::getContents (kTzFonts, volume, version, { .folder = folder });
        KorvaneDB::setKeywords (*items, volume, version);
        return items;
    }

    // The user's own looks have the font of this one.
    Record getTypicalLook (const KvBatchItems& items)
    {
        // Takes the first preset that is neither a folder nor a TrueType font, or else the last
        // item. The list must therefore hold something, which both callers test beforehand.
        const auto preset = std::find_if (items.begin(), items.end(),
                                          [] (auto* item) { return ! recordOf (item).isFolder && ! recordOf (item).isTrueTypeFont(); });
        auto look = recordOf (preset != items.end() ? *preset : items.getLast());
        // Keeps add from entering the look as the parent of the folders that are modelled on it.
        look.isFolder = false;
        return look;
    }

    // The same folder, as other versions of its volume have it.
    std::vector<Record> listNamesakes (const Record& folder)
    {
        std::vector<Record> found;

        // The folder's own version is passed over, since findFontWith has tried it already.
        // addFolder needs a list to add to, so the catalog's own serves for that; push_back copies
        // the record before the list goes.
        for (const auto& volume : KorvaneDB::getInstalledVolumes (ProductNames::getProductNameOnProductType (kTzFonts)))
            if (volume.volumeName == folder.volumeName && volume.version != folder.volumeVersion)
                if (const auto items = catalogFolder (volume.volumeName, volume.version, volume.volumeName); ! items->isEmpty())
                    found.push_back (addFolder (*items, getTypicalLook (*items), File (folder.presetPath), folder.itemId, folder.itemName,
                                                folder.kind, folder.statusInfo));

        return found;
    }

    void addOwnFolders (KvBatchItems& items)
    {
        const auto like = getTypicalLook (items);

        const auto addOwn = [&] (const char* folder, const char* id, const char* name, int status)
        {
            addFolder (items, like, PresetUtilities::GetFolderOfLooks (like.volumeName, folder), id, name, fontKinds, status);
        };

        // These four are listed even when they are empty, unlike the folders further down. The
        // community folder has an id of its own, by which the cell's menu tells that it holds no
        // text for the batch list.
        addOwn ("My", "My", "My Tz Fonts", Record::my);
        addOwn ("Downloaded", "Downloaded", "Downloaded Tz Fonts", Record::downloaded);
        addOwn ("Community", FontLists::communityFonts, "Community Tz Fonts", Record::my);
        addOwn ("Draft", "Draft", "Drafts Bin", Record::draft);

        // Whoever sorts his looks may make others.
        const juce::StringArray usual { "Standard", "My", "Downloaded", "Community", "Draft" };

        for (const auto& folder : PresetUtilities::findFolders (presetFolderOf (like.volumeName).getParentDirectory()))
            if (const auto name = folder.getFileName(); ! usual.contains (name)
                 && ! PresetUtilities::findPackages (folder, fontKinds, true).empty())
                addFolder (items, like, folder, name, name, fontKinds, Record::my);
    }

    void addTrueTypeFonts (KvBatchItems& items)
    {
        for (const auto& font : KorvaneDB::GetContentsForTTFItems())
            if (File::isAbsolutePath (font.sourceFolder))    // the catalog also knows those of volumes that the user hasn't got
            {
                auto& record = add (items, volumeNamed (font.volumeName, font.volumeName, font.version), font.itemId, font.name, false);
                record.itemType = "ttf";
                record.takeFont (font);
            }
    }

    void addAllVolumes (KvBatchItems& items)
    {
        const auto addVolume = [&] (const String& name, const String& shown, const String& version)
        {
            // The kind stays empty and the id is the volume's name. By these two GetChildItems
            // recognises a volume and hands it to ofVolume.
            addFolder (items, volumeNamed (name, shown, version), presetFolderOf (name), name, shown, {}, Record::standard);
        };

        for (const auto& volume : KorvaneDB::getInstalledVolumes (ProductNames::getProductNameOnProductType (kTzFonts)))
            addVolume (volume.volumeName, volume.volumeDisplayName, volume.version);

        // Nothing else would lead to the looks that were saved for installed fonts, and to layouts.
        const auto holds = [] (const File& folder, const char* kind) { return ! PresetUtilities::findPackages (folder, kind, true).empty(); };
        const bool hasOwn = holds (PresetUtilities::GetMyFontsPresetsPath(), gMyFontFileExtn);

        // With no volume installed and nothing saved, the list stays empty. A single look of the
        // user's, or one layout in "My", is enough to bring the entries below.
        if (items.isEmpty() && ! hasOwn && ! holds (PresetUtilities::GetFontLayoutDirectory().getChildFile ("My"), "tzlayout"))
            return;

        addVolume (FontLists::openTypeFonts, FontLists::openTypeFonts, {});
        addVolume (gFontLayoutFolderName, gFontLayoutFolderName, "1");
        addVolume (gFontTextureFolderName, gFontTextureDisplayName, "1");

        if (hasOwn)
            addVolume (gMyFontsPresetFolderName, gMyFontsPresetFolderName, "1");
    }

    // The package is its own preview.
    std::unique_ptr<KvBatchItems> withPreviews (std::unique_ptr<KvBatchItems> items)
    {
        PresetUtilities::PackageSearch presets;

        for (auto* item : *items)
        {
            auto& record = recordOf (item);

            // Installed fonts have no package to look for and get just the option.
            if (! record.isTrueTypeFont())
            {
                record.package = record.getPreset (presets);
                record.catalogFolder = record.package.getFullPathName();
            }

            record.option = kPreviewsInstalled;
        }

        return items;
    }
}

// The fixed names are tested before the catalog, so an installed volume that bore one of them
// would not be reached. Any other name is looked up in the catalog; if that has nothing, the list
// stays empty and the user's folders aren't added either.
std::unique_ptr<KvBatchItems> FontLists::ofVolume (const String& name, const String& version)
{
    auto items = std::make_unique<KvBatchItems>();

    if (name == showAll)
        addAllVolumes (*items);
    else if (name == openTypeFonts)
        addTrueTypeFonts (*items);
    else if (const auto* library = findLibrary (name, &Library::volume))
        addFoldersOf (*items, *library);
    else if (items = catalogFolder (name, version, name); ! items->isEmpty())
    {
        addOwnFolders (*items);
        SortItems (*items);
    }

    return withPreviews (std::move (items));
}

std::unique_ptr<KvBatchItems> FontLists::GetChildItems (const Record& folder)
{
    // A volume has its own name as its id and goes through ofVolume, which adds the user's folders
    // and sorts. A folder further down in the catalog gets its bare contents.
    if (folder.kind.isEmpty())
        return folder.itemId == folder.volumeName ? ofVolume (folder.volumeName, folder.volumeVersion)
                                                  : withPreviews (catalogFolder (folder.volumeName, folder.volumeVersion, folder.itemId));

    auto items = std::make_unique<KvBatchItems>();
    addContents (*items, folder);
    return withPreviews (std::move (items));
}

std::unique_ptr<KvBatchItems> FontLists::GetItemsBelow (const Record& folder)
{
    // A damaged catalog can have a folder within itself, and a stranger's disc thousands, each in the one before.
    int foldersLeft = 300;
    std::set<String> seen;
    auto leaves = std::make_unique<KvBatchItems>();

    const std::function<void (const Record&)> gather = [&] (const Record& each)
    {
        const bool isOfUser = each.kind.isNotEmpty();    // a folder on this machine, however many there are

        // A folder that was seen before costs nothing, because insert is tested first. Folders on
        // this machine skip the countdown; of the catalog's, 300 are opened, the first one
        // included if it is such a folder, and the next brings the counter to -1 and is passed
        // over.
        if (seen.insert (each.presetPath + each.itemId).second && (isOfUser || --foldersLeft >= 0))
            for (const auto children = GetChildItems (each); ! children->isEmpty();)
            {
                // child owns the folder's record while gather works on a reference to it, and
                // deletes it afterwards. Leaves change owner instead, so they outlive the list
                // they came from.
                std::unique_ptr<KvBatchItemDS> child (children->removeAndReturn (0));

                if (child->productData->isFolder)
                    gather (recordOf (child.get()));
                else
                    leaves->add (child.release());
            }
    };

    gather (folder);
    return leaves;
}

void FontLists::SortItems (KvBatchItems& items)
{
    using Test = bool (*) (const KvBatchItemDS*);
    static constexpr Test leaders[] { [] (auto* item) { return ! recordOf (item).isFolder && ! recordOf (item).isTrueTypeFont(); },
                                      [] (auto* item) { return recordOf (item).isTrueTypeFont(); },
                                      [] (auto* item) { return recordOf (item).isFolder; } };

    // Brings one item of each sort to the front: a preset, a TrueType font, a folder. From folder
    // A, folder B, font, preset the first swap makes preset, B, font, A, the second preset, font,
    // B, A, and the third finds B in place. If a sort isn't there, its place keeps what it has.
    for (int place = 0; place < std::min (items.size(), (int) std::size (leaders)); ++place)
        if (const auto found = std::find_if (items.begin() + place, items.end(), leaders[place]); found != items.end())
            items.swap (place, (int) (found - items.begin()));

    // An index of -1 moves the folder to the end. This comes after the swaps, which could
    // otherwise take it away from there.
    if (const auto drafts = std::find_if (items.begin(), items.end(),
                                          [] (auto* item) { return recordOf (item).itemId.equalsIgnoreCase ("Draft Fonts"); });
        drafts != items.end())
        items.move ((int) (drafts - items.begin()), -1);
}

//---- Folders

void FontFolders::show (const String& volume, const String& version)
{
    volumeName = volume;
    volumeVersion = version;
    // The opened folders belong to the volume shown before, and list would go on showing the last
    // of them.
    folders.clear();
}

// True means that the item was a folder or the way back, false that it is neither and the stack is
// unchanged. The way back is accepted even when there is nothing left to pop.
bool FontFolders::open (const Record& item)
{
    if (item.isFolder)
        folders.push_back (item);
    else if (! ParentEntry::is (item))
        return false;
    else if (! folders.empty())
        folders.pop_back();

    return true;
}

std::unique_ptr<KvBatchItems> FontFolders::list() const
{
    // Null means that no volume has been chosen; an empty volume gives an empty list.
    if (folders.empty())
        return volumeName.isNotEmpty() ? FontLists::ofVolume (volumeName, volumeVersion) : nullptr;

    auto items = FontLists::GetChildItems (folders.back());
    // The way back goes in front of the contents, even if there are none, so a folder can be left
    // again. The volume itself gets no such entry.
    auto& back = *(items->insert (0, new KvBatchItemDS())->productData = std::make_unique<Record>());
    back.itemId = back.itemName = ParentEntry::id;
    return items;
}
