/*
 * Turns a catalog document into rows: first the product line and the volume, then categories and
 * items, and last the preview folders. Numbers for categories and items are counted up from the
 * largest ones in the tables, and rows refer to each other by these, so what is above must be
 * stored before what is below. Each category brings its own layout of columns, which is in force
 * until the next one begins. Some steps change the document itself before it is written:
 * references become numbers, and sounds come over from an earlier version. Files of fonts and the
 * attaching of sounds can also be done alone, for a volume that is stored already.
 */
#include <korvane3/catalog/import/CatalogWriter.h>
#include <korvane3/catalog/import/PacksOfVolume.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/ProductLine.h>

using juce::String;
using juce::StringArray;

static constexpr auto thumbnailKey = "content_index";    // the item's place in the volume's thumbnail pack

// Asked once before a series of rows: the numbers after it are counted up in memory, so nothing
// else may add rows to the table meanwhile.
static int nextIdentifier (const SqlStatement& largest)    { return KorvaneDB::integerOf (largest) + 1; }
// The case of the key doesn't matter. A key that the item lacks has the index -1, for which a
// StringArray gives an empty string.
static String valueOf (const CatalogItem& item, const char* key)    { return item.values[item.keys.indexOf (key, true)]; }

bool CatalogWriter::insert (const char* table, const InsertItems& values) const
{
    return Databasefunc::Instance()->Insert (table, values);
}

bool CatalogWriter::write (const std::function<void (double)>& progress)
{
    // These set productIdentifier and volumeIdentifier, which the rows of categories, keywords and
    // the tree refer to.
    if (! writeProduct() || ! writeVolume())
        return false;

    if (rules.form == CatalogTraits::Form::fonts && ! writeFontTree())
        return false;

    contentIdentifier = nextIdentifier ("SELECT max (contentIdentifier) FROM Category_Info_Table");
    firstItem = nextIdentifier ("SELECT max (itemIdentifier) FROM Products_Data_Table");
    // Needs firstItem, and has to come before the loop: it changes the values that the loop
    // stores.
    replaceReferences();
    int identifier = firstItem;

    for (auto& item : document.items)
    {
        // A category is written wherever its index differs from that of the item before, so items
        // of one category have to stand together. The first item is tested before the other
        // condition, which would otherwise read in front of the array.
        const bool beginsCategory = identifier == firstItem || item.category != (&item)[-1].category;

        if (beginsCategory && ! writeCategory (document.categories[item.category]))
            return false;

        // Comes before the columns are made: it may give the item a key that needs one.
        addTakenOverSound (item);

        if (juce::Thread::currentThreadShouldExit() || ! addColumnsFor (item) || ! writeItem (item, identifier))
            return false;

        ++identifier;

        // Of 120 items, 50 and 100 are reported, as about 0.42 and 0.83. The end is reported only
        // when the number of items is a multiple of 50.
        if (progress != nullptr && (identifier - firstItem) % 50 == 0)
            progress (double (identifier - firstItem) / double (document.items.size()));
    }

    for (auto& folder : document.previewFolders)
        if (! insert ("Preview_Disc_Info",
                      { { "volumeIdentifier", volumeIdentifier }, { "discId", folder.discId }, { "number", folder.discNumber },
                        { "previewFolderId", folder.folderId }, { "previewSize", folder.previewSize },
                        { "makePreviews", folder.makePreview }, { "resX", folder.resX }, { "resY", folder.resY } }))
            return false;

    return true;
}

