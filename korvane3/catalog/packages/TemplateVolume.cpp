#include <korvane3/catalog/packages/TemplateVolume.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/install/NamesInUse.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/catalog/refill/SavedVolumes.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/ProgramFolders.h>
#include <kit/files/WritableFolder.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/KeptDocument.h>
#include <markupscan/XmlNames.h>
#include <platform/MadeFiles.h>
#include <platform/desktop/Trash.h>

using juce::File;
using juce::String;
using juce::XmlElement;

// A colleague who shares his catalog may have the same templates, and those of his documents then serve both.
static bool canBeWritten (const File& document)
{
    return canBeWrittenTo (findFirstThere (document.getParentDirectory()));
}

static bool write (const XmlElement& document, const File& file)
{
    return ! Utilities::isOnMissingDrive (File (Utilities::getDefaultKorvane3CatalogPath()))
        && (! canBeWritten (file) || (file.getParentDirectory().createDirectory()
                                       && SavedDocument::makeWay (file) && xml::writeKept (file, document)));
}

static XmlElement* setsIn (const XmlElement* document)
{
    const auto* filters = document != nullptr ? document->getChildByName ("Filters") : nullptr;
    return filters != nullptr ? filters->getChildByName ("Set") : nullptr;
}

std::vector<File> getTemplateDocuments (const String& key)
{
    const auto document = SavedDocument::placeOf (key);
    return { document, SavedDocument::filtersOf (document) };
}

static XmlElement* volumeIn (const XmlElement* document)    { return document != nullptr ? document->getChildByName ("volume") : nullptr; }

// Parts of a volume share its folders. An item that is there already is replaced.
static void merge (const XmlElement& from, XmlElement& to)
{
    std::map<String, XmlElement*> known;    // by id

    for (auto* element : to.getChildIterator())
        if (element->hasAttribute ("id"))
            known.try_emplace (element->getStringAttribute ("id"), element);

    for (const auto* element : from.getChildIterator())
    {
        const bool hasId = element->hasAttribute ("id");
        const auto id = element->getStringAttribute ("id");
        const auto earlier = hasId ? known.find (id) : known.end();

        if (earlier != known.end() && element->hasTagName ("folder"))
        {
            merge (*element, *earlier->second);
            continue;
        }

        auto* copy = new XmlElement (*element);

        if (earlier != known.end())
            to.replaceChildElement (earlier->second, copy);
        else
            to.addChildElement (copy);

        if (hasId)
            known[id] = copy;
    }
}

bool addToTemplateDocument (const String& key, const XmlElement& folders)
{
    const auto file = getTemplateDocuments (key).front();
    const auto document = xml::parseForeign (file);
    auto* volume = volumeIn (document.get());

    if (volume == nullptr)    // a part without filters makes no volume
        return true;

    auto* parent = volume->getChildByName ("parent");

    if (parent == nullptr)
        parent = volume->createNewChildElement ("parent");

    merge (folders, *parent);
    return write (*document, file);
}

bool forgetTemplateVolume (const String& key)
{
    bool isForgotten = true;

    for (const auto row : KorvaneDB::select ("SELECT a.volumeIdentifier, a.volumeName, p.productCategory FROM All_Products_Table a JOIN "
                                             "Products_Schema_Table p USING (productIdentifier) WHERE a.previewDiscId = ?", key))
        if (ProductLine::named (row.text (2)).kind == ItemKind::project)
            isForgotten = isForgotten && KorvaneDB::execute ("DELETE FROM All_Products_Table WHERE volumeIdentifier = ?", row.integer (0))
                                      && KorvaneDB::execute ("DELETE FROM ctaFilter WHERE volumeName = ? AND productName = ? AND NOT "
                                                             "EXISTS (SELECT 1 FROM All_Products_Table v WHERE instr (', ' || "
                                                             "ctaFilter.volumeName || ', ', ', ' || v.volumeName || ', ') > 0)",
                                                             row.text (1), row.text (2));    // another's may be called alike, or "A, B"

    desktop::MadeFiles made ("volume " + key);
    std::set<File> deleted;

    for (const auto& document : getTemplateDocuments (key))
    {
        const bool wasThere = document.exists();
        const auto remove = [&] { return made.contains (document) ? document.deleteFile() : desktop::moveOutOfWay (document) != File(); };
        isForgotten = (! wasThere || ! canBeWritten (document) || remove()) && isForgotten;

        if (wasThere && ! document.exists())
            deleted.insert (document);
    }

    // Their folder can go with other templates. Then it would look as if these were on a drive that isn't there.
    made.leave (deleted);
    return isForgotten;
}

