// The batch list of the main window: the items that the user gathers, edits and renders. It owns them. The cards of the window
// take turns in showing it.
#pragma once

#include <korvane3/batch/BatchButtons.h>
#include <korvane3/batch/BatchItemCell.h>
#include <korvane3/batch/BatchItemGrid.h>
#include <korvane3/batch/DiscGrid.h>
#include <korvane3/browser/PanelTitle.h>
#include <korvane3/data/records/OutputFolder.h>
#include <korvane3/frame/KvItemPreview.h>

class KvBatchComponent : public juce::Component, public SelectableItems
{
public:
    KvBatchComponent();
    ~KvBatchComponent() override;

    static KvBatchComponent* getPanel()    { return panel; }       // of the main window; null before and after it

    //---- Items. Those that are handed out belong to the panel.

    int getBatchListCount() const          { return items.getNumCells(); }
    std::vector<KvBatchItemDS*> getBatchListItems() const;                              // in the panel's order, whatever it shows
    std::vector<KvBatchItemDS*> getSelectedBatchListItems (bool listOrder) const;       // else as selected; a disc stands for all on it
    KvBatchItemDS* getActiveBatchItem() const;                                          // the first of them, or null
    bool isAllBatchItemSelected() const;
    void SelectAllBatchItems()             { getGridInView().selectAll(); }
    void DeSelectAllBatchItems()           { getGridInView().deselectAll(); }
    void selectFirstItemInList();
    void selectAlone (KvBatchItemCell&);
    void selectOnly (const std::set<const KvBatchItemDS*>&);
    void scrollToLastItem();

    // The list keeps a copy. From the browser the item comes as it is listed there, and gets the user's defaults.
    void addBatchItem (const KvBatchItemDS&, bool fromFile, bool select);
    void addCopiesOf (const std::vector<KvBatchItemDS*>&);
    void addLoadedItems (KvBatchItems&, LeftOutItems, ListOrigin = {});                 // takes them over
    void showItemsInstalledSince();                                                     // of those that were left out
    const LeftOutItems& getLeftOutItems() const    { return leftOut; }                  // they belong to the list, unseen
    bool areLeftOutItemsOfUser() const                                                  // so are the folders that they name
    {
        return leftOut.items.empty() || originOfLeftOut.isPutByHere;
    }
    static void tellOf (const LeftOutItems&);                                           // the user, before anything is done with the list
    void addBatchItemFromWizard (const KvBatchItemDS&);
    void AddItemsToBatchList (const std::vector<KvBatchItemDS*>&);                      // first made what they are in a batch list
    static void applyDefaultSettingsToBatchItem (KvBatchItemDS&);

    bool deleteKeyPressed();                                                            // the selected ones. False: no item is left to edit
    bool removeAllBatchItems();                                                         // false: there was none

    int getNumOfItems() override           { return getBatchListCount(); }
    int getNumSelectedItems() override     { return (int) getSelectedBatchListItems (true).size(); }
    void selectAllItems() override         { SelectAllBatchItems(); }
    void deselectAllItems() override       { DeSelectAllBatchItems(); }

    //---- Settings

    KvBatchItemDS* editedItem = nullptr;                                                // whose settings the settings card shows
    KvBatchItemDS* getItemInWork() const;                                               // that one while it shows them, else the active one
    bool isSavedWhileEditing = false;                                                   // and the file isn't written yet
    // Makes the settings of the item in work the defaults of its product.
    void setDefaultClicked();
    std::vector<KvBatchItemDS*> getItemsLike (const KvBatchItemDS&) const;              // that one, too
    void setValuesToAllItems (const KvBatchItemDS& source);                             // to those
    void setOutputLocationToAllItems (const juce::String& folder);
    // Of items whose settings were changed. For some of a long list there may be no time: they are drawn when they are in view.
    std::vector<KvBatchItemDS*> updateThumbnails();
    void itemsChanged();                                                                // as they are shown
    void loadThumbnails();                                                              // also of those that were never in view

    //---- Views

    enum View : int { large, small, detail, disc };
    void showAs (View);
    void largeViewClicked()                { showAs (large); }
    void smallViewClicked()                { showAs (small); }
    void detailViewClicked()               { showAs (detail); }
    void discViewClicked()                 { showAs (disc); }
    void selectDiscCell (const juce::String& discId)       { discs.selectDisc (discId); }

    void paint (juce::Graphics&) override;
    void resized() override;
    void lookAndFeelChanged() override;
    void parentHierarchyChanged() override    // another card shows it
    {
        buttons.update();
        resized();
    }
    bool keyPressed (const juce::KeyPress&) override;

private:
    void addListedItem (const KvBatchItemDS&);
    View getView() const;
    ComponentMatrix& getGridInView();
    KvBatchItemCell& append (std::unique_ptr<KvBatchItemDS>);
    void releaseItems (const std::vector<KvBatchItemDS*>&);
    void selectionChanged();
    void itemSelected (KvBatchItemCell&, bool isOneOfSeveral);
    void layOutCells();
    void listChanged();

    static KvBatchComponent* panel;

    LeftOutItems leftOut;
    ListOrigin originOfLeftOut;
    KvBrowserHeader header;
    BatchItemGrid items;
    DiscGrid discs;
    juce::Viewport viewport;
    BatchButtons buttons;
};
