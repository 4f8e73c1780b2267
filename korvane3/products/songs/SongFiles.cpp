#include <korvane3/products/songs/SongFiles.h>
#include <korvane3/catalog/LibraryFile.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/products/songs/SongRecord.h>
#include <korvane3/products/songs/TrackDownloads.h>

using juce::File;
using juce::String;

static String getPreviewsFolder (const KvLayerhumProductData& song)
{
    String folder;
    auto option = kPreviewsOnWeb;
    song.getPreviewsInstallPath (folder, option);
    return option == kPreviewsInstalled ? folder : String();
}

// Each is a folder and a path below it.
static File firstThatExists (std::initializer_list<std::pair<String, String>> places)
{
    for (const auto& [folder, path] : places)
        if (const auto file = File::isAbsolutePath (folder) ? findBrought (File (folder), path) : File(); file.existsAsFile())
            return file;

    return {};
}

File findInstalledLayeredSong (const KvLayerhumProductData& song)
{
    const auto name = song.getItemID() + ".lhm", installed = getPreviewsFolder (song);
    return installed.isEmpty() ? File() : firstThatExists ({ { installed, name }, { installed, "Source/" + name } });
}

File findLayeredSong (const KvLayerhumProductData& song)
{
    if (const auto installed = findInstalledLayeredSong (song); installed != File())
        return installed;

    const auto disc = Utilities::getRootDriveForDisc (song.previewDiscId.isNotEmpty() ? song.previewDiscId : song.discId);
    const auto onDisc = firstThatExists ({ { disc, (song.isOldSong() ? "" : "Korvane3/Layered Previews/") + song.getItemID() + ".lhm" } });
    const auto fetched = LayeredPreviews::getFile (song);
    return onDisc != File() ? onDisc : fetched.existsAsFile() ? fetched : File();
}

//---- Waveforms of the first volumes

OldWaveforms readOldWaveforms (const KvLayerhumProductData& song)
{
    const auto file = firstThatExists ({ { getPreviewsFolder (song), song.discId + ".gob" },
                                         { Utilities::getRootDriveForDisc (song.discId), "Korvane/" + song.discId + ".gob" } });
    juce::FileInputStream stream (file);
    juce::BufferedInputStream in (stream, 1 << 13);
    return file != File() && stream.openedOk() ? readOldWaveforms (in, song) : OldWaveforms();
}

// Records follow each other: the length of the data, a name, and pairs of how far the sound goes down and up. Only the first row's
// name is known; those behind it are the song's other rows.
OldWaveforms readOldWaveforms (juce::InputStream& in, const KvLayerhumProductData& song)
{
    constexpr int nameSize = 520, mostRecords = 1 << 16;       // discs have some hundred, and the window waits while they are read
    constexpr juce::int64 mostPairs = 1 << 22;                 // of a song, as in the files of later ones
    constexpr float loudest = 16383, heightOfLoudest = 42;    // twice what a row has on each side: most sounds are softer
    OldWaveforms rows;
    const auto first = song.getItemID() + "_" + (song.tracks.empty() ? String() : song.tracks.front().defaultTrack);

    auto pairsLeft = mostPairs;

    for (int record = 0; record < mostRecords && rows.size() < song.tracks.size(); ++record)
    {
        char name[nameSize + 1] {};
        const auto length = (juce::int64) in.readInt();

        if (length < 0 || in.read (name, nameSize) != nameSize || length > in.getTotalLength() - in.getPosition())
            break;

        if (rows.empty() && ! String (juce::CharPointer_UTF8 (name)).equalsIgnoreCase (first))
        {
            in.skipNextBytes (length);
            continue;
        }

        if ((pairsLeft -= length / 4) < 0)
            break;

        auto& row = rows.emplace_back();

        for (juce::int64 pair = 0; pair < length / 4; ++pair)
        {
            const int down = in.readShort(), up = in.readShort();
            row.push_back ({ (float) std::abs (up) / loudest * heightOfLoudest, (float) std::abs (down) / loudest * heightOfLoudest });
        }

        in.skipNextBytes (length % 4);
    }

    return rows;
}
