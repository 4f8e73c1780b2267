/*
 * Checks level and blur effects against the same picture work done slowly and plainly here. A
 * table pairs an effect's name and settings with a formula that turns one picture into the wanted
 * one. The blur formulas take a channel out of the packed pixels as doubles, run it through a
 * kernel and round it back only at the end, so that errors don't add up between passes. Two
 * further tests cover what a formula can't say: how the scale of a frame shortens lengths, and how
 * the level editor keeps a set of values for each channel.
 */
#include <motionstage/effects/levels/LevelsEffect.h>
#include "EffectTable.h"

namespace
{
    using namespace test;
    using Plane = std::vector<double>;

    //---- Levels

    struct Levels { double black, white, gamma, outBlack, outWhite; };

    // Rounds twice, once after the gamma and once after the output range. With { 70, 200, 2, 10,
    // 240 } a value of 135 is halfway, its root 0.707 gives 180, and 180 / 255 * 230 + 10 gives
    // 172.
    int leveled (int value, Levels l)
    {
        // The ends are settled before the division, and white first: where black and white are
        // equal, no value gets as far as dividing by zero.
        const auto input = value >= l.white ? 255
                         : value <= l.black ? 0 : std::floor (std::pow ((value - l.black) / (l.white - l.black), 1 / l.gamma) * 255 + 0.5);
        return (int) std::floor (input / 255 * (l.outWhite - l.outBlack) + l.outBlack + 0.5);
    }

    // The alpha has to be within 0 to 255, as higher bits would be shifted out of the word.
    uint32_t withAlpha (uint32_t p, int alpha)    { return (p & 0xffffff) | (uint32_t) alpha << 24; }

    // The effect with individual controls begins with zeros, which leave nothing of the picture.
    Settings allChannels (const Settings& changes)
    {
        Settings settings;

        for (auto* channel : { "", "Red ", "Green ", "Blue ", "Alpha " })
            for (auto* name : { "Input White", "Gamma", "Output White" })
                settings.push_back ({ juce::String (channel) + name, 1 });

        // The changes stand behind the ones, so a name can occur twice, as "Input White" with 1
        // and then 0.5. This counts on settings being applied from front to back.
        settings.insert (settings.end(), changes.begin(), changes.end());
        return settings;
    }

    //---- Blurs

    enum class Edges { repeated, transparent };

    // The number of weights must be odd: blurred() reads from -reach to +reach around the middle,
    // and with an even number the last read would lie past the end. The table fills the fields by
    // position, so their order matters.
    struct Kernel
    {
        Plane weights;              // around the middle one
        int passes = 1;
        // Rows and columns are separate passes. With both off, blurred() gives the plane back as
        // it was.
        bool alongRows = true, alongColumns = true;
        Edges edges = Edges::repeated;
    };

    // Equal weights with a sum of 1: a radius of 2 gives five of 0.2, a radius of 0 a single 1
    // that changes nothing.
    Plane box (int radius)    { return Plane ((size_t) (2 * radius + 1), 1.0 / (2 * radius + 1)); }

    // The deviation must be above zero, or the middle weight becomes 0 / 0.
    Plane bell (double deviation)
    {
        // Three deviations to each side hold nearly all of the curve: 1 gives 7 weights, 1.5
        // reaches 5 far and gives 11.
        const auto reach = (int) std::ceil (3 * deviation);
        Plane weights;

        for (int i = -reach; i <= reach; ++i)
            weights.push_back (std::exp (-i * i / (2 * deviation * deviation)));

        // The cut-off curve doesn't add up to 1 by itself. Dividing by the sum keeps an even area
        // at its brightness.
        const auto sum = std::accumulate (weights.begin(), weights.end(), 0.0);
        std::transform (weights.begin(), weights.end(), weights.begin(), [=] (double w) { return w / sum; });
        return weights;
    }

