/*
 * Draws an icon or mark, with a button face or a disc behind it if the part asks for one. The face
 * is laid out in the full area, and the symbol then goes into a smaller one, held in a copy of the
 * easel. The name decides how it is drawn: a prefix for triangles and pointers, whose direction
 * follows the hyphen, then the map of marks, and last the icon list, which throws for a name it
 * lacks. Marks work out their shapes in pixels from the area, and the state picks their colours.
 */
#include <makeskin/Easel.h>

using juce::Path;
using juce::Rectangle;
using juce::String;

namespace
{
    // Marks fill the image that they are drawn for, where an icon of the list keeps its square.
    using Mark = void (*) (const Easel&, const String& state);

    // The corners go clockwise from the top left, and the tip lies in the middle of the side that
    // the direction names. A word other than up, down and left points to the right.
    Path triangle (Rectangle<float> box, const String& direction)
    {
        const auto a = box.getTopLeft(), b = box.getTopRight(), c = box.getBottomRight(), d = box.getBottomLeft();
        const auto middle = box.getCentre();
        Path path;

        if (direction == "up")          path.addTriangle (d, { middle.x, a.y }, c);
        else if (direction == "down")   path.addTriangle (a, b, { middle.x, c.y });
        else if (direction == "left")   path.addTriangle (b, c, { a.x, middle.y });
        else                            path.addTriangle (a, { b.x, middle.y }, d);

        return path;
    }

    // A small arrow head of 7 by 4 pixels, or as large as the image is.
    void drawTriangle (const Easel& easel, const String& direction, const String& state)
    {
        const bool level = direction == "left" || direction == "right";
        // The long side is the base of the arrow head and lies across its direction: the width for
        // up and down, the height for left and right.
        const auto longSide = std::min (7.0f, level ? easel.area.getHeight() : easel.area.getWidth());
        const auto shortSide = std::min (4.0f, level ? easel.area.getWidth() : easel.area.getHeight());
        const auto box = Rectangle<float> (level ? shortSide : longSide, level ? longSide : shortSide).withCentre (easel.area.getCentre());

        easel.g.setColour (easel.iconColour (state));
        // Moved to the nearest pixel: in an image of 16 by 16, the box of 7 by 4 would start at
        // 4.5, 6 and is put at 5, 6.
        easel.g.fillPath (triangle (box.withPosition (std::floor (box.getX() + 0.5f), std::floor (box.getY() + 0.5f)), direction));
    }

    // A knob whose tip shows at the track beside it.
    void drawPointer (const Easel& easel, const String& direction, const String& state)
    {
        // Leaves room for the outer half of the outline, which is one pixel wide.
        const auto box = easel.area.reduced (0.5f);
        const bool level = direction == "left" || direction == "right";
        const auto tip = (level ? box.getWidth() : box.getHeight()) * 0.5f;
        auto body = box;
        // The cut takes the head off body itself, so the two share an edge, and body is the rest
        // only from here on.
        auto head = direction == "up" ? body.removeFromTop (tip) : direction == "down" ? body.removeFromBottom (tip)
                  : direction == "left" ? body.removeFromLeft (tip) : body.removeFromRight (tip);

        Path path (triangle (head, direction));
        path.addRectangle (body);
        easel.g.setColour (juce::Colours::black.withAlpha (0.5f));
        // The outline comes first, so that the fill covers its inner half and the line between
        // head and body.
        easel.g.strokePath (path, juce::PathStrokeType (1.0f));
        easel.g.setColour (easel.iconColour (state));
        easel.g.fillPath (path);
    }

    // Of a check box or radio button, whole also in the smallest picture.
    Rectangle<float> getWell (const Easel& easel)
    {
        const auto side = std::min ({ 13.0f, easel.area.getWidth(), easel.area.getHeight() });
        return Rectangle<float> (side, side).withCentre (easel.area.getCentre());
    }

    // Filled with the accent when it is on.
    void drawWell (const Easel& easel, bool on, float corner)
    {
        // The second, smaller shape leaves a rim of one pixel in the first colour. Its corner is
        // smaller by the same pixel, which keeps the rim even round the bend.
        const auto box = getWell (easel);
        easel.g.setColour (easel.colours[on ? "art.accent" : "art.icon.off"]);
        easel.g.fillRoundedRectangle (box, corner);
        easel.g.setColour (easel.colours[on ? "art.fill" : "art.combo"]);
        easel.g.fillRoundedRectangle (box.reduced (1), corner - 1);
    }

