// Lays equally large cells out in rows. It stays quick with thousands of them, since only those in view are visible and in their
// place; with a cell maker only those exist at all. In a viewport it takes its size by itself, elsewhere its width from the owner.
#pragma once

#include <widgetry/grid/MatrixCell.h>

struct ListSettings
{
    int interCellSpacingX = 5, interCellSpacingY = 5;
    int topMargin = 5, bottomMargin = 5, rightMargin = 5, leftMargin = 5;
    int rows = 0, cols = 0;                               // as laid out last; not for setting
    int cellHeight = 100, cellWidth = 100;
};

class CellGrid : public juce::Component
{
public:
    enum Alignment { left, centred };                     // of the block of columns
    enum SCROLL_STATUS { staysInPlace, followsTheEnd };   // the view, when cells are added
    using Cells = std::vector<std::unique_ptr<MatrixCell>>;
    using CellMaker = std::function<std::unique_ptr<MatrixCell> (int index)>;    // null: the place stays empty

    const ListSettings& getSettings() const               { return settings; }
    void setSettings (const ListSettings&);
    void setAlignment (Alignment);
    void setScrollStatus (SCROLL_STATUS s)                { scrollStatus = s; }
    void scrollToCell (const MatrixCell& cell)            { scrollToIndex (getIndexOfCell (cell)); }
    void scrollToIndex (int);                             // as little as needed to see all of it

    const Cells& getAllCells() const                      { return cells; }
    MatrixCell& getCell (int index) const                 { return *cells[(std::size_t) index]; }
    MatrixCell* findCell (int index) const;               // null: there is none, or it is out of view and not made
    int getNumCells() const                               { return (int) cells.size(); }
    int getIndexOfCell (const MatrixCell&) const;         // -1 when it isn't here

    // Of cells that are dragged to another place: before which one they go, and the line to draw there.
    int getDropIndex (juce::Point<int>) const;
    juce::Rectangle<int> getDropMark (int index) const;
    bool moveCells (const std::set<const MatrixCell*>&, int index);    // they keep their order; false: they stood there

    // Cells that are added while one of these exists are laid out together when it goes.
    class Addition
    {
    public:
        explicit Addition (CellGrid& g) : grid (&g)       { ++g.additions; }
        ~Addition()
        {
            if (grid != nullptr && --grid->additions == 0)
                grid->cellsAdded();
        }
        JUCE_DECLARE_NON_COPYABLE (Addition)

    private:
        const SafePointer<CellGrid> grid;
    };

    void resized() override;
    void moved() override                                 { showCellsInView(); }
    void parentSizeChanged() override;
    void parentHierarchyChanged() override                { parentSizeChanged(); }

protected:
    void append (std::unique_ptr<MatrixCell>);
    void makeCellsInView (int number, CellMaker);         // instead of all that were there. They may be in one of their own handlers
    Cells takeOut (const std::set<const MatrixCell*>&);
    juce::Viewport* getViewport() const;
    juce::Rectangle<int> getAreaInView() const;

private:
    int getColumnsFor (int width) const;
    juce::Rectangle<int> getPlaceOf (int index) const;
    void layOut();
    void cellsAdded();
    void fitHeight();
    void showCellsInView();
    void replaceMadeCells (juce::Range<int> nowInView);
    void retire (std::unique_ptr<MatrixCell>);

    ListSettings settings;
    Alignment alignment = centred;
    SCROLL_STATUS scrollStatus = staysInPlace;
    Cells cells, retired;                                 // the latter until the next message
    CellMaker makeCell;
    std::vector<int> madeCells;
    juce::Range<int> cellsInView;
    int laidOutWidth = 0, additions = 0;
};
