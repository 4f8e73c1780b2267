/*
 * Selects cells by mouse and keyboard in a grid where a cell is known by its place. Messages from
 * cells arrive in changeListenerCallback and arrow keys in moveSelection; both end in choose,
 * which works out the wanted places and hands them to setSelection, and that stores them and tells
 * the cells. Replacing, moving or removing cells goes through findSelectionAgain, which raises
 * listNumber. As cells and callbacks may change the list or delete the matrix, code that has
 * called them checks a SafePointer and its copy of listNumber before it uses a place again.
 */
#include <widgetry/grid/ComponentMatrix.h>
#include <widgetry/skin/SkinDrawing.h>

using juce::KeyPress;
using juce::ModifierKeys;

ComponentMatrix::ComponentMatrix()    { setWantsKeyboardFocus (true); }

void ComponentMatrix::paintOverChildren (juce::Graphics& g)
{
    drawFocusOutline (g, *this, getAreaInView().getIntersection (getLocalBounds()));
}

// The keys are meant for the cells.
void ComponentMatrix::parentHierarchyChanged()
{
    // A JUCE viewport asks for the keyboard focus itself, so it is told not to. It still gets the
    // keys that the matrix doesn't use, as its parent.
    if (auto* viewport = getViewport())
        viewport->setWantsKeyboardFocus (false);

    CellGrid::parentHierarchyChanged();
}

void ComponentMatrix::setCells (int number, CellMaker maker)
{
    // The old selection goes first, so that the new cells are made against an empty one.
    findSelectionAgain ({});
    makeCellsInView (number, [this, maker = std::move (maker)] (int index)
    {
        auto cell = maker (index);

        if (cell != nullptr)
        {
            // A cell can be made long after its place was selected, when it scrolls into view. Its
            // flag is set directly, so that select() isn't called for something the user didn't do
            // just now.
            cell->cellSelected = isSelected (index);
            cell->addChangeListener (this);
        }

        return cell;
    });
}

void ComponentMatrix::findSelectionAgain (const std::vector<MatrixCell*>& selected)
{
    // Callers collect the selected cells before they change the grid, and their new places are
    // looked up here. With startSelection at -1, the next shift click starts afresh instead of
    // spanning places that mean other cells now. onSelectionChanged isn't called.
    ++listNumber;
    startSelection = focusIndex = -1;
    clickToCome = false;
    selection.clear();

    for (auto* cell : selected)
        if (const int index = getIndexOfCell (*cell); index >= 0)
            selection.push_back (index);
}

bool ComponentMatrix::moveCells (const std::set<const MatrixCell*>& toMove, int index)
{
    const auto selected = getSelectedCell();
    const bool haveMoved = CellGrid::moveCells (toMove, index);
    findSelectionAgain (selected);
    return haveMoved;
}

//---- Removing cells

ComponentMatrix::Cells ComponentMatrix::remove (const std::set<const MatrixCell*>& toRemove)
{
    // Taken as pointers, since places shift: when cell 2 goes, the one selected at 5 is found
    // again at 4. The cells taken out stay alive in `removed` while they are looked up, and drop
    // out of the selection.
    const auto selected = getSelectedCell();
    auto removed = takeOut (toRemove);
    findSelectionAgain (selected);

    // The caller owns the cells now and may keep them longer than the matrix lives, so it must not
    // stay their listener.
    for (auto& cell : removed)
        cell->removeChangeListener (this);

    return removed;
}

std::unique_ptr<MatrixCell> ComponentMatrix::removeCell (MatrixCell& cell)
{
    auto removed = remove ({ &cell });
    return removed.empty() ? nullptr : std::move (removed.front());
}

