// Encodes the Animation codec on all cores. Its rows are coded independently, so each encoder takes a band of the picture, and
// their packets are joined into one.
#pragma once

#include <platform/media/FFmpeg.h>

namespace media
{
    class AnimationEncoder
    {
    public:
        AnimationEncoder (int width, int height, bool alpha, int keyFrameEvery);
        ~AnimationEncoder();

        void describe (AVCodecParameters&) const;
        void encode (const Pixels&, AVPacket&);

    private:
        struct Band;
        std::vector<std::unique_ptr<Band>> bands;
        const int width, height;
    };
}