bool CatalogWriter::writeProduct()
{
    auto& product = document.product;
    // A line that is known by this name, in whatever case, is used as it stands: nothing in its
    // row is changed.
    const auto known = KorvaneDB::select ("SELECT productIdentifier FROM Products_Schema_Table WHERE productCategory = ? COLLATE NOCASE",
                                          product.id);
    productIdentifier = known.last().integer (0);

    if (! known.isEmpty())
        return true;

    // A line that is newer than the catalog keeps its number, by which everything else knows it.
    const bool isFree = KorvaneDB::select ("SELECT 1 FROM Products_Schema_Table WHERE productIdentifier = ?", (int) product.type).isEmpty();
    // With a type whose number is free, the line gets that number and starts as kNothingInstalled.
    // An unknown type, or one whose number is taken, gets the number after the largest.
    const bool isNewLine = product.type != kNoProductType && isFree;
    productIdentifier = isNewLine ? (int) product.type : nextIdentifier ("SELECT max (productIdentifier) FROM Products_Schema_Table");

    // All volumes of the line are found by its name, and shown under it, however the first one spells that.
    const bool isOwnLine = product.type != kNoProductType;
    const auto id = isOwnLine ? ProductNames::getProductNameOnProductType (product.type) : product.id;
    // A line without a name isn't stored, and that ends the whole work.
    return id.isNotEmpty()
            && insert ("Products_Schema_Table", { { "productIdentifier", productIdentifier }, { "productCategory", id },
                                                  { "productDisplayName", isOwnLine ? id : product.name },
                                                  { "productState", isNewLine ? kNothingInstalled : kSomethingInstalled },
                                                  { "singleContent", product.singleContent } });
}

bool CatalogWriter::writeVolume()
{
    auto& volume = document.volume;
    int state = kVolumeCatalogued;

    // Runs before the insert, so that the new row is neither compared with itself nor taken for
    // the previous version whose sounds are carried over. It also decides the state that the new
    // row gets.
    if (volume.name.isEmpty() || ! supersedeOtherVersions (state))
        return false;

    // A further pack of a downloaded volume gets no row of its own: its categories and items are
    // added to the volume that has this preview disc.
    const bool isPartOfKnownVolume = document.product.downloadable
                                   && KorvaneDB::getVolumeAndVerForPreviewDiscID (volume.previewDiscId).name.isNotEmpty();

    if (! isPartOfKnownVolume
         && ! insert ("All_Products_Table", {
                { "productIdentifier", productIdentifier }, { "volumeName", volume.name }, { "volumeDisplayName", volume.displayName },
                { "version", volume.version }, { "volumeNumber", volume.number }, { "volumeType", volume.type },
                { "renderPlatform", volume.renderPlatform }, { "sourcealphatype", volume.sourceAlphaType }, { "option", 0 },
                { "catalogFolder", "" },
                { "productInfo", state }, { "previewDiscId", volume.previewDiscId }, { "reserved14", "" }, { "installedPreviewsType", 0 },
                { "totalPreviewSize", volume.totalPreviewSize }, { "totalSourceSize", volume.totalSourceSize },
                { "productGroupId", volume.groupId }, { "newProductName", volume.newProductName } }))
        return false;

    // Read back from the table, because a pack of a known volume has inserted nothing. Of several
    // rows that are alike the newest counts.
    volumeIdentifier = KorvaneDB::integerOf ("SELECT max (volumeIdentifier) FROM All_Products_Table WHERE volumeName = ? AND version = ? "
                                             "AND previewDiscId = ? COLLATE NOCASE", volume.name, volume.version, volume.previewDiscId);

    // The disc is stored once, with the volume itself, and only when both its id and its label are
    // given. Otherwise there is nothing to do, which counts as success.
    return isPartOfKnownVolume || volume.masterDiscId.isEmpty() || volume.masterLabelName.isEmpty()
            || insert ("Master_disc_info", { { "productIdentifier", productIdentifier }, { "masterLableName", volume.masterLabelName },
                                             { "masterDiscId", volume.masterDiscId }, { "previewDiscId", volume.previewDiscId },
                                             { "productGroupId", volume.groupId } });
}

