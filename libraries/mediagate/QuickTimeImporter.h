// Reads the frames of a movie, from a file or a container entry.
#pragma once

#include <mediagate/Importer.h>

namespace media { class MovieReader; }

class QuickTimeImporter : public Importer, public std::enable_shared_from_this<QuickTimeImporter>
{
public:
    QuickTimeImporter();
    ~QuickTimeImporter() override;

    bool initWithMedia (const MediaAttribute&) override;

    // A window that can't wait for a frame gets the one before.
    void getFrameAtIndex (Canvas& out, const FrameRequest&) override;

protected:
    // Fills in what the record leaves open, once the movie is open.
    void describe (int width, int height, long numFrames, double rate);

    // The movie's frame for a position in the source, which may lie outside the media.
    virtual long frameAt (long position) const;

    // With the alpha as this kind of movie has it. False, with the canvas in any state: there is no such frame, or it is damaged.
    virtual bool readFrame (Canvas& out, long frame);

    long numFrames = 0;

private:
    void drawFrame (Canvas& out, const FrameRequest&, bool isForWindow);

    std::mutex mutex;
    std::unique_ptr<media::MovieReader> movie;
    long lastGoodFrame = 0;
    static inline std::atomic<int> numMade { 0 };
    const int number = ++numMade;

    struct Frame;
    void keep (std::shared_ptr<const Frame>);
    std::mutex showing;                                   // of windows alone
    std::vector<std::shared_ptr<const Frame>> shown;      // to them, the last one at the end
    double secondsOfPosition = 0;       // 0: each position is a frame
};
