/*
 * Holds what is known of a number sequence clip and fills it from the catalog, from a package or
 * from a batch list. The kind of volume decides the rest: a count owns a revealer and a wipe,
 * while a move owns none, which is what ends the recursion when records are checked, written or
 * read. Moves named by the catalog are looked up when first asked for; packages and batch lists
 * bring them along. Writing and reading must keep the same order of records.
 */
#include <korvane3/products/counts/KvTickfallProductData.h>
#include <korvane3/catalog/Listings.h>
#include <korvane3/data/queries/LineKeys.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/products/kit/MediaLocator.h>
#include <korvane3/products/music/Noisewell.h>
#include <kit/ProductNumbers.h>

using juce::String;

static const LineKeys catalogKeys
{
    { kKinetilesPro },
    { "startcount", "endcount", "inindex", "outindex", "numberoffset", "full_screen_frame", "hasBase", "wipename", "revealername",
      "audio_file", "audio_offset_for_PAL" }
};

// Revealers and Unveilers must match exactly, the others only by their beginning and in any case,
// so "Smudgers_HD_2" is a wipeHD. What matches nothing is taken for a count.
KvTickfallProductData::VolumeKind KvTickfallProductData::kindOf (const String& category)
{
    const auto is = [&] (const char* one, const char* other) { return category.startsWithIgnoreCase (one)
                                                                || category.startsWithIgnoreCase (other); };

    return category == "Revealers" || category == "Unveilers" ? revealer
         : is ("Wipes_HD", "Smudgers_HD")                     ? wipeHD
         : is ("Wipes_SD", "Smudgers_SD")                     ? wipeSD
         : category.startsWithIgnoreCase ("NWX")              ? soundEffect : count;
}

// Gives one name for both spellings: "Unveilers" becomes revealer and comes back as "Revealers".
// This name is the variant by which settings pick their canvas and defaults.
const char* KvTickfallProductData::nameOf (VolumeKind kind)
{
    return kind == count ? "Tickfalls" : kind == revealer ? "Revealers" : kind == wipeHD ? "Wipes_HD" : kind == wipeSD ? "Wipes_SD" : "NWX";
}

// Anything but 0 lets settings be copied between the items, so a wipe in HD takes none from one in
// SD.
int KvTickfallProductData::GetPasteOtionFor (const KvProductData& other) const
{
    const auto* same = dynamic_cast<const KvTickfallProductData*> (&other);
    return same != nullptr && same->volumeKind == volumeKind ? 2 : 0;
}

//---- What belongs to it

KvTickfallProductData* KvTickfallProductData::getMove (Move& move, int itemNumber)
{
    // Looked up only while the pointer is empty and the number is positive. A number that finds
    // nothing is looked up again at the next call.
    if (move == nullptr && itemNumber > 0)
        for (auto& record : KorvaneDB::getRecords ({ itemNumber }))
            if (const auto* clip = dynamic_cast<const KvTickfallProductData*> (record.get()); clip != nullptr && clip->volumeKind != count)
                move = std::make_shared<KvTickfallProductData> (*clip);

    return move.get();
}

// A sound lies in the folder of its clip. Its stored record doesn't say so, and may pass for one of the effects' own line.
KvProductData* KvTickfallProductData::getSound (int index) const
{
    auto* sound = sounds.get (index);

    if (auto* effect = dynamic_cast<KvNoisewellProductData*> (sound))
    {
        // Set again at each request, so the effect follows the present folder of its clip.
        effect->itemProductType = kKinetilesPro;
        effect->parentId = parentId;
    }

    return sound;
}

juce::File KvTickfallProductData::getPreviewIn (const juce::File& folder) const
{
    // A container keeps its previews directly in the folder, other volumes in a subfolder for each
    // category.
    return (isFromContainer() ? folder : folder.getChildFile (categoryId)).getChildFile (getPreviewFileName());
}

bool KvTickfallProductData::isValidPath (const String& root) const
{
    const auto* sound = getSound (0);

    // A clip without a sound record passes, but one whose sound is named and not found on the
    // volume fails.
    if (! RecordWithSounds::isValidPath (root)
         || (sound != nullptr && ! findSourceFile (root, {}, sound->getSourceOnDisc()).existsAsFile()))
        return false;

    // A count is valid only with both moves, each with its own files. The moves return at the
    // first test, as they aren't counts.
    return volumeKind != count
        || (getRevealer() != nullptr && getWipe() != nullptr && getRevealer()->isValidPath (root) && getWipe()->isValidPath (root));
}

//---- Where values come from

