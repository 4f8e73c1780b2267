// Caret, selection, keyboard and mouse of an editor.
#include <motionstage/text/editor/CgTextEditor.h>
#include <toolkit/Caret.h>

static constexpr float sizeStep = 10.0f, spacingStep = 0.01f, baselineStep = 10.0f;

//---- Layout

const TextLayout& CgTextEditor::getLayout() const
{
    if (const auto width = getWordWrapWidth(); layout == nullptr || layout->getWrapWidth() != width)
        layout = std::make_unique<TextLayout> (sections, width, justification);

    return *layout;
}

float CgTextEditor::getWordWrapWidth() const
{
    return settings.wordWrap ? box.getWidth() - leftIndent - rightIndent : TextLayout::unlimited;
}

void CgTextEditor::getCharPosition (int index, float& x, float& y, float& height) const
{
    const auto caret = hasRoom() ? getLayout().getCaret (index) : TextLayout::Caret();
    x = caret.x * zoomFactor;
    y = caret.y * zoomFactor;
    height = (caret.height > 0 ? caret.height : currentCgFont.getHeight()) * zoomFactor;
}

int CgTextEditor::indexAtPosition (float x, float y) const
{
    return hasRoom() ? getLayout().getIndexAt (x / zoomFactor, y / zoomFactor) : getTotalNumChars();
}

juce::Point<float> CgTextEditor::getTextOrigin() const
{
    return (box.getPosition() + juce::Point (leftIndent, topIndent)) * zoomFactor;
}

int CgTextEditor::getTextIndexAt (float x, float y) const
{
    const auto inText = juce::Point (x, y) - getCanvasArea().getPosition().toFloat() - getTextOrigin();
    return indexAtPosition (inText.x, inText.y);
}

//---- Caret

static std::optional<juce::Rectangle<int>> findCaret (const juce::Component& focused)
{
    const auto* editor = dynamic_cast<const CgTextEditor*> (&focused);

    if (editor == nullptr)
        return {};

    float x = 0, y = 0, height = 0;
    editor->getCharPosition (editor->getCaretPosition(), x, y, height);
    return (juce::Rectangle (x, y, 1.0f, height) + editor->getTextOrigin() + editor->getCanvasArea().getPosition().toFloat()).toNearestInt();
}

static const bool isKnownToToolkit = (findOwnCaret = findCaret, true);

void CgTextEditor::moveCaret (int index)
{
    index = juce::jlimit (0, getTotalNumChars(), index);
    repaintCaret();
    settings.caretFlashState = true;

    if (index != caretPosition)
    {
        caretPosition = index;
        repaintCaret();
        takeFontFromCaret();
    }
}

void CgTextEditor::moveCursorTo (int index, bool extendSelection)
{
    const auto oldSelection = selection;
    const auto oldCaret = caretPosition;
    moveCaret (index);

    if (! extendSelection)
    {
        selectionAnchor.reset();
        selection = { caretPosition, caretPosition };
    }
    else
    {
        // The end nearer to the caret follows it.
        if (! selectionAnchor.has_value())
            selectionAnchor = oldSelection.isEmpty() ? oldCaret
                              : std::abs (caretPosition - oldSelection.getStart()) < std::abs (caretPosition - oldSelection.getEnd())
                                  ? oldSelection.getEnd()
                                  : oldSelection.getStart();

        selection = juce::Range<int>::between (*selectionAnchor, caretPosition);
    }

    if (selection != oldSelection && ! (selection.isEmpty() && oldSelection.isEmpty()))
        repaintCanvas();

    notify (caretWasMoved);
}

void CgTextEditor::setHighlightedRegion (int start, int length)
{
    moveCursorTo (start, false);
    moveCursorTo (start + length, true);
}

void CgTextEditor::selectAll()
{
    setHighlightedRegion (0, getTotalNumChars());
}

juce::Rectangle<float> CgTextEditor::getCaretArea() const
{
    float x, y, height;
    getCharPosition (caretPosition, x, y, height);
    const auto origin = getCanvasArea().getPosition().toFloat() + getTextOrigin();
    const auto top = origin.y + y;
    return { origin.x + x, top, 2.0f, std::max (0.0f, std::min (height, (float) getBoxArea().getBottom() - top)) };
}

void CgTextEditor::repaintCaret()
{
    if (const auto area = getCaretArea(); isOnMessageThread() && ! area.isEmpty())
        repaint (area.getSmallestIntegerContainer().expanded (1, 1).withWidth (4));
}

void CgTextEditor::startCaretTimer()
{
    if (isOnMessageThread())
        caretTimer->startTimer (380);
}

