// Adjustments that make each colour from the whole pixel.
#include <rasterdeck/CanvasFunctions.h>
#include <rasterdeck/ColourTables.h>
#include <rasterdeck/LookupTables.h>
#include <rasterdeck/NarrowChannels.h>

using namespace pixel;

void CanvasFunctions::ChannelMixer_32_LE (uint32_t* pixels, long width, long height, ChannelMixerArg& arg)
{
    eachPixel (pixels, width, height, [arg] (uint32_t p)
    {
        const auto mixed = [p] (int r, int g, int b, int constant)
        {
            // Weights are percentages and the constant is a percentage of 256: red 200 at 50 with
            // a constant of 25 gives 10000 + 6400 = 16400, and so 164. The sum is limited before
            // the division, as negative weights can take it below 0 and large ones above 255 *
            // 100.
            const auto sum = red (p) * r + green (p) * g + blue (p) * b + 256 * constant;
            return over100 (smaller (larger (sum, 0), 25500));
        };
        const auto r = mixed (arg.RedRed, arg.RedGreen, arg.RedBlue, arg.RedConst);
        // Monochrome reuses the red mix for all three colours; the green and blue weights are not
        // looked at.
        const auto g = arg.monochrome ? r : mixed (arg.GreenRed, arg.GreenGreen, arg.GreenBlue, arg.GreenConst);
        const auto b = arg.monochrome ? r : mixed (arg.BlueRed, arg.BlueGreen, arg.BlueBlue, arg.BlueConst);
        return word (alpha (p), r, g, b);
    });
}

//==============================================================================
// Black over the colour to white, by luminance.
static constexpr int colorized (int colour, int luminance)
{
    // Colour 200 rises to 100 at luminance 64 and 198 at 127, and goes on from 201 at 128 to 255
    // at 255, so the halves meet near the colour itself.
    return luminance <= 127 ? colour * luminance >> 7 : 255 - ((255 - colour) * (255 - luminance) >> 7);
}

void CanvasFunctions::Colorize_32_LE (uint32_t* pixels, long width, long height, unsigned char red, unsigned char green, unsigned char blue)
{
    eachPixel (pixels, width, height, [=] (uint32_t p)
    {
        const auto l = (int) luminance::exact (p);
        return word (alpha (p), colorized (red, l), colorized (green, l), colorized (blue, l));
    });
}

void CanvasFunctions::ColorizeWithAlpha_32_LE (uint32_t* pixels, long width, long height, const uint32_t* layer, long layerWidth,
                                               long layerHeight,
                                               long left, long top, unsigned char red, unsigned char green, unsigned char blue)
{
    // Clips the layer to the picture. With left = -10, a layer 50 wide and a picture 100 wide,
    // columns 0 to 39 are coloured, and the layer is read from its column 10 on.
    const auto firstColumn = std::max (0L, left), endColumn = std::min (width, left + layerWidth);
    const auto firstRow = std::max (0L, top), endRow = std::min (height, top + layerHeight);
    if (pixels == nullptr || layer == nullptr || firstColumn >= endColumn || firstRow >= endRow)
        return;

    const auto formula = [=] (uint32_t p, uint32_t layerPixel)
    {
        const auto l = (int) luminance::exact (p);
        const auto mapped = word (alpha (p), colorized (red, l), colorized (green, l), colorized (blue, l));
        // The layer serves only as a yes or no: an alpha above 0 gives the full effect, and the
        // layer's colours play no part.
        return layerPixel > 0xffffff ? mapped : p;
    };
    inRows (endColumn - firstColumn, endRow - firstRow, [=] (long first, long end)
    {
        for (auto row = firstRow + first; row < firstRow + end; ++row)
            PixelLoop<decltype (formula)>::run (pixels + row * width + firstColumn, layer + (row - top) * layerWidth + firstColumn - left,
                                                endColumn - firstColumn, formula);
    });
}

//==============================================================================
// The colour that lies `step` of `steps` on the way from one to another, rounded by `rounding`.
static uint32_t between (uint32_t from, uint32_t to, int step, int steps, int rounding)
{
    // Step 0 gives a and the last step gives b exactly, as long as rounding is below steps. Half
    // of steps rounds to the nearest, 0 cuts off.
    const auto channel = [=] (int a, int b) { return (a * (steps - step) + b * step + rounding) / steps; };
    return word (0, channel (red (from), red (to)), channel (green (from), green (to)), channel (blue (from), blue (to)));
}

void CanvasFunctions::CreateColorBufferForTint (uint32_t* table, uint32_t shadow, uint32_t highlight)
{
    for (int i = 0; i < 256; ++i)
        table[i] = between (shadow, highlight, i, 255, 0);
}

void CanvasFunctions::Tint_32_LE (uint32_t* pixels, long width, long height, const uint32_t* table, int amount)
{
    if (table == nullptr)
        return;

    eachPixel (pixels, width, height, [table, amount = percentage (amount)] (uint32_t p)
    {
        const auto m = table[(int) (luminance::exact (p) + 0.5f)];
        // At amount 25, a mapped 200 and an old 100 give 5000 + 7500 + 50 = 12550, and so 125. The
        // 50 rounds the division.
        const auto mixed = [=] (int mapped, int c) { return over100 (mapped * amount + c * (100 - amount) + 50); };
        return word (alpha (p), mixed (red (m), red (p)), mixed (green (m), green (p)), mixed (blue (m), blue (p)));
    });
}

