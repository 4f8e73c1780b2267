// One row for each product type: what the program must know of a line before it asks the line's facade.
#pragma once

#include <kit/ProductTypes.h>

class KvFacade;

struct ProductLine
{
    ProductTypes type;
    const char*  facadeName;                  // also the line's folder in a skin
    std::unique_ptr<KvFacade> (*create) (const ProductLine&);
    int          cellWidth = 0, cellHeight = 0;    // of the thumbnail grid; width 0: the line's own rule
    const char*  dragImage = nullptr;         // "Folder/" in front: not the facade's folder
    const char*  treeLogo = nullptr;
    const char*  wizard = nullptr;            // entry in the menu of a cell
    bool         sound = false;               // the player's volume control works
};
