/*
 * Sends text and settings of the editor through XML and checks what comes out. Text goes by
 * GetTextElement and SetTextFromTextElement, settings by SaveBatchList and LoadBatchList; xmlOf
 * and read turn the elements into a string and back between the two, as a file would. Two tests
 * load what one editor saved into a second and compare the XML that both save. The others load XML
 * written by hand: too long, numbered wrongly, of the wrong kind or with numbers out of range. The
 * tests share no state, as they build their own editors.
 */
#include <testkit/TestKit.h>
#include <motionstage/text/editor/CgTextEditor.h>

namespace
{
    juce::String xmlOf (const juce::XmlElement& element)
    {
        return element.toString (juce::XmlElement::TextFormat().singleLine().withoutHeader());
    }

    std::unique_ptr<juce::XmlElement> read (const juce::String& xml)
    {
        auto element = juce::parseXML (xml);
        EXPECT_NE (element, nullptr);
        return element;
    }

    struct Editor : CgTextEditor
    {
        Editor()
        {
            setMultiLine (true, true);
            SetFontSize (24.1f, 1, false);
        }
    };
}

TEST (TextStorage, TextsReadBackEqual)
{
    Editor editor;
    editor.insertTextAtCursor (juce::String::fromUTF8 ("A b\n\xea\xb0\x80\xf0\x9f\x98\x80"));
    // The region has to be set first, as the font size below goes to the selected text.
    editor.setHighlightedRegion (1, 3);
    editor.SetFontSizeForSelectedText (100.5f, 2, false, false);
    editor.SetTracking (0.25f, false, false);
    editor.SetKerning (-0.1f, false, false);
    editor.SetLeading (0.5f, false, false);
    editor.SetBaseLine (-7.25f, false, false);
    editor.SetRotation (-30, false, false);
    editor.ReverseGlyphOrder();
    editor.SetJustification (juce::Justification::centred, false);
    editor.SetZoomValue (0.37f);

    const auto stored = editor.GetTextElement();
    // The syllable U+AC00 is 44032, and is stored as a signed number of 16 bits: 44032 - 65536 =
    // -21504.
    EXPECT_EQ (stored->getChildByName ("Section5")->getStringAttribute ("Text"), "-21504");

    Editor other;
    // Loading has to replace a text, not add to it.
    other.setText ("what was there before", false);
    EXPECT_TRUE (other.SetTextFromTextElement (read (xmlOf (*stored)).get()));
    EXPECT_EQ (other.getText(), editor.getText());
    EXPECT_EQ (xmlOf (*other.GetTextElement()), xmlOf (*stored));
    // Compares where the last letter was laid out, which equal XML alone wouldn't prove.
    EXPECT_EQ (other.getLayout().inTextOrder().back().x, editor.getLayout().inTextOrder().back().x);

    // A text without letters is still a valid one: loading it succeeds and empties the editor.
    EXPECT_TRUE (other.SetTextFromTextElement (Editor().GetTextElement().get()));
    EXPECT_TRUE (other.isEmpty());
}

