/*
 * Draws level and upright bars piece by piece. The first word of a part picks a row of the style
 * table, the second says which piece of the bar the image shows, and the state picks the shade of
 * the face. The bar's rectangle is first stretched past the image where the bar goes on, then
 * painted in the relief of its style, and last come the marks that belong to the piece itself.
 * Those marks are placed by the image's own area and not by the stretched bar, so they stay in
 * sight.
 */
#include <makeskin/Easel.h>

using juce::Colour;
namespace Colours = juce::Colours;
using juce::Rectangle;
using juce::String;

// A bar is drawn whole, and each piece is cut from it: so neighbours always meet. It runs on beyond the sides where
// the next piece follows.
static constexpr float onwards = 64.0f;

namespace
{
    enum class Relief
    {
        flat,       // only the face
        row,        // a hair of light above, a dark line below
        raised,     // stands out: outline and light from above
        sunk        // a well: dark above, light below
    };

    struct BarStyle
    {
        const char* name;
        // A name in the palette, not a colour: drawPiece looks it up together with the state of
        // the part.
        const char* face;
        Relief relief;
        // In pixels. drawRelief lowers it for bars too thin to hold it.
        float corner;
    };

    // Searched from the top by name. The first letter counts too: drawPiece takes a name that
    // begins with v for an upright bar, so a level bar must not get such a name.
    constexpr BarStyle strips[] =
    {
        { "button",     "art.button",     Relief::raised, 3.5f },
        { "hthumb",     "art.thumb",      Relief::raised, 4.5f },
        { "vthumb",     "art.thumb",      Relief::raised, 4.5f },
        { "tab",        "art.tab",        Relief::raised, 4.0f },
        { "subtab",     "art.tab",        Relief::raised, 3.5f },
        { "combo",      "art.combo",      Relief::sunk,   3.0f },
        { "groove",     "art.groove",     Relief::sunk,   2.5f },
        { "vgroove",    "art.groove",     Relief::sunk,   2.5f },
        { "playtrack",  "art.groove",     Relief::sunk,   4.0f },
        { "progress",   "art.fill",       Relief::row,    0.0f },
        { "playfill",   "art.fill",       Relief::flat,   0.0f },
        { "framefill",  "art.accent",     Relief::flat,   0.0f },
        { "soundfill",  "art.fill",       Relief::flat,   0.0f },
        { "section",    "art.section",    Relief::row,    0.0f },
        { "header",     "art.header",     Relief::row,    0.0f },
        { "row",        "art.row",        Relief::row,    0.0f },
        { "layerrow",   "art.row",        Relief::row,    0.0f },
        { "productrow", "art.row",        Relief::row,    0.0f },
        { "trackrow",   "art.row",        Relief::row,    0.0f },
        { "grouprow",   "art.group",      Relief::row,    0.0f },
        { "groupfoot",  "art.group",      Relief::row,    0.0f },
        { "groupedge",  "art.group",      Relief::flat,   0.0f }
    };

    // The face, a little lighter above than below: enough to read as a surface, too little to tint a picture beside it.
    void fillFace (juce::Graphics& g, Rectangle<float> bar, Colour face, float corner, float light)
    {
        // With a light of 0 both ends have the same colour and the face comes out even, as the lit
        // edge of a raised bar needs.
        g.setGradientFill ({ face.brighter (light), 0, bar.getY(), face.darker (light), 0, bar.getBottom(), false });
        g.fillRoundedRectangle (bar, corner);
    }

