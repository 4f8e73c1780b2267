/*
 * Reads icons from a text list and draws them by name. The constructor splits each line into a
 * name and tokens but does not check the tokens, so a bad shape throws only when its icon is
 * drawn. For each drawing a pen is made that walks through the tokens in order: settings change
 * the pen and hold for what follows, and a shape is drawn at once with the settings so far.
 * Coordinates are scaled from the grid, straight edges are rounded to pixels, and the origin is
 * added last.
 */
#include <makeskin/Icons.h>

using juce::Point;
using juce::Rectangle;

static constexpr float gridSize = 24.0f;

namespace
{
    using Numbers = std::vector<float>;

    // A token that is no number gives 0, and T relies on this: 12,12,10,A becomes 12, 12, 10 and
    // 0, and so has the four numbers that drawShape asks for.
    Numbers numbersIn (const juce::String& text)
    {
        Numbers numbers;

        for (auto& token : juce::StringArray::fromTokens (text, ",", ""))
            numbers.push_back (token.getFloatValue());

        return numbers;
    }

    // Draws one icon. Level and upright edges are moved to the nearest pixel: at the usual 11 to 24 pixels
    // that is what makes an icon readable.
    class Pen
    {
    public:
        // The icon gets the largest square that fits, in the middle of the area. An area of 20 by
        // 16 at 0, 0 gives a side of 16, a scale of 2/3 and an origin of 2, 0. The origin is
        // rounded so that values already on whole pixels are still there once it is added.
        Pen (juce::Graphics& graphics, Rectangle<float> area, juce::Colour normal, juce::Colour darkColour, const juce::String& typeface)
            : g (graphics), side (std::min (area.getWidth(), area.getHeight())), scale (side / gridSize),
              origin (std::round (area.getCentreX() - side / 2), std::round (area.getCentreY() - side / 2)),
              colour (normal), dark (darkColour), font (typeface)
        {
        }

        void draw (const juce::StringArray& tokens)
        {
            for (int i = 0; i < tokens.size();)
            {
                const auto token = tokens[i++];
                const auto value = token.substring (1).getFloatValue();

                // Nothing resets these at the next shape, and after a k the dark colour stays to
                // the end of the icon.
                if (token.startsWithChar ('w'))         { setWidth (value); continue; }
                if (token.startsWithChar ('h'))         { opacity = value; continue; }
                if (token == "k")                       { colour = dark; continue; }

                std::vector<Numbers> points;
                juce::String text;

                // A shape takes the tokens after it as long as they begin with a digit. A
                // coordinate list therefore can't begin with a minus sign or a decimal point: -1,4
                // would end it and be taken for a shape.
                while (i < tokens.size() && juce::CharacterFunctions::isDigit (tokens[i][0]))
                {
                    // For T alone. The tokens were split at spaces and this is what follows the
                    // last comma, so the text can contain neither.
                    text = tokens[i].fromLastOccurrenceOf (",", false, false);
                    points.push_back (numbersIn (tokens[i++]));
                }

                g.setColour (colour.withMultipliedAlpha (opacity));
                drawShape (token, points, text);
            }
        }

    private:
        void setWidth (float gridWidth)
        {
            // At least one pixel, and whole below 2.6, where a blur would show most. A width of
            // 1.8 becomes 1 at a side of 16 and 2 at 24, but stays at 2.7 at 36.
            width = std::max (1.0f, gridWidth * scale);

            if (width < 2.6f)
                width = std::round (width);
        }

        float edge (float gridValue) const     { return std::round (gridValue * scale); }

        // The middle of a line whose two sides lie on pixels.
        float middle (float gridValue) const
        {
            // A line of odd width must run through the middle of a pixel, one of even width
            // between two. If a value scales to 8, a width of 1 gives 8.5 and covers 8 to 9, while
            // a width of 2 gives 8 and covers 7 to 9.
            const auto half = std::fmod (width, 2.0f) == 1.0f ? 0.5f : 0.0f;
            return std::round (gridValue * scale - half) + half;
        }

        Rectangle<float> edges (const Numbers& n) const
        {
            // The far sides are rounded from the sums, so rectangles that share an edge on the
            // grid also meet in pixels. Thin ones keep one pixel: at a scale of 2/3, a width of
            // 0.6 from 6 puts both sides at 4, and the far one moves to 5.
            const Point<float> from (edge (n[0]), edge (n[1])), to (edge (n[0] + n[2]), edge (n[1] + n[3]));
            return Rectangle<float> (from, { std::max (to.x, from.x + 1), std::max (to.y, from.y + 1) }) + origin;
        }

        Rectangle<float> around (const Numbers& n) const
        {
            const auto r = n[2] * scale;
            return Rectangle<float> (n[0] * scale - r, n[1] * scale - r, 2 * r, 2 * r) + origin;
        }

        void stroke (const juce::Path& path)
        {
            // setWidth leaves only whole widths below 2.6, so this means one pixel. A square end
            // reaches half a width past its point and so fills the pixel in whose middle the line
            // ends.
            const bool fine = width < 1.6f;
            g.strokePath (path, { width, juce::PathStrokeType::curved,
                                  fine ? juce::PathStrokeType::square : juce::PathStrokeType::rounded });
        }

