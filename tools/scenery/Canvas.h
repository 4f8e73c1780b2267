// What the layers of a scene are painted on: light that adds up, in numbers fine enough for long dark gradients.
#pragma once

#include <toolkit/toolkit.h>

namespace scenery
{
    // Colour times opacity, 0 to 1. Without opacity it is pure light: it brightens what lies below.
    struct Ink
    {
        float red = 0, green = 0, blue = 0, opacity = 0;

        Ink operator* (float f) const         { return { red * f, green * f, blue * f, opacity * f }; }
        Ink operator+ (const Ink& o) const    { return { red + o.red, green + o.green, blue + o.blue, opacity + o.opacity }; }
        Ink over (const Ink& below) const     { return *this + below * (1.0f - opacity); }
        Ink asLight() const                   { return { red, green, blue, 0 }; }
    };

    // A sine whose angle counts in turns. Scenes are made of little else, so it is quick: a ninth-order series.
    inline float wave (float turns)
    {
        auto x = turns - std::floor (turns + 0.5f);

        if (x > 0.25f)          x = 0.5f - x;
        else if (x < -0.25f)    x = -0.5f - x;

        const auto q = x * x;
        return x * (6.2831853f + q * (-41.341702f + q * (81.605249f + q * (-76.70586f + q * 42.058694f))));
    }

    inline float ramp (float from, float to, float x)      // 0 below `from`, 1 above `to`, smooth between
    {
        x = std::clamp ((x - from) / (to - from), 0.0f, 1.0f);
        return x * x * (3 - 2 * x);
    }

    class Canvas
    {
    public:
        // Pixels of movies needn't be square: the ratio is their width to their height.
        Canvas (int w, int h, float pixelRatio) : width (w), height (h), ratio (pixelRatio), pixels ((std::size_t) (w * h)) {}

        const int width, height;
        const float ratio;

        // Places are counted from the centre, in picture heights.
        float across (int x) const    { return ((float) x + 0.5f - 0.5f * (float) width) * ratio / (float) height; }
        float down (int y) const      { return ((float) y + 0.5f) / (float) height - 0.5f; }
        float side() const            { return 0.5f * (float) width * ratio / (float) height; }    // where the picture ends

        Ink& at (int x, int y)        { return pixels[(std::size_t) (y * width + x)]; }

        // Lays the ink that the formula gives for each place over the picture.
        template <typename Formula>
        void paint (Formula formula)
        {
            for (int y = 0; y < height; ++y)
                for (int x = 0; x < width; ++x)
                    at (x, y) = formula (across (x), down (y)).over (at (x, y));
        }

        // The same for a round spot only: quicker than asking everywhere.
        template <typename Formula>
        void paintAround (float u, float v, float radius, Formula formula)
        {
            const auto column = [this] (float place) { return (int) (place * (float) height / ratio + 0.5f * (float) width); };
            const auto row = [this] (float place)    { return (int) ((place + 0.5f) * (float) height); };

            for (int y = std::max (0, row (v - radius)); y < std::min (height, row (v + radius) + 2); ++y)
                for (int x = std::max (0, column (u - radius)); x < std::min (width, column (u + radius) + 2); ++x)
                    if (const auto distance = std::hypot (across (x) - u, down (y) - v) / radius; distance < 1)
                        at (x, y) = formula (distance).over (at (x, y));
        }

        // Grain of less than one level keeps dark gradients from showing steps; without it the picture compresses better.
        juce::Image toImage (bool grain) const;

    private:
        std::vector<Ink> pixels;
    };
}
