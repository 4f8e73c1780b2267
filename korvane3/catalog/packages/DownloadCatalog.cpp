/*
 * Keeps the rows that the catalog has of packages and training videos: installing, removing,
 * looking up and moving them. An install goes through InstallDownloadedContent, which checks the
 * contents, then clears the old rows, writes new ones through a RowWriter and links folders to
 * their children, in one transaction. Old row numbers must be read before the removal, and filters
 * added before the items that refer to them. What follows from a change, such as volume states and
 * the notes of InstalledPackage on removal, partly waits until the transaction has succeeded. Rows
 * belong together by qff_file_name, the package's key with its extension.
 */
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/catalog/import/FilterTreeWriter.h>
#include <korvane3/catalog/install/DiscIdentity.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/packages/InstalledPackage.h>
#include <korvane3/catalog/packages/TemplateVolume.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/LineRoles.h>
#include <toolkit/ForeignName.h>

using Content = TzDownloadParserContent;
using juce::File;
using juce::String;

static bool inTransaction (const std::function<bool()>& work)    { return Databasefunc::Instance()->inTransaction (work); }
// Stops at the first write that fails, so nothing further is tried before the transaction is given
// up. An empty list counts as success.
static bool all (const auto& list, const auto& write)            { return std::all_of (list.begin(), list.end(), write); }

bool KorvaneDB::IsDownloadedContentExistsInDB (const String& packageFile)
{
    return exists ("SELECT 1 FROM Tz_Download_Contents WHERE qff_file_name = ? LIMIT 1", packageFile);
}

// Looks for an exact name first, among the fonts of the contents, and then for fonts whose names
// differ but lead to the same preset folder. The second pass needs the names gathered in the
// first, along with the volumes that the caller names.
String KorvaneDB::findFontOfUser (const std::vector<TzDownloadParserContent>& contents, const std::set<String>& volumes)
{
    const auto line = ProductNames::getProductNameOnProductType (LineRoles::fonts);

    std::set<String> named (volumes);

    for (const auto& content : contents)
        if (const auto font = content.columns["VID"]; content.columns["type2"] == line && font.isNotEmpty())
        {
            if (IsTzDVolume (font, {}))
                return font;

            named.insert (font);
        }

    std::set<File> folders;    // not all that a name can have is in that of a folder

    // An empty name is no volume, and its folder would stand for something that nobody has named.
    for (const auto& volume : named)
        if (volume.isNotEmpty())
            folders.insert (presetFolderOf (volume));

    for (const auto& font : textsOf ("SELECT DISTINCT VID FROM Tz_Download_Contents WHERE type2 = ? AND VID <> ''", line))
        if (folders.contains (presetFolderOf (font)) && IsTzDVolume (font, {}))
            return font;

    return {};
}

// Compares ids in lower case, so that a mere change of case doesn't make another package of it.
// Rows that are no items have itemIdentifier 0 and are left out on both sides. If nothing is
// installed under the name, the answer is false.
bool KorvaneDB::areOthersInstalled (const ContentInstall& install)
{
    std::set<String> known, items;

    for (const auto& id : textsOf ("SELECT itemId FROM Tz_Download_Contents WHERE qff_file_name = ? AND itemIdentifier > 0",
                                   install.getNameInRows()))
        known.insert (id.toLowerCase());

    for (const auto& content : install.contents)
        if (content.isItem)
            items.insert (content.id.toLowerCase());

    return ! known.empty() && ! areEditions (known, items);
}

bool KorvaneDB::IsTzTrainingItemExistsInDB (const String& itemId)
{
    // The '16' is trainingType, as text.
    return exists ("SELECT 1 FROM Tz_Download_Contents WHERE itemId = ? AND type1 = '16'", itemId);
}

bool KorvaneDB::isTzDProduct (const String& productName)
{
    return exists ("SELECT 1 FROM Tz_Download_Contents WHERE type2 = ? LIMIT 1", productName);
}

int KorvaneDB::GetTotalTzDownloadItemsFromDB()
{
    return integerOf ("SELECT count (*) FROM Tz_Download_Contents WHERE type1 IN ('1', '2')");
}

