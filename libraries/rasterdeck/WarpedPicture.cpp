/*
 * Draws a picture into a frame so that its corners land on four given points. The constructor
 * settles how: a plain copy for a picture that is only moved by whole pixels, else a perspective
 * that leads from the frame back into the picture, or neither for corners without an area. draw()
 * turns the outline into rows with a cover for each pixel, fills the rest with the ground and
 * hands the rows out in pieces. For each piece traceFrom() finds the starting place, and one of
 * Piece's three readers steps on from there.
 */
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
        // Pixel i of a piece lies at x + (u + i * uStep) / (1 + i * depthStep), and v goes
        // likewise. The steps are already scaled by the depth at the first pixel, which makes the
        // divisor there 1.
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
        // Compared with twice the area: 100 by 50 pixels give 100 * 50 + 50 * 100 = 10000. A
        // comparison with NaN is false, so such corners end as nullptr, too.
        constexpr double seenEdgeOn = 1e-6;
        auto result = std::make_unique<Perspective>();
        const auto isSeen = std::abs (across.x * up.y - across.y * up.x) > seenEdgeOn;
        return isSeen && result->quad_to_rect (quad, 0, 0, (double) width, (double) height) ? std::move (result) : nullptr;
    }

    // From the middle of the frame's pixel to the middles of the picture's.
    Trace traceFrom (int column, int row) const
    {
        // Places are later counted in 256ths in an int; a million of them make 256,000,000, which
        // still fits.
        constexpr int farOutside = -1'000'000;
        const auto px = column + 0.5, py = row + 0.5, depth = 1 / (px * w0 + py * w1 + w2);
        const auto u = (px * sx + py * shx + tx) * depth - 0.5, v = (px * shy + py * sy + ty) * depth - 0.5;

        if (! std::isfinite (u) || ! std::isfinite (v))    // corners that a damaged file has put beyond all numbers
            return { farOutside, farOutside, 0, 0, 0, 0, 0 };

        const auto whole = [] (double place) { return std::floor (juce::jlimit ((double) farOutside, (double) -farOutside, place)); };
        const auto x = whole (u), y = whole (v);

        // Taking (x + 0.5) * w0 from the step, and the same with y, moves the origin to the pixel
        // (x, y), so that trace() divides small numbers and adds the whole pixels afterwards as
        // integers. Without perspective w0 is 0, and the steps are just sx and shy times depth.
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
        // A reach of 2 covers the pixels -1 to 2, one of 3 the pixels -2 to 3. Twice the reach
        // must not exceed `room`.
        result->reach = (int) kernel.radius();
        result->table.resize (256 * room);

        for (int place = 0; place < 256; ++place)
        {
            // For place 64, a quarter of the way, and a reach of 2 the distances are 1.25, 0.25,
            // 0.75 and 1.75.
            const auto weight = [&] (int pixel) { return (float) kernel.calc_weight (std::abs (pixel - place / 256.0)); };
            float sum = 0;
            for (int pixel = 1 - result->reach; pixel <= result->reach; ++pixel)
                sum += weight (pixel);
            // Divided by their sum, the weights of a place add up to 1, so that an even area keeps
            // its colour and alpha.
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
            // Filters not named above end here, with a reach of 1, which draw() gives to
            // bilinear() if the picture is at least 2 by 2.
            default:                    return of (agg::image_filter_bilinear());
        }
    }

    static constexpr int room = 8;          // for the weights of one place; zeros follow them
    std::vector<float> table;
    int reach = 1;
};

namespace
{
    // Sixteen pixels side by side. Vectors are handed over by reference: see FourPixels.h.
    constexpr int lanes = 16;
    using Words = uint32_t __attribute__ ((vector_size (4 * lanes)));
    using Numbers = int32_t __attribute__ ((vector_size (4 * lanes)));
    using Reals = float __attribute__ ((vector_size (4 * lanes)));