    // Works on a larger copy with a margin on all sides, and cuts the picture out of it at the
    // end. The plane has to hold width * height values, row by row.
    Plane blurred (const Plane& plane, const Kernel& kernel)
    {
        // Far enough around the picture for all that fades into transparent surroundings and comes back.
        const int reach = (int) kernel.weights.size() / 2, margin = reach * kernel.passes, wide = width + 2 * margin,
            high = height + 2 * margin;
        // The first is filled by appending below, the second needs its full size at once because a
        // pass writes it by index.
        Plane from, to ((size_t) (wide * high));

        for (int y = -margin; y < height + margin; ++y)
            for (int x = -margin; x < width + margin; ++x)
            {
                // For a place in the margin this is the nearest pixel of the picture; inside the
                // picture it is the place itself.
                const int px = std::clamp (x, 0, width - 1), py = std::clamp (y, 0, height - 1);
                from.push_back ((px == x && py == y) || kernel.edges == Edges::repeated ? plane[(size_t) (py * width + px)] : 0);
            }

        // Steps of (1, 0) blur along the rows, of (0, 1) along the columns. It reads one plane and
        // writes the other, so no sum meets a value that this pass has already changed.
        const auto pass = [&] (int dx, int dy)
        {
            for (int y = 0; y < high; ++y)
                for (int x = 0; x < wide; ++x)
                {
                    double sum = 0;

                    for (int i = -reach; i <= reach; ++i)
                    {
                        // Repeated edges are those of the picture, after each pass anew.
                        const bool repeats = kernel.edges == Edges::repeated;
                        // With a radius of 2 and three passes the margin is 6: at x = 6 the
                        // neighbour 4 becomes 6, the picture's first column. For transparent edges
                        // the limit is the outer rim, which is still zero in whatever a pass
                        // reads, since colour gets there in the last pass at the earliest.
                        const int first = repeats ? margin : 0, px = std::clamp (x + i * dx, first, wide - 1 - first),
                            py = std::clamp (y + i * dy, first, high - 1 - first);
                        sum += kernel.weights[(size_t) (i + reach)] * from[(size_t) (py * wide + px)];
                    }

                    to[(size_t) (y * wide + x)] = sum;
                }

            // The newest values are thus in "from" after any number of passes, where the next pass
            // and the final cut look for them.
            std::swap (from, to);
        };

        for (int i = 0; i < kernel.passes; ++i)
        {
            if (kernel.alongRows)
                pass (1, 0);
            if (kernel.alongColumns)
                pass (0, 1);
        }

        Plane result;

        for (int y = margin; y < margin + height; ++y)
            result.insert (result.end(), from.begin() + y * wide + margin, from.begin() + y * wide + margin + width);

        return result;
    }

    // A shift of 24 takes the alpha, 16 red, 8 green and 0 blue.
    Plane channel (const Picture& p, int shift)
    {
        Plane values;
        std::transform (p.begin(), p.end(), std::back_inserter (values), [=] (uint32_t word) { return word >> shift & 255; });
        return values;
    }

    // Rounds, then clamps, as sharpening can leave the range on both sides. The other three
    // channels of each word stay as they are.
    void setChannel (Picture& p, int shift, const Plane& values)
    {
        for (size_t i = 0; i < p.size(); ++i)
            p[i] = (p[i] & ~(255u << shift)) | (uint32_t) std::clamp (std::lround (values[i]), 0L, 255L) << shift;
    }

    // Colours count by their alpha.
    Formula blur (const Kernel& kernel)
    {
        // The kernel is captured as a copy, because the formula stays in the table long after the
        // argument is gone. The picture comes by value and can be changed in place.
        return [=] (Picture p)
        {
            const auto before = channel (p, 24), after = blurred (before, kernel);

            for (int shift : { 0, 8, 16 })
            {
                auto colour = channel (p, shift);
                // Weighs each colour by its alpha before the blur. An opaque 200 beside a clear
                // 50, equally weighted, gives 25500 over an alpha of 127.5, which is 200 again;
                // without the weights the clear pixel would pull it to 125.
                std::transform (colour.begin(), colour.end(), before.begin(), colour.begin(), std::multiplies());
                colour = blurred (colour, kernel);
                // Divides by the blurred alpha before that is rounded. Where nothing opaque is
                // within reach, it is zero and the colour becomes black.
                std::transform (colour.begin(), colour.end(), after.begin(), colour.begin(),
                                [] (double c, double a) { return a > 0 ? c / a : 0; });
                setChannel (p, shift, colour);
            }

            setChannel (p, 24, after);
            return p;
        };
    }

