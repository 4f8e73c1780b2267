#include <rasterdeck/CanvasFunctions.h>
#include <rasterdeck/LookupTables.h>
#include <rasterdeck/NarrowChannels.h>

using namespace pixel;

namespace
{
    struct Colour
    {
        int r, g, b;

        int most() const     { return larger (r, larger (g, b)); }
        int least() const    { return smaller (r, smaller (g, b)); }

        template <typename Formula>
        Colour mapped (Formula f) const    { return { f (r), f (g), f (b) }; }
    };

    int ratio (int n, int d)    { return quotient (n, 1.0f / (float) larger (d, 1)); }

    // Degrees, saturation and value up to 255. A grey has no hue, and none matters for it.
    struct Hsv
    {
        int h, s, v;

        explicit Hsv (Colour c) : v (c.most())
        {
            const auto difference = v - c.least();
            const auto away = c.mapped ([=, this] (int channel) { return ratio ((v - channel) * 60, difference); });
            const auto degrees = c.r == v ? away.b - away.g : c.g == v ? away.r - away.b + 120 : away.g - away.r + 240;
            h = difference == 0 ? -1 : degrees < 0 ? degrees + 360 : degrees;
            s = ratio (difference * 255, v);
        }

        Colour rgb() const
        {
            const auto sector = h / 60, f = h % 60, sv = s * v;
            const auto p = over255 (255 * v - sv);
            const auto falling = quotient (15300 * v - sv * f, 1.0f / 15300), rising = quotient (15300 * v - sv * (60 - f), 1.0f / 15300);
            return { sector == 0 || sector == 5 ? v : sector == 1 ? falling : sector == 4 ? rising : p,
                     sector == 1 || sector == 2 ? v : sector == 3 ? falling : sector == 0 ? rising : p,
                     sector == 3 || sector == 4 ? v : sector == 5 ? falling : sector == 2 ? rising : p };
        }
    };

    // Around its hue a range is changed in full for 15 degrees, then ever less for 30 more.
    struct HueRange
    {
        int centre;
        bool all;

        explicit HueRange (ChannelControl range) : centre ((range - Reds) * 60), all (range < Reds || range > Magentas) {}

        int distance (int hue) const
        {
            const auto direct = std::abs (hue - centre);
            return all ? 0 : smaller (direct, 360 - direct);
        }

        // A grey counts as red.
        bool contains (int hue) const                { return all || (hue < 0 ? centre == 0 : distance (hue) <= 45); }
        int shifted (int hue, int degrees) const     { return (30 * (hue + degrees) - degrees * larger (0, distance (hue) - 15)) / 30; }
    };

    Colour lightened (Colour c, int lightness)
    {
        return c.mapped ([=] (int channel) { return over100 (lightness > 0 ? 100 * channel + (255 - channel) * lightness + 50
                                                                           : (100 + lightness) * channel + 50); });
    }

    // Draws the channels together around the middle.
    Colour desaturated (Colour c, int percent)
    {
        const auto middle = (c.most() + c.least() + 1) / 2;
        return c.mapped ([=] (int channel) { return channel < middle ? channel + over100 ((middle - channel) * percent)
                                                                     : channel - over100 ((channel - middle) * percent); });
    }

    // Moves the largest and the smallest channel apart by the same amount, and the third one along.
    Colour saturated (Colour c, int percent)
    {
        const auto most = c.most(), least = c.least(), middle = (most + least + 1) / 2;
        const auto wanted = over100 (percent * (most < 128 ? most : 255 - most) + 50);
        const auto added = smaller (wanted, least);

        const auto third = [=] (int m)
        {
            const auto above = most - middle, below = middle - least;
            return m > middle ? m + ratio (2 * added * (m - middle) + above, 2 * above)
                              : m - ratio (2 * added * (middle - m) + below - 1, 2 * below);
        };
        // Of equal channels only the first one counts as the largest or smallest.
        const auto placed = [=] (int channel, bool mostBefore, bool leastBefore)
        {
            return channel == most && ! mostBefore ? most + added : channel == least && ! leastBefore ? least - added : third (channel);
        };
        const Colour result { placed (c.r, false, false), placed (c.g, c.r == most, c.r == least),
                              placed (c.b, c.r == most || c.g == most, c.r == least || c.g == least) };
        return most == least ? c : result;
    }

    Colour adjusted (Colour c, int saturation, int lightness)
    {
        if (lightness != 0)
            c = lightened (c, lightness);

        return saturation > 0 ? saturated (c, saturation) : saturation < 0 ? desaturated (c, -saturation) : c;
    }

    // A quarter of the possible colour at the pixel's own luminance.
    Colour tone (int luminance, int hue)
    {
        const auto range = smaller (luminance, 255 - luminance) / 4;
        const auto least = luminance - range, most = luminance + range, f = hue % 60, sector = hue / 60;
        const auto between = least + (2 * range * (sector % 2 == 0 ? f : 60 - f) + 30) / 60;
        return { sector == 0 || sector == 5 ? most : sector == 1 || sector == 4 ? between : least,
                 sector == 1 || sector == 2 ? most : sector == 0 || sector == 3 ? between : least,
                 sector == 3 || sector == 4 ? most : sector == 2 || sector == 5 ? between : least };
    }
}

void CanvasFunctions::HSVColorize_32_LE (uint32_t* pixels, long width, long height, long hue, long saturation, long lightness,
                                        bool colorize, ChannelControl control)
{
    const auto degrees = (int) (hue % 360), light = (int) std::clamp (lightness, -100L, 100L);

    if (colorize)
    {
        // 25 percent is what the tone already has.
        const auto more = saturation <= 25 ? saturation * 4 - 100 : (long) std::floor ((double) (saturation - 25) * 1.3333 + 0.5);

        eachPixel (pixels, width, height, [=, toneHue = (degrees + 360) % 360, change = (int) std::clamp (more, -100L, 100L)] (uint32_t p)
        {
            const auto luminance = (299 * red (p) + 587 * green (p) + 114 * blue (p) + 500) / 1000;
            const auto c = adjusted (tone (luminance, toneHue), change, light);
            return word (alpha (p), c.r, c.g, c.b);
        });
        return;
    }

    eachPixel (pixels, width, height, [=, change = (int) std::clamp (saturation, -100L, 100L), range = HueRange (control)] (uint32_t p)
    {
        auto c = Colour { red (p), green (p), blue (p) };
        auto hsv = Hsv (c);
        const auto touched = range.contains (hsv.h);

        if (degrees != 0)
        {
            const auto turned = range.shifted (hsv.h, degrees);
            hsv.h = turned < 0 ? turned + 360 : turned >= 360 ? turned - 360 : turned;
            c = hsv.rgb();
        }

        c = adjusted (c, change, light);
        return touched ? word (alpha (p), c.r, c.g, c.b) : p;
    });
}
