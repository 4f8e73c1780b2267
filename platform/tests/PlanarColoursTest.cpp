#include <platform/media/PlanarColours.h>

using namespace media::ffmpeg;

namespace
{
    Frame frameOf (AVPixelFormat format, int width, int height)
    {
        auto frame = newFrame();
        frame->format = format;
        frame->width = width;
        frame->height = height;
        media::ffmpeg::check (av_frame_get_buffer (frame.get(), 0), "No frame");
        return frame;
    }

    Frame convertedByLibrary (const AVFrame& from, const int* matrix, bool isFullRange)
    {
        auto to = frameOf (AV_PIX_FMT_BGRA, from.width, from.height);
        constexpr int flags = SWS_BICUBIC | SWS_ACCURATE_RND | SWS_FULL_CHR_H_INT;
        const Owned<SwsContext> context (sws_getContext (from.width, from.height, AV_PIX_FMT_YUV420P, from.width, from.height,
                                                         AV_PIX_FMT_BGRA, flags, nullptr, nullptr, nullptr));
        sws_setColorspaceDetails (context.get(), matrix, isFullRange, matrix, 1, 0, 1 << 16, 1 << 16);
        sws_scale (context.get(), from.data, from.linesize, 0, from.height, to->data, to->linesize);
        return to;
    }
}

TEST (PlanarColours, AreThoseOfTheLibraryBitByBit)
{
    juce::Random random (3);

    for (const auto [width, height] : { std::pair { 16, 16 }, { 66, 50 }, { 402, 38 }, { 640, 360 } })
        for (const int space : { SWS_CS_ITU709, SWS_CS_ITU601, SWS_CS_BT2020 })
            for (const bool isFullRange : { false, true })
            {
                const auto from = frameOf (AV_PIX_FMT_YUV420P, width, height), to = frameOf (AV_PIX_FMT_BGRA, width, height);

                for (int plane = 0; plane < 3; ++plane)
                    for (int i = 0; i < from->linesize[plane] * (plane == 0 ? height : height / 2); ++i)
                        from->data[plane][i] = (uint8_t) random.nextInt (256);

                ASSERT_TRUE (PlanarColours::canConvert (*from, *to, SWS_ACCURATE_RND | SWS_FULL_CHR_H_INT));
                const auto* matrix = sws_getCoefficients (space);
                PlanarColours (width, height, matrix, isFullRange).convert (*from, *to);
                const auto expected = convertedByLibrary (*from, matrix, isFullRange);

                for (int y = 0; y < height; ++y)
                    ASSERT_EQ (0, std::memcmp (to->data[0] + y * to->linesize[0], expected->data[0] + y * expected->linesize[0],
                                               (size_t) width * 4))
                        << width << " x " << height << ", space " << space << ", row " << y;
            }
}
