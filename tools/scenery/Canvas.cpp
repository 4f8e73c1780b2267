/*
 * Turns the canvas's float inks into 8-bit premultiplied ARGB, pixel by pixel.
 */
#include <scenery/Canvas.h>

namespace scenery
{
    static float part (float value)    { return value - std::floor (value); }

    juce::Image Canvas::toImage (bool withGrain) const
    {
        juce::Image image (juce::Image::ARGB, width, height, false, juce::SoftwareImageType());
        const juce::Image::BitmapData data (image, juce::Image::BitmapData::writeOnly);

        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
            {
                const auto& ink = pixels[(std::size_t) (y * width + x)];

                // Without grain, 0.5 rounds to the nearest level. With it the offset varies by
                // place from 0 to 1: a level of 10.3 becomes 11 in about three of ten pixels.
                const auto grain = withGrain ? part (52.9829189f * part (0.06711056f * (float) x + 0.00583715f * (float) y)) : 0.5f;
                const auto level = [grain] (float value) { return (juce::uint8) std::clamp (value * 255.0f + grain, 0.0f, 255.0f); };

                // Premultiplied colour mustn't exceed alpha, so pure light raises it: red 0.4 at
                // opacity 0 gives alpha 102. Nearly full opacity becomes 255 outright, lest grain
                // leave pinholes of 254.
                const auto opacity = ink.opacity > 0.9995f ? (juce::uint8) 255
                                                           : level (std::max ({ ink.opacity, ink.red, ink.green, ink.blue }));
                const auto colour = [&] (float value) { return std::min (level (value), opacity); };
                auto& pixel = *reinterpret_cast<juce::PixelARGB*> (data.getPixelPointer (x, y));
                pixel.setARGB (opacity, colour (ink.red), colour (ink.green), colour (ink.blue));
            }

        return image;
    }
}
