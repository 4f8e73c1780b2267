#include <rasterdeck/WarpedPicture.h>
#include <rasterdeck/FourPixels.h>
#include <rasterdeck/NarrowChannels.h>

#include <agg2/agg_image_filters.h>
#include <agg2/agg_rasterizer_scanline_aa_nogamma.h>
#include <agg2/agg_scanline_u.h>
#include <agg2/agg_trans_perspective.h>

namespace
{
    // A row of the frame is drawn in pieces.
    constexpr int pieceLength = 128;

    // Where the pixels of a piece come from. Counted from the first one's place, so that single precision is enough.
    struct Trace
    {
        int x, y;                                               // whole pixels of the picture
        float u, v, uStep, vStep, depthStep;
    };
}

// Leads from the frame back into the picture.
struct WarpedPicture::Perspective : agg::trans_perspective
{
    static std::unique_ptr<Perspective> from (const Corners& corners, long width, long height)
    {
        double quad[8];
        for (size_t i = 0; i < 4; ++i)
            std::tie (quad[2 * i], quad[2 * i + 1]) = std::pair (corners[i].x, corners[i].y);

        // Half the cross product of the diagonals is the area. The graphics library's own test also refuses a picture that is turned by
        // exactly 90 degrees.
        const auto across = corners[2] - corners[0], up = corners[3] - corners[1];
        constexpr double seenEdgeOn = 1e-6;
        auto result = std::make_unique<Perspective>();
        const auto isSeen = std::abs (across.x * up.y - across.y * up.x) > seenEdgeOn;
        return isSeen && result->quad_to_rect (quad, 0, 0, (double) width, (double) height) ? std::move (result) : nullptr;
    }

    // From the middle of the frame's pixel to the middles of the picture's.
    Trace traceFrom (int column, int row) const
    {
        const auto px = column + 0.5, py = row + 0.5, depth = 1 / (px * w0 + py * w1 + w2);
        const auto u = (px * sx + py * shx + tx) * depth - 0.5, v = (px * shy + py * sy + ty) * depth - 0.5;
        const auto whole = [] (double place) { return std::floor (juce::jlimit (-1.0e6, 1.0e6, place)); };
        const auto x = whole (u), y = whole (v);

        return { (int) x, (int) y, (float) (u - x), (float) (v - y), (float) ((sx - (x + 0.5) * w0) * depth),
                 (float) ((shy - (y + 0.5) * w0) * depth),
                 (float) (w0 * depth) };
    }
};

//==============================================================================
// How much each of the pixels around a place counts, for 256 places between two pixels.
struct WarpedPicture::Weights
{
    template <typename Kernel>
    static std::unique_ptr<Weights> of (const Kernel& kernel)
    {
        auto result = std::make_unique<Weights>();
        result->reach = (int) kernel.radius();
        result->table.resize (256 * room);

        for (int place = 0; place < 256; ++place)
        {
            const auto weight = [&] (int pixel) { return (float) kernel.calc_weight (std::abs (pixel - place / 256.0)); };
            float sum = 0;
            for (int pixel = 1 - result->reach; pixel <= result->reach; ++pixel)
                sum += weight (pixel);
            for (int pixel = 1 - result->reach; pixel <= result->reach; ++pixel)
                result->table[(size_t) (place * room + pixel + result->reach - 1)] = weight (pixel) / sum;
        }
        return result;
    }

    static std::unique_ptr<Weights> of (FREE_IMAGE_FILTER filter)
    {
        switch (filter)
        {
            case FILTER_BICUBIC:        return of (agg::image_filter_bicubic());
            case FILTER_BSPLINE:        return of (agg::image_filter_sinc36());
            case FILTER_CATMULLROM:     return of (agg::image_filter_catrom());
            case FILTER_LANCZOS3:       return of (agg::image_filter_lanczos36());
            default:                    return of (agg::image_filter_bilinear());
        }
    }

    static constexpr int room = 8;          // for the weights of one place; zeros follow them
    std::vector<float> table;
    int reach = 1;
};

namespace
{
    // What a piece of a row adds up to: alpha, and colours multiplied by it.
    struct Sums
    {
        float a[pieceLength], r[pieceLength], g[pieceLength], b[pieceLength];

