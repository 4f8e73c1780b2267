#include <korvane3/products/songs/SongTakes.h>
#include <korvane3/products/songs/KvLayerhumProductData.h>

SongTakes::SongTakes (SongMix& mix, const KvLayerhumProductData& song, bool exactly)
{
    const bool hasClick = mix.song.hasClickTrack;
    const int music = mix.getNumTracks() - (hasClick ? 1 : 0);

    if (hasClick)
        clickTrack = music;

    if (music <= song.getNumTakes())
        return;

    for (int track = 0; exactly && track < music && unlisted < 0; ++track)
        if (mix.isSilent (track) && song.getTakeName (track + 1) != "Blank")
            unlisted = track;

    unlisted = std::max (0, unlisted);
}

void SongTakes::readNames (const LHMFileParser& file, KvLayerhumProductData& song)
{
    song.tracks.clear();

    for (size_t i = 1; i < file.tracks.size() - (file.hasClickTrack ? 1 : 0); ++i)
    {
        const auto name = file.tracks[i].name.isNotEmpty() ? file.tracks[i].name : "Track " + juce::String ((int) i);
        song.tracks.push_back ({ .trackId = (int) i, .trackNames = { name }, .defaultTrack = name });
    }
}