String KorvaneDB::GetQDKItemDisplayName (int itemIdentifier, const String& packageFile)
{
    // Folders and other rows that are no items share the number 0, so the order by rowid settles
    // which of them comes first.
    return textOf ("SELECT displayName FROM Tz_Download_Contents WHERE itemIdentifier = ? AND qff_file_name = ? ORDER BY rowid",
                   itemIdentifier, packageFile);
}

//---- Removing. Tracks, keywords and filters go with their items.

static bool removePackage (const String& package)
{
    // SQL can't bind the name of a table as a parameter, so it is put into the statement itself;
    // the names come from this fixed list, and the package stays a bound value.
    return all (std::array { "Tz_Download_Contents", "Tz_Additional_Contents", "Tz_Folder_Contents" }, [&] (auto* table)
    {
        return KorvaneDB::execute (SqlStatement ("DELETE FROM ").name (table).text (" WHERE qff_file_name = ?", package));
    });
}

static bool removeItem (const String& package, const String& id)
{
    // The plus sign keeps SQLite from using an index on qff_file_name here, which would lead
    // through all rows of a big package; itemId narrows the search far more. Of the folder links,
    // those that lead to the item go, while those from it to its children stay. So a folder that
    // parts of a collection share keeps what the other parts have put there.
    return KorvaneDB::execute ("DELETE FROM Tz_Download_Contents WHERE +qff_file_name = ? AND itemId = ?", package, id)
        && KorvaneDB::execute ("DELETE FROM Tz_Additional_Contents WHERE qff_file_name = ? AND itemId = ?", package, id)
        && KorvaneDB::execute ("DELETE FROM Tz_Folder_Contents WHERE qff_file_name = ? AND childItemId = ?", package, id);
}

bool KorvaneDB::UnInstallDownloadedContent (const String& packageFile)
{
    return UnInstallDownloadedContents (juce::StringArray (packageFile));
}

// Volumes come back whose place was taken by downloads that are gone by now.
static void putBackVolumes()
{
    // Undoes what replaceVolume does, and has to run after the rows are deleted: a remaining row
    // with the same VID and Version still holds the volume. A download of another version doesn't
    // hold it.
    for (const auto volume : KorvaneDB::select ("SELECT volumeName, previewDiscId FROM All_Products_Table v WHERE productInfo = ? AND NOT "
                                                "EXISTS (SELECT 1 FROM Tz_Download_Contents WHERE VID = v.volumeName AND Version = "
                                                "v.version)", kVolumeDownloaded))
        KorvaneDB::SetVolumeState (volume.text (0), volume.text (1));
}

bool KorvaneDB::UnInstallDownloadedContents (const juce::StringArray& packageFiles)
{
    // All packages go together or none does: one that can't be removed makes the whole call fail.
    const bool areGone = inTransaction ([&]
    {
        const bool areRemoved = all (packageFiles, [] (auto& package)
        {
            // A template package also has a volume, recorded under the name without extension: for
            // "Looks.tzproject" that is "Looks".
            return removePackage (package)
                && (! package.endsWithIgnoreCase (".tzproject") || forgetTemplateVolume (package.upToLastOccurrenceOf (".", false, false)));
        });

        // Once, after the last package, as two of the list may hold the same volume.
        if (areRemoved)
            putBackVolumes();

        return areRemoved;
    });

    // Outside the transaction, and after it has succeeded. Otherwise a failed removal would leave
    // rows whose package has lost its note.
    if (areGone)
        std::for_each (packageFiles.begin(), packageFiles.end(), InstalledPackage::forget);

    return areGone;
}

//---- Installing

namespace
{
    // Of one package, which may have tens of thousands of items, each with many tracks and filters.
    class RowWriter
    {
    public:
        // One writer serves one package: the old places, the track counter, the filters looked up
        // and the limit on filter rows are all counted for it.
        RowWriter (const String& packageName, const File& placeOfPackage) : package (packageName), folder (placeOfPackage) {}

        // Of several packages that call a volume or a font alike the first one counts. So one that comes again keeps its place before those
        // that came since.
        void keepPlaces()
        {
            // Has to be called while the old rows are still there. They are read in descending
            // order, so that the smallest can be taken from the back: of the rows 12, 15 and 19
            // the list is 19, 15, 12, and the first item written gets 12, the next 15. When the
            // package has more rows than before, SQLite numbers the rest itself.
            for (const auto row : KorvaneDB::select ("SELECT rowid FROM Tz_Download_Contents WHERE qff_file_name = ? ORDER BY rowid DESC",
                                                     package))
                places.push_back (row.integer (0));
        }