// A new version takes the place of an older one that the user doesn't own, and stays behind a newer or owned one.
bool CatalogWriter::supersedeOtherVersions (int& state)
{
    const auto& volume = document.volume;
    std::pair highest { false, 0.0 };    // any document can name a high version, so one that the user has comes first
    int highestVolume = 0;
    bool decided = false;

    for (const auto row : KorvaneDB::select ("SELECT volumeIdentifier, version, productInfo FROM All_Products_Table WHERE volumeName = ? "
                                             "ORDER BY rowid",
                                             volume.name))
    {
        const int info = row.integer ("productInfo");

        // Pairs are compared by their first part, then by the second: an owned 1.0 ranks above a
        // 9.0 that isn't owned. Of equal ones the first row stays.
        if (const std::pair rank { info == kVolumeOwned || info == kVolumeWithoutPreviews, row.decimal ("version") }; rank > highest)
        {
            highest = rank;
            highestVolume = row.integer ("volumeIdentifier");
        }

        // Goes on instead of leaving the loop, since later rows can still rank higher as the
        // source of sounds.
        if (decided || info < kVolumeCatalogued)
            continue;

        // Numbers inside the text are compared as numbers, so 1.10 comes after 1.9. Positive means
        // that the stored version is newer than the document's.
        const int order = row.text ("version").compareNatural (volume.version);
        decided = info == kVolumeCatalogued;

        // With 2.0 in the document, a catalogued 1.0 is superseded and a catalogued 3.0 supersedes
        // the new one; another 2.0 changes neither. A row in a state above kVolumeCatalogued puts
        // the new one behind it whatever its version, and the search for a catalogued one
        // continues.
        if (! decided || order > 0)
            state = kVolumeSuperseded;
        // Without an option it doesn't come back when the new one goes: it isn't the user's.
        else if (order < 0 && ! KorvaneDB::execute ("UPDATE All_Products_Table SET productInfo = ?, option = 0 WHERE volumeIdentifier = ?",
                                                    kVolumeSuperseded,
                                                    row.integer ("volumeIdentifier")))
            return false;
    }

    // Lines without a key for sounds have nothing to carry over.
    if (highestVolume > 0 && rules.soundKey != nullptr)
        takeOverSounds (highestVolume);

    return true;
}

// Collects by item id what the previous version's items have in their sound columns. Nothing is
// written here: addTakenOverSound puts it into the new items, one at a time.
void CatalogWriter::takeOverSounds (int previousVolume)
{
    for (const auto category : KorvaneDB::select ("SELECT contentIdentifier, category1_Id FROM Category_Info_Table WHERE volumeIdentifier "
                                                  "= ? ORDER BY rowid",
                                                  previousVolume))
    {
        // Which field holds the sound can differ between categories, so the layout is looked up
        // for each one.
        const ItemColumns previous (productIdentifier, category.text (1));
        const auto sound = previous.columnOf (rules.soundKey), palOffset = previous.columnOf (rules.palOffsetKey);

        for (const auto row : KorvaneDB::select ("SELECT * FROM Products_Data_Table WHERE contentIdentifier = ? ORDER BY rowid",
                                                 category.integer (0)))
            if (! row.value (sound).empty())
                soundsByItem[row.text ("field1")] = { row.text (sound), row.text (palOffset) };
    }
}

// Changes the item in the document, though the method is const: the writer only refers to the
// document.
void CatalogWriter::addTakenOverSound (CatalogItem& item) const
{
    const auto sound = soundsByItem.find (item.id());

    const auto set = [&] (const char* key, const String& value)
    {
        // A new key goes to the end, and setting a value past the end of a StringArray appends it.
        // So both lists stay in step as long as the item had a value for each key.
        item.keys.addIfNotAlreadyThere (key, true);
        item.values.set (item.keys.indexOf (key, true), value);
    };

    // Without keys the values are stored by position, and a key added here would make the item
    // look as if it had names for them.
    if (sound == soundsByItem.end() || item.keys.isEmpty())
        return;

    if (const auto own = valueOf (item, rules.soundKey); own.isNotEmpty() && own != "0")    // the new version brings its own
        return;

    set (rules.soundKey, sound->second.item);

    if (rules.palOffsetKey != nullptr && sound->second.palOffset.isNotEmpty())
        set (rules.palOffsetKey, sound->second.palOffset);
}

