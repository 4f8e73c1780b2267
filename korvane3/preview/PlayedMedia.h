// What the controls of a player move: a movie, a sound or a song. Times are in seconds. Message thread.
#pragma once

#include <korvane3/preview/PreviewSource.h>
#include <platform/media/MoviePlayer.h>

class PlayedMedia
{
public:
    virtual ~PlayedMedia() = default;

    virtual bool isOpen() const = 0;                  // a stream that breaks off closes by itself
    virtual void play() = 0;
    virtual void stop() = 0;                          // keeps the position
    virtual void setPosition (double) = 0;
    virtual double getPosition() const = 0;           // at the end of what doesn't loop: the duration
    virtual double getDuration() const = 0;           // 0 while a stream opens
    virtual bool isLooping() const                    { return false; }
    virtual bool isStill() const                      { return false; }   // nothing to play
    virtual void setVolume (float) = 0;               // 0 to 1
};

// Loops until told otherwise, and lets clicks through to what lies behind it.
class QTMovieComponent : public media::MoviePlayer
{
public:
    QTMovieComponent()
    {
        setLooping (true);
        setInterceptsMouseClicks (false, true);
    }
};

// A movie, a sound or a still, with the sound file that plays beside a silent movie. Pages and cells of the grid show `picture`.
class PreviewMovie : public PlayedMedia
{
public:
    bool load (const PreviewSource&);                 // false: it can't be played, and nothing is open
    void close();
    bool isStill() const override;

    bool isOpen() const override                      { return picture.isMovieOpen(); }
    void play() override;
    void stop() override;
    void setPosition (double) override;
    double getPosition() const override               { return picture.getPosition(); }
    double getDuration() const override               { return picture.getMovieDuration(); }
    bool isLooping() const override                   { return picture.isLooping(); }
    void setVolume (float) override;

    QTMovieComponent picture;

private:
    QTMovieComponent sound;
    bool isSilent = false;
};
