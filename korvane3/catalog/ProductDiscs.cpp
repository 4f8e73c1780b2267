#include <korvane3/catalog/ImportRules.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/XmlNames.h>
#include <platform/Folders.h>

using juce::File;
using juce::String;

juce::Array<File> Utilities::getMountedDiscs()
{
    juce::Array<File> discs;

    for (const auto& root : desktop::Folders::volumeRoots())
        discs.addArray (root.findChildFiles (File::findDirectories, false));

    return discs;
}

File Utilities::findDvdRoot (const String& discId)
{
    for (const auto& disc : getMountedDiscs())
        if (disc.getFileName() == discId)
            return disc;

    return {};
}

String Utilities::getRootDriveForDisc (const String& discId)
{
    const auto root = findDvdRoot (discId);
    return root == File() ? String() : File::addTrailingSeparator (root.getFullPathName());
}

File findBelow (const File& folder, const String& path)
{
    if (folder == File())
        return {};

    auto found = folder;

    for (const auto& name : juce::StringArray::fromTokens (path, "/\\", {}))
    {
        if (name == "..")
            return {};

        if (name.isEmpty() || name == ".")
            continue;

        if (found.getChildFile (name).exists())
        {
            found = found.getChildFile (name);
            continue;
        }

        const auto entries = found.findChildFiles (File::findFilesAndDirectories, false);
        const auto* entry = std::find_if (entries.begin(), entries.end(), [&] (auto& f) { return f.getFileName().equalsIgnoreCase (name); });

        if (entry == entries.end())
            return {};

        found = *entry;
    }

    return found.exists() ? found : File();
}

bool isDiscId (const String& id)    { return id.isNotEmpty() && id[0] != '.' && File::createLegalFileName (id) == id; }

File findCatalogDocument (const File& disc, const String& previewDiscId)
{
    for (auto* folder : { "Korvane3", "Korvane", "Korvane_3", "mp3" })
        if (const auto document = findBelow (disc, String (folder) + "/" + previewDiscId + ".xml"); document != File())
            return document;

    return {};
}

std::optional<ProductDetail> describeVolume (const File& catalogDocument)
{
    const auto document = xml::openForeign (catalogDocument);
    const auto product = document != nullptr ? document->getDocumentElement() : nullptr;
    const auto* volume = product != nullptr && xml::hasTag (*product, "product") ? xml::child (*product, "volume") : nullptr;

    if (volume == nullptr)
        return {};

    ProductDetail detail;
    const auto line = ImportRules::lineOfDocument (xml::attribute (*product, "id").trim());
    detail.productName = line != kNoProductType ? ProductNames::getProductNameOnProductType (line) : xml::attribute (*product, "id").trim();
    detail.version = xml::attribute (*product, "version").trim();
    detail.displayName = xml::attribute (*product, "name").trim();
    detail.isDownloadableProduct = xml::intAttribute (*product, "IsDownloadableProduct") != 0;
    detail.volumeName = xml::attribute (*volume, "id").trim();
    detail.newProductName = xml::attribute (*volume, "NewProductName");
    detail.baseVersion = xml::attribute (*volume, "baseK3Version");
    detail.previewDiscId = xml::attribute (*volume, "preview_discid").trim();
    detail.previewInstallDir = xml::attribute (*volume, "preview_install_dir").trim();
    detail.volumeNumber = xml::intAttribute (*volume, "number");
    detail.groupId = xml::intAttribute (*volume, "GroupId");
    detail.layeredPreviewsInstallSize = xml::intAttribute (*volume, "layeredPreviews_install_size");
    detail.mergedPreviewsInstallSize = xml::intAttribute (*volume, "mergedPreviews_install_size");
    detail.totalSourceSize = xml::doubleAttribute (*volume, "totalSourceSize");
    detail.totalPreviewSize = xml::doubleAttribute (*volume, "totalPreviewSize");
    detail.totalMediumSize = xml::doubleAttribute (*volume, "totalMediumSize");
    detail.totalHighSize = xml::doubleAttribute (*volume, "totalHighSize");
    detail.catalogFileFolder = catalogDocument.getParentDirectory().getFullPathName();
    detail.isNewProduct = true;

    if (detail.displayName.isEmpty())
        detail.displayName = detail.productName;

    return detail;
}
