/*
 * Arranges cells in rows, shows those near the visible area and keeps track of which are selected.
 * Changes of size, settings or cells lead to layOut, which sets the columns, then the height, then
 * the cells in view; scrolling moves the component and needs only the last step. Cells report
 * presses, drags and releases as messages, and these, like the arrow keys, end in choose, which
 * works out the wanted cells. Every change of selection apart from removal goes through
 * setSelection, which tells the cells concerned. Indices held between calls are void once cells
 * are taken out, so takeOut resets them.
 */
#include <kit/widgets/ComponentMatrix.h>
#include <widgetry/skin/SkinDrawing.h>

using juce::KeyPress;
using juce::ModifierKeys;

ComponentMatrix::ComponentMatrix()    { setWantsKeyboardFocus (true); }

//---- Layout

void ComponentMatrix::setSettings (const ListSettings& newSettings)
{
    settings = newSettings;
    layOut();
}

void ComponentMatrix::setAlignment (Alignment newAlignment)
{
    alignment = newAlignment;
    layOut();
}

// The room of the scroll bar stays free, or the cells would jump when it comes.
void ComponentMatrix::parentSizeChanged()
{
    if (auto* viewport = getViewport())
        setSize (viewport->getWidth() - viewport->getScrollBarThickness(), getHeight());

    // The parent's height counts too, so this is needed even when the width stays the same and
    // resized isn't called.
    layOut();
}

// The keys are meant for the cells.
void ComponentMatrix::parentHierarchyChanged()
{
    if (auto* viewport = getViewport())
        viewport->setWantsKeyboardFocus (false);

    parentSizeChanged();
}

juce::Viewport* ComponentMatrix::getViewport() const    { return findParentComponentOfClass<juce::Viewport>(); }

// What of it the parent shows.
juce::Rectangle<int> ComponentMatrix::getAreaInView() const
{
    // In own coordinates: scrolled to y = -300 in a parent 400 high, this gives 300 to 700.
    return getParentComponent() != nullptr ? juce::Rectangle<int> (-getX(), -getY(), getParentWidth(), getParentHeight()) : getLocalBounds();
}

int ComponentMatrix::getColumnsFor (int width) const
{
    // The last column needs no gap behind it, so one gap is added to the room. With the default
    // settings four columns need a width of 426: 426 - 1 - 5 - 5 + 5 = 420, and 420 / 105 = 4. At
    // 425 there are three.
    const int room = width - 1 - settings.leftMargin - settings.rightMargin + settings.interCellSpacingX;
    return juce::jmax (1, room / juce::jmax (1, settings.cellWidth + settings.interCellSpacingX));
}

juce::Rectangle<int> ComponentMatrix::getPlaceOf (int index) const
{
    const auto& s = settings;
    const int stepX = s.cellWidth + s.interCellSpacingX, stepY = s.cellHeight + s.interCellSpacingY;
    // What the columns leave over, half of which goes to the left when centred. Width 500 with
    // four default columns leaves 500 - 420 + 5 - 10 = 75, so index 5 lies at x = 5 + 37 + 105 =
    // 147 and y = 5 + 105 = 110. It divides by cols, so layOut must have set that before.
    const int free = getWidth() - s.cols * stepX + s.interCellSpacingX - s.leftMargin - s.rightMargin;
    return { s.leftMargin + (alignment == centred ? free / 2 : 0) + index % s.cols * stepX, s.topMargin + index / s.cols * stepY, s.cellWidth, s.cellHeight };
}

void ComponentMatrix::resized()
{
    // fitHeight changes the size and so comes back here. As the width is the same then, only the
    // height is looked at again, and the layout doesn't start anew.
    if (getWidth() != laidOutWidth)
        layOut();
    else
        fitHeight();
}

void ComponentMatrix::layOut()
{
    // Must be noted before fitHeight is called, because resized compares with it.
    laidOutWidth = getWidth();

    if (laidOutWidth <= 0)
        return;

    // Fewer cells than would fit get just as many columns, so that a short row can be centred.
    // Without cells it is 1, which keeps the divisions by cols valid.
    settings.cols = juce::jlimit (1, getColumnsFor (getWidth()), getNumCells());
    fitHeight();
    showCellsInView();
}

