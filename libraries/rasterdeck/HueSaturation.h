// Colours taken apart into hue, saturation and value, and moved along them.
#pragma once

#include <rasterdeck/LookupTables.h>
#include <rasterdeck/NarrowChannels.h>

namespace hues
{
    using namespace pixel;

    struct Colour
    {
        int r, g, b;

        int most() const     { return larger (r, larger (g, b)); }
        int least() const    { return smaller (r, smaller (g, b)); }

        template <typename Formula>
        Colour mapped (Formula f) const    { return { f (r), f (g), f (b) }; }
    };

    // The divisor is raised to at least 1, so the 0 / 0 of a grey gives 0.
    inline int ratio (int n, int d)    { return quotient (n, 1.0f / (float) larger (d, 1)); }

    // Degrees, saturation and value up to 255. A grey has no hue, and none matters for it.
    struct Hsv
    {
        int h, s, v;

        explicit Hsv (Colour c) : v (c.most())
        {
            // v is already set by the initialiser list. For (200, 100, 50) the difference is 150
            // and away holds 0, 40 and 60, which gives a hue of 60 - 40 = 20 and a saturation of
            // about 191.
            const auto difference = v - c.least();
            const auto away = c.mapped ([=, this] (int channel) { return ratio ((v - channel) * 60, difference); });
            const auto degrees = c.r == v ? away.b - away.g : c.g == v ? away.r - away.b + 120 : away.g - away.r + 240;
            // -1 marks a grey. With red largest and green smallest the angle is negative: (200,
            // 50, 100) gives -20, kept as 340.
            h = difference == 0 ? -1 : degrees < 0 ? degrees + 360 : degrees;
            s = ratio (difference * 255, v);
        }

        Colour rgb() const
        {
            // A grey's hue of -1 divides to sector 0, and with s at 0 all three channels become v.
            // Other hues must stay below 360, as sector 6 has no largest channel. Hue 20,
            // saturation 191 and value 200 give p = 50 and rising = 100, so (200, 100, 50) comes
            // back.
            const auto sector = h / 60, f = h % 60, sv = s * v;
            const auto p = over255 (255 * v - sv);
            const auto falling = quotient (15300 * v - sv * f, 1.0f / 15300), rising = quotient (15300 * v - sv * (60 - f), 1.0f / 15300);
            return { sector == 0 || sector == 5 ? v : sector == 1 ? falling : sector == 4 ? rising : p,
                     sector == 1 || sector == 2 ? v : sector == 3 ? falling : sector == 0 ? rising : p,
                     sector == 3 || sector == 4 ? v : sector == 5 ? falling : sector == 2 ? rising : p };
        }
    };

    inline Colour lightened (Colour c, int lightness)
    {
        // Positive values move a channel towards 255, negative ones towards 0: 100 becomes 178 at
        // 50 and 50 at -50.
        return c.mapped ([=] (int channel) { return over100 (lightness > 0 ? 100 * channel + (255 - channel) * lightness + 50
                                                                           : (100 + lightness) * channel + 50); });
    }

    // Draws the channels together around the middle.
    inline Colour desaturated (Colour c, int percent)
    {
        const auto middle = (c.most() + c.least() + 1) / 2;
        // Two branches, because over100 shifts an unsigned number and so needs an argument that
        // isn't negative.
        return c.mapped ([=] (int channel) { return channel < middle ? channel + over100 ((middle - channel) * percent)
                                                                     : channel - over100 ((channel - middle) * percent); });
    }

    // Moves the largest and the smallest channel apart by the same amount, and the third one along.
    inline Colour saturated (Colour c, int percent)
    {
        const auto most = c.most(), least = c.least(), middle = (most + least + 1) / 2;
        // The room above or below the largest channel limits the step, and least keeps the
        // smallest one from passing 0. (200, 100, 50) at 50 percent moves by 28, to 228 and 22,
        // with green at about 91.
        const auto wanted = over100 (percent * (most < 128 ? most : 255 - most) + 50);
        const auto added = smaller (wanted, least);

        const auto third = [=] (int m)
        {
            // below is 0 only for a grey, whose result is dropped at the end.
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

    inline Colour adjusted (Colour c, int saturation, int lightness)
    {
        // Lightness comes first, so saturation measures its room on the lightened channels.
        if (lightness != 0)
            c = lightened (c, lightness);

        return saturation > 0 ? saturated (c, saturation) : saturation < 0 ? desaturated (c, -saturation) : c;
    }
}
