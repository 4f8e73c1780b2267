// A grid of cells, one or several of which can be selected by mouse and keyboard. Cells are either added one by one, or made as they
// come into view; the selection goes by their places.
#pragma once

#include <widgetry/grid/CellGrid.h>

class ComponentMatrix : public CellGrid, MessageBroadcaster<MatrixCellMessage>::Listener
{
public:
    ComponentMatrix();

    template <typename Cell>
    Cell& addCell (std::unique_ptr<Cell> cell)
    {
        auto& added = *cell;
        added.addChangeListener (this);
        append (std::move (cell));
        return added;
    }

    void setCells (int number, CellMaker);                // from the top, with nothing selected; tells nobody
    bool moveCells (const std::set<const MatrixCell*>&, int index);

    // These give the cells back. Without `allowEmpty` one cell stays, and removeAllCells selects it.
    std::unique_ptr<MatrixCell> removeCell (MatrixCell&);    // Nothing in the program calls this
    Cells removeSelectedCells (bool allowEmpty);
    Cells removeAllCells (bool allowEmpty);

    void setAllowMultipleSelection (bool b)               { allowMultipleSelection = b; }

    // A library keeps the others when one of several selected cells is clicked, and the keys that scroll it go on to others, too.
    bool isLibrary = false;

    void selectCell (MatrixCell&);                        // these three leave the others as they are
    void selectCellsWithIndices (const std::vector<int>&);
    void deselectCell (MatrixCell&);                      // Nothing in the program calls this
    void selectAlone (int index);                         // as a plain click does
    void selectAll();
    void deselectAll();

    const std::vector<int>& getSelection() const          { return selection; }               // in the order in which they were selected
    std::vector<MatrixCell*> getSelectedCell() const;                                         // likewise, those that exist
    std::vector<int> getSelectedIndices() const;                                              // in the order of the grid
    void removeQTComponentForAll();                       // of the selected cells

    void setMouseWasDragged()                             { clickToCome = false; }            // the press on a cell became a drag

    std::function<void()> onSelectionChanged, onBackgroundPressed;
    std::function<void (int index)> onArrowKey;           // it has led to this cell
    std::function<bool (int index)> isLeftOutOfAll;       // when all are selected; unset: none

    void parentHierarchyChanged() override;
    void enablementChanged() override                     { setAlpha (isEnabled() ? 1.0f : 0.4f); }
    void paintOverChildren (juce::Graphics&) override;
    void focusGained (FocusChangeType) override           { repaint(); }
    void focusLost (FocusChangeType) override             { repaint(); }
    void mouseDown (const juce::MouseEvent&) override;
    bool keyPressed (const juce::KeyPress&) override;

private:
    Cells remove (const std::set<const MatrixCell*>&);

    void changeListenerCallback (const MatrixCellMessage&) override;
    void choose (int index, juce::ModifierKeys, bool keepsOthers);    // of several selected, when it is one of them
    void setSelection (const std::vector<int>&);
    void findSelectionAgain (const std::vector<MatrixCell*>&);

    bool isSelected (int index) const
    {
        return std::find (selection.begin(), selection.end(), index) != selection.end();
    }

    bool moveSelection (int cellsFurther, juce::ModifierKeys);
    bool scrollByKey (const juce::KeyPress&);

    std::vector<int> selection;
    int listNumber = 0;                                   // goes up when the places come to mean other cells
    int startSelection = -1;                              // where a range begins
    int focusIndex = -1;                                  // where the next arrow key starts; -1: at the cell selected last
    bool allowMultipleSelection = false, clickToCome = false;
};
