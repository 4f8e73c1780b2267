// What a library of pictures says to the library browser: its filters stand in a tree, and pictures that belong together in folders.
#pragma once

#include <korvane3/browser/library/LineInLibraryBrowser.h>
#include <korvane3/browser/library/BackgroundListing.h>
#include <korvane3/catalog/TickedFilters.h>
#include <kit/ProductNumbers.h>

class KvQuilloraBrowserController : public K4BaseProductBrowserController, public ListsInBackground
{
public:
    explicit KvQuilloraBrowserController (ProductTypes l) : line (l), filters (std::make_shared<CTAFilterData> (l)) {}

    const CTAFilterData& getFilterData() const                           { return *filters; }
    void openFolder (const juce::String& name);                          // empty: back to the top
    std::unique_ptr<KvBatchItems> listFolder (const juce::String& name) const;

    std::unique_ptr<FilterTree> newFilterTree() override;
    std::unique_ptr<KvBatchItems> PrdctFilterSelectionChanged (ProductTypes, const std::vector<int>& filters) override;
    bool offersCategoryMode() const override                             { return false; }
    juce::String getToggleName() const override                          { return "Show sets as folders"; }
    bool isToggleEnabled() const override                                { return hasFolders && folder.isEmpty(); }
    void ResetBackItemStack() override                                   { folder.clear(); }
    std::function<Items()> getListing() override;
    void takeListing (Items items) override                              { found = std::move (items); }
    MenuTable getMenu (const KvBatchItemDS&) override;
    bool BrowserControlMatteButtonClick (KvBatchItems&, bool) override   { return true; }
    CellRatioType getCellRatioType() const override                      { return line == kTextures ? eNormal : eHD; }
    bool hasSizeBar() const override                                     { return true; }
    bool hasPreviewTypes() const override                                { return true; }
    std::function<void()> getWayUp() override;

private:
    const ProductTypes line;
    const std::shared_ptr<CTAFilterData> filters;
    juce::String folder;
    Items found;                                                         // all pictures that the filters leave
    bool hasFolders = false;                                             // what was listed last, also while they aren't shown
};
