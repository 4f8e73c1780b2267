/*
 * Turns the text of a recipe into parts and draws them over each other into one image. The
 * constructor cuts the text at each "+", checks the verbs and settles one state for all parts.
 * draw() then asks places() for an area per part and calls the verb's function with an easel made
 * for that area. The easel's own helpers for icon colours and fitted text stand here too.
 */
#include <makeskin/Recipe.h>

using juce::Rectangle;
using juce::String;
using juce::StringArray;

// A state is a colour, never another shape.
static const std::map<String, const char*> iconColours
{
    { "normal", "art.icon" },         { "over", "art.icon.over" },     { "on", "art.icon.over" },    { "lit", "art.icon.over" },
    { "text", "art.icon.over" },      { "selected", "art.icon.over" }, { "off", "art.icon.off" },    { "disabled", "art.icon.off" },
    { "disable", "art.icon.off" },    { "down", "art.accent" },        { "accent", "art.accent" },   { "amber", "art.amber" }
};

juce::Colour Easel::iconColour (const String& state) const
{
    // at() throws for a state that the table above lacks.
    return colours[iconColours.at (state)];
}

void Easel::text (const String& line, Rectangle<float> place, float height, juce::Colour colour, juce::Justification justification,
                  int style) const
{
    juce::Font font (colours.typeface(), height, style);
    const auto width = font.getStringWidthFloat (line);

    if (width > place.getWidth())
        font.setHeight (height * place.getWidth() / width);

    g.setFont (font);
    g.setColour (colour);
    g.drawText (line, place, justification, false);
}

static void drawCursor (const Easel& easel, const Part& part)
{
    // White with a black rim, so that it shows on every picture. An arrow that lies fills the whole width.
    const auto side = std::max (easel.area.getWidth(), easel.area.getHeight()) - 2;
    const auto square = easel.area.withSizeKeepingCentre (side, side);

    // The empty offset comes last, so that white covers the four black copies and leaves only
    // their rim.
    for (auto offset : { juce::Point<float> (-1, 0), { 1, 0 }, { 0, -1 }, { 0, 1 }, {} })
    {
        const auto place = easel.within (square + offset);
        const auto colour = offset.isOrigin() ? juce::Colours::white : juce::Colours::black;
        easel.icons.draw (easel.g, part.word (0), place.area, colour, easel.colours);
    }
}

static void drawPlate (const Easel& easel, const Part&)
{
    easel.g.setColour (easel.colours["art.plate"]);
    easel.g.fillRoundedRectangle (easel.area, 4);
    easel.g.setColour (easel.colours["art.accent"]);
    // Half a point inwards, so that the whole line lies inside the area.
    easel.g.drawRoundedRectangle (easel.area.reduced (0.5f), 3.5f, 1);
}

using Draw = void (*) (const Easel&, const Part&);

static const std::map<String, Draw> verbs
{
    { "strip", drawStrip }, { "frame", drawFrame }, { "icon", drawIcon }, { "text", drawCaption }, { "picture", drawPicture },
    { "cursor", drawCursor }, { "plate", drawPlate }, { "blank", [] (const Easel&, const Part&) {} }
};

Recipe::Recipe (const String& text)
{
    String state;              // the one that the recipe names holds for all its parts

    // Quoted text stays one token and keeps its quotes until unquoted() below, so a quoted "+"
    // doesn't end a part.
    for (auto words = StringArray::fromTokens (text, " ", "\""); ! words.isEmpty();)
    {
        Part part;
        part.verb = words[0];
        words.remove (0);

        for (; ! words.isEmpty() && words[0] != "+"; words.remove (0))
            part.words.add (words[0].unquoted());

        // Drops the "+". After the last part the list is empty, and this does nothing.
        words.remove (0);

        if (! verbs.contains (part.verb))
            throw std::runtime_error (("unknown recipe " + part.verb).toStdString());

        // "on" is also a state. In `icon photo on` it is the last word and stays for the test
        // below; in `icon photo over on art.plate` it is last but one and names the ground. This
        // must come first, or the state "over" wouldn't be at the end.
        if (const auto on = part.words.indexOf ("on"); on > 0 && on == part.words.size() - 2)
        {
            part.ground = part.words[on + 1];
            part.words.removeRange (on, 2);
        }

        // A single word is the subject, even if it reads like a state.
        if (part.words.size() > 1 && iconColours.contains (part.words.strings.getLast()))
        {
            state = part.words.strings.getLast();
            part.words.remove (part.words.size() - 1);
        }

        all.push_back (std::move (part));
    }

    // A later part may have named the state, and the last one named wins.
    for (auto& part : all)
        part.state = state.isEmpty() ? "normal" : state;
}

// An icon shares its image with what stands beside it: a caption below, a digit or the plate of a number at its right.
std::vector<Rectangle<float>> Recipe::places (Rectangle<float> area) const
{
    if (all.size() == 2 && all[0].verb == "strip" && all[0].word (0) == "row")
        return { area, area.withHeight (21) };    // the next row covers the rest

    // A count and a value: every part gets the full area. The layouts below hold two areas, and
    // draw() takes one per part, so a recipe that begins with an icon must not have more than two.
    if (all.size() < 2 || all[0].verb != "icon")
        return { all.size(), area };

    if (all[1].verb == "plate")
        return { area.withWidth (30).reduced (1, 3), { area.getX() + 25, area.getY() + 17, 24, 14 } };

    if (all[1].word (0).length() == 1)
        return { area.withWidth (area.getHeight()), area.withTrimmedLeft (area.getHeight() - 1) };

    // At a height of 100 the caption gets 20 with 4 free below it, and the icon 56. At 60 the
    // minimum of 16 applies.
    const auto caption = std::max (16.0f, area.getHeight() * 0.2f);
    return { area.withTrimmedBottom (caption + 4).reduced (0, area.getHeight() * 0.1f),
             area.withTop (area.getBottom() - caption - 4).withHeight (caption) };
}

juce::Image Recipe::draw (int width, int height, int scale, const Palette& palette, const Icons& icons, const Scenes& scenes) const
{
    // The rasteriser leaves the last clipped column a trace transparent, which would show as a seam between tiles:
    // draw with a margin and cut it off.
    constexpr int margin = 12;
    juce::Image image (juce::Image::ARGB, (width + 2 * margin) * scale, (height + 2 * margin) * scale, true, juce::SoftwareImageType());

    {
        juce::Graphics g (image);
        g.addTransform (juce::AffineTransform::scale ((float) scale));
        const auto areas = places (Rectangle<int> (margin, margin, width, height).toFloat());

        for (std::size_t i = 0; i < all.size(); ++i)
            verbs.at (all[i].verb) ({ g, areas[i], palette, icons, scenes }, all[i]);
    }

    // The clipped image still refers to the large one; the copy lets the margin go.
    return image.getClippedImage (Rectangle<int> (margin, margin, width, height) * scale).createCopy();
}
