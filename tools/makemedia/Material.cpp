/*
 * Draws the square pictures for the library's textures and patterns. A texture starts as two
 * fields of layered noise, which the height function of its kind merges into one surface; that is
 * shaded by its slopes and coloured through a table of 256 shades. Noise, functions and shading
 * all wrap round at the edges, so the textures tile without a seam. The random numbers are seeded
 * from the name, so a name gives the same picture in each build. Patterns are just a filled path.
 */
#include <makemedia/Material.h>

namespace
{
    constexpr int size = 1024;
    constexpr float turn = juce::MathConstants<float>::twoPi;

    using Field = std::vector<float>;

    // Adds soft hills from -0.5 to 0.5, so many across and down.
    void addHills (Field& field, int across, int down, float height, juce::Random& random)
    {
        // Flat at 0 and 1, so neighbouring hills meet without a crease.
        const auto ease = [] (float t) { return t * t * (3 - 2 * t); };
        // Works in two passes: each of the `down` rows is first stretched to full width, then the
        // rows are blended downwards. Only across * down random numbers are drawn.
        Field rows ((size_t) (down * size)), tops ((size_t) across);

        for (int row = 0; row < down; ++row)
        {
            std::generate (tops.begin(), tops.end(), [&] { return (random.nextFloat() - 0.5f) * height; });

            for (int x = 0; x < size; ++x)
            {
                // With 3 across, x = 512 gives 1536 / 1024: left is 1, and the rest of 512 means
                // halfway to tops[2]. At x = 1000 left is 2 and its neighbour wraps round to
                // tops[0], which closes the seam.
                const auto left = (size_t) (x * across / size);
                rows[(size_t) (row * size + x)] = juce::jmap (ease ((float) (x * across % size) / size), tops[left],
                                                              tops[(left + 1) % tops.size()]);
            }
        }

        for (int y = 0; y < size; ++y)
        {
            // The whole-number division comes before the last factor and has to stay there, as it
            // picks the start of a row. With 3 down, y = 600 gives row 1 at 1024, and row 2 at
            // 2048 below it. After the last row comes the first.
            const auto *above = rows.data() + y * down / size * size, *below = rows.data() + (y * down / size + 1) % down * size;
            const auto part = ease ((float) (y * down % size) / size);
            auto* out = field.data() + y * size;

            for (int x = 0; x < size; ++x)
                out[x] += above[x] + (below[x] - above[x]) * part;
        }
    }

    // Each finer layer of hills is lower by `fading`.
    Field noise (juce::Random& random, int across, int down, int layers, float fading = 0.5f)
    {
        Field field (size * size);

        // From 3 across the layers go 3, 6, 12 and on, but not above one hill a pixel.
        for (float height = 1; --layers >= 0; height *= fading, across = std::min (size, across * 2), down = std::min (size, down * 2))
            addHills (field, across, down, height, random);

        return field;
    }

    // The height of a surface, from 0 to 1, made of a coarse and a fine noise. x and y run from 0 to 1.
    struct Kind
    {
        struct Hills { int across, down, layers; float fading = 0.5f; } coarse, fine;
        float (*height) (float coarse, float fine, float x, float y);
    };

    float wave (float turns)    { return 0.5f + 0.5f * std::sin (turn * turns); }

