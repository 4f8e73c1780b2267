// Fonts of the characters of an editor, and the order in which they are stacked.
#include <motionstage/text/GlyphStack.h>
#include <motionstage/text/TypefaceGlyphs.h>
#include <motionstage/text/editor/CgTextEditor.h>
#include <motionstage/text/glyphs/QFontFace.h>
#include <rasterdeck/CgRandom.h>

static float added (float old, float value, bool relative, float limit)
{
    // The limit holds in both directions and for absolute values too: 0.9 plus 0.3 with a limit of
    // 1 gives 1.
    return juce::jlimit (-limit, limit, relative ? old + value : value);
}

juce::Font CgTextEditor::matching (juce::Font font, const CgFont& cgFont)
{
    // Keeps the typeface of the JUCE font and takes the measures from the other one, so that the
    // pair agrees. JUCE knows a single kerning factor, so both kinds of spacing are summed:
    // tracking 0.1 and kerning 0.05 give 0.15.
    font.setHeight (cgFont.getHeight());
    font.setHorizontalScale (cgFont.getHorizontalScale());
    font.setExtraKerningFactor (cgFont.getTrackingFactor() + cgFont.getExtraKerningFactor());
    return font;
}

void CgTextEditor::setCurrentFont (const CgFont& font)
{
    // The typeface of currentFont stays. Whoever wants another one must assign currentFont before
    // calling this.
    currentCgFont = font;
    currentFont = matching (currentFont, currentCgFont);
}

void CgTextEditor::takeFontFromCaret()
{
    // Typing continues with the format of the character before the caret, or of the first one if
    // the caret is at 0. In an empty text the current font stays, but without spacing, shift or
    // angle from characters that are gone.
    auto font = isEmpty() ? CgFont (currentCgFont)
                                .setLeadingFactor (0)
                                .setTrackingFactor (0)
                                .setExtraKerningFactor (0)
                                .SetBaselineY (0)
                                .SetRotationAngle (0)
                          : GetCgFontAt (std::max (1, caretPosition));

    if (pluginFlags == 0)
        font.SetRotationAngle (0);

    setCurrentFont (font);
}

// Other fonts for characters that stay.
struct CgTextEditor::FormatAction : juce::UndoableAction
{
    using Fonts = std::vector<std::pair<juce::Font, CgFont>>;

    FormatAction (CgTextEditor& owner, int index, Fonts newFonts) : editor (owner), start (index), fonts (std::move (newFonts)) {}

    bool perform() override
    {
        // Exchanges the fonts of the sections with the stored ones, so each run reverses the one
        // before and the action always holds the set that is not in use. It changes no text, so
        // the positions from start onwards fit as long as steps are undone and redone in their
        // order.
        auto& all = editor.change();

        for (auto i = (size_t) start; auto& font : fonts)
        {
            auto& section = *all[i++];
            // A copy, because setFont() overwrites what the section has.
            auto old = std::pair (section.getFont(), section.getCgFont());
            section.setFont (font.first, font.second, editor.passwordCharacter);
            font = std::move (old);
        }

        editor.repaintText();
        return true;
    }

    bool undo() override             { return perform(); }      // the fonts were exchanged
    int getSizeInUnits() override    { return (int) fonts.size() + 16; }

    CgTextEditor& editor;
    const int start;
    Fonts fonts;
};

bool CgTextEditor::changeFonts (juce::Range<int> range, const std::function<void (CgFont&)>& changeFont, bool undoably)
{
    // Returns false if no character lies in the range, which tells callers to fall back on the
    // current font. That font is not changed here.
    const auto characters = range.getIntersectionWith ({ 0, getTotalNumChars() });

    if (characters.isEmpty())
        return false;

    FormatAction::Fonts fonts;

    // Calls changeFont once per character in text order, on copies; the sections change when the
    // action is performed. applyRandom() needs that order to give the same numbers to the same
    // characters.
    for (auto i = characters.getStart(); i < characters.getEnd(); ++i)
    {
        const auto& section = *sections[(size_t) i];
        auto font = section.getCgFont();
        changeFont (font);
        fonts.emplace_back (matching (section.getFont(), font), font);
    }

    auto action = std::make_unique<FormatAction> (*this, characters.getStart(), std::move (fonts));
    // The undo manager takes over the action. Without undoing, it runs once and is deleted at the
    // end of this method.
    return undoably ? undoManager->perform (action.release()) : action->perform();
}

