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

    // Whoever sets it for his thread has his movies give up at the next frame once that thread is to end.
    inline thread_local const juce::Thread* readersEndWith = nullptr;

    OpenedMovie openMovie (const juce::File&);
    OpenedMovie openChangingSound (Input);
    OpenedMovie showStill (Still);
}
