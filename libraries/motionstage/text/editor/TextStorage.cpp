// The two elements in which items and batch lists keep a text and its editor's settings. Earlier versions wrote them too: names, order
// and forms stay.
#include <motionstage/maths/NumberText.h>
#include <motionstage/text/GlyphStack.h>
#include <motionstage/text/editor/CgTextEditor.h>

// Writes an editor's text and its settings to XML and reads them back, each by its own pair of
// methods. The small helpers fix the forms of numbers, colours and characters, so writing and
// reading have to change together. A text is loaded by setting the editor's current font and
// colour for each stored element and then making sections from its characters; the finished list
// replaces the old text at the end. Both loaders return false and change nothing if the element is
// null or has another tag.
static void setNumber (juce::XmlElement& element, const char* name, float value)
{
    element.setAttribute (name, NumberText::of (value));
}

// Limits what is read to 100000 either way, so an absurd number in a file can't get into sizes and
// positions.
static float getNumber (const juce::XmlElement& element, const char* name, double missing = 0)
{
    return (float) juce::jlimit (-100000.0, 100000.0, NumberText::attribute (element, name, missing));
}

static juce::Colour getColour (const juce::XmlElement& element, const char* name, juce::Colour missing)
{
    return element.hasAttribute (name) ? juce::Colour::fromString (element.getStringAttribute (name)) : missing;
}

//---- Characters are stored as the signed codes of UTF-16: "65,66"

static juce::String toCodes (const juce::String& text)
{
    juce::StringArray codes;

    // The cast to 16 signed bits makes units from 0x8000 on negative: 0xD83D is written as -10179.
    // A character outside the basic plane becomes two codes.
    for (const auto* unit = text.toUTF16().getAddress(); *unit != 0; ++unit)
        codes.add (juce::String ((int) (int16_t) *unit));

    return codes.joinIntoString (",");
}

static juce::String fromCodes (const juce::String& list)
{
    std::vector<juce::CharPointer_UTF16::CharType> units;

    // Empty tokens and those that aren't numbers read as 0 and are skipped, as a zero would end
    // the string early: "65,,x,66" gives "AB".
    for (const auto& code : juce::StringArray::fromTokens (list, ",", {}))
        if (const auto unit = (int16_t) code.getIntValue(); unit != 0)
            units.push_back (unit);

    units.push_back (0);
    // Takes the size in bytes, including the closing zero. If the units aren't valid UTF-16, such
    // as half of a surrogate pair, the whole list gives an empty text.
    return juce::CharPointer_UTF16::isValidString (units.data(), (int) (units.size() * sizeof (units[0])))
               ? juce::String (juce::CharPointer_UTF16 (units.data()))
               : juce::String();
}

//---- Text

std::unique_ptr<juce::XmlElement> CgTextEditor::GetTextElement() const
{
    auto element = std::make_unique<juce::XmlElement> ("Sections");
    element->setAttribute ("Justification", justification.getFlags());
    element->setAttribute ("HasGlyphReArranging", 1);
    element->setAttribute ("MaxGlyphOrder", getMaxGlyphOrder());

    constexpr int longestName = 100;

    for (int i = getTotalNumChars(); --i >= 0;)    // from the last on: to add one behind the others, all are gone through
    {
        // The index runs over characters, so this relies on there being a section for each of
        // them.
        const auto& section = *sections[(size_t) i];
        const auto& cgFont = section.getCgFont();

        // The element created here belongs to its parent once it is prepended. Names count from 1,
        // so the finished list starts with Section1.
        auto& stored = *new juce::XmlElement ("Section" + juce::String (i + 1));
        element->prependChildElement (&stored);
        stored.setAttribute ("Text", toCodes (section.getAllText()));
        stored.setAttribute ("GlyphOrder", section.glyphOrder);
        stored.setAttribute ("SectionColour", section.colour.toString());

        auto& juceFont = *stored.createNewChildElement ("JuceFont");
        juceFont.setAttribute ("StyleFlag", section.getFont().getStyleFlags());
        setNumber (juceFont, "Height", section.getFont().getHeight());
        juceFont.setAttribute ("Typeface", section.getFont().getTypefaceName().substring (0, longestName));    // beside each letter
        setNumber (juceFont, "Kerning", section.getFont().getExtraKerningFactor());

        auto& glyphFont = *stored.createNewChildElement ("CgFont");
        setNumber (glyphFont, "Height", cgFont.getHeight());
        setNumber (glyphFont, "HorScale", cgFont.getHorizontalScale());
        setNumber (glyphFont, "Tracking", cgFont.getTrackingFactor());
        setNumber (glyphFont, "Leading", cgFont.getLeadingFactor());
        setNumber (glyphFont, "Kerning", cgFont.getExtraKerningFactor());
        setNumber (glyphFont, "Baseline", cgFont.GetBaselineY());
        glyphFont.setAttribute ("RotationAngle", cgFont.GetRotationAngle());
    }

    return element;
}

