/*
 * Opens a file as whatever it can be played as, trying pictures and sound first and a still last.
 * Each track has a reader of its own, and a missing one is no error as long as the other exists.
 * The sound's reader goes on into a MovieSound, which starts its thread at once.
 */
#include <platform/media/OpenedMovie.h>

namespace media
{
    // Null when the file has no such track.
    template <typename Reader>
    static std::unique_ptr<Reader> openTrack (const juce::File& file)
    {
        try
        {
            return std::make_unique<Reader> (file);
        }
        catch (const Error& e)
        {
            if (e.kind == Error::noSuchTrack)
                return {};

            throw;
        }
    }

    OpenedMovie showStill (Still still)
    {
        constexpr double seconds = 1.0 / 25;
        // Read first, because the initialisers below run in order and begin by moving `still`
        // away.
        const int width = still.width, height = still.height;
        return { .still = std::move (still), .seconds = seconds, .width = width, .height = height };
    }

    OpenedMovie openMovie (const juce::File& file)
    {
        OpenedMovie o;

        try
        {
            o.pictures = openTrack<MovieReader> (file);
            auto sound = openTrack<SoundReader> (file);

            if (o.pictures != nullptr)
            {
                o.seconds = o.pictures->info().seconds;
                o.width = o.pictures->info().width;
                o.height = o.pictures->info().height;
            }

            // Caught below like every other Error, so a file without tracks is tried as a still.
            if (o.pictures == nullptr && sound == nullptr)
                throw Error (Error::noSuchTrack, "The file has neither pictures nor sound.");

            if (sound != nullptr)
            {
                // The longer track counts: pictures of 10 seconds with 12 seconds of sound make
                // 12.
                o.seconds = std::max (o.seconds, sound->seconds());
                o.sound = std::make_unique<MovieSound> (std::move (sound), o.seconds);
            }
        }
        catch (const Error&)
        {
            // If this fails too, its own error reaches the caller.
            return showStill (readStill (file));
        }

        return o;
    }

    OpenedMovie openChangingSound (Input input)
    {
        OpenedMovie o;
        auto sound = std::make_unique<SoundReader> (std::move (input), true);
        o.seconds = sound->seconds();
        o.sound = std::make_unique<MovieSound> (std::move (sound), o.seconds, true);
        return o;
    }
}