        juce::Path line (const std::vector<Numbers>& points, bool filled) const
        {
            juce::Path path;

            for (std::size_t i = 0; i < points.size(); ++i)
            {
                const auto& p = points[i];
                bool upright = false, level = false;

                // For the first point i - 1 wraps round to the largest number, so the test against
                // the size drops it, as it drops the one after the last.
                for (auto neighbour : { i - 1, i + 1 })
                    if (neighbour < points.size())
                    {
                        upright |= points[neighbour][0] == p[0];
                        level |= points[neighbour][1] == p[1];
                    }

                const auto snapped = [&] (float value) { return filled ? edge (value) : middle (value); };
                // Only the coordinate shared with a neighbour is rounded: x for an upright edge, y
                // for a level one. Points between slanting lines keep their exact place, so the
                // slope stays true.
                const auto at = Point<float> (upright ? snapped (p[0]) : p[0] * scale, level ? snapped (p[1]) : p[1] * scale) + origin;

                if (i == 0)
                    path.startNewSubPath (at);
                else
                    path.lineTo (at);
            }

            // Closing turns the meeting ends into a corner. A P that returns to its first point
            // would otherwise show two line ends there.
            if (filled || points.front() == points.back())
                path.closeSubPath();

            return path;
        }

        void drawShape (const juce::String& shape, const std::vector<Numbers>& points, const juce::String& text)
        {
            static const std::map<juce::String, std::size_t> numbersOf { { "P", 2 }, { "F", 2 }, { "Q", 2 }, { "C", 3 }, { "D", 3 },
                                                                         { "R", 4 }, { "B", 4 }, { "A", 5 }, { "T", 4 } };
            const auto expected = numbersOf.find (shape);

            // The count is a minimum: R and B may bring a fifth number, the corner. The keys have
            // one letter each, so past this test the switch can go by the first character.
            if (expected == numbersOf.end() || points.empty() || points[0].size() < expected->second
                || (shape == "Q" && points.size() != 3))
                throw std::runtime_error (("bad icon shape " + shape).toStdString());

            const auto& n = points[0];
            const auto corner = (n.size() > 4 ? n[4] : 0.0f) * scale;
            juce::Path path;

            switch (shape[0])
            {
                case 'P':    stroke (line (points, false)); break;
                case 'F':    g.fillPath (line (points, true)); break;
                case 'D':    g.fillEllipse (around (n)); break;
                case 'B':    g.fillRoundedRectangle (edges (n), corner); break;

                case 'Q':
                    path.startNewSubPath (n[0] * scale, n[1] * scale);
                    path.quadraticTo (points[1][0] * scale, points[1][1] * scale, points[2][0] * scale, points[2][1] * scale);
                    path.applyTransform (juce::AffineTransform::translation (origin));
                    stroke (path);
                    break;

                case 'C':
                    path.addEllipse (around (n));
                    stroke (path);
                    break;

                case 'R':
                    path.addRoundedRectangle (Rectangle<float>::leftTopRightBottom (middle (n[0]), middle (n[1]), middle (n[0] + n[2]),
                                                                                    middle (n[1] + n[3]))
                                                  + origin, corner);
                    stroke (path);
                    break;

                case 'A':
                {
                    const auto box = around (n);
                    path.addArc (box.getX(), box.getY(), box.getWidth(), box.getHeight(), juce::degreesToRadians (n[3]),
                                 juce::degreesToRadians (n[4]), true);
                    stroke (path);
                    break;
                }

                case 'T':
                    g.setFont (juce::Font (font, n[2] * scale, juce::Font::bold));
                    // Here x and y are the middle of the text, not its corner. The box is laid out
                    // in grid units and then scaled; at 48 it is twice as wide as the icon, so a
                    // word may stick out on both sides.
                    g.drawText (text, Rectangle<float> (gridSize * 2, n[2] * 2).withCentre ({ n[0], n[1] }) * scale + origin,
                                juce::Justification::centred, false);
                    break;
            }
        }

        juce::Graphics& g;
        // Members are set in the order of declaration: side must stay before scale and origin,
        // which are computed from it.
        const float side, scale;
        const Point<float> origin;
        juce::Colour colour;
        const juce::Colour dark;
        // Only a reference, so the string must outlive the Pen. Icons::draw makes and uses a Pen
        // within one expression.
        const juce::String& font;
        float width = 1.0f, opacity = 1.0f;
    };
}

Icons::Icons (const juce::File& list)
{
    juce::StringArray lines;
    list.readLines (lines);

    for (auto& text : lines)
    {
        auto tokens = juce::StringArray::fromTokens (text, " ", "");
        const auto name = tokens[0];
        tokens.remove (0);

        // Blank lines, and those that begin with a space, have an empty name and are skipped.
        // emplace leaves an existing entry alone and reports it, which is how a repeated name is
        // found.
        if (name.isNotEmpty() && ! icons.emplace (name, tokens).second)
            throw std::runtime_error (("two icons are called " + name).toStdString());
    }
}

void Icons::draw (juce::Graphics& g, const juce::String& name, Rectangle<float> area, juce::Colour colour, const Palette& palette) const
{
    const auto icon = icons.find (name);

    if (icon == icons.end())
        throw std::runtime_error (("unknown icon " + name).toStdString());

    Pen (g, area, colour, palette["art.button.down"], palette.typeface()).draw (icon->second);
}