bool CgTextEditor::SetTextFromTextElement (const juce::XmlElement* element)
{
    if (element == nullptr || ! element->hasTagName ("Sections"))
        return false;

    TextSections loaded;

    // Children are taken in the order in which they are stored; the numbers in their names aren't
    // looked at.
    for (const auto* stored : element->getChildIterator())
    {
        // Typefaces aren't taken from here: those of the text are chosen by whoever loads it.
        if (const auto* glyphFont = stored->getChildByName ("CgFont"))
        {
            // Starts from the face of the current font, and only the measures come from the file.
            // The remainder keeps its sign: 750 degrees become 30, and -450 become -90.
            CgFont font (currentCgFont.GetFontFace());
            font.setHeight (getNumber (*glyphFont, "Height"))
                .setHorizontalScale (getNumber (*glyphFont, "HorScale"))
                .setTrackingFactor (getNumber (*glyphFont, "Tracking"))
                .setLeadingFactor (getNumber (*glyphFont, "Leading"))
                .setExtraKerningFactor (getNumber (*glyphFont, "Kerning"))
                .SetBaselineY (getNumber (*glyphFont, "Baseline"))
                .SetRotationAngle (glyphFont->getIntAttribute ("RotationAngle") % 360);
            // makeSections below is given only the characters, so font and colour have to be set
            // in the editor first. They stay as the last stored element left them.
            setCurrentFont (font);
        }

        // Older texts can be measured by another height than they are drawn with.
        if (const auto* juceFont = stored->getChildByName ("JuceFont"))
        {
            // A missing height reads as 0 and is raised to 1.
            currentFont.setHeight (std::max (1.0f, getNumber (*juceFont, "Height")));
            currentFont.setExtraKerningFactor (getNumber (*juceFont, "Kerning"));
        }

        setColour (textColourId, getColour (*stored, "SectionColour", findColour (textColourId)));

        // Twice as many as can be typed. A stranger's could take hours and all memory.
        constexpr int most = 100'000, longestCode = 7;

        // The longest code with its comma, "-32768,", has 7 characters, so the part kept has room
        // for 100,000 codes of any length. Cutting the list before it is parsed also bounds the
        // work of parsing.
        for (auto& section : makeSections (fromCodes (stored->getStringAttribute ("Text").substring (0, most * longestCode))))
        {
            // The limit holds for the whole text, as all stored elements add to the same list.
            if (loaded.size() >= most)
                break;

            // All sections made from one stored element get the same order, or -1 if none is
            // stored.
            section->glyphOrder = stored->getIntAttribute ("GlyphOrder", -1);
            loaded.push_back (std::move (section));
        }
    }

    justification = element->getIntAttribute ("Justification", juce::Justification::left);

    // Texts without this mark have no order of their own, so they are numbered in text order,
    // which replaces what was read above.
    if (! element->getBoolAttribute ("HasGlyphReArranging"))
        GlyphStack::numberInTextOrder (loaded);

    setSections (std::move (loaded));
    return true;
}

//---- Settings

std::unique_ptr<juce::XmlElement> CgTextEditor::SaveBatchList() const
{
    auto element = std::make_unique<juce::XmlElement> ("EditorSettings");
    juce::String flags;
    auto atRest = settings;    // who only looks at a text changes nothing of it
    atRest.menuActive = atRest.wasFocused = atRest.caretFlashState = false;

    // The flags are stored without names, so their order in Settings::stored is part of the
    // format. LoadBatchList finds them by the same index.
    for (const auto flag : Settings::stored)
        flags << (atRest.*flag ? "1," : "0,");

    // The preview flag comes last: the flags on, off, on with the preview on would give "1,0,1,1".
    element->setAttribute ("EditorBools", flags + (glyphWishes.usePreviewToDraw ? "1" : "0"));

    auto& colours = *element->createNewChildElement ("EditorColours");
    colours.setAttribute ("TextOnEmptyColour", colourForTextWhenEmpty.toString());
    colours.setAttribute ("CheckerColour1", background.checkerColour1.toString());
    colours.setAttribute ("CheckerColour2", background.checkerColour2.toString());
    colours.setAttribute ("BGColour", background.colour.toString());
    colours.setAttribute ("OnScreenClearColour", onScreenClearColour.toString());

    auto& canvas = *element->createNewChildElement ("CanvasSize");
    canvas.setAttribute ("Width", canvasWidth);
    canvas.setAttribute ("Height", canvasHeight);

    auto& bounds = *element->createNewChildElement ("BoundingBox");
    setNumber (bounds, "X", box.getX());
    setNumber (bounds, "Y", box.getY());
    setNumber (bounds, "Width", box.getWidth());
    setNumber (bounds, "Height", box.getHeight());

    setNumber (*element, "LeftIndent", leftIndent);
    setNumber (*element, "TopIndent", topIndent);
    setNumber (*element, "RightIndent", rightIndent);
    element->setAttribute ("TextOnEmpty", textToShowWhenEmpty);
    element->setAttribute ("AllowedCharacters", allowedCharacters);
    element->setAttribute ("Justification", justification.getFlags());
    element->setAttribute ("EditorMode", editorMode);
    setNumber (*element, "ZoomRatio", zoomFactor);
    element->setAttribute ("EditorBackGroundStatus", background.status);
    return element;
}

