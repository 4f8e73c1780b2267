/*
 * Reads and changes which tracks and takes of a song are on, in the item's settings if it has
 * them, else in the song's record. Making a choice first brings tracks and settings to the same
 * number of rows, on which the access by row relies. Changes to settings mark the batch as
 * altered; changes to the record don't.
 */
#include <korvane3/products/songs/SongChoice.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/products/songs/SongFiles.h>
#include <korvane3/products/songs/SongTakes.h>

static KvLayerhumSettings* settingsOf (KvBatchItemDS& item, KvLayerhumProductData& song)
{
    auto* settings = dynamic_cast<KvLayerhumSettings*> (item.itemSettings.get());

    // Songs of one line have the names of their tracks only in their files.
    if (song.tracks.empty())
        if (const auto mix = SongMix::open (findLayeredSong (song)))
            SongTakes::readNames (*mix, song);

    // This has to come after the names are read, which can change the number of tracks.
    if (settings != nullptr && settings->tracks.size() != song.tracks.size())
        settings->fitTo (song);

    return settings;
}

// The member song is declared before settings and so is ready when settingsOf uses it.
SongChoice::SongChoice (KvBatchItemDS& item) : song (dynamic_cast<KvLayerhumProductData&> (*item.productData)),
    settings (settingsOf (item, song)) {}

bool SongChoice::isSong (const KvBatchItemDS* item)
{
    return item != nullptr && dynamic_cast<const KvLayerhumProductData*> (item->productData.get()) != nullptr;
}

bool SongChoice::isOn (int row) const
{
    return settings != nullptr ? settings->tracks[(size_t) row].isOn : song.tracks[(size_t) row].state;
}

int SongChoice::getTake (int row) const
{
    const auto& track = song.tracks[(size_t) row];
    const auto takes = song.GetTrackIndexsForTrack (row);
    const auto& name = settings != nullptr ? settings->tracks[(size_t) row].takeName : track.defaultTrack;
    // The take is found by name: with takes 4 to 6, the second name gives 5. An unknown name
    // counts as the first take.
    return takes[(size_t) std::max (0, track.trackNames.indexOf (name))];
}

void SongChoice::setOn (int row, bool on)
{
    if (settings == nullptr)
    {
        song.tracks[(size_t) row].state = on;
        return;
    }

    settings->tracks[(size_t) row].isOn = on;
    KvStateManager::getInstance()->setBatchAltered (true);
}

void SongChoice::setClickTrack (bool on)
{
    // Only a real change marks the batch; setting the same value again does nothing.
    if (settings != nullptr && settings->hasClickTrack && std::exchange (settings->exportClickTrack, on) != on)
        KvStateManager::getInstance()->setBatchAltered (true);
}

void SongChoice::choose (int row, int take)
{
    const auto& names = song.tracks[(size_t) row].trackNames;
    const auto name = names[take - song.GetTrackIndexsForTrack (row).front()];

    if (settings == nullptr)
    {
        song.tracks[(size_t) row].defaultTrack = name;
        return;
    }

    auto& track = settings->tracks[(size_t) row];
    track.take = take;
    track.takeName = name;
    KvStateManager::getInstance()->setBatchAltered (true);
}

void SongChoice::setTake (int row, int take)
{
    // The step is taken before anything changes, as getTake would otherwise give the new take.
    const int step = take - getTake (row);

    for (const int link : song.tracks[(size_t) row].links)    // rows, counted from 1
        if (const int other = link - 1; other != row && juce::isPositiveAndBelow (other, getNumRows()))
        {
            const auto takes = song.GetTrackIndexsForTrack (other);
            // Linked rows move by the same step within their own takes: a step of 1 from take 8 in
            // a row with 7 and 8 stays at 8. Calling choose and not setTake keeps rows that link
            // to each other from calling without end.
            choose (other, juce::jlimit (takes.front(), takes.back(), getTake (other) + step));
        }

    choose (row, take);
}
