// Which tracks of a song are heard, and in which takes. An item that is edited keeps it in its settings. In a list the song itself
// keeps it, so that it comes into the batch list as it was heard.
#pragma once

#include <korvane3/products/songs/SongRecord.h>

class KvBatchItemDS;
class KvLayerhumSettings;

class SongChoice
{
public:
    explicit SongChoice (KvBatchItemDS&);            // a song, which outlives this

    KvLayerhumProductData& song;

    int getNumRows() const                           { return (int) song.tracks.size(); }
    bool isOn (int row) const;
    int getTake (int row) const;                     // its number in the song

    void setOn (int row, bool);
    void setTake (int row, int take);                // takes of other rows that go with this one change with it

    void setClickTrack (bool);                       // it is written too, if the song has one and is edited
    const KvLayerhumSettings* getSettings() const    { return settings; }

    static bool isSong (const KvBatchItemDS*);

private:
    void choose (int row, int take);

    KvLayerhumSettings* const settings;              // null: the song keeps the choice
};
