// Reads the frames of a movie, from a file or a container entry.
#pragma once

#include <mediagate/Importer.h>

namespace media { class MovieReader; }

class QuickTimeImporter : public Importer
{
public:
    QuickTimeImporter();
    ~QuickTimeImporter() override;

    bool initWithMedia (const MediaAttribute&) override;
    void getFrameAtIndex (Canvas& out, const FrameRequest&) override;

    // Of the message thread, with a movie's first picture: a preview goes without one that takes longer. Below 0, for output: any is taken.
    static inline thread_local int patienceMs = 3000;

protected:
    // Fills in what the record leaves open, once the movie is open.
    void describe (int width, int height, long numFrames, double rate);

    // The movie's frame for a position in the source, which may lie outside the media.
    virtual long frameAt (long position) const;

    // With the alpha as this kind of movie has it. False, with the canvas in any state: there is no such frame, or it is damaged.
    virtual bool readFrame (Canvas& out, long frame);

    long numFrames = 0;

private:
    std::mutex mutex;
    std::unique_ptr<media::MovieReader> movie;
    long lastGoodFrame = 0;
    double secondsOfPosition = 0;       // 0: each position is a frame
};
