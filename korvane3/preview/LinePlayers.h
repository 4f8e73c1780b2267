// Players for previews that the movie player can't show. Who brings one sets it when the program starts. Message thread.
#pragma once

#include <korvane3/frame/KvPlayer.h>
#include <korvane3/preview/PlayedMedia.h>

struct LinePlayers
{
    // A song of many tracks, with those that the item chose. Null: it can't be read.
    std::function<std::unique_ptr<PlayedMedia> (const juce::File&, KvBatchItemDS&)> openSong;

    // Pictures with layers, textures, fonts, and what was bought online, for the lines whose facade asks for it.
    std::function<std::unique_ptr<KvPlayer>()> newItemPlayer;

    static LinePlayers& get()
    {
        static LinePlayers players;
        return players;
    }
};
