/*
 * Compares the colour effects with simple formulas, pixel by pixel. The entries of the table name
 * an effect, the settings that differ from its defaults and a formula that computes the expected
 * picture; expectFormulas goes through them in one test. The helpers above the table build such
 * formulas from a function of one colour or of a pixel's brightness. A second test follows the hue
 * and saturation effect through changes of its range, a copy, a saved file and a reset.
 */
#include "EffectTable.h"

namespace
{
    using namespace test;
    using namespace pixel;

    // The shares add up to 1, so the result stays within 0 to 255. Some effects are tested with
    // the shares of red and blue exchanged: pure red then has a brightness of about 29 instead of
    // 76.
    double brightness (uint32_t p, double redShare = 0.299, double blueShare = 0.114)
    {
        return red (p) * redShare + green (p) * 0.587 + blue (p) * blueShare;
    }

    // Each colour becomes f (colour).
    template <typename Function>
    Formula colours (Function f)
    {
        // The fraction is cut off before the value is limited, so a formula that should round has
        // to add 0.5 itself: c * 0.49 + 0.5 makes 49 out of 100, from 49.5.
        return eachPixel ([f] (uint32_t p) { return mapColours (p, [f] (int c) { return limited ((int) f (c)); }); });
    }

    // Each pixel takes the colour that f gives its brightness.
    template <typename Function>
    Formula shades (Function f, double redShare = 0.299, double blueShare = 0.114)
    {
        return eachPixel ([=] (uint32_t p)
        {
            const juce::Colour colour = f (brightness (p, redShare, blueShare));
            // The alpha comes from the pixel and that of the shade is dropped, so f only has to
            // get the three colours right.
            return (p & 0xff000000) | (colour.getARGB() & 0xffffff);
        });
    }

    juce::Colour between (juce::Colour a, juce::Colour b, double share)
    {
        // Both colours are made opaque first, because interpolatedWith also mixes alpha and would
        // weight the colours by it. A share of 0 or less gives a, and 1 or more gives b.
        return a.withAlpha (1.0f).interpolatedWith (b.withAlpha (1.0f), (float) share);
    }

    // These have to stand above the table: its settings copy them while it is being built, and
    // globals of one source file are initialised in the order of their definitions.
    const juce::Colour sky (138, 172, 216), wood (127, 100, 70);

    juce::Colour skyShade (double l)
    {
        // The upper half counts from 127, so that 255 gives (255 - 127) / 128 = 1, which is pure
        // white. Brightness 128 is therefore already 1/128 of the way from sky to white.
        return l < 128 ? between (juce::Colours::black, sky, l / 128) : between (sky, juce::Colours::white, (l - 127) / 128);
    }

    juce::Colour woodShade (double l)
    {
        // The half is chosen before rounding. A brightness of 127.6 still belongs to the lower
        // half and gives 128 / 127, a share above 1, which between turns into plain wood. 128
        // gives wood too, with share 0, and 255 gives white.
        return l < 128 ? between (juce::Colours::black, wood, std::round (l) / 127)
                       : between (wood, juce::Colours::white, (std::round (l) - 128) / 127);
    }

    uint32_t whiteAbove (double level, uint32_t p)
    {
        // The weighted sum of a grey of 100 can come out a hair below 100, and the cast would make
        // 99 of it; the small addend prevents that. The comparison is strict: at level 100 a grey
        // of 100 turns black and 101 white, and at level 255 nothing turns white.
        return (p & 0xff000000) | ((int) (brightness (p) + 1e-6) > level ? 0xffffff : 0);
    }

