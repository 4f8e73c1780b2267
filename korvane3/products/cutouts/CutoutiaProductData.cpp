#include <korvane3/products/cutouts/CutoutiaProductData.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/data/queries/PresetPackages.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <kit/ProductNumbers.h>
#include <kit/ProgramFolders.h>
#include <kit/files/FileJobs.h>

using juce::File;
using juce::String;

static constexpr auto documentFolder = "PSD", vectorFolder = "Vectors", stillsFolder = "Extras";

CutoutiaProductData::CutoutiaProductData (const KvVideoProductData& other) : LineRecordOf (kCutoutia)
{
    static_cast<KvVideoProductData&> (*this) = other;
    const auto line = ProductNames::getProductNameOnProductType (other.itemProductType);
    setProductProperties (kCutoutia, line, line);
    frames = 1;
    kindOfOriginal = 0;
}

void CutoutiaProductData::fillFromCatalog (const CategoryInformation& category, const CatalogRow& row)
{
    KvVideoProductData::fillFromCatalog (category, row);
    frames = 1;
    resDpi = row.integer ("res_dpi");
    kindOfOriginal = row.integer ("contentType");
    fullDiscId = row.text ("FulldiscId");
    fullDiscNumber = row.integer ("FulldiscNum");
    zipFiles = { row.text ("LowZipFileName"), row.text ("MedZipFileName"), row.text ("HighZipFileName"), row.text ("FullZipFileName") };
    canvasWidth = row.integer ("CanvasWidth");
    canvasHeight = row.integer ("CanvasHeight");
    topLeftX = row.integer ("topleftX");
    topLeftY = row.integer ("topleftY");

    for (const auto& [key, value] : { std::pair ("NewX", &newX), { "NewY", &newY }, { "ScaleValue", &scaleValue } })
        if (! row.value (key).empty())
            *value = row.decimal (key);

    previewDiscId = category.volumePreviewDiscId;
    option = category.option;
    catalogFolder = category.catalogFolder + "/" + getPreviewFileName();
}

bool CutoutiaProductData::isNative() const       { return itemProductType == kCutoutia; }
bool CutoutiaProductData::isOfLibrary() const    { return itemProductType >= kShapebench && itemProductType <= kQuilloraCollections; }

//---- In batch lists

static void bigEndian (RecordWriter& write, float value)     { write.out.writeFloatBigEndian (value); }
static void bigEndian (RecordReader& read, float& value)     { value = juce::jlimit (0.0f, 1.0f, read.in.readFloatBigEndian()); }

template <typename Self, typename Archive>
void CutoutiaProductData::fields (Self& r, Archive& archive)
{
    archive (r.resDpi, r.parentId, r.type, r.contentIndex, r.fullDiscId, r.fullDiscNumber);

    if (r.isOfLibrary())
        archive.above (16, [&]
        {
            archive (r.extension);
            archive.dropped (String());
            archive.dropped (0);
            archive (r.highDiscId, r.highDiscNumber);
            bigEndian (archive, r.lowRatio);
            bigEndian (archive, r.mediumRatio);
            float whole = 0;
            bigEndian (archive, whole);
            archive.above (18, [&] { archive (r.kindOfOriginal); });
            archive.above (21, [&] { archive (r.previewDiscId, r.previewDiscNumber); });
        });
    else if (r.isOfTemplate())
        archive (r.sourceInstallPath);

    archive.above (14, [&] { archive (r.zipFiles[0], r.zipFiles[1], r.zipFiles[2], r.zipFiles[3]); });
}

template void CutoutiaProductData::fields (const CutoutiaProductData&, RecordWriter&);
template void CutoutiaProductData::fields (CutoutiaProductData&, RecordReader&);

bool CutoutiaProductData::readProductDataFromFile (juce::InputStream& in, ProductTypes type, int version)
{
    const bool isRead = LineRecordOf::readProductDataFromFile (in, type, version);
    constexpr int stills = 8;

    if (itemProductType == kAnimbench)
        previewType = stills;

    return isRead;
}

//---- Versions

// Lists don't keep those of the line's own items.
std::pair<String, int> CutoutiaProductData::getPreviewDisc() const
{
    if (isOfLibrary() && previewDiscId.isNotEmpty())
        return { previewDiscId, previewDiscNumber };

    return { previewDiscId.isNotEmpty() ? previewDiscId : KorvaneDB::getProdDetailOnVolume (volumeName, volumeVersion).previewDiscId,
             isOfLibrary() ? previewDiscNumber : 1 };
}