// Each letter is laid out, and takes a kilobyte.
TEST (TextStorage, TextsOfStrangersAreNoLongerThanAnybodyTypes)
{
    Editor editor;
    // One section has 150,000 letters, more than the limit of 100,000 by itself, so the second can
    // add nothing.
    const auto text = "<Section1 Text='" + juce::String::repeatedString ("65,", 150'000) + "'/>";
    EXPECT_TRUE (editor.SetTextFromTextElement (read ("<Sections>" + text + text + "</Sections>").get()));
    EXPECT_EQ (editor.getTotalNumChars(), 100'000);
}

TEST (TextStorage, TextsOfEarlierVersionsAreNumberedAnew)
{
    const auto load = [] (const juce::String& attributes)
    {
        Editor editor;
        editor.SetTextFromTextElement (read ("<Sections " + attributes
                                             + "><Section1 Text='65,32,66' GlyphOrder='0'><CgFont Height='50' HorScale='1'/></Section1>"
                                             "<Section2 Text=''/><Section3 Text='67' GlyphOrder='7'/></Sections>").get());
        // The codes 65, 32, 66 give "A B", the empty section adds nothing, and 67 gives "C".
        EXPECT_EQ (editor.getText(), "A BC");
        EXPECT_EQ (editor.GetCgFontAt (4).getHeight(), 50) << "a section without a font is like the one before";
        return editor.GetCompTextGlyphOrder();
    };

    // Letters count from 0 and the space gets -1. The stored 0 and 7 are too few for three letters
    // and leave a gap, so they are dropped even where the attribute says that letters were
    // rearranged.
    EXPECT_EQ (load ({}), (std::vector { 0, -1, 1, 2 }));
    EXPECT_EQ (load ("HasGlyphReArranging='1'"), (std::vector { 0, -1, 1, 2 })) << "numbers that aren't each there once";
}

TEST (TextStorage, SettingsReadBackEqual)
{
    Editor editor;
    editor.setReturnKeyStartsNewLine (true);
    editor.SetCanvasSize (1920, 1080, false);
    editor.SetZoomValue (0.37f);
    editor.SetBoundsForBoundingBox (10.75f, 20.5f, 176.8f, 90.25f, true, false);
    editor.setIndents (4.25f, 5.5f, 6.75f, false);
    editor.SetBackgroundStatus (imageBackground);
    editor.SetBackGroundColour (juce::Colours::teal);
    editor.setTextToShowWhenEmpty ("Type here", juce::Colours::grey);
    editor.glyphWishes.usePreviewToDraw = false;
    editor.SetEditorMode (CgTextEditor::movingBox);

    const auto stored = editor.SaveBatchList();
    // 13 flags of one digit and 12 commas between them make 25 characters.
    EXPECT_EQ (stored->getStringAttribute ("EditorBools").length(), 25);

    Editor other;
    EXPECT_TRUE (other.LoadBatchList (read (xmlOf (*stored)).get()));
    EXPECT_EQ (xmlOf (*other.SaveBatchList()), xmlOf (*stored));

    // As a list has it that was put by while the user scaled the text: the panel that could take that back isn't open any more.
    editor.SetEditorMode (CgTextEditor::scalingBox);
    EXPECT_TRUE (other.LoadBatchList (editor.SaveBatchList().get()));
    EXPECT_EQ (other.GetEditorMode(), CgTextEditor::textEditing);
}

TEST (TextStorage, OldAndDamagedSettingsAreReadSafely)
{
    // The first two lists differ in their second and thirteenth flags, which decide background and
    // line mode against the status 3; without flags, 3 means imageBackground. A zoom that is no
    // number becomes 1, a width of -5 becomes 800, and 30000 is cut to 6000.
    const struct { const char* xml; BackGroundOptions background; bool isMultiLine; float zoom; int canvasWidth; } cases[]
    {
        { "<EditorSettings EditorBools='0,1,1,1,1,1,0,1,0,0,1,1,1,0' EditorBackGroundStatus='3' ZoomRatio='2'/>", checkerBoardBackground,
          true, 2, 800 },
        { "<EditorSettings EditorBools='0,0,1,1,1,1,0,1,0,0,1,1,0,0' EditorBackGroundStatus='3' ZoomRatio='2'/>", colourBackground,
          false, 2, 800 },
        { "<EditorSettings EditorBackGroundStatus='3' ZoomRatio='nan'><CanvasSize Width='-5' Height='99999999'/></EditorSettings>",
          imageBackground, true, 1, 800 },
        { "<EditorSettings EditorBackGroundStatus='3'><CanvasSize Width='640' Height='480'/></EditorSettings>", imageBackground,
          true, 1, 640 },
        { "<EditorSettings EditorBackGroundStatus='3'><CanvasSize Width='30000' Height='30000'/></EditorSettings>", imageBackground,
          true, 1, 6000 },
    };

    for (const auto& c : cases)
    {
        Editor editor;
        EXPECT_TRUE (editor.LoadBatchList (read (c.xml).get()));
        EXPECT_EQ (editor.GetBackgroundStatus(), c.background) << c.xml;
        EXPECT_EQ (editor.isMultiLine(), c.isMultiLine) << c.xml;
        EXPECT_EQ (editor.GetZoomValue(), c.zoom) << c.xml;
        EXPECT_EQ (editor.getCanvasWidth(), c.canvasWidth) << c.xml;
    }

    Editor editor;
    editor.setText ("kept", false);
    // Null and elements with another tag are refused before anything changes, so the text is still
    // there at the end.
    EXPECT_FALSE (editor.LoadBatchList (nullptr));
    EXPECT_FALSE (editor.LoadBatchList (read ("<Sections/>").get()));
    EXPECT_FALSE (editor.SetTextFromTextElement (nullptr));
    EXPECT_FALSE (editor.SetTextFromTextElement (read ("<EditorSettings/>").get()));
    EXPECT_EQ (editor.getText(), "kept");

    // Numbers that no text has
    editor.SetTextFromTextElement (read ("<Sections><S Text='65,x,,-1,55357'/><S Text='66'><JuceFont Height='nan' Kerning='inf'/>"
                                         "<CgFont Height='1e30' HorScale='-inf' RotationAngle='99999'/></S></Sections>").get());
    // The first section is dropped as a whole, even its valid 65; 55357 is the first half of a
    // surrogate pair without its second.
    EXPECT_EQ (editor.getText(), "B");
    // A single height or scale that isn't finite would spread through the sums of the layout down
    // to its bottom.
    EXPECT_TRUE (std::isfinite (editor.getLayout().getBottom()));
}
