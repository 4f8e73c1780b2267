/*
 * Writes and reads the common part of a video record with a single list of fields. fields() gets
 * either a writer or a reader, so its order is the order in the file, and a change there affects
 * both directions. Record version 0 lacks the volume's display name, version 1 has it.
 */
#include <korvane3/data/KvVideoProductData.h>

// The cast selects the defaulted copy assignment, so this doesn't call itself. Data of another
// class changes nothing, not even the members of the base.
KvVideoProductData& KvVideoProductData::operator= (const KvProductData& other)
{
    if (auto* video = dynamic_cast<const KvVideoProductData*> (&other))
        *this = *video;

    return *this;
}

juce::String KvVideoProductData::getSongLengthForComparison() const    { return juce::String (frames); }

juce::String KvVideoProductData::getAttributeText (const juce::String& column) const
{
    return column == "Source Resolution" ? juce::String (width) + " x " + juce::String (height) : KvProductData::getAttributeText (column);
}

// Self is const when writing and not when reading. The place in this list counts, not the number
// given to above(): the step with 10 comes before the one with 3.
template <typename Self, typename Archive>
void KvVideoProductData::fields (Self& record, Archive& archive, int recordVersion)
{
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
    // These four values precede the fields. Reading starts behind them, at volumeName, so the
    // caller must have taken them from the stream already.
    writer (storedProductType(), recordVersion, productName, productDisplayName);
    fields (*this, writer, recordVersion);
}

bool KvVideoProductData::readProductDataFromFile (juce::InputStream& in, ProductTypes, int recordVersion)
{
    // An unknown version is refused before anything is read or changed.
    if (recordVersion != 0 && recordVersion != 1)
        return false;

    RecordReader reader (in, currentListVersion());
    fields (*this, reader, recordVersion);

    if (recordVersion == 0)
        volumeDisplayName = volumeName;

    return true;
}
