// Feeds the grid and the list of a browser page from the data model's items and folders. It remembers the lists that it counted
// last. A second browser gives it a list of its own instead.
#pragma once

#include <korvane3/browser/grid/ItemCell.h>
#include <korvane3/data/records/KvBatchItemDS.h>

class KvThumbnailViewDataSource
{
public:
    // The grid shows them at its next startLoading(). Without a maker of cells each item gets that of its line.
    using CellMaker = std::function<std::unique_ptr<KvThumbnailPreviewCell> (KvBatchItemDS&)>;
    void setOwnItems (std::unique_ptr<KvBatchItems>, CellMaker = {});
    bool hasOwnItems() const                                      { return ownItems != nullptr; }

    int getNumOfItems();
    int getNumOfFolder();
    KvBatchItems* getItems() const                                { return items; }    // null: none
    bool allowsSeveral() const;                                   // to be selected
    bool isParentEntry (int row) const;                           // ".." leads out of a folder

    // What these rows add to the batch list: a folder what it holds, which lasts until the next call.
    std::vector<KvBatchItemDS*> getItemsToAdd (const std::vector<int>& rows, bool areFolders);

    KvBatchItemDS* getDataForItem (int row) const;                // null past the end, as all texts are empty
    bool openItem (int row) const;                                // as its line does; false: it is no folder
    const folderDataJuceStr* getFolder (int row) const;           // null likewise
    juce::String getFolderItemName (int row) const;               // as it is shown
    juce::String getPdfFileName (int row) const;

    // One text for each column, by its title; false without such an item.
    bool getDataForRow (int row, juce::StringArray& texts, const juce::StringArray& columns) const;

    // New cells of the grid, for an item or a folder. Null: the line has none.
    std::unique_ptr<KvThumbnailPreviewCell> getThumbnailPreviewCell (int row) const;
    std::unique_ptr<KvThumbnailPreviewCell> getThumbnailFolderPreviewCell (int row) const;

    JUCE_DECLARE_WEAK_REFERENCEABLE (KvThumbnailViewDataSource)

private:
    KvBatchItems* items = nullptr;
    std::vector<folderDataJuceStr> folders;
    std::unique_ptr<KvBatchItems> ownItems, ownItemsBefore;       // cells may still point into the latter
    CellMaker makeOwnCell;
    KvBatchItems folderContent;
};

namespace Utilities
{
    juce::String formatFolderName (const juce::String&);          // "01_Intro_Pack" is shown as "01: Intro Pack"
}
