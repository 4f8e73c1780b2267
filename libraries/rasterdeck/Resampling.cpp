/*
 * Resizes pictures with a choice of filters, first down the columns and then along the rows. For
 * each direction a table is made once that tells which old pixels make up each new one and with
 * what weights. Bands of new rows then unpack the old rows they need into a ring of floats, sum
 * them up by weight, narrow the sum and pack it into words. Pictures with plain colours are
 * weighted by alpha on the way, while those of JUCE, whose colours already contain it, are not.
 */
#include <rasterdeck/CanvasFunctions.h>
#include <rasterdeck/FourPixels.h>
#include <toolkit/Pixels.h>

namespace
{
    // The piecewise cubic of Mitchell and Netravali; its two parameters give the usual cubic filters.
    double cubic (double x, double b, double c)
    {
        // Expects a distance that isn't negative. At 0 the result is (6 - 2b) / 6: 1 for b = 0, so
        // Catmull-Rom keeps the value of a pixel it hits exactly, and 8/9 for b = 1/3, which
        // softens a little.
        return x < 1 ? ((12 - 9 * b - 6 * c) * x * x * x + (-18 + 12 * b + 6 * c) * x * x + 6 - 2 * b) / 6
             : x < 2 ? ((-b - 6 * c) * x * x * x + (6 * b + 30 * c) * x * x + (-12 * b - 48 * c) * x + 8 * b + 24 * c) / 6 : 0;
    }

    double sinc (double x)
    {
        x *= juce::MathConstants<double>::pi;
        // 0 / 0 would be NaN, and the limit there is 1.
        return x == 0 ? 1 : std::sin (x) / x;
    }

    struct Filter
    {
        // The distance from the centre, in pixels, beyond which the filter counts as 0. It sets
        // how many pixels a window takes in.
        double width;
        double (*at) (double distance);
    };

    Filter filterFor (FREE_IMAGE_FILTER filter)
    {
        switch (filter)
        {
            case FILTER_BOX:         return { 0.5, [] (double x) { return x <= 0.5 ? 1.0 : 0.0; } };
            case FILTER_BICUBIC:     return { 2, [] (double x) { return cubic (x, 1 / 3.0, 1 / 3.0); } };
            case FILTER_BSPLINE:     return { 2, [] (double x) { return cubic (x, 1, 0); } };
            case FILTER_CATMULLROM:  return { 2, [] (double x) { return cubic (x, 0, 0.5); } };
            case FILTER_LANCZOS3:    return { 3, [] (double x) { return x < 3 ? sinc (x) * sinc (x / 3) : 0; } };
            // Any other filter is a straight slope from 1 down to 0 at distance 1, which is linear
            // interpolation when enlarging.
            default:                 return { 1, [] (double x) { return std::max (0.0, 1 - x); } };
        }
    }

    // From which pixels each new one is made along one direction, and with what weights. They are followed by a few zeros, as vectors
    // take four at a time.
    struct Contributions
    {
        // weights points into the vector of the surrounding object, so that vector must not grow
        // once windows exist, and a copied object would still point into the old one.
        struct Window { long first, count; const float* weights; };

        Contributions (Filter filter, long size, long newSize)
        {
            if (size == newSize)
                filter = filterFor (FILTER_BOX);        // a direction that keeps its size keeps its pixels

            // When shrinking, the filter is stretched so that no old pixel is skipped: from 100 to
            // 50 pixels scale is 0.5 and a cubic reaches 4 pixels to each side. When enlarging it
            // keeps its own width.
            const auto scale = std::min (1.0, (double) newSize / (double) size), reach = filter.width / scale;
            // A window has at most twice the rounded reach. The 4 more stay zero and cover the
            // reading in fours, which can go 3 beyond the window.
            const auto room = 2 * (size_t) std::ceil (reach) + 4;
            weights.resize (room * (size_t) newSize);

            for (long i = 0; i < newSize; ++i)
            {
                // Maps the centre of the new pixel onto the old ones. From 100 to 50 with the
                // linear filter, pixel 0 has its centre at 1 and takes pixels 0 to 2 with weights
                // 0.75, 0.75 and 0.25.
                const auto centre = ((double) i + 0.5) * (double) size / (double) newSize;
                const auto first = std::max (0L, (long) (centre - reach + 0.5)), end = std::min (size, (long) (centre + reach + 0.5));
                auto* own = weights.data() + room * (size_t) i;

                double sum = 0;
                for (auto j = first; j < end; ++j)
                {
                    const auto weight = filter.at (std::abs ((double) j + 0.5 - centre) * scale);
                    own[j - first] = (float) weight;
                    sum += weight;
                }
                // Makes the weights sum to 1, so that an even area keeps its brightness, also at
                // the borders where part of the window is cut off. The example above becomes about
                // 0.43, 0.43 and 0.14.
                for (auto j = first; sum > 0 && j < end; ++j)
                    own[j - first] /= (float) sum;

                windows.push_back ({ first, end - first, own });
            }
        }

