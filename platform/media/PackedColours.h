// Movies with transparency keep whole pixels, as the program does, with the four bytes in another order.
#pragma once

#include <platform/media/FFmpeg.h>

namespace media::ffmpeg
{
    struct PackedColours
    {
        static bool canConvert (const AVFrame& from, const AVFrame& to);
        static void convert (const AVFrame& from, AVFrame& to);
    };
}
