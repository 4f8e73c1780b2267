/*
 * Turns a volume's name and version, a disc id or a category's number into SQL on the catalog, and
 * the rows into strings or records. Single values go through textOf, which takes the last row, so
 * each ORDER BY there decides which of several rows wins. Whole categories go through
 * categoriesWhere, which joins them with their volume and product, and categoryIn, which fills the
 * record. The source disc queries first learn from the product line which qualities it has and
 * which columns hold them, then collect the discs or add up the sizes. No state is kept between
 * calls.
 */
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <korvane3/data/state/KvFacade.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/ProductLine.h>

using juce::String;
using juce::StringArray;

// Master and preview discs -------------------------------------------------------------------------------------------

String KorvaneDB::GetMasterLableName (const String& previewDiscId)
{
    // With several rows for one preview disc, the one with the highest rowid gives the label,
    // since textOf reads the last row. Descending order would turn that round.
    return textOf ("SELECT masterLableName FROM Master_disc_info WHERE previewDiscId = ? ORDER BY rowid", previewDiscId);
}

String KorvaneDB::GetMasterDiscIdOnVolume (const String& previewDiscId)
{
    return textOf ("SELECT masterDiscId FROM Master_disc_info WHERE previewDiscId = ? ORDER BY rowid", previewDiscId);
}

KorvaneDB::MasterDisc KorvaneDB::GetVolumePreviewIdsOnMasterDiscId (const String& masterDiscId)
{
    // The label comes from the last row alone, the ids from all rows in rowid order. The two
    // queries must stay in the order of MasterDisc's fields, because the braces fill them by
    // position.
    return { textOf ("SELECT masterLableName FROM Master_disc_info WHERE masterDiscId = ? ORDER BY rowid", masterDiscId),
             textsOf ("SELECT previewDiscId FROM Master_disc_info WHERE masterDiscId = ? ORDER BY rowid", masterDiscId) };
}

StringArray KorvaneDB::CheckIfItBelongsToOtherProducts (const String& previewDiscId)
{
    // Works from the inside out: the master discs that list this preview disc, then the products
    // of all rows under those master discs, then their categories. The disc's own row is among
    // them, so its own product is in the answer too.
    return textsOf ("SELECT productCategory FROM Products_Schema_Table WHERE productIdentifier IN (SELECT productIdentifier FROM "
                    "Master_disc_info WHERE masterDiscId IN (SELECT masterDiscId FROM Master_disc_info WHERE previewDiscId = ?)) ORDER BY "
                    "productIdentifier",
                    previewDiscId);
}

void KorvaneDB::GetPreviewDiscInfo (int volumeIdentifier, ProductDetail& volume)
{
    // Each row becomes one child, so a volume with three preview discs gets three. They are
    // appended to the children already there: a second call for the same detail adds them again.
    for (const auto row : select ("SELECT * FROM Preview_Disc_Info WHERE volumeIdentifier = ? ORDER BY rowid", volumeIdentifier))
    {
        ProductDetail folder;
        // The child repeats what identifies the volume, so it can be used without its parent.
        // These fields must be filled before the call, as they are copied from the detail and not
        // read from the database.
        folder.productName = volume.productName;
        folder.volumeName = volume.volumeName;
        folder.displayName = volume.displayName;
        folder.version = volume.version;
        folder.baseVersion = volume.baseVersion;
        folder.volumeNumber = volume.volumeNumber;
        folder.isNewProduct = volume.isNewProduct;
        folder.inCatalog = volume.inCatalog;
        folder.previewDiscId = row.text ("discId");
        folder.discNumber = row.integer ("number");
        folder.previewInstallDir = row.text ("previewFolderId");
        folder.totalPreviewSize = row.decimal ("previewSize");
        folder.installationType = kInstallPreviewFolder;
        volume.children.push_back (std::move (folder));
    }
}

// Categories ---------------------------------------------------------------------------------------------------------