        [[gnu::always_inline]] inline void add (int i, uint32_t p, float share)
        {
            share *= (float) (int) (p >> 24);
            a[i] += share;
            r[i] += share * (float) (int) (p >> 16 & 255);
            g[i] += share * (float) (int) (p >> 8 & 255);
            b[i] += share * (float) (int) (p & 255);
        }

        [[gnu::always_inline]] inline void write (const unsigned char* cover, int count, uint32_t* to) const
        {
            const auto whole = [] (float value) { return (uint32_t) (int) ((value < 0 ? 0 : value > 255 ? 255 : value) + 0.5f); };

            for (int i = 0; i < count; ++i)
            {
                const auto scale = 1 / (a[i] > 0.001f ? a[i] : 0.001f);
                const auto alpha = whole ((a[i] > 255 ? 255 : a[i]) * (float) cover[i] * (1 / 255.0f));
                to[i] = alpha == 0 ? 0 : alpha << 24 | whole (r[i] * scale) << 16 | whole (g[i] * scale) << 8 | whole (b[i] * scale);
            }
        }
    };

    // Beyond the edges of the picture they go on.
    constexpr int inside (int place, int size)    { return place < 0 ? 0 : place >= size ? size - 1 : place; }

    struct Piece
    {
        // In 256 steps from one pixel to the next
        [[gnu::always_inline]] static inline void trace (const Trace& t, int count, int* us, int* vs)
        {
            for (int i = 0; i < count; ++i)
            {
                const auto depth = 256 / (1 + (float) i * t.depthStep);
                us[i] = t.x * 256 + (int) std::floor ((t.u + (float) i * t.uStep) * depth + 0.5f);
                vs[i] = t.y * 256 + (int) std::floor ((t.v + (float) i * t.vStep) * depth + 0.5f);
            }
        }

        // Reads two neighbours at once, so the picture must have at least two pixels in each direction.
        WIDEST_VECTORS static void bilinear (const uint32_t* pixels, int width, int height, const Trace& t, const unsigned char* cover,
                                             int count, uint32_t* to)
        {
            int us[pieceLength], vs[pieceLength], places[pieceLength];
            uint64_t above[pieceLength], below[pieceLength];
            Sums sums;
            trace (t, count, us, vs);

            for (int i = 0; i < count; ++i)
            {
                const auto u = inside (us[i], (width - 1) * 256 + 1), v = inside (vs[i], (height - 1) * 256 + 1);
                const auto x = smaller (u >> 8, width - 2), y = smaller (v >> 8, height - 2);
                places[i] = y * width + x;
                us[i] = u - x * 256;
                vs[i] = v - y * 256;
            }

            // Single loads are quicker than those of a vector's lanes.
            #pragma clang loop vectorize (disable)
            for (int i = 0; i < count; ++i)
            {
                std::memcpy (above + i, pixels + places[i], sizeof (uint64_t));
                std::memcpy (below + i, pixels + places[i] + width, sizeof (uint64_t));
            }

            for (int i = 0; i < count; ++i)
            {
                const auto right = (float) us[i] * (1 / 256.0f), down = (float) vs[i] * (1 / 256.0f);
                sums.a[i] = sums.r[i] = sums.g[i] = sums.b[i] = 0;
                sums.add (i, (uint32_t) above[i], (1 - right) * (1 - down));
                sums.add (i, (uint32_t) (above[i] >> 32), right * (1 - down));
                sums.add (i, (uint32_t) below[i], (1 - right) * down);
                sums.add (i, (uint32_t) (below[i] >> 32), right * down);
            }

            sums.write (cover, count, to);
        }