bool CatalogWriter::writeCategory (const categoryInfo& c)
{
    if (document.product.downloadable && ProductLine::of (document.product.type).install.growsByPacks && c.id.equalsIgnoreCase ("HD"))
        thumbnailIndex = 31;    // where the pack of a downloaded volume has these

    // Replaces the layout of the category before. The keys remembered from its last item must go
    // as well: if the next item had the same ones, addColumnsFor would return early and the new
    // category would get no columns.
    columns.emplace (productIdentifier, c.id, document.volume.type);
    keysWithColumns.clear();

    return insert ("Category_Info_Table", {
        { "contentIdentifier", contentIdentifier++ }, { "productIdentifier", productIdentifier }, { "volumeIdentifier", volumeIdentifier },
        { "parentId", c.parentId }, { "parentName", c.parentName }, { "parentPeerId", c.parentPeerId }, { "peerSource", c.peerSource },
        { "discId", c.discId }, { "discNumber", c.discNumber }, { "category1_Id", c.id }, { "category1_Name", c.name },
        { "category2_Id", c.subId }, { "category2_Name", c.subName }, { "category3_Id", c.subSubId }, { "category3_Name", c.subSubName },
        { "reserved16", 0 }, { "sourcefiletype", c.sourceFileType }, { "install_size_img", c.imageSize },
        { "install_size_img_mov", c.imageAndMovieSize }, { "layeredPreviews_install_size", c.layeredPreviewsSize },
        { "mergedPreviews_install_size", c.mergedPreviewsSize }, { "preview_prefix", c.previewPrefix },
        { "preview_suffix", c.previewSuffix },
        { "preview_install_dir", c.previewInstallDir }, { "preview_path_on_disc", c.previewPathOnDisc },
        { "peer_preview_path_on_disc", c.peerPreviewPathOnDisc }, { "preview_thumbnail_suffix", c.previewThumbnailSuffix },
        { "previewDiscId", c.previewDiscId }, { "previewDiscNumber", c.previewDiscNumber } });
}

bool CatalogWriter::addColumnsFor (const CatalogItem& item)
{
    // An item without keys at the start of a category ends here too, as the remembered list was
    // just cleared: its values are stored by position.
    if (item.keys == keysWithColumns)    // documents rarely change their keys from item to item
        return true;

    StringArray keys ("id");             // whoever looks for an item looks in the first column
    keys.addArray (keysWithColumns = item.keys);

    // Fields that are filled after the import need their columns now. Where an item has no such
    // key, fieldsOf stores an empty text.
    for (auto* later : rules.laterKeys)
        if (later != nullptr)
            keys.add (later);

    keys.add (thumbnailKey);
    return columns->add (keys);
}

// An item that another one names becomes its number, if it stands behind that one.
void CatalogWriter::replaceReferences()
{
    std::map<String, int> numbers;

    // Goes from the last item to the first, so the map holds just the current item and those
    // behind it. With firstItem 500, a reference in item 0 to the id of item 3 becomes 503. A
    // reference to an item further ahead keeps its text. Where an id occurs several times, the
    // nearest one behind is meant.
    for (auto i = (int) document.items.size(); --i >= 0;)
    {
        auto& item = document.items[(size_t) i];
        numbers[item.id()] = firstItem + i;

        for (const int place : item.references)
            if (const auto named = numbers.find (item.values[place]); named != numbers.end())
                item.values.set (place, String (named->second));
    }
}

