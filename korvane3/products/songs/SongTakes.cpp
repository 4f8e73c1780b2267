#include <korvane3/products/songs/SongTakes.h>
#include <korvane3/products/songs/SongRecord.h>
#include <korvane3/products/songs/TrackDownloads.h>

SongTakes::SongTakes (SongMix& mix, const KvLayerhumProductData& song, bool exactly)
{
    const bool hasClick = mix.song.hasClickTrack;
    const int music = mix.getNumTracks() - (hasClick ? 1 : 0);

    if (hasClick)
        clickTrack = music;

    const juce::ScopeGuard byNames { [&] { findMoved (mix, song, music); } };

    if (music <= song.getNumTakes())
        return;

    for (int track = 0; exactly && track < music && unlisted < 0; ++track)
        if (mix.isSilent (track) && song.getTakeName (track + 1) != "Blank")
            unlisted = track;

    if (! exactly || mix.song.isOgg)
        unlisted = std::max (0, unlisted);
}

// A saved song has the rows of the edition that it was saved with, and the file can be a later one's, with more takes. Names that aren't
// unique tell nothing.
void SongTakes::findMoved (const SongMix& mix, const KvLayerhumProductData& song, int music)
{
    constexpr int longest = 23;    // letters in the file
    std::map<juce::String, std::vector<int>> tracks, takes;

    for (int track = 0; track < std::min (music, (int) mix.song.tracks.size()); ++track)
        tracks[mix.song.tracks[(size_t) track].name.toLowerCase().substring (0, longest)].push_back (track);

    for (int take = 1; take <= song.getNumTakes(); ++take)
        takes[song.getTakeName (take).toLowerCase().substring (0, longest)].push_back (take);

    std::map<int, int> found;
    std::set<int> taken;

    for (const auto& [name, all] : takes)
        if (const auto same = tracks.find (name); name.isNotEmpty() && all.size() == 1 && same != tracks.end() && same->second.size() == 1)
            found[all[0]] = same->second[0];

    for (int take = 1; take <= song.getNumTakes(); ++take)
        taken.insert (found.contains (take) ? found[take] : placeOf (take));

    if ((int) taken.size() == song.getNumTakes())    // each row has a track of its own
        moved = found;
}

int SongTakes::trackOf (int take) const
{
    const auto found = moved.find (take);
    return found != moved.end() ? found->second : placeOf (take);
}

// The first track of a preview may have a voice that says what it is. A source may begin with an instrument.
void SongTakes::readNames (SongMix& mix, KvLayerhumProductData& song)
{
    const auto& file = mix.song;
    const bool isPreview = file.isOgg || file.file == LayeredPreviews::getFile (song);
    song.tracks.clear();

    for (size_t i = isPreview || mix.isSilent (0) ? 1 : 0; i < file.tracks.size() - (file.hasClickTrack ? 1 : 0); ++i)
    {
        const auto name = file.tracks[i].name.isNotEmpty() ? file.tracks[i].name : "Track " + juce::String (song.tracks.size() + 1);
        song.tracks.push_back ({ .trackId = (int) i + 1, .trackNames = { name }, .defaultTrack = name });
    }
}