        std::vector<float> weights;
        std::vector<Window> windows;
    };

    //==============================================================================
    // Four values a pixel: blue, green, red and alpha, with the colours on the scale of the alpha when they are weighted by it.
    template <bool weighted>
    struct Resampler
    {
        static constexpr long atOnce = 64;          // values that `down` takes, and so the room that rows need at their end

        WIDEST_VECTORS static void unpack (const uint32_t* pixels, long count, float* values)
        {
            const auto four = [] (const uint32_t* from, float* to)
            {
                FourPixels::Numbers own;
                FourPixels::read<weighted> (from, own);
                std::memcpy (to, &own, sizeof (own));
            };

            long i = 0;
            for (; i + 4 <= count; i += 4)
                four (pixels + i, values + 4 * i);

            // The last pixels go through a small buffer, so nothing is read beyond the row. This
            // runs even with none left over, and the values then land in the spare room after the
            // row.
            uint32_t rest[4] {};
            std::copy (pixels + i, pixels + count, rest);
            four (rest, values + 4 * i);
        }

        // Sums up the rows of a window.
        WIDEST_VECTORS static void down (const float* const* rows, const Contributions::Window& window, long count, float* to)
        {
            // Runs in steps of 64 values and so reads and writes past the last pixel. Rows and
            // target need that much room at their end.
            for (long i = 0; i < count; i += atOnce)
            {
                FourPixels::Numbers sums[atOnce / 16] {}, values;
                for (long row = 0; row < window.count; ++row)
                    for (long j = 0; j < atOnce / 16; ++j)
                    {
                        std::memcpy (&values, rows[row] + i + 16 * j, sizeof (values));
                        sums[j] += window.weights[row] * values;
                    }
                std::memcpy (to + i, sums, sizeof (sums));
            }
        }

        // Four pixels of a window at a time; their sums come together at the end.
        WIDEST_VECTORS static void along (const float* values, const std::vector<Contributions::Window>& windows, float* to)
        {
            for (auto& window : windows)
            {
                FourPixels::Numbers sum {}, pixels, weights;
                for (long i = 0; i < window.count; i += 4)
                {
                    // May read up to three pixels past the window, even past the row. Their
                    // weights are zero, so they add nothing.
                    std::memcpy (&pixels, values + 4 * (window.first + i), sizeof (pixels));
                    FourPixels::spread (window.weights + i, weights);
                    sum += pixels * weights;
                }
                FourPixels::addUp (sum, to);
                to += 4;
            }
        }

        WIDEST_VECTORS static void pack (const float* values, long count, uint32_t* pixels)
        {
            // Cubic and Lanczos weights can be negative, which carries sums below 0 or above 255
            // near sharp edges.
            const auto rounded = [] (float v) { return (int) (std::min (std::max (v, 0.0f), 255.0f) + 0.5f); };

            for (long i = 0; i < count; ++i)
            {
                const auto* v = values + 4 * i;
                // Dividing by the summed alpha takes the weighting out again. An opaque red of 200
                // mixed evenly with a transparent pixel holds 25500 at alpha 127.5, which gives
                // 200 and no dark fringe.
                const auto scale = weighted ? (v[3] > 0 ? 1 / v[3] : 0.0f) : 1.0f;
                const auto p = pixel::word (rounded (v[3]), rounded (v[2] * scale), rounded (v[1] * scale), rounded (v[0] * scale));
                // Once the alpha rounds to 0 the whole word becomes 0, so no stray colour remains.
                pixels[i] = weighted && p < 0x1000000 ? 0 : p;
            }
        }
    };

