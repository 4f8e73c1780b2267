/*
 * Holds one Animbench element: fills it from a catalog row or package settings, names its files,
 * checks that they are there, and writes and reads it in batch lists. The catalog's previewType
 * decides the tab, and the tab in turn decides the preview name. selectedParts starts as all that
 * the element has and steers isValidPath, which fetches the separate parts through getPart. That
 * method asks the database once and keeps the answer for later calls.
 */
#include <korvane3/products/animbench/Animbench.h>
#include <korvane3/products/animbench/SetListings.h>
#include <korvane3/data/queries/LineKeys.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/products/kit/RecordPieces.h>
#include <korvane3/products/loops/LibraryColumns.h>
#include <kit/ProductNumbers.h>

using juce::String;

// fillFromCatalog asks for its columns by these same spellings, so a change here needs one there.
static const LineKeys catalogKeys
{
    { kAnimbench },
    { "previewtype", "previewColourId", "Invert", "dpi", "motiontype", "seamlesslevel", "isIOL", "matteName", "matteContentId",
      "canBeOpndWthExtr", "thirdPartyPlugInInfo" }
};

std::span<const KvVideoProductData::Resolution> KvAbkProductData::resolutions() const
{
    static constexpr Resolution known[] { { "ntsc", 720, 486, 1 }, { "pal", 720, 576, 2 }, { "dv", 720, 480, 2 } };
    // The table is static because the returned span merely points to it.
    return known;
}

void KvAbkProductData::fillFromCatalog (const CategoryInformation& category, const CatalogRow& row)
{
    LineRecordOf::fillFromCatalog (category, row);
    // Takes "true" in any case or a number other than 0: "1" and "TRUE" count as set, "0", "yes"
    // and an empty text do not.
    const auto isSet = [&] (const char* key) { const auto text = row.text (key); return text.equalsIgnoreCase ("true")
                                                || text.getIntValue() != 0; };

    trackMatteFolder = category.parentPeerId;
    previewType = row.integer ("previewtype");
    // firstTab reads previewType, so this must follow the line that sets it.
    browserTabIndex = firstTab();
    invert = row.text ("Invert").equalsIgnoreCase ("true");
    // At first all parts that the element has are selected.
    motionType = selectedParts = row.integer ("motiontype");
    seamlessLevel = row.integer ("seamlesslevel");
    isIOL = isSet ("isIOL");
    canBeOpenedWithExtras = isSet ("canBeOpndWthExtr");
    matteName = row.text ("matteName");
    matteContentId = row.text ("matteContentId");
    previewColourId = row.text ("previewColourId");
    // A missing, zero or negative value leaves the dpi as it was.
    dpi = row.integer ("dpi") > 0 ? row.integer ("dpi") : dpi;

    plugIns = RecordPieces::fromCatalog (row.text ("thirdPartyPlugInInfo"));
}

// Of those that list it. Hits of a search come from none.
int KvAbkProductData::firstTab() const
{
    // Each tab has the bit 1 << tab in previewType, and the order of this list settles ties: an
    // element with the bits of projects and vectors opens under projects. With no bit set, as for
    // a search hit, it falls to animations.
    for (const int tab : { animationsTab, projectsTab, vectorsTab, staticTexturesTab })
        if ((previewType & 1 << tab) != 0)
            return tab;

    return animationsTab;
}

void KvAbkProductData::takePackageSettings (const TzSettingsProductData& settings)
{
    LineRecordOf::takePackageSettings (settings);

    // Other kinds of parts are passed over. A matte with id M1 and suffix mov gives "M1.mov"; if
    // there are several, the last one stays.
    for (const auto& part : settings.children)
        if (part.fType == TzSettingsProductData::sound)
            sounds.add (*this, part);
        else if (part.fType == TzSettingsProductData::matte)
            trackMatteFileName = part.id + "." + part.srcSFX;
}

const KvAbkProductData* KvAbkProductData::getPart (MotionParts type) const
{
    // The query runs on the first call only, even if it finds nothing, since partsKnown is set
    // either way.
    const auto found = ! partsKnown ? NewKorvaneDB::GetContentSpecificDtls (itemId, volumeName, volumeVersion) : nullptr;

    if (found != nullptr)
        for (auto* item : *found)
            if (auto* part = dynamic_cast<KvAbkProductData*> (item->productData.get()); part != nullptr && part != this)
                parts[part->motionType] = std::make_shared<KvAbkProductData> (*part);

    partsKnown = true;
    const auto known = parts.find (type);
    return known != parts.end() ? known->second.get() : nullptr;
}

//---- Files

