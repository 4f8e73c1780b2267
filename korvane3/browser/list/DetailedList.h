// The browser's items or folders as rows, in columns that the page chooses. There is one; the page in view takes it as a child
// whenever it shows it. Selecting a row shows the item in the page's player.
#pragma once

#include <korvane3/browser/ItemsForViews.h>
#include <korvane3/browser/grid/DraggedItems.h>
#include <korvane3/browser/list/ColumnHeadings.h>
#include <korvane3/browser/list/FoldingRows.h>
#include <korvane3/frame/KvItemPreview.h>
#include <korvane3/frame/KvPlayer.h>
#include <widgetry/lists/JuceSimpleListBox.h>

class DetailViewComponent : public JuceSimpleListBox, public KvItemPreview, public KvItemDropData, TableHeaderListener,
    juce::ChangeListener, juce::Timer
{
public:
    DetailViewComponent();
    ~DetailViewComponent() override;

    // Shows what the source has now, sorted as the user last asked, with the selection of the data model.
    void displayItemList (KvThumbnailViewDataSource&, const std::vector<HeaderInfo>& columns, KvPlayer*);

    void itemChanged (int index);

    void resized() override;
    void paint (juce::Graphics&) override;
    void paintOverChildren (juce::Graphics&) override;
    bool keyPressed (const juce::KeyPress&) override;

    //---- KvItemPreview

    int getNumOfItems() override                      { return getNumRows(); }
    KvBatchItemDS* getDataForItem (int row) override  { return source != nullptr ? source->getDataForItem (rows.getPlace (row)) : nullptr; }
    std::vector<KvBatchItemDS*> getDataForAllItems() override               { return {}; }
    int getNumSelectedItems() override                { return getNumSelectedRows(); }
    juce::SparseSet<int> getSelectedItemsIndices() override                 { return getSelectedRows(); }
    std::vector<KvBatchItemDS*> getSelectedItemsData() override;            // a folder adds what it holds
    std::vector<KvBatchItemDS*> getSelectedItems() override                 { return getSelectedItemsData(); }
    void selectAllItems() override;
    void deselectAllItems() override;
    void clearBrowser() override;

private:
    int getNumRows() override                         { return numRows; }
    void paintListBoxItem (int row, juce::Graphics&, int width, int height, bool isSelected) override;
    juce::String getTooltipAt (int row, juce::Point<int>) override;
    bool isLinkAt (int row, juce::Point<int>) override;
    void listBoxItemClicked (int row, const juce::MouseEvent&) override;
    void listBoxItemDoubleClicked (int row, const juce::MouseEvent&) override;
    void selectedRowsChanged (int lastRow) override;
    void returnKeyPressed (int row) override          { open (row); }
    void spaceBarKeyPressed (int row) override;
    juce::var getDragSourceDescription (const juce::SparseSet<int>&) override;
    juce::ScaledImage createSnapshotOfRows (const juce::SparseSet<int>&, int& x, int& y) override;

    void tableColumnsChanged (juce::TableHeaderComponent*) override;
    void tableColumnsResized (juce::TableHeaderComponent*) override;
    void tableSortOrderChanged (juce::TableHeaderComponent*) override;
    void ResizeToFit (juce::TableHeaderComponent*, int columnId) override;
    void changeListenerCallback (juce::ChangeBroadcaster*) override         { repaint(); }
    void timerCallback() override;

    void paintState (juce::Graphics&, int row, juce::Rectangle<int>, bool isSelected);
    eLEDType getLamp (const KvProductData&);
    struct ShownSwitch { juce::String column; int index; KvProductData::Switch look; juce::Range<int> place; };
    std::vector<ShownSwitch> getSwitches (const KvProductData&, const juce::String& column) const;
    std::optional<ShownSwitch> findSwitch (int row, juce::Point<int>);
    bool useSwitchAt (int row, juce::Point<int>);
    juce::File getDocumentAt (int row, juce::Point<int>);       // none: it doesn't exist
    juce::StringArray getTexts (int row, const juce::StringArray& columns);
    int getTextWidth (const juce::String& column);

    void restoreColumns (const std::vector<HeaderInfo>&);
    void storeColumns();                              // for the line in view
    void sort();
    void selectRowsOf (const std::vector<KvBatchItemDS*>&);
    void show (int row);                              // plays it, or only its first frame, as the user prefers
    void play (int row);
    bool load (int row);                              // into the player. False: it can't be played
    void load (KvBatchItemDS&);
    void open (int row);                              // a folder; anything else is played
    KvBatchItemDS* getItemToPlay (int row);           // of a head its first member
    bool isHead (int row) const                       { return rows.isHead (rows.getPlace (row)); }
    void fold (int row);                              // or unfolds it
    bool foldByKey (bool opens);
    void findRows();
    void showNumberOfRows();                          // in the status bar
    std::vector<int> getSelectedPlaces() const;       // in the list of items, or folders
    bool isParentEntry (int row);
    void lightSongs();

    KvDBListHeader& header;
    juce::WeakReference<KvThumbnailViewDataSource> source;
    SafePointer<KvPlayer> player;
    KvBatchItemDS* playing = nullptr;                 // the item that the player has, if it is one of the rows
    FoldingRows rows;
    std::vector<HeaderInfo> pageColumns;
    std::vector<bool> litRows;                        // songs have several rows each; every other song is lit
    ProductTypes line = kNoProductType;               // whose columns these are
    int numRows = 0;
    bool showsFolders = false, isOfLibrary = false, selectsByKey = false;
};