// The sizes of a library's picture, which old lists lack.
static std::pair<double, double> askForRatios (const CutoutiaProductData& picture)
{
    const auto row = NewKorvaneDB::GetContentsForItemId (picture.itemId, picture.discId);
    const auto sizeOf = [&] (const char* key)
    { return row[String (KorvaneDB::columnOfKey (picture.itemProductType, key))].getDoubleValue(); };
    const double whole = std::max (picture.width, picture.height);

    if (whole <= 0)
        return {};

    return { std::max (sizeOf ("lowResx"), sizeOf ("lowResy")) / whole, std::max (sizeOf ("midResx"), sizeOf ("midResy")) / whole };
}

std::vector<CutoutiaProductData::Version> CutoutiaProductData::getSizes() const
{
    if (isNative())
    {
        const auto [preview, number] = getPreviewDisc();
        return { { "Low", 0.125, preview, number, zipFiles[0] }, { "Med", 0.25, preview, number, zipFiles[1] },
                 { "High", 0.5, discId, discNumber, zipFiles[2] }, { "Full", 1, fullDiscId, fullDiscNumber, zipFiles[3] } };
    }

    if (! isOfLibrary())
        return { { itemProductType == kAnimbench ? String (stillsFolder) : sourceInstallPath, 1, discId, discNumber } };

    const auto [preview, number] = getPreviewDisc();
    const auto [low, medium] = lowRatio > 0 ? std::pair<double, double> (lowRatio, mediumRatio) : askForRatios (*this);
    std::vector<Version> sizes;

    if (low > 0)
        sizes.push_back ({ "Low", low, preview, number, zipFiles[0] });

    if (medium > 0)
        sizes.push_back ({ "Med", medium, discId, discNumber, zipFiles[1] });

    sizes.push_back ({ "High", 1, highDiscId, highDiscNumber, zipFiles[2] });
    return sizes;
}

CutoutiaProductData::Version CutoutiaProductData::getVersion (RenderType what, double scale) const
{
    if (what == kCopyDocument)
        return { documentFolder, 1, fullDiscId, fullDiscNumber, isOfLibrary() ? zipFiles[3] : String(), what };

    if (what == kCopyVectors)
    {
        const auto [preview, number] = getPreviewDisc();
        return { vectorFolder, 1, preview, number, {}, what };
    }

    constexpr double rounding = 1.0e-6;    // ratios are kept with fewer digits
    const auto sizes = getSizes();
    const auto found = std::find_if (sizes.begin(), sizes.end(), [=] (auto& size) { return scale <= size.scale + rounding; });
    return found != sizes.end() ? *found : sizes.back();
}

CutoutiaProductData::Version CutoutiaProductData::getBestVersion (RenderType what, double scale) const
{
    const auto needed = getVersion (what, scale);

    if (what == kRenderPicture)
        for (const auto& size : getSizes())
            if (size.scale >= needed.scale && findInstalled (size) != File())
                return size;

    return needed;
}

static String describeDisc (const String& volume, int number)
{
    return volume + (number > 0 ? " Disc " + String (number) : String (" Install Disc"));
}

String CutoutiaProductData::getDiscOf (const Version& version) const    { return describeDisc (volumeName, version.discNumber); }

String CutoutiaProductData::getDiscIDWithProductName() const
{
    return describeDisc (volumeName, wanted ? wanted->discNumber : discNumber);
}

String CutoutiaProductData::describe (const Version& version, const char* notInstalled) const
{
    return String ((int) (width * version.scale)) + " x " + String ((int) (height * version.scale)) + " px "
            + (findInstalled (version).existsAsFile() ? "(Available)" : notInstalled);
}

//---- Files

// What the file may be called, the likeliest first. Some volumes name their cut-outs where others have their ids.
static juce::StringArray namesOf (const CutoutiaProductData& item, const CutoutiaProductData::Version& version)
{
    const auto& id = item.itemId;

    if (version.what != kRenderPicture)
        return { id + (version.what == kCopyDocument ? ".psd" : ".ai") };

    if (item.isNative())
        return { id + "_" + version.folder + ".tzcta", item.itemName + "_" + version.folder + ".tzcta" };

    if (id.containsChar ('.'))
        return { id };

    juce::StringArray names { id + "." + item.extension, id + ".png", id + ".jpg", id + ".psd" };
    names.removeString (id + ".");
    return names;
}

File CutoutiaProductData::findIn (const File& folder, const Version& version) const
{
    for (const auto& name : namesOf (*this, version))
        if (const auto file = findBelow (folder, name); file.existsAsFile())
            return file;

    return {};
}

// Some volumes keep their documents among the whole pictures.
static juce::StringArray foldersOf (const CutoutiaProductData::Version& version)
{
    return version.what == kCopyDocument ? juce::StringArray { version.folder, "Full" } : juce::StringArray { version.folder };
}