void CanvasFunctions::CreateColorBufferForCCToner (uint32_t* table, uint32_t highlight, uint32_t midtone, uint32_t shadow)
{
    // Entry 0 is the shadow, entries 127 and 128 are both the midtone and entry 255 is the
    // highlight, so the two ramps join without a jump.
    for (int k = 0; k < 128; ++k)
    {
        table[k] = between (shadow, midtone, k, 127, 63);
        table[128 + k] = between (midtone, highlight, k, 127, 63);
    }
}

void CanvasFunctions::CCToner_32_LE (uint32_t* pixels, long width, long height, const uint32_t* table)
{
    if (table != nullptr)
        eachPixel (pixels, width, height, [table] (uint32_t p)
                   { return (p & 0xff000000) | (table[(int) (luminance::exact (p) + 0.5f)] & 0xffffff); });
}

void CanvasFunctions::ColourReplace_32_LE (uint32_t* pixels, unsigned long count, uint32_t colour)
{
    // The pixels are passed as one row of count. The new alpha is the product of both alphas over
    // 256: 128 and 128 give 64.
    eachPixel (pixels, (long) count, 1, [colour] (uint32_t p) { return (colour & 0xffffff) | (colour >> 24) * (p >> 24) >> 8 << 24; });
}

//==============================================================================
void CanvasFunctions::CreateColorBalanceLookUpTable_32_LE (ColorBalanceTableArg& arg)
{
    const auto fill = [] (unsigned char* table, int shadows, int midtones, int highlights)
    {
        // Strength of a shift by brightness: high climbs from 0.075 at 0 to about 1.016 at 255,
        // while middle peaks with 0.667 at 127 and fades to about 0 at both ends.
        const auto high = [] (double v) { return 1.075 - 1 / (v / 16 + 1); };
        const auto middle = [] (double v) { return 0.667 * (1 - (v - 127) / 127 * ((v - 127) / 127)); };

        for (int i = 0; i < 256; ++i)
        {
            const auto balanced = [] (int v, int balance, double transfer) { return limited ((int) (v + balance * transfer)); };
            // The three shifts follow one another, each starting from the limited result of the
            // one before. With only midtones = 30, entry 127 becomes 127 + 20.01, cut to 147.
            auto v = balanced (i, shadows, shadows > 0 ? middle (i) : high (255 - i));
            v = balanced (v, midtones, middle (v));
            v = balanced (v, highlights, highlights > 0 ? high (v) : middle (v));
            table[i] = (unsigned char) v;
        }
    };
    fill (arg.redLookUpTable, arg.shadowRedBalance, arg.midtoneRedBalance, arg.highlightRedBalance);
    fill (arg.greenLookUpTable, arg.shadowGreenBalance, arg.midtoneGreenBalance, arg.highlightGreenBalance);
    fill (arg.blueLookUpTable, arg.shadowBlueBalance, arg.midtoneBlueBalance, arg.highlightBlueBalance);
}

void CanvasFunctions::ColorBalance_32_LE (uint32_t* pixels, long width, long height, const unsigned char* redTable,
                                          const unsigned char* greenTable,
                                          const unsigned char* blueTable, bool preserveLuminosity)
{
    if (redTable == nullptr || greenTable == nullptr || blueTable == nullptr)
        return;

    const ColourTables tables (redTable, greenTable, blueTable);
    if (! preserveLuminosity)
        return tables.map (pixels, width, height);

    // The balanced hue and saturation with the pixel's own lightness, all in terms of the sum and the difference of the largest and
    // the smallest channel.
    eachPixel (pixels, width, height, [&tables] (uint32_t p)
    {
        const auto most = [] (uint32_t q) { return larger (red (q), larger (green (q), blue (q))); };
        const auto least = [] (uint32_t q) { return smaller (red (q), smaller (green (q), blue (q))); };
        // sum is twice the lightness, and room the largest difference that two channels with this
        // sum can have: 255 at 255, 0 for black and white.
        const auto room = [] (int sum) { return 255 - std::abs (sum - 255); };

        const auto q = tables.mapped (p);
        const auto sum = most (p) + least (p), newLeast = least (q), newSum = most (q) + newLeast, newDifference = most (q) - newLeast;
        // Keeps the balanced saturation at the old lightness. (200, 100, 100) balanced to (220,
        // 100, 100) has sum 300 and newSum 320, so the difference becomes 120 * 210 / 190 = 132.6
        // and the colours 216, 84 and 84, whose extremes again add up to 300. A grey result would
        // divide by 0 below, hence its own case.
        const auto difference = newDifference == 0 ? 0.0 : newDifference * (double) room (sum) / room (newSum);
        const auto channel = [=] (int c)
        {
            return newDifference == 0 ? sum / 2
                                      : (int) std::floor ((sum - difference) / 2 + (c - newLeast) * difference / newDifference + 0.5);
        };
        return word (alpha (p), channel (red (q)), channel (green (q)), channel (blue (q)));
    });
}
