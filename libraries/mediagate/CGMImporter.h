// Reads a movie from a container entry: a frame stream, whose frames are served at the encoded size, or an ordinary movie.
#pragma once

#include <mediagate/QuickTimeImporter.h>

class FrameStream;

class CGMImporter : public QuickTimeImporter
{
public:
    CGMImporter();
    ~CGMImporter() override;

    bool initWithMedia (const MediaAttribute&) override;
    void setMovieBox (long width, long height, bool asPercent) override;

private:
    long frameAt (long position) const override;
    bool readFrame (Canvas& out, long frame) override;

    std::unique_ptr<FrameStream> stream;
};