// Documents and mattes that only belong to other items are not listed.
static SqlStatement isListed()
{
    // Without ifnull, a NULL would make the comparison NULL, and WHERE would drop every category
    // that has no parentId or peerSource. The columns have no table prefix, so that the condition
    // fits a plain query as well as the join in categoriesWhere; a joined table with a column of
    // the same name would make it ambiguous.
    return "ifnull (parentId, '') <> 'Frames_Matte' COLLATE NOCASE AND ifnull (peerSource, '') <> 'true' COLLATE NOCASE";
}

// Reads one column of the volume's categories and returns that of the category with the highest
// rowid, even if it is empty there and filled in others. The column goes in as a name, because a
// bound value can't stand for a column.
static String shared (const char* column, const String& volume, const String& version)
{
    return KorvaneDB::textOf (SqlStatement ("SELECT ").name (column).text (" FROM Category_Info_Table WHERE ")
                                 .add (KorvaneDB::ofVolume (volume, version)).text (" ORDER BY rowid"));
}

String KorvaneDB::getPreviewDirectory (const String& v, const String& version)
{
    return shared ("preview_install_dir", v, version);
}

String KorvaneDB::getSourceFileTypeOnVolumeAndVersion (const String& v, const String& version)
{
    return shared ("sourcefiletype", v, version);
}

String KorvaneDB::getPreviewSuffixOnVolumeAndVersion (const String& volume, const String& version)
{
    // The thumbnails' suffix is a fallback and costs a second query, which runs when the first
    // gives nothing.
    const auto suffix = shared ("preview_suffix", volume, version);
    return suffix.isNotEmpty() ? suffix : shared ("preview_thumbnail_suffix", volume, version);
}

KorvaneDB::PreviewSizes KorvaneDB::GetRequiredInstallSizeImg (const String& volume, const String& version)
{
    // The sizes are stored as text or number and read as text: "120" gives 120, and a volume that
    // isn't found gives 0 for both.
    return { shared ("layeredPreviews_install_size", volume, version).getIntValue(),
             shared ("mergedPreviews_install_size", volume, version).getIntValue() };
}

StringArray KorvaneDB::GetCategoriesForVolume (const String& sourceDiscId)
{
    // Grouping makes each id appear once, and min (rowid) puts it where it first occurs: rows with
    // B, A, B give B, A.
    return textsOf ("SELECT category1_Id FROM Category_Info_Table WHERE discId = ? GROUP BY category1_Id ORDER BY min (rowid)",
                    sourceDiscId);
}

// Any disc can say that it holds this one: the user's own volume comes last.
String KorvaneDB::getVolumeOnSourceDiscID (const String& sourceDiscId)
{
    // The test on productInfo yields 0 or 1 and sorts ascending, so rows with 1 end up last, where
    // textOf looks. Within the same result the highest rowid of the category wins.
    return textOf ("SELECT v.volumeName FROM Category_Info_Table c JOIN All_Products_Table v ON v.volumeIdentifier = c.volumeIdentifier "
                   "WHERE c.discId = ? ORDER BY v.productInfo IN (1, 3), c.rowid", sourceDiscId);
}

bool KorvaneDB::isContainSubSubCategory (const String& volume, const String& version, const String& category, const String& subCategory)
{
    // Both arguments may be an id or a name. The comparison with '' also fails for NULL, so a
    // category without a third level doesn't count. The values must be given in the order of the
    // question marks, with those of ofVolume last.
    return exists (SqlStatement ("SELECT 1 FROM Category_Info_Table WHERE ? IN (category1_Id, category1_Name) AND ? IN (category2_Id, "
                                 "category2_Name) AND category3_Id <> '' AND ", category, subCategory).add (ofVolume (volume, version)));
}

