/*
 * Changes hue, saturation and lightness pixel by pixel and keeps alpha. When colorizing, a pixel's
 * own hue is dropped and a tone of the wanted hue is made from its luminance. Otherwise the hue is
 * turned if it lies in the chosen range. Both ways end in adjusted, which gets the changes limited
 * to -100 to 100.
 */
#include <rasterdeck/CanvasFunctions.h>
#include <rasterdeck/HueSaturation.h>

using namespace hues;

namespace
{
    // Around its hue a range is changed in full for 15 degrees, then ever less for 30 more.
    struct HueRange
    {
        int centre;
        bool all;

        // Relies on the order of the names: Reds gives 0, Yellows 60, up to Magentas at 300.
        // Masters and unknown numbers mean all hues.
        explicit HueRange (ChannelControl range) : centre ((range - Reds) * 60), all (range < Reds || range > Magentas) {}

        int distance (int hue) const
        {
            // The shorter way round the circle: hue 350 is 10 from red, not 350.
            const auto direct = std::abs (hue - centre);
            return all ? 0 : smaller (direct, 360 - direct);
        }

        // A grey counts as red.
        bool contains (int hue) const                { return all || (hue < 0 ? centre == 0 : distance (hue) <= 45); }
        // Hue 30 is 15 past the full zone of red, so a turn by 60 shrinks to half: (30 * 90 - 60 *
        // 15) / 30 = 60. At a distance of 45 nothing is left of the turn, so the range ends
        // without a jump.
        int shifted (int hue, int degrees) const     { return (30 * (hue + degrees) - degrees * larger (0, distance (hue) - 15)) / 30; }
    };

    // A quarter of the possible colour at the pixel's own luminance.
    Colour tone (int luminance, int hue)
    {
        // Luminance 128 gives 31, so channels from 97 to 159. Black and white get 0 and stay as
        // they are.
        const auto range = smaller (luminance, 255 - luminance) / 4;
        const auto least = luminance - range, most = luminance + range, f = hue % 60, sector = hue / 60;
        // Rises in even sectors and falls in odd ones; the 30 rounds. Hue 30 at luminance 128
        // gives 159, 128, 97.
        const auto between = least + (2 * range * (sector % 2 == 0 ? f : 60 - f) + 30) / 60;
        return { sector == 0 || sector == 5 ? most : sector == 1 || sector == 4 ? between : least,
                 sector == 1 || sector == 2 ? most : sector == 0 || sector == 3 ? between : least,
                 sector == 3 || sector == 4 ? most : sector == 2 || sector == 5 ? between : least };
    }
}

void CanvasFunctions::HSVColorize_32_LE (uint32_t* pixels, long width, long height, long hue, long saturation, long lightness,
                                        bool colorize, ChannelControl control)
{
    // The remainder keeps its sign, so a turn can go backwards; the tone needs a hue from 0 and
    // adds 360.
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
            // One correction is enough, because a touched hue turns by less than 360.
            hsv.h = turned < 0 ? turned + 360 : turned >= 360 ? turned - 360 : turned;
            c = hsv.rgb();
        }

        c = adjusted (c, change, light);
        // Outside the range the original pixel is returned, not the adjusted colour.
        return touched ? word (alpha (p), c.r, c.g, c.b) : p;
    });
}
