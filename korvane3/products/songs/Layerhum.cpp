/*
 * Registers the lines Layerhum and Psalmhum, opens their songs for the player, and finds the
 * pictures, previews and sources that belong to a song. The facade's methods work from the item's
 * record and mostly answer with paths or addresses, where an empty string stands for none. When
 * the preview paths of a volume are updated, the records of its songs are changed as well: credits
 * are taken out of the keywords and the path of the source is set. The facade is a template whose
 * methods are compiled here for three lines.
 */
#include <korvane3/products/songs/Tunecrate.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/records/NumberedPictures.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/frame/ProgramStep.h>
#include <korvane3/preview/LinePlayers.h>
#include <korvane3/products/songs/DownloadedSong.h>
#include <korvane3/products/songs/SongPlayerPanel.h>
#include <kit/ProductNumbers.h>
#include <kit/ProgramFolders.h>
#include <kit/web/WebLinks.h>
#include <kit/web/WebNames.h>
#include <platform/media/ForeignPicture.h>

using juce::File;
using juce::String;

static constexpr int layeredPreviews = 1;    // the type with which a volume is installed: else they are merged

static const ProductLine::Registration layerhum
{ {
    .type = kLayerhum, .facadeName = "Layerhum", .create = newFacade<KvLayerhumFacade>, .kind = ItemKind::song,
    .browse = { .holds = "Songs whose instruments can be left out",
                .dragImage = "lhm_icon_verysml_star", .treeLogo = "LHM", .view = LineView::list },
    .preview = { .ownAddress = true, .sound = true },
    .catalog = { .keepsSourceSize = true, .namesAuthors = true, .trackRecordsSince = 2 },
    .install = { .findPreviewsType = [] (const File&, const String& volume) -> std::optional<int>
                 {
                     // Volume 41 is the first to be installed with layered previews; volume 40
                     // gives no value and so counts as merged.
                     if (KorvaneDB::getVolNumberOnVolume (volume) > 40)
                         return layeredPreviews;

                     return {};
                 } },
    .store = { .hasPictures = true, .nameInPictures = KvLayerhumBatchImages::getLayerhumVolume, .layeredSince = 2,
               .hasMergedPreviews = true },
    .settings = { .settings = "Settings", .layers = "Layers", .playerFirst = true, .sharedWith = "songs" }
} };

// Unlike Layerhum, this line installs each volume with layered previews, whatever its number.
static const ProductLine::Registration psalmhum
{ {
    .type = kPsalmhum, .facadeName = "Psalmhum", .create = newFacade<KvPsalmhumFacade>, .kind = ItemKind::song,
    .browse = { .holds = "Hymns whose instruments can be left out",
                .dragImage = "Layerhum/lhm_icon_verysml_star", .treeLogo = "LHM", .view = LineView::list },
    .preview = { .ownAddress = true, .sound = true },
    .catalog = { .keepsSourceSize = true, .namesAuthors = true, .trackRecordsSince = 0 },
    .install = { .findPreviewsType = [] (const File&, const String&) { return std::optional (layeredPreviews); } },
    .store = { .others = { { { "Korvane3/Chordleaf", "Chordleaf" } } }, .hasPictures = true,
               .nameInPictures = KvLayerhumBatchImages::getNumberOrVenomhum, .layeredSince = 0 },
    .settings = { .settings = "Settings", .layers = "Layers", .sharedWith = "songs" }
} };

// Previews with all tracks are played by every player.
static const ProgramStep playingSongs { ProgramStep::beforeWindow, []
{
    LinePlayers::get().openSong = [] (const File& file, KvBatchItemDS& item) -> std::unique_ptr<PlayedMedia>
    {
        // The downloaded song is tried first and opened with its own record, so this also works
        // for an item whose record isn't a song's. The check of the item matters only after that,
        // and null means that this opener has nothing to play.
        if (const auto downloaded = getDownloadedSong (item))
            return LFLACPlayer::LoadFile (file, *downloaded);

        return SongChoice::isSong (&item) ? LFLACPlayer::LoadFile (file, item) : nullptr;
    };
} };

//---- Pictures

String KvLayerhumBatchImages::getLayerhumSongType (const KvProductData& song)
{
    // "X_07_Main" gives "Main". An id without an underscore comes back whole.
    return song.getItemID().fromLastOccurrenceOf ("_", false, false).trim();
}

// The pictures of the first volumes are called after their names: "Vol 7: Praise II Stacks" is "Praise2".
String KvLayerhumBatchImages::getLayerhumVolume (const String& volume, int number)
{
    if (number > 24)
        return String (number);

    // These three numbers have fixed names and never reach the rule below.
    for (const auto& [special, name] : { std::pair { 18, "corporate2" }, { 19, "broadcast2" }, { 23, "world2" } })
        if (number == special)
            return name;

    // In the example the part between the colon and "Stacks" is "Praise II", whose ending becomes
    // 2. Without a colon the part starts at the beginning; without the word "Stacks" it is empty,
    // and so is the result.
    auto name = volume.substring (volume.indexOfChar (':') + 1, volume.indexOfWholeWord ("Stacks")).trim();

    if (name.endsWith (" II"))
        name = name.dropLastCharacters (3) + "2";
    else if (name.endsWith (" I"))
        name = name.dropLastCharacters (2);

    return name.removeCharacters (" ");
}