        // All four channels alike, two in one number.
        WIDEST_VECTORS static void texture (const uint32_t* pixels, int width, int height, const Trace& t, int count, uint32_t* to)
        {
            int us[pieceLength], vs[pieceLength], places[pieceLength];
            uint32_t near[4][pieceLength];
            const int right = width > 1 ? 1 : 0, down = height > 1 ? 1 : 0;
            trace (t, count, us, vs);

            for (int i = 0; i < count; ++i)
            {
                const auto u = inside (us[i], (width - 1) * 256 + 1), v = inside (vs[i], (height - 1) * 256 + 1);
                const auto x = smaller (u >> 8, width - 1 - right), y = smaller (v >> 8, height - 1 - down);
                places[i] = y * width + x;
                us[i] = u - x * 256;
                vs[i] = v - y * 256;
            }

            #pragma clang loop vectorize (disable)
            for (int i = 0; i < count; ++i)
            {
                const auto *above = pixels + places[i], *below = above + down * width;
                near[0][i] = above[0];
                near[1][i] = above[right];
                near[2][i] = below[0];
                near[3][i] = below[right];
            }

            for (int i = 0; i < count; ++i)
                to[i] = mix (mix (near[0][i], near[1][i], (uint32_t) us[i]), mix (near[2][i], near[3][i], (uint32_t) us[i]),
                             (uint32_t) vs[i]);
        }

        [[gnu::always_inline]] static inline uint32_t mix (uint32_t a, uint32_t b, uint32_t share)
        {
            constexpr uint32_t two = 0xff00ff, half = 0x800080;
            return (((a & two) * (256 - share) + (b & two) * share + half) >> 8 & two)
                 | (((a >> 8 & two) * (256 - share) + (b >> 8 & two) * share + half) & ~two);
        }

        // The four channels of four neighbours at a time.
        WIDEST_VECTORS static void weighted (const uint32_t* pixels, int width, int height, const Trace& t, const float* weights, int reach,
                                             const unsigned char* cover, int count, uint32_t* to)
        {
            constexpr int room = 8;

            int us[pieceLength], vs[pieceLength];
            Sums sums;
            trace (t, count, us, vs);

            for (int i = 0; i < count; ++i)
            {
                const auto x = (us[i] >> 8) + 1 - reach, y = (vs[i] >> 8) + 1 - reach, columns = (2 * reach + 3) / 4 * 4;
                const auto *across = weights + (us[i] & 255) * room, *down = weights + (vs[i] & 255) * room;
                const auto* from = pixels + (long) y * width + x;
                auto stride = width;

                uint32_t edge[room * room];
                if (x < 0 || y < 0 || x + columns > width || y + 2 * reach > height)
                {
                    for (int row = 0; row < 2 * reach; ++row)
                        for (int column = 0; column < columns; ++column)
                            edge[row * room + column] = pixels[(long) inside (y + row, height) * width + inside (x + column, width)];
                    from = edge;
                    stride = room;
                }

                FourPixels::Numbers sum {}, four, weight;
                for (int column = 0; column < columns; column += 4)
                {
                    FourPixels::Numbers rows {};
                    for (int row = 0; row < 2 * reach; ++row)
                    {
                        FourPixels::read<true> (from + (long) row * stride + column, four);
                        rows += four * down[row];
                    }
                    FourPixels::spread (across + column, weight);
                    sum += rows * weight;
                }

                float pixel[4];
                FourPixels::addUp (sum, pixel);
                sums.b[i] = pixel[0];
                sums.g[i] = pixel[1];
                sums.r[i] = pixel[2];
                sums.a[i] = pixel[3];
            }

            sums.write (cover, count, to);
        }
    };
}

//==============================================================================
WarpedPicture::WarpedPicture (const uint32_t* p, long w, long h, const Corners& c, AsTexture) : pixels (p), width (w),
    height (h), corners (c)
{
    if (isUnscaled (corners, width, height))
        untouchedAt = corners[0].roundToInt();
    else
        perspective = Perspective::from (corners, width, height);
}

WarpedPicture::WarpedPicture (const uint32_t* p, long w, long h, const Corners& c,
                              FREE_IMAGE_FILTER filter) : WarpedPicture (p, w, h, c, AsTexture())
{
    if (perspective != nullptr)
        weights = Weights::of (filter);
}

WarpedPicture::~WarpedPicture() = default;