//---- Size and spacing

void CgTextEditor::SetFontSize (float size, float horizontalScale, bool sendNotification)
{
    // Concerns what is typed next; characters already there keep their size, selected or not.
    setCurrentFont (CgFont (currentCgFont).setHeight (size).setHorizontalScale (horizontalScale));

    if (sendNotification)
        notify (sizeWasChanged);
}

void CgTextEditor::SetFontSizeForSelectedText (float size, float horizontalScale, bool relative, bool sendNotification)
{
    const auto changeSize = [&] (CgFont& font)
    {
        if (! relative)
        {
            font.setHeight (size).setHorizontalScale (horizontalScale);
            return;
        }

        // The rounded value only decides whether a limit is passed; fractions are kept. If
        // largestSize were 300, a sum of 300.5 would stay, as its whole part is 300, but 301.2
        // would become 300. The horizontal scale is left alone in relative changes.
        const auto whole = std::floor (font.getHeight() + size);
        font.setHeight (whole > largestSize ? largestSize : whole < smallestSize ? smallestSize : font.getHeight() + size);
    };

    if (! changeFonts (selection, changeSize))
        return;

    // The current font follows the changed characters, so that what is typed next matches them.
    takeFontFromCaret();

    if (sendNotification)
        notify (sizeWasChanged);
}

void CgTextEditor::SetLeading (float value, bool relative, bool sendNotification)
{
    // Without selected characters the value goes to the current font directly. currentFont need
    // not follow, as matching() doesn't read the leading.
    if (! changeFonts (selection, [&] (CgFont& font) { font.setLeadingFactor (added (font.getLeadingFactor(), value, relative, 1)); }))
        currentCgFont.setLeadingFactor (relative ? currentCgFont.getLeadingFactor() + value : value);
    else if (sendNotification)
        notify (spacingWasChanged);
}

void CgTextEditor::SetTracking (float value, bool relative, bool sendNotification)
{
    if (changeFonts (selection, [&] (CgFont& font) { font.setTrackingFactor (added (font.getTrackingFactor(), value, relative, 1)); }))
        takeFontFromCaret();
    else
        setCurrentFont (CgFont (currentCgFont).setTrackingFactor (relative ? currentCgFont.getTrackingFactor() + value : value));

    if (sendNotification)
        notify (spacingWasChanged);
}

void CgTextEditor::SetKerning (float value, bool relative, bool sendNotification)
{
    // Without a selection it is the space between the two characters beside the caret.
    const auto range = selection.isEmpty() ? juce::Range<int> (caretPosition - 1, caretPosition) : selection;

    // With the caret at 3 the character at index 2 gets the value. With the caret at 0 the range
    // starts at -1, is cut down to nothing, and no font changes.
    if (changeFonts (range, [&] (CgFont& font) { font.setExtraKerningFactor (added (font.getExtraKerningFactor(), value, relative, 1)); }))
        takeFontFromCaret();

    if (sendNotification)
        notify (spacingWasChanged);
}

void CgTextEditor::SetBaseLine (float value, bool relative, bool sendNotification)
{
    // Both the current font and the selection are changed, so the result of changeFonts() doesn't
    // matter here: an empty selection leaves just the first.
    currentCgFont.SetBaselineY (relative ? currentCgFont.GetBaselineY() + value : value);
    changeFonts (selection, [&] (CgFont& font) { font.SetBaselineY (added (font.GetBaselineY(), value, relative, largestSize)); });

    if (sendNotification)
        notify (spacingWasChanged);
}

void CgTextEditor::SetRotation (int degrees, bool relative, bool sendNotification)
{
    // The remainder keeps its sign: 350 plus 20 gives 10, and -30 minus 340 gives -10. Angles thus
    // lie between -359 and 359.
    const auto turn = [&] (CgFont& font) { font.SetRotationAngle ((relative ? font.GetRotationAngle() + degrees : degrees) % 360); };
    turn (currentCgFont);
    changeFonts (selection, turn);

    if (sendNotification)
        notify (spacingWasChanged);
}

