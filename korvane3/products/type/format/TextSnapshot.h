// How a text lies on its canvas, so that what was only tried can be taken back: not by the inverse of what was done, since sizes are
// rounded on the way.
#pragma once

#include <motionstage/text/CgTextEditor.h>

struct TextSnapshot
{
    explicit TextSnapshot (const CgTextEditor& editor)
        : letters (editor.GetCopyOfTextData()), width (editor.getCanvasWidth()), height (editor.getCanvasHeight()), box (boxOf (editor)), font (editor.GetCgFont())
    {
        editor.GetIndents (left, right, top);
    }

    void restoreLetters (CgTextEditor& editor) const
    {
        const auto selection = editor.getSelection();
        editor.LoadTextData (letters);

        if (! selection.isEmpty())
            editor.setHighlightedRegion (selection.getStart(), selection.getLength());
    }

    void restore (CgTextEditor& editor) const
    {
        if (editor.getCanvasWidth() != width || editor.getCanvasHeight() != height)
            editor.SetCanvasSize (width, height, true);

        restoreLetters (editor);
        setBox (editor, box);
        editor.setIndents (left + 1, right, top, false);    // the top alone would count as no change
        editor.setIndents (left, right, top, false);
        editor.setFont (editor.getFont(), font);
    }

    static juce::Rectangle<float> boxOf (const CgTextEditor& editor)
    {
        return { editor.GetBoundingBoxX(), editor.GetBoundingBoxY(), editor.GetBoundingBoxWidth(), editor.GetBoundingBoxHeight() };
    }

    static void setBox (CgTextEditor& editor, juce::Rectangle<float> place)
    {
        editor.SetBoundsForBoundingBox (place.getX(), place.getY(), place.getWidth(), place.getHeight(), true, false);
    }

    TextSections letters;
    int width, height;                             // of the canvas
    juce::Rectangle<float> box;
    float left, right, top;                        // margins
    CgFont font;                                   // of what is typed next
};
