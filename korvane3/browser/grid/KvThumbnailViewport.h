// The grid of a browser page: one cell for each item, or folder, of the lists in view. The first page is there at once; the other
// cells follow in small portions, so that the window never stalls.
#pragma once

#include <korvane3/browser/KvThumbnailViewDataSource.h>
#include <korvane3/frame/KvItemPreview.h>
#include <korvane3/preview/InPlacePlayer.h>
#include <widgetry/grid/ComponentMatrix.h>

class KvThumbnailViewport : public juce::Viewport, public KvItemPreview, juce::Timer
{
public:
    KvThumbnailViewport();
    ~KvThumbnailViewport() override;

    void setDataSource (KvThumbnailViewDataSource* source)    { dataSource = source; }    // not owned
    ComponentMatrix& getComponentMatrix()                     { return matrix; }

    void startLoading();                  // shows what the data source has now

    // Of a browser that shows one page of the list at a time, in the size that the user wants. Both hold from the next loading on.
    void setPage (juce::Range<int> items)                     { page = items; }
    std::function<ListSettings (int width)> getCellSizes;     // null: the line's own, always the same
    void layOutCells();                   // after the sizes have changed

    struct CellLook
    {
        bool enlargesPictures = false, showsNames = true, showsMarksAlways = true;    // or else of the cell under the mouse
    };
    CellLook cellLook;

    void haltPreviousLoading();           // and takes all cells away. They may be deleted in one of their own handlers
    bool isLoading() const                { return isTimerRunning(); }

    void itemChanged (int index);         // a search hit has got its details
    int getItemIndex (const MatrixCell& cell) const           { return page.getStart() + matrix.getIndexOfCell (cell); }    // in the list
    void removeQuicktime();               // from the cell selected last
    InPlacePlayer inPlacePlayer;

    void paint (juce::Graphics&) override;
    void resized() override;

    //---- KvItemPreview

    int getNumOfItems() override;         // of the list, whether their cells are made or not
    KvBatchItemDS* getDataForItem (int row) override;
    std::vector<KvBatchItemDS*> getDataForAllItems() override           { return {}; }
    int getNumSelectedItems() override                                  { return (int) matrix.getSelectedCell().size(); }
    juce::SparseSet<int> getSelectedItemsIndices() override;
    std::vector<KvBatchItemDS*> getSelectedItemsData() override;
    void selectAllItems() override;
    void deselectAllItems() override;
    void clearBrowser() override;
    void DeleteSelectedCells (bool allowEmpty) override;

private:
    void timerCallback() override;
    void addCells (int atLeast);
    void finishLoading();
    int countCells();

    juce::WeakReference<KvThumbnailViewDataSource> dataSource;
    ComponentMatrix matrix;
    ComponentMatrix::Cells removedCells;          // until the next message
    juce::Range<int> page { 0, std::numeric_limits<int>::max() };
    int cellsToMake = 0, nextCell = 0;
    bool showsFolders = false;
};