std::vector<categoryDataJuceStr> KorvaneDB::getCategories (const String& volume, const String& version,
                                                           const String& category, const String& subCategory)
{
    // The first empty argument picks the level: none given lists category1, "A" lists category2
    // within A, "A" and "B" list category3 within both.
    const std::string level = category.isEmpty() ? "category1" : subCategory.isEmpty() ? "category2" : "category3";
    const auto id = level + "_Id";
    auto statement = SqlStatement ("SELECT ").name (id).text (", ").name (level + "_Name").text (" FROM Category_Info_Table WHERE ");
    statement.add (isListed()).text (" AND ").add (ofVolume (volume, version));

    // Each condition is appended together with its value, which keeps question marks and values in
    // step whichever of the two are left out.
    if (category.isNotEmpty())       statement.text (" AND category1_Id = ?", category);
    if (subCategory.isNotEmpty())    statement.text (" AND category2_Id = ?", subCategory);

    std::vector<categoryDataJuceStr> categories;

    // An id that occurs in several rows gives one entry, placed by its first row. Rows whose id is
    // empty or NULL at this level are left out.
    for (const auto row : select (statement.text (" AND ").name (id).text (" <> '' GROUP BY ").name (id).text (" ORDER BY min (rowid)")))
        categories.push_back ({ row.text (0), row.text (1) });

    return categories;
}

std::vector<folderDataJuceStr> KorvaneDB::getFolderSet (const String& volume, const String& version, const String& category)
{
    SqlStatement statement ("SELECT parentId, parentName FROM Category_Info_Table WHERE ");
    statement.add (isListed()).text (" AND ").add (ofVolume (volume, version));

    if (category.isNotEmpty())
        statement.text (" AND category1_Id = ?", category);

    std::vector<folderDataJuceStr> folders;

    // The number is taken from the size before the folder is added, so the folders count from 1 in
    // the order of their first rows. It is a position in this list and changes with the chosen
    // category.
    for (const auto row : select (statement.text (" GROUP BY parentId ORDER BY min (rowid)")))
        folders.push_back ({ row.text (0), row.text (1), (int) folders.size() + 1, version, true });

    return folders;
}

// Records of categories ----------------------------------------------------------------------------------------------

static CategoryInformation categoryIn (const SqlRow& row)
{
    // Columns are read by name, so the SELECT in categoriesWhere and the names here must change
    // together.
    CategoryInformation c;
    c.contentIdentifier = row.integer ("contentIdentifier");
    c.productIdentifier = row.integer ("productIdentifier");
    c.parentId = row.text ("parentId");
    c.discId = row.text ("discId");
    c.parentPeerId = row.text ("parentPeerId");
    c.discNumber = row.integer ("discNumber");
    c.category1Id = row.text ("category1_Id");
    c.category1Name = row.text ("category1_Name");
    c.category2Id = row.text ("category2_Id");
    c.category2Name = row.text ("category2_Name");
    c.category3Id = row.text ("category3_Id");
    c.category3Name = row.text ("category3_Name");
    c.sourceFileType = row.text ("sourcefiletype");
    c.previewPathOnDisc = row.text ("preview_path_on_disc");
    c.volumeName = row.text ("volumeName");
    c.volumeDisplayName = row.text ("volumeDisplayName");
    c.volumeType = row.text ("volumeType");
    c.version = row.text ("version");
    c.volumeNumber = row.integer ("volumeNumber");
    c.previewPrefix = row.text ("preview_prefix");
    c.productDisplayName = row.text ("productDisplayName");
    c.catalogFolder = row.text ("catalogFolder");
    c.option = (PlayOption) row.integer ("option");
    // Volume and category both have a previewDiscId. The volume's is selected under another name
    // so that the two don't collide in one row.
    c.volumePreviewDiscId = row.text ("volumePreviewDiscId");
    c.previewDiscId = row.text ("previewDiscId");
    c.previewDiscNumber = row.integer ("previewDiscNumber");
    return c;
}

static std::vector<CategoryInformation> categoriesWhere (const SqlStatement& condition)
{
    // The condition can refer to c, v and p. A category whose volume is missing drops out through
    // the inner join, while a volume without a known product stays, with no product name.
    SqlStatement statement ("SELECT c.*, v.volumeName, v.volumeDisplayName, v.volumeType, v.version, v.volumeNumber, v.catalogFolder, "
                            "v.option, v.previewDiscId AS volumePreviewDiscId, p.productDisplayName FROM Category_Info_Table c "
                            "JOIN All_Products_Table v ON v.volumeIdentifier = c.volumeIdentifier "
                            "LEFT JOIN Products_Schema_Table p ON p.productIdentifier = v.productIdentifier WHERE ");
    std::vector<CategoryInformation> categories;

    for (const auto row : KorvaneDB::select (statement.add (condition).text (" ORDER BY c.rowid")))
        categories.push_back (categoryIn (row));

    return categories;
}

