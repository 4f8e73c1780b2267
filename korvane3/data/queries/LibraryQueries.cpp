#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/LibraryQueries.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <korvane3/data/state/KvDataModel.h>

using juce::String;
using juce::StringArray;
using juce::StringPairArray;
using namespace KorvaneDB;

static SqlStatement ofProduct (const String& category)
{
    return SqlStatement ("productIdentifier = (SELECT productIdentifier FROM Products_Schema_Table WHERE productCategory = ?)", category);
}

// "V10 Beta": 10
static int numberIn (const String& volume)    { return volume.substring (1, std::max (1, volume.indexOfChar (' '))).getIntValue(); }

StringArray NewKorvaneDB::GetVolumeNames (const String& category)
{
    const auto product = getProductIdentifierForName (category);
    auto names = textsOf ("SELECT volumeName FROM All_Products_Table WHERE productIdentifier = ? "
                          "UNION SELECT VID FROM Tz_Download_Contents WHERE PID = ?", product, product);
    names.sort (true);
    std::stable_sort (names.begin(), names.end(), [] (const auto& a, const auto& b) { return numberIn (a) < numberIn (b); });
    return names;
}

StringPairArray NewKorvaneDB::GetInstalledVolumesOnProductType (ProductTypes type, bool onlyPreviewsInstalled)
{
    SqlStatement statement ("SELECT volumeName, version FROM All_Products_Table WHERE productInfo IN (1, ?) AND ifnull (newProductName, "
                            "'') = ? AND ",
                            onlyPreviewsInstalled ? kVolumeOwned : kVolumeWithoutPreviews, GetNewProductName (type));
    StringPairArray versions;

    for (const auto row : select (statement.add (ofProduct (ProductNames::getProductNameOnProductType (type))).text (" ORDER BY rowid")))
        versions.set (row.text (0), row.text (1));

    return versions;
}

String NewKorvaneDB::GetNewProductName (ProductTypes type)
{
    const auto nameOf = [type] (const ProductTabInfo& node)
    {
        const bool sharesItsType = node.displayName.equalsIgnoreCase ("Venomhum")
                                || node.displayName.equalsIgnoreCase ("Slidewisps Downloads");
        return sharesItsType && node.productType == type ? node.displayName : String();
    };

    const auto* node = KvDataModel::getInstance()->shyProductTabInfo;

    if (node == nullptr)
        return {};

    auto name = node->isSelected ? nameOf (*node) : String();

    if (node->productType == ProductTabInfo::section)
        for (const auto& child : node->childTabs)
            if (const auto own = nameOf (*child); own.isNotEmpty())
                name = own;

    return name;
}

std::map<String, int> NewKorvaneDB::GetFiltersOnVolume (const String& volume, const String& version)
{
    SqlStatement statement ("SELECT Name, Id FROM Filter WHERE Id IN (SELECT FilterId FROM VolumeFilters WHERE ");
    std::map<String, int> filters;

    for (const auto row : select (statement.add (ofVolume (volume, version)).text (") ORDER BY Id")))
        filters[row.text (0)] = row.integer (1);

    return filters;
}

bool NewKorvaneDB::IsRelatedVolume (const KvProductData& item, const String& relatedVolume)
{
    return exists ("SELECT 1 FROM Related_Volumes WHERE productName = ? AND volumeName = ? AND version = ? AND relatedVolume = ?",
                   item.productName, item.volumeName, item.volumeVersion, relatedVolume);
}

std::optional<StaticTextPrevDtls> NewKorvaneDB::GetVolTextMapToCreatePrev (const String& volume, const String& version)
{
    const auto thisVolume = ofVolume (volume, version);
    SqlStatement statement ("SELECT previewFolderId, resX, resY FROM Preview_Disc_Info WHERE makePreviews = 1 AND ");
    const auto folders = select (statement.add (thisVolume).text (" ORDER BY rowid"));

    if (folders.isEmpty())
        return {};

    const auto folder = folders.last();
    SqlStatement items ("SELECT field1 FROM Products_Data_Table WHERE field12 = '8' AND ");    // static textures
    return StaticTextPrevDtls { folder.text (0), folder.integer (1), folder.integer (2),
                                textsOf (items.add (inContentsOf (thisVolume)).text (" ORDER BY itemIdentifier")), {}, {} };
}

// Discs --------------------------------------------------------------------------------------------------------------

String NewKorvaneDB::GetSourceDiscNumOnDiscId (const String& sourceDiscId)
{
    return textOf ("SELECT discNumber FROM Category_Info_Table WHERE discId = ? ORDER BY rowid LIMIT 1", sourceDiscId);
}
