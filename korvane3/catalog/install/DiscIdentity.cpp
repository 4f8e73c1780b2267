#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/import/CatalogImport.h>
#include <korvane3/catalog/install/DiscIdentity.h>
#include <korvane3/catalog/install/NamesInUse.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/catalog/refill/SavedVolumes.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/database/CatalogDatabase.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/XmlNames.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Signature.h>
#include <toolkit/ForeignName.h>

using juce::File;
using juce::String;
using Items = std::set<String>;

// Those that no list shows only belong to others.
static bool isListed (const String& peerSource)    { return ! peerSource.equalsIgnoreCase ("true"); }

static Items findItemsOf (const SqlStatement& volumes, bool onlyListed = false)
{
    Items items;

    for (const auto row : KorvaneDB::select (SqlStatement ("SELECT i.field1, c.peerSource FROM Products_Data_Table i JOIN "
                                                           "Category_Info_Table c USING (contentIdentifier) JOIN All_Products_Table v ON "
                                                           "v.volumeIdentifier = c.volumeIdentifier WHERE ").add (volumes)))
        if (! onlyListed || isListed (row.text (1)))
            items.insert (row.text (0).toLowerCase());

    return items;
}

static Items findItems (const String& previewDiscId, bool onlyListed = false)
{
    return findItemsOf (SqlStatement ("v.previewDiscId = ?", previewDiscId), onlyListed);
}

namespace
{
    struct Content
    {
        Items items, listed;
        String category;    // the first one
    };
}

