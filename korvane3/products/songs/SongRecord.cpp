/*
 * Holds what a song's record adds to that of any product: credits, silence offsets and tracks with
 * their takes. It is filled from the catalog, from a download or from a saved batch list, and
 * gives back texts, paths and take numbers. Takes are numbered from 1 through all tracks, and a
 * track without names counts as one take; everything that converts between rows and takes relies
 * on numTakesOf for that. The writing and reading of tracks have to agree in their order.
 */
#include <korvane3/products/songs/SongRecord.h>
#include <korvane3/data/queries/LineKeys.h>
#include <korvane3/data/records/SongLength.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/TzDownloadProductData.h>
#include <korvane3/data/records/TzSettingsProductData.h>
#include <korvane3/products/kit/MediaLocator.h>
#include <kit/ProductNumbers.h>

using juce::String;

// These are the names that fillFromCatalog reads from a row. A column added there belongs here
// too.
static const LineKeys catalogKeys
{
    { kLayerhum, kPsalmhum, kTunecrate },
    { "artist", "composer", "lyricist", "publisher", "CRDate", "Tempo", "pdfFilePath", "versionName", "prevSilenceOffset",
      "srcSilenceOffset", "tracks" }
};

void KvLayerhumProductData::fillFromCatalog (const CategoryInformation& category, const CatalogRow& row)
{
    KvProductData::fillFromCatalog (category, row);

    // "Volume 12: Morning" becomes "Morning". Only the first colon counts, so one within the title
    // stays.
    if (itemProductType != kTunecrate && itemName.containsChar (':'))    // behind the name of its volume
        itemName = itemName.fromFirstOccurrenceOf (":", false, false).trim();

    tracks = row.tracks();
    // JUCE reads an empty or unreadable text as 0, which means no count-in.
    prevSilenceOffset = row.text ("prevSilenceOffset").getDoubleValue();
    srcSilenceOffset = row.text ("srcSilenceOffset").getDoubleValue();
    artist = row.text ("artist");
    composer = row.text ("composer");
    lyricist = row.text ("lyricist");
    publisher = row.text ("publisher");
    CRDate = row.text ("CRDate");
    Tempo = row.text ("Tempo");
    pdfFilePath = row.text ("pdfFilePath");
    versionName = row.text ("versionName");
}

void KvLayerhumProductData::takePackageSettings (const TzSettingsProductData& settings)
{
    KvProductData::takePackageSettings (settings);
    srcSilenceOffset = settings.srcSilenceOffset;
}

void KvLayerhumProductData::CopyFromTzDProductData (const TzDownloadProductData& download)
{
    prevSilenceOffset = download.silenceOffset;
    // If the download carries a song's record, its tracks are taken from there, otherwise from the
    // download itself.
    tracks = download.asSong != nullptr ? static_cast<const KvLayerhumProductData&> (*download.asSong->productData).tracks
                                        : download.tracks;
    artist = download.artist;
    composer = download.composer;
    lyricist = download.lyricist;
    publisher = download.publisher;
    CRDate = download.copyright;
    Tempo = download.tempo;
    pdfFilePath = download.documentName;
}

//---- Rows and takes

static int numTakesOf (const TrackInfo& track)    { return std::max (1, track.trackNames.size()); }

// With rows of 1, 3 and 2 takes, row 1 gives 2, 3 and 4: the takes of the rows before it are added
// to the first number. A row that doesn't exist gives an empty list.
std::vector<int> KvLayerhumProductData::GetTrackIndexsForTrack (int row) const
{
    std::vector<int> takes;
    int first = 1;

    for (int i = 0; i < row && i < (int) tracks.size(); ++i)
        first += numTakesOf (tracks[(size_t) i]);

    if (juce::isPositiveAndBelow (row, (int) tracks.size()))
        for (int i = 0; i < numTakesOf (tracks[(size_t) row]); ++i)
            takes.push_back (first + i);

    return takes;
}

bool KvLayerhumProductData::isOldSong() const
{
    // An empty version reads as 0 and so counts as old, while version 2 doesn't.
    return productType == kLayerhum && volumeVersion.getIntValue() <= 1 && ! isFromContainer();
}

String KvLayerhumProductData::getFileNameText() const    { return productType == kTunecrate ? getItemName() : getItemID(); }

int KvLayerhumProductData::getNumTakes() const
{
    return std::accumulate (tracks.begin(), tracks.end(), 0, [] (int sum, const TrackInfo& track) { return sum + numTakesOf (track); });
}

// The takes of each track are subtracted until the number falls within one. With 1, 3 and 2 takes,
// take 5 becomes 4, then 1, the first of the third track. Marked positions count from 0, hence
// take - 1. A number behind the last take gives an empty text, and so does an unmarked take of a
// track without names, as StringArray returns that for an index out of range.
String KvLayerhumProductData::getTakeName (int take) const
{
    for (const auto& track : tracks)
    {
        if (take <= numTakesOf (track))
            return std::count (track.markedPositions.begin(), track.markedPositions.end(), take - 1) > 0
                       ? "Blank" : track.trackNames[take - 1];

        take -= numTakesOf (track);
    }

    return {};
}

//---- Texts

