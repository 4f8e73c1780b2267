#include <widgetry/grid/CellGrid.h>

//---- Layout

void CellGrid::setSettings (const ListSettings& newSettings)
{
    settings = newSettings;
    layOut();
}

void CellGrid::setAlignment (Alignment newAlignment)
{
    alignment = newAlignment;
    layOut();
}

// The room of the scroll bar stays free, or the cells would jump when it comes.
void CellGrid::parentSizeChanged()
{
    if (getParentComponent() == nullptr)    // on its way to another page: nobody sees it, and all its cells would come into view
        return;

    if (auto* viewport = getViewport())
        setSize (viewport->getWidth() - viewport->getScrollBarThickness(), getHeight());

    layOut();
}

juce::Viewport* CellGrid::getViewport() const    { return findParentComponentOfClass<juce::Viewport>(); }

// What of it the parent shows.
juce::Rectangle<int> CellGrid::getAreaInView() const
{
    return getParentComponent() != nullptr ? juce::Rectangle<int> (-getX(), -getY(), getParentWidth(), getParentHeight())
                                           : getLocalBounds();
}

int CellGrid::getColumnsFor (int width) const
{
    const int room = width - 1 - settings.leftMargin - settings.rightMargin + settings.interCellSpacingX;
    return juce::jmax (1, room / juce::jmax (1, settings.cellWidth + settings.interCellSpacingX));
}

juce::Rectangle<int> CellGrid::getPlaceOf (int index) const
{
    const auto& s = settings;
    const int stepX = s.cellWidth + s.interCellSpacingX, stepY = s.cellHeight + s.interCellSpacingY;
    const int free = getWidth() - s.cols * stepX + s.interCellSpacingX - s.leftMargin - s.rightMargin;
    return { s.leftMargin + (alignment == centred ? free / 2 : 0) + index % s.cols * stepX, s.topMargin + index / s.cols * stepY,
             s.cellWidth, s.cellHeight };
}

void CellGrid::resized()
{
    if (getWidth() != laidOutWidth)
        layOut();
    else
        fitHeight();
}

void CellGrid::layOut()
{
    laidOutWidth = getWidth();

    if (laidOutWidth <= 0)
        return;

    settings.cols = juce::jlimit (1, getColumnsFor (getWidth()), getNumCells());
    fitHeight();
    showCellsInView();
}

// All that the parent shows at least, so that a press below the cells counts like one between them.
void CellGrid::fitHeight()
{
    auto& s = settings;
    s.rows = (getNumCells() + s.cols - 1) / juce::jmax (1, s.cols);
    const int needed = s.topMargin + s.rows * (s.cellHeight + s.interCellSpacingY) - s.interCellSpacingY + s.bottomMargin;
    setSize (getWidth(), juce::jmax (needed, getParentComponent() != nullptr ? getParentHeight() : 0));
}

// With one row more at either end, which can prepare itself.
void CellGrid::showCellsInView()
{
    const auto area = getAreaInView();
    const int stepY = juce::jmax (1, settings.cellHeight + settings.interCellSpacingY);
    const juce::Range<int> all (0, getNumCells());
    const auto nowInView = area.isEmpty() ? juce::Range<int>()
                                          : all.getIntersectionWith ({ (area.getY() / stepY - 1) * settings.cols,
                                                                       (area.getBottom() / stepY + 2) * settings.cols });
    const auto before = std::exchange (cellsInView, nowInView).getIntersectionWith (all);

    if (makeCell != nullptr)
        return replaceMadeCells (nowInView);

    // One that is being dragged stays until it is let go.
    for (int i = before.getStart(); i < before.getEnd(); ++i)
        if (auto& cell = *cells[(std::size_t) i]; ! nowInView.contains (i) && ! cell.isMouseButtonDown (true))
            cell.setVisible (false);

    for (int i = nowInView.getStart(); i < nowInView.getEnd(); ++i)
    {
        cells[(std::size_t) i]->setBounds (getPlaceOf (i));
        cells[(std::size_t) i]->setVisible (true);
    }
}

void CellGrid::replaceMadeCells (juce::Range<int> nowInView)
{
    for (const int i : std::exchange (madeCells, {}))
    {
        if (auto& cell = cells[(std::size_t) i]; nowInView.contains (i) || cell->isMouseButtonDown (true))
            madeCells.push_back (i);
        else
            retire (std::move (cell));
    }

    for (int i = nowInView.getStart(); i < nowInView.getEnd(); ++i)
    {
        auto& cell = cells[(std::size_t) i];

        if (cell == nullptr && (cell = makeCell (i)) != nullptr)
        {
            madeCells.push_back (i);
            addChildComponent (*cell);
        }

        if (cell != nullptr)
        {
            cell->setBounds (getPlaceOf (i));
            cell->setVisible (true);
        }
    }
}