// Gives the values in the order of the category's columns, which writeItem then names by their
// position alone.
std::vector<SqlValue> CatalogWriter::fieldsOf (const CatalogItem& item) const
{
    std::vector<SqlValue> fields;

    if (item.keys.isEmpty())
        return { item.values.begin(), item.values.end() };

    // Runs over the columns and not over the item's keys: items of a category may differ in their
    // keys, and a column that this one lacks gets an empty text, so that the others stay in their
    // places.
    for (int i = 0; i < columns->getKeys().size(); ++i)
    {
        const auto& key = columns->getKeys()[i];
        // The same place is tried first, which saves a search for each value. Past the end of the
        // keys the comparison is with an empty string, and the search decides.
        const int place = item.keys[i] == key ? i : item.keys.indexOf (key, true);    // documents rarely differ in their order
        fields.emplace_back (key == thumbnailKey ? SqlValue (thumbnailIndex) : place >= 0 ? SqlValue (item.values[place]) : SqlValue (""));
    }

    return fields;
}

bool CatalogWriter::writeItem (const CatalogItem& item, int identifier)
{
    // Has to come before thumbnailIndex moves on below: the item gets the present index, and the
    // next one the number after it.
    auto fields = fieldsOf (item);
    SqlStatement statement ("INSERT INTO Products_Data_Table (contentIdentifier, itemIdentifier");

    for (size_t i = 0; i < fields.size(); ++i)
        statement.text (", ").name (ItemColumns::nameOf ((int) i));

    // Only now, since the loop above names a field for each entry, and these two are named in the
    // statement already. writeCategory has counted contentIdentifier up, so the current category
    // is the one before it.
    fields.insert (fields.begin(), { contentIdentifier - 1, identifier });

    // A folder of layered images has the thumbnail of the item behind it.
    if (! rules.foldersShareIndex || ! valueOf (item, "folderoption").equalsIgnoreCase ("yes"))
        ++thumbnailIndex;

    return KorvaneDB::execute (statement.text (") VALUES ").values (fields)) && writeWhatBelongsTo (item, identifier);
}

// Looks for the id in volumes on other preview discs. The answer decides whether writeFiles stores
// files under the plain id or under one that carries the volume's number.
static bool isItemOfOther (const String& id, const String& previewDiscId)
{
    return KorvaneDB::exists ("SELECT 1 FROM Products_Data_Table i JOIN Category_Info_Table c USING (contentIdentifier) JOIN "
                              "All_Products_Table v ON v.volumeIdentifier = c.volumeIdentifier WHERE i.field1 = ? AND v.productInfo IN "
                              "(1, 3) AND v.previewDiscId <> ? COLLATE NOCASE", id, previewDiscId);
}

static std::set<String> findItemsOfPacksBefore (const CatalogDocument& pack, int volumeIdentifier)
{
    std::set<String> items;

    // Stays empty for a volume that isn't downloadable or has no categories, and for a pack whose
    // items didn't come earlier. writeFiles takes an empty result to mean that nothing is added to
    // an existing volume.
    if (pack.product.downloadable && ! pack.categories.empty())
        for (const auto& item : findPacksOfItems (pack, SqlStatement ("volumeIdentifier = ?", volumeIdentifier)))
            if (item.cameWith == ItemOfPacks::earlierPack)
                items.insert (item.id);

    return items;
}