    // What they add up to: alpha, and colours multiplied by it.
    struct Sums
    {
        Reals a {}, r {}, g {}, b {};

        [[gnu::always_inline]] inline void add (const Words& pixels, const Reals& shares)
        {
            const auto share = shares * __builtin_convertvector ((Numbers) (pixels >> 24), Reals);
            a += share;
            r += share * __builtin_convertvector ((Numbers) (pixels >> 16 & 255), Reals);
            g += share * __builtin_convertvector ((Numbers) (pixels >> 8 & 255), Reals);
            b += share * __builtin_convertvector ((Numbers) (pixels & 255), Reals);
        }

        [[gnu::always_inline]] static inline void round (const Reals& values, Words& whole)
        {
            // Filters with negative weights go past both ends of the range. Without the limit, a
            // red of 260 would spill into the alpha when the words are put together.
            const auto limited = values < 0 ? Reals {} : values > 255 ? Reals {} + 255 : values;
            whole = (Words) __builtin_convertvector (limited + 0.5f, Numbers);
        }

        [[gnu::always_inline]] inline void write (const unsigned char* cover, int count, uint32_t* to) const
        {
            using Bytes = uint8_t __attribute__ ((vector_size (lanes)));
            Bytes covered;
            // Reads 16 covers even for a shorter count, so that many bytes must be readable from
            // `cover` on.
            std::memcpy (&covered, cover, sizeof (covered));

            // The least alpha only avoids a division by zero; pixels that faint come out as 0 in
            // any case.
            const auto scale = 1 / (a > 0.001f ? a : Reals {} + 0.001f);
            Words alpha, red, green, blue;
            // Limited before the cover is applied: a sum of 300 under a cover of 128 gives 128,
            // where limiting afterwards would give 151.
            round ((a > 255 ? Reals {} + 255 : a) * __builtin_convertvector (covered, Reals) * (1 / 255.0f), alpha);
            round (r * scale, red);
            round (g * scale, green);
            round (b * scale, blue);

            const auto words = (alpha << 24 | red << 16 | green << 8 | blue) & (Words) (alpha != 0);
            if (count >= lanes)
                std::memcpy (to, &words, sizeof (words));
            else
                std::memcpy (to, &words, sizeof (uint32_t) * (size_t) count);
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
                // The whole pixel is added as an integer, and the float holds only what lies past
                // it. A quarter of a pixel past column 10 is 2560 + 64.
                us[i] = t.x * 256 + (int) std::floor ((t.u + (float) i * t.uStep) * depth + 0.5f);
                vs[i] = t.y * 256 + (int) std::floor ((t.v + (float) i * t.vStep) * depth + 0.5f);
            }
        }

        // Where a picture is turned, the processor doesn't foresee what it will read.
        [[gnu::always_inline]] static inline void fetchForNextRows (const uint32_t* pixels, int width, const int* places, int count)
        {
            constexpr int rowsAhead = 8, pixelsApart = 8;

            for (int i = 0; i < count; i += pixelsApart)
                __builtin_prefetch (pixels + places[i] + rowsAhead * width);
        }

