// What a file turned out to hold for a player: pictures, sound, both, or one still.
#pragma once

#include <platform/media/MovieSound.h>
#include <platform/media/Still.h>

namespace media
{
    struct OpenedMovie
    {
        std::unique_ptr<MovieReader> pictures;
        std::unique_ptr<MovieSound> sound;
        Still still;
        double seconds = 0;
        int width = 0, height = 0;
    };

    // Whoever sets it for his thread has his movies and sounds give up once nobody waits for them.
    inline thread_local std::function<bool()> readersEndWhen;
    inline bool shouldReadersEnd()    { return readersEndWhen != nullptr && readersEndWhen(); }

    OpenedMovie openMovie (const juce::File&);
    OpenedMovie openChangingSound (Input);
    OpenedMovie showStill (Still);
}