ComponentMatrix::Cells ComponentMatrix::removeSelectedCells (bool allowEmpty)
{
    const auto selected = getSelectedCell();
    std::set<const MatrixCell*> toRemove (selected.begin(), selected.end());

    // With three cells, all selected, the first two go and the last stays, still selected. The
    // check for an empty set keeps back() from being called on an empty grid.
    if (! allowEmpty && (int) toRemove.size() == getNumCells() && ! toRemove.empty())
        toRemove.erase (getAllCells().back().get());

    return remove (toRemove);
}

ComponentMatrix::Cells ComponentMatrix::removeAllCells (bool allowEmpty)
{
    std::set<const MatrixCell*> toRemove;

    for (auto& cell : getAllCells())
        if (allowEmpty || cell != getAllCells().back())
            toRemove.insert (cell.get());

    setScrollStatus (staysInPlace);
    auto removed = remove (toRemove);

    // If the remaining cell was selected before, this changes nothing and onSelectionChanged stays
    // silent.
    if (getNumCells() > 0)
        setSelection ({ 0 });

    return removed;
}

//---- Selection

// Cells may refresh the whole page when they are told, so none is touched that has gone meanwhile.
void ComponentMatrix::setSelection (const std::vector<int>& wanted)
{
    // Each place is marked as selected before, wanted now, or neither (0). With 1 and 2 selected
    // and { 2, 3, 3 } wanted, `chosen` becomes { 2, 3 }, 3 is to be selected and 1 deselected; 2
    // hears nothing, and the second 3 is dropped.
    enum { was = 1, isWanted = 2 };
    std::vector<char> states ((std::size_t) getNumCells());
    std::vector<int> chosen, toDeselect, toSelect;
    // The pointer is tested first, because listNumber can't be read once the matrix is gone.
    const auto isUnchanged = [this, stillThere = SafePointer<ComponentMatrix> (this), list = listNumber] { return stillThere != nullptr
                                                                                                            && list == listNumber; };

    if (wanted.size() > 1)
        juce::Logger::writeToLog ("User Selected Multiple Items ");

    for (const int i : selection)
        states[(std::size_t) i] = was;

    for (const int i : wanted)
        if (juce::isPositiveAndBelow (i, getNumCells()) && states[(std::size_t) i] != isWanted)
        {
            chosen.push_back (i);

            if (std::exchange (states[(std::size_t) i], isWanted) != was)
                toSelect.push_back (i);
        }

    // The new selection is in place before the first cell is told, so a handler that asks for it
    // gets the new one.
    for (const int i : std::exchange (selection, std::move (chosen)))
        if (states[(std::size_t) i] == was)
            toDeselect.push_back (i);

    focusIndex = -1;

    for (const int i : toDeselect)
        if (auto* cell = isUnchanged() ? findCell (i) : nullptr)
            cell->deselect();

    for (const int i : toSelect)
    {
        if (! isUnchanged())
            return;

        // A handler may have changed the selection without changing the list, so the place is
        // checked once more. A selected place without a cell is passed over; its cell gets the
        // mark when it's made.
        if (auto* cell = findCell (i); cell != nullptr && isSelected (i))
            cell->select (wanted.size() > 1);
    }

    if (isUnchanged() && onSelectionChanged != nullptr && ! (toSelect.empty() && toDeselect.empty()))
        onSelectionChanged();
}

void ComponentMatrix::selectCell (MatrixCell& cell)    { selectCellsWithIndices ({ getIndexOfCell (cell) }); }
void ComponentMatrix::selectAlone (int index)          { choose (index, {}, false); }
void ComponentMatrix::deselectAll()                    { setSelection ({}); }

// Places out of range and doubles may be passed, as setSelection drops them: { 4, 1 } with { 1, 6
// } added gives { 4, 1, 6 }.
void ComponentMatrix::selectCellsWithIndices (const std::vector<int>& indices)
{
    auto wanted = selection;
    wanted.insert (wanted.end(), indices.begin(), indices.end());
    setSelection (wanted);
}

void ComponentMatrix::deselectCell (MatrixCell& cell)
{
    auto wanted = selection;
    std::erase (wanted, getIndexOfCell (cell));
    setSelection (wanted);
}