// Old discs have no document.
static Content findContentOn (const File& catalogDocument, const String& previewDiscId)
{
    CatalogImport volume;

    if (volume.read (catalogDocument) != ProcedureStatus::Success)
        return { findItems (previewDiscId), {}, {} };

    const auto& document = volume.getDocument();
    Content content { {}, {}, document.categories.empty() ? String() : document.categories.front().id };

    for (const auto& item : document.items)
    {
        content.items.insert (item.id().toLowerCase());

        if (isListed (document.categories[item.category].peerSource))
            content.listed.insert (item.id().toLowerCase());
    }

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

// Packs of a volume have different items. So only one whose category is known has to bring those again.
static bool belongsToOthers (const Content& pack, const MyProductData& volume)
{
    const auto& disc = volume.previewDiscId;
    const bool isVersionKnown = KorvaneDB::exists ("SELECT 1 FROM All_Products_Table JOIN Products_Schema_Table USING (productIdentifier) "
                                                   "WHERE previewDiscId = ? AND volumeName = ? AND version = ? AND productCategory = ? "
                                                   "COLLATE NOCASE", disc, volume.volumeName, volume.version, volume.productName);
    juce::StringArray owned (disc);
    return (isVersionKnown || MyProductsDB::isMyProduct (owned))
        && (! hasCategory (disc, pack.category) || areEditions (pack.items, findItems (disc)));
}

static bool haveSameAttributes (const juce::XmlElement& a, const juce::XmlElement& b)
{
    bool areSame = a.getNumAttributes() == b.getNumAttributes();

    for (int i = 0; areSame && i < a.getNumAttributes(); ++i)
        areSame = b.compareAttribute (a.getAttributeName (i), a.getAttributeValue (i));

    return areSame;
}

// The documents of packs are collected in one, to which each gives its first folder.
static bool isAmongPacks (const File& document, const File& collected)
{
    const auto pack = xml::parseForeign (document), whole = xml::parseForeign (collected);
    const juce::XmlElement *own = pack.get(), *all = whole.get();

    for (const auto* tag : { "volume", "disc" })
    {
        if (own == nullptr || all == nullptr || ! haveSameAttributes (*own, *all))
            return false;

        own = xml::child (*own, tag);
        all = xml::child (*all, tag);
    }

    const auto* folder = own != nullptr && all != nullptr ? xml::child (*own, "parent") : nullptr;

    if (folder != nullptr)
        for (const auto* other : all->getChildIterator())
            if (other->isEquivalentTo (folder, true))
                return true;

    return false;
}

static bool areSame (const File& a, const File& b)    { return a.existsAsFile() ? a.hasIdenticalContentTo (b) : ! b.existsAsFile(); }

// On a disc they lie beside the document, in a catalog folder below it.
static File findFiltersOf (const File& document)
{
    const auto onDisc = document.getSiblingFile (document.getFileNameWithoutExtension() + "_Filter.xml");
    return onDisc.existsAsFile() ? onDisc : SavedDocument::filtersOf (document);
}

// Whether the catalog has its items from this document.
static bool isKnownFrom (const File& document, const String& previewDiscId, bool isPack)
{
    const auto kept = SavedDocument::placeOf (previewDiscId);

    if (! kept.existsAsFile())
        return findContentOn (document, previewDiscId).items == findItems (previewDiscId);

    return (areSame (document, kept)
             && areSame (findFiltersOf (document), SavedDocument::filtersOf (kept)))
        || (isPack && isAmongPacks (document, kept));
}

// The catalog knows the disc, and nobody has its volume.
static bool isOnlyKnown (const String& previewDiscId)
{
    const auto volumes = KorvaneDB::select ("SELECT productInfo, option FROM All_Products_Table WHERE previewDiscId = ? COLLATE NOCASE",
                                            previewDiscId);

    for (const auto volume : volumes)
        if (MadeForVolume::isUsers (previewDiscId, volume.integer (0), volume.integer (1)))
            return false;

    return ! volumes.isEmpty();
}

bool isToldOtherwise (const String& previewDiscId, const File& document, bool isPack)
{
    return document.existsAsFile() && isOnlyKnown (previewDiscId) && ! isKnownFrom (document, previewDiscId, isPack)
        && CatalogImport().read (document) == ProcedureStatus::Success;    // a scratched disc has a damaged one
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

bool isOfDisc (const String& volume, const String& previewDiscId)
{
    return KorvaneDB::exists ("SELECT 1 FROM All_Products_Table WHERE previewDiscId = ? COLLATE NOCASE AND volumeName = ?", previewDiscId,
                              volume);
}

DiscIdentity identifyDisc (const MyProductData& volume, const File& catalogDocument, bool isPack, const MadeForVolume& made)
{
    const auto& disc = volume.previewDiscId;

    if (const auto templates = disc + ".tzproject"; areTemplatesInstalled (templates, made))
        return { "its disc is called like that of " + templates.quoted() + "." };

    const bool hasFonts = ProductLine::named (volume.productName).catalog.form == CatalogTraits::Form::fonts;

    if (hasFonts && NamesInUse::isOfFontLibrary (volume.volumeName))
        return { "its name is that of a part of your font library." };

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

    // What the catalog lacks would never be listed.
    const auto bringsTheSame = [&]
    {
        return isKnownFrom (catalogDocument, disc, isPack)
            || (isPack ? belongsToOthers (getContent(), volume)
                       : isEditionOf (disc, false) && std::ranges::includes (findItems (disc, true), getContent().listed));
    };

    // One of those that bring only files would put them among the other's.
    const auto isOfOtherLine = [&] (const String& known)
    {
        return isPack && known.isNotEmpty() && ProductLine::named (known).type != ProductLine::named (volume.productName).type;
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
        else if (name == volume.volumeName && MadeForVolume::isUsers (disc, state, option)
                 && (isOfOtherLine (row.text (4)) || ! bringsTheSame()))
            return { ! isPack && isEditionOf (disc, false)
                        ? "this disc has items that your edition lacks. Please uninstall that first, with File > Uninstall Products."
                        : "you have other items from a disc of the same name. Uninstall these first if you don't need them." };
    }

    // A pack comes to those whose previews the user has kept.
    if (isKnown && isToldOtherwise (disc, catalogDocument, isPack)
         && (! isPack || MadeForVolume::isOnlyTold (disc) || ! belongsToOthers (getContent(), volume)))
        identity.isOnlyNamesake = true;

    return identity;
}

// Downloaded packs of one volume have different items, and add to each other. Its disc is one like others.
static bool addsToOthers (const ProductDetail& volume)
{
    return volume.isDownloadableProduct && ProductLine::named (volume.productName).install.growsByPacks;
}

// By name; other volumes have none.
static std::map<String, String> findLetters (const File& folder)
{
    std::map<String, String> letters;

    for (const auto& file : folder.findChildFiles (File::findFiles, false, "*.phf;*.tzf", File::FollowSymlinks::no))
        if (const auto print = desktop::printOf (file); print.isNotEmpty())    // their pictures can have gigabytes
            letters[file.getFileName()] = print;

    return letters;
}

// A colleague can have other ones in the same catalog.
File noteOfEdition (const String& previewDiscId)
{
    return ForeignName (previewDiscId + ".txt").in (Databasefunc::getCatalogFile().getSiblingFile ("Letters"));
}

static String nameOfDocument (const String& previewDiscId)    { return previewDiscId + ".xml"; }

void noteEdition (const String& previewDiscId, const File& catalogDocument)
{
    const auto note = noteOfEdition (previewDiscId);
    auto prints = findLetters (catalogDocument.getParentDirectory());

    // A collection's tells it in other words.
    if (Utilities::getDiscId (catalogDocument.getParentDirectory().getParentDirectory()) == previewDiscId)
        prints[nameOfDocument (previewDiscId)] = desktop::printOf (catalogDocument);

    juce::StringArray lines;

    for (const auto& [name, print] : prints)
        if (print.isNotEmpty())
            lines.add (print + " " + name);

    const auto text = lines.joinIntoString ("\n");

    if (text.isEmpty() ? note.existsAsFile() : note.getParentDirectory().createDirectory().wasOk())
        desktop::UnfinishedFile::write (note, text.toRawUTF8(), text.getNumBytesAsUTF8());
}

static std::map<String, String> readEdition (const String& previewDiscId)
{
    std::map<String, String> prints;    // by name

    for (const auto& line : juce::StringArray::fromLines (noteOfEdition (previewDiscId).loadFileAsString()))
        if (const auto name = line.fromFirstOccurrenceOf (" ", false, false); name.isNotEmpty())
            prints[name] = line.upToFirstOccurrenceOf (" ", false, false);

    return prints;
}

bool isDocumentNoted (const String& previewDiscId)
{
    return readEdition (previewDiscId).contains (nameOfDocument (previewDiscId));
}

// The document that the catalog keeps can be older than the files that were installed last.
String findOtherEdition (const String& previewDiscId, const File& catalogDocument)
{
    const auto installed = readEdition (previewDiscId);
    const auto folder = catalogDocument.getParentDirectory();

    if (installed.contains (nameOfDocument (previewDiscId)))
        for (const auto& [name, print] : installed)
            if (const auto here = desktop::printOf (findBelow (folder, name)); here.isNotEmpty() && here != print)
                return print + " " + here;

    return {};
}

// A font's letters lie beside the document, which says nothing of them. Those that were installed by earlier versions aren't noted.
bool hasOtherLetters (const String& previewDiscId, const File& place)
{
    auto known = readEdition (previewDiscId);
    known.erase (nameOfDocument (previewDiscId));

    if (known.empty())
    {
        juce::StringPairArray volume;
        volume.set ("catalogFolder", {});
        KorvaneDB::GetVolumeAttributes (previewDiscId, volume);
        const auto folder = volume["catalogFolder"];
        known = findLetters (File::isAbsolutePath (folder) ? File (folder) : MadeForVolume::findHidden (previewDiscId));
    }

    return std::ranges::any_of (known, [&] (auto& one)
    {
        const auto print = desktop::printOf (findBelow (place, one.first));
        return print.isNotEmpty() && print != one.second;
    });
}

bool isOtherEdition (const ProductDetail& volume, const File& catalogDocument)
{
    const auto kept = SavedDocument::findInstalled (volume.previewDiscId);
    const bool canHavePacks = ProductLine::named (volume.productName).install.growsByPacks;    // which the one document collects, too
    return ! volume.isDownloadableProduct && kept.existsAsFile() && catalogDocument.existsAsFile()
        && ((! areSame (catalogDocument, kept) && ! (canHavePacks && isAmongPacks (catalogDocument, kept)))
             || hasOtherLetters (volume.previewDiscId, catalogDocument.getParentDirectory()));
}

std::optional<String> findFormerVolume (const ProductDetail& volume, const File& catalogDocument)
{
    const auto lineOf = [] (const String& name) { return ProductLine::named (name).type; };
    std::optional<String> former;
    std::vector<Items> known;    // of the same disc and line

    for (const auto row : KorvaneDB::select ("SELECT volumeIdentifier, previewDiscId, productInfo, option, productCategory FROM "
                                             "All_Products_Table LEFT JOIN Products_Schema_Table USING (productIdentifier) WHERE "
                                             "volumeName = ? ORDER BY volumeIdentifier", volume.volumeName))
    {
        const auto disc = row.text (1);    // none: another one has its name by now
        const int option = row.integer (3);

        if (disc.isNotEmpty() && MadeForVolume::isUsers (disc, row.integer (2), option))
            return {};

        if (option == kPreviewsOnWeb)    // so an uninstall leaves it, while the catalog was only told of others
            former = disc;

        if ((disc.isEmpty() || disc.equalsIgnoreCase (volume.previewDiscId)) && lineOf (row.text (4)) == lineOf (volume.productName))
            known.push_back (findItemsOf (SqlStatement ("v.volumeIdentifier = ?", row.integer (0))));
    }

    if (! former)
        return {};

    const auto items = findContentOn (catalogDocument, volume.previewDiscId).items;
    const auto isSame = [&] (const Items& others)
    {
        return addsToOthers (volume) || (std::ranges::includes (others, items) && (! items.empty() || others.empty()));
    };
    return std::ranges::any_of (known, isSame) && ! isOtherEdition (volume, catalogDocument) ? std::nullopt : former;
}
