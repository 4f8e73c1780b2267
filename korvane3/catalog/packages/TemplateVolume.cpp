#include <korvane3/catalog/packages/TemplateVolume.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <kit/ProgramFolders.h>
#include <markupscan/ForeignXml.h>
#include <platform/UnfinishedFile.h>

using juce::File;
using juce::String;
using juce::XmlElement;

static File documentNamed (const String& name)    { return File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile ("UpdatesXML/" + name); }

static bool write (const XmlElement& document, const File& file)
{
    const auto text = document.toString().toStdString();
    return file.getParentDirectory().createDirectory() && desktop::UnfinishedFile::write (file, text.data(), text.size());
}

static XmlElement* setsIn (const XmlElement* document)
{
    const auto* filters = document != nullptr ? document->getChildByName ("Filters") : nullptr;
    return filters != nullptr ? filters->getChildByName ("Set") : nullptr;
}

static bool writeFilters (const ContentInstall& install)
{
    const auto file = documentNamed ("Filter/" + install.getKey() + "_Filter.xml");
    const XmlElement filters (*install.filters);
    const auto earlier = install.mergesFilters && file.existsAsFile() ? xml::parseForeign (file) : nullptr;

    if (auto *from = setsIn (earlier.get()), *to = setsIn (&filters); from != nullptr && to != nullptr)
        for (const auto* set : from->getChildIterator())
        {
            bool isThere = set->hasTagName ("All");

            for (const auto* own : to->getChildIterator())
                isThere = isThere || own->isEquivalentTo (set, true);

            if (! isThere)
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

    for (const auto& [name, value] : Attributes { { "id", volume }, { "name", volume }, { "number", "" }, { "volumetype", "" }, { "sourcefiletype", "" },
                                                  { "preview_discid", key }, { "preview_path_on_disc", "" }, { "preview_install_dir", "" },
                                                  { "totalPreviewSize", "" }, { "totalSourceSize", "" }, { "baseK3Version", "3.78 Build 106" } })
        element.setAttribute (name, value);

    return product;
}

bool recordTemplateVolume (const ContentInstall& install)
{
    using namespace KorvaneDB;

    if (install.filters == nullptr || install.contents.empty())
        return true;

    const auto& last = install.contents.back().columns;
    const auto volume = install.filters->getAttributeValue (1), version = last["Version"], key = install.getKey();
    const auto folder = install.package.getSiblingFile (key).getFullPathName();
    const int product = last["PID"].getIntValue(), previews = KvDataModel::getInstance()->GetPreviewsTypeToInstall();

    const bool isRecorded = execute ("DELETE FROM All_Products_Table WHERE previewDiscId = ? AND volumeName = ? AND version <> ?", key, volume, version)
        && (isVolumeVersionAvailable (volume, version)
              ? execute ("UPDATE All_Products_Table SET catalogFolder = ?, option = 1, productInfo = 1, installedPreviewsType = ?, previewDiscId = ? "
                         "WHERE volumeName = ? AND version = ?", folder, previews, key, volume, version)
              : execute ("INSERT INTO All_Products_Table VALUES (?1, ?2, ?2, ?3, NULL, '', ?4, '', '', 1, ?5, 1, ?6, '', ?7, ?8, ?9, '', '')",
                         product, volume, version, install.volumeType, folder, key, previews, install.totalPreviewSize, install.totalSize));

    return isRecorded && writeFilters (install)
        && write (describe (getProductNameForIdentifier (product).category, volume, version, key), documentNamed (key + ".xml"));
}