    // Here the channel is blurred by itself, without regard to alpha, and the rest of the pixel
    // stays.
    Formula channelBlur (int shift, const Kernel& kernel)
    {
        return [=] (Picture p)
        {
            setChannel (p, shift, blurred (channel (p, shift), kernel));
            return p;
        };
    }

    Formula sharpened (double deviation, double amount)
    {
        return [=] (Picture p)
        {
            // Takes a copy of the picture, so p is still the sharp one below. The soft one has
            // already been rounded to whole steps.
            const auto soft = blur ({ bell (deviation) }) (p);

            for (int shift : { 0, 8, 16, 24 })
            {
                auto values = channel (p, shift);
                const auto other = channel (soft, shift);

                // Moves each value away from its blurred one: 100 over a soft 90 with an amount of
                // 0.8 becomes 108. The alpha is sharpened, too.
                for (size_t i = 0; i < values.size(); ++i)
                    values[i] += (values[i] - other[i]) * amount;

                setChannel (p, shift, values);
            }

            return p;
        };
    }

    //---- The table

    const EffectCase cases[] =
    {
        { "ADBE Easy Levels", {}, unchanged },
        { "ADBE Easy Levels", { { "Input Black", 100 } }, unchanged },

        { "ADBE Alpha Levels2", {}, eachPixel ([] (uint32_t p) { return p & 0xffffff; }) },
        { "ADBE Alpha Levels2", { { "Input White Level", 255 }, { "Gamma", 1 }, { "Output White Level", 255 } }, unchanged },
        { "ADBE Alpha Levels2", { { "Input Black Level", 70 }, { "Input White Level", 200 }, { "Gamma", 2 }, { "Output Black Level", 10 },
                                  { "Output White Level", 240 } },
          eachPixel ([] (uint32_t p) { return withAlpha (p, leveled (pixel::alpha (p), { 70, 200, 2, 10, 240 })); }) },

        { "ADBE Pro Levels", {}, eachPixel ([] (uint32_t) { return 0; }) },
        { "ADBE Pro Levels", allChannels ({ { "Input White", 0.5 } }),
          eachPixel ([] (uint32_t p) { return pixel::mapColours (p, [] (int c) { return leveled (c, { 0, 128, 1, 0, 255 }); }); }) },
        { "ADBE Pro Levels", allChannels ({ { "Red Gamma", 1.2 }, { "Output White", 0.8 }, { "Alpha Output Black", 0.2 } }),
          eachPixel ([] (uint32_t p)
          {
              // Stands for the output white of 0.8, as 0.8 * 255 = 204. It comes after a channel's
              // own levels, with a rounding in between, and leaves out the alpha, whose output
              // black of 0.2 is 51.
              const auto all = [] (int c) { return leveled (c, { 0, 255, 1, 0, 204 }); };
              return pixel::word (leveled (pixel::alpha (p), { 0, 255, 1, 51, 255 }),
                                  all (leveled (pixel::red (p), { 0, 255, 1.2, 0, 255 })),
                                  all (pixel::green (p)), all (pixel::blue (p)));
          }) },

        { "ADBE Fast Blur", {}, unchanged },
        { "ADBE Fast Blur", { { "Blurriness", 8 } }, blur ({ box (2), 3 }), 1 },
        { "ADBE Fast Blur", { { "Blurriness", 4 }, { "Blur Dimensions", 3 }, { "Repeat Edge Pixels", false } },
          blur ({ box (1), 3, false, true, Edges::transparent }), 1 },
        { "ADBE Fast Blur", { { "Blurriness", 3 } }, unchanged },
        { "ADBE Fast Blur", { { "Blurriness", 8 }, { "Blur Dimensions", 0 }, { "Composite with Original", 50 } }, unchanged },

        { "ADBE Box Blur", {}, unchanged },
        { "ADBE Box Blur", { { "Blur Radius", 2 } }, unchanged },
        { "ADBE Box Blur", { { "Blur Radius", 2 }, { "Blur Dimensions", 2 } }, blur ({ box (2), 1, true, false, Edges::transparent }), 1 },

        { "ADBE Channel Blur", {}, unchanged },
        { "ADBE Channel Blur", { { "Alpha Blurriness", 1 }, { "Blur Dimensions", 1 }, { "Edge Behavior", true } },
          channelBlur (24, { box (1), 3 }), 1 },
        { "ADBE Channel Blur", { { "Red Blurriness", 2 }, { "Blur Dimensions", 3 }, { "Edge Behavior", true } },
          channelBlur (16, { box (2), 3, false, true }), 1 },

        { "Unsharpen Mask", {}, sharpened (1, 0.05), 1 },
        { "Unsharpen Mask", { { "Amount", 80 }, { "Radius", 1.5 } }, sharpened (1.5, 0.8), 2 },
        { "Unsharpen Mask", { { "Amount", 80 }, { "Threshold", 255 } }, unchanged },
    };
}