        // Reads two neighbours at once, so the picture must have at least two pixels in each direction.
        WIDEST_VECTORS static void bilinear (const uint32_t* pixels, int width, int height, const Trace& t, const unsigned char* cover,
                                             int count, uint32_t* to)
        {
            // Aligned because vectors are loaded straight from these arrays, 16 numbers at a time.
            alignas (Words) int us[pieceLength], vs[pieceLength], places[pieceLength];
            alignas (Words) uint64_t above[pieceLength], below[pieceLength];
            // Rounded up to full vectors. pieceLength is a multiple of 16, so this stays within
            // the arrays, and the surplus places are limited to the picture like the others.
            const auto whole = (count + lanes - 1) / lanes * lanes;
            trace (t, whole, us, vs);

            for (int i = 0; i < whole; ++i)
            {
                // Places end on the last pixel itself, but x stops one pixel earlier, since its
                // right neighbour is read as well. With a width of 10, the last place is u = 2304,
                // which becomes x = 8 and a share of 256: all of it from column 9.
                const auto u = inside (us[i], (width - 1) * 256 + 1), v = inside (vs[i], (height - 1) * 256 + 1);
                const auto x = smaller (u >> 8, width - 2), y = smaller (v >> 8, height - 2);
                places[i] = y * width + x;
                us[i] = u - x * 256;
                vs[i] = v - y * 256;
            }

            // Single loads are quicker than those of a vector's lanes.
            #pragma clang loop vectorize (disable)
            for (int i = 0; i < whole; ++i)
            {
                std::memcpy (above + i, pixels + places[i], sizeof (uint64_t));
                std::memcpy (below + i, pixels + places[i] + width, sizeof (uint64_t));
            }

            fetchForNextRows (pixels, width, places, whole);

            for (int i = 0; i < whole; i += lanes)
            {
                // Saves the sums where all 64 neighbours have alpha 0; write() would make 0 of
                // them as well. The minimum keeps the fill within the piece.
                if (isTransparent (above + i, below + i))
                {
                    std::fill_n (to + i, std::min (count - i, lanes), 0u);
                    continue;
                }

                const auto right = __builtin_convertvector (*(const Numbers*) (us + i), Reals) * (1 / 256.0f);
                const auto down = __builtin_convertvector (*(const Numbers*) (vs + i), Reals) * (1 / 256.0f);
                Words onLeft, onRight;
                Sums sums;
                separate (above + i, onLeft, onRight);
                sums.add (onLeft, (1 - right) * (1 - down));
                sums.add (onRight, right * (1 - down));
                separate (below + i, onLeft, onRight);
                sums.add (onLeft, (1 - right) * down);
                sums.add (onRight, right * down);
                sums.write (cover + i, count - i, to + i);
            }
        }

        // As pictures often are beside what they show.
        [[gnu::always_inline]] static inline bool isTransparent (const uint64_t* above, const uint64_t* below)
        {
            uint64_t seen = 0;

            for (int i = 0; i < lanes; ++i)
                seen |= above[i] | below[i];

            return (seen & 0xff000000ff000000) == 0;
        }

        [[gnu::always_inline]] static inline void separate (const uint64_t* pairs, Words& onLeft, Words& onRight)
        {
            const auto &first = *(const Words*) pairs, &second = *(const Words*) (pairs + lanes / 2);
            onLeft = __builtin_shufflevector (first, second, 0, 2, 4, 6, 8, 10, 12, 14, 16, 18, 20, 22, 24, 26, 28, 30);
            onRight = __builtin_shufflevector (first, second, 1, 3, 5, 7, 9, 11, 13, 15, 17, 19, 21, 23, 25, 27, 29, 31);
        }

        // All four channels alike, two in one number.
        WIDEST_VECTORS static void texture (const uint32_t* pixels, int width, int height, const Trace& t, int count, uint32_t* to)
        {
            int us[pieceLength], vs[pieceLength], places[pieceLength];
            uint32_t near[4][pieceLength];
            // In a picture one pixel wide or high the neighbour is the pixel itself, so this
            // reader, unlike bilinear(), also takes such sizes.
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

            fetchForNextRows (pixels, width, places, count);

            for (int i = 0; i < count; ++i)
                to[i] = mix (mix (near[0][i], near[1][i], (uint32_t) us[i]), mix (near[2][i], near[3][i], (uint32_t) us[i]),
                             (uint32_t) vs[i]);
        }