// One of its own handlers may still be running.
void CellGrid::retire (std::unique_ptr<MatrixCell> cell)
{
    cell->removeQTComponent();
    cell->setVisible (false);
    removeChildComponent (cell.get());

    if (retired.empty())
        juce::MessageManager::callAsync ([grid = SafePointer<CellGrid> (this)]
        {
            if (grid != nullptr)
                grid->retired.clear();
        });

    retired.push_back (std::move (cell));
}

void CellGrid::scrollToIndex (int index)
{
    auto* viewport = getViewport();

    if (index < 0 || viewport == nullptr || getWidth() <= 0)
        return;

    const auto area = getAreaInView(), place = getPlaceOf (index);
    const int highest = place.getBottom() + settings.bottomMargin - area.getHeight();
    viewport->setViewPosition (area.getX(), place.getY() < area.getY() ? place.getY() - settings.topMargin
                                                                       : juce::jmax (area.getY(), highest));
}

//---- Cells

void CellGrid::makeCellsInView (int number, CellMaker maker)
{
    madeCells.clear();

    for (auto& cell : std::exchange (cells, {}))
        if (cell != nullptr)
            retire (std::move (cell));

    if (auto* viewport = getViewport())
        viewport->setViewPosition (0, 0);

    makeCell = std::move (maker);
    cells.resize ((std::size_t) number);
    layOut();
}

MatrixCell* CellGrid::findCell (int index) const
{
    return juce::isPositiveAndBelow (index, getNumCells()) ? cells[(std::size_t) index].get() : nullptr;
}

void CellGrid::append (std::unique_ptr<MatrixCell> newCell)
{
    jassert (makeCell == nullptr);
    addChildComponent (*cells.emplace_back (std::move (newCell)));

    if (additions == 0)
        cellsAdded();
}

void CellGrid::cellsAdded()
{
    layOut();

    if (auto* viewport = getViewport(); viewport != nullptr && scrollStatus == followsTheEnd)
        viewport->setViewPosition (-getX(), getHeight());
}

CellGrid::Cells CellGrid::takeOut (const std::set<const MatrixCell*>& toRemove)
{
    jassert (makeCell == nullptr);
    Cells removed, kept;

    for (auto& cell : cells)
    {
        const bool goes = toRemove.count (cell.get()) > 0;

        if (goes)
            removeChildComponent (cell.get());

        (goes ? removed : kept).push_back (std::move (cell));
    }

    cells = std::move (kept);
    cellsInView = { 0, getNumCells() };           // all may have moved
    layOut();
    return removed;
}

int CellGrid::getIndexOfCell (const MatrixCell& cell) const
{
    const auto found = std::find_if (cells.begin(), cells.end(), [&] (auto& c) { return c.get() == &cell; });
    return found != cells.end() ? (int) (found - cells.begin()) : -1;
}

//---- Order

int CellGrid::getDropIndex (juce::Point<int> point) const
{
    if (getNumCells() == 0)
        return 0;

    const int stepX = settings.cellWidth + settings.interCellSpacingX, stepY = settings.cellHeight + settings.interCellSpacingY;
    const auto fromFirst = point - getPlaceOf (0).getPosition();
    const auto round = [] (int distance, int step) { return juce::jmax (0, juce::roundToInt ((float) distance / (float) step)); };

    return juce::jmin (getNumCells(), settings.cols == 1 ? round (fromFirst.y, stepY)
                                                         : juce::jmax (0, fromFirst.y / stepY) * settings.cols
                                                             + juce::jmin (settings.cols, round (fromFirst.x, stepX)));
}

juce::Rectangle<int> CellGrid::getDropMark (int index) const
{
    constexpr int thickness = 2;
    const bool isRowFull = settings.cols > 1 && index == getNumCells() && index % settings.cols == 0;
    const auto cell = getPlaceOf (isRowFull ? index - 1 : index);

    if (settings.cols == 1)
        return cell.withHeight (thickness).translated (0, -(settings.interCellSpacingY + thickness) / 2);

    const int x = isRowFull ? cell.getRight() + settings.interCellSpacingX / 2 : cell.getX() - (settings.interCellSpacingX + thickness) / 2;
    return cell.withWidth (thickness).withX (x);
}

bool CellGrid::moveCells (const std::set<const MatrixCell*>& toMove, int index)
{
    std::vector<const MatrixCell*> before;

    for (auto& cell : cells)
        before.push_back (cell.get());

    const auto moves = [&] (const auto& cell) { return toMove.count (cell.get()) > 0; };
    const auto place = cells.begin() + juce::jlimit (0, getNumCells(), index);
    std::stable_partition (cells.begin(), place, [&] (const auto& cell) { return ! moves (cell); });
    std::stable_partition (place, cells.end(), moves);

    cellsInView = { 0, getNumCells() };
    layOut();
    return ! std::equal (before.begin(), before.end(), cells.begin(), [] (auto* old, auto& now) { return old == now.get(); });
}
