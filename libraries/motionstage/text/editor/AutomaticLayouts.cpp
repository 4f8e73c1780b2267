// Two ways in which an editor sizes its whole text to the canvas. Neither can be undone.
#include <motionstage/text/TypefaceGlyphs.h>
#include <motionstage/text/editor/CgTextEditor.h>

// The same allowance as in TextLayout, so that both agree on what still fits a line.
static constexpr float tolerance = 0.0001f;

// Where the last line ends, of those that begin above `height`.
static float bottomOfLinesAbove (const TextLayout& layout, float height)
{
    float bottom = 0;

    for (const auto& atom : layout.inTextOrder())
        if (atom.y < height)
            bottom = atom.y + atom.lineHeight;

    return bottom;
}

// Looks for the largest font height, in steps of 1, at which the text fits the wrap width, then
// centres the text vertically if there is height left. The text must be read before setText()
// empties the editor.
void CgTextEditor::AutoFitText (juce::Justification newJustification)
{
    const auto text = getText().trim();
    SetZoomValue (1);
    setText ({}, false);
    ResetFontFactors();
    notify (spacingWasChanged);
    SetJustification (newJustification, false);

    const auto grow = [this] (float by) { setCurrentFont (CgFont (currentCgFont).setHeight (currentCgFont.getHeight() + by)); };
    const auto isTooWide = [&] { return getWordWrapWidth() <= GetStringWidth (text) - tolerance; };

    if (! isTooWide())
    {
        // Goes one step too far and takes it back: if 40 fits and 41 doesn't, it ends at 40.
        // Reaching the height of the canvas also costs the last step.
        do
            grow (1);
        while (! isTooWide() && currentCgFont.getHeight() < (float) canvasHeight);

        grow (-1);
    }

    // Does its work when the text was too wide from the start. At a height of 1 it gives up, even
    // if the text is still too wide.
    while (isTooWide() && currentCgFont.getHeight() > 1)
        grow (-1);

    const auto insertAll = [&] { replace (0, getTotalNumChars(), makeSections (text), text.length()); };
    insertAll();

    // Without room the bottom counts as the canvas height, so nothing is centred.
    if (const auto bottom = hasRoom() ? bottomOfLinesAbove (getLayout(), (float) canvasHeight)
                                      : (float) canvasHeight; bottom < (float) canvasHeight)
    {
        // A text that ends at 60 on a canvas of 100 is lowered by 20. It has to be inserted again,
        // as the sections already made lack the shift.
        currentCgFont.SetBaselineY (((float) canvasHeight - bottom) / 2);
        insertAll();
    }

    undoManager->clearUndoHistory();
    textChanged();
}

//---- Several lines

namespace
{
    struct Line
    {
        juce::String text;
        juce::Font font;
        CgFont cgFont;
    };
}

static float widthOf (const juce::Font& font, const juce::String& text)
{
    return TypefaceGlyphs::getStringWidth (font, text) - tolerance;
}

// Each line takes words as long as it is narrower than the limit. The word that reaches it begins the next line, unless little would
// be left for that.
static juce::StringArray breakIntoLines (const juce::String& text, const juce::Font& font, int limit)
{
    juce::StringArray words, lines;

    for (int start = 0; start < text.length();)
    {
        // A word keeps the blank behind it, so that joined words give back the text: "ab cd"
        // becomes "ab " and "cd".
        const auto blank = text.indexOfChar (start, ' ');
        const auto end = blank < 0 ? text.length() : blank + 1;
        words.add (text.substring (start, end));
        start = end;
    }

    for (int i = 0; i < words.size();)
    {
        // Taking one word unasked makes sure that the loop ends, even if that word alone is wider
        // than the limit.
        auto line = words[i++];

        while (i < words.size() && widthOf (font, line) < (float) limit)
        {
            // With a limit of 400 and a line of 350, a last word of 100 still joins, as 100 is
            // less than 200; the caller then shrinks the line. If 250 were left, the line would
            // end here.
            if (widthOf (font, line + words[i]) >= (float) limit && widthOf (font, words.joinIntoString ({}, i)) >= (float) (limit / 2))
                break;

            line += words[i++];
        }

        lines.add (line.trimEnd());
    }

    return lines;
}

