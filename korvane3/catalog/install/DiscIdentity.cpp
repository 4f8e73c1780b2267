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

namespace
{
    struct Content
    {
        Items items;
        String category;    // the first one
    };
}

// Old discs have no document.
static Content findContentOn (const File& catalogDocument, const String& previewDiscId)
{
    CatalogImport volume;

    if (volume.read (catalogDocument) != ProcedureStatus::Success)
        return { findItems (previewDiscId), {} };

    const auto& document = volume.getDocument();
    Content content { {}, document.categories.empty() ? String() : document.categories.front().id };

    for (const auto& item : document.items)
        content.items.insert (item.id().toLowerCase());

    return content;
}

static bool areMostlyIn (const Items& items, const Items& others)
{
    return 2 * std::count_if (items.begin(), items.end(), [&] (auto& item) { return others.contains (item); }) >= std::ssize (items);
}

bool areEditions (const Items& a, const Items& b)
{
    const auto &fewer = a.size() < b.size() ? a : b, &more = a.size() < b.size() ? b : a;
    return fewer.empty() ? more.empty() : areMostlyIn (fewer, more);
}

bool hasCategory (const String& previewDiscId, const String& category)
{
    return KorvaneDB::exists ("SELECT 1 FROM Category_Info_Table c JOIN All_Products_Table v ON v.volumeIdentifier = c.volumeIdentifier "
                              "WHERE v.previewDiscId = ? COLLATE NOCASE AND c.category1_Id = ? COLLATE NOCASE", previewDiscId, category);
}

// Packs of a volume have different items. So only one whose category is known has to bring those again, unless nobody has any of the others:
// then these may be a stranger's, and those of the volume come again with their own packs.
static bool belongsToOthers (const Content& pack, const MyProductData& volume)
{
    const auto& disc = volume.previewDiscId;
    const auto known = findItems (disc);
    const bool isVersionKnown = KorvaneDB::exists ("SELECT 1 FROM All_Products_Table JOIN Products_Schema_Table USING (productIdentifier) "
                                                   "WHERE previewDiscId = ? AND volumeName = ? AND version = ? AND productCategory = ? "
                                                   "COLLATE NOCASE", disc, volume.volumeName, volume.version, volume.productName);

    if (MadeForVolume::isOnlyTold (disc))
        return isVersionKnown && areMostlyIn (pack.items, known);

    juce::StringArray owned (disc);
    return (isVersionKnown || MyProductsDB::isMyProduct (owned)) && (! hasCategory (disc, pack.category) || areEditions (pack.items, known));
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

    std::optional<Content> content;    // a large document takes a while, and most discs are new

    const auto getContent = [&]() -> const Content&
    {
        if (! content)
            content = findContentOn (catalogDocument, disc);

        return *content;
    };

    const auto isEditionOf = [&] (const String& other, bool isSameVersion)
    {
        const auto& items = getContent().items;
        const auto known = findItems (other);
        return isSameVersion ? known == items : areEditions (known, items);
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
        else if (name == volume.volumeName && ! (isPack ? belongsToOthers (getContent(), volume) : isEditionOf (disc, false)))
        {
            if (MadeForVolume::isUsers (disc, state, option))
                return { "you have other items from a disc of the same name. Uninstall these first if you don't need them." };

            identity.isOnlyNamesake = true;
        }
    }

    return identity;
}
