#include <fetchwarden/CatalogAnswers.h>
#include <kit/ProgramFolders.h>
#include <kit/database/CatalogDatabase.h>
#include <platform/desktop/Installation.h>

using juce::String;

static RowSet select (const SqlStatement& query)    { return Databasefunc::Instance()->Select (query); }

String DMDbData::ReadApplicationData()
{
    const auto rows = select ("SELECT version FROM Korvane_Updates_Table WHERE name = 'Korvane 3.0.app'");
    return rows.isEmpty() ? desktop::Installation::version() : rows.last().text (0);
}

bool DMDbData::IsItemAvailableOnTzTraining (const String& itemId, const String& version)
{
    const auto rows = select ({ "SELECT Version FROM Tz_Download_Contents WHERE type1 = '16' AND itemId = ?", itemId });
    return ! rows.isEmpty() && rows.last().integer (0) >= version.getIntValue();
}

bool DMDbData::IsProductUpdateFound (const String& discId, const std::vector<ItemData>& files, int groupId)
{
    constexpr int notOwned = -1, uninstalled = -2;
    const auto volumes = select ({ "SELECT productInfo, productGroupId, productCategory FROM All_Products_Table "
                                   "LEFT JOIN Products_Schema_Table USING (productIdentifier) WHERE previewDiscId = ?", discId });

    for (const auto volume : volumes)
        if (volume.integer (0) == notOwned || volume.integer (0) == uninstalled || volume.integer (1) != groupId)
            return true;

    if (volumes.isEmpty()
         || select ({ "SELECT productInfo FROM Multi_Product_Line_Volumes WHERE previewDiscId = ? COLLATE NOCASE",
                      discId }).last().integer (0) == uninstalled)
        return true;

    const auto line = volumes.last().text (2);
    const auto known = ProductNames::getProductSpecificFolderNameOnProduct (line);
    // The program may have newer lines than this helper knows.
    const auto folder = juce::File (Utilities::getProductSpecificFolder()).getChildFile (known.isNotEmpty() ? known : line);
    return std::any_of (files.begin(), files.end(),
                        [&] (auto& file) { return ! juce::File (folder.getFullPathName() + "/" + file.name).exists(); });
}