// These go by the names of volume and item alone, and a document can use any: a font is looked for in the last file that is named. So those
// of a volume that the user has stay as they are, and what any other has left under these names goes. Items of two volumes that he has can
// be called alike: then the later one's have their files under the volume's number, too. A pack that is added leaves the volume and its items
// theirs, and each of its own gets those that it has for all.
bool CatalogWriter::writeFiles()
{
    const auto& volume = document.volume;
    // Within write() the number is known by now. When only the files are stored, no volume was
    // written and it is still 0, so the catalog is asked for it.
    const auto number = volumeIdentifier > 0 ? volumeIdentifier
                      : KorvaneDB::integerOf ("SELECT volumeIdentifier FROM All_Products_Table WHERE previewDiscId = ? COLLATE NOCASE AND "
                                              "volumeName = ? AND version = ? ORDER BY rowid",
                                              volume.previewDiscId, volume.name, volume.version);
    // Deleting and inserting use the same number instead of the text, so that a later import finds
    // the rows of this one.
    const auto version = volume.version.getDoubleValue();
    const bool isOfOther = KorvaneDB::exists ("SELECT 1 FROM All_Products_Table WHERE volumeName = ? AND productInfo IN (1, 3) AND "
                                              "previewDiscId <> ? COLLATE NOCASE", volume.name, volume.previewDiscId);

    const auto before = findItemsOfPacksBefore (document, number);
    // In both cases the entry under the volume's name belongs to what is there already: it is
    // neither deleted nor written again.
    const bool isAdded = ! before.empty(), hasFiles = isOfOther || isAdded;

    if (! hasFiles && ! KorvaneDB::execute ("DELETE FROM Additional_Contents WHERE itemId = ? AND version = ?", volume.name, version))
        return false;

    for (const auto& file : hasFiles ? StringArray() : document.additionalFiles)
        if (! insert ("Additional_Contents", { { "itemId", volume.name }, { "version", version }, { "fileName", file } }))
            return false;

    // As the volume's own entry is left alone, files that the pack has for all its items are put
    // in front of those of each item. With a and b for the volume and c for the item, the list
    // becomes a, b, c.
    if (isAdded)
        for (auto& item : document.items)
        {
            auto files = document.additionalFiles;
            files.addArray (item.additionalFiles);
            item.additionalFiles = files;    // the last ones count
        }

    // Points into the document's items, so these mustn't be changed or moved until the rows are
    // written.
    std::map<String, const StringArray*> filesOfItems;    // the last one counts where several have one id

    for (const auto& item : document.items)
        if (! item.additionalFiles.isEmpty())
            filesOfItems[item.id()] = &item.additionalFiles;

    // Rows of items have no version, those of volumes have one: that is how the two are told apart
    // in this table.
    const auto known = KorvaneDB::textsOf ("SELECT DISTINCT itemId FROM Additional_Contents WHERE version IS NULL");
    const std::set<String> haveFiles (known.begin(), known.end());

    // An item that names no files now, but has rows from before, is entered with its empty list so
    // that the old rows are deleted below. Lists that were entered above stay, as try_emplace
    // replaces nothing.
    for (const auto& item : document.items)
        if (haveFiles.contains (item.id()))
            filesOfItems.try_emplace (item.id(), &item.additionalFiles);    // none: they are in those of the volume

    for (const auto& [id, files] : filesOfItems)
    {
        // This item came with an earlier pack, and its files are left as that one stored them.
        if (before.contains (id))
            continue;

        const bool isShared = isItemOfOther (id, volume.previewDiscId);
        // For an id Title in volume 40 this is Title, a line break and 40, which keeps the files
        // of two volumes apart.
        const auto ofVolume = id + "\n" + String (number);

        // The volume's own rows are deleted in any case, as the item may have been shared at the
        // last import and not now, or the reverse. Rows under the plain id go only if no other
        // volume needs them: for a shared item both places hold the same text.
        if (! KorvaneDB::execute ("DELETE FROM Additional_Contents WHERE itemId IN (?, ?) AND version IS NULL", ofVolume,
                                  isShared ? ofVolume : id))
            return false;

        for (const auto& file : isShared && files->isEmpty() ? StringArray ("") : *files)    // one without a name: it has none
            if (! insert ("Additional_Contents", { { "itemId", isShared ? ofVolume : id }, { "fileName", file } }))
                return false;
    }

    return true;
}