void CgTextEditor::ResetFontFactors()
{
    // Everything but the height comes from a newly made font, while currentFont keeps its
    // typeface. The characters in the text stay as they are.
    CgFont plain;
    plain.setHeight (256);
    setCurrentFont (plain);
}

void CgTextEditor::SetJustification (juce::Justification newJustification, bool sendNotification)
{
    justification = newJustification;
    // No section changes, so change() isn't called and the layout must be dropped by hand.
    layout = nullptr;
    resized();
    repaintText();

    if (sendNotification)
        notify (alignmentWasChanged);
}

//---- Random sizes, heights and angles

CgTextEditor::RandomSet* CgTextEditor::GetRandomSetFor (FontFactors factor)
{
    // Null for factors without random values. SetRandomData() then stores nothing, and
    // GetRandomData() leaves its arguments untouched.
    return factor == FontSize ? &randomSizeSet
         : factor == Baseline ? &randomBaselineSet
         : factor == Rotation ? &randomRotationSet : nullptr;
}

void CgTextEditor::SetRandomData (FontFactors factor, int min, int max, int seed)
{
    if (auto* set = GetRandomSetFor (factor))
        *set = { min, max, seed };
}

void CgTextEditor::GetRandomData (FontFactors factor, int& min, int& max, int& seed) const
{
    if (const auto* set = const_cast<CgTextEditor*> (this)->GetRandomSetFor (factor))
        std::tie (min, max, seed) = std::tie (set->min, set->max, set->seed);
}

void CgTextEditor::applyRandom (juce::Range<int> range, const RandomSet& set, const std::function<void (CgFont&, int)>& apply)
{
    // A range of nothing but blanks is left alone.
    if (getTextSubstring (range.getStart(), range.getEnd()).trim().isEmpty())
        return;

    CgRandom random;
    random.seedgen ((unsigned long) (long) set.seed);

    // The generator knows no negative numbers.
    constexpr int shift = 1 << 20;
    // Both limits are moved up by 1048576 and the result down again: -50 is drawn as 1048526.
    // Limits below -1048576 would still be negative and wrap around as unsigned numbers.
    const auto draw = [&] { return (int) random.uniform ((unsigned) (set.min + shift), (unsigned) (set.max + shift)) - shift; };

    // The first 19 numbers are thrown away, so the first character gets the 20th. Another count
    // would change the look that a stored seed gives.
    for (int i = 0; i < 19; ++i)
        draw();

    // Blanks within the range use up a number, too, so taking one out shifts the values of the
    // characters behind it.
    changeFonts (range, [&] (CgFont& font) { apply (font, draw()); });
}

void CgTextEditor::ApplyRandomFontSize (int from, int to)
{
    // Also resets the horizontal scale, so that just the drawn size determines the width.
    applyRandom ({ from, to }, randomSizeSet, [] (CgFont& font, int size) { font.setHeight ((float) size).setHorizontalScale (1); });
}

void CgTextEditor::ApplyRandomBaseline (int from, int to)
{
    applyRandom ({ from, to }, randomBaselineSet, [] (CgFont& font, int y) { font.SetBaselineY ((float) y); });
}

void CgTextEditor::ApplyRandomRotation (int from, int to)
{
    // Works on a copy, so the stored seed stays as it was set: -30 is used as 150 but still
    // reported as -30.
    auto set = randomRotationSet;
    set.seed += set.seed < 0 ? 180 : 0;
    applyRandom ({ from, to }, set, [] (CgFont& font, int angle) { font.SetRotationAngle (angle % 360); });
}

//---- What there is

CgFont CgTextEditor::GetCgFontAt (int index) const
{
    // The index is a caret position and means the character before it: 1 reads the section at 0.
    // Position 0 gives the current font without kerning, as there is no character in front; any
    // other position outside the text gives it unchanged.
    if (index > 0 && index <= getTotalNumChars())
        return sections[(size_t) index - 1]->getCgFont();

    auto font = currentCgFont;
    return index == 0 ? font.setExtraKerningFactor (0) : font;
}

