// What changes the text of an editor, and how that is undone.
#include <motionstage/text/GlyphStack.h>
#include <motionstage/text/editor/CgTextEditor.h>
#include <motionstage/text/glyphs/QFontFace.h>

// Some characters in place of others. Undoing brings back the stacking order too, which typing in the midst of a text renews.
struct CgTextEditor::EditAction : juce::UndoableAction
{
    // The caret is read from the editor here, so the action has to be built before the text or the
    // caret changes.
    EditAction (CgTextEditor& owner, int index, int count, TextSections added, int caret)
        : editor (owner), start (index), removedCount (count), caretBefore (owner.caretPosition), caretAfter (caret),
        inserted (std::move (added)) {}

    // Deep copies, since replace() erases the sections themselves. The same start serves before
    // and after the edit, as nothing in front of it moves.
    TextSections copyOfText (int count) const
    {
        TextSections copies;

        for (int i = start; i < start + count; ++i)
            copies.push_back (std::make_unique<CgUniformTextSection> (*editor.sections[(size_t) i]));

        return copies;
    }

    bool perform() override
    {
        // Runs for the first time and again for each redo. The orders and the removed characters
        // must be read before replace(), which erases the one and renumbers the other. The orders
        // of the whole text are kept, not just those of the removed part, because replace() may
        // renumber every character.
        ordersBefore = editor.GetCompTextGlyphOrder();
        removed = copyOfText (removedCount);
        editor.replace (start, removedCount, inserted, caretAfter);
        return true;
    }

    bool undo() override
    {
        // Fonts can change without a step in the history, as applyFontToAllText() does, so the
        // characters are copied anew for a later redo.
        inserted = copyOfText ((int) inserted.size());      // with the format that they have by now
        editor.replace (start, (int) inserted.size(), removed, caretBefore);

        // replace() has numbered the restored characters as if they were newly typed. The text has
        // its former length again, so index i means the same character as when the orders were
        // read.
        for (size_t i = 0; i < ordersBefore.size(); ++i)
            editor.sections[i]->glyphOrder = ordersBefore[i];

        return true;
    }

    // The undo manager limits its history by these units. The constant gives even the smallest
    // edit some weight.
    int getSizeInUnits() override    { return removedCount + (int) inserted.size() + 16; }

    CgTextEditor& editor;
    const int start, removedCount, caretBefore, caretAfter;
    TextSections removed, inserted;
    std::vector<int> ordersBefore;
};

TextSections& CgTextEditor::change()
{
    // The layout was made for the old characters and fonts, so it goes before anyone gets the
    // sections to alter them. Code that changes only the stacking order uses the sections directly
    // and keeps the layout.
    layout = nullptr;
    return sections;
}

// What several operations rely on: each section is one character.
TextSections CgTextEditor::asCharacters (TextSections sections)
{
    TextSections characters;
    characters.reserve (sections.size());

    for (auto& section : sections)
    {
        // Cuts off one character per round: "abc" gives "a" and leaves "bc", then "b" and "c". The
        // pieces share the number of their section, so setSections() checks afterwards whether the
        // numbering is still complete.
        while (section->getTotalLength() > 1)
        {
            auto rest = section->split (1);
            rest->glyphOrder = section->glyphOrder;
            characters.push_back (std::exchange (section, std::move (rest)));
        }

        // Empty sections are dropped; with them an index into the sections would no longer be a
        // character position.
        if (section->getTotalLength() > 0)
            characters.push_back (std::move (section));
    }

    return characters;
}

void CgTextEditor::setSections (TextSections newSections)
{
    auto& all = change();
    all = asCharacters (std::move (newSections));

    // Orders that came with the sections are kept if they are complete, otherwise all are numbered
    // anew.
    if (! GlyphStack::isComplete (all))
        GlyphStack::numberInTextOrder (all);

    // The steps in the history hold positions in the old text and would hit wrong characters in
    // the new one.
    undoManager->clearUndoHistory();
    caretPosition = juce::jlimit (0, getTotalNumChars(), caretPosition);
    selection = { caretPosition, caretPosition };
    selectionAnchor.reset();
    repaintText();
}

void CgTextEditor::replace (int start, int count, const TextSections& added, int caretAfter)
{
    // The common part of doing and undoing an edit. It records nothing itself, and it copies the
    // added sections because the action needs its own again later.
    auto& all = change();
    const auto at = all.begin() + start;
    all.erase (at, at + count);
    GlyphStack::closeGaps (all);

    auto highest = GlyphStack::getHighest (all);
    // Asked after the erasing, so replacing the tail counts as typing at the end: with 5
    // characters, start 3 and count 2, 3 are left and 3 == 3.
    const bool isAtEnd = start == getTotalNumChars();
    auto copies = copyOf (added);

    // New characters go on top of the stack. Those that take no part get -1 and use up no number:
    // if the highest is 4 and the middle one of three takes no part, they get 5, -1 and 6.
    for (auto& section : copies)
        section->glyphOrder = GlyphStack::takesPart (section->getAllText()[0]) ? ++highest : -1;

    all.insert (all.begin() + start, std::make_move_iterator (copies.begin()), std::make_move_iterator (copies.end()));

    // Characters put into the midst of a text renumber all of it, unless bit 2 of the plugin flags
    // lets the text keep an order of its own. Mere deleting never does.
    if (! added.empty() && ! isAtEnd && (pluginFlags & 2) == 0)
        GlyphStack::numberInTextOrder (all);

    moveCursorTo (caretAfter, false);
    repaintText();
}