bool WarpedPicture::isUnscaled (const Corners& c, long width, long height)
{
    const juce::Point<double> place = c[0].roundToInt().toDouble(), right ((double) width, 0), down (0, (double) height);
    const auto isNear = [] (juce::Point<double> a, juce::Point<double> b) { return std::abs (a.x - b.x) < 0.01
                                                                             && std::abs (a.y - b.y) < 0.01; };
    return isNear (c[0], place) && isNear (c[1], place + right) && isNear (c[2], place + right + down) && isNear (c[3], place + down);
}

juce::Rectangle<int> WarpedPicture::boundsIn (int frameWidth, int frameHeight) const
{
    const juce::Rectangle<int> frame (frameWidth, frameHeight);

    if (untouchedAt)
        return frame.getIntersection ({ untouchedAt->x, untouchedAt->y, (int) width, (int) height });

    if (perspective == nullptr)
        return {};

    const auto [left, right] = std::minmax ({ corners[0].x, corners[1].x, corners[2].x, corners[3].x });
    const auto [top, bottom] = std::minmax ({ corners[0].y, corners[1].y, corners[2].y, corners[3].y });
    return juce::Rectangle<double>::leftTopRightBottom (left, top, right,
                                                        bottom).getIntersection (frame.toDouble()).getSmallestIntegerContainer();
}

// Where the edge runs through a row's pixels: at its ends.
static void fadeEnds (const unsigned char* cover, int count, uint32_t* pixels)
{
    const auto fade = [=] (int i) { pixels[i] = (pixels[i] & 0xffffff) | pixel::over255 ((pixels[i] >> 24) * cover[i] + 127) << 24; };
    int first = 0;

    for (; first < count && cover[first] < 255; ++first)
        fade (first);

    for (int last = count - 1; last > first && cover[last] < 255; --last)
        fade (last);
}

void WarpedPicture::draw (uint32_t* area, juce::Rectangle<int> bounds, uint32_t ground) const
{
    const auto rowOf = [&] (int y) { return area + (long) (y - bounds.getY()) * bounds.getWidth() - bounds.getX(); };
    std::fill_n (area, (size_t) bounds.getWidth() * (size_t) bounds.getHeight(), ground);

    if (untouchedAt)
    {
        const auto seen = bounds.getIntersection ({ untouchedAt->x, untouchedAt->y, (int) width, (int) height });
        for (int y = seen.getY(); y < seen.getBottom(); ++y)
            std::copy_n (pixels + (y - untouchedAt->y) * width + seen.getX() - untouchedAt->x, seen.getWidth(), rowOf (y) + seen.getX());
        return;
    }

    if (perspective == nullptr)
        return;

    // Kept for the thread's next rows, as their memory is.
    static thread_local agg::rasterizer_scanline_aa_nogamma<agg::rasterizer_sl_clip_dbl> shape;
    static thread_local agg::scanline_u8 line;
    shape.reset();
    shape.clip_box (bounds.getX(), bounds.getY(), bounds.getRight(), bounds.getBottom());
    shape.move_to_d (corners[0].x, corners[0].y);
    for (size_t i = 1; i < 4; ++i)
        shape.line_to_d (corners[i].x, corners[i].y);

    if (! shape.rewind_scanlines())
        return;

    for (line.reset (shape.min_x(), shape.max_x()); shape.sweep_scanline (line);)
    {
        auto span = line.begin();
        for (auto spans = line.num_spans(); spans > 0; --spans, ++span)
            for (int done = 0; done < span->len; done += pieceLength)
            {
                const auto x = span->x + done, count = std::min (pieceLength, span->len - done);
                const auto trace = perspective->traceFrom (x, line.y());

                if (weights == nullptr)
                {
                    Piece::texture (pixels, (int) width, (int) height, trace, count, rowOf (line.y()) + x);
                    fadeEnds (span->covers + done, count, rowOf (line.y()) + x);
                }
                else if (weights->reach == 1 && width > 1 && height > 1)
                    Piece::bilinear (pixels, (int) width, (int) height, trace, span->covers + done, count, rowOf (line.y()) + x);
                else
                    Piece::weighted (pixels, (int) width, (int) height, trace, weights->table.data(), weights->reach, span->covers + done,
                                     count, rowOf (line.y()) + x);
            }
    }
}
