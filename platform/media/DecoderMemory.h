// Pictures that are decoded lie where frames have theirs: a 4K movie opens with some fifty of them, and new memory would take
// longer than decoding.
#pragma once

struct AVCodec;
struct AVCodecContext;

namespace media::ffmpeg
{
    void useFrameMemory (AVCodecContext&, const AVCodec&);    // before it is opened
}