void CgTextEditor::timerCallbackInt()
{
    if (editorMode != textEditing)
        return;

    settings.caretFlashState = ! settings.caretFlashState && ! isCurrentlyBlockedByAnotherModalComponent();
    settings.wasFocused |= settings.caretFlashState;

    if (settings.caretVisible && hasKeyboardFocus (false) && ! isReadOnly())
        repaintCaret();

    if (juce::Time::getApproximateMillisecondCounter() > lastTransactionTime)
        newTransaction();
}

void CgTextEditor::focusGained (FocusChangeType)
{
    newTransaction();
    settings.caretFlashState = true;

    if (settings.selectAllWhenFocused)
        selectAll();

    repaint();

    if (settings.caretVisible && editorMode == textEditing)
        startCaretTimer();
}

void CgTextEditor::focusLost (FocusChangeType)
{
    newTransaction();
    settings.wasFocused = false;
    settings.caretFlashState = false;
    caretTimer->stopTimer();
    notify (focusWasLost);
    repaint();
}

//---- Words

static int categoryOf (juce::juce_wchar c)
{
    return juce::CharacterFunctions::isLetterOrDigit (c) ? 2 : juce::CharacterFunctions::isWhitespace (c) ? 0 : 1;
}

static constexpr int longestWord = 512;

int CgTextEditor::findWordBreakAfter (int index) const
{
    const auto text = getTextSubstring (index, index + longestWord);
    int i = 0;

    while (i < text.length() && categoryOf (text[i]) == 0)
        ++i;

    for (const auto category = categoryOf (text[i]); i < text.length() && categoryOf (text[i]) == category;)
        ++i;

    return index + i;
}

int CgTextEditor::findWordBreakBefore (int index) const
{
    const auto start = std::max (0, index - longestWord);
    const auto text = getTextSubstring (start, index);
    int i = text.length();

    while (i > 0 && categoryOf (text[i - 1]) == 0)
        --i;

    for (const auto category = i > 0 ? categoryOf (text[i - 1]) : 0; i > 0 && categoryOf (text[i - 1]) == category;)
        --i;

    return start + i;
}

//---- Keyboard

bool CgTextEditor::keyStateChanged (bool)
{
    return editorMode == textEditing;
}

bool CgTextEditor::keyPressed (const juce::KeyPress& key)
{
    const auto mods = key.getModifiers();
    const auto letter = juce::CharacterFunctions::toLowerCase ((juce::juce_wchar) key.getKeyCode());
    const bool isReturn = key.isKeyCode (juce::KeyPress::returnKey), isEscape = key.isKeyCode (juce::KeyPress::escapeKey);

    if (letter == 'r' && mods.isAltDown() && mods.isCommandDown())
    {
        newTransaction();
        placeUndoably ([this] { ResetBoundingBoxToFitCanvas (true); });
        return true;
    }

    if (letter == 'h' && mods.isCtrlDown() && mods.isShiftDown())
    {
        SetBBoxVisibility (! IsBBoxVisible());
        notify (boxWasChanged);
        return true;
    }

    if (editorMode == scalingBox && (isReturn || isEscape))
        SetBBoxScaleFactor (isReturn ? -1.0f : 1.0f, true, true);

    if (editorMode == movingBox || editorMode == panning)
        return false;

    if (spacingKeyPressed (key) || caretKeyPressed (key) || deleteKeyPressed (key))
        return true;

    if (mods.isCommandDown())
        return commandKeyPressed (key);

    if (isReturn || isEscape)
    {
        newTransaction();

        if (isEscape)
            escapePressed();
        else if (! isReadOnly() && settings.returnKeyStartsNewLine)
            insertTextAtCursor ("\n");
        else if (! isReadOnly())
            returnPressed();

        return true;
    }

    if (key.getTextCharacter() < ' ' || mods.isAltDown())
        return false;

    if (! isReadOnly())
    {
        setCurrentFont (CgFont (currentCgFont).setExtraKerningFactor (0));
        insertTextAtCursor (juce::String::charToString (key.getTextCharacter()));
    }

    lastTransactionTime = juce::Time::getApproximateMillisecondCounter();
    return true;
}

