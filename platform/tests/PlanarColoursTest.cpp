/*
 * Compares the project's own colour converters with libswscale, byte by byte. Each test fills a
 * source frame with random bytes, asks canConvert(), converts it, lets the library convert the
 * same frame and compares the visible part of each plane. The random seeds are fixed, so a failure
 * comes back with the same data.
 */
#include <platform/media/PackedColours.h>
#include <platform/media/PlanarColours.h>
#include <platform/media/PlanarWriter.h>

using namespace media::ffmpeg;

namespace
{
    Frame frameOf (AVPixelFormat format, int width, int height)
    {
        auto frame = newFrame();
        // Format and size must be set before av_frame_get_buffer(), which derives the planes from
        // them. With an alignment of 0 it picks one itself, so rows can be longer than the picture
        // is wide.
        frame->format = format;
        frame->width = width;
        frame->height = height;
        media::ffmpeg::check (av_frame_get_buffer (frame.get(), 0), "No frame");
        return frame;
    }

    Frame convertedByLibrary (const AVFrame& from, AVPixelFormat format, int flags, const int* matrix, bool isFullRange)
    {
        auto to = frameOf (format, from.width, from.height);
        const Owned<SwsContext> context (sws_getContext (from.width, from.height, (AVPixelFormat) from.format, from.width, from.height,
                                                         format, flags, nullptr, nullptr, nullptr));
        // The range belongs to the YUV side: the source when BGRA is made, otherwise the target.
        // The RGB side is always full range. Brightness 0 and 1 << 16 for contrast and saturation
        // leave the picture as it is.
        const bool isRead = format == AV_PIX_FMT_BGRA;
        sws_setColorspaceDetails (context.get(), matrix, isRead ? isFullRange : 1, matrix, isRead ? 1 : isFullRange, 0, 1 << 16, 1 << 16);
        sws_scale (context.get(), from.data, from.linesize, 0, from.height, to->data, to->linesize);
        return to;
    }

    void fill (AVFrame& frame, int planes, juce::Random& random)
    {
        // Planes after the first get half the rows, which suits 4:2:0 with even heights. The
        // padding at the row ends is filled as well, so a converter that lets it into the picture
        // would differ from the library.
        for (int plane = 0; plane < planes; ++plane)
            for (int i = 0; i < frame.linesize[plane] * (plane == 0 ? frame.height : frame.height / 2); ++i)
                frame.data[plane][i] = (uint8_t) random.nextInt (256);
    }

    void expectSame (const AVFrame& made, const AVFrame& expected, int plane, int bytesInRow, int rows)
    {
        // Only the visible bytes count, since padding and row length may differ between the
        // frames. A failed ASSERT leaves just this helper; the calling test goes on.
        for (int y = 0; y < rows; ++y)
            ASSERT_EQ (0, std::memcmp (made.data[plane] + y * made.linesize[plane], expected.data[plane] + y * expected.linesize[plane],
                                       (size_t) bytesInRow))
                << made.width << " x " << made.height << ", plane " << plane << ", row " << y;
    }

    // 66 and 402 leave two pixels over after the last group of sixteen. All sizes are even because
    // the chroma planes can be halved.
    constexpr std::pair<int, int> sizes[] { { 16, 16 }, { 66, 50 }, { 402, 38 }, { 640, 360 } };
    constexpr int spaces[] { SWS_CS_ITU709, SWS_CS_ITU601, SWS_CS_SMPTE240M, SWS_CS_BT2020 };
}

TEST (PlanarColours, AreThoseOfTheLibraryBitByBit)
{
    constexpr int flags = SWS_ACCURATE_RND | SWS_FULL_CHR_H_INT;
    juce::Random random (3);

    for (const auto& [width, height] : sizes)
        for (const int space : spaces)
            for (const bool isFullRange : { false, true })
            {
                const auto from = frameOf (AV_PIX_FMT_YUV420P, width, height), to = frameOf (AV_PIX_FMT_BGRA, width, height);
                fill (*from, 3, random);
                ASSERT_TRUE (PlanarColours::canConvert (*from, *to, flags));
                const auto* matrix = sws_getCoefficients (space);
                PlanarColours (width, height, matrix, isFullRange).convert (*from, *to);
                // The library gets the bicubic filter on top of the flags that canConvert() was
                // asked about, so the converter has to match its chroma interpolation too.
                const auto expected = convertedByLibrary (*from, AV_PIX_FMT_BGRA, flags | SWS_BICUBIC, matrix, isFullRange);
                expectSame (*to, *expected, 0, 4 * width, height);
            }
}

TEST (PlanarWriter, MakesThePicturesOfTheLibraryBitByBit)
{
    juce::Random random (4);

    // One format with 8 bits and three with 10, with chroma halved both ways, halved across or
    // full, and one with alpha.
    for (const auto format : { AV_PIX_FMT_YUV420P, AV_PIX_FMT_YUV422P10, AV_PIX_FMT_YUV444P10, AV_PIX_FMT_YUVA444P10 })
        for (const auto& [width, height] : sizes)
            for (const int space : spaces)
            {
                const auto from = frameOf (AV_PIX_FMT_BGRA, width, height), to = frameOf (format, width, height);
                fill (*from, 1, random);
                ASSERT_TRUE (PlanarWriter::canConvert (*from, *to, SWS_BILINEAR));
                const auto* matrix = sws_getCoefficients (space);
                PlanarWriter (matrix).convert (*from, *to);
                const auto expected = convertedByLibrary (*from, format, SWS_BILINEAR, matrix, false);
                const auto& about = *av_pix_fmt_desc_get (format);

                // Each component has a plane of its own here, so the count of components is that
                // of the planes, alpha included.
                for (int plane = 0; plane < about.nb_components; ++plane)
                {
                    const bool isColour = plane == 1 || plane == 2;
                    // The step is the bytes per sample, 1 for 8 bits and 2 for 10. At 66 x 50,
                    // 4:2:0 gives chroma rows of 33 bytes in 25 rows, and 4:2:2 with 10 bits gives
                    // 33 * 2 = 66 bytes in 50 rows.
                    expectSame (*to, *expected, plane, (width >> (isColour ? about.log2_chroma_w : 0)) * about.comp[plane].step,
                                height >> (isColour ? about.log2_chroma_h : 0));
                }
            }
}

TEST (PackedColours, StandAsInTheLibrary)
{
    juce::Random random (5);

    // Both directions are tried for each order of channels. Odd sizes are allowed, as packed
    // pixels share no chroma.
    for (const auto other : { AV_PIX_FMT_ARGB, AV_PIX_FMT_RGBA })
        for (const auto& [fromFormat, toFormat] : { std::pair (other, AV_PIX_FMT_BGRA), std::pair (AV_PIX_FMT_BGRA, other) })
            for (const auto& [width, height] : { std::pair (7, 5), std::pair (801, 600) })
            {
                const auto from = frameOf (fromFormat, width, height), to = frameOf (toFormat, width, height);
                fill (*from, 1, random);
                ASSERT_TRUE (PackedColours::canConvert (*from, *to));
                PackedColours::convert (*from, *to);
                // Full range is passed so that both sides count as full in either direction.
                const auto expected = convertedByLibrary (*from, toFormat, SWS_BILINEAR, sws_getCoefficients (SWS_CS_ITU709), true);
                expectSame (*to, *expected, 0, 4 * width, height);
            }
}
