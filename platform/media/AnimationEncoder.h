// Encodes the Animation codec on all cores. Its rows are coded independently, so each core takes a band of the picture.
#pragma once

#include <platform/media/FFmpeg.h>
#include <toolkit/FrameMemory.h>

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
        const int width, height, keyFrameEvery;
        const bool hasAlpha;
        int64_t frames = 0;
        FrameMemory lastPicture;
    };
}