    void drawRelief (juce::Graphics& g, Rectangle<float> bar, Colour face, const BarStyle& style)
    {
        // A corner can be no rounder than half the shorter side: a button 5 pixels high gets 2.5
        // and not 3.5.
        const auto corner = std::min (style.corner, std::min (bar.getWidth(), bar.getHeight()) / 2);

        switch (style.relief)
        {
            case Relief::flat:
                g.setColour (face);
                g.fillRect (bar);
                break;

            case Relief::row:
                fillFace (g, bar, face, 0, 0.03f);
                g.setColour (Colours::white.withAlpha (0.06f));
                g.fillRect (bar.withHeight (1));
                g.setColour (Colours::black.withAlpha (0.45f));
                g.fillRect (bar.withTop (bar.getBottom() - 1));
                break;

            case Relief::raised:
                // Three layers, each leaving a rim of the one before: the dark shape remains as an
                // outline one pixel wide, the brighter face as a single line at the top within it.
                g.setColour (Colours::black.withAlpha (0.55f));
                g.fillRoundedRectangle (bar, corner);
                bar = bar.reduced (1);
                fillFace (g, bar, face.brighter (0.16f), corner - 1, 0);            // the lit upper edge
                fillFace (g, bar.withTrimmedTop (1), face, corner - 1, 0.05f);
                break;

            case Relief::sunk:
                // This gradient fills the whole bar, but the face then covers all except a rim of
                // one pixel. So the rim is dark at the top, light at the bottom, and passes from
                // one to the other along the sides.
                g.setGradientFill ({ Colours::black.withAlpha (0.5f), 0, bar.getY(), Colours::white.withAlpha (0.13f), 0,
                                     bar.getBottom(), false });
                g.fillRoundedRectangle (bar, corner);
                g.setColour (face);
                g.fillRoundedRectangle (bar.reduced (1), corner - 1);
                break;
        }
    }

    void drawGrip (const Easel& easel, bool upright)
    {
        // Three lines across the bar, at -2, 0 and 2 pixels from the middle, with a gap of one
        // pixel between them. Rounding to whole pixels keeps them sharp where the middle falls on
        // a half.
        for (int i = -1; i <= 1; ++i)
        {
            const auto step = 2.0f * (float) i;
            const auto centre = easel.area.getCentre() + (upright ? juce::Point<float> (0, step) : juce::Point<float> (step, 0));
            easel.g.setColour (easel.colours["art.icon"].withAlpha (0.55f));
            easel.g.fillRect ((upright ? Rectangle<float> (5, 1) : Rectangle<float> (1, 5)).withCentre (centre).toNearestInt());
        }
    }

    // Where one segment of a button, or the name column of a row, ends.
    void drawJoint (const Easel& easel)
    {
        // A dark column with a light one to its right, both a pixel short at top and bottom to
        // spare the bar's edges. In an image 9 wide they stand at 4 and 5.
        const auto line = easel.area.reduced (0, 1).withWidth (1).translated (std::floor (easel.area.getWidth() / 2), 0);
        easel.g.setColour (Colours::black.withAlpha (0.5f));
        easel.g.fillRect (line);
        easel.g.setColour (Colours::white.withAlpha (0.09f));
        easel.g.fillRect (line.translated (1, 0));
    }

    void drawPiece (const Easel& easel, const Part& part, const BarStyle& style)
    {
        const String name (style.name), piece (part.word (1));
        const bool upright = name.startsWithChar ('v');
        auto bar = easel.area;

        if (name == "playtrack")
            // The knob is higher than the track.
            bar = bar.withSizeKeepingCentre (bar.getWidth(), 10).withY (std::floor (bar.getCentreY() - 5));

        const bool whole = piece == "whole";

        // Only the direction of the bar is stretched, so its long edges stay in the image. A left
        // piece 10 wide becomes a bar from 0 to 74, with its left corners round and the others out
        // of sight. A word not named here, such as grip, or no word at all, counts as a piece from
        // the middle and runs on at both ends.
        if (! whole && piece != "left" && piece != "top" && piece != "first")
            bar = upright ? bar.withTop (bar.getY() - onwards) : bar.withLeft (bar.getX() - onwards);
        if (! whole && piece != "right" && piece != "bottom")
            bar = upright ? bar.withBottom (bar.getBottom() + onwards) : bar.withRight (bar.getRight() + onwards);

        // Must come before the marks below, which the face would cover.
        drawRelief (easel.g, bar, easel.colours.withState (style.face, part.state), style);

        if (piece == "grip")
            drawGrip (easel, upright);
        else if (piece == "joint")
            drawJoint (easel);
        else if (piece == "well")
        {
            easel.g.setColour (Colours::black.withAlpha (0.3f));
            easel.g.fillRect (easel.area.reduced (0, 1));
        }
    }
}

void drawStrip (const Easel& easel, const Part& part)
{
    for (auto& style : strips)
        if (part.word (0) == style.name)
            return drawPiece (easel, part, style);

    throw std::runtime_error (("unknown strip " + part.word (0)).toStdString());
}
