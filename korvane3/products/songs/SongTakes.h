// Which track of a song's file is which take of the catalog's list. Most files have one more: a silent track that no row stands for,
// usually the first.
#pragma once

#include <korvane3/products/songs/SongMix.h>
#include <korvane3/products/songs/SongSettings.h>

class KvLayerhumProductData;

class SongTakes
{
public:
    // `exactly` listens which track is silent, which can take a while. Where none is, the takes are the first tracks.
    SongTakes (SongMix&, const KvLayerhumProductData&, bool exactly);

    int trackOf (int take) const;
    bool isFirstUnlisted() const            { return unlisted == 0; }
    int getClickTrack() const               { return clickTrack; }    // -1: none

    // Songs of one line bring the names of their tracks only in the file.
    static void readNames (SongMix&, KvLayerhumProductData&);

private:
    int placeOf (int take) const            { const int track = take - 1; return unlisted >= 0 && track >= unlisted ? track + 1 : track; }

    void findMoved (const SongMix&, const KvLayerhumProductData&, int music);

    int unlisted = -1, clickTrack = -1;
    std::map<int, int> moved;               // by take: its track in another edition's file
};
