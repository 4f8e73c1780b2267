#include <scenery/Layers.h>
#include <toolkit/WorkPool.h>

namespace scenery
{
    // Spreads a handful of things evenly without a pattern that the eye finds, and the same way every time.
    static float spread (int index, int direction, float seed)
    {
        static constexpr double steps[] = { 0.6180339887, 0.7548776662, 0.5698402910, 0.8191725134, 0.6710436067 };
        const auto place = steps[direction] * (index + 1) + seed * 0.37;
        return (float) (place - std::floor (place));
    }

    // colours, angle (90: downwards); or, with a size, round about x, y
    static void gradient (Canvas& canvas, const Settings& settings, float)
    {
        const auto colours = settings.palette();
        const auto angle = settings.number ("angle", 90) / 360, size = settings.number ("size", 0);
        const auto x = settings.number ("x", 0), y = settings.number ("y", 0);
        const auto stepAcross = wave (angle + 0.25f), stepDown = wave (angle);
        const auto length = std::abs (stepAcross) * 2 * canvas.side() + std::abs (stepDown);

        canvas.paint ([&] (float u, float v)
        {
            return colours.at (size > 0 ? std::hypot (u - x, v - y) / size : 0.5f + (u * stepAcross + v * stepDown) / length);
        });
    }

    // Light that fades from x, y. colours, size, strength, pulse (how much it breathes)
    static void glow (Canvas& canvas, const Settings& settings, float moment)
    {
        const auto colour = settings.palette().at (0).asLight();
        const auto strength = settings.number ("strength", 0.5) * (1 + settings.number ("pulse", 0) * wave (moment));

        canvas.paintAround (settings.number ("x", 0), settings.number ("y", 0), settings.number ("size", 0.6), [&] (float distance)
        {
            const auto fade = 1 - distance * distance;
            return colour * (strength * fade * fade * fade);
        });
    }

    template <typename Row>
    static void inRows (int rows, const Row& row)
    {
        inBands (rows, 16, [&] (long first, long end)
        {
            for (auto y = first; y < end; ++y)
                row ((int) y);
        });
    }

    // Lights a surface given by its height at each place, as satin or water shows it: colours (from valley to crest),
    // depth (how steep; 0: flat, in its colours as they are), gloss (strength of the highlights)
    template <typename Height>
    static void lightSurface (Canvas& canvas, const Settings& settings, Height height)
    {
        const auto colours = settings.palette();
        const auto depth = settings.number ("depth", 0.25), gloss = settings.number ("gloss", 0.35),
            opacity = settings.number ("opacity", 1);
        const auto shine = settings.palette ("shine", "ffffff").at (0).asLight();
        const auto columns = canvas.width + 1;
        std::vector<float> heights ((std::size_t) (columns * (canvas.height + 1)));

        inRows (canvas.height + 1, [&] (int y)
        {
            for (int x = 0; x < columns; ++x)
                heights[(std::size_t) (y * columns + x)] = height (canvas.across (x), canvas.down (y));
        });

        const auto steepness = depth * (float) canvas.height;

        inRows (canvas.height, [&] (int y)
        {
            for (int x = 0; x < canvas.width; ++x)
            {
                const auto* here = &heights[(std::size_t) (y * columns + x)];
                const auto slopeAcross = (here[1] - here[0]) * steepness, slopeDown = (here[columns] - here[0]) * steepness;

                // Light falls in from above and a little from the left.
                const auto facing = (0.75f - 0.35f * slopeAcross - 0.55f * slopeDown)
                                     / std::sqrt (1 + slopeAcross * slopeAcross + slopeDown * slopeDown);
                const auto bright = std::max (0.0f, facing), spark = bright * bright * bright * bright;

                const auto body = colours.at (here[0]) * (depth > 0 ? 0.45f + 0.7f * bright : 1);
                const auto ink = body + shine * (gloss * spark * spark);
                canvas.at (x, y) = (Ink { ink.red, ink.green, ink.blue, 1 } * opacity).over (canvas.at (x, y));
            }
        });
    }

