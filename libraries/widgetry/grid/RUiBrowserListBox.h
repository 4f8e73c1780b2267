// A scrolling grid of thumbnails for a list of any kind and length, of which it may show one page. It has its own selection, and
// cells only for the rows in view. All indexes are places in the whole list.
//
//     grid.onChosen = [this] (int index, auto) { apply (presets[index]); };
//     grid.setView (view, eNormal);
//     grid.setItems (presets.size(), [this] (int index) { return std::make_unique<PresetCell> (presets[index]); });
#pragma once

#include <widgetry/grid/ComponentMatrix.h>
#include <widgetry/grid/ThumbnailView.h>

class RUiBrowserListBox : public juce::Viewport
{
public:
    enum class Choice { byClick, byArrowKey, byDoubleClick, byReturnKey, anew };    // the last: a mark has changed what it shows

    RUiBrowserListBox();

    //---- Items

    // From the top, with nothing selected; tells nobody. The cells before may be in one of their own handlers.
    void setItems (int number, CellGrid::CellMaker);
    void clearItems()                                         { setItems (0, {}); }
    void setPage (juce::Range<int> items)                     { page = items; }    // holds from the next list on
    static constexpr juce::Range<int> allItems { 0, std::numeric_limits<int>::max() };

    void itemChanged (int index);                             // its cell looks for its picture again
    MatrixCell* findCell (int index) const                    { return matrix.findCell (index - firstItem); }    // null: out of view
    int getItemIndex (const MatrixCell&) const;               // -1: it isn't here
    int getFirstItem() const                                  { return firstItem; }    // of the page
    ComponentMatrix& getComponentMatrix()                     { return matrix; }

    //---- Selection: one item, unless the matrix is told otherwise

    std::vector<int> getSelection() const;                    // in the order in which they were selected
    void selectItems (const std::vector<int>&);               // besides those that are; one alone comes into view
    void selectItem (int index);                              // and no other
    void choose (int index, Choice);                          // as the user does

    std::function<void()> onSelectionChanged;
    // The item is the only selected one, or one of several that was clicked. The function may replace the list.
    std::function<void (int index, Choice)> onChosen;
    std::function<void (int index)> onMenu;                   // it is selected by then, perhaps with others
    std::function<void()> onDeleteKey;

    //---- Look

    struct CellLook
    {
        bool enlargesPictures = false, showsNames = true, showsMarksAlways = true;    // or else of the cell under the mouse
        bool hasCaptionStrip = true;
        bool isLibrary = false;                               // with finer frames, and captions that don't change when selected
    };
    CellLook cellLook;

    // Of a library: sets both the look and the sizes. Cells that have marks keep the strip when names are hidden.
    void setView (const ThumbnailView&, CellRatioType, bool keepsCaptionStrip = true);
    std::function<ListSettings (int width)> getCellSizes;     // null: as the matrix has them
    void layOutCells();                                       // after the sizes have changed

    std::optional<juce::Colour> background;                   // none: that of the browser panel

    void paint (juce::Graphics&) override;
    void resized() override;
    bool keyPressed (const juce::KeyPress&) override;

private:
    ComponentMatrix matrix;
    juce::Range<int> page = allItems;
    int firstItem = 0;
};
