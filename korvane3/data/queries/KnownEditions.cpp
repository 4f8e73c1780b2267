#include <korvane3/data/queries/KnownEditions.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <kit/ProductNumbers.h>

using juce::String;

bool KnownEditions::isUnsupported (ProductTypes line, const String& volume, const String& version, const String& previewDiscId)
{
    constexpr char meantIsLast[] = " ORDER BY ? <> '' AND ifnull (v.previewDiscId, '') = ?, v.productInfo IN (1, 3), v.rowid";

    if (line == kSwoopets)
        return KorvaneDB::textOf (SqlStatement ("SELECT c.sourcefiletype FROM All_Products_Table v JOIN Category_Info_Table c USING "
                                                "(volumeIdentifier) WHERE v.volumeName = ? AND v.version = ?", volume, version)
                                      .text (meantIsLast, previewDiscId, previewDiscId).text (", c.rowid")) == "PNG";

    const int number = line != kCutbench ? 0
                     : KorvaneDB::integerOf (SqlStatement ("SELECT v.volumeNumber FROM All_Products_Table v WHERE v.volumeName = ?", volume)
                                                 .text (meantIsLast, previewDiscId, previewDiscId));
    return (number >= 1 && number <= 3 && version == "1") || (number == 1 && version == "2");
}

String KnownEditions::getMark (ProductTypes line, const String& version)
{
    return line == kQuillora && version == "1.1" ? "Ver_1.1.txt" : "";
}

int KnownEditions::getDiscNumber (const String& volume, ProductTypes line, const String& source, int described)
{
    const bool isMisplaced = line == kQuickdeckMotion && volume.equalsIgnoreCase ("Quickdeck 05")
                          && source.equalsIgnoreCase ("146_EmptyRoom_SG6_HD_Layer3");
    return isMisplaced ? 6 : described;
}

String KnownEditions::getNumberedName (const String& volume)
{
    const auto number = KorvaneDB::integerOf ("SELECT volumeNumber FROM All_Products_Table WHERE volumeName = ? AND productIdentifier = "
                                              "(SELECT productIdentifier FROM Products_Schema_Table WHERE productCategory = ?) ORDER BY "
                                              "productInfo IN (1, 3), rowid",
                                              volume, ProductNames::getProductNameOnProductType (kCutbench));
    return number >= 4 && number <= 10 ? String (number).paddedLeft ('0', 2) + " " + volume : volume;
}