void CgTextEditor::replaceUndoably (int start, int count, TextSections added, int caretAfter)
{
    // An edit that removes and adds nothing leaves no empty step in the history. The undo manager
    // owns the action from here on.
    if (count > 0 || ! added.empty())
        undoManager->perform (new EditAction (*this, start, count, std::move (added), caretAfter));
}

TextSections CgTextEditor::makeSections (const juce::String& text) const
{
    TextSections made;
    const auto colour = findColour (textColourId);

    // Goes by whole code points, so a character beyond 16 bits is still one section. The order -1
    // is provisional until replace() or setSections() numbers the characters.
    for (auto at = text.getCharPointer(); ! at.isEmpty();)
        made.push_back (std::make_unique<CgUniformTextSection> (juce::String::charToString (at.getAndAdvance()), currentFont,
                                                                currentCgFont, colour,
                                                                passwordCharacter, -1));

    return made;
}

// What stands for a character that a font lacks. Texts of other programs have blanks of many widths, several kinds of line breaks, and
// quotes, dashes and joined letters that few fonts of pictures have. Empty: it can't be seen.
static juce::String plainFormOf (juce::juce_wchar code)
{
    switch (code)
    {
        case '\t': case 0xa0: case 0x202f: case 0x205f: case 0x3000:                        return " ";
        case '\v': case '\f': case 0x85: case 0x2028: case 0x2029:                          return "\n";
        case 0x2018: case 0x2019: case 0x201a: case 0x2032: case 0x2039: case 0x203a:       return "'";
        case 0x201c: case 0x201d: case 0x201e: case 0x2033: case 0xab: case 0xbb:           return "\"";
        case 0x2010: case 0x2011: case 0x2012: case 0x2013: case 0x2014: case 0x2212:       return "-";
        case 0x2026:                                                                        return "...";
        case 0xd7:                                                                          return "x";
        case 0xfb00:                                                                        return "ff";
        case 0xfb01:                                                                        return "fi";
        case 0xfb02:                                                                        return "fl";
        case 0xfb03:                                                                        return "ffi";
        case 0xfb04:                                                                        return "ffl";
        case 0xad: case 0x200b: case 0x2060: case 0xfeff:                                   return {};
        default:    return code >= 0x2000 && code <= 0x200a ? juce::String (" ") : juce::String::charToString (code);
    }
}

// Texts of megabytes are pasted, too. Each letter is judged once, however often it comes, and none that has no room.
void CgTextEditor::insertTextAtCursor (const juce::String& input)
{
    using Letters = std::vector<juce::juce_wchar>;
    const auto replaced = selection;
    const auto* face = currentCgFont.GetFontFace().get();
    // What is selected makes room as it goes: with a limit of 10, 8 characters in the text and 3
    // of them selected, 5 may come. A limit of 0 means none.
    const auto room = (size_t) (maxTextLength > 0 ? std::max (0, maxTextLength - getTotalNumChars() + replaced.getLength())
                                                  : std::numeric_limits<int>::max());
    std::unordered_map<juce::juce_wchar, Letters> forms;
    juce::String refused;

    const auto canBeTyped = [&] (const juce::String& letter)
    {
        return (allowedCharacters.isEmpty() || allowedCharacters.contains (letter)) && (face == nullptr || face->findLacking (letter).isEmpty());
    };

    const auto formOf = [&] (juce::juce_wchar code) -> const Letters&
    {
        // An empty list is remembered as well, so a code that was refused is neither examined nor
        // reported again.
        const auto [known, isNew] = forms.try_emplace (code);

        if (! isNew)
            return known->second;

        // A character that the font has is kept as it is. If allowedCharacters then excludes it,
        // it is refused without trying its plain form.
        const bool isKept = face == nullptr || face->GetGlyphFor (code) != nullptr;    // fonts of ornaments may have one there

        for (const auto letter : isKept ? juce::String::charToString (code) : plainFormOf (code))
            if (canBeTyped (juce::String::charToString (letter)))
                known->second.push_back (letter);
            else
                refused += letter;

        return known->second;
    };

    Letters text;
    juce::juce_wchar last = 0;

    // Ends as soon as the room is filled, so the rest of a huge text is not even looked at. One
    // code can give several letters and overshoot: with room for 5 and 4 taken, "..." makes 7,
    // which the resize below cuts to 5.
    for (auto at = input.getCharPointer(); ! at.isEmpty() && text.size() < room;)
        for (const auto letter : formOf (at.getAndAdvance()))
        {
            // "a\r\nb" becomes "a\nb" with several lines. In a single line both characters turn
            // into blanks.
            const bool isBreak = letter == '\r' || letter == '\n';

            // Other programs end lines with two characters, which would be two line breaks here.
            if (const bool endsPair = std::exchange (last, letter) == '\r' && letter == '\n'; ! endsPair || ! settings.multiLine)
                text.push_back (! isBreak ? letter : settings.multiLine ? '\n' : ' ');
        }

    text.resize (std::min (text.size(), room));
    // Called even when nothing was refused, then with an empty string.
    juce::NullCheckedInvocation::invoke (onCharactersRefused, refused);

    // Input of which nothing could be used must not delete the selection. Empty input does go on
    // and deletes it, which cut() relies on.
    if (text.empty() && input.isNotEmpty())    // what is selected stays
        return;

    // The new text looks like the first selected character; GetCgFontAt() counts from 1, hence the
    // + 1. It must come before makeSections(), which uses the current font.
    if (! replaced.isEmpty())
        setCurrentFont (GetCgFontAt (replaced.getStart() + 1).setExtraKerningFactor (0));

    // Counted before the closing zero is added, which the character pointer needs to find the end
    // but which is no character of the text.
    const auto end = replaced.getStart() + (int) text.size();
    text.push_back (0);
    replaceUndoably (replaced.getStart(), replaced.getLength(), makeSections (juce::CharPointer_UTF32 (text.data())), end);
    textChanged();
}

