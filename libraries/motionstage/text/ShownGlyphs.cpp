/*
 * Caches pictures of glyphs already shrunk to the size at which they are drawn. get() looks for
 * the original's pixel data together with all six numbers of the transform, and on a miss draws
 * the original once into a picture just large enough for it. Nothing locks the map, so threads
 * must not share an instance without a lock of their own.
 */
#include <motionstage/text/ShownGlyphs.h>
#include <rasterdeck/CanvasFunctions.h>

static constexpr size_t mostPixels = 16 << 20;

// Smoothly: the toolkit looks at the nearest four pixels only, however many fall into one.
static void drawShrunk (juce::Graphics& g, const juce::Image& image, const juce::AffineTransform& t)
{
    const auto lengthOf = [] (int length, float x, float y)
    {
        // At least 1 and never more than the original: 800 pixels at a scale of 0.1 become 80.
        return juce::jlimit (1, length, juce::roundToInt ((float) length * std::hypot (x, y)));
    };

    const auto width = lengthOf (image.getWidth(), t.mat00, t.mat10), height = lengthOf (image.getHeight(), t.mat01, t.mat11);
    const auto toOriginal = juce::AffineTransform::scale ((float) image.getWidth() / (float) width,
                                                          (float) image.getHeight() / (float) height);
    g.drawImageTransformed (CanvasFunctions::Rescale (image, width, height, FILTER_BILINEAR), toOriginal.followedBy (t));
}

const ShownGlyphs::Glyph& ShownGlyphs::get (const juce::Image& original, const juce::AffineTransform& t)
{
    const Key key { original.getPixelData(), t.mat00, t.mat01, t.mat02, t.mat10, t.mat11, t.mat12 };

    if (const auto found = glyphs.find (key); found != glyphs.end())
        return found->second;

    if (pixels > mostPixels)
    {
        // This destroys the glyphs handed out before, so a caller must not keep a reference across
        // another get().
        glyphs.clear();
        pixels = 0;
    }

    const auto area = original.getBounds().toFloat().transformedBy (t).getSmallestIntegerContainer();
    auto& glyph = glyphs[key];
    glyph = { juce::Image (juce::Image::ARGB, std::max (1, area.getWidth()), std::max (1, area.getHeight()), true),
              area.getPosition(), original };
    pixels += (size_t) glyph.image.getWidth() * (size_t) glyph.image.getHeight();

    juce::Graphics g (glyph.image);
    drawShrunk (g, original, t.translated (-area.getPosition().toFloat()));
    return glyph;
}
