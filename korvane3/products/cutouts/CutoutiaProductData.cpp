/*
 * Fills cut-out records from the catalog, from saved batch lists or from a record of another line,
 * and answers where their previews lie and what the browser shows about them. The product line
 * kept in the record steers most of this: it selects the fields that are saved, the folder and
 * suffix of the preview, and the variant. Values that the source doesn't give keep the initial
 * values of the fields, some of which mean "not said".
 */
#include <korvane3/products/cutouts/CutoutiaProductData.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/data/queries/LineKeys.h>
#include <korvane3/data/queries/PresetPackages.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/records/NumberedPictures.h>
#include <kit/ProductNumbers.h>
#include <kit/ProgramFolders.h>
#include <kit/files/FileJobs.h>

using juce::File;
using juce::String;

static const LineKeys catalogKeys
{
    { kCutoutia },
    { "topFolder", "res_dpi", "CanvasWidth", "CanvasHeight", "topleftX", "topleftY", "NewX", "NewY", "ScaleValue", "FulldiscId",
      "FulldiscNum", "LowZipFileName", "MedZipFileName", "HighZipFileName", "FullZipFileName", "MediumSize", "HighSize" }
};

CutoutiaProductData::CutoutiaProductData (const KvVideoProductData& other) : LineRecordOf (kCutoutia)
{
    // Only the common video part is taken over. The cut-out's own fields keep their initial
    // values, except for those set below.
    static_cast<KvVideoProductData&> (*this) = other;
    const auto line = ProductNames::getProductNameOnProductType (other.itemProductType);
    setProductProperties (kCutoutia, line, line);
    frames = 1;
    // Zero says that there is no vector or layered original, which differs from the initial -1,
    // not known.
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
    // The order low, medium, high, full is also the order in which fields saves them.
    zipFiles = { row.text ("LowZipFileName"), row.text ("MedZipFileName"), row.text ("HighZipFileName"), row.text ("FullZipFileName") };
    canvasWidth = row.integer ("CanvasWidth");
    canvasHeight = row.integer ("CanvasHeight");
    topLeftX = row.integer ("topleftX");
    topLeftY = row.integer ("topleftY");

    // An empty column leaves the -1 that stands for "not said", so that 0 remains a real position.
    for (const auto& [key, value] : { std::pair ("NewX", &newX), { "NewY", &newY }, { "ScaleValue", &scaleValue } })
        if (! row.value (key).empty())
            *value = row.decimal (key);

    previewDiscId = category.volumePreviewDiscId;
    option = category.option;
    // The preview name is built from the record itself, so its id and line must be filled in by
    // now.
    catalogFolder = category.catalogFolder + "/" + getPreviewFileName();
}

bool CutoutiaProductData::isNative() const       { return itemProductType == kCutoutia; }
// This relies on the library lines standing next to each other in the enum; a line of another kind
// placed between them would count as a library.
bool CutoutiaProductData::isOfLibrary() const    { return itemProductType >= kShapebench && itemProductType <= kQuilloraCollections; }

//---- In batch lists

static void bigEndian (RecordWriter& write, float value)     { write.out.writeFloatBigEndian (value); }
// Ratios are written as they are but limited on reading, so a stored 1.7 comes back as 1.
static void bigEndian (RecordReader& read, float& value)     { value = juce::jlimit (0.0f, 1.0f, read.in.readFloatBigEndian()); }