        bool write (const Content& content)
        {
            const auto flag = [] (bool is) { return SqlValue (is ? "1" : "0"); };
            // Asked anew for each item, as the one before has just raised the maximum: after 41
            // come 42 and 43. What is no item gets 0, which is how other queries tell them apart.
            const int number = content.isItem ? KorvaneDB::integerOf ("SELECT max (itemIdentifier) FROM Tz_Download_Contents") + 1 : 0;
            InsertItems values { { "itemIdentifier", number } };

            if (! places.empty())
            {
                // The place is free because the old rows were deleted before the first write;
                // otherwise the insert would run into a row that has this rowid.
                values.push_back ({ "rowid", places.back() });
                places.pop_back();
            }

            for (const auto& column : content.columns.getAllKeys())
                values.push_back ({ column.toStdString(), content.columns[column] });

            values.push_back ({ "source_folder_path", folder.getFullPathName() });
            values.push_back ({ "qff_file_name", package });
            values.push_back ({ "isHavingAdditionalItems", flag (! content.additionalFiles.isEmpty()) });
            values.push_back ({ "isHavingTracks", flag (! content.tracks.empty()) });
            // Says that there are children; the links themselves are written by the caller, after
            // this row.
            values.push_back ({ "isHavingChildItems", flag (! content.childIds.isEmpty()) });
            values.push_back ({ "isInstalled", "1" });
            values.push_back ({ "Priority", "-1" });

            return Databasefunc::Instance()->Insert ("Tz_Download_Contents", values) && writeParts (content, number);
        }

        // InstallDownloadedContent adds the package's filters here before it writes rows, and
        // filtersOf asks the same object for the names by which each filter can be found.
        CTAFilterTableUpdater filters;

    private:
        using FiltersByName = std::map<String, std::vector<int>>;    // in lower case

        bool writeParts (const Content& content, int number)
        {
            using namespace KorvaneDB;
            // Additional files hang on the package's own id together with its name, as such an id
            // is unique only there. Tracks and filters hang on the number instead, which is unique
            // in the catalog. Keywords have both. The first failure ends the chain and makes
            // write() fail.
            return all (content.additionalFiles, [&] (auto& name)
                   {
                       return execute ("INSERT INTO Tz_Additional_Contents VALUES (?, ?, ?)", content.id, name, package);
                   })
                && all (content.tracks, [&] (auto& track)
                   {
                       return execute ("INSERT INTO Tz_Audio_Tracks (itemId, trackId, trackNames, defaultTrack, state, links, duration) "
                                       "VALUES (?, ?, ?, ?, ?, ?, ?)", String (number), nextTrack(), track.name, track.defaultTrack,
                                       (int) track.state, track.links, track.duration);
                   })
                && (content.keywords.isEmpty()
                     || execute ("INSERT INTO Tz_Content_Keywords VALUES (?, ?, ?)", number, content.id, content.keywords))
                && writeFilters (content, number);
        }

        int nextTrack()
        {
            // Asks for the greatest id once and then counts on in memory: after 80 come 81 and 82
            // without another query, which matters with many tracks per item. This holds as long
            // as nobody else adds tracks meanwhile.
            if (! lastTrack)
                lastTrack = KorvaneDB::integerOf ("SELECT max (trackId) FROM Tz_Audio_Tracks");

            return ++*lastTrack;
        }

        const FiltersByName& filtersOf (const String& line)
        {
            // A line is looked up once, also when it turns out to have no filters. It must not be
            // asked before the package's own filters are added, as these would be missing from
            // then on. The reference that is returned stays valid when other lines join the map.
            const auto [known, isNew] = filtersOfLines.try_emplace (line);

            if (isNew)
                for (const auto row : KorvaneDB::select ("SELECT filterName, filterId FROM ctaFilter WHERE productName = ? ORDER BY rowid",
                                                         line))
                    for (const auto& name : filters.namesOf (row.integer (1), row.text (0)))
                        known->second[name].push_back (row.integer (1));

            return known->second;
        }

