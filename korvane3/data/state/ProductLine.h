// One row for each product type: what the program must know of a line before it asks the line's facade.
#pragma once

#include <kit/ProductTypes.h>

class KvBatchItemDS;
class KvFacade;
class KvPathsManager;

// How the browser shows the line's items.
enum class LineView
{
    chosen,                // as the user chose: in place at first
    thumbnailsAtFirst,     // as the user chose, thumbnails at first
    inPlace,
    list,
    thumbnails,
    asDownloads            // as the user chose for downloaded content
};

// Whether a preview that plays in its cell begins again.
enum class CellLoop { unlessSound, always, never };

struct ProductLine
{
    ProductTypes type;
    const char*  facadeName;                       // also the line's folder in a skin
    std::unique_ptr<KvFacade> (*create) (const ProductLine&);
    int          cellWidth = 0, cellHeight = 0;    // of the thumbnail grid; width 0: the line's own rule
    const char*  dragImage = nullptr;              // "Folder/" in front: not the facade's folder
    const char*  treeLogo = nullptr;
    LineView     view = LineView::chosen;
    bool         libraryBrowser = false;           // the browser of filters and pages shows the items
    const char*  wizard = nullptr;                 // entry in the menu of an item; see KvFacade::openInEditor
    bool         sound = false;                    // the player's volume control works
    juce::String KvPathsManager::* previewLink = nullptr;    // of the folder with the previews on the web
    bool         showsSearchResults = false;       // on its own page; other lines' are shown as one of the user's lists
    bool         startsEmpty = false;              // the first frame of its clips shows little or nothing, so their middle stands for them
    std::unique_ptr<juce::OwnedArray<KvBatchItemDS>> (*search) (const juce::String& text) = nullptr;    // null: by the catalog's keywords
    CellLoop     cellLoop = CellLoop::unlessSound;
    const char*  logWord = nullptr;                // for the line in the log of a render; null: its name
    const char*  logWordOfFailures = nullptr;      // null: the same
};
