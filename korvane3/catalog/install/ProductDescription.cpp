/*
 * Builds a ProductDetail from one of three origins: a catalog document on a disc, a package of
 * templates, or the catalog database. describeVolume picks the reader by the root element, and a
 * collection gets its volumes as children while a single volume gets its preview folders. Children
 * copy values from their parent, so the parent's fields have to be set before they are made.
 * Documents and packages that can't be described give an empty optional.
 */
#include <korvane3/catalog/import/CatalogDocument.h>
#include <korvane3/catalog/install/ProductDescription.h>
#include <korvane3/catalog/packages/PlugInManager.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/ProductLine.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/XmlNames.h>

using juce::File;
using juce::String;

// Windows show them, and measure them whenever they are painted. The catalog takes no longer ones either.
static String textOf (const juce::XmlElement& element, const char* attribute)
{
    return CatalogLimits::asName (xml::attribute (element, attribute));
}

// Documents don't agree on how a line is written.
static String productOf (const juce::XmlElement& element, const char* attribute)
{
    // A line that isn't recognised keeps the text of the document, so an unknown product still has
    // a name.
    const auto id = textOf (element, attribute);
    const auto line = lineOfDocument (id);
    return line != kNoProductType ? ProductNames::getProductNameOnProductType (line) : id;
}

// What volumes of their own and those of a collection have in common.
static void readVolume (const juce::XmlElement& volume, ProductDetail& detail)
{
    detail.volumeName = textOf (volume, "id");
    detail.previewDiscId = textOf (volume, "preview_discid");
    detail.previewInstallDir = textOf (volume, "preview_install_dir");
    // The present group is the fallback, so a caller that wants to hand one down has to set it
    // before this call.
    detail.groupId = xml::intAttribute (volume, "GroupId", detail.groupId);
    detail.totalSourceSize = xml::doubleAttribute (volume, "totalSourceSize");
    detail.totalPreviewSize = xml::doubleAttribute (volume, "totalPreviewSize");
}

//---- A volume

static void readPreviewDiscs (const juce::XmlElement& parent, ProductDetail& detail)
{
    const auto* discs = xml::child (parent, "PreviewDiscInfo");

    if (discs == nullptr)
        return;

    // The parts start as copies of the volume. The children are cleared because the second call
    // for a volume would otherwise copy the parts of the first into each new one.
    auto ofAll = detail;
    ofAll.children.clear();

    // There is one part for each folder, not for each disc: two discs with three folders each make
    // six parts, and a disc without folders makes none.
    for (const auto* disc : discs->getChildIterator())
        for (const auto* folder : disc->getChildIterator())
        {
            // Counts the parts already there, so the limit holds for the product and volume
            // elements together.
            if (detail.children.size() >= CatalogLimits::parts)
                return;

            auto part = ofAll;
            part.previewDiscId = textOf (*disc, "id");
            part.discNumber = xml::intAttribute (*disc, "number");
            part.previewInstallDir = textOf (*folder, "id");
            part.totalPreviewSize = xml::doubleAttribute (*folder, "previewSize");
            part.installationType = kInstallPreviewFolder;
            detail.children.push_back (std::move (part));
        }
}

