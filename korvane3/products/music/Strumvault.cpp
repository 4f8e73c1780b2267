/*
 * Registers the music line with the program and says how its records, pictures and web previews
 * get their names. A record is filled from the catalog or read from a stream; names and paths are
 * then worked out from its fields on demand. isOfFirstSeries() splits the tracks in two: those on
 * audio CDs, with previews named by prefix, and those that are sound files on a disc, with
 * previews named by item ID. The facade builds on the records: its web addresses take the
 * preview's name, and its selection follows the active category.
 */
#include <korvane3/products/music/Strumvault.h>
#include <korvane3/data/records/SongLength.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/products/kit/MediaLocator.h>
#include <kit/ProductNumbers.h>
#include <kit/ProgramFolders.h>
#include <kit/web/WebLinks.h>
#include <kit/web/WebNames.h>
#include <platform/media/ForeignPicture.h>

using juce::File;
using juce::String;

static const ProductLine::Registration line
{ {
    .type = kStrumvault, .facadeName = "Strumvault", .create = newFacade<KvStrumvaultFacade>, .kind = ItemKind::sound,
    .browse = { .holds = "Music", .dragImage = "svt_icon_verysml_star", .treeLogo = "SVT", .view = LineView::list,
                .wizard = { .item = "Open in Strumvault Wizard...", .command = "Strumvault Wizard...", .commandNumber = 66,
                            .kindOfItem = "a song" } },
    .preview = { .ownAddress = true, .sound = true },
    .store = { .hasPictures = true },
    .settings = { .settings = "Settings", .layers = "Effects", .withoutQuickTime = true }
} };

//---- Record

bool KvStrumvaultProductData::isOfFirstSeries() const
{
    // Both tests have to hold. getIntValue() reads the leading digits, so version "1.0" counts as
    // 1, while "2.0" or an empty version doesn't.
    return (volumeName == "Strumvault 1" || volumeName == "Strumvault 2") && volumeVersion.getIntValue() == 1;
}

// The first folder on the disc is the one that is installed.
String KvStrumvaultProductData::getPreviewFileName() const
{
    // For "A/B" and item "X_07" this gives "B/X_07" and the suffix; in the first series the prefix
    // takes the place of "X_07".
    return thumbnailDirectory.fromFirstOccurrenceOf ("/", false, false) + "/" + (isOfFirstSeries() ? previewPrefix : getItemID())
         + getPreviewSuffix();
}

String KvStrumvaultProductData::getPreviewsPathInDisc() const
{
    // Puts the first folder back in front: "A/B" leads to "A/B/X_07" and the suffix.
    return thumbnailDirectory.upToFirstOccurrenceOf ("/", false, false) + "/" + getPreviewFileName();
}

String KvStrumvaultProductData::getSongLengthInDisplayFormat() const
{
    const int seconds = SongLength::inSeconds (songLength);
    // Minutes aren't carried into hours: 125 seconds become "02:05:00", and 3600 become
    // "60:00:00". The last pair is fixed.
    return String::formatted ("%.2d:%.2d:00", seconds / 60, seconds % 60);
}

String KvStrumvaultProductData::getDiscIDWithProductName() const
{
    // The category tells the discs of the first series apart, the disc number those of later
    // volumes: volume "V" with disc 2 gives "V DVD 2.", with the full stop.
    return isOfFirstSeries() ? volumeName + " " + categoryId : volumeName + " DVD " + String (discNumber) + ".";
}

bool KvStrumvaultProductData::isValidPath (const String& root) const
{
    // An audio CD has no wave file that could be looked for, so the first series passes with
    // whatever root is given.
    return isOfFirstSeries() || findSourceFile (root, contentFolder, getItemID() + ".wav").existsAsFile();
}

void KvStrumvaultProductData::fillFromCatalog (const CategoryInformation& category, const CatalogRow& row)
{
    KvProductData::fillFromCatalog (category, row);
    categoryId = category.category1Id;
    categoryName = category.category1Name;
    contentFolder = category.parentId;
    // Takes what follows the last underscore: "X_07" adds "07" to the category's prefix. An ID
    // without an underscore is added whole.
    previewPrefix = (category.previewPrefix + getItemID().fromLastOccurrenceOf ("_", false, false)).trim();
}

