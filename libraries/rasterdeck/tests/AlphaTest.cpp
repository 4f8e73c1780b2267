/*
 * Compares the functions for alpha, mattes and masks with formulas written out for one pixel, or
 * with values worked out by hand. The formulas run over many pixels, and the hand-made pictures
 * show placement, clipping and special cases. Most expectations are exact to the last bit, so the
 * order of multiplying, adding a half and dividing is part of what is tested. A faster way of
 * computing must keep that rounding.
 */
#include <rasterdeck/tests/TestPictures.h>

using namespace CanvasFunctions;
using namespace pixel;
using test::Pixels, test::expectFormula;

TEST (Alpha, kernelsEqualThePlainFormulas)
{
    expectFormula ("premultiply", PremultiplyData, [] (uint32_t p)
    {
        const auto a = alpha (p);
        // Full alpha needs its own case because the division is by 256: 255 * 255 / 256 would
        // darken white to 254. Alpha 0 clears the colours as well.
        return a == 0 ? 0 : a == 255 ? p : test::colours (p, [a] (int c) { return c * a / 256; });
    });
    expectFormula ("unpremultiply", UnPremultiply, [] (uint32_t p)
    {
        const auto a = alpha (p);
        // A colour greater than its alpha would pass 255, hence the limit: 200 at alpha 100 gives
        // 510.
        return a == 0 ? 0 : a == 255 ? p : test::colours (p, [a] (int c) { return std::min (255, c * 255 / a); });
    });
    // The opacity counts in 256ths and the fraction is dropped, so alpha 255 becomes 255 * 77 /
    // 256 = 76.
    expectFormula ("opacity", [] (uint32_t* p, long w, long h) { ChangeOpacity_32_LE (p, (unsigned long) (w * h), 77); },
                   [] (uint32_t p) { return (p & 0xffffff) | (p >> 24) * 77 / 256 << 24; });
    expectFormula ("matting", [] (uint32_t* p, long w, long h) { RemoveColorMatting_32_LE (p, w, h, 10, 128, 255); }, [] (uint32_t p)
    {
        const auto a = alpha (p);
        // Solves c = (x * a + m * (255 - a)) / 255 for x, rounded to the nearest. For c 100, m 10
        // and a 128 that is 24230 / 128, so 189. The floor works on a double because the numerator
        // can be negative, where integer division would round towards zero.
        const auto freed = [a] (int c, int m) { return test::clamped (std::floor ((2 * (255 * c - m * (255 - a)) + a) / (2.0 * a))); };
        return a == 0 ? 0 : a == 255 ? p : word (a, freed (red (p), 10), freed (green (p), 128), freed (blue (p), 255));
    });
    // The four sources fill alpha, red, green and blue in that order. A source that is no channel
    // gives 0.
    expectFormula ("shift",
                   [] (uint32_t* p, long w, long h)
                   {
                       ShiftChannels_32_LE (p, w, h, LuminanceChannel, FullWhiteChannel, AlphaChannel, (ChannelType) -1);
                   },
                   [] (uint32_t p) { return word ((299 * red (p) + 587 * green (p) + 114 * blue (p)) / 1000, 255, alpha (p), 0); });
}

TEST (Alpha, knownValues)
{
    Pixels pixels { 0xffffffff, 0x80ffffff, 0x00ffffff };
    PremultiplyData (pixels.data(), 3, 1);
    // Half alpha makes 255 * 128 / 256 = 127, fraction dropped.
    EXPECT_EQ (pixels, (Pixels { 0xffffffff, 0x807f7f7f, 0 }));

    pixels = { 0x80404040, 0x80ff4000 };
    UnPremultiply (pixels.data(), 2, 1);
    // 64 * 255 / 128 is 127, and 255 * 255 / 128 is 508, limited to 255.
    EXPECT_EQ (pixels, (Pixels { 0x807f7f7f, 0x80ff7f00 }));
}