TEST (EffectFormulas, LevelsAndBlurs)      { expectFormulas (cases); }

TEST (EffectFormulas, ScaleShortensLengths)
{
    const auto blurredAt = [] (float scale, double blurriness)
    {
        const auto effect = Effect::getEffectByName ("ADBE Fast Blur");
        // Goes by position, so the blurriness has to be the effect's first attribute.
        effect->getAttributeAt (0)->SetValue (blurriness);
        auto picture = original();
        effect->render (picture.data(), width, height, { .scale = scale });
        return picture;
    };

    EXPECT_EQ (blurredAt (2, 8), blurredAt (1, 4));
    // Without this, two pictures that were both left alone would pass as equal. The table shows
    // that a blurriness of 3 does nothing, so both 8 and 4 lie above that.
    EXPECT_NE (blurredAt (2, 8), original());
}

// The level editor's side of its effect: one set of levels for each channel.
TEST (LevelsEffect, KeepsTheLevelsOfEachChannel)
{
    LevelsEffect effect;
    // The same three attributes serve all channels: a switch of channel changes the values in
    // them, which is why the references can be kept.
    auto &channel = attributeOf (effect, "Channel:"), &black = attributeOf (effect, "Input Black"),
        &white = attributeOf (effect, "Input White");

    effect.SetAttrValue (white, 150);
    // Black can't pass white, so 200 stops at 150.
    effect.SetAttrValue (black, 200);
    EXPECT_EQ (black.value.x, 150);

    effect.SetAttrValue (black, 30);
    // The second channel still has its first values, whatever was set for the one before.
    effect.SetAttrValue (channel, 2);
    EXPECT_EQ (black.value.x, 0);
    EXPECT_EQ (white.value.x, 255);
    effect.SetAttrValue (white, 99);
    effect.SetAttrValue (channel, 1);
    EXPECT_EQ (black.value.x, 30);
    EXPECT_EQ (white.value.x, 150);
    // The limit follows the switch as well: white may go down to this channel's black of 30.
    EXPECT_EQ (white.GetMinimumValue().x, 30);

    // Saved and copied while the first channel is shown, so the 99 of the other one has to come
    // from the stored sets, not from the visible attributes.
    LevelsEffect loaded;
    EXPECT_TRUE (loaded.LoadDataFromXml (*effect.getXmlElement (3)));
    const auto copy = effect.CreateCopy();

    for (auto* other : { &loaded, static_cast<LevelsEffect*> (copy.get()) })
    {
        EXPECT_EQ (other->getXmlElement (3)->toString(), effect.getXmlElement (3)->toString());
        double values[5] {};
        // Filled by reference; the second of the five is the input white.
        other->GetChannelLevelInfo ("red", values[0], values[1], values[2], values[3], values[4]);
        EXPECT_EQ (values[1], 99);
    }

    effect.Reset();
    EXPECT_EQ (effect.getXmlElement (1)->toString(), LevelsEffect().getXmlElement (1)->toString());
}
