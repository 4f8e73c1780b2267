// The grid of a browser page: a cell for each item, or folder, of its data source. While that reads the data model's lists, the
// selection is the data model's too and a chosen item is played. With a list of its own the owner sets `onChosen`.
#pragma once

#include <korvane3/browser/ItemsForViews.h>
#include <korvane3/frame/KvItemPreview.h>
#include <korvane3/preview/InPlacePlayer.h>
#include <widgetry/grid/RUiBrowserListBox.h>

class KvThumbnailViewport : public RUiBrowserListBox, public KvItemPreview
{
public:
    KvThumbnailViewport();
    ~KvThumbnailViewport() override;

    void setDataSource (KvThumbnailViewDataSource* source)    { dataSource = source; }    // not owned
    bool hasOwnItems() const                                  { return dataSource != nullptr && dataSource->hasOwnItems(); }

    void startLoading();                  // shows what the data source has now
    void haltPreviousLoading();           // takes all cells away. They may be in one of their own handlers

    void removeQuicktime()                                    { inPlacePlayer.stop(); }
    InPlacePlayer inPlacePlayer;

    //---- KvItemPreview

    int getNumOfItems() override;         // of the list, on all pages
    KvBatchItemDS* getDataForItem (int row) override;
    std::vector<KvBatchItemDS*> getDataForAllItems() override           { return {}; }
    int getNumSelectedItems() override                                  { return (int) getComponentMatrix().getSelection().size(); }
    juce::SparseSet<int> getSelectedItemsIndices() override;
    std::vector<KvBatchItemDS*> getSelectedItemsData() override;        // a folder adds what it holds
    void selectAllItems() override;
    void deselectAllItems() override;
    void clearBrowser() override;

private:
    void selectionChanged();
    void openOrPlay (int index, Choice);
    bool open (int index);                // false: it is no folder

    juce::WeakReference<KvThumbnailViewDataSource> dataSource;
    bool showsFolders = false, selectsSeveral = true;
};