    // Cloth that flows: scale, warp (how far it is folded), flow (how far it moves), seed
    static void folds (Canvas& canvas, const Settings& settings, float moment)
    {
        const auto scale = settings.number ("scale", 1), warp = settings.number ("warp", 0.35), seed = settings.number ("seed", 0);
        const auto flow = settings.number ("flow", 0.12);

        lightSurface (canvas, settings, [=] (float u, float v)
        {
            auto a = u * scale, b = v * scale;

            for (int i = 1; i <= 4; ++i)
            {
                const auto turn = flow * wave (moment + 0.23f * (float) i), reach = warp / (float) i;
                const auto before = a;
                a += reach * wave (0.55f * (float) i * b + seed + 0.31f * (float) i + turn);
                b += reach * wave (0.47f * (float) i * before - seed + 0.17f * (float) i - turn);
            }

            return 0.5f + 0.5f * wave (0.9f * a + 0.55f * b + seed);
        });
    }

    // A surface that goes on without a seam where square pictures of it lie side by side: across, down (how many folds), warp, seed
    static void tile (Canvas& canvas, const Settings& settings, float)
    {
        const auto across = std::round (settings.number ("across", 2)), down = std::round (settings.number ("down", 1));
        const auto warp = settings.number ("warp", 0.2), seed = settings.number ("seed", 0);

        lightSurface (canvas, settings, [=] (float u, float v)
        {
            for (int i = 1; i <= 4; ++i)
            {
                const auto times = (float) i, before = u;
                u += warp / times * wave (times * v + seed + 0.31f * times);
                v += warp / times * wave (times * before - seed + 0.17f * times);
            }

            return 0.5f + 0.5f * wave (across * u + down * v + seed);
        });
    }

    // Water into which drops fall: drops, rings (per picture height), height, calm (how soon they fade), seed
    static void ripples (Canvas& canvas, const Settings& settings, float moment)
    {
        const auto drops = (int) settings.number ("drops", 3);
        const auto rings = settings.number ("rings", 5), calm = settings.number ("calm", 1.6);
        const auto size = settings.number ("height", 0.16), seed = settings.number ("seed", 0);
        const auto side = canvas.side();

        lightSurface (canvas, settings, [=] (float u, float v)
        {
            auto height = 0.5f + 0.18f * wave (0.35f * u + 0.6f * v + 0.1f * wave (moment));

            for (int i = 0; i < drops; ++i)
            {
                const auto distance = std::hypot (u - (2 * spread (i, 0, seed) - 1) * side, v - spread (i, 1, seed) + 0.5f);
                const auto ring = wave (distance * rings - moment + spread (i, 2, seed));
                height += size * ring * std::exp (-calm * distance) * ramp (0, 0.12f, distance);
            }

            return height;
        });
    }

    // Hills or swell, one behind the other: colours (far to near), count, from and to (heights of the first and last crest),
    // height, length, light (along the crests), flow (how far they move), seed
    static void waves (Canvas& canvas, const Settings& settings, float moment)
    {
        const auto colours = settings.palette();
        const auto count = (int) settings.number ("count", 5);
        const auto from = settings.number ("from", -0.2), to = settings.number ("to", 0.35), seed = settings.number ("seed", 0);
        const auto height = settings.number ("height", 0.09), length = settings.number ("length", 1.2),
            light = settings.number ("light", 0.35);
        const auto opacity = settings.number ("opacity", 0.9), flow = settings.number ("flow", 0.15);
        const auto fineness = 1 / (float) canvas.height;

        for (int i = 0; i < count; ++i)
        {
            const auto near = count > 1 ? (float) i / (float) (count - 1) : 1.0f;
            const auto colour = colours.at (near);
            const auto turn = flow * wave (moment + 0.37f * (float) i), shift = spread (i, 0, seed),
                stretch = 0.7f + 0.6f * spread (i, 1, seed);

            std::vector<float> crests;

            for (int x = 0; x < canvas.width; ++x)
            {
                const auto u = canvas.across (x) / (length * stretch);
                crests.push_back (from + (to - from) * near
                                   + height * (0.7f * wave (u + shift + turn) + 0.3f * wave (2.3f * u - shift - turn)
                                                + 0.12f * wave (5.1f * u + 3 * shift + 2 * turn)));
            }

            for (int y = 0; y < canvas.height; ++y)
                for (int x = 0; x < canvas.width; ++x)
                    if (const auto below = canvas.down (y) - crests[(std::size_t) x]; below > -fineness)
                    {
                        const auto edge = std::min (1.0f, (below + fineness) / fineness);
                        const auto lit = light * std::exp (-9 * below);
                        const auto ink = (colour * (0.82f + lit) + colour.asLight() * (0.5f * lit * lit)) * (opacity * edge);
                        canvas.at (x, y) = Ink { ink.red, ink.green, ink.blue, opacity * edge }.over (canvas.at (x, y));
                    }
        }
    }