static void readProduct (const juce::XmlElement& product, const juce::XmlElement& volume, ProductDetail& detail)
{
    // The name is brought to the catalog's form first, as the lookups for songs below go by it.
    detail.productName = productOf (product, "id");
    detail.version = textOf (product, "version");
    detail.displayName = textOf (product, "name");
    detail.isDownloadableProduct = xml::boolAttribute (product, "IsDownloadableProduct");

    // Documents of songs give their line other names.
    if (ProductLine::named (detail.productName).kind == ItemKind::song)
        if (const int known = KorvaneDB::getProductIdentifierForName (detail.productName); known > 0)
            detail.displayName = KorvaneDB::getProductNameForIdentifier (known).displayName;

    readVolume (volume, detail);
    detail.newProductName = textOf (volume, "NewProductName");
    detail.baseVersion = textOf (volume, "baseK3Version");
    detail.volumeNumber = xml::intAttribute (volume, "number");
    detail.layeredPreviewsInstallSize = xml::intAttribute (volume, "layeredPreviews_install_size");
    detail.mergedPreviewsInstallSize = xml::intAttribute (volume, "mergedPreviews_install_size");
    detail.totalMediumSize = xml::doubleAttribute (volume, "totalMediumSize");
    detail.totalHighSize = xml::doubleAttribute (volume, "totalHighSize");

    const auto* disc = xml::child (volume, "disc");
    // Only the first disc element is looked at; one parent element in it is enough.
    detail.hasCategories = disc != nullptr && xml::child (*disc, "parent") != nullptr;

    // Comes after the lookup for songs, which can also leave the name empty, and before the
    // preview discs, whose parts copy it.
    if (detail.displayName.isEmpty())
        detail.displayName = detail.productName;

    // These come last, since each part is a copy of what has been read so far. The discs can stand
    // under the product, the volume or both.
    readPreviewDiscs (product, detail);
    readPreviewDiscs (volume, detail);
}

//---- A collection: one disc with several volumes

static constexpr int cutbenchGroup = 8;

static void readLibrary (const juce::XmlElement& library, ProductDetail& detail)
{
    detail.productName = productOf (library, "productType");
    detail.version = textOf (library, "version");
    detail.baseVersion = textOf (library, "baseK3Version");
    detail.hasMasterDisc = true;
    // The collection has one name for both, as its label is that of the master disc.
    detail.volumeName = detail.masterLabelName = textOf (library, "id");
    detail.totalTextureSize = xml::doubleAttribute (library, "totaltexturesize");
    detail.displayName = textOf (library, "displayName");

    if (detail.displayName.isEmpty())
        detail.displayName = detail.productName;

    // Has to be decided before the loop, because the volumes take over the group. The comparison
    // ignores capitals.
    if (detail.displayName.equalsIgnoreCase ("Cutbench"))
        detail.groupId = cutbenchGroup;

    for (const auto* element : library.getChildIterator())
    {
        // Elements with other tags are passed over, and so are volumes beyond the limit; those
        // read before stay.
        if (! xml::hasTag (*element, "volume") || detail.children.size() >= CatalogLimits::parts)
            continue;

        ProductDetail volume;
        // Set before readVolume, which keeps it unless the element has a GroupId of its own.
        volume.groupId = detail.groupId;
        readVolume (*element, volume);
        volume.version = textOf (*element, "version");
        volume.baseVersion = detail.baseVersion;
        // A volume can belong to another line than its collection; without a type of its own it
        // takes that of the collection.
        volume.productName = textOf (*element, "productType").isNotEmpty() ? productOf (*element, "productType") : detail.productName;
        volume.displayName = detail.displayName;
        volume.masterPreviewDiscId = textOf (*element, "masterPreviewDiscId");
        volume.discNumber = xml::intAttribute (*element, "masterDiscNumber");
        // Both are needed: an id with disc number 0 doesn't make a master disc.
        volume.hasMasterDisc = volume.masterPreviewDiscId.isNotEmpty() && volume.discNumber > 0;
        volume.catalogFileFolder = detail.catalogFileFolder;
        volume.isNewProduct = true;
        detail.children.push_back (std::move (volume));
    }
}

std::optional<ProductDetail> describeVolume (const File& catalogDocument)
{
    const auto document = catalogDocument != File() ? xml::openForeign (catalogDocument) : nullptr;    // discs of templates have none
    const auto root = document != nullptr ? document->getDocumentElement() : nullptr;

    if (root == nullptr)
        return {};

    ProductDetail detail;
    detail.isNewProduct = true;
    // Set before the readers run, as volumes of a collection and preview parts copy it.
    detail.catalogFileFolder = catalogDocument.getParentDirectory().getFullPathName();

    // A product without a volume element isn't described at all, whereas a library without volumes
    // gives a detail with no children.
    if (const auto* volume = xml::child (*root, "volume"); volume != nullptr && xml::hasTag (*root, "product"))
        readProduct (*root, *volume, detail);
    else if (xml::hasTag (*root, "library"))
        readLibrary (*root, detail);
    else
        return {};

    return detail;
}

