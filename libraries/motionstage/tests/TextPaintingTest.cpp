/*
 * Paints an editor into pictures and judges the text by its pixels: which colour lies on top, what
 * is cut off, and where the ink begins and ends. The editors are set up by one helper with a plain
 * background and an invisible box, so that the letters are nearly all there is to count. Glyphs
 * with pictures are loaded in the background, so tests that use them paint once, wait for the
 * cache, and paint again.
 */
#include <motionstage/text/editor/CgTextEditor.h>
#include <toolkit/ColoursAreTaken.h>
#include "GlyphFonts.h"

namespace
{
    // Shows outlines, as a face without pictures does.
    std::unique_ptr<CgTextEditor> editorWith (const juce::String& text, float size = 100,
                                              const juce::Font& typeface = { "DejaVu Sans Mono", 100, juce::Font::bold })
    {
        // The typeface and the CgFont must have the same height, as one is the source of the
        // other's outlines. Both are applied before the text is inserted.
        const auto font = typeface.withHeight (size);
        CgFont cgFont (TypeFaceCache::GetFromFont (font));
        cgFont.setHeight (size);

        auto editor = std::make_unique<CgTextEditor>();
        editor->setBounds (0, 0, 400, 300);
        editor->SetCanvasSize (400, 300, false);
        editor->setMultiLine (true, true);
        editor->ResetBoundingBoxToFitCanvas (false);
        editor->SetBBoxVisibility (false);
        editor->applyFontToAllText (font, cgFont, false);
        editor->SetBackGroundColour (juce::Colours::white);
        editor->SetBackgroundStatus (colourBackground);
        editor->glyphWishes.skipDraftImages = true;
        editor->insertTextAtCursor (text);
        return editor;
    }

    // Only pixels of exactly this colour count; the blended ones at the edges of letters don't.
    // The area must lie within the image.
    int count (const juce::Image& image, juce::Colour colour, juce::Rectangle<int> area)
    {
        int pixels = 0;

        for (int y = area.getY(); y < area.getBottom(); ++y)
            for (int x = area.getX(); x < area.getRight(); ++x)
                pixels += image.getPixelAt (x, y) == colour ? 1 : 0;

        return pixels;
    }
}

TEST (TextPainting, GlyphsLieOverEachOtherInTheirOrder)
{
    auto editor = editorWith ({});
    // The colour applies to what is inserted after it, so the first "H" stays red when blue is
    // chosen for the second.
    editor->setColour (CgTextEditor::textColourId, juce::Colours::red);
    editor->insertTextAtCursor ("H");
    editor->setColour (CgTextEditor::textColourId, juce::Colours::blue);
    editor->insertTextAtCursor ("H");

    // So close that they cover each other
    const auto width = editor->getLayout().inTextOrder()[0].right;
    editor->setHighlightedRegion (0, 1);
    // Tracking is a share of the font height, which is 100. A letter 60 wide would get -0.6, which
    // is -60 pixels and puts the second "H" right onto the first.
    editor->SetTracking (-width / 100, false, false);
    // Ends the selection, whose highlight would change the colours to be counted.
    editor->setCaretPosition (0);

    const auto all = editor->getLocalBounds();
    const auto above = test::picture (*editor, "text-blue-on-top");
    EXPECT_EQ (count (above, juce::Colours::red, all), 0);
    EXPECT_GT (count (above, juce::Colours::blue, all), 500);

    editor->ReverseGlyphOrder();
    EXPECT_EQ (count (test::picture (*editor), juce::Colours::blue, all), 0);
}

TEST (TextPainting, TextIsCutOffAtItsBoxAndSaysSo)
{
    auto editor = editorWith ("HHH HHH", 60);
    const juce::Rectangle<int> box (20, 30, 150, 60);
    EXPECT_FALSE (editor->textOverflows());
    // The box has room for one line of height 60. The second word no longer fits beside the first
    // and is wrapped below the box.
    editor->SetBoundsForBoundingBox (20, 30, 150, 60, true, false);
    EXPECT_TRUE (editor->textOverflows());

    const auto picture = test::picture (*editor, "text-in-box");
    const auto inside = count (picture, juce::Colours::black, box);
    EXPECT_GT (inside, 300);
    // As many black pixels in the whole picture as in the box means that there are none outside.
    EXPECT_EQ (count (picture, juce::Colours::black, editor->getLocalBounds()), inside);
}

TEST (TextPainting, OnlyChangesLayTheTextOutAnew)
{
    auto editor = editorWith ("some words");
    // The address stands for the layout itself: a new one would be another object. Selection,
    // caret and zoom change only the painting, and the pictures in between give the editor
    // occasion to lay out again.
    const auto* layout = &editor->getLayout();
    const auto before = test::picture (*editor);

    editor->setHighlightedRegion (2, 5);
    const auto selected = test::picture (*editor);
    EXPECT_NE (selected.getPixelAt (200, 60), before.getPixelAt (200, 60));
    editor->setCaretPosition (1);
    editor->SetZoomValue (0.5f);
    test::picture (*editor);
    EXPECT_EQ (&editor->getLayout(), layout);
}

TEST (TextPainting, ShowsLettersInTheirOwnColoursWhileOneIsTaken)
{
    auto editor = editorWith ({});
    editor->SetBackGroundColour (juce::Colours::black);
    editor->insertTextAtCursor ("Hg.");
    editor->setHighlightedRegion (0, 0);
    // Paints anew with each call and looks at one pixel within the text.
    const auto coloursOf = [&] { return test::picture (*editor).getPixelAt (60, 60); };
    const auto plain = coloursOf();
    editor->setHighlightedRegion (0, 3);
    EXPECT_NE (coloursOf(), plain);

    // Works as long as it lives, here to the end of the test. The letters are still selected, but
    // must look as they did without the selection.
    const ColoursAreTaken now;
    EXPECT_EQ (coloursOf(), plain);
}

