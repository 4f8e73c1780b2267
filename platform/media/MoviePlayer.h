// Plays a movie, a sound or a still inside any component. Message thread only.
#pragma once

#include <platform/media/Media.h>

namespace media
{
    // Sends a change message every 50 ms while a movie is open and playback is wanted.
    class MoviePlayer : public juce::Component,
                        public juce::ChangeBroadcaster
    {
    public:
        MoviePlayer();
        ~MoviePlayer() override;

        // True when the movie is open. Players bring buttons of their own, so no controller is ever shown.
        bool loadMovie (const juce::File&, bool controllerVisible = false);

        // A still that doesn't lie in a file of its own. The name is for the log.
        bool loadStill (juce::InputStream&, const juce::String& name);

        // True for a well-formed web address, which is then opened in the background and plays by itself. Its length and size
        // are 0 until it is open; when that fails, the movie closes.
        bool loadMovieFromURL (const juce::URL&, bool controllerVisible = false, juce::String = {});

        // A sound that is made while it plays, from what its maker can change meanwhile. The change is heard a moment later.
        bool loadSound (Input);

        // The last load had said that the movie is open, or soon will be, but it can't be read.
        std::function<void()> whenLateFails;

        void closeMovie();
        bool isMovieOpen() const;

        void play();
        void stop();                              // keeps the position
        void goToStart();
        bool isPlaying() const;

        void setPosition (double seconds);
        double getPosition() const;
        double getMovieDuration() const;

        void setLooping (bool);
        bool isLooping() const;
        void setMovieVolume (float);              // 0 to 1
        void getMovieNormalSize (int& width, int& height) const;

        void paint (juce::Graphics&) override;
        void resized() override;

        // Set by a load from the web; see streamReady.
        bool streamPending = true;
        // The stream's length is known: it can be started. `streamPending` is cleared in the same moment.
        bool streamReady = false;

    private:
        struct Impl;
        std::unique_ptr<Impl> impl;
    };
}