template <typename Self, typename Archive>
void KvStrumvaultProductData::fields (Self& record, Archive& archive, int recordVersion)
{
    soundFields (record, archive, recordVersion, [&] { archive (record.categoryId, record.categoryName); });
    // Older records end before this field. A further field needs a version step of its own, or
    // records that are already stored would be read out of step.
    archive.above (8, [&] { archive (record.contentFolder); });
}

void KvStrumvaultProductData::writeProductDataToFile (juce::OutputStream& out) const    { writeRecord (*this, out); }

bool KvStrumvaultProductData::readProductDataFromFile (juce::InputStream& in, ProductTypes type, int)
{
    return readRecord (*this, in, type);
}

//---- Pictures

String KvStrumvaultBatchImages::getStrumvaultSongType (const KvProductData& track)
{
    // A length such as "0:30" gives "30" and "2:47" gives "main". Without a colon the whole text
    // is compared, so "60" stays "60".
    const auto seconds = track.songLength.fromLastOccurrenceOf (":", false, false).trim();
    return juce::StringArray ("10", "15", "30", "60").contains (seconds) ? seconds : String ("main");
}

void KvStrumvaultBatchImages::loadImages (KvBatchItemDS& item)
{
    // A picture that is already there is kept, and an item without a record or from another line
    // is left as it is.
    if (image.isNull() && item.productData != nullptr && item.productData->productType == kStrumvault)
        image = media::loadSmallForeignPicture (File (Utilities::getProductSpecificFolder()).getChildFile ("Strumvault")
                                             .getChildFile ("svt_" + getStrumvaultSongType (*item.productData) + "_sml_select.jpg"));
}

//---- Facade

// Tracks are listed by category; a volume alone has too many.
std::optional<KorvaneDB::Selection> KvStrumvaultFacade::getSelection()
{
    const auto category = KvDataModel::getInstance()->getActiveCategory();
    return category.isNotEmpty() ? std::optional<KorvaneDB::Selection> ({ category }) : std::nullopt;
}

// Behind the line's name, which a volume may lack. What follows may have a colon, too.
static String nameForWeb (const KvProductData& track)
{
    // "A: B: C" gives "B: C", as the cut is at the first colon; a name without one is used whole.
    return track.volumeName.containsChar (':') ? track.volumeName.fromFirstOccurrenceOf (":", false, false).trim() : track.volumeName;
}

String KvStrumvaultFacade::previewAddress (KvBatchItemDS& item)
{
    const auto& track = *item.productData;
    const auto& link = KvPathsManager::getInstance()->SVTPreviewsURL;
    // The preview on the web is an MP3 file whatever suffix the local one has, so the suffix is
    // cut here and set anew below. The folder in the name stays: "B/X_07.wav" ends up as
    // "B/X_07.mp3" below the volume.
    const auto name = track.getPreviewFileName().upToLastOccurrenceOf (".", false, false);
    return link.isEmpty() ? String() : Utilities::getSpaceCharsForUrl (link + nameForWeb (track) + "/" + name + ".mp3", false);
}

String KvStrumvaultFacade::previewListAddress (const KvProductData& track)
{
    const auto& link = KvPathsManager::getInstance()->SVTPreviewsURL;
    // Uses the same name as previewAddress(), so the list lies beside the folder of the volume's
    // previews. Without a link the address is empty, not a relative one.
    return link.isEmpty() ? String() : Utilities::getSpaceCharsForUrl (link + nameForWeb (track) + ".xml", false);
}

// The renderer looks for the CD itself.
std::optional<String> KvStrumvaultFacade::sourceRoot (KvBatchItemDS& item)
{
    // The text stands where a folder would and isn't a path: convertFromCd() goes through the
    // drives by disc ID.
    return KvStrumvaultRenderer::isOnAudioCd (*item.productData) ? std::optional<String> ("Audio CD") : std::nullopt;
}