static bool writeFilters (const ContentInstall& install)
{
    const auto file = getTemplateDocuments (install.getKey()).back();
    const XmlElement filters (*install.filters);
    const auto earlier = install.mergesFilters && file.existsAsFile() ? xml::parseForeign (file) : nullptr;

    if (auto *from = setsIn (earlier.get()), *to = setsIn (&filters); from != nullptr && to != nullptr)
    {
        std::set<String> known;

        for (const auto* own : to->getChildIterator())
            known.insert (own->toString());

        for (const auto* set : from->getChildIterator())
            if (! set->hasTagName ("All") && known.insert (set->toString()).second)
                to->addChildElement (new XmlElement (*set));
    }

    return write (filters, file);
}

static XmlElement describe (const String& line, const String& volume, const String& version, const String& key)
{
    using Attributes = std::initializer_list<std::pair<const char*, String>>;
    XmlElement product ("product");

    for (const auto& [name, value] : Attributes { { "id", line }, { "name", line }, { "version", version }, { "singlecontent", "true" } })
        product.setAttribute (name, value);

    auto& element = *product.createNewChildElement ("volume");

    for (const auto& [name, value] : Attributes { { "id", volume }, { "name", volume }, { "number", "" }, { "volumetype", "" },
                                                  { "sourcefiletype", "" },
                                                  { "preview_discid", key }, { "preview_path_on_disc", "" }, { "preview_install_dir", "" },
                                                  { "totalPreviewSize", "" }, { "totalSourceSize", "" },
                                                  { "baseK3Version", "3.78 Build 106" } })
        element.setAttribute (name, value);

    return product;
}

static String volumeNameOf (const ContentInstall& install)
{
    return install.filters != nullptr && ! install.contents.empty() ? install.filters->getAttributeValue (1) : String();
}

static bool isOfTemplates (int product)
{
    return ProductLine::named (KorvaneDB::getProductNameForIdentifier (product).category).kind == ItemKind::project;
}

// The package itself says what it and its volume are called.
String findVolumeInPlaceOf (const ContentInstall& install)
{
    const auto key = install.getKey(), version = install.contents.empty() ? String() : install.contents.back().columns["Version"];

    if (const auto alike = NamesInUse::findAlike (key, volumeNameOf (install)); alike.isNotEmpty())
        return alike;

    // A download that is shown as a volume would no longer list its items.
    for (const auto row : KorvaneDB::select ("SELECT DISTINCT qff_file_name, PID FROM Tz_Download_Contents WHERE VID <> '' AND VID = ? AND "
                                             "Version = ? AND PID > 0 AND qff_file_name <> ?", volumeNameOf (install), version,
                                             key + ".tzproject"))
        if (! isOfTemplates (row.integer (1)))
            return row.text (0);

    for (const auto row : KorvaneDB::select ("SELECT a.volumeName, a.previewDiscId, a.productInfo, p.productCategory, a.volumeName = ?2 "
                                             "AND a.version = ?3 FROM All_Products_Table a JOIN Products_Schema_Table p USING "
                                             "(productIdentifier) WHERE a.previewDiscId = ?1 OR (a.volumeName = ?2 AND "
                                             "a.version = ?3)", key, volumeNameOf (install), version))
    {
        const bool isOwned = row.integer (2) == kVolumeOwned || row.integer (2) == kVolumeWithoutPreviews;
        const bool isOfOthers = row.integer (4) != 0 && row.text (1) != key;

        if (ProductLine::named (row.text (3)).kind != ItemKind::project || (isOwned && isOfOthers))
            return row.text (0);
    }

    // The catalog may have lost the volume whose previews are there.
    const SavedDocument kept (getTemplateDocuments (key).front());
    const bool isOfDisc = kept.volume.isNotEmpty() && ProductLine::named (kept.product).kind != ItemKind::project;
    return isOfDisc && MadeForVolume::isAnythingThere (key) ? kept.volume : String();
}