bool CgTextEditor::LoadBatchList (const juce::XmlElement* element)
{
    if (element == nullptr || ! element->hasTagName ("EditorSettings"))
        return false;

    const auto bools = element->getStringAttribute ("EditorBools");
    const auto values = juce::StringArray::fromTokens (bools, ",", {});
    // Values missing at the end count as on, so a shorter list from a file switches on the flags
    // it doesn't have.
    const auto isSet = [&values] (int index) { return index >= values.size() || values[index].getIntValue() > 0; };
    constexpr auto flagCount = (int) Settings::stored.size();

    for (int i = 0; i < flagCount; ++i)
        settings.*Settings::stored[(size_t) i] = isSet (i);

    // An older form had one more value, for the background.
    const bool isOldForm = bools.length() == 27;
    // 27 characters are 14 values of one digit with 13 commas. In that form the value for the
    // background comes right after the flags and moves the preview flag one further.
    glyphWishes.usePreviewToDraw = isSet (flagCount + (isOldForm ? 1 : 0));
    background.status = isOldForm ? values[flagCount].getIntValue() == 1 ? checkerBoardBackground : colourBackground
                                  : (BackGroundOptions) element->getIntAttribute ("EditorBackGroundStatus");

    // A colour that isn't stored keeps the value the editor has now.
    if (const auto* colours = element->getChildByName ("EditorColours"))
    {
        colourForTextWhenEmpty = getColour (*colours, "TextOnEmptyColour", colourForTextWhenEmpty);
        background.checkerColour1 = getColour (*colours, "CheckerColour1", background.checkerColour1);
        background.checkerColour2 = getColour (*colours, "CheckerColour2", background.checkerColour2);
        background.colour = getColour (*colours, "BGColour", background.colour);
        onScreenClearColour = getColour (*colours, "OnScreenClearColour", onScreenClearColour);
    }

    const auto zoom = getNumber (*element, "ZoomRatio");
    // A missing, zero or negative zoom becomes 1, as a canvas can't be shown at such a scale.
    zoomFactor = zoom > 0 ? zoom : 1;

    if (const auto* canvas = element->getChildByName ("CanvasSize"))
    {
        const auto width = canvas->getIntAttribute ("Width"), height = canvas->getIntAttribute ("Height");

        // Unless both sides are positive, the canvas keeps its present size.
        if (width > 0 && height > 0)
            SetCanvasSize (width, height, true);
    }

    // Unlike the colours, indents and texts that are missing don't keep their values: they become
    // 0 or empty.
    leftIndent = getNumber (*element, "LeftIndent");
    topIndent = getNumber (*element, "TopIndent");
    rightIndent = getNumber (*element, "RightIndent");
    textToShowWhenEmpty = element->getStringAttribute ("TextOnEmpty");
    allowedCharacters = element->getStringAttribute ("AllowedCharacters");
    justification = element->getIntAttribute ("Justification");

    if (const auto* bounds = element->getChildByName ("BoundingBox"))
        SetBoundsForBoundingBox (getNumber (*bounds, "X"), getNumber (*bounds, "Y"), getNumber (*bounds, "Width"),
                                 getNumber (*bounds, "Height"), true, true);

    const auto mode = element->getIntAttribute ("EditorMode");
    SetEditorMode (mode == movingBox || mode == panning ? (TextEditorMode) mode : textEditing);    // the others belong to open panels
    setCaretPosition (0);
    // Zoom, indents and background may all have changed, so the old text picture is dropped as
    // well.
    repaintText();
    return true;
}
