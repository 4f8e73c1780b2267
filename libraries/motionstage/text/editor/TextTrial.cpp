/*
 * Swaps whole states of a text editor in and out, so that changes can be tried, kept, undone and
 * redone in one way. Layout holds text, fonts and random sets together with a Place on the canvas;
 * exchange() trades either with the editor's own, and LayoutAction and PlaceAction call it for
 * both directions. A Trial keeps the former state and the editor's history from begin() on, until
 * end() makes one step of the result. A trial that has begun must be ended, as that is where the
 * editor gets its history back.
 */
#include <motionstage/text/editor/TextTrial.h>
#include <motionstage/text/GlyphStack.h>

struct CgTextEditor::Place
{
    explicit Place (const CgTextEditor& e)
        : canvasWidth (e.canvasWidth), canvasHeight (e.canvasHeight), alignment (e.justification.getFlags()), box (e.box),
          left (e.leftIndent), right (e.rightIndent), top (e.topIndent), effectsScale (e.effectsScale) {}

    bool operator== (const Place&) const = default;

    int canvasWidth, canvasHeight, alignment;
    juce::Rectangle<float> box;
    float left, right, top, effectsScale;
};

// How a text lies on its canvas. Only a copy leads back: sizes are rounded on the way.
struct CgTextEditor::Layout
{
    explicit Layout (const CgTextEditor& from)
        : sections (copyOf (from.sections)), font (from.currentFont), cgFont (from.currentCgFont), size (from.randomSizeSet),
          baseline (from.randomBaselineSet), rotation (from.randomRotationSet), place (from) {}

    // Leaves its source whole: startAgain() and giveUpOn() exchange such a copy, as an exchange
    // fills the layout it is given with the editor's state.
    Layout (const Layout& other)
        : sections (copyOf (other.sections)), font (other.font), cgFont (other.cgFont), size (other.size), baseline (other.baseline),
          rotation (other.rotation), place (other.place) {}

    TextSections sections;
    juce::Font font;
    CgFont cgFont;
    RandomSet size, baseline, rotation;
    Place place;
};

static bool areAlike (const TextSections& a, const TextSections& b)
{
    return std::equal (a.begin(), a.end(), b.begin(), b.end(), [] (const auto& one, const auto& other)
    {
        return one->getAllText() == other->getAllText() && one->getCgFont() == other->getCgFont() && one->colour == other->colour
            && one->glyphOrder == other->glyphOrder;
    });
}

void CgTextEditor::exchange (Layout& other, bool withPlace)
{
    std::swap (change(), other.sections);
    std::swap (currentFont, other.font);
    std::swap (currentCgFont, other.cgFont);
    std::swap (randomSizeSet, other.size);
    std::swap (randomBaselineSet, other.baseline);
    std::swap (randomRotationSet, other.rotation);

    // Measured after the swap, as the positions must fit the new text: with five letters, a
    // selection of 3 to 8 becomes 3 to 5 and a caret at 8 goes to 5.
    const int end = getTotalNumChars();    // the next letter goes where the selection is, also if that is empty
    selection = { std::min (selection.getStart(), end), std::min (selection.getEnd(), end) };
    selectionAnchor.reset();
    caretPosition = std::min (caretPosition, end);

    if (withPlace)
        exchange (other.place);

    resized();
    repaintText();
}

void CgTextEditor::exchange (Place& other)
{
    const auto place = std::exchange (other, Place (*this));
    std::tie (box, leftIndent, rightIndent, topIndent) = std::tie (place.box, place.left, place.right, place.top);
    justification = place.alignment;
    // The effects are at the present scale already, so they get the ratio: from 2 to 3 it is 1.5.
    scaleEffects (place.effectsScale / effectsScale);
    effectsScale = place.effectsScale;    // to the last digit, or a step would seem to be left
    layout = nullptr;
    UpdateMargin (false);

    if (place.canvasWidth != canvasWidth || place.canvasHeight != canvasHeight)
        SetCanvasSize (place.canvasWidth, place.canvasHeight, true);

    resized();
    repaintText();
}