bool CgTextEditor::IsValueSameForSelectedText (int factors) const
{
    const auto valuesOf = [factors] (const CgUniformTextSection& section)
    {
        const auto& font = section.getCgFont();
        // Factors that weren't asked for count as 0 for every character and so never differ.
        const auto ifAsked = [factors] (int factor, float value) { return (factors & factor) != 0 ? value : 0.0f; };

        return std::array { ifAsked (FontSize, font.getHeight()), ifAsked (HorizontalScale, font.getHorizontalScale()),
                            ifAsked (Tracking, font.getTrackingFactor()), ifAsked (Leading, font.getLeadingFactor()),
                            ifAsked (Baseline, font.GetBaselineY()), ifAsked (Rotation, (float) font.GetRotationAngle()) };
    };

    // Compares with the first selected character. An empty selection counts as the same.
    for (auto i = selection.getStart(); i < selection.getEnd(); ++i)
        if (valuesOf (*sections[(size_t) i]) != valuesOf (*sections[(size_t) selection.getStart()]))
            return false;

    return true;
}

int CgTextEditor::GetMaximumFontHeight() const
{
    // 0 for an empty text; fractions are dropped, so 72.9 gives 72.
    float highest = 0;

    for (const auto& section : sections)
        highest = std::max (highest, section->getCgFont().getHeight());

    return (int) highest;
}

float CgTextEditor::GetStringWidth (const juce::String& text) const
{
    float width = 0;

    // Measures character by character in the current font, so adjustments between particular pairs
    // of letters are not included.
    for (auto at = text.getCharPointer(); ! at.isEmpty();)
        width += TypefaceGlyphs::getStringWidth (currentFont, juce::String::charToString (at.getAndAdvance()));

    return width;
}

//---- Faces

void CgTextEditor::setFont (const juce::Font& font, const CgFont& cgFont)
{
    if (! selection.isEmpty())
        return SetFontForSelectedText (font, cgFont);

    // Without a selection this affects what is typed next. currentFont comes first, since
    // setCurrentFont() fits the measures to the typeface it finds there.
    currentFont = font;
    setCurrentFont (cgFont);
    repaintCaret();
}

void CgTextEditor::SetFontForSelectedText (const juce::Font& font, const CgFont& cgFont)
{
    if (selection.isEmpty())
        return;

    // Range and text are copied before the replacement, which moves the caret. The selected text
    // is typed anew in the given font, so individual sizes and spacing in it are lost, but one
    // undo brings them back.
    const auto range = selection;
    const auto text = GetSelectedText();
    currentFont = font;
    setCurrentFont (cgFont);
    replaceUndoably (range.getStart(), range.getLength(), makeSections (text), range.getEnd());
    setHighlightedRegion (range.getStart(), range.getLength());
    textChanged();
}

void CgTextEditor::applyFontToAllText (const juce::Font& font, const CgFont& cgFont, bool keepFormatting)
{
    if (! keepFormatting)
    {
        currentFont = font;
        setCurrentFont (cgFont);
        const auto caret = caretPosition;
        // All characters are made anew in the one font, and setSections() clears the undo history
        // with the old ones.
        setSections (makeSections (getText()));
        moveCursorTo (caret, false);
        return;
    }

    // Only the typeface is exchanged; size, spacing and angle stay with each character. This
    // bypasses the history without clearing it, so doUndoRedo() can call it and later steps
    // remain.
    for (auto& section : change())
    {
        auto own = section->getCgFont();
        own.SetFontFace (cgFont.GetFontFace());
        section->setFont (matching (font, own), own, passwordCharacter);
    }

    currentCgFont.SetFontFace (cgFont.GetFontFace());
    currentFont = matching (font, currentCgFont);
    repaintText();
}

void CgTextEditor::SetCompositionToAllFonts (const Composition* composition)
{
    changeFaces ([=] (QFontFace& face) { face.SetComposition (composition); });
}