// All that the parent shows at least, so that a press below the cells counts like one between them.
void ComponentMatrix::fitHeight()
{
    auto& s = settings;
    // Rounded up: 9 cells in 4 columns make (9 + 3) / 4 = 3 rows. With the default settings these
    // need 5 + 3 * 105 - 5 + 5 = 320 pixels.
    s.rows = (getNumCells() + s.cols - 1) / juce::jmax (1, s.cols);
    const int needed = s.topMargin + s.rows * (s.cellHeight + s.interCellSpacingY) - s.interCellSpacingY + s.bottomMargin;
    setSize (getWidth(), juce::jmax (needed, getParentComponent() != nullptr ? getParentHeight() : 0));
}

// With one row more at either end, which can prepare itself.
void ComponentMatrix::showCellsInView()
{
    const auto area = getAreaInView();
    const int stepY = juce::jmax (1, settings.cellHeight + settings.interCellSpacingY);
    const juce::Range<int> all (0, getNumCells());
    // With four columns and a step of 105, a view from 300 to 700 gives rows 1 to 7, that is cells
    // 4 to 31. The intersection cuts off what lies before the first cell or behind the last.
    const auto nowInView = area.isEmpty() ? juce::Range<int>()
                                          : all.getIntersectionWith ({ (area.getY() / stepY - 1) * settings.cols, (area.getBottom() / stepY + 2) * settings.cols });
    // The former range is cut to the present number of cells, as it is used for indexing below.
    const auto before = std::exchange (cellsInView, nowInView).getIntersectionWith (all);

    // One that is being dragged stays until it is let go.
    for (int i = before.getStart(); i < before.getEnd(); ++i)
        if (auto& cell = *cells[(std::size_t) i]; ! nowInView.contains (i) && ! cell.isMouseButtonDown (true))
            cell.setVisible (false);

    for (int i = nowInView.getStart(); i < nowInView.getEnd(); ++i)
    {
        // Cells get their bounds only here. One out of view may still have old bounds, so ask
        // getPlaceOf for its position and not the cell.
        cells[(std::size_t) i]->setBounds (getPlaceOf (i));
        cells[(std::size_t) i]->setVisible (true);
    }
}

void ComponentMatrix::scrollToCell (const MatrixCell& cell)
{
    const int index = getIndexOfCell (cell);
    auto* viewport = getViewport();

    if (index < 0 || viewport == nullptr || getWidth() <= 0)
        return;

    const auto area = getAreaInView(), place = getPlaceOf (index);
    // A cell above the view comes to its top, one below to its bottom. With a view from 300 to
    // 700, a cell ending at 840 moves it to 840 + 5 - 400 = 445. For a cell already in view the
    // result would be less than 300, and jmax leaves the view where it is.
    viewport->setViewPosition (area.getX(), place.getY() < area.getY() ? place.getY() - settings.topMargin
                                                                       : juce::jmax (area.getY(), place.getBottom() + settings.bottomMargin - area.getHeight()));
}

void ComponentMatrix::paintOverChildren (juce::Graphics& g)    { drawFocusOutline (g, *this, getAreaInView().getIntersection (getLocalBounds())); }

//---- Cells

void ComponentMatrix::append (std::unique_ptr<MatrixCell> newCell)
{
    auto& cell = *cells.emplace_back (std::move (newCell));
    cell.addChangeListener (this);
    // Added invisible; showCellsInView decides whether it appears.
    addChildComponent (cell);

    if (getNumCells() <= getColumnsFor (getWidth()))
    {
        layOut();                                 // the first row grows
    }
    else if (getWidth() > 0)
    {
        // Once the first row is full the columns no longer change, so the cells before this one
        // keep their places and a full layout can be spared.
        fitHeight();
        showCellsInView();
    }

    // The height is further than the view can go; the viewport stops at the end.
    if (auto* viewport = getViewport(); viewport != nullptr && scrollStatus == followsTheEnd)
        viewport->setViewPosition (-getX(), getHeight());
}

int ComponentMatrix::getIndexOfCell (const MatrixCell& cell) const
{
    const auto found = std::find_if (cells.begin(), cells.end(), [&] (auto& c) { return c.get() == &cell; });
    return found != cells.end() ? (int) (found - cells.begin()) : -1;
}