void KvTickfallProductData::fillFromCatalog (const CategoryInformation& category, const CatalogRow& row)
{
    RecordWithSounds::fillFromCatalog (category, row);
    // The kind is derived from categoryId, which isn't set here, so the base call has to come
    // first.
    volumeKind = kindOf (categoryId);
    hasBase = row.text ("hasBase").equalsIgnoreCase ("yes");
    startCount = (int16_t) row.integer ("startcount");
    endCount = (int16_t) row.integer ("endcount");
    numberOffset = (int16_t) row.integer ("numberoffset");
    inIndex = (uint16_t) row.integer ("inindex");
    outIndex = (uint16_t) row.integer ("outindex");
    fullScreenFrame = (uint16_t) row.integer ("full_screen_frame");
    // Only the item numbers of the moves are kept; getMove fetches the records later.
    revealerId = row.integer ("revealername");
    wipeId = row.integer ("wipename");
}

void KvTickfallProductData::takePackageSettings (const TzSettingsProductData& settings)
{
    // Types 2, 3 and 4 become revealer, wipeHD and wipeSD, one less than their number. Any other
    // type is a count.
    const auto kindOfPart = [] (const TzSettingsProductData& part) { return part.fType >= 2 && part.fType <= 4
                                                                         ? (VolumeKind) (part.fType - 1) : count; };

    RecordWithSounds::takePackageSettings (settings);
    volumeKind = kindOfPart (settings);
    hasBase = settings.hasBase;
    startCount = (int16_t) settings.sCount;
    endCount = (int16_t) settings.eCount;
    numberOffset = (int16_t) settings.numOF;
    inIndex = (uint16_t) settings.in;
    outIndex = (uint16_t) settings.out;
    // Without a text for this frame, the move counts as covering the screen only at its end.
    fullScreenFrame = (uint16_t) (settings.fsf.isNotEmpty() ? settings.fsf.getIntValue() : settings.frames);
    areaTopLeftX = (uint16_t) settings.atlX;
    areaTopLeftY = (uint16_t) settings.atlY;
    areaBottomRightX = (uint16_t) settings.abrX;
    areaBottomRightY = (uint16_t) settings.abrY;

    for (const auto& part : settings.children)
        if (const auto kind = kindOfPart (part); kind != count && volumeKind == count)
        {
            // Only a count takes parts, so the call below goes no deeper than one level. Of
            // several parts of one kind, the last stays.
            auto& move = *((kind == revealer ? revealerData : wipeData) = std::make_shared<KvTickfallProductData> (kKinetilesPro));
            move.setProductProperties (productType, productName, productDisplayName);
            move.containerState = containerState;
            move.qffFileName = qffFileName;
            move.takePackageSettings (part);
        }
}

//---- In batch lists. A record without an id stands for one that is missing.

void KvTickfallProductData::writeProductDataToFile (juce::OutputStream& out) const
{
    writeRecord (*this, out);
    const KvNoisewellProductData noSoundRecord (kNoisewell);
    // A sound of another type is stored as missing, since the reader expects exactly this record
    // here.
    const auto* sound = dynamic_cast<const KvNoisewellProductData*> (getSound (0));    // a volume can name anything, the clip itself too
    (sound != nullptr ? sound : &noSoundRecord)->writeProductDataToFile (out);

    if (volumeKind != count)
        return;

    KvTickfallProductData noMove (kKinetilesPro);
    // A new record is a count by default. Written as such, it would write two missing moves of its
    // own, and so on without end; the reader refuses a count here too.
    noMove.volumeKind = revealer;

    // Revealer first, then wipe, as readProductDataFromFile expects them.
    for (const auto* move : { getRevealer(), getWipe() })
        (move != nullptr ? *move : noMove).writeProductDataToFile (out);
}

bool KvTickfallProductData::readWithSound (juce::InputStream& in)
{
    auto sound = std::make_unique<KvNoisewellProductData> (kNoisewell);

    if (! readRecord (*this, in, kKinetilesPro))
        return false;

    // Skipped by hand, because the read below begins behind the type.
    in.readInt();    // its type

    if (! sound->readProductDataFromFile (in, kNoisewell, -1))
        return false;

    // A sound without an id only kept the place in the stream, so none is added.
    if (sound->getItemID().isNotEmpty())
        sounds.add (std::move (sound));

    return true;
}

bool KvTickfallProductData::readProductDataFromFile (juce::InputStream& in, ProductTypes, int)
{
    const auto readMove = [&] (Move& move)
    {
        auto stored = std::make_shared<KvTickfallProductData> (kKinetilesPro);
        in.readInt();

        // A count in this place would be followed by moves that nobody reads, and all that comes
        // after would be out of step.
        if (! stored->readWithSound (in) || stored->volumeKind == count)
            return false;

        // The empty record becomes null. No item number is stored, so getMove has nothing to look
        // up for it either.
        move = stored->getItemID().isNotEmpty() ? stored : nullptr;
        return true;
    };

    return readWithSound (in) && (volumeKind != count || (readMove (revealerData) && readMove (wipeData)));
}