String KvLayerhumBatchImages::getNumberOrVenomhum (const String& volume, int number)
{
    return volume.containsIgnoreCase ("Venomhum") ? "Venomhum" : String (number);
}

void KvLayerhumBatchImages::loadImages (KvBatchItemDS& item)
{
    // A picture that has been loaded is kept, so further calls cost nothing.
    if (image.isValid() || ! SongChoice::isSong (&item))
        return;

    const auto& song = *item.productData;
    const auto nameInPictures = ProductLine::of (song.productType).store.nameInPictures;

    if (nameInPictures == nullptr)    // it has no line yet
        return;

    const auto product = ProductNames::getProductNameOnProductType (song.productType);
    const int number = KorvaneDB::getVolNumberOnVolume (song.volumeName);
    // Prefix, volume and suffix make the file name: Layerhum's volume 30 with an id ending in
    // "_Main" looks for "lhm_30_Main_sml_select.jpg".
    const String prefix = song.productType == kLayerhum ? "lhm_" : song.productType == kPsalmhum ? "phm_" : "Tunecrate_";
    const String suffix = "_" + getLayerhumSongType (song) + (song.productType == kTunecrate ? ".jpg" : "_sml_select.jpg");

    // The volume's own picture comes first and the one of other songs is the fallback. Because
    // image must still be null, the second is not loaded over the first.
    for (const auto& volume : { nameInPictures (song.volumeName, number), String (NumberedPictures::ofOtherSongs) })
        if (const auto picture = NumberedPictures::find (product, song.volumeName, number, prefix + volume + suffix);
            image.isNull() && picture.existsAsFile())
            image = media::loadSmallForeignPicture (picture);
}

//---- Where the files are

// With its tracks, if they are there; else all in one.
static String layeredOr (const String& layered, const String& merged)
{
    // juce::File takes absolute paths only, so the text is tested before a File is made of it. The
    // merged path is returned without a look at the disk.
    return File::isAbsolutePath (layered) && File (layered).existsAsFile() ? layered : merged;
}

template <typename Line>
PreviewFiles SongFacadeOf<Line>::previewFiles (KvBatchItemDS& item, const String& folder)
{
    const auto& song = *item.productData;
    return { layeredOr (folder + "/" + song.getItemID() + ".lhm", folder + "/" + song.getPreviewFileName()), {} };
}

// Here the merged preview has precedence, the reverse of previewFiles: the layered one is taken
// only if it is found and the merged one isn't. If neither is found, the merged path is still
// returned. The path is simply appended, so root has to end with a separator.
template <typename Line>
PreviewFiles SongFacadeOf<Line>::previewFilesOnDisc (KvBatchItemDS& item, const String& root)
{
    const auto merged = item.productData->getPreviewsPathInDisc();
    const auto layered = "Korvane3/Layered Previews/" + item.productData->getItemID() + ".lhm";
    const bool hasOnlyLayered = findBelow (File (root), merged) == File() && findBelow (File (root), layered) != File();
    return { root + (hasOnlyLayered ? layered : merged), {} };
}

static String nameForWeb (const KvProductData& song)
{
    // "Vol 7: Praise" gives "Praise". The test for the colon is needed because
    // fromFirstOccurrenceOf returns an empty string when there is none.
    return song.volumeName.containsChar (':') ? song.volumeName.fromFirstOccurrenceOf (":", false, false).trim() : song.volumeName;
}

// An empty string lets the item pass; any other is the message for the user.
template <typename Line>
String SongFacadeOf<Line>::refusal (const KvBatchItemDS& item)
{
    const auto* settings = dynamic_cast<const KvLayerhumSettings*> (item.itemSettings.get());
    // The click track alone is enough to render. Songs without a list of tracks are let through
    // explicitly, as none_of is true for an empty range.
    const bool isSilent = settings != nullptr && ! settings->exportClickTrack && ! settings->tracks.empty()
                       && std::none_of (settings->tracks.begin(), settings->tracks.end(), [] (auto& track) { return track.isOn; });
    return isSilent ? "Please select at least one track for " + item.productData->getItemID() + " to continue with the render process."
                    : String();
}

// Only Layerhum songs have a single sound file at an address of their own; the other lines get an
// empty string.
template <typename Line>
String SongFacadeOf<Line>::previewAddress (KvBatchItemDS& item)
{
    const auto& song = *item.productData;
    const auto& link = KvPathsManager::getInstance()->LHMPreviewsURL;
    return song.productType != kLayerhum || link.isEmpty() ? String()
            : Utilities::getSpaceCharsForUrl (link + nameForWeb (song) + "/" + song.getItemID() + ".mp3", false);
}