template <typename Self, typename Archive>
void CutoutiaProductData::fields (Self& r, Archive& archive)
{
    // The same code reads and writes, and the order of the calls is the order in the list. Moving
    // a call would make lists already saved unreadable.
    archive (r.resDpi, r.parentId, r.type, r.contentIndex, r.fullDiscId, r.fullDiscNumber);

    // The line decides which block follows, so itemProductType must be right before this runs, on
    // reading as well.
    if (r.isOfLibrary())
        archive.above (16, [&]
        {
            // The string and the number dropped after it have no field in this record, but their
            // places in the sequence have to stay.
            archive (r.extension);
            archive.dropped (String());
            archive.dropped (0);
            archive (r.highDiscId, r.highDiscNumber);
            bigEndian (archive, r.lowRatio);
            bigEndian (archive, r.mediumRatio);
            // A third ratio has its place in the list but no field: it is written as 0, and a
            // value that is read is let go.
            float whole = 0;
            bigEndian (archive, whole);
            archive.above (18, [&] { archive (r.kindOfOriginal); });
            archive.above (21, [&] { archive (r.previewDiscId, r.previewDiscNumber); });
        });
    else if (r.isOfTemplate())
        archive (r.sourceInstallPath);

    archive.above (14, [&] { archive (r.zipFiles[0], r.zipFiles[1], r.zipFiles[2], r.zipFiles[3]); });
}

// The template's body is in this file alone, so these two instantiations are what other files link
// to.
template void CutoutiaProductData::fields (const CutoutiaProductData&, RecordWriter&);
template void CutoutiaProductData::fields (CutoutiaProductData&, RecordReader&);

bool CutoutiaProductData::readProductDataFromFile (juce::InputStream& in, ProductTypes type, int version)
{
    const bool isRead = LineRecordOf::readProductDataFromFile (in, type, version);
    constexpr int stills = 8;

    // Set after the reading, so that it replaces whatever previewType held by then. This happens
    // even when the reading failed.
    if (itemProductType == kAnimbench)
        previewType = stills;

    return isRead;
}

//---- Pictures to look at

String CutoutiaProductData::getPreviewFileName() const
{
    // The stem serves the last case only: "A12.mov" gives "24bit_Preview/A12.jpg". A native "C5"
    // gives "Low/C5_Low.tzcta", or "C5_Low.tzcta" from a container; a library's "C5" without an
    // extension gives "Low/C5.jpg".
    const auto stem = itemId.upToFirstOccurrenceOf (".", false, false);
    return isNative()     ? (isFromContainer() ? "" : "Low/") + itemId + "_Low.tzcta"
         : isOfLibrary()  ? "Low/" + itemId + "." + (extension.isNotEmpty() ? extension : String ("jpg"))
         : isOfTemplate() ? "Thumbnails/" + itemId + "_Thumb.jpg" : "24bit_Preview/" + stem + ".jpg";
}

File CutoutiaProductData::getPreviewIn (const File& folder) const
{
    // The line's usual name is tried first, then a plain jpg named by the id, then the id itself
    // in the stills folder.
    for (const auto& name : { getPreviewFileName(), itemId + ".jpg", String (stillsFolder) + "/" + itemId })
        if (const auto file = findBelow (folder, name); file.existsAsFile())
            return file;

    // None was found, so the usual path is returned although no file is there; callers have to
    // test for it.
    return folder.getChildFile (getPreviewFileName());
}

// Stills of animated elements keep their line's.
File CutoutiaProductData::getThumbnailPack() const
{
    // The pack is named by the volume number: volume 7 has "7.tpk".
    return NumberedPictures::find (ProductNames::getProductNameOnProductType (itemProductType), volumeName, getVolumeNumber(),
                                   String (getVolumeNumber()) + ".tpk");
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
        // Lines not named above, animated elements among them, share this variant.
        default:                      return "Abk";
    }
}

String CutoutiaProductData::getAttributeText (const String& column) const
{
    return column == "Resolution" ? String (resDpi) + " dpi" : KvVideoProductData::getAttributeText (column);
}

std::vector<KvProductData::InfoLine> CutoutiaProductData::getInfo() const
{
    // The last entry comes from KvProductData directly, bypassing the video record's version; that
    // list must not be empty.
    return { { "Name", getAttributeText ("Song Name") }, { "Class", volumeName }, { "File Name", itemId },
             { "Resolution", getAttributeText ("Source Resolution") }, KvProductData::getInfo().back() };
}