// All removal comes through here. The cells handed back have neither parent nor listener and
// belong to the caller; the others keep their order. The removed ones are dropped from the
// selection without a call of deselect.
ComponentMatrix::Cells ComponentMatrix::takeOut (const std::set<const MatrixCell*>& toRemove)
{
    Cells removed, kept;

    for (auto& cell : cells)
    {
        if (toRemove.count (cell.get()) == 0)
        {
            kept.push_back (std::move (cell));
            continue;
        }

        cell->removeChangeListener (this);
        removeChildComponent (cell.get());
        removed.push_back (std::move (cell));
    }

    cells = std::move (kept);
    selectedCells.erase (std::remove_if (selectedCells.begin(), selectedCells.end(), [&] (auto* cell) { return toRemove.count (cell) > 0; }), selectedCells.end());
    startSelection = focusIndex = -1;
    clickToCome = false;
    // The whole range counts as shown before, so that showCellsInView looks at each cell and hides
    // those whose new place is out of view.
    cellsInView = { 0, getNumCells() };           // all may have moved
    layOut();
    return removed;
}

std::unique_ptr<MatrixCell> ComponentMatrix::removeCell (MatrixCell& cell)
{
    // A cell that isn't in the grid leaves the result empty, and the caller gets nullptr.
    auto removed = takeOut ({ &cell });
    return removed.empty() ? nullptr : std::move (removed.front());
}

ComponentMatrix::Cells ComponentMatrix::removeSelectedCells (bool allowEmpty)
{
    std::set<const MatrixCell*> toRemove (selectedCells.begin(), selectedCells.end());

    // When all are selected, the last cell of the grid stays, and stays selected, since takeOut
    // drops only what it removes.
    if (! allowEmpty && (int) toRemove.size() == getNumCells() && ! cells.empty())
        toRemove.erase (cells.back().get());

    return takeOut (toRemove);
}

ComponentMatrix::Cells ComponentMatrix::removeAllCells (bool allowEmpty)
{
    std::set<const MatrixCell*> toRemove;

    for (auto& cell : cells)
        if (allowEmpty || cell != cells.back())
            toRemove.insert (cell.get());

    // Cells added afterwards don't pull the view along until someone asks for it again.
    scrollStatus = staysInPlace;
    auto removed = takeOut (toRemove);

    if (! cells.empty())
        setSelection ({ cells.front().get() });

    return removed;
}

//---- Selection

// Cells may refresh the whole page when they are told, so none is touched that has gone meanwhile.
void ComponentMatrix::setSelection (const std::vector<MatrixCell*>& wanted)
{
    // Both as sets, to find the difference: a cell that was selected and still is wanted gets no
    // call at all.
    const std::set<MatrixCell*> wantedSet (wanted.begin(), wanted.end()), before (selectedCells.begin(), selectedCells.end());
    std::vector<SafePointer<MatrixCell>> toDeselect, toSelect;

    if (wanted.size() > 1)
        juce::Logger::writeToLog ("User Selected Multiple Items ");

    // The list is emptied and refilled with those that stay, in their old order; new ones follow
    // behind. So the back is the cell selected last, from which moveSelection can start.
    for (auto* cell : std::exchange (selectedCells, {}))
    {
        if (wantedSet.count (cell) > 0)
            selectedCells.push_back (cell);
        else
            toDeselect.emplace_back (cell);
    }

    for (auto* cell : wanted)
        if (before.count (cell) == 0)
            toSelect.emplace_back (cell);

    for (auto& cell : toDeselect)
        if (cell != nullptr)
            cell->deselect();

    for (auto& cell : toSelect)
    {
        // If a cell was deleted or has left the grid, the page has been rebuilt by one of the
        // calls, and the rest of the wish is dropped.
        if (cell == nullptr || cell->getParentComponent() != this)
            return;

        // Listed before it is told, so that it finds itself among the selected cells when it asks
        // the grid.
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
            wanted.push_back (cells[(std::size_t) i].get());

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

    for (auto& cell : cells)
        all.push_back (cell.get());

    setSelection (all);
}

void ComponentMatrix::deselectAll()    { setSelection ({}); }

std::vector<int> ComponentMatrix::getSelectedIndices() const
{
    std::vector<int> indices;

    // Goes through the grid and asks the cells themselves, because selectedCells has the order of
    // selection.
    for (int i = 0; i < getNumCells(); ++i)
        if (cells[(std::size_t) i]->isCellSelected())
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
        // From 5 to 2 the step is -1 and the loop takes 5, 4, 3, 2. With Command the range adds to
        // what is selected, otherwise it replaces it. startSelection stays at 5, so Shift with
        // cell 8 next gives 5 to 8.
        auto wanted = mods.isCommandDown() ? selectedCells : std::vector<MatrixCell*>();

        // The cell chosen last comes last.
        for (int i = startSelection, step = index < i ? -1 : 1; i != index + step; i += step)
            wanted.push_back (cells[(std::size_t) i].get());

        return setSelection (wanted);
    }

    startSelection = index;

    if (allowMultipleSelection && mods.isCommandDown() && ! mods.isShiftDown())
        return isSelected ? deselectCell (cell) : selectCell (cell);

    // setSelection calls into cells, which may delete this one.
    const SafePointer<MatrixCell> stillThere (&cell);

    // A right click on a selected cell leaves the others selected, so that the menu can act on all
    // of them.
    if (! (isSelected && mods.isPopupMenu()))
        setSelection ({ &cell });

    // setSelection tells only cells that are new to the selection, so one that was selected
    // already is told here that it was chosen again.
    if (isSelected && stillThere != nullptr)
        stillThere->select (selectedCells.size() > 1);
}