File CutoutiaProductData::findInstalled (const Version& version) const
{
    String previews;
    auto previewOption = kPreviewsOnWeb;
    getPreviewsInstallPath (previews, previewOption);

    if (File::isAbsolutePath (previews))
        for (const auto& folder : foldersOf (version))
            if (const auto file = findIn (findBelow (File (previews), folder), version); file != File())
                return file;

    return {};
}

File CutoutiaProductData::find (const Version& version)
{
    if (const auto installed = findInstalled (version); installed != File())
        return installed;

    const auto disc = Utilities::findDvdRoot (version.discId);

    for (const auto& folder : foldersOf (version))
        if (const auto file = findIn (disc != File() ? findBelow (disc, folder) : File(), version); file != File())
            return file;

    const auto archive = disc != File() && version.archive.isNotEmpty() ? findBelow (disc, version.folder + "/" + version.archive) : File();

    if (! archive.existsAsFile())
        return {};

    unpacked = makeFolderForNow();

    for (const auto& name : namesOf (*this, version))
        if (const File file (Utilities::UnZipTempFileLoc (archive.getFullPathName(), name, {}, false,
                                                          unpacked->getFullPathName())); file.existsAsFile())
            return file;

    return {};
}

File CutoutiaProductData::getSourceFile (const String& root) const
{
    return File::isAbsolutePath (root) ? findIn (File (root), wanted ? *wanted : getVersion (kRenderPicture, 1)) : File();
}

RenderType CutoutiaProductData::findOriginal() const
{
    static constexpr RenderType originals[] { kRenderPicture, kCopyVectors, kCopyDocument };
    constexpr auto column = "field8";    // in every line whose items become cut-outs
    const int kind = kindOfOriginal != unknown ? kindOfOriginal : NewKorvaneDB::GetContentsForItemId (itemId, discId)[column].getIntValue();
    return juce::isPositiveAndBelow (kind, (int) std::size (originals)) ? originals[kind] : kRenderPicture;
}

//---- Pictures to look at

String CutoutiaProductData::getPreviewFileName() const
{
    const auto stem = itemId.upToFirstOccurrenceOf (".", false, false);
    return isNative()     ? (isFromContainer() ? "" : "Low/") + itemId + "_Low.tzcta"
         : isOfLibrary()  ? "Low/" + itemId + "." + (extension.isNotEmpty() ? extension : String ("jpg"))
         : isOfTemplate() ? "Thumbnails/" + itemId + "_Thumb.jpg" : "24bit_Preview/" + stem + ".jpg";
}

File CutoutiaProductData::getPreviewIn (const File& folder) const
{
    for (const auto& name : { getPreviewFileName(), itemId + ".jpg", String (stillsFolder) + "/" + itemId })
        if (const auto file = findBelow (folder, name); file.existsAsFile())
            return file;

    return folder.getChildFile (getPreviewFileName());
}

// Stills of animated elements keep their line's.
File CutoutiaProductData::getThumbnailPack() const
{
    const auto line = ProductNames::getProductNameOnProductType (itemProductType);
    return File (Utilities::getProductSpecificFolder())
        .getChildFile (ProductNames::getProductSpecificFolderNameOnProduct (line))
        .getChildFile (String (getVolumeNumber()) + ".tpk");
}

File CutoutiaProductData::GetCTALooksPath()      { return File (Utilities::getSkinSpecificFolder()).getChildFile ("Cutoutia"); }
File CutoutiaProductData::GetCTALayoutsPath()    { return File (Utilities::getSkinSpecificFolder()).getChildFile ("CTA Layouts"); }

//---- What it tells

// Each kind has defaults of its own.
String CutoutiaProductData::getVariant() const
{
    switch (itemProductType)
    {
        case kCutoutia:               return "Cta";
        case kQuilloraCollections:    return "QDC";
        case kShapebench:             return "SBK";
        case kQuickdeckAE:            return "QDKAe";
        case kQuickdeckMotion:        return "QDKMotion";
        default:                      return "Abk";
    }
}

String CutoutiaProductData::getAttributeText (const String& column) const
{
    return column == "Resolution" ? String (resDpi) + " dpi" : KvVideoProductData::getAttributeText (column);
}

std::vector<KvProductData::InfoLine> CutoutiaProductData::getInfo() const
{
    return { { "Name", getAttributeText ("Song Name") }, { "Class", volumeName }, { "File Name", itemId },
             { "Resolution", getAttributeText ("Source Resolution") }, KvProductData::getInfo().back() };
}
