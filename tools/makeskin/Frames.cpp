/*
 * Draws the pieces of windows, panes and dialogs: a face if there is one, then dividing lines,
 * then the outline of the window. Names in the table share one function, which works from the
 * flags of their row; the resizer, the overlay and the etched line have code of their own and are
 * tried after the table. The lines are one pixel wide and come from one helper, which counts
 * inwards from a side of the area.
 */
#include <makeskin/Easel.h>

namespace Colours = juce::Colours;
using juce::Rectangle;

namespace
{
    struct FrameStyle
    {
        const char* name;
        const char* face;       // none: what lies below shows through
        // Initials, as sideOf reads them. With the flag sides, those of the piece are added to
        // them.
        const char* edges;      // sides at which the window ends, whatever the piece: t, b
        bool band;              // parted from what lies above and below
        bool sides;             // its left and right pieces are the window's edge
    };

    constexpr FrameStyle frames[] =
    {
        { "titlebar",   "art.title",                    "t", true,  true },
        { "menuband",   "art.band",                     "",  true,  true },
        { "iconstrip",  "art.band",                     "",  true,  true },
        { "statusbar",  "art.statusbar",                "b", true,  true },
        { "edge",       "art.title",                    "",  false, true },
        { "dialogedge", "DialogboxBackgroundColour",    "",  false, true },
        { "dialogfoot", "DialogboxBackgroundColour",    "b", false, true },
        { "inbox",      "PrefGenSelectAreaColour",      "",  false, true },
        { "panelhead",  "art.panelhead",                "",  true,  false },
        { "panelfoot",  nullptr,                        "b", false, false },
        { "headerband", "art.band",                     "",  true,  false }
    };

    // With a bottom at 20, an inset of 0 gives the row from 19 to 20, and an inset of 1 the row
    // above it. A letter other than t, b and l means the right side.
    Rectangle<float> sideOf (Rectangle<float> area, juce::juce_wchar side, float inset)
    {
        switch (side)
        {
            case 't':    return area.withTop (area.getY() + inset).withHeight (1);
            case 'b':    return area.withTop (area.getBottom() - inset - 1).withHeight (1);
            case 'l':    return area.withLeft (area.getX() + inset).withWidth (1);
            default:     return area.withLeft (area.getRight() - inset - 1).withWidth (1);
        }
    }

    void drawWindowPart (const Easel& easel, const FrameStyle& style, const juce::String& piece)
    {
        // The names stand for the members of Easel in their order. All five are needed though two
        // go unused: one member more or less in Easel and this no longer compiles.
        auto& [g, area, colours, icons, scenes] = easel;

        if (style.face != nullptr)
        {
            const auto face = colours[style.face];
            // Without a band the light is 0 and the face even, so pieces set one above the other
            // meet without a step in shade.
            const auto light = style.band ? 0.05f : 0.0f;
            g.setGradientFill ({ face.brighter (light), 0, area.getY(), face.darker (light), 0, area.getBottom(), false });
            g.fillRect (area);
        }

        // These come before the outline, which is drawn over them where both fall on the same
        // side.
        if (style.band)
        {
            g.setColour (Colours::white.withAlpha (0.06f));
            g.fillRect (sideOf (area, 't', 0));
            g.setColour (colours["art.line.dark"]);
            g.fillRect (sideOf (area, 'b', 0));
        }

        juce::String edges (style.edges);

        // A piece may name two sides: topleft adds t and l, so a corner gets both lines. Without
        // the flag only the letters of the table count.
        if (style.sides)
            for (auto* name : { "top", "bottom", "left", "right" })
                if (piece.contains (name))
                    edges << juce::String (name).substring (0, 1);

        // Each line runs the full length of its side, so the light ones reach into the outermost
        // pixels of the next side. For t and l, the light row at y + 1 begins in the first column,
        // which the dark line of the left side then covers.
        for (auto inset : { 1, 0 })          // the dark line last: it closes the corners
            for (auto side : edges)
            {
                g.setColour (inset == 0 ? colours["art.line.dark"] : Colours::white.withAlpha (0.07f));
                g.fillRect (sideOf (area, side, (float) inset));
            }
    }

    // The slot between two panes.
    void drawResizer (const Easel& easel, const juce::String& piece)
    {
        auto& [g, area, colours, icons, scenes] = easel;
        g.setColour (colours["art.title"]);
        g.fillRect (area);
        g.setColour (colours["art.line.dark"]);
        g.fillRect (sideOf (area, 'l', 0));
        g.fillRect (sideOf (area, 'r', 0));

        // Only the lowest piece is closed, since the slot goes on below the others.
        if (piece == "bottom")
            g.fillRect (sideOf (area, 'b', 0));
    }
}

void drawFrame (const Easel& easel, const Part& part)
{
    const auto name = part.word (0);

    // The table comes first, so a row named resizer, overlay or etched-line would keep the code
    // below from being reached.
    for (auto& style : frames)
        if (name == style.name)
            return drawWindowPart (easel, style, part.word (1));

    if (name == "resizer")
        return drawResizer (easel, part.word (1));

    if (name == "overlay")
    {
        easel.g.setColour (Colours::black.withAlpha (0.6f));
        easel.g.fillRect (easel.area);
    }
    else if (name == "etched-line")
    {
        // A groove two pixels wide: dark at the left side, light next to it.
        easel.g.setColour (Colours::black.withAlpha (0.6f));
        easel.g.fillRect (sideOf (easel.area, 'l', 0));
        easel.g.setColour (Colours::white.withAlpha (0.12f));
        easel.g.fillRect (sideOf (easel.area, 'l', 1));
    }
    else
        throw std::runtime_error (("unknown frame " + name).toStdString());
}