// A plain press on one of several selected cells must not drop the others yet. It is only noted in
// clickToCome; the release then chooses the cell alone, unless a drag came in between.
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

            // Happens when a press with Command has just deselected the cell: the drag selects it
            // again, so that it is among what is dragged.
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
    // With Command or Shift held the selection survives a press beside the cells, since the user
    // is probably about to extend it.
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
                                           { KeyPress::upKey, -settings.cols }, { KeyPress::downKey, settings.cols } };

    // The modifiers go along, so that Shift with an arrow extends the range as Shift with a click
    // does.
    for (auto& [code, cellsFurther] : arrows)
        if (key.isKeyCode (code))
            return moveSelection (cellsFurther, key.getModifiers());

    if (key == KeyPress ('a', ModifierKeys::commandModifier, 0) && allowMultipleSelection)
    {
        if (maySelectAll == nullptr || maySelectAll())
            selectAll();

        // Also true when selecting all was refused, so that the key isn't offered to anyone else.
        return true;
    }

    return scrollByKey (key);
}

bool ComponentMatrix::moveSelection (int cellsFurther, ModifierKeys mods)
{
    // With neither a focus nor a selection this is -1, and any arrow leads to the first cell.
    // Otherwise only the index counts: right from the end of a row goes to the start of the next.
    const int current = focusIndex >= 0 || selectedCells.empty() ? focusIndex : getIndexOfCell (*selectedCells.back());
    const int next = current < 0 ? 0 : current + cellsFurther;

    // At the edge the key is used up without effect; an empty grid lets it pass.
    if (! juce::isPositiveAndBelow (next, getNumCells()))
        return ! cells.empty();

    const SafePointer<ComponentMatrix> stillThere (this);
    const SafePointer<MatrixCell> cell (cells[(std::size_t) next].get());
    arrowKeyPressed = true;
    // Scrolling comes first, so that in a viewport the cell is placed and visible by the time it
    // is told.
    scrollToCell (*cell);
    choose (*cell, mods);

    // Choosing a cell may delete the whole grid, and then the flag must not be written.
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

    if (key.isKeyCode (KeyPress::endKey))              y = end;
    else if (key.isKeyCode (KeyPress::pageUpKey))      y = current - page;
    else if (key.isKeyCode (KeyPress::pageDownKey))    y = current + page;
    else if (! key.isKeyCode (KeyPress::homeKey))      return false;

    y = juce::jlimit (0, juce::jmax (0, end), y);
    // Reaching the end by End or by paging makes the view follow new cells, and leaving it by key
    // stops that. At height 1000 with a view of 400 the end is 600: Page Down from 300 asks for
    // 700, is limited to 600 and follows. Home never does, even if everything fits and the end is
    // 0.
    scrollStatus = y == end && ! key.isKeyCode (KeyPress::homeKey) ? followsTheEnd : staysInPlace;
    viewport->setViewPosition (viewport->getViewPositionX(), y);
    return true;
}