TEST (TextPainting, TakesFewerPixelsWhenMemoryIsShort)
{
    // Fails like an effect that runs out of memory on any canvas wider than 100 pixels. The text
    // can only appear if the editor tries again with a smaller one.
    struct Greedy : Effect
    {
        Greedy() : Effect ({ "Greedy", "Greedy" }) {}

        void render (Canvas& canvas, const FrameContext&) override
        {
            if (canvas.getWidth() > 100)
                throw std::bad_alloc();
        }
    };

    auto editor = editorWith ("Hg.");
    editor->AddEffect (std::make_unique<Greedy>(), -1);
    EXPECT_NE (test::picture (*editor).getPixelAt (60, 60), juce::Colours::white);
}

TEST (TextPainting, PicturesOfGlyphsStandWhereTheirOutlinesDo)
{
    const test::GlyphScene scene;
    // Draws the same text from pictures or from outlines and returns the bounds of its bright
    // pixels. Everything but the face is the same, so any difference comes from the glyphs.
    const auto inkOf = [&] (bool withPictures, int rotation)
    {
        auto editor = editorWith ({});
        const auto font = test::dejaVu.withHeight (100);
        CgFont cgFont (withPictures ? scene.face() : TypeFaceCache::GetFromFont (font));
        cgFont.setHeight (100);
        editor->applyFontToAllText (font, cgFont, false);
        editor->SetBackGroundColour (juce::Colours::black);
        editor->setColour (CgTextEditor::textColourId, juce::Colours::white);
        editor->insertTextAtCursor ("Hg.");
        editor->setHighlightedRegion (0, 3);
        editor->SetRotation (rotation, false, false);
        editor->setCaretPosition (0);
        // The first painting asks for the glyphs. Once the cache has finished, the editor is told
        // of a change so that the second painting shows them.
        test::picture (*editor);
        EXPECT_TRUE (test::pumpUntil ([] { return LYGlyphCache::GetInstance().IsRenderingCompleted(); }));
        editor->EffectValueChanged();

        const auto picture = test::picture (*editor, withPictures ? "text-as-pictures" : "text-as-outlines");
        juce::RectangleList<int> ink;

        for (int y = 0; y < picture.getHeight(); ++y)
            for (int x = 0; x < picture.getWidth(); ++x)
                if (picture.getPixelAt (x, y).getBrightness() > 0.5f)
                    ink.addWithoutMerging ({ x, y, 1, 1 });

        return ink.getBounds();
    };

    const auto outlines = inkOf (false, 0), pictures = inkOf (true, 0);
    EXPECT_NEAR (pictures.getX(), outlines.getX(), 2);
    EXPECT_NEAR (pictures.getY(), outlines.getY(), 2);
    EXPECT_NEAR (pictures.getRight(), outlines.getRight(), 2);
    EXPECT_NEAR (pictures.getBottom(), outlines.getBottom(), 2);
    // Turned glyphs must cover another area, or the rotation would have been lost on the way to
    // the pictures.
    EXPECT_NE (inkOf (true, 45), pictures);
}

TEST (TextPainting, LettersMayBeThousandsOfTimesLargerThanTheirFontSays)
{
    juce::MemoryOutputStream zip;
    juce::Base64::convertFromBase64 (zip, "H4sIAAAAAAACA21QS2oCQRB93Q75SH4HCDgLFzmBuAhidu4SQpZCaMw4s5gxQQwYiNDg1lN4Bg+QuUmWWWSbfV7VtIOIVVTx"
                                     "Xn1ef2AAnMCjAYwK94bKVoybNP8YB75hdLPEvQT+y+hkLFTUtJnaWTGbBz4Q1fx1tO0/MJ0Vbh70zZApnrgiCfyT6UkA79GU"
                                     "WZxr4zqcJ7eMAXuv2JS+9D06jpWql37BpnSABZbK1/2e//4CWn2pqoqpBJ8vb/+Axg/2rFaWX7Fhut6r583emt3VDtZVbqlj"
                                     "Du6IRejwxSY6ZfdKDlBscUFW4WinfqT4Do4eY4B3pEjwyEiJc1an/w3rnmLQAQAA");
    // The stream reads from the memory of zip without a copy, so zip has to outlive it.
    juce::MemoryInputStream in (zip.getData(), zip.getDataSize(), false);
    juce::GZIPDecompressorInputStream font (&in, false, juce::GZIPDecompressorInputStream::gzipFormat);
    const auto folder = test::temporaryFolder();
    // The file stream is closed at the end of the statement, so the font is complete on disk when
    // the folder is scanned.
    juce::FileOutputStream (folder.getChildFile ("Huge.ttf")).writeFromInputStream (font, -1);
    juce::Typeface::scanFolderForFonts (folder);
    ASSERT_TRUE (juce::Font::findAllTypefaceNames().contains ("Aaa Huge"));

    const auto editor = editorWith ("ABC", 100, { "Aaa Huge", 100, juce::Font::plain });
    EXPECT_TRUE (editor->GetRenderedImageWithZoom (false).isValid());
    // However large the font claims its letters to be, the size stored for its face must stay
    // below 65,536.
    EXPECT_LT (editor->GetCgFont().GetFontFace()->getData().getMaximumSize().x, 1 << 16);
}