    // An entry with empty settings tests the defaults of its effect. Where an effect can be
    // blended with the original, the same formula is wrapped in withOriginal, so that the blending
    // is tested apart from the colours.
    const EffectCase cases[] = {
        { "ADBE Invert", {}, eachPixel ([] (uint32_t p) { return p ^ 0xffffff; }) },
        { "ADBE Invert", { { "Channel", 2 } }, eachPixel ([] (uint32_t p) { return p ^ 0xff0000; }) },
        { "ADBE Invert", { { "Channel", 5 } }, eachPixel ([] (uint32_t p) { return p ^ 0xff000000; }) },

        { "ADBE Brightness _ Contrast 2", {}, unchanged },
        { "ADBE Brightness _ Contrast 2", { { "Brightness", 100 } }, colours ([] (int c) { return c + 100; }) },
        { "ADBE Brightness _ Contrast 2",
          { { "Contrast", -40 }, { "Brightness", -10 } },
          colours ([] (int c) { return (std::max (0, c - 10) - 128) * 0.6 + 128; }),
          1 },
        { "CG_BrightnessAndContrast", {}, unchanged },
        { "CG_BrightnessAndContrast", { { "Brightness", 50 } }, colours ([] (int c) { return c + 50; }) },
        { "CG_BrightnessAndContrast",
          { { "Brightness", 50 }, { "Blend With Original", 40 } },
          withOriginal (40, colours ([] (int c) { return c + 50; })) },

        { "ADBE HUE SATURATION", {}, unchanged },
        { "ADBE HUE SATURATION",
          { { "Channel Control", 3 }, { "Hue", 30.9 }, { "Lightness", 20 } },
          kernel ([] (Canvas& c) { c.hsvColorize (30, 0, 20, false, Yellows); }) },
        { "ADBE HUE SATURATION",
          { { "Colorize", true }, { "Colorize Hue", 200 } },
          kernel ([] (Canvas& c) { c.hsvColorize (200, 25, 0, true, Masters); }) },
        { "ADBE Color Balance (HLS)", {}, unchanged },
        { "ADBE Color Balance (HLS)", { { "Lightness", 30 } }, kernel ([] (Canvas& c) { c.hsvColorize (0, 0, 30, false, Masters); }) },
        { "ADBE Color Balance (HLS)",
          { { "Hue", -40 }, { "Saturation", -60 } },
          kernel ([] (Canvas& c) { c.hsvColorize (-40, -60, 0, false, Masters); }) },
        { "CG_ColorBalanceHLS", {}, unchanged },
        { "CG_ColorBalanceHLS", { { "Hue", 90 } }, kernel ([] (Canvas& c) { c.hsvColorize (90, 0, 0, false, Masters); }) },
        { "CG_ColorBalanceHLS",
          { { "Hue", 90 }, { "Blend With Original", 40 } },
          withOriginal (40, kernel ([] (Canvas& c) { c.hsvColorize (90, 0, 0, false, Masters); })) },

        { "ADBE Color Balance 2", {}, unchanged },
        { "ADBE Color Balance 2",
          { { "Midtone Green Balance", 60 } },
          eachPixel ([] (uint32_t p)
          {
              // The change is greatest in the middle and fades towards both ends: green 127 gains
              // 60 * 0.667 = 40 and becomes 167, while green 0 stays 0.
              const auto g = green (p) + 60 * 0.667 * (1 - std::pow ((green (p) - 127) / 127.0, 2));
              return word (alpha (p), red (p), limited ((int) g), blue (p));
          }), 1 },
        { "ADBE Color Balance 2", { { "Preserve Luminosity", true } }, unchanged, 1 },

        { "ADBE CHANNEL MIXER", {}, unchanged },
        { "ADBE CHANNEL MIXER",
          { { "Red-Red", 50 }, { "Red-Blue", 40 }, { "Red-Const", 10 } },
          eachPixel ([] (uint32_t p)
          {
              // The constant of 10 percent counts as 10 * 256 = 2560 before the division by 100.
              // Red 200 with blue 100 gives (10000 + 4000 + 2560) / 100, cut to 165.
              return word (alpha (p), limited ((int) ((red (p) * 50 + blue (p) * 40 + 2560) / 100)), green (p), blue (p));
          }) },
        { "ADBE CHANNEL MIXER",
          { { "Red-Red", 0 }, { "Red-Green", 100 }, { "Monochrome", true } },
          eachPixel ([] (uint32_t p) { return word (alpha (p), green (p), green (p), green (p)); }) },
        { "CG_ChannelMixer", {}, unchanged },
        { "CG_ChannelMixer", { { "Blue-Blue", 0 } }, eachPixel ([] (uint32_t p) { return p & 0xffffff00; }) },
        { "CG_ChannelMixer",
          { { "Blue-Blue", 0 }, { "Blend With Original", 30 } },
          withOriginal (30, eachPixel ([] (uint32_t p) { return p & 0xffffff00; })) },

        { "ADBE Remove Color Matting",
          {},
          eachPixel ([] (uint32_t p)
          {
              // Transparent pixels are handled first, as the formula divides by alpha. Colour 64
              // at alpha 128 becomes 127.5 + 0.5 = 128; a colour above its alpha would pass 255
              // and is held there.
              return alpha (p) == 0 ? 0 : mapColours (p, [p] (int c) { return std::min (255, (int) (c * 255.0 / alpha (p) + 0.5)); });
          }) },
        { "ADBE Remove Color Matting",
          { { "Background Color", juce::Colour (200, 0, 0) } },
          eachPixel ([] (uint32_t p)
          {
              const auto a = alpha (p) / 255.0;
              const auto c = [a] (int value, int background)
              {
                  // Takes out the part of the background that shows through. With background 200
                  // and alpha 128, a value of 150 gives (150 - 99.6) / 0.502, about 100. A value
                  // of 50 would give a negative result, so the clamp comes before the cast.
                  return (int) std::clamp (std::floor ((value - background * (1 - a)) / a + 0.5), 0.0, 255.0);
              };

              // c divides by a, so it may run only when alpha isn't 0.
              return a == 0 ? 0 : word (alpha (p), c (red (p), 200), c (green (p), 0), c (blue (p), 0));
          }), 1 },

        { "Colorize V2", {}, shades (skyShade), 3 },
        { "Colorize V2", { { "Composite with Original", 70 } }, withOriginal (70, shades (skyShade)), 2 },
        { "Colorize V2",
          { { "Colorize with", juce::Colours::white } },
          shades ([] (double l)
          {
              // With white as the middle colour the lower half already runs from black to white:
              // brightness 100 gives 200, and from 127.5 on everything is white. The limit comes
              // first because 2 * l can be too large for a byte.
              const auto c = (uint8_t) std::min (255.0, 2 * l);
              return juce::Colour (c, c, c);
          }), 3 },
        { "Colorize", {}, shades (skyShade, 0.114, 0.299), 3 },
        { "Colorize", { { "Composite with Original", 70 } }, withOriginal (70, shades (skyShade, 0.114, 0.299)), 2 },

        { "ADBE Tint", {}, shades ([] (double l) { return between (juce::Colours::black, juce::Colours::white, l / 255); }), 2 },
        { "ADBE Tint", { { "Composite with Original", 100 } }, unchanged },
        { "ADBE Tint", { { "Highlights", wood }, { "Shadows", sky } }, shades ([] (double l) { return between (sky, wood, l / 255); }), 2 },
        { "ADBE Tint V2", {}, shades ([] (double l) { return between (juce::Colours::black, juce::Colours::white, l / 255); }), 2 },
        { "ADBE Tint V2",
          { { "Highlights", juce::Colours::black }, { "Composite with Original", 50 } },
          colours ([] (int c) { return c * 0.49 + 0.5; }) },

        { "CC Toner V2", {}, shades (woodShade), 2 },
        { "CC Toner V2", { { "Midtones", sky }, { "Highlights", sky }, { "Shadows", sky } }, shades ([] (double) { return sky; }) },
        { "CC Toner", {}, shades (woodShade, 0.114, 0.299), 2 },
        { "CC Toner", { { "Composite with Original", 20 } }, withOriginal (20, shades (woodShade, 0.114, 0.299)), 2 },
        { "CG_CCToner", {}, shades (woodShade), 2 },
        { "CG_CCToner", { { "Blend w. Original", 20 } }, withOriginal (20, shades (woodShade)), 2 },

        { "ADBE Threshold", {}, eachPixel ([] (uint32_t p) { return whiteAbove (0, p); }) },
        { "ADBE Threshold", { { "Level", 100 } }, eachPixel ([] (uint32_t p) { return whiteAbove (100, p); }) },
        { "ADBE Threshold", { { "Level", 255 } }, eachPixel ([] (uint32_t p) { return p & 0xff000000; }) },
        { "CC Threshold", { { "Threshold", 0.5 } }, unchanged },
        { "CC Threshold", { { "Threshold", 0.2 }, { "Channel", 1 } }, eachPixel ([] (uint32_t p) { return whiteAbove (51, p); }) },
        { "CC Threshold",
          { { "Threshold", 0.2 }, { "Channel", 2 }, { "Invert", true } },
          colours ([] (int c) { return c > 204 ? 255 : 0; }) },
        { "CC Threshold",
          { { "Threshold", 0.5 }, { "Channel", 4 } },
          eachPixel ([] (uint32_t p) { return (p & 0xffffff) | (alpha (p) > 127 ? 0xff000000 : 0); }) },
        { "CC Threshold",
          { { "Channel", 2 }, { "Blend w. Original", 0.25 } },
          withOriginal (25, colours ([] (int c) { return c > 0 ? 255 : 0; })) },
        { "CC Threshold",
          { { "Channel", 2 }, { "Blend w. Original", 25 } },
          withOriginal (25, colours ([] (int c) { return c > 0 ? 255 : 0; })) },
        { "CC Threshold RGB", {}, colours ([] (int c) { return c > 0 ? 255 : 0; }) },
        { "CC Threshold RGB",
          { { "Red Threshold", 0.5 }, { "Green Threshold", 1 }, { "Invert Red Channel", true } },
          eachPixel ([] (uint32_t p) { return word (alpha (p), red (p) > 127 ? 0 : 255, 0, blue (p) > 0 ? 255 : 0); }) },
    };
}