bool recordTemplateVolume (const ContentInstall& install)
{
    using namespace KorvaneDB;

    if (install.filters == nullptr || install.contents.empty())
        return true;

    if (findVolumeInPlaceOf (install).isNotEmpty())
        return false;

    const auto& last = install.contents.back().columns;
    const int product = last["PID"].getIntValue(), previews = KvDataModel::getInstance()->GetPreviewsTypeToInstall();
    const auto line = getProductNameForIdentifier (product).category;

    if (! isOfTemplates (product))    // a volume of another line would outlive its templates
        return true;

    const auto volume = volumeNameOf (install), version = last["Version"], key = install.getKey();
    const auto folder = install.package.getSiblingFile (key).getFullPathName();
    MyProductsDB::keepAwaited (folder);
    MyProductsDB::keepAwaitedExtras (key);

    const bool isRecorded = execute ("DELETE FROM All_Products_Table WHERE previewDiscId = ? AND volumeName = ? AND version <> ?", key,
                                     volume, version)
        && (isVolumeVersionAvailable (volume, version)
              ? execute ("UPDATE All_Products_Table SET catalogFolder = ?, option = 1, productInfo = 1, installedPreviewsType = ?, "
                         "previewDiscId = ? WHERE volumeName = ? AND version = ?", folder, previews, key, volume, version)
              : execute ("INSERT INTO All_Products_Table VALUES (?1, ?2, ?2, ?3, NULL, '', ?4, '', '', 1, ?5, 1, ?6, '', ?7, ?8, ?9, '', "
                         "'')",
                         product, volume, version, install.volumeType, folder, key, previews, install.totalPreviewSize, install.totalSize));

    const auto file = getTemplateDocuments (key).front();
    auto document = describe (line, volume, version, key);

    if (const auto earlier = xml::parseForeign (file); const auto* known = volumeIn (earlier.get()))
        for (const auto* parent : known->getChildIterator())
            volumeIn (&document)->addChildElement (new XmlElement (*parent));

    return isRecorded && writeFilters (install) && write (document, file);
}

std::map<String, const XmlElement*> findSourcesIn (const XmlElement& project)
{
    std::map<String, const XmlElement*> sources;

    if (const auto* list = xml::child (project, "Sources"))
        for (const auto* source : list->getChildIterator())
            sources.emplace (xml::attribute (*source, "id").trim(), source);

    return sources;
}

bool restoreTemplates (const String& key, const File& folder)
{
    const auto package = folder.getSiblingFile (key + ".tzproject");
    const auto document = xml::parseForeign (getTemplateDocuments (key).front());
    const auto* volume = volumeIn (document.get());
    const auto* folders = volume != nullptr ? volume->getChildByName ("parent") : nullptr;

    if (folders == nullptr || KorvaneDB::IsDownloadedContentExistsInDB (package.getFileName()))
        return true;

    XmlElement description ("browser");
    merge (*folders, description);
    const auto project = xml::parseForeign (folder.getChildFile ("TzProject.xml"));
    return KorvaneDB::InstallDownloadedContent ({ .contents = TzDPreferenceParser::read (description.toString()), .package = package,
                                                  .packageKey = key,
                                                  .discs = project != nullptr ? findSourcesIn (*project)
                                                                              : std::map<String, const XmlElement*>() });
}
