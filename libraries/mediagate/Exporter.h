// Writes rendered frames as a file or files. Used by one thread, the output channel's; whatever fails throws media::Error.
#pragma once

#include <mediagate/AudioFrame.h>
#include <mediagate/OutputSettings.h>
#include <rasterdeck/Canvas.h>

class Exporter
{
public:
    virtual ~Exporter() = default;

    // The frame is spent by it: its alpha is prepared as the settings ask.
    void writeFrame (Canvas&);

    uint32_t background = 0;           // the colour that wholly transparent pixels get, unless they are premultiplied

    virtual bool takesSound() const    { return false; }

    // Returns the seconds that it lasts.
    virtual double writeAudioFrame (const AudioFrame&)    { return 0; }
    virtual void close() {}

protected:
    explicit Exporter (const OutputSettings&);

    virtual void write (const media::Pixels&) = 0;

private:
    const bool premultiply, onlyAlpha, opaque;
};