TEST (EffectFormulas, Colours)      { expectFormulas (cases); }

// The sliders of the hue and saturation effect show one range of hues at a time.
TEST (HueSaturation, KeepsTheValuesOfEachRange)
{
    // The order of the settings matters: the hue of 30 is set while range 2 is shown, and then
    // range 6 takes its place, whose hue is still 0.
    const auto effect = makeEffect ("ADBE HUE SATURATION", { { "Channel Control", 2 }, { "Hue", 30 }, { "Channel Control", 6 } });
    auto &control = attributeOf (*effect, "Channel Control"), &hue = attributeOf (*effect, "Hue"),
        &colorize = attributeOf (*effect, "Colorize");
    EXPECT_EQ (hue.value.x, 0);

    colorize.SetValue (true);
    EXPECT_FALSE (hue.enabled);
    EXPECT_TRUE (attributeOf (*effect, "Colorize Hue").enabled);

    // Files and copies hold what isn't shown too.
    const auto loaded = Effect::getEffectByName ("ADBE HUE SATURATION"), copy = effect->CreateCopy();
    EXPECT_TRUE (loaded->LoadDataFromXml (*effect->getXmlElement (1)));

    for (auto* other : { loaded.get(), copy.get(), effect.get() })
    {
        attributeOf (*other, "Channel Control").SetValue (2);
        EXPECT_EQ (attributeOf (*other, "Hue").value.x, 30);
        // Colorize was switched on in range 6 only. Going back to range 2 brings back its own
        // flag, and with it the hue slider.
        EXPECT_FALSE (attributeOf (*other, "Colorize").value.flag);
        EXPECT_TRUE (attributeOf (*other, "Hue").enabled);
    }

    effect->Reset();
    // The range has to be chosen again after the reset, to see that the hidden 30 is gone too and
    // not just the value on show.
    control.SetValue (2);
    EXPECT_EQ (hue.value.x, 0);
}