bool CatalogWriter::writeWhatBelongsTo (const CatalogItem& item, int identifier)
{
    // Items of a category that is a peer source get no row for keywords, but the rest below is
    // stored for them as well.
    const bool isListed = ! document.categories[item.category].peerSource.equalsIgnoreCase ("true");

    // Fonts get a row only if they have keywords. For other forms it is written even without any,
    // as it also holds the size of the source file.
    if (isListed && (item.keywords.isNotEmpty() || rules.form != CatalogTraits::Form::fonts)
         && ! insert ("Keywords_Info_Table", { { "productIdentifier", productIdentifier }, { "volumeIdentifier", volumeIdentifier },
                                               { "contentId", item.id() }, { "keywords", item.keywords }, { "userKeywords", "" },
                                               { "itemIdentifier", identifier }, { "sourceFileSize", item.sourceFileSize } }))
        return false;

    for (auto& track : item.tracks)
        if (! insert ("Tracks_Info_Table", { { "itemIdentifier", identifier }, { "id", track.trackId }, { "trackNames", track.name },
                                             { "defaultTrack", track.defaultTrack }, { "state", track.state }, { "links", track.links } }))
            return false;

    for (auto& vector : item.vectors)
        if (! insert ("Item_Vector_Map", { { "itemIdentifier", identifier }, { "vectorId", vector } }))
            return false;

    // The parent is an index into the document's items, and becomes a number in the same way as
    // the item's own: with firstItem 500, parent 4 is 504. An item at the top has the volume's
    // number instead.
    if (item.parent != CatalogItem::notInTree
         && ! insert ("Item_Parent_Relation_Table",
                      { { "parentId", item.parent == CatalogItem::belowVolume ? volumeIdentifier : firstItem + item.parent },
                        { "childId", identifier }, { "isFolder", item.isFolder } }))
        return false;

    // Comes after the item's own row, whose number the animations are given.
    return item.matchingAnimation.isEmpty() || attachToItems (item, identifier);
}

// One that the user has, and not from an earlier version of this volume, to which a pack is only added. Any document can say that it has a
// better one.
bool CatalogWriter::hasOwnSound (int item, const std::string& column) const
{
    const auto& volume = document.volume;
    // Follows the number in the animation's sound column to the sound's own item and volume. A
    // sound from a volume of another name is kept. Under the same name it must be of this disc and
    // version and have come earlier: with firstItem 500, sound 480 is kept, while 510 gives way.
    // The column is put in as a name, since SQL can't bind one as a parameter.
    return ! column.empty()
        && KorvaneDB::exists (SqlStatement ("SELECT 1 FROM Products_Data_Table i JOIN Products_Data_Table sound ON sound.itemIdentifier = "
                                            "i.").name (column)
                                  .text (" JOIN Category_Info_Table c ON c.contentIdentifier = sound.contentIdentifier JOIN "
                                         "All_Products_Table v ON v.volumeIdentifier = c.volumeIdentifier WHERE i.itemIdentifier = ? AND "
                                         "v.productInfo IN (1, 3) AND (v.volumeName <> ? OR (v.previewDiscId = ? COLLATE NOCASE AND "
                                         "v.version = ? AND sound.itemIdentifier < ?))",
                                         item, volume.name, volume.previewDiscId, volume.version, firstItem));
}

// Unlike hasOwnSound, this doesn't ask where the sound comes from or who has it. Null, an empty
// text and 0 count as none.
static bool hasAnySound (int item, const std::string& column)
{
    const SqlStatement ofItem ("SELECT 1 FROM Products_Data_Table WHERE itemIdentifier = ? AND ifnull (", item);
    return ! column.empty() && KorvaneDB::exists (SqlStatement (ofItem).name (column).text (", '') NOT IN ('', '0')"));
}