        [[gnu::always_inline]] static inline uint32_t mix (uint32_t a, uint32_t b, uint32_t share)
        {
            // Each channel has 8 free bits above it. As the shares add up to 256, the largest sum
            // is 255 * 256 + 128 = 65408, which is below 65536 and can't carry into the next
            // channel. Halfway between 0 and 255 comes (255 * 128 + 128) >> 8 = 128.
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
                // Shift and mask hold left of the picture, too: -64 becomes pixel -1 and place
                // 192, that is -0.25. `columns` is rounded up to fours, 8 for a reach of 3, and
                // the surplus columns meet the zeros in the table.
                const auto x = (us[i] >> 8) + 1 - reach, y = (vs[i] >> 8) + 1 - reach, columns = (2 * reach + 3) / 4 * 4;
                const auto *across = weights + (us[i] & 255) * room, *down = weights + (vs[i] & 255) * room;
                const auto* from = pixels + (long) y * width + x;
                auto stride = width;

                uint32_t edge[room * room];
                // Tested with the rounded columns, because those are what is read. Near an edge
                // the pixels are first gathered into a small block, with the outermost ones
                // repeated, so that the loops below needn't know of edges.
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
                    // Adds up the rows first and weighs the columns afterwards. This works because
                    // a pixel's weight is the product of one for its row and one for its column.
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
                const auto lane = i % lanes;
                sums.b[lane] = pixel[0];
                sums.g[lane] = pixel[1];
                sums.r[lane] = pixel[2];
                sums.a[lane] = pixel[3];

                // Written after 16 pixels and at the end of the piece: 40 pixels are written at i
                // = 15, 31 and 39. In a last, shorter group the other lanes still hold old sums,
                // which the count cuts off.
                if (const auto start = i - lane; lane == lanes - 1 || i == count - 1)
                    sums.write (cover + start, count - start, to + start);
            }
        }
    };
}

//==============================================================================
WarpedPicture::WarpedPicture (const uint32_t* p, long w, long h, const Corners& c, AsTexture) : pixels (p), width (w),
    height (h), corners (c)
{
    // Tested first, so that a picture that is merely moved is copied and not resampled. If from()
    // returns nullptr, neither way is set, and draw() leaves only the ground.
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
    // The corners run clockwise from the top left, so a turned or mirrored picture fails even if
    // it fills the same rectangle. A first corner at x = 20.004 passes, one at 20.3 doesn't.
    const juce::Point<double> place = c[0].roundToInt().toDouble(), right ((double) width, 0), down (0, (double) height);
    const auto isNear = [] (juce::Point<double> a, juce::Point<double> b)
    {
        return std::abs (a.x - b.x) < 0.01 && std::abs (a.y - b.y) < 0.01;
    };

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
    const auto bounds = juce::Rectangle<double>::leftTopRightBottom (left, top, right, bottom);
    // Cut to the frame while still in doubles, as far corners may not fit an int, then widened to
    // whole pixels: 10.3 to 20.2 becomes 10 to 21.
    return bounds.getIntersection (frame.toDouble()).getSmallestIntegerContainer();
}

// Where the edge runs through a row's pixels: at its ends.
static void fadeEnds (const unsigned char* cover, int count, uint32_t* pixels)
{
    const auto fade = [=] (int i) { pixels[i] = (pixels[i] & 0xffffff) | pixel::over255 ((pixels[i] >> 24) * cover[i] + 127) << 24; };
    int first = 0;

    // No pixel is faded twice: if none is fully covered, this loop takes them all, `first` ends at
    // `count`, and the second loop doesn't start.
    for (; first < count && cover[first] < 255; ++first)
        fade (first);

    for (int last = count - 1; last > first && cover[last] < 255; --last)
        fade (last);
}