void ComponentMatrix::selectAll()
{
    std::vector<int> all ((std::size_t) getNumCells());
    std::iota (all.begin(), all.end(), 0);

    if (isLeftOutOfAll != nullptr)
        std::erase_if (all, isLeftOutOfAll);

    setSelection (all);
}

std::vector<MatrixCell*> ComponentMatrix::getSelectedCell() const
{
    std::vector<MatrixCell*> selected;

    // Places out of view may have no cell, so the result can be shorter than getSelection().
    for (const int i : selection)
        if (auto* cell = findCell (i))
            selected.push_back (cell);

    return selected;
}

std::vector<int> ComponentMatrix::getSelectedIndices() const
{
    auto indices = selection;
    std::sort (indices.begin(), indices.end());
    return indices;
}

void ComponentMatrix::removeQTComponentForAll()
{
    for (auto* cell : getSelectedCell())
        cell->removeQTComponent();
}

// What a click on a cell does, or an arrow key that leads to it.
void ComponentMatrix::choose (int index, ModifierKeys mods, bool keepsOthers)
{
    // Otherwise the command key would deselect the very cell whose menu is asked for.
    if (allowMultipleSelection && isSelected (index) && mods.isPopupMenu() && mods.isCommandDown() && ! mods.isShiftDown())
        return;

    const SafePointer<ComponentMatrix> stillThere (this);
    const bool wasSelected = isSelected (index), isRange = allowMultipleSelection && mods.isShiftDown() && startSelection >= 0;
    const bool toggles = allowMultipleSelection && mods.isCommandDown() && ! mods.isShiftDown();
    const int list = listNumber;
    // A plain click wants this cell alone, the command key adds it or takes it out, and shift
    // wants the range from startSelection. A range leaves startSelection where it is: from 2, a
    // shift click on 5 selects 2 to 5, and another on 3 then selects 2 and 3.
    const bool addsToThem = isRange ? mods.isCommandDown() && ! isLibrary : toggles || (wasSelected && (mods.isPopupMenu() || keepsOthers));
    auto wanted = addsToThem ? selection : std::vector<int>();

    if (! isRange)
        startSelection = index;

    // What is done with a range follows the order in which it is shown.
    const juce::Range<int> range (std::min (startSelection, index), std::max (startSelection, index) + 1);

    // Places of the range are taken out and added again at the end: { 4, 9 } with a range from 3
    // to 5 becomes { 9, 3, 4, 5 }.
    if (isRange)
        std::erase_if (wanted, [&] (int i) { return range.contains (i); });

    for (int i = range.getStart(); i < range.getEnd(); ++i)
        wanted.push_back (i);

    // The place is in `wanted` twice by now, from the selection and from the loop; this takes out
    // both.
    if (toggles && wasSelected)
        std::erase (wanted, index);

    setSelection (wanted);

    if (stillThere == nullptr || list != listNumber)
        return;

    // Set after setSelection, which resets it.
    focusIndex = index;

    // setSelection tells only cells whose state changes, so one that was selected already gets its
    // select() here.
    if (auto* cell = findCell (index); cell != nullptr && wasSelected && ! isRange && ! toggles)
        cell->select (false);
}