void CgTextEditor::takePlaceOf (const CgTextEditor& other)
{
    Place place (other);
    place.effectsScale = effectsScale;    // the other's counts from another start
    exchange (place);
}

// Done twice it changes nothing, so it serves for undo and for redo.
struct CgTextEditor::LayoutAction : juce::UndoableAction
{
    LayoutAction (CgTextEditor& owner, std::unique_ptr<Layout> l, bool movesBox)
        : editor (owner), other (std::move (l)), withPlace (movesBox) {}

    bool perform() override
    {
        editor.exchange (*other, withPlace);
        return true;
    }

    bool undo() override             { return perform(); }
    int getSizeInUnits() override    { return (int) other->sections.size() + 16; }

    CgTextEditor& editor;
    const std::unique_ptr<Layout> other;
    const bool withPlace;
};

struct CgTextEditor::PlaceAction : juce::UndoableAction
{
    PlaceAction (CgTextEditor& owner, const Place& place) : editor (owner), other (place) {}

    bool perform() override
    {
        editor.exchange (other);
        return true;
    }

    bool undo() override    { return perform(); }

    CgTextEditor& editor;
    Place other;
};

void CgTextEditor::placeUndoably (const std::function<void()>& change)
{
    Place before (*this);
    change();

    if (before == Place (*this))
        return;

    // perform() exchanges once more, so the old place goes back first. If a box was moved from 10
    // to 30, the editor gets 10 here and `before` gets 30; then the action gives 30 back and keeps
    // 10.
    exchange (before);
    undoManager->perform (new PlaceAction (*this, before));
}

struct CgTextEditor::OwnersAction : juce::UndoableAction
{
    explicit OwnersAction (std::function<void()> s) : swap (std::move (s)) {}

    bool perform() override
    {
        // The history calls this as soon as the action is added, when the owner has already made
        // its change. So `swap` runs from the first undo on, and it must be its own inverse.
        if (std::exchange (isMade, true))
            swap();

        return true;
    }

    bool undo() override    { return perform(); }

    const std::function<void()> swap;
    bool isMade = false;
};

void CgTextEditor::addToHistory (std::function<void()> swap, bool isPartOfLastStep)
{
    if (! isPartOfLastStep)
        newTransaction();

    undoManager->perform (new OwnersAction (std::move (swap)));
}

void CgTextEditor::LoadTextData (const TextSections& data)
{
    // Apart from the sections it is the editor's own state, so the exchange replaces just these.
    // No transaction is begun here; takeWordsFrom() does that before it calls.
    auto loaded = std::make_unique<Layout> (*this);
    loaded->sections = asCharacters (copyOf (data));

    if (! GlyphStack::isComplete (loaded->sections))
        GlyphStack::numberInTextOrder (loaded->sections);

    undoManager->perform (new LayoutAction (*this, std::move (loaded), false));
}

bool CgTextEditor::takeWordsFrom (const CgTextEditor& other)
{
    const auto words = copyOf (other.sections);

    for (const auto& section : words)
    {
        auto own = section->getCgFont();
        // What else the other's font holds stays. The comparison below must come after this, or
        // another typeface alone would count as other words.
        own.SetFontFace (currentCgFont.GetFontFace());
        section->setFont (matching (currentFont, own), own, passwordCharacter);
    }

    if (areAlike (words, sections))
        return false;

    newTransaction();
    LoadTextData (words);
    return true;
}

//---- The trial

CgTextEditor::Trial::Trial (CgTextEditor& e, Start start)
    : editor (e), mode (e.editorMode), caret (e.caretPosition), selected (e.selection)
{
    if (start == atOnce)
        begin();
}

CgTextEditor::Trial::~Trial() = default;

void CgTextEditor::Trial::begin()
{
    if (original != nullptr)
        return;

    // When the whole text is selected, caret and selection stay as the constructor found them: a
    // caret at 4 is still known after a tool has selected 0 to 12.
    if (editor.selection != juce::Range (0, editor.getTotalNumChars()))    // which may have been selected for it
    {
        caret = editor.caretPosition;
        selected = editor.selection;
    }

    original = std::make_unique<Layout> (editor);
    history = std::exchange (editor.undoManager, newHistory());
}