TEST (Alpha, mixesTwoFramesInProportionToWhatIsVisible)
{
    const auto first = test::randomPixels (300 * 100, 4), second = test::randomPixels (300 * 100, 5);
    Canvas canvas (first.data(), 300, 100);
    const Canvas other (second.data(), 300, 100);
    canvas.BlendNormalWithOpacity (70, &other, 40);

    Pixels wanted (first.size());
    std::transform (first.begin(), first.end(), second.begin(), wanted.begin(), [] (uint32_t p, uint32_t q) -> uint32_t
    {
        // Weights are alpha times opacity, so a transparent pixel adds none of its colour. When
        // both weights are 0 the result is 0, which also keeps the division from being reached.
        const auto w1 = alpha (p) * 70, w2 = alpha (q) * 40, w = w1 + w2;
        const auto mixed = [=] (int a, int b) { return (a * w1 + b * w2 + w / 2) / w; };
        // The opacities add up to 110 so that the limit is needed: two opaque pixels give (28050 +
        // 50) / 100 = 281.
        return w == 0 ? 0 : word (std::min (255, (w + 50) / 100), mixed (red (p), red (q)), mixed (green (p), green (q)),
                                  mixed (blue (p), blue (q)));
    });
    test::expectEqual (Pixels (canvas._frameData, canvas._frameData + canvas._numPixels), wanted, "mixed frames");
}

TEST (Reading, findsTransparencyAndVisibleBounds)
{
    Pixels pixels (20 * 10, 0x00ffffff);
    long x, y, width, height;
    const auto bounds = [&] { GetVisibleBounds (pixels.data(), 20, 10, x, y, width, height); return std::array { x, y, width, height }; };

    // With nothing visible the bounds are the whole picture, not an empty area.
    EXPECT_EQ (bounds(), (std::array { 0L, 0L, 20L, 10L }));
    pixels[3 * 20 + 7] = pixels[5 * 20 + 4] = 0x01000000;
    // Alpha 1 is enough to count. The pixels (7, 3) and (4, 5) span columns 4 to 7 and rows 3 to
    // 5, both ends included.
    EXPECT_EQ (bounds(), (std::array { 4L, 3L, 4L, 3L }));
    pixels[4 * 20 + 19] = pixels[9 * 20] = 0xff000000;
    EXPECT_EQ (bounds(), (std::array { 0L, 3L, 20L, 7L }));

    EXPECT_TRUE (IsTransparent (pixels.data(), 20, 10));
    std::fill (pixels.begin(), pixels.end(), 0xff000000);
    // Opaque black throughout also gives true. A single bit of colour in an opaque pixel turns it
    // to false, and so does a null picture.
    EXPECT_TRUE (IsTransparent (pixels.data(), 20, 10));
    pixels[0] = 0xff000001;
    EXPECT_FALSE (IsTransparent (pixels.data(), 20, 10));
    EXPECT_FALSE (IsTransparent (nullptr, 20, 10));

    EXPECT_EQ (GenerateHistogram (pixels.data(), 20, 10, Blue)[1], 1);
    // RGB counts a pixel once, not once per channel, and the pixel with blue 1 still falls into 0.
    EXPECT_EQ (GenerateHistogram (pixels.data(), 20, 10, RGB)[0], 200);
    EXPECT_EQ (GenerateHistogram (pixels.data(), 20, 10, AllChannels), (std::array<int, 256> {}));
}

TEST (Mattes, arePlacedCentredAndClipped)
{
    const Pixels white (9 * 9, 0xffffffff);
    // Draws the alphas of a 7 by 7 picture as text, row after row: `o` is the alpha it began with,
    // `.` is 0 and `#` is 255. The colours must survive.
    const auto alphas = [&] (auto set)
    {
        Pixels pixels (49, 0x80112233);
        set (pixels.data());
        std::string picture;
        for (auto p : pixels)
        {
            EXPECT_EQ (p & 0xffffff, 0x112233u);
            picture += alpha (p) == 0 ? '.' : alpha (p) == 0x80 ? 'o' : alpha (p) == 255 ? '#' : '?';
        }
        return picture;
    };
    const auto centred = [&] (long size, bool invert)
    {
        return alphas ([&] (uint32_t* p) { SetMatte_32_LE (p, 7, 7, white.data(), size, size, AlphaChannel, invert, false, false, Alpha,
                                                           true, 0, 0, 0, 0); });
    };
    // The offset is (7 - 4) / 2 = 1, so rows and columns 1 to 4 are covered. Outside the matte
    // alpha falls to 0; inverted, the outside keeps its alpha and the inside is cleared.
    EXPECT_EQ (centred (4, false), "........####...####...####...####................");
    EXPECT_EQ (centred (4, true),  "oooooooo....ooo....ooo....ooo....oooooooooooooooo");
    EXPECT_EQ (centred (9, false), std::string (49, '#'));

    const auto placed = [&] (long x, long y)
    {
        return alphas ([&] (uint32_t* p) { SetMatte_32_LE (p, 7, 7, white.data(), 9, 9, AlphaChannel, false, false, false, Alpha, false, x,
                                                           y, 0, 0); });
    };
    EXPECT_EQ (placed (5, 5), std::string (35, '.') + ".....##.....##");
    EXPECT_EQ (placed (-8, 0), "#......#......#......#......#......#......#......");
    // A matte wholly beside the picture changes nothing, whereas one that overlaps it clears what
    // it does not reach.
    EXPECT_EQ (placed (7, 0), std::string (49, 'o'));
}