std::vector<CategoryInformation> KorvaneDB::PopulateCategoryInformation (const String& volume, const String& version,
                                                                         const String& category1,
                                                                         const String& category2, const String& category3)
{
    return PopulateCategoryInformation (StringArray (volume), StringArray (version), category1, category2, category3);
}

std::vector<CategoryInformation> KorvaneDB::PopulateCategoryInformation (const StringArray& volumes, const StringArray& versions,
                                                                         const String& category1, const String& category2,
                                                                         const String& category3)
{
    // Names and versions are tested separately, not as pairs: with names A, B and versions 1, 2, a
    // volume A of version 2 takes part as well. Unlike ofVolume this doesn't settle on a single
    // volume, so two that the user has under the same name and version both give their categories.
    auto condition =
        SqlStatement ("v.volumeName IN ").values (volumes).text (" AND v.version IN ").values (versions).text (" AND ").add (isListed());

    // Another pressing, or a stranger's disc, can have the same items. Those of the volume that the user has are meant.
    condition.text (" AND (v.productInfo IN (1, 3) OR NOT EXISTS (SELECT 1 FROM All_Products_Table o WHERE o.volumeName = v.volumeName AND "
                    "o.version = v.version AND o.productInfo IN (1, 3)))");

    if (category1.isNotEmpty())    condition.text (" AND c.category1_Id = ?", category1);
    if (category2.isNotEmpty())    condition.text (" AND c.category2_Id = ?", category2);
    if (category3.isNotEmpty())    condition.text (" AND c.category3_Id = ?", category3);

    return categoriesWhere (condition);
}

std::optional<CategoryInformation> KorvaneDB::PopulateCategoryInformation (int contentIdentifier)
{
    // There is no test with isListed here, so documents and mattes are found by their number too.
    auto categories = categoriesWhere (SqlStatement ("c.contentIdentifier = ?", contentIdentifier));
    return categories.empty() ? std::nullopt : std::optional (std::move (categories.back()));
}

std::map<int, CategoryInformation> KorvaneDB::PopulateCategoryInformation (const std::vector<int>& contentIdentifiers)
{
    std::map<int, CategoryInformation> categories;

    // Numbers that aren't found have no entry in the map, so look them up with find. The map is
    // ordered by number, not by the catalog.
    for (auto& category : categoriesWhere (SqlStatement ("c.contentIdentifier IN ").values (contentIdentifiers)))
        categories[category.contentIdentifier] = category;

    return categories;
}

// Source discs -------------------------------------------------------------------------------------------------------

using Discs = std::vector<CategoryInformation>;

// Every statement passed in must name its columns discId, parentId and discNumber. Discs are
// appended, so that several qualities can gather in one list.
static void addDiscs (Discs& discs, const SqlStatement& statement)
{
    for (const auto row : KorvaneDB::select (statement))
    {
        auto& disc = discs.emplace_back();
        disc.discId = row.text ("discId");
        disc.parentId = row.text ("parentId");
        disc.discNumber = row.integer ("discNumber");
        disc.sourceSize = row.decimal ("size");
    }
}

static SqlStatement itemsOf (const String& volume, const String& version)
{
    // Leads from name and version to the volume, from there to its categories, and so to a
    // condition on the contentIdentifier of items.
    return KorvaneDB::inContentsOf (KorvaneDB::ofVolume (volume, version));
}