//---- A package of templates

std::optional<ProductDetail> describePackage (const File& package)
{
    const auto info = PlugInManager::GetPlugInDetails (package);

    if (info == nullptr)
        return {};

    ProductDetail detail;
    // The catalog is asked by the file name of the package, not by the names inside it, so a
    // renamed file can count as new.
    detail.inCatalog = KorvaneDB::IsTzDVolume (package.getFileName());
    detail.isNewProduct = ! detail.inCatalog;
    detail.productName = detail.displayName = textOf (*info, "ProductName");
    detail.baseVersion = textOf (*info, "Korvane3Version");
    detail.volumeName = textOf (*info, "VolumeName");
    detail.previewDiscId = textOf (*info, "plugInName");
    detail.version = textOf (*info, "plugInVersion");
    detail.totalSourceSize = xml::doubleAttribute (*info, "TotalSize");
    detail.totalPreviewSize = xml::doubleAttribute (*info, "TotalPreviewSize");
    detail.installationType = (InstallationType) xml::intAttribute (*info, "SourceInstalOption");
    detail.newProductName = textOf (*info, "ProductDisplayName");
    detail.isSingleTemplate = xml::intAttribute (*info, "IsQDKSingle") != 0;
    detail.hasParts = xml::intAttribute (*info, "HasParts") != 0;
    detail.catalogFolderName = textOf (*info, "CatFolderName");
    detail.discRootPath = package.getFullPathName();

    // A value of 0 isn't taken as a choice, so the package is installed as kInstallLow.
    if (detail.installationType == InstallationType())
        detail.installationType = kInstallLow;

    // Without a usable size, the project files beside the package are added up, not those in
    // folders below. Bytes become megabytes of 1048576: files of 3145728 bytes together give 3.
    if (detail.totalPreviewSize <= 0)
        for (const auto& part : package.getParentDirectory().findChildFiles (File::findFiles, false, "*.tzproject"))
            detail.totalPreviewSize += double (part.getSize()) / (1 << 20);

    return detail;
}

//---- The catalog

ProductDetail CreateProductDetailData (const String& volume, const String& version)
{
    juce::StringPairArray values;

    for (auto* key : { "productGroupId", "totalSourceSize", "totalPreviewSize", "volumeNumber", "volumeIdentifier" })
        values.set (key, {});

    KorvaneDB::GetVolumeAttributes (volume, version, values);
    // The disc id found here is what the two questions about the master disc below go by, so this
    // has to come first.
    const auto [category, previewDiscId] = KorvaneDB::getProdDetailOnVolume (volume, version);

    ProductDetail detail;
    detail.volumeName = volume;
    detail.version = version;
    detail.previewDiscId = previewDiscId;
    detail.productName = detail.displayName = category;
    // A value that is missing or isn't a number becomes 0 here and in the lines below.
    detail.volumeNumber = values["volumeNumber"].getIntValue();
    detail.groupId = values["productGroupId"].getIntValue();
    detail.totalPreviewSize = values["totalPreviewSize"].getDoubleValue();
    detail.totalSourceSize = values["totalSourceSize"].getDoubleValue();
    detail.masterLabelName = KorvaneDB::GetMasterLableName (previewDiscId);
    detail.masterPreviewDiscId = KorvaneDB::GetMasterDiscIdOnVolume (previewDiscId);
    detail.inCatalog = MyProductsDB::isMyProduct (volume, version);
    // Adds the preview discs to the detail. They are found by the volume's identifier, so the
    // attributes have to be read before.
    KorvaneDB::GetPreviewDiscInfo (values["volumeIdentifier"].getIntValue(), detail);
    return detail;
}