// A sound effect made for an animation, of whatever volume: the animation's item gets to know its number.
bool CatalogWriter::attachToItems (const CatalogItem& sound, int identifier)
{
    for (const auto row : KorvaneDB::select ("SELECT d.itemIdentifier, c.productIdentifier FROM Products_Data_Table d JOIN "
                                             "Category_Info_Table c ON c.contentIdentifier = d.contentIdentifier WHERE d.field1 = ? "
                                             "COLLATE NOCASE LIMIT 100",    // whole volumes of strangers can be called alike
                                             sound.matchingAnimation))
    {
        // The rules of the animation's line, not the member rules, which are those of the line
        // that the sound belongs to.
        const auto& animation = ProductLine::of ((ProductTypes) row.integer (1)).catalog;
        const int item = row.integer (0);

        if (animation.soundKey == nullptr || (onlyTo && ! onlyTo->contains (item)))
            continue;

        // Looked up for each item, because the animations found can be of different lines and
        // categories, with the sound in different columns.
        auto ofItem = ItemColumns::ofItem (item);
        const auto column = ofItem.columnOf (animation.soundKey);

        // With a range given, whatever sound is there stays. Otherwise only one that hasOwnSound
        // recognises does, and others are replaced.
        if (onlyTo ? hasAnySound (item, column) : hasOwnSound (item, column))
            continue;

        if (! ofItem.setValue (item, animation.soundKey, String (identifier))
             || (animation.palOffsetKey != nullptr && ! ofItem.setValue (item, animation.palOffsetKey, sound.palOffset)))
            return false;
    }

    return true;
}

bool CatalogWriter::attachAgain()
{
    // From the id in the document to the number in the catalog. If an id occurs more than once in
    // the volume, the last row read counts.
    std::map<String, int> numbers;

    for (const auto row : KorvaneDB::select ("SELECT i.field1, i.itemIdentifier FROM Products_Data_Table i JOIN Category_Info_Table c USING "
                                             "(contentIdentifier) JOIN All_Products_Table v ON v.volumeIdentifier = c.volumeIdentifier "
                                             "WHERE v.previewDiscId = ? COLLATE NOCASE AND v.version = ?",
                                             document.volume.previewDiscId, document.volume.version))
        numbers[row.text (0)] = row.integer (1);

    // hasOwnSound tells earlier packs by this number, which write() hasn't set here. It becomes
    // the lowest number among the document's items: for 620, 605 and 631 it is 605. If none is
    // found it stays at the maximum, but then nothing is attached either.
    firstItem = std::numeric_limits<int>::max();

    for (const auto& item : document.items)
        if (const auto number = numbers.find (item.id()); number != numbers.end())
            firstItem = std::min (firstItem, number->second);

    // Items that aren't made for an animation, or aren't in the catalog, are passed over as
    // successes. The first failed write stops the rest.
    return std::all_of (document.items.begin(), document.items.end(), [&] (auto& item)
    {
        const auto number = item.matchingAnimation.isNotEmpty() ? numbers.find (item.id()) : numbers.end();
        return number == numbers.end() || attachToItems (item, number->second);
    });
}

// The end of a juce::Range isn't part of it: for items 700 to 719 it has to be 700 to 720. The
// range stays set, so later calls on this writer are limited to it as well.
bool CatalogWriter::attachTo (juce::Range<int> newItems)
{
    onlyTo = newItems;
    return attachAgain();
}

bool CatalogWriter::writeFontTree()
{
    const auto& volume = document.volume;
    std::map<String, std::set<String>> known;    // by folder: one may have very many children, and a child as many folders

    for (auto& [folder, child] : document.folderContents)
    {
        if (juce::Thread::currentThreadShouldExit())
            return false;

        // The children that a folder has in the table are read once, when it first comes up, and
        // kept for its other entries.
        const auto [children, isNew] = known.try_emplace (folder);

        if (isNew)
            for (const auto& id : KorvaneDB::textsOf ("SELECT childItemId FROM Folder_Contents WHERE itemId = ?", folder))
                children->second.insert (id);

        // The set holds both what was stored and what this loop has added, so a pair is inserted
        // once even if the document repeats it. Folders are known by their id alone, and volumes
        // that name the same one add to the same list.
        if (children->second.insert (child).second
             && ! insert ("Folder_Contents", { { "itemId", folder }, { "childItemId", child } }))
            return false;
    }

    for (auto& related : document.relatedVolumes)
        if (! insert ("Related_Volumes",
                      { { "productName", document.product.id }, { "volumeName", volume.name }, { "version", volume.version },
                        { "relatedVolume", related } }))
            return false;

    // Uses volumeIdentifier, so writeVolume must have run before.
    return writeFiles();
}
