// The nodes of the product tree: their description, and which of them are shown.
#pragma once

#include <korvane3/data/queries/CatalogRecords.h>
#include <korvane3/data/state/ProductTabInfo.h>

class KvBatchItemDS;
class KvTreeViewItem;

std::unique_ptr<ProductTabInfo> makeProductTabs();    // sections, groups of lines, and the lines

namespace Utilities
{
    void deselectProductTabInfo (ProductTabInfo&);    // closes and deselects everything below the node
    void resetProductTabInfo (ProductTabInfo&);       // shows everything below it
    void modifyProductTabInfoForMyProduct (ProductTabInfo&, const juce::StringArray& ownedProducts);    // shows only what the user owns

    // The same lines without their sections. It refers to the nodes of the categorised tree.
    ProductTabInfo& getFlatProductTabs (ProductTabInfo& categorised);

    void showOnlyMyProducts (ProductTabInfo&);

    // The branch that shy mode keeps for the selected node: the node itself, or of some lines the whole line.
    ProductTabInfo* getBranchForShyMode (ProductTabInfo* selected);

    // The line, or group of lines, that the node is or belongs to. Null: it is a section, the root, or null itself.
    ProductTabInfo* getProductAbove (ProductTabInfo*);

    // Both open the nodes on the way. False: there is none below the node.
    bool openPathToSelection (ProductTabInfo&);
    bool selectInstalledProduct (ProductTabInfo&);    // as the installer told the state manager

    // The nodes below this one that get a row: sections, lines of which something is installed or being installed, and groups of
    // several such lines. Of a group with a single line the line itself.
    std::vector<ProductTabInfo*> getOfferedNodes (ProductTabInfo&);
}

std::vector<ProductTabInfo*> getNodesBelow (const ProductTabInfo&);
