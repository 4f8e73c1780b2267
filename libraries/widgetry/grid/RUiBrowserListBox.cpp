/*
 * Shows one page of a list in a matrix and translates between the two ways of counting: firstItem
 * is subtracted from places in the list on the way to the matrix, and added to places of cells on
 * the way back. setItems fixes firstItem for the list it shows. What the user chooses by arrow or
 * return key goes through choose to onChosen.
 */
#include <widgetry/grid/RUiBrowserListBox.h>
#include <widgetry/grid/CellSizes.h>
#include <widgetry/grid/RUiThumbnailCell.h>
#include <widgetry/lists/ItemMenuPlace.h>
#include <widgetry/skin/SkinSelector.h>

RUiBrowserListBox::RUiBrowserListBox()
{
    setScrollBarThickness (13);
    setScrollBarsShown (true, false);
    setSingleStepSizes (16, 40);    // a step of the wheel: most of a row
    matrix.setAlignment (CellGrid::left);
    matrix.onArrowKey = [this] (int cell) { choose (firstItem + cell, Choice::byArrowKey); };
    matrix.onSelectionChanged = [this] { if (onSelectionChanged != nullptr) onSelectionChanged(); };
    // The matrix is a member, so the viewport must not delete it.
    setViewedComponent (&matrix, false);
}

//---- Items

void RUiBrowserListBox::setItems (int number, CellGrid::CellMaker makeCell)
{
    // With a page from 20 to 40 and 35 items, 15 cells are made, and cell 3 shows item 23. A page
    // beyond the end gives no cells.
    firstItem = page.getStart();
    matrix.setCells (page.getIntersectionWith ({ 0, number }).getLength(),
                     [first = firstItem, makeCell] (int cell) { return makeCell (first + cell); });
}

void RUiBrowserListBox::itemChanged (int index)
{
    if (auto* cell = dynamic_cast<RUiThumbnailCell*> (findCell (index)))
        cell->itemChanged();
}

int RUiBrowserListBox::getItemIndex (const MatrixCell& cell) const
{
    const int place = matrix.getIndexOfCell (cell);
    return place >= 0 ? firstItem + place : -1;
}

//---- Selection

std::vector<int> RUiBrowserListBox::getSelection() const
{
    auto indexes = matrix.getSelection();

    for (auto& index : indexes)
        index += firstItem;

    return indexes;
}

void RUiBrowserListBox::selectItems (const std::vector<int>& indexes)
{
    std::vector<int> cells;

    for (const int index : indexes)
        if (juce::isPositiveAndBelow (index - firstItem, matrix.getNumCells()))
            cells.push_back (index - firstItem);

    // Several items may lie far apart, so the view moves for a single one only.
    if (cells.size() == 1)
        matrix.scrollToIndex (cells.front());

    matrix.selectCellsWithIndices (cells);
}

void RUiBrowserListBox::selectItem (int index)
{
    if (juce::isPositiveAndBelow (index - firstItem, matrix.getNumCells()))
        matrix.selectAlone (index - firstItem);
}

void RUiBrowserListBox::choose (int index, Choice how)
{
    const auto selected = getSelection();
    const bool isPlainClick = how == Choice::byClick && ! juce::ModifierKeys::currentModifiers.isAnyModifierKeyDown();

    // Goes on if the item is the sole one selected, or one of several and clicked without modifier
    // keys. A click that extends or reduces a selection of several thus doesn't apply an item.
    if (selected != std::vector { index } && ! (isPlainClick && std::count (selected.begin(), selected.end(), index) > 0))
        return;

    matrix.scrollToIndex (index - firstItem);

    if (const auto chosen = onChosen)    // which may set another
        chosen (index, how);
}

bool RUiBrowserListBox::keyPressed (const juce::KeyPress& key)
{
    // The matrix has the focus, so keys arrive here after it has left them unused. The menu opens
    // at the item selected last, if that has a cell. A library doesn't pass the rest to the
    // viewport, but leaves them to its parents.
    const auto selected = getSelection();

    if (key == juce::KeyPress::returnKey && selected.size() == 1)
        choose (selected.front(), Choice::byReturnKey);
    else if (key == juce::KeyPress::deleteKey && ! selected.empty() && onDeleteKey != nullptr)
        onDeleteKey();
    else if (auto* cell = selected.empty() ? nullptr : dynamic_cast<RUiThumbnailCell*> (findCell (selected.back()));
             cell != nullptr && ItemMenuPlace::isAskedForBy (key))
        ItemMenuPlace::openAt (*cell, cell->getLocalBounds(), [cell] { cell->showMenu(); });
    else
        return ! matrix.isLibrary && Viewport::keyPressed (key);

    return true;
}

//---- Look

void RUiBrowserListBox::setView (const ThumbnailView& view, CellRatioType ratio, bool keepsCaptionStrip)
{
    const bool hasStrip = view.nameShown || keepsCaptionStrip;
    cellLook = { .enlargesPictures = true, .showsNames = view.nameShown, .showsMarksAlways = ! view.iconsOnMouseOver,
                 .hasCaptionStrip = hasStrip, .isLibrary = true };
    // Captured by value, since the function is called at later resizes, when the caller's view may
    // be gone.
    getCellSizes = [=] (int width) { return getThumbnailSizes (view, ratio, width, hasStrip); };
    matrix.isLibrary = true;
    layOutCells();
    repaint();
}

void RUiBrowserListBox::layOutCells()
{
    // The bar's thickness is taken off whether it shows or not, so the cells keep their size when
    // it comes or goes.
    if (getCellSizes != nullptr)
        matrix.setSettings (getCellSizes (getWidth() - getScrollBarThickness()));
}

void RUiBrowserListBox::resized()
{
    Viewport::resized();
    layOutCells();
}

void RUiBrowserListBox::paint (juce::Graphics& g)
{
    g.fillAll (background.value_or (SkinSelector::getSkinInstance().getBrowserPanelBackgroundColour()));
}
