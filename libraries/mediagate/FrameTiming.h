// Which frames of a source make up the picture at a position of a layer, and with what weight: speed, stretch and blending in
// numbers alone.
#pragma once

#include <mediagate/InputChannel.h>

struct FrameShare
{
    long index;                     // may lie outside the source: importers map it into their range
    int percent;
};

using FrameMix = std::vector<FrameShare>;

struct FrameTiming
{
    FrameTiming (const MediaAttribute&, bool isEmulated, const PlaybackSettings&, bool customStretch, bool countsFields);

    // How many composition frames the source lasts.
    long framesForOutput() const;

    // The position counts composition frames, or fields, from the source's start. Empty for a speed that there isn't.
    FrameMix mixAt (long position) const;

private:
    struct Kernel;

    bool isStretched() const;
    int sharesOfFrame() const;
    FrameMix endlessMixAt (long position) const;
    FrameMix stretched (long position) const;
    FrameMix pulledDown (long frame) const;
    FrameMix slow (long index, long before, long after, int percentOfAfter) const;
    FrameMix around (long base, const Kernel&) const;

    long duration = 0;              // of all runs of the media, in frames at `fps`, or fields
    float fps = 0;
    bool interlaced = false;        // each frame of the source counts as two, its fields
    bool isFine = false;            // 60 frames a second, which a composition shows at 30
    long emulation = 1;             // how many positions share one frame of the media
    MovieSpeed speed;
    float stretch;
    bool custom, blending, loops, countsFields;
};
