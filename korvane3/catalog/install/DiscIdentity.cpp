#include <korvane3/catalog/import/CatalogImport.h>
#include <korvane3/catalog/install/DiscIdentity.h>
#include <korvane3/catalog/install/NamesInUse.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/state/ProductLine.h>

using juce::File;
using juce::String;
using Items = std::set<String>;

static Items findItems (const String& previewDiscId)
{
    Items items;

    for (const auto row : KorvaneDB::select ("SELECT i.field1 FROM Products_Data_Table i JOIN Category_Info_Table c USING "
                                             "(contentIdentifier) JOIN All_Products_Table v ON v.volumeIdentifier = c.volumeIdentifier "
                                             "WHERE v.previewDiscId = ?", previewDiscId))
        items.insert (row.text (0).toLowerCase());

    return items;
}

// Old discs have no document.
static Items findItemsOn (const File& catalogDocument, const String& previewDiscId)
{
    CatalogImport document;
    Items items;

    if (document.read (catalogDocument) != ProcedureStatus::Success)
        return findItems (previewDiscId);

    for (const auto& item : document.getDocument().items)
        items.insert (item.id().toLowerCase());

    return items;
}

bool areEditions (const Items& a, const Items& b)
{
    const auto &fewer = a.size() < b.size() ? a : b, &more = a.size() < b.size() ? b : a;
    return fewer.empty() ? more.empty()
                         : 2 * std::count_if (fewer.begin(), fewer.end(), [&] (auto& item) { return more.contains (item); })
                               >= std::ssize (fewer);
}

// They would lie in one folder with the volume. Without filters they are no volume of the catalog, and otherwise theirs may have its name.
static bool areTemplatesInstalled (const String& package, const MadeForVolume& made)
{
    const auto files = made.getFiles();
    return KorvaneDB::IsDownloadedContentExistsInDB (package)
        && std::any_of (files.begin(), files.end(), [] (auto& file) { return file.getFileName() == "TzProject.xml"; });
}

bool canHaveEditions (const String& productLine)
{
    const auto& line = ProductLine::named (productLine);
    return line.install.extrasOf == nullptr && line.store.ownFolder == nullptr;
}

DiscIdentity identifyDisc (const MyProductData& volume, const File& catalogDocument, bool isPack, const MadeForVolume& made)
{
    const auto& disc = volume.previewDiscId;

    if (const auto templates = disc + ".tzproject"; areTemplatesInstalled (templates, made))
        return { "its disc is called like that of " + templates.quoted() + "." };

    if (const auto other = NamesInUse::findAlike (disc, volume.volumeName); other.isNotEmpty())
        return { "its name, or that of its disc," + NamesInUse::tellAlike (other) };

    std::optional<Items> items;    // a large document takes a while, and most discs are new

    const auto isEditionOf = [&] (const String& other, bool isSameVersion)
    {
        if (! items)
            items = findItemsOn (catalogDocument, disc);

        const auto known = findItems (other);
        return isSameVersion ? known == *items : areEditions (known, *items);
    };

    const bool isKnown = KorvaneDB::exists ("SELECT 1 FROM All_Products_Table WHERE previewDiscId = ? AND volumeName = ?", disc,
                                            volume.volumeName);
    DiscIdentity identity;

    for (const auto row : KorvaneDB::select ("SELECT volumeName, version, previewDiscId, productInfo, productCategory, option "
                                             "FROM All_Products_Table LEFT JOIN Products_Schema_Table USING (productIdentifier) WHERE "
                                             "previewDiscId = ?1 COLLATE NOCASE OR (volumeName = ?2 AND previewDiscId <> '')",
                                             disc, volume.volumeName))
    {
        const auto name = row.text (0), other = row.text (2);
        const int state = row.integer (3), option = row.integer (5);

        if (! other.equalsIgnoreCase (disc))
        {
            // The catalog shows one edition, and finds items by the volume's name and version: a new pressing has the same ones.
            const bool mayBeEdition = row.text (4).equalsIgnoreCase (volume.productName) && canHaveEditions (volume.productName);

            if (MadeForVolume::isUsers (other, state, option) && ! (mayBeEdition && isEditionOf (other, row.text (1) == volume.version)))
                return { "you have another volume of that name, from the disc " + other + ". Uninstall that first if you don't need it." };
        }
        else if (other != disc || ! isKnown)
        {
            if (MadeForVolume::isOnlyTold (other))
                identity.isOnlyNamesake = true;
            else if (other == disc)    // earlier versions also installed some that differ in capitals only
                return { "its disc is called like that of " + name.quoted() + ". Uninstall that first if you don't need it." };
        }
        else if (name == volume.volumeName && ! isPack && ! isEditionOf (disc, false))
        {
            if (MadeForVolume::isUsers (disc, state, option))
                return { "you have other items from a disc of the same name. Uninstall these first if you don't need them." };

            identity.isOnlyNamesake = true;
        }
    }

    return identity;
}