TEST (Mattes, weighTheirValues)
{
    const auto set = [] (uint32_t p, uint32_t m, ChannelType source, bool invert, bool premultiply, bool composite, Channel target)
    {
        SetMatte_32_LE (&p, 1, 1, &m, 1, 1, source, invert, premultiply, composite, target, true, 0, 0, 0, 0);
        return p;
    };
    EXPECT_EQ (set (0xff102030, 0x80c80000, RedChannel, false, true, false, Green), 0xff106430);
    // Inverting comes after weighing by the matte's alpha: 200 at alpha 128 gives 100, then 255 -
    // 100 = 155.
    EXPECT_EQ (set (0xff102030, 0x80c80000, RedChannel, true, true, false, Green), 0xff109b30);
    // The matte's own alpha is full, so the 127 comes from the picture's alpha of 128, which
    // itself stays.
    EXPECT_EQ (set (0x80102030, 0xffffffff, AlphaChannel, false, true, true, RGB), 0x807f7f7f);

    uint32_t pixel = 0xff102030, matte = 0x80000000;
    SetMatteAlphaInverted (&pixel, 1, 1, &matte, 1, 1, 50);
    EXPECT_EQ (pixel, 0xbe102030);
}

// Rules for the alpha a of a picture and the coverage m of a mask.
TEST (Mattes, masksCombineByMode)
{
    const auto picture = test::randomPixels (701 * 400, 21), masks = test::randomPixels (701 * 400, 22);
    for (auto mode : { MaskModeNONE, MaskModeAdd, MaskModeSubtract, MaskModeIntersect, MaskModeLighten, MaskModeDarken,
                       MaskModeDifference })
        for (bool first : { true, false })
            for (bool inverted : { true, false })
            {
                auto pixels = picture, wanted = picture;
                ApplyMask_32_LE (pixels.data(), 701, 400, masks.data(), mode, 60, first, inverted);
                for (size_t i = 0; i < wanted.size(); ++i)
                {
                    const auto a = alpha (picture[i]), m = inverted ? 255 - alpha (masks[i]) : alpha (masks[i]);
                    const auto scaled = (m * 60 + 50) / 100;
                    const auto part = [a] (int x) { return (a * x * 60 + 12750) / 25500; };
                    // A first mask simply multiplies, except in Subtract. There a mask of 0 on a
                    // later turn keeps a whole, while part (255) would still apply the opacity and
                    // turn 200 into 120.
                    const auto result = mode == MaskModeNONE ? a
                                      : mode == MaskModeSubtract ? (m == 0 && ! first ? a : part (255 - m))
                                      : first || mode == MaskModeIntersect ? part (m)
                                      : mode == MaskModeAdd ? std::min (255, a + scaled - a * scaled / 256)
                                      : mode == MaskModeLighten ? std::max (a, scaled)
                                      : mode == MaskModeDarken ? std::min (a, scaled) : std::abs (a - scaled);
                    wanted[i] = (picture[i] & 0xffffff) | (uint32_t) result << 24;
                }
                test::expectEqual (pixels, wanted,
                                   "mode " + std::to_string (mode) + (first ? " first" : "") + (inverted ? " inverted" : ""));
            }
}