    // readRow (y) gives the words of a row; writeRow (y, words) takes a new one.
    template <bool weighted, typename ReadRow, typename WriteRow>
    void resample (long width, long height, long newWidth, long newHeight, FREE_IMAGE_FILTER filter, const ReadRow& readRow,
                   const WriteRow& writeRow)
    {
        using Rows = Resampler<weighted>;
        const Contributions columns (filterFor (filter), width, newWidth), rows (filterFor (filter), height, newHeight);
        // The largest window decides how many unpacked rows must be held at the same time.
        const auto ringRows = std::max_element (rows.windows.begin(), rows.windows.end(),
                                                [] (auto& a, auto& b) { return a.count < b.count; })->count;
        const auto rowValues = 4 * width + Rows::atOnce;        // vectors reach beyond the last pixel
        // Each band unpacks its first window anew, even if the band before had it. Bands are
        // therefore at least as tall as the new rows that one window corresponds to, and have at
        // least 32768 pixels.
        const auto rowsPerBand = std::max (ringRows * newHeight / height, 32768 / newWidth + 1);

        inBands (newHeight, rowsPerBand, [&] (long first, long end)
        {
            // Kept by each thread from band to band, which saves allocating them again. The ring's
            // old content doesn't matter, as next starts at the band's first window.
            static thread_local std::vector<float> ring, sums, narrow;
            static thread_local std::vector<uint32_t> words;
            ring.resize ((size_t) (ringRows * rowValues));
            sums.assign ((size_t) rowValues, 0.0f);
            narrow.resize ((size_t) (newWidth * 4));
            words.resize ((size_t) newWidth);

            std::vector<const float*> window ((size_t) ringRows);
            auto next = rows.windows[(size_t) first].first;

            for (auto y = first; y < end; ++y)
            {
                const auto& sources = rows.windows[(size_t) y];
                // Windows only move downwards, so each old row is unpacked once in a band. Row y
                // lies in slot y % ringRows; as no window has more rows than the ring, a new row
                // only replaces one that is no longer needed.
                for (; next < sources.first + sources.count; ++next)
                    Rows::unpack (readRow (next), width, ring.data() + next % ringRows * rowValues);
                // Lists the rows in the order of their weights, wherever they lie in the ring:
                // with 8 slots, rows 6 to 9 are in slots 6, 7, 0 and 1.
                for (long i = 0; i < sources.count; ++i)
                    window[(size_t) i] = ring.data() + (sources.first + i) % ringRows * rowValues;

                Rows::down (window.data(), sources, width * 4, sums.data());
                Rows::along (sums.data(), columns.windows, narrow.data());
                Rows::pack (narrow.data(), newWidth, words.data());
                writeRow (y, words.data());
            }
        });
    }
}

void CanvasFunctions::Resample_32_LE (const uint32_t* pixels, long width, long height, long newWidth, long newHeight,
                                      FREE_IMAGE_FILTER filter, uint32_t* target)
{
    // The target needs room for newWidth * newHeight words and must not overlap the source, which
    // other bands may still be reading.
    if (pixels != nullptr && target != nullptr && std::min ({ width, height, newWidth, newHeight }) > 0)
        resample<true> (width, height, newWidth, newHeight, filter, [=] (long y) { return pixels + y * width; },
                        [=] (long y, const uint32_t* row) { std::copy_n (row, newWidth, target + y * newWidth); });
}

std::unique_ptr<uint32_t[]> CanvasFunctions::Rescale (const uint32_t* pixels, int width, int height, int newWidth, int newHeight,
                                                      FREE_IMAGE_FILTER filter, int)
{
    // An empty result stands for sizes below 1 as well as for a missing picture. The pattern fill
    // relies on it to skip cells whose pattern shrinks to nothing.
    if (pixels == nullptr || width < 1 || height < 1 || newWidth < 1 || newHeight < 1)
        return {};

    // Left uninitialised, since the resampling writes each row completely. The sizes are widened
    // first so that their product can't overflow an int.
    std::unique_ptr<uint32_t[]> result (new uint32_t[(size_t) newWidth * (size_t) newHeight]);
    Resample_32_LE (pixels, width, height, newWidth, newHeight, filter, result.get());
    return result;
}

juce::Image CanvasFunctions::Rescale (const juce::Image& image, int width, int height, FREE_IMAGE_FILTER filter)
{
    if (image.isNull() || width < 1 || height < 1)
        return {};

    // The rows are read as 32-bit words below, so other formats are converted first.
    const auto words = image.getFormat() == juce::Image::ARGB ? image : image.convertedToFormat (juce::Image::ARGB);
    juce::Image result (juce::Image::ARGB, width, height, false, juce::SoftwareImageType());
    {
        // The inner block ends the access to the pixels before the result is converted or
        // returned. Rows are found by their line pointers, since a line may be longer than its
        // pixels.
        const juce::Image::BitmapData from (words, juce::Image::BitmapData::readOnly), to (result, juce::Image::BitmapData::writeOnly);
        resample<false> (image.getWidth(), image.getHeight(), width, height, filter,
                         [&] (long y) { return (const uint32_t*) from.getLinePointer ((int) y); },
                         [&] (long y, const uint32_t* row) { std::copy_n (row, width, (uint32_t*) to.getLinePointer ((int) y)); });
    }
    // Any source that wasn't ARGB comes back as RGB.
    return image.getFormat() == juce::Image::ARGB ? result : result.convertedToFormat (juce::Image::RGB);
}