// Alt and an arrow: how close the characters and lines stand.
bool CgTextEditor::spacingKeyPressed (const juce::KeyPress& key)
{
    const auto mods = key.getModifiers();
    const auto sign = key.isKeyCode (juce::KeyPress::leftKey) || key.isKeyCode (juce::KeyPress::upKey) ? -1.0f : 1.0f;
    const bool isSideways = key.isKeyCode (juce::KeyPress::leftKey) || key.isKeyCode (juce::KeyPress::rightKey);
    const bool isUpOrDown = key.isKeyCode (juce::KeyPress::upKey) || key.isKeyCode (juce::KeyPress::downKey);

    if (! mods.isAltDown() || ! (isSideways || isUpOrDown))
        return false;

    newTransaction();

    if (isUpOrDown && mods.isShiftDown())
        SetBaseLine (sign * baselineStep, true, true);
    else if (isUpOrDown)
        SetLeading (sign * spacingStep, true, true);
    else if (! mods.isCtrlDown())
        SetTracking (sign * spacingStep, true, true);
    else if (selection.isEmpty())
        SetKerning (sign * spacingStep, true, true);

    return true;
}

bool CgTextEditor::caretKeyPressed (const juce::KeyPress& key)
{
    const auto mods = key.getModifiers();
    const bool extends = mods.isShiftDown(), byWord = mods.isCtrlDown(), isPlain = ! byWord && ! mods.isAltDown();

    // Sideways without shift, a selection is left at that end.
    const auto before = [&]
    {
        return byWord ? findWordBreakBefore (caretPosition) : ! selection.isEmpty() && ! extends ? selection.getStart() : caretPosition - 1;
    };

    const auto after = [&]
    {
        return byWord ? findWordBreakAfter (caretPosition) : ! selection.isEmpty() && ! extends ? selection.getEnd() : caretPosition + 1;
    };

    const auto onLine = [this] (int distance, std::optional<float> x)
    {
        const auto caret = getLayout().getCaret (caretPosition);
        const auto line = caret.line + distance;
        return line < 0 ? 0 : getLayout().getIndexOnLine (line, x.value_or (caret.x));
    };

    const bool hasLines = settings.multiLine && hasRoom();
    int target = 0;

    if (key.isKeyCode (juce::KeyPress::leftKey))
        target = before();
    else if (key.isKeyCode (juce::KeyPress::rightKey))
        target = after();
    else if (key.isKeyCode (juce::KeyPress::upKey))
        target = hasLines ? onLine (-1, {}) : before();
    else if (key.isKeyCode (juce::KeyPress::downKey))
        target = hasLines ? onLine (1, {}) : after();
    else if (key.isKeyCode (juce::KeyPress::homeKey))
        target = hasLines && isPlain ? onLine (0, -TextLayout::unlimited) : 0;
    else if (key.isKeyCode (juce::KeyPress::endKey))
        target = hasLines && isPlain ? onLine (0, TextLayout::unlimited) : getTotalNumChars();
    else
        return settings.multiLine && (key.isKeyCode (juce::KeyPress::pageUpKey) || key.isKeyCode (juce::KeyPress::pageDownKey));

    newTransaction();
    moveCursorTo (target, extends);
    return true;
}

bool CgTextEditor::deleteKeyPressed (const juce::KeyPress& key)
{
    const auto mods = key.getModifiers();
    const bool isBackspace = key.isKeyCode (juce::KeyPress::backspaceKey);

    if (! isBackspace && ! key.isKeyCode (juce::KeyPress::deleteKey))
        return false;

    if (isReadOnly())
        return true;

    if (isBackspace && (mods.isCtrlDown() || mods.isAltDown()))
        moveCursorTo (findWordBreakBefore (caretPosition), true);
    else if (! isBackspace && mods.isShiftDown())
        copy();

    if (selection.isEmpty())
        selection = juce::Range<int> (caretPosition - (isBackspace ? 1 : 0),
                                      caretPosition + (isBackspace ? 0 : 1)).getIntersectionWith ({ 0, getTotalNumChars() });

    cut();
    return true;
}

void CgTextEditor::changeSizeByKey (float difference)
{
    if (! selection.isEmpty())
        return SetFontSizeForSelectedText (difference, 1, true, true);

    SetFontSize (juce::jlimit (smallestSize, largestSize, currentCgFont.getHeight() + difference),
                 currentCgFont.getHorizontalScale(), true);
}