void WarpedPicture::draw (uint32_t* area, juce::Rectangle<int> bounds, uint32_t ground) const
{
    // Set back by the left bound, so that columns of the frame can be added as they are.
    const auto rowOf = [&] (int y) { return area + (long) (y - bounds.getY()) * bounds.getWidth() - bounds.getX(); };

    // What lies between the pieces of the picture is filled, and nothing twice.
    auto *filled = area, *const end = area + (long) bounds.getWidth() * bounds.getHeight();
    // `filled` only moves forward, so pieces must be announced from top to bottom and from left to
    // right. The picture's pixels are written in place of the ground and aren't blended with it.
    const auto leaveOut = [&] (uint32_t* piece, long length)
    {
        std::fill (filled, piece, ground);
        filled = piece + length;
    };
    // Runs at each return below, so that an area without any picture is filled, too.
    const juce::ScopeGuard rest { [&] { std::fill (filled, end, ground); } };

    if (untouchedAt)
    {
        const auto seen = bounds.getIntersection ({ untouchedAt->x, untouchedAt->y, (int) width, (int) height });
        for (int y = seen.getY(); y < seen.getBottom(); ++y)
        {
            leaveOut (rowOf (y) + seen.getX(), seen.getWidth());
            std::copy_n (pixels + (y - untouchedAt->y) * width + seen.getX() - untouchedAt->x, seen.getWidth(), rowOf (y) + seen.getX());
        }
        return;
    }

    if (perspective == nullptr)
        return;

    // Kept for the thread's next rows, as their memory is.
    static thread_local agg::rasterizer_scanline_aa_nogamma<agg::rasterizer_sl_clip_dbl> shape;
    static thread_local agg::scanline_u8 line;
    // The outline of the thread's last call must go first. The clip box comes before the points
    // because they are clipped as they are added; it keeps the spans inside `bounds`, without
    // which rowOf() would lead out of the area.
    shape.reset();
    shape.clip_box (bounds.getX(), bounds.getY(), bounds.getRight(), bounds.getBottom());
    shape.move_to_d (corners[0].x, corners[0].y);
    for (size_t i = 1; i < 4; ++i)
        shape.line_to_d (corners[i].x, corners[i].y);

    if (! shape.rewind_scanlines())
        return;

    // `cover` is a position and not a pointer, because `covers` may move while it grows.
    struct Row { int x, y, length; size_t cover; };
    static thread_local std::vector<Row> rows;
    static thread_local std::vector<unsigned char> covers;
    rows.clear();
    covers.clear();
    int longest = 0;

    for (line.reset (shape.min_x(), shape.max_x()); shape.sweep_scanline (line);)
    {
        auto span = line.begin();
        for (auto spans = line.num_spans(); spans > 0; --spans, ++span)
        {
            leaveOut (rowOf (line.y()) + span->x, span->len);
            rows.push_back ({ span->x, line.y(), span->len, covers.size() });
            covers.insert (covers.end(), span->covers, span->covers + span->len);
            longest = std::max (longest, (int) span->len);
        }
    }

    covers.resize (covers.size() + lanes);      // they are read so many at a time

    // A piece of all rows before the next one: where the picture is turned, a whole row leads through more of it than the cache holds.
    for (int done = 0; done < longest; done += pieceLength)
        for (const auto& row : rows)
        {
            if (done >= row.length)
                continue;

            // A row of 300 pixels comes in pieces of 128, 128 and 44.
            const auto x = row.x + done, count = std::min (pieceLength, row.length - done);
            // Worked out anew for each piece, in double precision, so that the errors of the float
            // steps don't grow along a whole row.
            const auto trace = perspective->traceFrom (x, row.y);
            const auto* cover = covers.data() + row.cover + done;
            auto* to = rowOf (row.y) + x;

            // texture() takes no covers, so the ends are faded afterwards; the other two readers
            // apply them in write().
            if (weights == nullptr)
            {
                Piece::texture (pixels, (int) width, (int) height, trace, count, to);
                fadeEnds (cover, count, to);
            }
            else if (weights->reach == 1 && width > 1 && height > 1)
                Piece::bilinear (pixels, (int) width, (int) height, trace, cover, count, to);
            else
                Piece::weighted (pixels, (int) width, (int) height, trace, weights->table.data(), weights->reach, cover, count, to);
        }
}