static void addDiscsInQuality (Discs& discs, const SourceQuality& quality, int product, const String& volume, const String& version)
{
    // Without a disc key the categories themselves say where the sources are, and the quality adds
    // just its folder, which takes the place of the parentId.
    if (quality.discKey == nullptr)
        return addDiscs (discs, SqlStatement ("SELECT discId, ? AS parentId, discNumber FROM Category_Info_Table WHERE ", quality.folder)
                                   .add (KorvaneDB::ofVolume (volume, version)).text (" GROUP BY discId, discNumber"));

    const auto disc = KorvaneDB::columnOfKey (product, quality.discKey), number = KorvaneDB::columnOfKey (product, quality.discNumberKey);

    // The columns differ from product to product. If this one has no column for either key, the
    // quality adds no disc.
    if (! disc.empty() && ! number.empty())
        addDiscs (discs, SqlStatement ("SELECT ").name (disc).text (" AS discId, ").name (number).text (" AS discNumber, ? AS parentId ",
                                                                                                        quality.folder)
                            .text ("FROM Products_Data_Table WHERE ").name (disc).text (" <> '' AND ").add (itemsOf (volume, version))
                            .text (" GROUP BY 1, 2"));
}

Discs KorvaneDB::GetSourceDiscInfoOnVolume (const String& volume, const String& version, InstallationType type, ProductTypes line)
{
    const auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (line);
    const auto qualities = facade != nullptr ? facade->sourceQualities() : std::vector<SourceQuality>();
    const auto product = getProductIdentifierForName (ProductNames::getProductNameOnProductType (line));
    Discs discs;

    // Lower qualities are included, which relies on the numeric order of InstallationType. A disc
    // that serves two qualities appears once for each, with that quality's folder as parentId.
    for (const auto& quality : qualities)
        if (quality.type <= type)
            addDiscsInQuality (discs, quality, product, volume, version);

    // This asks whether the line has qualities at all, not whether discs were found: a line with
    // qualities, none of them low enough, gets an empty list.
    if (qualities.empty())
    {
        SqlStatement statement ("SELECT discId, parentId, discNumber");

        // The inner total adds the file sizes of one category's items and gives 0 rather than NULL
        // if there are none; the outer sum adds the categories of a group. Two categories of 300
        // and 200 bytes on the same disc and folder give 500.
        if (ProductLine::of (line).install.manyDiscs)    // they are copied by size
            statement.text (", sum ((SELECT total (sourceFileSize) FROM Keywords_Info_Table WHERE itemIdentifier IN "
                            "(SELECT itemIdentifier FROM Products_Data_Table d WHERE d.contentIdentifier = c.contentIdentifier))) AS size");

        addDiscs (discs, statement.text (" FROM Category_Info_Table c WHERE ").add (ofVolume (volume, version))
                                  .text (" GROUP BY discId, parentId, discNumber"));
    }

    // The stable sort keeps discs of equal number in the order in which they were added, so lower
    // positions in the facade's list of qualities stay first.
    std::stable_sort (discs.begin(), discs.end(), [] (const auto& a, const auto& b) { return a.discNumber < b.discNumber; });
    return discs;
}

double KorvaneDB::GetTotalSourceSize (InstallationType type, const String& volume, const String& version, ProductTypes line)
{
    // Sizes are known per item for these two qualities; any other type gives 0 without a query.
    if (type != kInstallMedium && type != kInstallHigh)
        return 0;

    const auto product = getProductIdentifierForName (ProductNames::getProductNameOnProductType (line));
    double bytes = 0;

    // A high install adds the high sizes to the medium ones, as GetSourceDiscInfoOnVolume also
    // includes lower qualities. A key for which the product has no column adds nothing.
    for (const auto* key : { "MediumSize", type == kInstallHigh ? "HighSize" : "" })
        if (const auto column = columnOfKey (product, key); ! column.empty())
            bytes += select (SqlStatement ("SELECT total (")
                                 .name (column)
                                 .text (") FROM Products_Data_Table WHERE ")
                                 .add (itemsOf (volume, version)))
                         .last()
                         .decimal (0);

    // The sum is a double, so fractions survive the division: 1572864 bytes give 1.5.
    return bytes / (1 << 20);
}
