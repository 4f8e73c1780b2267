// A packed picture may carry far more than its pixels. What only fills the memory is taken out before a decoder gets it.
#pragma once

#include <platform/media/FFmpeg.h>

namespace media
{
    // Changes the bytes where they lie. False: no decoder should get them.
    bool makeHarmless (AVCodecID, uint8_t* picture, size_t size);
}
