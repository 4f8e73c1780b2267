/*
 * Checks how an editor sizes and centres text on its canvas, and how long text is broken into
 * lines that fit. The tests build their editor with canvasWith, call one of the layout methods and
 * then compare the layout, font height and baseline that the editor reports with values worked out
 * from the canvas size.
 */
#include <testkit/TestKit.h>
#include <motionstage/packages/FontPackage.h>
#include <motionstage/text/editor/CgTextEditor.h>

static std::unique_ptr<CgTextEditor> canvasWith (const juce::String& text)
{
    auto editor = std::make_unique<CgTextEditor>();
    editor->setMultiLine (true, true);
    editor->SetCanvasSize (800, 600, false);
    editor->ResetBoundingBoxToFitCanvas (false);
    editor->setText (text, false);
    return editor;
}

// Lines count from 0, so the line of the last character plus one is their number. Empty text has
// no last character to ask.
static int lineCount (const CgTextEditor& editor)    { return editor.isEmpty() ? 0 : editor.getLayout().inTextOrder().back().line + 1; }

TEST (AutomaticLayouts, OneLineFillsTheWidthInTheMiddle)
{
    const auto editor = canvasWith ("  Korvane titles ");
    editor->AutoFitText (juce::Justification::left);
    EXPECT_EQ (editor->getText(), "Korvane titles");
    EXPECT_EQ (lineCount (*editor), 1);

    const auto width = editor->getLayout().inTextOrder().back().right, height = editor->GetCgFont().getHeight();
    EXPECT_LT (width, 800);
    EXPECT_GT (width * (height + 1) / height, 800) << "one pixel more would be too wide";
    EXPECT_NEAR (editor->GetCgFontAt (1).GetBaselineY(), (600 - height) / 2, 0.01f);

    // A short word grows no higher than the canvas, and in no room at all everything ends.
    const auto narrow = canvasWith ("i");
    narrow->AutoFitText (juce::Justification::left);
    EXPECT_EQ (narrow->GetCgFont().getHeight(), 599);

    // Nor does it shrink without need on a canvas that is lower than the first size.
    narrow->SetCanvasSize (800, 200, false);
    narrow->AutoFitText (juce::Justification::left);
    EXPECT_EQ (narrow->GetCgFont().getHeight(), 256);

    // The two indents of 400 use up the whole width of 800, so the search has to stop at size 1.
    narrow->setIndents (400, 400, 10, false);
    narrow->AutoFitText (juce::Justification::left);
    EXPECT_EQ (narrow->GetCgFont().getHeight(), 1);
}

TEST (AutomaticLayouts, ASampleStandsInTheMiddleWhereverItsTextStood)
{
    const auto editor = canvasWith ("Grand Opening");
    editor->setIndents (40, 40, 130, false);
    FontPackage::layOutSample (*editor, "Aa", 400, 300);
    const auto top = editor->getTextOrigin().y + editor->GetCgFontAt (1).GetBaselineY();
    EXPECT_NEAR (top, (300 - editor->GetCgFont().getHeight()) / 2, 10.01f);
}

TEST (AutomaticLayouts, LongTextsBecomeBlocksThatFitTheCanvas)
{
    juce::String longText;

    for (int i = 0; i < 60; ++i)
        longText << "many words in a long text ";

    for (const auto& text : { juce::String ("Hi"), juce::String ("Titles for films and much more"), longText })
    {
        const auto editor = canvasWith (text);
        editor->DoYourIntelligence();
        // Line breaks may replace spaces, but no other character may get lost.
        EXPECT_EQ (editor->getText().removeCharacters (" \n"), text.removeCharacters (" "));
        EXPECT_FALSE (editor->textOverflows()) << text.substring (0, 30);
        EXPECT_LE (editor->GetBoundingBoxY() + editor->GetBoundingBoxHeight(), 600);
        // Two line breaks make three lines; if a line wrapped by itself, the layout would report a
        // fourth.
        EXPECT_EQ (lineCount (*editor), 1 + editor->getText().length() - editor->getText().removeCharacters ("\n").length())
            << "no line wraps again";
    }

    const auto empty = canvasWith ({});
    empty->DoYourIntelligence();
    EXPECT_TRUE (empty->isEmpty());
}
