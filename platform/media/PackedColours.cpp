/*
 * Reorders the four bytes of each pixel between BGRA and either ARGB or RGBA, in both directions.
 * The caller asks canConvert first, as convert itself checks neither formats nor sizes. The rows
 * are shared out by inRows, and Row takes each of them sixteen pixels at a time, with single
 * pixels at both ends.
 */
#include <platform/media/PackedColours.h>
#include <toolkit/Pixels.h>

namespace media::ffmpeg
{
    namespace
    {
        constexpr long lanes = 16;
        using Words = uint32_t __attribute__ ((vector_size (4 * lanes)));

        // A decoded picture is read next by whichever cores are free.
        template <typename Formula>
        struct Row
        {
            // The formula is generic because it gets single words here and whole vectors there;
            // both must give the same result.
            WIDEST_VECTORS static void run (const uint32_t* from, uint32_t* to, long width, Formula formula)
            {
                const auto one = [&] { formula (*from++, *to++); --width; };

                // Single pixels go first until the target lies on a multiple of 64 bytes, since
                // handOver writes through a pointer to whole vectors. The source may lie anywhere,
                // as it is read with memcpy.
                while (width > 0 && (size_t) to % sizeof (Words) != 0)
                    one();

                for (; width >= lanes; width -= lanes, from += lanes, to += lanes)
                {
                    Words words, changed;
                    std::memcpy (&words, from, sizeof (words));
                    formula (words, changed);
                    handOver (changed, (Words*) to);
                }

                while (width > 0)
                    one();
            }
        };
    }

    bool PackedColours::canConvert (const AVFrame& from, const AVFrame& to)
    {
        // BGRA is put first, whichever side it is on. With BGRA on both sides the other format is
        // BGRA too, and the answer is no.
        const auto [own, other] = from.format == AV_PIX_FMT_BGRA ? std::pair (from.format, to.format) : std::pair (to.format, from.format);
        return own == AV_PIX_FMT_BGRA && (other == AV_PIX_FMT_ARGB || other == AV_PIX_FMT_RGBA)
            && from.width == to.width && from.height == to.height;
    }

    void PackedColours::convert (const AVFrame& from, AVFrame& to)
    {
        // Of the two formulas below, the first makes 0x44332211 of 0x11223344, and the second
        // 0x11443322. Applied twice, each gives the first word back.
        const auto rows = [&] (auto formula)
        {
            inRows (from.width, from.height, [&] (long first, long end)
            {
                for (auto y = first; y < end; ++y)
                    Row<decltype (formula)>::run ((const uint32_t*) (from.data[0] + y * from.linesize[0]),
                                                  (uint32_t*) (to.data[0] + y * to.linesize[0]), from.width, formula);

                finishHandingOver();
            });
        };

        // The same formulas lead there and back.
        if (from.format == AV_PIX_FMT_ARGB || to.format == AV_PIX_FMT_ARGB)
            rows ([] (const auto& word, auto& to) { to = word << 24 | (word & 0xff00) << 8 | (word >> 8 & 0xff00) | word >> 24; });
        else
            rows ([] (const auto& word, auto& to) { to = (word & 0xff00ff00) | (word >> 16 & 255) | (word & 255) << 16; });
    }
}