    // Lights out of focus: colours, count, size (largest), strength, sway (how far they drift), seed
    static void bokeh (Canvas& canvas, const Settings& settings, float moment)
    {
        const auto colours = settings.palette();
        const auto count = (int) settings.number ("count", 24);
        const auto size = settings.number ("size", 0.14), strength = settings.number ("strength", 0.35), seed = settings.number ("seed", 0);
        const auto sway = settings.number ("sway", 0.05), hollow = settings.number ("hollow", 0.35);

        for (int i = 0; i < count; ++i)
        {
            const auto phase = spread (i, 3, seed), radius = size * (0.3f + 0.7f * spread (i, 2, seed));
            const auto u = (2 * spread (i, 0, seed) - 1) * canvas.side() + sway * wave (moment + phase);
            const auto v = spread (i, 1, seed) - 0.5f + sway * wave (moment + phase * 3 + 0.25f);
            const auto light = colours.at (spread (i, 4, seed)).asLight() * (strength * (0.65f + 0.35f * wave (moment + phase * 7)));
            const auto soft = 1 - std::min (0.5f, 2.5f / (radius * (float) canvas.height) + 0.08f);

            canvas.paintAround (u, v, radius, [&] (float distance)
            {
                return light * ((1 - hollow + hollow * distance * distance) * (1 - ramp (soft, 1, distance)));
            });
        }
    }

    // Beams from x, y: colours, strength, beams, reach, seed
    static void rays (Canvas& canvas, const Settings& settings, float moment)
    {
        const auto colour = settings.palette().at (0).asLight();
        const auto x = settings.number ("x", 0), y = settings.number ("y", -0.6);
        const auto strength = settings.number ("strength", 0.5), beams = settings.number ("beams", 9);
        const auto reach = settings.number ("reach", 1.4), seed = settings.number ("seed", 0);

        canvas.paint ([&] (float u, float v)
        {
            const auto angle = std::atan2 (v - y, u - x) / juce::MathConstants<float>::twoPi, distance = std::hypot (u - x, v - y) / reach;
            const auto beam = 0.5f + 0.28f * wave (std::round (beams) * angle + seed + moment)
                                   + 0.22f * wave (std::round (beams * 2.3f) * angle - seed * 2 - moment);
            const auto fade = std::max (0.0f, 1 - distance);
            return colour * (strength * ramp (0.15f, 1, beam) * fade * fade * ramp (0, 0.05f, distance));
        });
    }

    // One line of letters in the middle of x, y: words (several, parted by "|", take turns), height, colours
    static void text (Canvas& canvas, const Settings& settings, float moment)
    {
        const auto turns = juce::StringArray::fromTokens (settings.text ("words"), "|", {});
        const auto words = turns[(int) (moment * (float) turns.size() + 0.001f) % std::max (1, turns.size())];
        const auto colour = settings.palette().at (0);
        const auto height = settings.number ("height", 0.2) * (float) canvas.height, x = settings.number ("x", 0),
            y = settings.number ("y", 0);

        juce::Image letters (juce::Image::SingleChannel, canvas.width, canvas.height, true, juce::SoftwareImageType());

        {
            juce::Graphics g (letters);
            const juce::Point<float> centre ((0.5f + 0.5f * x / canvas.side()) * (float) canvas.width, (0.5f + y) * (float) canvas.height);
            // Pixels of movies needn't be square.
            const auto stretch = 2 * canvas.side() * (float) canvas.height / (float) canvas.width;
            g.setFont (juce::Font ("Liberation Sans", height, juce::Font::bold).withHorizontalScale (1 / stretch));
            g.drawText (words, juce::Rectangle<float> ((float) canvas.width * 2, height * 2).withCentre (centre),
                        juce::Justification::centred, false);
        }

        const juce::Image::BitmapData data (letters, juce::Image::BitmapData::readOnly);

        for (int row = 0; row < canvas.height; ++row)
            for (int column = 0; column < canvas.width; ++column)
                if (const auto cover = *data.getPixelPointer (column, row); cover > 0)
                    canvas.at (column, row) = (colour * ((float) cover / 255)).over (canvas.at (column, row));
    }