// The list is one XML file for a whole volume, so songs of the same volume share the address.
template <typename Line>
String SongFacadeOf<Line>::previewListAddress (const KvProductData& song)
{
    const auto& links = *KvPathsManager::getInstance();
    const auto& link = song.productType == kLayerhum ? links.LHMPreviewsURL : song.productType == kPsalmhum
                           ? links.PHMPreviewsURL : links.TCPreviewsURL;
    return link.isEmpty() ? String() : Utilities::getSpaceCharsForUrl (link + nameForWeb (song) + ".xml", false);
}

// An installed "Source" folder beside the previews comes before the disc. Only a song from a
// container gives no value at all; if no disc is found either, the result is a value that holds an
// empty string. For Tunecrate the root is the "Source" folder on the disc, for the others the disc
// itself.
template <typename Line>
std::optional<String> SongFacadeOf<Line>::sourceRoot (KvBatchItemDS& item)
{
    const auto& song = *item.productData;

    if (song.isFromContainer())
        return {};

    String previews;
    auto option = kPreviewsOnWeb;
    song.getPreviewsInstallPath (previews, option);

    if (const auto installed = previews + "/Source"; song.isValidPath (installed))
        return installed;

    const auto disc = Utilities::getRootDriveForDisc (song.discId);
    return song.productType == kTunecrate && disc.isNotEmpty() ? findBelow (File (disc), "Source").getFullPathName() : disc;
}

template <typename Line>
void SongFacadeOf<Line>::UpdatePreviewInstallPath (KvBatchItems& items)
{
    // Lends items to a call; they stay their list's.
    struct Borrowed : KvBatchItems
    {
        ~Borrowed()    { clear (false); }
    };

    // The version is part of the key, so two versions of one volume are updated apart. Items may
    // come in any order, and those without a record or a volume name are left out.
    std::map<std::pair<String, String>, Borrowed> volumes;

    for (auto* item : items)
        if (item->productData != nullptr && item->productData->volumeName.isNotEmpty())
            volumes[{ item->productData->volumeName, item->productData->volumeVersion }].add (item);

    // The names are never empty here, so the call can't come back to this method and go round in
    // circles.
    for (auto& [volume, songs] : volumes)
        UpdatePreviewInstallPathOnVolume (volume.first, volume.second, songs);
}

// It may name several people, with commas between them.
static void removeCredit (juce::StringArray& words, const String& credit)
{
    auto names = juce::StringArray::fromTokens (credit, ",", {});
    names.trim();

    // Nobody is looked for who has thousands of names, and that in thousands of words. Real songs have a few.
    constexpr int mostNames = 20;

    // The names have to stand together and in the credit's order. With the credit "A, B" and the
    // words "x, A, B, y", the match is at i = 1 and "x, y" remains. Only the first match goes, and
    // an empty credit removes nothing.
    for (int i = 0; ! names.isEmpty() && names.size() <= mostNames && i + names.size() <= words.size(); ++i)
        if (std::equal (names.begin(), names.end(), words.begin() + i, [] (auto& name, auto& word) { return name == word.trim(); }))
            return words.removeRange (i, names.size());
}

// The catalog finds a song by those who made it, too, but they have columns of their own.
template <typename Line>
void SongFacadeOf<Line>::UpdatePreviewInstallPathOnVolume (const String& volume, const String& version, KvBatchItems& items)
{
    if (volume.isEmpty())
        return UpdatePreviewInstallPath (items);

    // The base class goes first, and the steps below work on the records as it leaves them.
    LineFacadeOf<Line>::UpdatePreviewInstallPathOnVolume (volume, version, items);

    for (auto* item : items)
        if (auto* song = dynamic_cast<KvLayerhumProductData*> (item->productData.get()))
        {
            auto words = juce::StringArray::fromTokens (song->keywords, ",", {});

            // Each field takes away one match, so a name that is both artist and composer is
            // removed twice if the keywords hold it twice. The remaining words keep their spaces,
            // and joining them restores the rest of the text.
            for (const auto* credit : { &song->artist, &song->composer, &song->lyricist, &song->Tempo })
                removeCredit (words, *credit);

            song->keywords = words.joinIntoString (",");

            // A catalogFolder "/Songs/Catalog" and the id X give "/Songs/Source/X.lhm". If the
            // folder is empty or relative, sourceInstallPath stays as it was.
            if (File::isAbsolutePath (song->catalogFolder))
                song->sourceInstallPath = File (song->catalogFolder).getSiblingFile ("Source").getFullPathName() + "/"
                                        + song->getItemID() + ".lhm";
        }
}

// The template's methods are defined in this source file, so other files can link them only for
// the lines named here. A new line of songs needs its own entry.
template class SongFacadeOf<Layerhum>;
template class SongFacadeOf<Psalmhum>;
template class SongFacadeOf<Tunecrate>;
