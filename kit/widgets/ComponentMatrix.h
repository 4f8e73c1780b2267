// A grid of equally large cells in a viewport, one or several of which can be selected by mouse and keyboard. It stays quick with
// thousands of cells, since only those in view are visible.
#pragma once

#include <kit/widgets/MatrixCell.h>

struct ListSettings
{
    int interCellSpacingX = 5, interCellSpacingY = 5;
    int topMargin = 5, bottomMargin = 5, rightMargin = 5, leftMargin = 5;
    int rows = 0, cols = 0;                               // as laid out last; not for setting
    int cellHeight = 100, cellWidth = 100;
};

class ComponentMatrix : public juce::Component, MessageBroadcaster<MatrixCellMessage>::Listener
{
public:
    enum Alignment { left, centred };
    enum SCROLL_STATUS { staysInPlace, followsTheEnd };   // the view, when cells are added

    ComponentMatrix();

    //---- Layout. In a viewport it takes its size by itself, elsewhere its width from the owner.

    const ListSettings& getSettings() const               { return settings; }
    void setSettings (const ListSettings&);
    void setAlignment (Alignment);
    void setScrollStatus (SCROLL_STATUS s)                { scrollStatus = s; }
    void scrollToCell (const MatrixCell&);                // as little as needed to see all of it

    //---- Cells

    template <typename Cell>
    Cell& addCell (std::unique_ptr<Cell> cell)
    {
        auto& added = *cell;
        append (std::move (cell));
        return added;
    }

    // These give the cells back. Without `allowEmpty` one cell stays, and removeAllCells selects it.
    using Cells = std::vector<std::unique_ptr<MatrixCell>>;
    std::unique_ptr<MatrixCell> removeCell (MatrixCell&);
    Cells removeSelectedCells (bool allowEmpty);
    Cells removeAllCells (bool allowEmpty);

    const Cells& getAllCells() const                      { return cells; }
    int getNumCells() const                               { return (int) cells.size(); }
    int getIndexOfCell (const MatrixCell&) const;         // -1 when it isn't here

    //---- Selection

    void setAllowMultipleSelection (bool b)               { allowMultipleSelection = b; }
    void selectCell (MatrixCell&);                        // these three leave the others as they are
    void selectCellsWithIndices (const std::vector<int>&);
    void deselectCell (MatrixCell&);
    void selectAll();
    void deselectAll();

    const std::vector<MatrixCell*>& getSelectedCell() const    { return selectedCells; }     // in the order in which they were selected
    std::vector<int> getSelectedIndices() const;                                              // in the order of the grid
    void removeQTComponentForAll();                       // of the selected cells

    bool IsArrowKeyPressed() const                        { return arrowKeyPressed; }         // for a cell that is told it's selected
    void setMouseWasDragged()                             { clickToCome = false; }            // the press on a cell became a drag

    std::function<void()> onBackgroundPressed;
    std::function<bool()> maySelectAll;                   // asked before the keyboard selects all; unset: yes

    void resized() override;
    void moved() override                                 { showCellsInView(); }
    void parentSizeChanged() override;
    void parentHierarchyChanged() override;
    void enablementChanged() override                     { setAlpha (isEnabled() ? 1.0f : 0.4f); }
    void paintOverChildren (juce::Graphics&) override;
    void focusGained (FocusChangeType) override           { repaint(); }
    void focusLost (FocusChangeType) override             { repaint(); }
    void mouseDown (const juce::MouseEvent&) override;
    bool keyPressed (const juce::KeyPress&) override;

private:
    void append (std::unique_ptr<MatrixCell>);
    Cells takeOut (const std::set<const MatrixCell*>&);

    juce::Viewport* getViewport() const;
    juce::Rectangle<int> getAreaInView() const;
    int getColumnsFor (int width) const;
    juce::Rectangle<int> getPlaceOf (int index) const;
    void layOut();
    void fitHeight();
    void showCellsInView();

    void changeListenerCallback (const MatrixCellMessage&) override;
    void choose (MatrixCell&, juce::ModifierKeys);
    void setSelection (const std::vector<MatrixCell*>&);
    bool moveSelection (int cellsFurther, juce::ModifierKeys);
    bool scrollByKey (const juce::KeyPress&);

    ListSettings settings;
    Alignment alignment = centred;
    SCROLL_STATUS scrollStatus = staysInPlace;
    Cells cells;
    juce::Range<int> cellsInView;
    int laidOutWidth = 0;

    std::vector<MatrixCell*> selectedCells;
    int startSelection = -1;                              // where a range begins
    int focusIndex = -1;                                  // where the next arrow key starts; -1: at the cell selected last
    bool allowMultipleSelection = false, clickToCome = false, arrowKeyPressed = false;
};