    // A ring that fills clockwise, so many times: colours, turns, size
    static void dial (Canvas& canvas, const Settings& settings, float moment)
    {
        const auto colour = settings.palette().at (0);
        const auto size = settings.number ("size", 0.4), soft = 1.5f / (float) canvas.height;
        const auto filled = std::fmod (moment * settings.number ("turns", 1) + 0.001f, 1.0f);

        canvas.paint ([&] (float u, float v)
        {
            const auto cover = ramp (0.016f + soft, 0.016f, std::abs (std::sqrt (u * u + v * v) - size));
            return cover > 0 ? colour * (cover * (0.5f - std::atan2 (u, v) / juce::MathConstants<float>::twoPi < filled ? 1 : 0.2f))
                             : Ink();
        });
    }

    // Leaves of all that is below a band that passes from left to right, or with round="1" from the centre outwards: width (in lengths of
    // its way; above 1 it covers the picture half way), slant. With keeps="ahead" it leaves what the middle of the band hasn't reached.
    static void sweep (Canvas& canvas, const Settings& settings, float moment)
    {
        const auto width = settings.number ("width", 1.3), slant = settings.number ("slant", 0);
        const bool isRound = settings.number ("round", 0) > 0, keepsAhead = settings.text ("keeps") == "ahead";
        const auto way = isRound ? std::hypot (canvas.side(), 0.5f) : 2 * canvas.side() + std::abs (slant);
        const auto head = (moment * 1.1f - 0.04f) * (1 + width), soft = 1.5f / (float) canvas.height / way;
        const auto front = keepsAhead ? 2.0f : head, back = head - (keepsAhead ? width / 2 : width);

        for (int y = 0; y < canvas.height; ++y)
            for (int x = 0; x < canvas.width; ++x)
            {
                const auto u = canvas.across (x), v = canvas.down (y);
                const auto place = isRound ? std::sqrt (u * u + v * v) / way : 0.5f + (u + slant * v) / way;
                canvas.at (x, y) = canvas.at (x, y) * (ramp (back, back + soft, place) * ramp (front, front - soft, place));
            }
    }

    // Leaves of all that is below a disc with a hole, as it lies in its case.
    static void disc (Canvas& canvas, const Settings& settings, float)
    {
        const auto hole = settings.number ("hole", 0.08), soft = 1 / (float) canvas.height;

        for (int y = 0; y < canvas.height; ++y)
            for (int x = 0; x < canvas.width; ++x)
            {
                const auto u = canvas.across (x), v = canvas.down (y), distance = std::hypot (u, v);
                const auto shine = 0.16f * ramp (0.3f, 1, wave (2 * std::atan2 (v, u) / juce::MathConstants<float>::twoPi + 0.1f));
                const auto clear = distance < hole + 0.09f ? 0.35f : 1.0f;
                const auto light = Ink { shine, shine, shine, 0 } + canvas.at (x, y) * clear;
                canvas.at (x, y) = light * (ramp (0.5f, 0.5f - 2 * soft, distance) * ramp (hole - soft, hole + soft, distance));
            }
    }

    // How much of each pixel an outline covers, with so many more pixels on every side.
    struct Cover
    {
        Cover (const Canvas& canvas, const juce::String& outline, int margin) : width (canvas.width + 2 * margin),
            height (canvas.height + 2 * margin)
        {
            juce::Image drawn (juce::Image::SingleChannel, width, height, true, juce::SoftwareImageType());

            {
                juce::Graphics g (drawn);
                const auto across = (float) canvas.width / (2 * canvas.side()), down = (float) canvas.height;
                g.fillPath (juce::Drawable::parseSVGPath (outline),
                            juce::AffineTransform::scale (across, down).translated (0.5f * (float) width, 0.5f * (float) height));
            }

            const juce::Image::BitmapData data (drawn, juce::Image::BitmapData::readOnly);

            for (int y = 0; y < height; ++y)
                for (int x = 0; x < width; ++x)
                    parts.push_back ((float) *data.getPixelPointer (x, y) / 255);
        }