        // One that the line doesn't know is left out. It may have several of one name, and the package chooses both.
        bool writeFilters (const Content& content, int number)
        {
            // Spares the query for the line when the item has no filters.
            if (content.filters.empty())
                return true;

            const auto& known = filtersOf (content.columns["type2"]);

            for (const auto& [name, relevance] : content.filters)
                if (const auto named = known.find (name.toLowerCase()); named != known.end())
                    for (const int id : named->second)
                        if (--filtersLeft < 0
                             || ! KorvaneDB::execute ("INSERT INTO Tz_FilterItemMap VALUES (?, ?, ?, ?, ?)", number, id, relevance,
                                                      content.columns["VDName"], content.columns["VType"]))
                            return false;

            return true;
        }

        const String package;
        const File folder;
        std::vector<int> places;    // the first one is the last
        // For all items of the package together, as names that stand for several filters multiply.
        // The 500,000th row is still written; the next one makes the write fail, and with it the
        // install.
        int filtersLeft = 500'000;
        std::optional<int> lastTrack;
        std::map<String, FiltersByName> filtersOfLines;
    };
}

// The parts of a collection share folders, so that two of them could make a circle.
static bool link (const String& package, const String& folder, const String& child)
{
    // Collects the child and all that lies below it, and refuses the link if the folder is among
    // them. If A already contains B, putting A into B finds B below A and fails; so does a folder
    // that would contain itself. UNION, unlike UNION ALL, drops ids that were seen before, so that
    // the search ends even when a circle exists. Only links of the same package count. A refusal
    // makes the whole install fail.
    return ! KorvaneDB::exists ("WITH RECURSIVE below (id) AS (SELECT ? UNION SELECT childItemId FROM Tz_Folder_Contents, below WHERE "
                                "itemId = id AND qff_file_name = ?) SELECT 1 FROM below WHERE id = ?", child, package, folder)
        && KorvaneDB::execute ("INSERT INTO Tz_Folder_Contents VALUES (?, ?, ?)", folder, child, package);
}

static bool repeatsAnId (const std::vector<Content>& contents)
{
    // Links, additional files and discs are found by id, so two contents with one id would get
    // each other's.
    std::set<String> ids;
    return ! all (contents, [&] (auto& content) { return ids.insert (content.id).second; });
}

// Works on a copy: what the caller has in the install stays as the package said it.
static Content withWhatTheInstallKnows (Content content, const ContentInstall& install)
{
    // Where the install has a type, it overrides what the item says.
    if (install.type)
        content.columns.set ("type1", String ((int) *install.type));

    // An item may be listed without a disc, so the pointer is checked, too.
    if (const auto found = install.discs.find (content.id); found != install.discs.end() && found->second != nullptr)
    {
        const auto& disc = *found->second;
        // The preview disc is taken when the source has a number but no id. In the other cases the
        // source attributes are used, and where they are missing, both columns are set to empty.
        const String kind = disc.getStringAttribute ("SourceDiscID").isEmpty() && disc.getStringAttribute ("SourceDiscNo").isNotEmpty()
                                ? "Preview" : "Source";
        content.columns.set ("SourceDiscId", disc.getStringAttribute (kind + "DiscID"));
        content.columns.set ("SourceDiscNum", disc.getStringAttribute (kind + "DiscNo"));
    }

    return content;
}

// A volume that the catalog only knows is shown as the download. One that the user has from its disc stays his: any package may name it.
static void replaceVolume (const Content& content)
{
    const auto &volume = content.columns["VID"], &version = content.columns["Version"];
    // Changes the state only if a preview disc is known, the volume is in use and it isn't
    // installed. putBackVolumes returns it to its former state when no download holds this volume
    // and version any more.
    const auto [product, previewDiscId] = KorvaneDB::getProdDetailOnVolume (volume, version);

    if (previewDiscId.isNotEmpty() && KorvaneDB::isVolumeInUse (volume, version) && ! KorvaneDB::isVolumeInstalled (volume, version))
        KorvaneDB::SetVolumeState (previewDiscId, kVolumeDownloaded);
}