String KvAbkProductData::getListedPreviewName() const
{
    // A vector keeps its whole ID: "V.ai" gives "V.ai.png". A static texture loses all from the
    // first dot: "Tile.tif" gives "Tile.jpg".
    return browserTabIndex == vectorsTab        ? itemId + ".png"
         : browserTabIndex == staticTexturesTab ? itemId.upToFirstOccurrenceOf (".", false, false) + ".jpg" : getPreviewFileName();
}

String KvAbkProductData::getPreviewsPathInDisc() const
{
    return "Korvane3/" + juce::File::addTrailingSeparator (previewPathOnDisc) + getListedPreviewName();
}

String KvAbkProductData::GetOrigionFileName() const
{
    // Looks for "_B" at the very end, then one character before it: "Spin_B" gives "Spin_A" and
    // "Spin_B2" gives "Spin_A2". The test of at keeps short IDs from being read before their
    // start.
    for (const int behind : { 0, 1 })    // "Spin_B", "Spin_B2"
        if (const int at = itemId.length() - 2 - behind; at >= 0 && itemId.substring (at, at + 2).equalsIgnoreCase ("_B"))
            return itemId.replaceSection (at, 2, "_A");

    return itemId;
}

KvVideoProductData::SourceFile KvAbkProductData::getSourceFile() const
{
    // In the first volume an inverted element shares the movie of its "_A" form; later volumes
    // have a movie under each element's own ID.
    return isOfFirstVolume() ? SourceFile { parentId, GetOrigionFileName() + ".mov" } : SourceFile { categoryId, itemId + ".mov" };
}

std::optional<KvVideoProductData::SourceFile> KvAbkProductData::getTrackMatte() const
{
    if (trackMatteFileName.isEmpty())
        return {};

    // A bundle keeps its matte in the parent's folder, containers and "Frames" volumes in the one
    // noted from the catalog. Other elements report none, even if a file name is set.
    if (kindOf (itemProductType) == ItemKind::bundle)
        return SourceFile { parentId, trackMatteFileName };

    if (isFromContainer() || KorvaneDB::getKTLVolumeType (volumeName, volumeVersion).equalsIgnoreCase ("Frames"))
        return SourceFile { trackMatteFolder, trackMatteFileName };

    return {};
}

// A volume has one pack of its elements and one of their inverted forms, or only one for both.
String KvAbkProductData::getAttributeText (const String& column) const
{
    return getLibraryText (*this, column).value_or (LineRecordOf::getAttributeText (column));
}

juce::File KvAbkProductData::getThumbnailPack() const
{
    const auto common = LineRecordOf::getThumbnailPack();

    // For a common pack X.tpk, an inverted element tries X_b.tpk, then X_a.tpk; others try
    // X_a.tpk. The common one is returned without a test.
    for (const auto* variant : { isShownInverted() ? "_b.tpk" : "_a.tpk", "_a.tpk" })
        if (const auto pack = common.getSiblingFile (common.getFileNameWithoutExtension() + variant); pack.existsAsFile())
            return pack;

    return common;
}

juce::File KvAbkProductData::findPreview (const juce::File& folder, const String& name) const
{
    const auto place = folder.getChildFile ("32bit_Previews").getChildFile (isOfFirstVolume() ? categoryId : String());
    // An empty name gives no file; otherwise the folder itself would come back as the preview.
    return name.isEmpty() ? juce::File() : place.getChildFile (name);
}

bool KvAbkProductData::isValidPath (const String& root) const
{
    // Names the base version outright, since a plain call would come back to this override and ask
    // for the part's own selection.
    const auto exists = [&] (const KvAbkProductData* part) { return part != nullptr && part->LineRecord::isValidPath (root); };

    // The element's own file counts for the first volume, for the whole clip and when no part is
    // selected.
    if (isOfFirstVolume() || (selectedParts & wholeClip) != 0 || (selectedParts & (entryPart | loopPart | exitPart)) == 0)
        return exists (this);

    // Every selected part must be there: with entry and exit selected, a missing exit makes the
    // root invalid, and so does a part the database doesn't know.
    for (const auto part : { entryPart, loopPart, exitPart })
        if ((selectedParts & part) != 0 && ! exists (getPart (part)))
            return false;

    return true;
}

int KvAbkProductData::GetPasteOtionFor (const KvProductData& other) const
{
    return other.productType == kAnimbench && itemProductType == kAnimbench ? 1 : 0;
}

//---- In batch lists

using namespace RecordPieces;

// One list of fields serves writing and reading, so the two cannot drift apart. The order of the
// calls is the format: each unused value holds its place, and removing or moving one would shift
// what follows.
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
    // Set before the base reads, so that values found in the record replace these; afterwards they
    // would overwrite them.
    motionType = selectedParts = wholeClip | entryPart;    // of lists that don't tell
    return LineRecordOf::readProductDataFromFile (in, type, recordVersion);
}