// Breaks the text into lines, sizes each of them by itself to about the same width, and fits the
// height of the box to the result. If that is higher than the canvas, all of it starts again with
// a smaller standard size.
void CgTextEditor::DoYourIntelligence()
{
    const auto text = getText();
    const auto boxWidth = (float) (int) ((float) canvasWidth * 0.7f);

    const auto setBox = [this] (float x, int y, float width, int height)
    {
        SetBoundsForBoundingBox (x, (float) std::max (0, y), width, (float) height, true, false);
    };

    SetZoomValue (1);

    // Smaller and smaller, until the text fits.
    for (int step = 10; step > 0; --step)
    {
        setText ({}, false);
        setBox (5, (canvasHeight - canvasHeight / 2) / 2, boxWidth, canvasHeight / 2);
        // The 30 pixels are room for a line whose last growing step goes past the limit.
        const auto limit = (int) getWordWrapWidth() - 30;

        ResetFontFactors();
        // On a canvas 1080 high the tries begin at 270, 243 and 216 and end at 27, whose result
        // stays even if it is too high. The negative leading lets a line begin 0.3 of its height
        // before the previous one ends.
        setCurrentFont (CgFont (currentCgFont).setHeight ((float) canvasHeight * 0.025f * (float) step).setLeadingFactor (-0.3f));
        notify (spacingWasChanged);

        const auto standard = currentCgFont;
        const auto lines = breakIntoLines (text, currentFont, limit);

        const auto resize = [this] (float by, float leading = 0)
        {
            const auto newHeight = currentCgFont.getHeight() + by, newLeading = currentCgFont.getLeadingFactor() + leading;
            setCurrentFont (CgFont (currentCgFont).setHeight (newHeight).setLeadingFactor (newLeading));
        };

        if (lines.isEmpty())
            break;

        TextSections sized;

        for (int i = 0; i < lines.size(); ++i)
        {
            setCurrentFont (standard);
            const auto isTooWide = [&] { return widthOf (currentFont, lines[i]) >= (float) limit; };
            // Remembered before the font changes: a line that had to shrink must not grow again
            // below.
            const bool shrinks = isTooWide();

            // Each pixel less also draws the line closer to the one above: ten steps take the
            // leading from -0.3 to -0.4.
            while (isTooWide() && currentCgFont.getHeight() > 1)
                resize (-1, -0.01f);

            // An empty line never gets too wide and would grow to the height of the canvas. A
            // single line keeps the standard size; the box is narrowed to it instead.
            while (lines.size() > 1 && ! shrinks && lines[i].isNotEmpty() && ! isTooWide()
                    && currentCgFont.getHeight() < (float) canvasHeight)
                resize (1);

            // A step of a long line can be wider than the room beside it.
            if (widthOf (currentFont, lines[i]) >= getWordWrapWidth())
                resize (-1);

            if (lines.size() == 1 && ! shrinks)
            {
                const auto width = (float) (int) widthOf (currentFont, lines[i]) + 10 + leftIndent + rightIndent;
                setBox ((float) ((int) (boxWidth - width) / 2), (canvasHeight - canvasHeight / 2) / 2, width, canvasHeight / 2);
            }

            // The line break goes before the text of its line and so gets that line's font, not
            // the previous one's.
            for (auto& section : makeSections ((i > 0 ? "\n" : "") + lines[i]))
                sized.push_back (std::move (section));
        }

        replace (0, 0, sized, (int) sized.size());

        // The box becomes as high as the text.
        const auto needed = hasRoom() ? topIndent + getLayout().getBottom() : (float) canvasHeight;
        // Rounded up to tens, but no higher than the canvas: 433 becomes 440.
        const auto height = std::min (canvasHeight, (int) std::ceil (needed / 10) * 10);
        setBox (box.getX(), (canvasHeight - height) / 2, box.getWidth(), height);

        if (needed <= (float) canvasHeight)
            break;
    }

    undoManager->clearUndoHistory();
    textChanged();
}