        float& at (int x, int y)    { return parts[(std::size_t) (y * width + x)]; }

        // Each pixel becomes the mean of those around it.
        void blur (int radius)
        {
            for (int y = 0; y < height; ++y)
                blurLine (&at (0, y), width, 1, radius);

            for (int x = 0; x < width; ++x)
                blurLine (&at (x, 0), height, width, radius);
        }

        const int width, height;

    private:
        static void blurLine (float* line, int length, int step, int radius)
        {
            std::vector<double> sums { 0 };

            for (int i = 0; i < length; ++i)
                sums.push_back (sums.back() + line[i * step]);

            for (int i = 0; i < length; ++i)
                line[i * step] = (float) (sums[(std::size_t) std::min (length, i + radius + 1)] - sums[(std::size_t) std::max (0, i - radius)])
                                 / (float) (2 * radius + 1);
        }

        std::vector<float> parts;
    };

    // An outline, and the body that it gives the thing: round at its edge. A movie shows the same few in each frame.
    struct Outline
    {
        Outline (const Canvas& canvas, const juce::String& p, int r)
            : path (p), radius (r), width (canvas.width), height (canvas.height), ratio (canvas.ratio),
              cover (canvas, path, 0), body (canvas, path, margin())
        {
            for (int pass = 0; pass < 3; ++pass)
                body.blur (radius);
        }

        static Outline& of (const Canvas& canvas, const juce::String& path, int radius)
        {
            constexpr std::size_t mostKept = 4;
            static std::deque<Outline> kept;
            const auto found = std::find_if (kept.begin(), kept.end(), [&] (auto& o)
            {
                return o.path == path && o.radius == radius && o.width == canvas.width && o.height == canvas.height
                        && o.ratio == canvas.ratio;
            });

            if (found != kept.end())
                return *found;

            if (kept.size() == mostKept)
                kept.pop_front();

            return kept.emplace_back (canvas, path, radius);
        }

        int margin() const    { return 3 * radius; }

        const juce::String path;
        const int radius, width, height;
        const float ratio;
        Cover cover, body;
    };

    // A thing with an outline, and nothing around it: path (as in SVG, in picture heights from the centre), colours (from the middle to
    // the edge), round (how far the light bends at its edge), and what lit surfaces have
    static void shape (Canvas& canvas, const Settings& settings, float)
    {
        const auto radius = std::max (1, (int) (settings.number ("round", 0.06) * (float) canvas.height));
        auto& outline = Outline::of (canvas, settings.text ("path"), radius);
        auto &cover = outline.cover, &body = outline.body;
        const auto margin = outline.margin();

        auto lit = canvas;
        const auto left = canvas.across (0), step = canvas.across (1) - left, top = canvas.down (0);
        lightSurface (lit, settings, [&] (float u, float v)
        {
            return 1 - body.at (margin + (int) std::lround ((u - left) / step),
                                margin + (int) std::lround ((v - top) * (float) canvas.height));
        });

        inRows (canvas.height, [&] (int y)
        {
            for (int x = 0; x < canvas.width; ++x)
                canvas.at (x, y) = lit.at (x, y) * cover.at (x, y) + canvas.at (x, y) * (1 - cover.at (x, y));
        });
    }

    Layer findLayer (const juce::String& name)
    {
        constexpr bool stands = false;
        static const std::map<juce::String, Layer> kinds { { "gradient", { gradient, stands } }, { "glow", { glow } },
                                                           { "folds", { folds } },
                                                           { "tile", { tile, stands } }, { "ripples", { ripples } }, { "waves", { waves } },
                                                           { "bokeh", { bokeh } }, { "rays", { rays } }, { "text", { text } },
                                                           { "dial", { dial } }, { "sweep", { sweep } }, { "disc", { disc, stands } },
                                                           { "shape", { shape, stands } } };
        const auto kind = kinds.find (name);

        if (kind == kinds.end())
            throw std::runtime_error (("unknown layer " + name).toStdString());

        return kind->second;
    }
}