    void drawCheckbox (const Easel& easel, const String& state)
    {
        // Only on is ticked; over, off and the rest show an empty box.
        const bool on = state == "on";
        drawWell (easel, on, 3.0f);

        if (on)
        {
            const auto well = getWell (easel);
            Path tick;
            // The points are meant for a well of 13 by 13 and scaled to the real one: at 11, the
            // lowest point moves from 9.1 to 7.7. The scaling touches the path alone, so the line
            // stays 1.7 wide.
            tick.startNewSubPath (3.3f, 6.8f);
            tick.lineTo (5.6f, 9.1f);
            tick.lineTo (9.8f, 4.1f);
            tick.applyTransform (juce::AffineTransform::scale (well.getWidth() / 13).translated (well.getPosition()));
            easel.g.setColour (juce::Colours::white);
            easel.g.strokePath (tick, { 1.7f, juce::PathStrokeType::curved, juce::PathStrokeType::rounded });
        }
    }

    void drawRadio (const Easel& easel, const String& state)
    {
        const bool on = state == "on";
        // Half of the full side of 13, which makes the well a circle.
        drawWell (easel, on, 6.5f);

        if (on)
        {
            easel.g.setColour (juce::Colours::white);
            easel.g.fillEllipse (Rectangle<float> (5, 5).withCentre (easel.area.getCentre()));
        }
    }

    void drawPlayhead (const Easel& easel, const String& state)
    {
        const auto knob = easel.area.withSizeKeepingCentre (std::min (easel.area.getWidth(), 8.0f),
                                                            std::min (easel.area.getHeight(), 15.0f));
        easel.g.setColour (juce::Colours::black.withAlpha (0.6f));
        easel.g.fillRoundedRectangle (knob, 3);
        easel.g.setColour (easel.iconColour (state));
        easel.g.fillRoundedRectangle (knob.reduced (1), 2);
        easel.g.setColour (juce::Colours::black.withAlpha (0.5f));
        // The line ends 4 pixels short of the knob at top and bottom, so it is 7 long in a knob of
        // 15.
        easel.g.fillRect (Rectangle<float> (1, knob.getHeight() - 8).withCentre (knob.getCentre()).toNearestInt());
    }

    // drawIcon looks here before it turns to the list, so an icon in the list under one of these
    // names would not be reached.
    const std::map<String, Mark> marks { { "checkbox", drawCheckbox }, { "radio", drawRadio }, { "playhead", drawPlayhead } };
}

void drawFace (const Easel& easel, const String& state, bool round)
{
    const auto face = easel.colours.withState ("art.button", state);
    // A wide area gets a square in its middle. With a corner of half the height this square
    // becomes a disc.
    const auto box = easel.area.withSizeKeepingCentre (std::min (easel.area.getWidth(), easel.area.getHeight()), easel.area.getHeight());
    const auto corner = round ? box.getHeight() / 2 : 3.0f;

    easel.g.setColour (juce::Colours::black.withAlpha (0.55f));
    easel.g.fillRoundedRectangle (box, corner);
    // The light fades out over a fifth of the height, 4 pixels of 20; below that the gradient
    // keeps the plain face.
    easel.g.setGradientFill ({ face.brighter (0.16f), 0, box.getY() + 1, face, 0, box.getY() + 1 + box.getHeight() * 0.2f, false });
    easel.g.fillRoundedRectangle (box.reduced (1), corner - 1);
}

void drawIcon (const Easel& easel, const Part& part)
{
    const auto name = part.word (0);
    // A copy, so the smaller area set below does not reach the caller's easel.
    auto place = easel;

    if (part.ground.isNotEmpty())
    {
        const bool round = part.ground == "disc";
        drawFace (easel, part.state, round);
        // The same inset on all four sides, as a share of the height: 24 gives 6.72 on a disc and
        // 4.8 on a button. Buttons up to 18 high take only 12 percent, 1.92 at 16, which leaves a
        // small icon more pixels.
        place.area = easel.area.reduced (easel.area.getHeight() * (round ? 0.28f : easel.area.getHeight() > 18 ? 0.2f : 0.12f));
    }

    if (name.startsWith ("triangle-"))
        drawTriangle (place, name.fromFirstOccurrenceOf ("-", false, false), part.state);
    else if (name.startsWith ("pointer-"))
        drawPointer (place, name.fromFirstOccurrenceOf ("-", false, false), part.state);
    else if (const auto mark = marks.find (name); mark != marks.end())
        mark->second (place, part.state);
    else
        place.icons.draw (place.g, name, place.area, place.iconColour (part.state), place.colours);
}