String KvLayerhumProductData::getSongLengthInDisplayFormat() const
{
    // The offset is in samples and is rounded to whole seconds: 99225 / 44100 = 2.25 gives 2. A
    // length of 215 s then reads "03:33:00". A count-in longer than the song gives zero, not a
    // negative time.
    const auto countIn = prevSilenceOffset > 0 ? (int) (prevSilenceOffset / 44100.0 + 0.5) : 0;
    const int seconds = std::max (0, SongLength::inSeconds (songLength) - countIn);
    return String::formatted ("%.2d:%.2d:00", seconds / 60, seconds % 60);
}

String KvLayerhumProductData::getAttributeText (const String& column) const
{
    // A folder has no song of its own, so it shows the name of the version and no duration.
    if (isFolder && (column == "Song Name" || column == "Description" || column == "Duration"))
        return column == "Duration" ? String() : versionName;

    const std::pair<const char*, const String&> own[] { { "Artist(s)", artist }, { "Volume", volumeDisplayName },
                                                        { "Composer(s)", composer }, { "Lyricist(s)", lyricist },
                                                        { "Publisher", publisher }, { "Copyright Info", CRDate }, { "Tempo/Meter", Tempo },
                                                        { "Chordleaf", pdfFilePath } };

    // Titles that aren't in the table are left to the base class.
    for (const auto& [title, text] : own)
        if (column == title)
            return text;

    return KvProductData::getAttributeText (column);
}

//---- Files

String KvLayerhumProductData::getPreviewsPathInDisc() const
{
    return previewPathOnDisc + (productType == kLayerhum ? "" : "Merged Previews/") + getPreviewFileName();
}

bool KvLayerhumProductData::isValidPath (const String& root) const
{
    return findSourceFile (root, {}, getItemID() + ".lhm").existsAsFile();
}

//---- In batch lists

void KvLayerhumProductData::writeTracks (juce::OutputStream& out) const
{
    RecordWriter write (out);
    write (String ("TRACKS"), (int) tracks.size());

    for (const auto& track : tracks)
    {
        write (String ("TRACK"), track.trackNames.size());

        for (const auto& name : track.trackNames)
            write (name);

        write (track.defaultTrack, track.state);

        for (const auto* numbers : { &track.markedPositions, &track.links })
        {
            write ((int) numbers->size());

            for (const int number : *numbers)
                write (number);
        }

        write (track.trackId);
    }
}

void KvLayerhumProductData::readTracks (juce::InputStream& in)
{
    RecordReader read (in);
    tracks.clear();

    // The oldest lists have one name for each track.
    read.upTo (5, [&]
    {
        for (int i = read.count (1); --i >= 0;)
        {
            const auto name = read.next<String>();
            tracks.push_back ({ .trackNames = { name }, .defaultTrack = name });
        }
    });

    read.above (5, [&]
    {
        // Without the marker nothing more is read here, and the song is left without tracks.
        if (read.next<String>() != "TRACKS")
            return;

        for (int i = read.count (1); --i >= 0;)
        {
            // Only the marker has been consumed, and no track is added for it.
            if (read.next<String>() != "TRACK")
                continue;

            auto& track = tracks.emplace_back();

            for (int names = read.count (1); --names >= 0;)
                track.trackNames.add (read.next<String>());

            read (track.defaultTrack, track.state);

            // Lists up to version 7 end a track with its state. Its marked positions and links
            // stay empty then.
            read.above (7, [&]
            {
                for (auto* numbers : { &track.markedPositions, &track.links })
                    for (int number = read.count (4); --number >= 0;)
                        numbers->push_back (read.next<int>());

                read (track.trackId);
            });
        }
    });

    constexpr int most = 256;    // no song's file has more, and the window has a row for each track and a line for each of its takes
    // The minimum makes resize cut only: 300 tracks become 256, and 10 stay 10.
    tracks.resize (std::min ((size_t) most, tracks.size()));

    for (auto& track : tracks)
        track.trackNames.removeRange (most, track.trackNames.size());
}

template <typename Self, typename Archive>
void KvLayerhumProductData::fields (Self& record, Archive& archive, int recordVersion)
{
    // One template serves both directions, so the order of the fields can't differ between them. A
    // const record is being written, any other is being read. The choice must be made while
    // compiling, because readTracks can't be called on a const record.
    soundFields (record, archive, recordVersion, [&]
    {
        if constexpr (std::is_const_v<Self>)
            record.writeTracks (archive.out);
        else
            record.readTracks (archive.in);
    });
    // These follow the shared fields and the tracks, and only in lists above version 7. In older
    // ones they keep the values they had.
    archive.above (7, [&]
    {
        archive (record.prevSilenceOffset, record.srcSilenceOffset, record.artist, record.composer, record.lyricist, record.publisher);
        archive (record.CRDate, record.Tempo, record.keywords, record.pdfFilePath);
    });
}

void KvLayerhumProductData::writeProductDataToFile (juce::OutputStream& out) const    { writeRecord (*this, out); }

bool KvLayerhumProductData::readProductDataFromFile (juce::InputStream& in, ProductTypes type, int)
{
    return readRecord (*this, in, type);
}
