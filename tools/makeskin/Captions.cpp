/*
 * Draws words into images, in the colours of the palette. A part with a single word is the caption
 * of an icon and is written straight away; otherwise the first word picks a drawing function from
 * a map, and the second is the text it gets. Whatever lies behind the text is painted before it.
 * Where a caption includes a tab or a check box, it builds a part of its own and hands it to
 * drawStrip or drawIcon, so that both look like those drawn alone.
 */
#include <makeskin/Easel.h>

using juce::Justification;
using juce::Rectangle;
using juce::String;

namespace
{
    using Draw = void (*) (const Easel&, const String& text, const String& state);

    // Over, on and down share the bright colour and off has its own. Every other state, even a
    // misspelt one, gets the plain label colour.
    juce::Colour textColour (const Easel& easel, const String& state)
    {
        const bool lit = state == "over" || state == "on" || state == "down";
        return easel.colours[lit ? "LabelHighLightTextColour" : state == "off" ? "PlayerTextColour" : "LabelTextColour"];
    }

    void drawMenuTitle (const Easel& easel, const String& text, const String& state)
    {
        if (state == "over")
        {
            easel.g.setColour (easel.colours["PopUpMenuBackgroundHighlightColour"]);
            easel.g.fillRoundedRectangle (easel.area.reduced (1, 1), 3);
        }

        easel.text (text, easel.area, 14, textColour (easel, state), Justification::centred);
    }

    void drawToggle (const Easel& easel, const String& text, const String& state)
    {
        auto area = easel.area;
        // The box is as wide as the image is high, but at most 15. In a taller image it is also
        // set in by 6 pixels: at a height of 20 it takes 6 to 21 and the text begins at 26, at 11
        // it takes 0 to 11 and the text begins at 16.
        const auto side = std::min (area.getHeight(), 15.0f);

        if (area.getHeight() > side)
            area.removeFromLeft (6);

        // removeFromLeft also cuts the box off area, so what is left is the place of the text. The
        // empty ground means that no button face is drawn behind the box.
        drawIcon (easel.within (area.removeFromLeft (side)), { "icon", { "checkbox" }, state, {} });
        easel.text (text, area.withTrimmedLeft (5), area.getHeight() > 11 ? 13 : 12, textColour (easel, state), Justification::centredLeft);
    }

    void drawBadge (const Easel& easel, const String& text, const String& state)
    {
        const auto colour = easel.iconColour (state);
        const auto frame = easel.area.withSizeKeepingCentre (15, 13);    // all of one size
        easel.g.setColour (colour);
        easel.g.drawRoundedRectangle (frame.reduced (0.5f), 2.5f, 1);
        easel.text (text, frame.reduced (1.5f, 0).translated (0, 0.5f), 9.5f, colour, Justification::centred, juce::Font::bold);
    }

    void drawDigit (const Easel& easel, const String& text, const String& state)
    {
        // The text has to fit its box, so 2 more pixels on each side keep a narrow image from
        // making the digit smaller.
        easel.text (text, easel.area.expanded (2, 0), 15, easel.colours["PlayerPlayingTimeColour"], Justification::centred);
    }

    void drawTab (const Easel& easel, const String& text, const String& state)
    {
        // As a whole bar it has both ends rounded within the image, and nothing runs on past the
        // sides.
        drawStrip (easel, { "strip", { "tab", "whole" }, state, {} });

        if (state == "on")
        {
            easel.g.setColour (easel.colours["art.accent"]);
            easel.g.fillRect (easel.area.withTop (easel.area.getBottom() - 2).reduced (6, 0));
        }

        easel.text (text, easel.area, 12, textColour (easel, state), Justification::centred);
    }

    void drawHeading (const Easel& easel, const String& text, const String&)
    {
        easel.text (text, easel.area.reduced (4, 0), 15, easel.colours["EffectsSelectionTextColour"], Justification::centredLeft,
                    juce::Font::bold);
    }

    // The only name in the row of a product line. It stands in the tree among those of groups, which the program writes.
    // Wide ones head a page, within a frame.
    void drawWordmark (const Easel& easel, const String& text, const String&)
    {
        const auto place = easel.area.reduced (easel.area.getWidth() > 150 ? 10 : 2, 0);
        // Up to a height of 41 the text is 12 high; above that it grows with the image, so 60
        // gives 20.4.
        const auto height = easel.area.getHeight() <= 41 ? 12.0f : easel.area.getHeight() * 0.34f;
        // The same words one pixel down and to the right serve as a shadow, and so must be drawn
        // first.
        easel.text (text, place.translated (1, 1), height, easel.colours["ProductNormalTextBgColour"], Justification::centredLeft,
                    juce::Font::bold);
        easel.text (text, place, height, easel.colours["ProductNormalTextColour"], Justification::centredLeft, juce::Font::bold);
    }

    void drawBigButton (const Easel& easel, const String& text, const String& state)
    {
        easel.g.setColour (juce::Colours::black.withAlpha (state == "over" ? 0.65f : 0.45f));
        easel.g.fillRoundedRectangle (easel.area.reduced (1), 8);
        // withAlpha replaces the alpha of the icon colour, so the edge has one of these two
        // strengths whatever the palette holds.
        easel.g.setColour (easel.iconColour (state).withAlpha (state == "over" ? 0.9f : 0.45f));
        easel.g.drawRoundedRectangle (easel.area.reduced (1.5f), 7.5f, 1.5f);
        easel.text (text, easel.area, 24, textColour (easel, state), Justification::centred);
    }

    // A new kind needs an entry here and a function with these three arguments, even if it has no
    // use for the state.
    const std::map<String, Draw> kinds
    {
        { "menu", drawMenuTitle }, { "toggle", drawToggle }, { "badge", drawBadge }, { "digit", drawDigit }, { "tab", drawTab },
        { "heading", drawHeading }, { "wordmark", drawWordmark }, { "bigbutton", drawBigButton }
    };
}

void drawCaption (const Easel& easel, const Part& part)
{
    // The number of words decides, so a lone word is written out even if it is the name of a kind.
    if (part.words.size() == 1)                         // the caption under an icon
        return easel.text (part.word (0), easel.area, easel.area.getHeight() * 0.75f, textColour (easel, part.state),
                           Justification::centred);

    const auto kind = kinds.find (part.word (0));

    // A part without words ends here too, and so does a caption of several words whose first is
    // not a kind.
    if (kind == kinds.end())
        throw std::runtime_error (("unknown kind of text " + part.word (0)).toStdString());

    kind->second (easel, part.word (1), part.state);
}
