#include <platform/media/PackedColours.h>
#include <toolkit/Pixels.h>

namespace media::ffmpeg
{
    bool PackedColours::canConvert (const AVFrame& from, const AVFrame& to)
    {
        const auto [own, other] = from.format == AV_PIX_FMT_BGRA ? std::pair (from.format, to.format) : std::pair (to.format, from.format);
        return own == AV_PIX_FMT_BGRA && (other == AV_PIX_FMT_ARGB || other == AV_PIX_FMT_RGBA)
            && from.width == to.width && from.height == to.height;
    }

    void PackedColours::convert (const AVFrame& from, AVFrame& to)
    {
        const auto rows = [&] (auto formula)
        {
            inRows (from.width, from.height, [&] (long first, long end)
            {
                for (auto y = first; y < end; ++y)
                    PixelLoop<decltype (formula)>::run ((uint32_t*) (to.data[0] + y * to.linesize[0]),
                                                        (const uint32_t*) (from.data[0] + y * from.linesize[0]), from.width, formula);
            });
        };

        // The same formulas lead there and back.
        if (from.format == AV_PIX_FMT_ARGB || to.format == AV_PIX_FMT_ARGB)
            rows ([] (uint32_t, uint32_t word) { return __builtin_bswap32 (word); });
        else
            rows ([] (uint32_t, uint32_t word) { return (word & 0xff00ff00) | (word >> 16 & 255) | (word & 255) << 16; });
    }
}
