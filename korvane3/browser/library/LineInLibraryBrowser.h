// What a line says to the library browser: its filters and tabs, what the tool bar offers, and which items the user's choice leaves.
// Everything has a default; a line overrides what is its own. How a thumbnail looks, and what its marks do, the line's cell says
// (LineCell, ItemIcons), because the user's lists and search results show it too. Message thread.
//
//     class KvLBKBrowserController : public K4BaseProductBrowserController { ... };
//     struct Layerbench : LineClasses    { using Browser = KvLBKBrowserController; ... };
#pragma once

#include <korvane3/browser/ItemMenu.h>
#include <korvane3/browser/library/ChosenFilters.h>
#include <korvane3/browser/library/FilterTree.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <widgetry/grid/ThumbnailView.h>

class K4BaseProductBrowserController
{
public:
    using FilterData = K4FilterDataManager::FilterData;

    virtual ~K4BaseProductBrowserController() = default;

    //---- Filters

    virtual std::vector<FilterData> getFilters();                     // of the volume in view; by default those in the catalog
    virtual std::unique_ptr<FilterTree> newFilterTree()               { return {}; }    // null: the list of filters is shown
    virtual void arrowRowChosen (int filterId) {}                     // such a row is no filter
    virtual juce::String GetShowAllBtnName() const                    { return "Show All Clips"; }

    // What is in view of the line, narrowed by these filters. None of them: all of it. Several lines may share a controller.
    virtual std::unique_ptr<KvBatchItems> PrdctFilterSelectionChanged (ProductTypes line, const std::vector<int>& filters);

    virtual void ResetBackItemStack() {}                              // a row of the tree was chosen: open folders close

    //---- Tabs: each shows the items of some kinds only (KvProductData::previewType)

    struct Tab
    {
        juce::String name;
        int  contentKinds = 0;                                        // 0: every item
        juce::String nothingHere;                                     // shown in place of the items when there are none
        bool hidesFilters = false;
    };

    virtual std::vector<Tab> getTabs() const                          { return {}; }
    virtual void SetProductSpecificCurrentIndex (int tab) {}          // the user chose it; its items are listed next
    virtual void itemsListed (KvBatchItems&) {}                       // on a tab with kinds: of the line, or found by a search

    //---- Tool bar

    // Speeds of previews, slowest first, by the names that the items' switches have (KvProductData::getSwitches).
    virtual juce::StringArray getSpeeds() const                       { return {}; }
    // The items play at that speed, or at the nearest that they have.
    virtual void ChangeProdSpecificDefaultSpeedOption (KvBatchItems&, const juce::String& speed);

    // A box that changes how the line's items are shown, such as "Show Matte".
    virtual juce::String getToggleName() const                        { return {}; }    // empty: none
    virtual bool isToggleEnabled() const                              { return true; }  // for what was listed last
    virtual std::optional<bool> getToggleState() const                { return {}; }    // none: as the user left it, and ticked at first

    // Also told before each listing, without items, and after it.
    virtual bool BrowserControlMatteButtonClick (KvBatchItems&, bool isOn)    { return false; }    // true: other items are to be listed

    virtual bool hasToggleAboveItems() const                          { return false; } // in a strip of its own

    virtual bool offersCategoryMode() const                           { return true; }

    //---- Grid

    virtual CellRatioType getCellRatioType() const                    { return eSD; }
    virtual juce::Colour getBackground() const;                       // behind the thumbnails
    virtual bool IsMultiSelectionON() const                           { return true; }     // on the tab in view
    virtual bool offersIconsOnMouseOver() const                       { return true; }
    virtual bool hasSizeBar() const                                   { return false; }    // a slider for the size below the thumbnails
    // Whether "Fast Preview" and "Standard Preview" stand beside that slider.
    virtual bool hasPreviewTypes() const                              { return false; }
    virtual std::function<void()> getWayUp()                          { return {}; }       // out of the folder in view; null: it is the top

    //---- Items

    // Its menu on the tab in view, which may begin with MenuEntries::usual(). Empty: that alone.
    virtual MenuTable getMenu (const KvBatchItemDS&)                  { return {}; }

    // What a folder of the data model's folder list adds to the batch list. Null: its folder set in the catalog.
    virtual std::unique_ptr<KvBatchItems> getFolderContent (const folderDataJuceStr&)    { return {}; }

    // In the list, a record that `isFolder` folds those behind it that have the same group; `isOpenedSet` says that it is open.
    virtual juce::String getFoldingGroup (const KvProductData&) const { return {}; }       // empty: it stands alone
};