    // x and y enter only in whole turns or rings, such as 32 waves or 11 rings from edge to edge,
    // so both edges get the same height. Fractions would show a seam. Results may leave the range
    // from 0 to 1 a little; drawMaterial limits them.
    const std::map<juce::String, Kind> kinds
    {
        { "marble",  { { 3, 3, 7, 0.55f }, { 5, 5, 5 }, [] (float c, float f, float x, float y)
                       { return std::pow (std::abs (std::sin (turn * (x + y + 0.75f * c))), 0.3f) * 0.85f + 0.1f + 0.25f * f; } } },
        { "wood",    { { 2, 3, 3, 0.35f }, { 8, 256, 2 }, [] (float c, float f, float, float y)
                       { const auto ring = 11 * y + 2.6f * c + 8; return 0.75f - 0.55f * std::pow (ring - std::floor (ring), 2.5f)
                         + 0.35f * f + 0.2f * c; } } },
        { "brushed", { { 1, 6, 2 }, { 3, 256, 3, 0.9f }, [] (float c, float f, float, float) { return 0.55f + 0.45f * c + 0.25f * f; } } },
        { "foil",    { { 7, 7, 4, 0.55f }, { 12, 12, 3 },
                       [] (float c, float f, float, float) { return 0.3f + 1.1f * std::abs (c) + 0.6f * std::abs (f); } } },
        { "cloth",   { { 128, 6, 2 }, { 6, 128, 2 }, [] (float c, float f, float x, float y)
                       { return 0.42f + 0.3f * (c + f) + 0.25f * std::abs (wave (32 * x) - wave (32 * y)); } } },
        { "grain",   { { 48, 48, 3, 0.8f }, { 128, 128, 2 },
                       [] (float c, float f, float, float) { return 0.5f + 0.6f * c + 0.55f * f; } } },
        { "cloudy",  { { 4, 4, 7, 0.62f }, { 128, 128, 3, 0.7f },
                       [] (float c, float f, float, float) { return 0.5f + 0.7f * c + 0.12f * f; } } },
        { "hide",    { { 40, 40, 2, 0.4f }, { 4, 4, 4 },
                       [] (float c, float f, float, float) { return 0.25f + 0.75f * std::sqrt (std::abs (c)) + 0.3f * f; } } }
    };
}

juce::Image drawMaterial (const juce::XmlElement& description)
{
    const auto found = kinds.find (description.getStringAttribute ("kind"));
    const auto colours = juce::StringArray::fromTokens (description.getStringAttribute ("colours"), false);

    // The second colour is needed for the spacing below, which divides by their number less one.
    if (found == kinds.end() || colours.size() < 2)
        throw std::runtime_error ("a texture needs a known kind and two colours");

    const auto& kind = found->second;
    // Both fields draw from this one sequence, the coarse one first. Another order or number of
    // draws changes the look of all textures.
    juce::Random random (description.getStringAttribute ("name").hashCode64());
    auto heights = noise (random, kind.coarse.across, kind.coarse.down, kind.coarse.layers, kind.coarse.fading);
    const auto fine = noise (random, kind.fine.across, kind.fine.down, kind.fine.layers, kind.fine.fading);

    for (size_t i = 0; i < heights.size(); ++i)
        heights[i] = kind.height (heights[i], fine[i], (float) (i % size) / size, (float) (i / size) / size);

    juce::ColourGradient gradient;
    gradient.point1 = {};
    gradient.point2 = { 1, 0 };

    // Evenly spread: three colours stand at 0, 0.5 and 1.
    for (int i = 0; i < colours.size(); ++i)
        gradient.addColour ((double) i / (colours.size() - 1), juce::Colour::fromString ("ff" + colours[i]));

    std::array<juce::PixelARGB, 256> shades;
    gradient.createLookupTable (shades.data(), (int) shades.size());

    // Slopes that face the upper left are lighter.
    const auto depth = (float) description.getDoubleAttribute ("depth") * 8;
    juce::Image picture (juce::Image::RGB, size, size, false, juce::SoftwareImageType());
    const juce::Image::BitmapData pixels (picture, juce::Image::BitmapData::writeOnly);

    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x)
        {
            // The neighbour is one down and one to the right, wrapping at the edges, so all
            // heights must be ready before this loop. With a factor of 4, a height of 0.5 next to
            // 0.52 becomes 0.58 and takes shade 147. The limit keeps steep slopes inside the
            // table.
            const auto here = heights[(size_t) (y * size + x)], next = heights[(size_t) ((y + 1) % size * size + (x + 1) % size)];
            reinterpret_cast<juce::PixelRGB*> (pixels.getPixelPointer (x, y))
                ->set (shades[(size_t) juce::jlimit (0.0f, 255.0f, 255 * (here + depth * (next - here)))]);
        }

    return picture;
}

juce::Image drawPattern (const juce::XmlElement& description)
{
    constexpr int side = 256;
    // Cleared to transparent, so only the path itself will cover what lies below.
    juce::Image picture (juce::Image::ARGB, side, side, true, juce::SoftwareImageType());
    juce::Graphics g (picture);
    g.setColour (juce::Colour::fromString ("ff" + description.getStringAttribute ("colour", "ffffff")));
    // Paths are written for a square of 100 by 100, so (50, 50) lands in the middle at 128.
    g.fillPath (juce::Drawable::parseSVGPath (description.getStringAttribute ("path")), juce::AffineTransform::scale (side / 100.0f));
    return picture;
}