void CgTextEditor::Trial::startAgain()
{
    Layout copy (*original);
    putBack (copy);
    // Its steps swap states of the abandoned attempt and wouldn't fit the text that is back. This
    // is the trial's history; the editor's own waits in `history`.
    editor.undoManager->clearUndoHistory();
}

// The typeface is no part of a trial: one that was chosen or taken back meanwhile stays.
bool CgTextEditor::Trial::hasOtherTypeface() const    { return editor.currentCgFont.GetFontFace() != original->cgFont.GetFontFace(); }

void CgTextEditor::Trial::putBack (Layout& layout)
{
    // Read before the exchange, which overwrites the editor's fonts with those of the layout.
    const auto font = editor.currentFont;
    const auto cgFont = editor.currentCgFont;
    const bool keepsTypeface = hasOtherTypeface();
    editor.exchange (layout, true);

    if (keepsTypeface)
        editor.applyFontToAllText (font, cgFont, true);
}

bool CgTextEditor::Trial::end (bool keeps)
{
    // Both are asked first, as what follows can change the mode and the selection.
    const bool wasScaling = editor.editorMode == scalingBox;
    const bool allWasSelectedForIt = selected.isEmpty() && editor.selection == juce::Range (0, editor.getTotalNumChars());

    if (wasScaling)
        editor.SetBBoxScaleFactor (-1, true, false);

    // `hasBegun` is stored because finish() may move `original` into the history. Without a
    // beginning finish() isn't called, as it needs `original`.
    const bool hasBegun = original != nullptr, isStep = hasBegun && finish (keeps);

    if (hasBegun && editor.editorMode != mode)
        editor.SetEditorMode (mode, false);

    // The next key must not replace what the user never selected.
    if (! keeps || wasScaling || allWasSelectedForIt)
        returnToCaret();

    return isStep;
}

bool CgTextEditor::Trial::finish (bool keeps)
{
    const auto typeface = std::pair (editor.currentFont, editor.currentCgFont);
    // Asked before keep(), which may give `original` away; the declarators run from left to right.
    const bool keepsTypeface = hasOtherTypeface(), isStep = keep();

    if (! keeps)
    {
        // The step is kept first and then undone, so that redo can bring the attempt back. Without
        // a step `original` is still here and is exchanged directly.
        if (isStep)
        {
            editor.undoManager->keepNow();
            editor.undoManager->undo();
        }
        else
            editor.exchange (*original, true);

        if (keepsTypeface)
            editor.applyFontToAllText (typeface.first, typeface.second, true);

        if (isStep)
            editor.textChanged();
    }

    return isStep;
}

bool CgTextEditor::Trial::keep()
{
    // The single steps of the trial go with its history; the whole becomes one step in the
    // editor's own.
    editor.undoManager = std::move (history);
    const bool movesBox = Place (editor) != original->place;

    if (! movesBox && areAlike (editor.sections, original->sections))
        return false;

    // As in placeUndoably(): the editor gets the old text and `original` the tried one, and
    // perform() swaps them again.
    editor.exchange (*original, movesBox);
    editor.newTransaction();
    return editor.undoManager->perform (new LayoutAction (editor, std::move (original), movesBox));
}

void CgTextEditor::Trial::giveUpOn (CgTextEditor& copy) const
{
    if (original == nullptr)
        return;

    Layout before (*original);
    copy.exchange (before, true);
}

void CgTextEditor::Trial::returnToCaret()
{
    if (selected.isEmpty())
        return editor.moveCursorTo (caret, false);

    // Towards the end at which the caret was.
    editor.moveCursorTo (caret == selected.getStart() ? selected.getEnd() : selected.getStart(), false);
    // With 3 to 8 selected and the caret at 3, the cursor goes to 8 first and then selects back to
    // 3.
    editor.moveCursorTo (caret, true);
}
