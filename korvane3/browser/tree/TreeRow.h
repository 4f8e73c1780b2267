// The base of every row of the browser's product tree: what the row stands for, and what all rows do when they are selected.
#pragma once

#include <korvane3/data/state/ProductTabInfo.h>
#include <kit/ProductTypes.h>
#include <widgetry/tree/KvMyTreeViewItem.h>

enum TreeItemType : int
{
    kProductRow        = -1,
    kVolumeRow         = 0,
    kCategoryRow       = 1,
    kSubCategoryRow    = 2,
    kSubSubCategoryRow = 3,
    kFolderRow         = 4,
    kMasterDiscRow     = 5
};

class KvTreeViewItem : public KvMyTreeViewItem
{
public:
    // Whoever makes the row fills these; what doesn't apply stays empty.
    ProductTypes productType = kNoProductType;
    TreeItemType treeItemType = kProductRow;
    juce::String volumeName, volumeDisplayName, volumeVersion;
    int          volumeNumber = 0;
    juce::String categoryName, categoryDisplayName, subCategoryName, subCategoryDisplayName, subSubCategoryName, subSubCategoryDisplayName;
    bool         owned = false;               // the volume is among the user's
    juce::String sourceFolder;                // where the volume's sources are installed

    // The node that remembers whether the row is open and selected while the tree is rebuilt. Not owned.
    void setTabInfo (ProductTabInfo* node)    { if (node != nullptr) tabInfo = node; }
    ProductTabInfo* getTabInfo() const        { return tabInfo; }
    ProductTabInfo* getNearestNode() const;   // its own, or that of the next row above that has one

    // Takes over what the node remembers, once the row has its place in the tree.
    void restoreState();

    // Derived rows call these first.
    void itemClicked (const juce::MouseEvent&) override;
    void itemSelectionChanged (bool isNowSelected) override;
    void itemOpennessChanged (bool isNowOpen) override;

    void paintUnderMouse (juce::Graphics&, int width, int height) override;
    int getItemHeight() const final           { return isOutsideShownBranch() ? 0 : getShownHeight(); }

protected:
    bool isOutsideShownBranch() const;        // in shy mode
    virtual int getShownHeight() const        { return 21; }

    // Whether a row that is selected now lists its content at once: the user chose it with the mouse, or wants it always, or the
    // program selects.
    bool loadsOnSelection() const;

private:
    void deselectOtherTrees();                // sections hold trees of their own
    void forgetPreviousChoice();

    ProductTabInfo* tabInfo = nullptr;
};

bool hasSelection (const KvMyTreeViewItem&);    // it or a row below it is selected
