// A node of the browser's product tree, remembered while the tree's rows are rebuilt.
#pragma once

#include <toolkit/toolkit.h>

class ProductTabInfo
{
public:
    explicit ProductTabInfo (ProductTabInfo* parentNode) : parent (parentNode) {}    // enters itself in no list

    enum NodeKind : int { root = -1, productGroup = 17, section = 21 };    // values of productType beside the product types

    int          productType = 0;
    juce::String displayName;
    juce::String productName;           // below a product: the volume, category or folder
    juce::String versionName;
    int          productGroupId = 0;    // a mask; 8: master-disc collection
    bool         isOpen = false;
    bool         isSelected = false;
    bool         isBusy = false;        // a scan of the node runs
    bool         isVisible = true;
    bool         minShyFlag = false;    // shy mode keeps this node
    bool         isDownloaded = false;
    juce::String contentPath;           // source folder or package file of the volume

    std::vector<std::unique_ptr<ProductTabInfo>> childTabs;      // nodes of the tree's description
    std::vector<std::unique_ptr<ProductTabInfo>> subItemTabs;    // a product's volumes, categories and folders, in row order
    std::vector<ProductTabInfo*> shownTabs;                      // of the flat root: the nodes that it lists without owning them
    ProductTabInfo* const parent;

    void setSubItemsVisiblity (bool visible)
    {
        for (auto& node : subItemTabs)
            node->isVisible = visible;
    }
};
