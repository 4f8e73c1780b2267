#include <korvane3/products/animbench/Animbench.h>
#include <korvane3/catalog/SetListings.h>

using juce::String;

KvAbkProductData::KvAbkProductData (const KvAbkProductData& other)
    : LineRecordOf (other), categoryId (other.categoryId), trackMatteFileName (other.trackMatteFileName), trackMatteFolder (other.trackMatteFolder),
      browserTabIndex (other.browserTabIndex), invert (other.invert), motionType (other.motionType), selectedParts (other.selectedParts),
      seamlessLevel (other.seamlessLevel), contentLayered (other.contentLayered), isIOL (other.isIOL), canBeOpenedWithExtras (other.canBeOpenedWithExtras),
      plugIns (other.plugIns), matteName (other.matteName), matteContentId (other.matteContentId), previewColourId (other.previewColourId),
      partsKnown (other.partsKnown)
{
    for (const auto& [type, part] : other.parts)
        parts[type] = std::make_unique<KvAbkProductData> (*part);
}

std::span<const KvVideoProductData::Resolution> KvAbkProductData::resolutions() const
{
    static constexpr Resolution known[] { { "ntsc", 720, 486, 1 }, { "pal", 720, 576, 2 }, { "dv", 720, 480, 2 } };
    return known;
}

void KvAbkProductData::fillFromCatalog (const CategoryInformation& category, const CatalogRow& row)
{
    LineRecordOf::fillFromCatalog (category, row);
    const auto isSet = [&] (const char* key) { const auto text = row.text (key); return text.equalsIgnoreCase ("true") || text.getIntValue() != 0; };

    categoryId = category.category1Id;
    trackMatteFolder = category.parentPeerId;
    previewType = row.integer ("previewtype");
    invert = row.text ("Invert").equalsIgnoreCase ("true");
    motionType = selectedParts = row.integer ("motiontype");
    seamlessLevel = row.integer ("seamlesslevel");
    isIOL = isSet ("isIOL");
    canBeOpenedWithExtras = isSet ("canBeOpndWthExtr");
    matteName = row.text ("matteName");
    matteContentId = row.text ("matteContentId");
    previewColourId = row.text ("previewColourId");

    plugIns = juce::StringArray::fromTokens (row.text ("thirdPartyPlugInInfo"), ",", {});
    plugIns.removeEmptyStrings();
    plugIns.removeDuplicates (true);
}

const KvAbkProductData* KvAbkProductData::getPart (MotionParts type) const
{
    const auto found = ! partsKnown && (isFolder || isOpenedSet) ? NewKorvaneDB::GetContentSpecificDtls (itemId, volumeName, volumeVersion) : nullptr;

    if (found != nullptr)
        for (auto* item : *found)
            if (auto* part = dynamic_cast<KvAbkProductData*> (item->productData.get()); part != nullptr && part != this)
                parts[part->motionType] = std::make_unique<KvAbkProductData> (*part);

    partsKnown = true;
    const auto known = parts.find (type);
    return known != parts.end() ? known->second.get() : nullptr;
}

//---- Files

String KvAbkProductData::getListedPreviewName() const
{
    return browserTabIndex == vectorsTab        ? itemId + ".png"
         : browserTabIndex == staticTexturesTab ? itemId.upToFirstOccurrenceOf (".", false, false) + ".jpg" : getPreviewFileName();
}

String KvAbkProductData::getPreviewsPathInDisc() const    { return "Korvane3/" + juce::File::addTrailingSeparator (previewPathOnDisc) + getListedPreviewName(); }

String KvAbkProductData::GetOrigionFileName() const
{
    for (const int behind : { 0, 1 })    // "Spin_B", "Spin_B2"
        if (const int at = itemId.length() - 2 - behind; at >= 0 && itemId.substring (at, at + 2).equalsIgnoreCase ("_B"))
            return itemId.replaceSection (at, 2, "_A");

    return itemId;
}

String KvAbkProductData::getSourceFile() const
{
    return invert ? parentId + "/" + GetOrigionFileName() + ".mov" : categoryId + "/" + itemId + ".mov";
}

bool KvAbkProductData::isValidPath (const String& root) const
{
    if (! juce::File::isAbsolutePath (root))
        return false;

    const auto exists = [&] (const KvAbkProductData* part) { return part != nullptr && juce::File (root).getChildFile (part->getSourceFile()).existsAsFile(); };

    if ((selectedParts & wholeClip) != 0 || (selectedParts & (entryPart | loopPart | exitPart)) == 0)
        return exists (this);

    for (const auto part : { entryPart, loopPart, exitPart })
        if ((selectedParts & part) != 0 && ! exists (getPart (part)))
            return false;

    return true;
}

int KvAbkProductData::GetPasteOtionFor (const KvProductData& other) const    { return other.productType == kAnimbench && itemProductType == kAnimbench ? 1 : 0; }

//---- In batch lists

static void flag (RecordWriter& write, bool value)     { write (value ? 1 : 0); }
static void flag (RecordReader& read, bool& value)     { value = read.next<int>() != 0; }
static void names (RecordWriter& write, const juce::StringArray& values)
{
    write (values.size());

    for (const auto& value : values)
        write (value);
}

static void names (RecordReader& read, juce::StringArray& values)
{
    for (int i = read.count (1); --i >= 0;)
        values.addIfNotAlreadyThere (read.next<String>(), true);
}

template <typename Self, typename Archive>
void KvAbkProductData::fields (Self& r, Archive& archive)
{
    // Kept for older programs, which read more than they use.
    const auto unused = [&] { archive.dropped (0); };

    archive.above (3, [&] { archive (r.categoryId); });
    movieFields (r, archive);
    unused();
    archive (r.trackMatteFileName, r.trackMatteFolder, r.previewType, r.browserTabIndex);
    flag (archive, r.invert);
    archive.above (10, [&]
    {
        flag (archive, r.isFolder);
        unused();
        archive (r.motionType, r.seamlessLevel);
        unused();
        unused();
        flag (archive, r.contentLayered);
        names (archive, r.plugIns);
        archive (r.selectedParts);
        flag (archive, r.isOpenedSet);
        flag (archive, r.isIOL);
        archive (r.matteName, r.previewColourId, r.matteContentId);
        flag (archive, r.canBeOpenedWithExtras);
    });
}

// The base calls it for both ways.
template void KvAbkProductData::fields (const KvAbkProductData&, RecordWriter&);
template void KvAbkProductData::fields (KvAbkProductData&, RecordReader&);

bool KvAbkProductData::readProductDataFromFile (juce::InputStream& in, ProductTypes type, int recordVersion)
{
    motionType = selectedParts = wholeClip | entryPart;    // of lists that don't tell
    return LineRecordOf::readProductDataFromFile (in, type, recordVersion);
}