void CgTextEditor::changeFaces (const std::function<void (QFontFace&)>& edit)
{
    // Faces are edited as copies, since others may share them, such as the fonts kept in a
    // FormatAction. Characters that shared a face share its copy: three with one face and two with
    // another make two copies and two calls of edit.
    std::map<const QFontFace*, std::shared_ptr<QFontFace>> ownFaces;

    const auto ownFaceOf = [&] (const CgFont& font)
    {
        auto& own = ownFaces[font.GetFontFace().get()];

        // A font without a face stays without one, and edit isn't called for it.
        if (own == nullptr && font.GetFontFace() != nullptr)
        {
            own = std::make_shared<QFontFace> (*font.GetFontFace());
            edit (*own);
        }

        return own;
    };

    for (auto& section : change())
    {
        auto font = section->getCgFont();
        font.SetFontFace (ownFaceOf (font));
        section->setFont (section->getFont(), font, passwordCharacter);
    }

    // Uses the same map, so the current font gets the very copy that characters with its face
    // have.
    currentCgFont.SetFontFace (ownFaceOf (currentCgFont));
    repaintText();
}

//---- Stacking

int CgTextEditor::getMaxGlyphOrder() const                  { return GlyphStack::getHighest (sections); }
// A new order leaves the layout valid, so these go to the sections without change(). They put no
// step in the undo history.
void CgTextEditor::RearrangeGlyphOrder (bool ascending)     { GlyphStack::rearrange (sections, ascending); repaintText(); }
void CgTextEditor::AlternateGlyphOrder()                    { GlyphStack::alternate (sections); repaintText(); }
void CgTextEditor::ReverseGlyphOrder()                      { GlyphStack::reverse (sections); repaintText(); }
void CgTextEditor::RandGlyphOrder (int seed)                { GlyphStack::shuffle (sections, seed); repaintText(); }

int CgTextEditor::updateEditorMaxGlyphOrder()
{
    // Not a mere query: it first renumbers the whole text, discarding any order chosen before.
    GlyphStack::numberInTextOrder (sections);
    return getMaxGlyphOrder();
}

std::vector<int> CgTextEditor::GetCompTextGlyphOrder() const
{
    std::vector<int> orders;

    // One entry per section in text order, with -1 for those that take no part. EditAction counts
    // on this to put the orders back by index.
    for (const auto& section : sections)
        orders.push_back (section->glyphOrder);

    return orders;
}

// Without a selection the character after the caret is moved.
static juce::Range<int> movedBy (juce::Range<int> selection)
{
    return selection.isEmpty() ? selection.withLength (1) : selection;
}

void CgTextEditor::MoveFront (bool toFront)
{
    // The highest number in use is the target for the very front; otherwise no target is passed.
    GlyphStack::moveUp (sections, movedBy (selection), toFront ? std::optional (getMaxGlyphOrder()) : std::nullopt);
    repaintText();
}

void CgTextEditor::MoveBackwards (bool toBack)
{
    // 0 is the target for the very back, because -1 marks characters outside the stack.
    GlyphStack::moveDown (sections, movedBy (selection), toBack ? std::optional (0) : std::nullopt);
    repaintText();
}

void CgTextEditor::SupportPlugins (int flags, bool apply)
{
    pluginFlags = flags;

    // Otherwise only the flags are stored, and the text keeps its order and angles for now.
    if (apply)
        UpdateTextWithCurrentPlugin();
}

void CgTextEditor::UpdateTextWithCurrentPlugin()
{
    // Takes back what the flags don't cover: without bit 2 the stacking follows the text, without
    // bit 1 nothing is turned. Flags of 1 keep the angles but renumber; flags of 3 leave both
    // alone.
    if ((pluginFlags & 2) == 0)
        updateEditorMaxGlyphOrder();

    if ((pluginFlags & 1) == 0)
    {
        currentCgFont.SetRotationAngle (0);
        // Not undoable, as it follows from the flags and not from an edit of the text.
        changeFonts ({ 0, getTotalNumChars() }, [] (CgFont& font) { font.SetRotationAngle (0); }, false);
    }

    repaintText();
}