bool KorvaneDB::InstallDownloadedContent (const ContentInstall& install)
{
    // For a single package this is its file's name. A part "Part 2.tzd" with the key "Autumn" goes
    // into the rows as "Autumn.tzd", as do the other parts with that extension.
    const auto package = install.getNameInRows();
    const bool isTemplate = install.package.hasFileExtension ("tzproject");

    // The key comes from the package, and names files.
    if (install.contents.empty() || repeatsAnId (install.contents) || ! ForeignName (package).isUsable())
        return false;

    const bool isWritten = inTransaction ([&]
    {
        RowWriter rows (package, install.package.getParentDirectory());

        // Before the removal below, which deletes the rows that are read here. Another package
        // that merely has the same name must not inherit the rank of the one it replaces, and
        // parts of a collection take new places.
        if (install.packageKey.isEmpty() && ! areOthersInstalled (install))
            rows.keepPlaces();

        // The root has no row of its own, but its children are linked to it like those of a
        // folder. A child may be linked before its own row is written, as the link holds just ids.
        const auto write = [&] (const Content& content)
        {
            return (content.id == Content::root || rows.write (withWhatTheInstallKnows (content, install)))
                && all (content.childIds, [&] (auto& child) { return link (package, content.id, child); });
        };

        // The order matters. Filters come first, since writing an item looks up their ids. Then
        // the old rows go: all of a single package, but of a collection just the items that this
        // part brings again, so that the other parts stay. The new rows follow, then the
        // template's volume, and last the note by which a single package is known again. Each step
        // runs only if those before it have succeeded.
        return (install.filters == nullptr || rows.filters.add (*install.filters, KvDataModel::getInstance()->GetPreviewsTypeToInstall()))
            && (install.packageKey.isEmpty() ? removePackage (package)
                                             : all (install.contents, [&] (auto& content) { return removeItem (package, content.id); }))
            && all (install.contents, write)
            && (! isTemplate || recordTemplateVolume (install))
            && (install.packageKey.isNotEmpty() || InstalledPackage::note (package, install.package, install.digest));
    });

    if (! isWritten)
        return false;

    // The last content stands for the whole package here and below; the check above has made sure
    // that there is one. Without a positive PID no product is touched.
    if (const int product = install.contents.back().columns["PID"].getIntValue(); product > 0)
        setProductStateOnProductCategory (getProductNameForIdentifier (product).category, kSomethingInstalled);

    // A template has had its volume recorded within the transaction.
    if (! isTemplate)
        replaceVolume (install.contents.back());

    return true;
}

// A video has no package: its title stands in that place.
bool KorvaneDB::UpdateTzTrainingContents (const std::vector<Content>& contents, juce::StringPairArray& reInstalled)
{
    // Gathered apart and handed over after the transaction, so that a failed update reports no
    // video as replaced.
    juce::StringPairArray replaced;

    const auto write = [&] (const Content& video)
    {
        // Anything else in the description is passed over as a success; false would end the whole
        // update.
        if (! video.isItem || video.columns["type1"].getIntValue() != trainingType)
            return true;

        // Asked before the removal, after which the older video couldn't be found any more.
        if (IsTzTrainingItemExistsInDB (video.id))
            replaced.set (video.id, video.columns["Url1"]);

        // The title may have changed since the video was last written, and the title is the
        // package name in its rows. So it is removed under every title that has this id, or the
        // old one would stay beside the new.
        return all (textsOf ("SELECT qff_file_name FROM Tz_Download_Contents WHERE itemId = ? AND type1 = '16'", video.id),
                    [&] (auto& title) { return removeItem (title, video.id); })
            && RowWriter (video.title, {}).write (video) && link (video.title, Content::root, video.id);
    };

    if (! inTransaction ([&] { return all (contents, write); }))
        return false;

    reInstalled.addArray (replaced);
    return true;
}

//---- Watch folders

bool KorvaneDB::RelocateWatchFolder (const File& oldFolder, const File& newFolder)
{
    // Moves the packages whose folder is exactly this one; those in its subfolders keep theirs,
    // and so do files with another extension than .tzd, such as templates.
    return execute ("UPDATE Tz_Download_Contents SET source_folder_path = ? WHERE source_folder_path = ? AND qff_file_name LIKE '%.tzd'",
                    newFolder.getFullPathName(), oldFolder.getFullPathName());
}