// With 1, 2 and 3 selected, a plain press on 2 changes nothing yet. If a release follows, 2 is
// chosen, alone unless this is a library; if a drag starts, clickToCome is cleared and the three
// stay selected.
void ComponentMatrix::changeListenerCallback (const MatrixCellMessage& message)
{
    const int index = getIndexOfCell (*message.cell);
    const auto mods = ModifierKeys::getCurrentModifiers();

    if (index < 0)    // it has gone while the mouse was down
        return;

    switch (message.kind)
    {
        case MatrixCellMessage::pressed:
            // The press may begin a drag of all selected cells.
            clickToCome = isSelected (index) && selection.size() > 1 && ! mods.isPopupMenu() && ! mods.isShiftDown()
                       && ! mods.isCommandDown();

            if (! clickToCome)
                choose (index, mods, isLibrary);
            break;

        case MatrixCellMessage::dragStarted:
            clickToCome = false;

            // A press with the command key may just have deselected this cell; choosing it again
            // puts it among those dragged.
            if (! isSelected (index))
                choose (index, mods, isLibrary);
            break;

        case MatrixCellMessage::released:
            // The flag is cleared before choose, after which the matrix may no longer exist.
            if (std::exchange (clickToCome, false))
                choose (index, mods, isLibrary);
            break;
    }
}

void ComponentMatrix::mouseDown (const juce::MouseEvent& e)
{
    if (! e.mods.isCommandDown() && ! e.mods.isShiftDown())
    {
        startSelection = focusIndex = -1;
        deselectAll();
    }

    if (onBackgroundPressed != nullptr)
        onBackgroundPressed();
}

//---- Keyboard

bool ComponentMatrix::keyPressed (const KeyPress& key)
{
    // Up and down go by a whole row: with 4 columns, up from 6 leads to 2 and down to 10.
    const std::pair<int, int> arrows[] = { { KeyPress::leftKey, -1 }, { KeyPress::rightKey, 1 },
                                           { KeyPress::upKey, -getSettings().cols }, { KeyPress::downKey, getSettings().cols } };

    for (auto& [code, cellsFurther] : arrows)
        if (key.isKeyCode (code))
            return moveSelection (cellsFurther, key.getModifiers());

    if (key == KeyPress ('a', ModifierKeys::commandModifier, 0) && allowMultipleSelection)
    {
        selectAll();
        return true;
    }

    // The scrolling comes first, so a library scrolls and still reports the key as unused.
    return scrollByKey (key) && ! isLibrary;
}

bool ComponentMatrix::moveSelection (int cellsFurther, ModifierKeys mods)
{
    // Without a focus the last selected cell counts, and without a selection the first arrow key
    // leads to cell 0. A step out of the grid is used up without moving, unless the grid is empty.
    const int current = focusIndex >= 0 || selection.empty() ? focusIndex : selection.back();
    const int next = current < 0 ? 0 : current + cellsFurther;

    if (! juce::isPositiveAndBelow (next, getNumCells()))
        return getNumCells() > 0;

    const SafePointer<ComponentMatrix> stillThere (this);
    const int list = listNumber;
    // Scrolled first, as a cell may be made only when it comes into view, and setSelection can
    // tell only a cell that exists.
    scrollToIndex (next);
    choose (next, mods, false);

    if (stillThere != nullptr && list == listNumber && onArrowKey != nullptr)
        onArrowKey (next);

    return true;
}

bool ComponentMatrix::scrollByKey (const KeyPress& key)
{
    auto* viewport = getViewport();

    if (viewport == nullptr)
        return false;

    // `end` is the lowest position the view can take: for a grid 1000 high in a view of 300 it is
    // 700, so page down from 500 stops there instead of at 800.
    const int end = getHeight() - viewport->getViewHeight(), current = viewport->getViewPositionY(), page = viewport->getViewHeight();
    int y = 0;

    if (end <= 0)    // the keys may mean something to others, such as a player
        return false;

    if (key.isKeyCode (KeyPress::endKey))              y = end;
    else if (key.isKeyCode (KeyPress::pageUpKey))      y = current - page;
    else if (key.isKeyCode (KeyPress::pageDownKey))    y = current + page;
    else if (! key.isKeyCode (KeyPress::homeKey))      return false;

    y = juce::jlimit (0, end, y);
    setScrollStatus (y == end && ! key.isKeyCode (KeyPress::homeKey) ? followsTheEnd : staysInPlace);
    viewport->setViewPosition (viewport->getViewPositionX(), y);
    return true;
}