void CgTextEditor::setText (const juce::String& text, bool sendChangeMessage)
{
    jassert (settings.multiLine || ! text.containsAnyOf ("\r\n"));

    if (const auto old = getText(); text != old)
    {
        // In a single line a caret at the end stays at the end: "ab" with the caret at 2 becomes
        // "abcd" with it at 4. It is worked out before setSections() limits the caret to the new
        // length.
        const bool wasAtEnd = ! settings.multiLine && caretPosition >= old.length();
        const auto caret = wasAtEnd ? text.length() : caretPosition;

        setSections (makeSections (text));
        moveCursorTo (caret, false);

        if (sendChangeMessage)
            textChanged();
    }

    // The history goes even if the text was the same already.
    undoManager->clearUndoHistory();
}

void CgTextEditor::clear()
{
    setSections ({});
}

juce::String CgTextEditor::getText() const
{
    return getTextSubstring (0, getTotalNumChars());
}

juce::String CgTextEditor::getTextSubstring (int start, int end) const
{
    juce::String text;
    // Merely a first guess at the size; the string grows if its characters need more bytes.
    text.preallocateBytes ((size_t) std::max (0, end - start) * 2);

    for (auto i = std::max (0, start); i < std::min (end, getTotalNumChars()); ++i)
        text += sections[(size_t) i]->getAllText();

    return text;
}

void CgTextEditor::newTransaction()
{
    lastTransactionTime = juce::Time::getApproximateMillisecondCounter();
    undoManager->beginNewTransaction();
}

bool CgTextEditor::doUndoRedo (bool redo)
{
    // Taken before the step, which can bring back characters with an older typeface; the
    // comparison below needs the one that was current until now.
    const auto font = currentFont;
    const auto cgFont = currentCgFont;

    if (isReadOnly() || ! (redo ? undoManager->redo() : undoManager->undo()))
        return false;

    // Another typeface, chosen since, stays.
    if (const auto isOther = [&] (const auto& section) { return section->getCgFont().GetFontFace() != cgFont.GetFontFace(); };
        currentCgFont.GetFontFace() != cgFont.GetFontFace() || std::any_of (sections.begin(), sections.end(), isOther))
        applyFontToAllText (font, cgFont, true);

    takeFontFromCaret();
    textChanged();
    return true;
}

juce::Time CgTextEditor::getTimeOfStep (bool redo) const
{
    return redo ? undoManager->getTimeOfRedoTransaction() : undoManager->getTimeOfUndoTransaction();
}

void CgTextEditor::copy()
{
    if (const auto selected = GetSelectedText(); selected.isNotEmpty())
        juce::SystemClipboard::copyTextToClipboard (selected);
}

void CgTextEditor::cut()
{
    // Only deletes the selection, by replacing it with nothing; the clipboard is filled by copy().
    if (! isReadOnly())
        insertTextAtCursor ({});
}

void CgTextEditor::paste()
{
    constexpr juce::juce_wchar softHyphen = 0xad;    // web pages have them where words may be parted

    // Soft hyphens go before the insertion, because there they would stay if the font had a glyph
    // for them.
    if (const auto text = isReadOnly() ? juce::String() : juce::SystemClipboard::getTextFromClipboard(); text.isNotEmpty())
        insertTextAtCursor (text.removeCharacters (juce::String::charToString (softHyphen)));
}
