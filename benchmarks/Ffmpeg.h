// Filters and scaling of FFmpeg's libraries as peers, fed with frames of 1920x1080 in their own favourite formats.
#pragma once

#include <benchmarks/Case.h>

extern "C"
{
#include <libavutil/pixfmt.h>
#include <libswscale/swscale.h>
}

namespace ffmpeg
{
    // The filter's own speed, on one thread or on all cores, whichever is better.
    Case::Side filter (std::string description, AVPixelFormat, int inputs = 1);
    Case::Side scaler (int width, int height, int flags);       // of pixels packed as ours are
}
