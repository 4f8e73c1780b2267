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

// A saved song has the rows of the edition that it was saved with, and the file can be a later one's, with more takes.
void SongTakes::findMoved (const SongMix& mix, const KvLayerhumProductData& song, int music)
{
    const auto nameOf = [&] (int track)
    {
        return juce::isPositiveAndBelow (track, music) ? mix.song.tracks[(size_t) track].name : juce::String();
    };

    for (int take = 1; take <= song.getNumTakes(); ++take)
    {
        const auto wanted = song.getTakeName (take);
        std::vector<int> tracks;

        for (int track = 0; track < music; ++track)
            if (wanted.isNotEmpty() && nameOf (track).equalsIgnoreCase (wanted))
                tracks.push_back (track);

        if (tracks.size() == 1 && tracks[0] != placeOf (take) && nameOf (placeOf (take)).isNotEmpty())
            moved[take] = tracks[0];
    }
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
