// What each blend mode makes of two colours, and how the result is mixed where the pictures are transparent.
#pragma once

#include <rasterdeck/LookupTables.h>
#include <rasterdeck/NarrowChannels.h>

namespace blending
{
    using namespace pixel;

    //==============================================================================
    // What each mode makes of the channel below and the one above where both pictures are opaque.
    // A template can run in 16-bit lanes too.

    struct Normal      { template <typename T> static T of (T, T above)        { return above; } };
    // The templates from here to SoftLight, apart from Normal, which just returns the upper
    // channel, are written so that no step goes below 0 or above 255 * 255 = 65025. That is what
    // lets the same text run on ints and on unsigned 16-bit lanes, so keep it in mind when
    // changing one.
    struct Darken      { template <typename T> static T of (T below, T above)  { return smaller (below, above); } };
    struct Lighten     { template <typename T> static T of (T below, T above)  { return larger (below, above); } };
    struct Multiply    { template <typename T> static T of (T below, T above)  { return over255 (below * above); } };
    struct Screen      { template <typename T> static T of (T below, T above)  { return 255 - over255 ((255 - below) * (255 - above)); } };
    // Larger minus smaller gives the absolute difference without a negative step.
    struct Difference  { template <typename T> static T of (T below, T above)  { return larger (below, above) - smaller (below, above); } };
    // This is below + above - 255, held at 0 without ever going negative: 100 and 200 give 100 -
    // 55 = 45, and 100 and 100 give 155 - 155 = 0.
    struct LinearBurn  { template <typename T> static T of (T below, T above)  { return larger (below, 255 - above) - (255 - above); } };
    // The sum stops at 255 because below is first cut to the room that above leaves: 200 and 100
    // give 155 + 100 = 255.
    struct LinearDodge { template <typename T> static T of (T below, T above)  { return smaller (below, 255 - above) + above; } };

    struct ColorBurn
    {
        // A black upper channel gives 0 even over white. Otherwise below 200 and above 128 give
        // 255 - 55 * 255 / 128, about 145. The divisor is held at 1 or more, so the reciprocal
        // stays finite even if both branches are computed.
        static int of (int below, int above)
        {
            return above == 0 ? 0 : larger (0, 255 - quotient ((255 - below) * 255, 1.0f / (float) larger (above, 1)));
        }
    };

    struct ColorDodge
    {
        // The mirror image of ColorBurn: a white upper channel gives 255 even over black, and
        // below 40 with above 155 gives 40 * 255 / 100, about 102.
        static int of (int below, int above)
        {
            return above == 255 ? 255 : smaller (255, quotient (below * 255, 1.0f / (float) larger (255 - above, 1)));
        }
    };

    struct HardLight
    {
        // Splitting at 128 keeps both doubled products at or below 2 * 255 * 127 = 64770, so each
        // branch stays within 0 to 255 after the division.
        static int of (int below, int above)
        {
            return above < 128 ? over255 (2 * below * above) : 255 - over255 (2 * (255 - below) * (255 - above));
        }
    };

    struct Overlay
    {
        // With the arguments swapped, the lower picture decides between darkening and lightening.
        static int of (int below, int above)    { return HardLight::of (above, below); }
    };

    struct SoftLight
    {
        template <typename T> static T of (T below, T above)
        {
            // Starts from the multiplied value and moves towards the screened one in proportion to
            // below. The gap between the two is at most 255, so its product with below still fits
            // 16 bits.
            const auto multiplied = Multiply::of (below, above);
            return multiplied + over255 ((Screen::of (below, above) - multiplied) * below);
        }
    };

    struct LinearLight
    {
        // The sum runs from -255 to 510, hence the limit.
        static int of (int below, int above)    { return limited (below + 2 * above - 255); }
    };

    struct VividLight
    {
        static int of (int below, int above)
        {
            // Dodging with 2 * above - 255 would divide by 2 * (255 - above); the 0.5 in the
            // reciprocal stands for that factor. Above 205 and below 40 give 40 * 255 / 100, about
            // 102.
            const auto dodged = above == 255 ? 255 : smaller (255, quotient (below * 255, 0.5f / (float) larger (255 - above, 1)));
            return above < 128 ? ColorBurn::of (below, 2 * above) : dodged;
        }
    };

    struct PinLight
    {
        // The upper channel sets a ceiling in its dark half and a floor in its bright half: 64
        // caps the result at 128, 192 lifts it to at least 129.
        static int of (int below, int above)    { return above < 128 ? smaller (below, 2 * above) : larger (below, 2 * above - 255); }
    };

    struct Exclusion
    {
        static int of (int below, int above)    { return below + above - quotient (2 * below * above, 1.0f / 255); }
    };

    //==============================================================================
    // Modes that exchange hue, saturation or luminosity look at the whole colour.

    struct Colour
    {
        int r, g, b;