bool KorvaneDB::RelocateContent (const String& packageFile, const File& newFolder)
{
    return execute ("UPDATE Tz_Download_Contents SET source_folder_path = ? WHERE qff_file_name = ?", newFolder.getFullPathName(),
                    packageFile);
}

juce::StringArray KorvaneDB::GetContentsOnWatchFolderPath (const File& folder)
{
    // Several items of a package share its name, hence DISTINCT. Subfolders aren't searched.
    return textsOf ("SELECT DISTINCT qff_file_name FROM Tz_Download_Contents WHERE source_folder_path = ? ORDER BY 1",
                    folder.getFullPathName());
}

juce::StringPairArray KorvaneDB::PopulateAllQFF()
{
    // A juce::StringPairArray made this way ignores the case of its keys. Copying into it ensures
    // that, however the source compares; of two names that differ only in case the later one's
    // folder remains.
    juce::StringPairArray known;    // whatever their case
    known.addArray (GetTzItemsOnDownloadType ((int) TzDownloadType::freecontent | (int) TzDownloadType::tzexclusive));
    return known;
}

// Size and time are read once, here. What is noted later describes the file as it was then, even
// if it has changed in between.
KorvaneDB::SeenPackage::SeenPackage (const File& package)
    : file (package), size (package.getSize()), written (package.getLastModificationTime().toMilliseconds())
{
}

// For a file of 2048 bytes this is "Looks.tzd/2048/". The slash at the end keeps a size of 20 from
// matching 2048 when marks are compared by their beginning. The folder isn't part of it, so a file
// that was moved is still known.
static String markWithoutTime (const KorvaneDB::SeenPackage& package)
{
    return package.file.getFileName() + "/" + String (package.size) + "/";
}

static String markOf (const KorvaneDB::SeenPackage& package)    { return markWithoutTime (package) + String (package.written); }

bool KorvaneDB::wasOffered (const SeenPackage& package)
{
    return exists ("SELECT 1 FROM Tz_Offered_Packages WHERE mark = ?", markOf (package));
}

bool KorvaneDB::isCopyOfOffered (const SeenPackage& package)
{
    // Compares the beginning of each mark literally. LIKE would treat a "%" or "_" in a file's
    // name as a wildcard. The one bound value serves all three places of ?1.
    return exists ("SELECT 1 FROM Tz_Offered_Packages WHERE substr (mark, 1, length (?1)) = ?1", markWithoutTime (package));
}

void KorvaneDB::noteAsOffered (const SeenPackage& package)
{
    // The mark is the primary key, so noting the same file again changes nothing.
    execute ("INSERT OR IGNORE INTO Tz_Offered_Packages VALUES (?)", markOf (package));
}

bool KorvaneDB::upgradeDownloadTables()
{
    // Adds the column to a table that lacks it and fills it from the items: where several packages
    // have the same id, the one with the highest rowid is taken. Rows whose item is gone get NULL.
    const auto addPackages = [] (const char* table, const char* id)
    {
        return exists ("SELECT 1 FROM pragma_table_info (?) WHERE name = 'qff_file_name'", String (table))
            || (execute (SqlStatement ("ALTER TABLE ").name (table).text (" ADD COLUMN qff_file_name TEXT"))
                 && execute (SqlStatement ("UPDATE ").name (table).text (" SET qff_file_name = (SELECT d.qff_file_name FROM "
                                                                         "Tz_Download_Contents d WHERE d.itemId = ")
                                 .name (table).text (".").name (id).text (" ORDER BY d.rowid DESC)")));
    };

    // The table of offered packages also serves as the sign that the upgrade is done. It is
    // created last and in the same transaction, so an upgrade that was cut off starts again from
    // the beginning.
    return exists ("SELECT 1 FROM sqlite_master WHERE name = 'Tz_Offered_Packages'") || inTransaction ([&]
    {
        return addPackages ("Tz_Additional_Contents", "itemId") && addPackages ("Tz_Folder_Contents", "childItemId")
            && execute ("CREATE TABLE Tz_Offered_Packages (mark TEXT PRIMARY KEY)");
    });
}
