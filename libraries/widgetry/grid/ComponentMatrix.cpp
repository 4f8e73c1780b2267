#include <widgetry/grid/ComponentMatrix.h>
#include <widgetry/skin/SkinDrawing.h>

using juce::KeyPress;
using juce::ModifierKeys;

ComponentMatrix::ComponentMatrix()    { setWantsKeyboardFocus (true); }

void ComponentMatrix::paintOverChildren (juce::Graphics& g)    { drawFocusOutline (g, *this, getAreaInView().getIntersection (getLocalBounds())); }

// The keys are meant for the cells.
void ComponentMatrix::parentHierarchyChanged()
{
    if (auto* viewport = getViewport())
        viewport->setWantsKeyboardFocus (false);

    CellGrid::parentHierarchyChanged();
}

//---- Removing cells

ComponentMatrix::Cells ComponentMatrix::remove (const std::set<const MatrixCell*>& toRemove)
{
    selectedCells.erase (std::remove_if (selectedCells.begin(), selectedCells.end(), [&] (auto* cell) { return toRemove.count (cell) > 0; }), selectedCells.end());
    startSelection = focusIndex = -1;
    clickToCome = false;
    auto removed = takeOut (toRemove);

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
    std::set<const MatrixCell*> toRemove (selectedCells.begin(), selectedCells.end());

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

    if (getNumCells() > 0)
        setSelection ({ &getCell (0) });

    return removed;
}

//---- Selection

// Cells may refresh the whole page when they are told, so none is touched that has gone meanwhile.
void ComponentMatrix::setSelection (const std::vector<MatrixCell*>& wanted)
{
    const std::set<MatrixCell*> wantedSet (wanted.begin(), wanted.end());
    std::set<MatrixCell*> known (selectedCells.begin(), selectedCells.end());
    std::vector<SafePointer<MatrixCell>> toDeselect, toSelect;

    if (wanted.size() > 1)
        juce::Logger::writeToLog ("User Selected Multiple Items ");

    for (auto* cell : std::exchange (selectedCells, {}))
    {
        if (wantedSet.count (cell) > 0)
            selectedCells.push_back (cell);
        else
            toDeselect.emplace_back (cell);
    }

    for (auto* cell : wanted)
        if (known.insert (cell).second)
            toSelect.emplace_back (cell);

    for (auto& cell : toDeselect)
        if (cell != nullptr)
            cell->deselect();

    for (auto& cell : toSelect)
    {
        if (cell == nullptr || cell->getParentComponent() != this)
            return;

        selectedCells.push_back (cell);
        cell->select (wanted.size() > 1);
    }
}

void ComponentMatrix::selectCell (MatrixCell& cell)
{
    auto wanted = selectedCells;
    wanted.push_back (&cell);
    setSelection (wanted);
}

void ComponentMatrix::selectCellsWithIndices (const std::vector<int>& indices)
{
    auto wanted = selectedCells;

    for (int i : indices)
        if (juce::isPositiveAndBelow (i, getNumCells()))
            wanted.push_back (&getCell (i));

    setSelection (wanted);
}

void ComponentMatrix::deselectCell (MatrixCell& cell)
{
    auto wanted = selectedCells;
    wanted.erase (std::remove (wanted.begin(), wanted.end(), &cell), wanted.end());
    setSelection (wanted);
}

void ComponentMatrix::selectAll()
{
    std::vector<MatrixCell*> all;

    for (auto& cell : getAllCells())
        all.push_back (cell.get());

    setSelection (all);
}

void ComponentMatrix::deselectAll()    { setSelection ({}); }

std::vector<int> ComponentMatrix::getSelectedIndices() const
{
    std::vector<int> indices;

    for (int i = 0; i < getNumCells(); ++i)
        if (getCell (i).isCellSelected())
            indices.push_back (i);

    return indices;
}

void ComponentMatrix::removeQTComponentForAll()
{
    for (auto* cell : selectedCells)
        cell->removeQTComponent();
}

// What a click on a cell does, or an arrow key that leads to it.
void ComponentMatrix::choose (MatrixCell& cell, ModifierKeys mods)
{
    const int index = focusIndex = getIndexOfCell (cell);
    const bool isSelected = cell.isCellSelected();

    if (allowMultipleSelection && mods.isShiftDown() && startSelection >= 0)
    {
        auto wanted = mods.isCommandDown() ? selectedCells : std::vector<MatrixCell*>();

        // The cell chosen last comes last.
        for (int i = startSelection, step = index < i ? -1 : 1; i != index + step; i += step)
            wanted.push_back (&getCell (i));

        return setSelection (wanted);
    }

    startSelection = index;

    if (allowMultipleSelection && mods.isCommandDown() && ! mods.isShiftDown())
        return isSelected ? deselectCell (cell) : selectCell (cell);

    const SafePointer<MatrixCell> stillThere (&cell);

    if (! (isSelected && mods.isPopupMenu()))
        setSelection ({ &cell });

    if (isSelected && stillThere != nullptr)
        stillThere->select (selectedCells.size() > 1);
}

void ComponentMatrix::changeListenerCallback (const MatrixCellMessage& message)
{
    auto& cell = *message.cell;
    const auto mods = ModifierKeys::getCurrentModifiers();

    switch (message.kind)
    {
        case MatrixCellMessage::pressed:
            // The press may begin a drag of all selected cells.
            clickToCome = cell.isCellSelected() && selectedCells.size() > 1 && ! mods.isPopupMenu() && ! mods.isShiftDown() && ! mods.isCommandDown();

            if (! clickToCome)
                choose (cell, mods);
            break;

        case MatrixCellMessage::dragStarted:
            clickToCome = false;

            if (! cell.isCellSelected())
                choose (cell, mods);
            break;

        case MatrixCellMessage::released:
            if (std::exchange (clickToCome, false))
                choose (cell, mods);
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
    const std::pair<int, int> arrows[] = { { KeyPress::leftKey, -1 }, { KeyPress::rightKey, 1 },
                                           { KeyPress::upKey, -getSettings().cols }, { KeyPress::downKey, getSettings().cols } };

    for (auto& [code, cellsFurther] : arrows)
        if (key.isKeyCode (code))
            return moveSelection (cellsFurther, key.getModifiers());

    if (key == KeyPress ('a', ModifierKeys::commandModifier, 0) && allowMultipleSelection)
    {
        if (maySelectAll == nullptr || maySelectAll())
            selectAll();

        return true;
    }

    return scrollByKey (key);
}

bool ComponentMatrix::moveSelection (int cellsFurther, ModifierKeys mods)
{
    const int current = focusIndex >= 0 || selectedCells.empty() ? focusIndex : getIndexOfCell (*selectedCells.back());
    const int next = current < 0 ? 0 : current + cellsFurther;

    if (! juce::isPositiveAndBelow (next, getNumCells()))
        return getNumCells() > 0;

    const SafePointer<ComponentMatrix> stillThere (this);
    const SafePointer<MatrixCell> cell (&getCell (next));
    arrowKeyPressed = true;
    scrollToCell (*cell);
    choose (*cell, mods);

    if (stillThere != nullptr)
        arrowKeyPressed = false;

    return true;
}

bool ComponentMatrix::scrollByKey (const KeyPress& key)
{
    auto* viewport = getViewport();

    if (viewport == nullptr)
        return false;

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