bool CgTextEditor::commandKeyPressed (const juce::KeyPress& key)
{
    const bool shift = key.getModifiers().isShiftDown();
    const auto align = [this] (int side) { placeUndoably ([=, this] { SetJustification (side, true); }); };
    const auto undo = [this] (bool redoes) { onUndo != nullptr ? std::function (onUndo) (redoes) : (void) doUndoRedo (redoes); };
    newTransaction();

    switch (juce::CharacterFunctions::toLowerCase ((juce::juce_wchar) key.getKeyCode()))
    {
        case '.': case '>':     if (! shift) return false;  changeSizeByKey (sizeStep); break;
        case ',': case '<':     if (! shift) return false;  changeSizeByKey (-sizeStep); break;
        case 'a':               selectAll(); break;
        case 'c':               if (shift) align (juce::Justification::centred); else copy(); break;
        case 'l':               if (shift) align (juce::Justification::left); break;
        case 'r':               if (shift) align (juce::Justification::right); break;
        case 'v':               paste(); break;
        case 'x':               copy(); cut(); break;
        case 'y':               undo (true); break;
        case 'z':               undo (shift); break;
        default:                return false;
    }

    return true;
}

//---- Mouse

void CgTextEditor::showPopupMenu()
{
    enum { cutting = 1, copying, pasting, deleting, selectingAll };
    const bool isWritable = ! isReadOnly();

    juce::PopupMenu menu;
    menu.addItem (cutting, TRANS ("cut"), isWritable);
    menu.addItem (copying, TRANS ("copy"), ! selection.isEmpty());
    menu.addItem (pasting, TRANS ("paste"), isWritable);
    menu.addItem (deleting, TRANS ("delete"), isWritable);
    menu.addSeparator();
    menu.addItem (selectingAll, TRANS ("select all"));
    settings.menuActive = true;

    menu.showMenuAsync ({}, [self = SafePointer (this)] (int chosen)
    {
        if (self == nullptr)
            return;

        self->settings.menuActive = false;

        if (chosen == cutting || chosen == copying)
            self->copy();

        if (chosen == cutting || chosen == deleting)
            self->cut();
        else if (chosen == pasting)
            self->paste();
        else if (chosen == selectingAll)
            self->selectAll();
    });
}

void CgTextEditor::mouseDown (const juce::MouseEvent& event)
{
    if (editorMode == panning)
    {
        panStart = { canvasX, canvasY };
        return;
    }

    if (IsClickedOutsideBBox (event))
        return;

    newTransaction();

    if (editorMode != textEditing || (! settings.wasFocused && settings.selectAllWhenFocused))
        return;

    if (event.mods.isPopupMenu() && settings.popupMenuEnabled)
        showPopupMenu();
    else
        moveCursorTo (getTextIndexAt (event.position.x, event.position.y), event.mods.isShiftDown());
}

void CgTextEditor::mouseDrag (const juce::MouseEvent& event)
{
    if (editorMode == panning)
    {
        SetPanValue (panStart.x + event.getDistanceFromDragStartX(), panStart.y + event.getDistanceFromDragStartY());
        resized();
    }
    else if (editorMode != movingBox && selectsWith (event))
        moveCursorTo (getTextIndexAt (event.position.x, event.position.y), true);
}

bool CgTextEditor::selectsWith (const juce::MouseEvent& event) const
{
    return (settings.wasFocused || ! settings.selectAllWhenFocused) && ! (event.mods.isPopupMenu() && settings.popupMenuEnabled);
}

void CgTextEditor::mouseUp (const juce::MouseEvent&)
{
    if (editorMode == panning)
        return;

    newTransaction();
    startCaretTimer();
    settings.wasFocused = true;
}

void CgTextEditor::mouseDoubleClick (const juce::MouseEvent& event)
{
    if (editorMode == resizingCanvas)
        return;

    if (editorMode == panning)
    {
        SetEditorMode (IsClickedOutsideBBox (event) ? movingBox : textEditing);
        notify (panWasEnded);
        return;
    }

    if (editorMode == movingBox)
    {
        if (! IsClickedOutsideBBox (event))
            beginTextEditing();

        return;
    }

    if (editorMode == scalingBox)
        SetBBoxScaleFactor (-1, true, true);

    const auto text = getText();
    const auto letters = text.toUTF32();    // a string counts them anew for each
    const auto length = text.length();
    const auto clicked = getTextIndexAt (event.position.x, event.position.y);
    auto start = clicked, end = clicked;

    const auto extend = [&] (auto belongs)
    {
        while (end < length && belongs (letters[end]))
            ++end;

        while (start > 0 && belongs (letters[start - 1]))
            --start;
    };

    if (event.getNumberOfClicks() > 3)
        extend ([] (juce::juce_wchar) { return true; });
    else if (event.getNumberOfClicks() == 3)
        extend ([] (juce::juce_wchar c) { return c != '\r' && c != '\n'; });
    else
        extend ([] (juce::juce_wchar c) { return juce::CharacterFunctions::isLetterOrDigit (c); });

    moveCursorTo (end, false);
    moveCursorTo (start, true);
}
