/*
 * Fills, stores and describes the record of a clip. Its values come from a catalog row, from the
 * settings of a package or from a stored record, and the getters derive the length, source path,
 * pixel aspect and thumbnail pack from them. Writing and reading share one list of fields, so the
 * order of the calls in that list is the stored format.
 */
#include <korvane3/data/records/KvVideoProductData.h>
#include <korvane3/data/records/NumberedPictures.h>
#include <korvane3/data/records/SongLength.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/records/TzSettingsProductData.h>
#include <korvane3/data/state/ProductLine.h>

// Copies all fields if the other record is of this class or derived from it, and changes nothing
// otherwise. The cast picks the defaulted assignment, so this one doesn't call itself.
KvVideoProductData& KvVideoProductData::operator= (const KvProductData& other)
{
    if (auto* video = dynamic_cast<const KvVideoProductData*> (&other))
        *this = *video;

    return *this;
}

juce::String KvVideoProductData::getSongLengthForComparison() const    { return juce::String (frames); }

juce::String KvVideoProductData::getSongLengthInDisplayFormat() const
{
    // Without frames or a rate there is no length to show, and the conversion never gets a rate of
    // 0.
    return frames == 0 || originalFps <= 0 ? juce::String() : SongLength::ofClip (frames, originalFps);
}

bool KvVideoProductData::isValidPath (const juce::String& root) const
{
    return juce::File::isAbsolutePath (root)
        && juce::File (root).getChildFile (parentId).getChildFile (getItemID() + ".mov").existsAsFile();
}

double KvVideoProductData::getPixelAspect() const    { return KvVideoItemSettings::pixelAspectOfLines (height); }

int KvVideoProductData::getVolumeNumber() const
{
    return volumeNumber != 0 ? volumeNumber : KorvaneDB::getVolNumberOnVolume (volumeName);
}

// Items of the editing bundles keep the pack of their bundle, whichever line they have become.
juce::File KvVideoProductData::getThumbnailPack() const
{
    // The kind is judged by itemProductType, not by productType, which may be another line by now.
    // Volume 2 with version "a" gives "2_a.tpk" for a bundle and "2.tpk" for the others.
    const bool isOfBundle = kindOf (itemProductType) == ItemKind::bundle;
    const auto line = ProductNames::getProductNameOnProductType (isOfBundle ? itemProductType : productType);
    const auto name = juce::String (getVolumeNumber()) + (isOfBundle ? "_" + volumeVersion : juce::String()) + ".tpk";
    return NumberedPictures::find (line, volumeName, getVolumeNumber(), name);
}

void KvVideoProductData::fillFromCatalog (const CategoryInformation& category, const CatalogRow& row)
{
    KvProductData::fillFromCatalog (category, row);
    parentId = category.parentId;

    // Only the lines of editing elements and of animations have further types, which are stills.
    const bool hasStills = ProductLine::of (itemProductType).catalog.hasStills;

    // Elsewhere only 1 to 3 are taken: a 4 or 5 would mark a clip as a still photo object. A
    // refused value leaves type as it was.
    if (const int given = row.integer ("type"); hasStills || (given >= 1 && given <= 3))
        type = given;

    // Clamped before the cast, since -1 would become 4294967295 frames.
    frames = (uint32_t) std::max (0, row.integer ("frames"));
    originalFps = row.decimal ("originalfps");
    width = row.integer ("resx");
    height = row.integer ("resy");
    contentIndex = row.integer ("content_index");

    const auto name = row.value ("resolution");

    // Runs after resx and resy are read because the word overrides them: "pal" makes it 720 x 576,
    // whatever the row says. An unknown word leaves the sizes and resolutionCode alone.
    for (const auto& known : resolutions())
        if (equalsIgnoringCase (name, known.name))
        {
            if (known.width >= 0)     width = known.width;
            if (known.height >= 0)    height = known.height;
            if (known.code >= 0)      resolutionCode = known.code;
            break;
        }
}

void KvVideoProductData::takePackageSettings (const TzSettingsProductData& settings)
{
    KvProductData::takePackageSettings (settings);
    frames = (uint32_t) std::max (0, settings.frames);
    // With 0.0 as the first argument, a NaN becomes 0 as well as a negative rate.
    originalFps = std::max (0.0, settings.opFPS);
    width = std::max (0, settings.rx);
    height = std::max (0, settings.ry);
    alphaType = settings.alpha;

    // Gives only the code; unlike in the catalog, the sizes stay those of the package.
    for (const auto& known : commonResolutions)
        if (settings.res.equalsIgnoreCase (known.name))
            resolutionCode = known.code;
}

juce::String KvVideoProductData::getAttributeText (const juce::String& column) const
{
    // Rounded to three decimals: 29.97002997 is shown as 29.97.
    if (column == "Original Frame rate")
        return originalFps > 0 ? juce::String (std::round (originalFps * 1000) / 1000) : juce::String();

    if (column == "Source Resolution")
        return width > 0 && height > 0 ? juce::String (width) + " x " + juce::String (height) : juce::String();

    return KvProductData::getAttributeText (column);
}

template <typename Self, typename Archive>
void KvVideoProductData::fields (Self& record, Archive& archive, int recordVersion)
{
    // The same calls write and read, so a field that is moved, or added without a condition,
    // shifts everything behind it in records stored earlier. The numbers given to above are
    // separate from recordVersion, which is only 0 or 1 here.
    archive (record.volumeName);

    if (recordVersion > 0)
        archive (record.volumeDisplayName);

    archive (record.volumeVersion);
    archive.through (record, &KvProductData::setItemID, record.itemId);
    archive (record.itemName);
    archive.above (10, [&] { archive.dropped (record.itemIdentifier); });    // the catalog may number it anew
    archive (record.discId, record.discNumber, record.songLength, record.description, record.thumbnailDirectory);
    archive (record.width, record.height);
    archive.above (3, [&] { archive (record.itemProductType); });
    archive.above (4, [&] { archive.through (record, &KvProductData::setItemType, record.itemType); });
    archive.above (5, [&] { archive (record.sourceFileSize, record.alphaType); });
    archive.above (6, [&] { archive (record.containerState, record.qffFileName, record.previewSuffix, record.sourceSuffix); });
    archive.above (8, [&] { archive.littleEndian (record.statusInfo); });
    archive.above (9, [&] { archive (record.isDownloadedContent); });
}

void KvVideoProductData::writeProductDataToFile (juce::OutputStream& out) const
{
    constexpr int recordVersion = 1;
    RecordWriter writer (out);
    // These values go first because readRecord takes them up with readProductNames, which yields
    // the version for the reader below.
    writer (storedProductType(), recordVersion, productName, productDisplayName);
    fields (*this, writer, recordVersion);
}

bool KvVideoProductData::readProductDataFromFile (juce::InputStream& in, ProductTypes, int recordVersion)
{
    if (recordVersion != 0 && recordVersion != 1)
        return false;

    RecordReader reader (in);
    fields (*this, reader, recordVersion);

    // fields skips the display name in version 0, so the volume's name stands in for it.
    if (recordVersion == 0)
        volumeDisplayName = volumeName;

    return true;
}