        Colour (int red, int green, int blue) : r (red), g (green), b (blue) {}
        // It has to stay explicit: if an int could turn into a Colour by itself, the test in
        // Over::mixed would take Hue and its like for modes that work channel by channel.
        explicit Colour (uint32_t p) : Colour (red (p), green (p), blue (p)) {}

        // The weights add up to 100, so a grey keeps its own value.
        int luminosity() const    { return over100 (30 * r + 59 * g + 11 * b + 50); }
        int smallest() const      { return smaller (r, smaller (g, b)); }
        int largest() const       { return larger (r, larger (g, b)); }
        int saturation() const    { return largest() - smallest(); }

        // Maps the smallest channel to 0 and the largest to `wanted`, the middle one in
        // proportion: (50, 100, 150) with 60 becomes about (0, 30, 60). A grey becomes black.
        // Luminosity is lost here, so callers set it afterwards.
        Colour withSaturation (int wanted) const
        {
            const auto least = smallest();
            const auto reciprocal = 1.0f / (float) larger (saturation(), 1);
            const auto stretched = [=] (int c) { return quotient ((c - least) * wanted, reciprocal); };
            return { stretched (r), stretched (g), stretched (b) };
        }

        // What leaves the range is drawn towards the grey of that luminosity.
        Colour withLuminosity (int wanted) const
        {
            // Shifting all channels alike keeps their differences. (200, 100, 50) has luminosity
            // 125; with 200 wanted it shifts to (275, 175, 125), and drawing it in by 55 / 75
            // gives about (255, 182, 145).
            const auto change = wanted - luminosity();
            const auto least = smallest() + change, most = largest() + change;
            // Channels of 0 to 255 lie at most 255 apart, so after the shift only one end can be
            // out of range, and one scale is enough.
            const auto room = least < 0 ? wanted : 255 - wanted;
            const auto reciprocal = 1.0f / (float) larger (least < 0 ? wanted - least : most - wanted, 1);

            const auto moved = [=] (int c)
            {
                // The size is scaled and the sign put back afterwards, so both sides of the grey
                // are rounded alike.
                const auto distance = c + change - wanted;
                const auto drawn = quotient ((distance < 0 ? -distance : distance) * room, reciprocal);
                return least < 0 || most > 255 ? wanted + (distance < 0 ? -drawn : drawn) : c + change;
            };
            return { moved (r), moved (g), moved (b) };
        }
    };

    struct Hue
    {
        static Colour of (Colour below, Colour above)
        {
            // Saturation goes first because changing it shifts the luminosity, which the second
            // step then sets.
            return above.withSaturation (below.saturation()).withLuminosity (below.luminosity());
        }
    };

    struct Saturation
    {
        static Colour of (Colour below, Colour above)
        {
            return below.withSaturation (above.saturation()).withLuminosity (below.luminosity());
        }
    };

    struct Tone         { static Colour of (Colour below, Colour above)    { return above.withLuminosity (below.luminosity()); } };
    struct Luminosity   { static Colour of (Colour below, Colour above)    { return below.withLuminosity (above.luminosity()); } };

    //==============================================================================
    // Mixes the mode's colour by coverage: where the picture below is transparent, the one above shows as it is.
    template <typename Mode>
    struct Over
    {
        static Colour mixed (uint32_t below, uint32_t above)
        {
            // Modes that accept two ints run once per channel; the others get whole colours.
            if constexpr (requires { Mode::of (1, 1); })
                return { Mode::of (red (below), red (above)), Mode::of (green (below), green (above)),
                         Mode::of (blue (below), blue (above)) };
            else
                return Mode::of (Colour (below), Colour (above));
        }

        static uint32_t of (uint32_t below, uint32_t above, int opacity)
        {
            // Colours are not premultiplied, so the weighted sums are divided by the resulting
            // alpha, held at 1 or more for the case where nothing is visible.
            const auto ground = alpha (below), coverage = alphaAt (alpha (above), opacity), result = alphaUnion (ground, coverage);
            const auto reciprocal = 1.0f / (float) larger (result, 1);
            const auto colour = mixed (below, above);

            const auto channel = [=] (int cb, int ca, int blended)
            {
                // Over ground 0 this is the upper colour as it is, over ground 255 the mode's
                // colour. The lower colour then keeps the weight result - coverage: over opaque
                // ground with coverage 128, that is 127 parts of 255.
                const auto shown = over255 ((255 - ground) * ca + ground * blended + 127);
                return quotient (shown * coverage + cb * (result - coverage), reciprocal);
            };
            const auto pixel = word (result, channel (red (below), red (above), colour.r), channel (green (below), green (above), colour.g),
                                     channel (blue (below), blue (above), colour.b));
            // Returning the old pixel avoids rounding changes where nothing is laid on it.
            return coverage == 0 ? below : pixel;
        }
    };
}
