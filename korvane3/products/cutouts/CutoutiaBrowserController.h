// What the cut-outs say to the library browser: a volume's items lie in folders, and its filters stand in a tree.
#pragma once

#include <korvane3/browser/library/LineInLibraryBrowser.h>
#include <korvane3/browser/library/BackgroundListing.h>
#include <korvane3/products/cutouts/CutoutFolders.h>
#include <kit/ProductNumbers.h>

class CutoutiaBrowserController : public K4BaseProductBrowserController, public ListsInBackground
{
public:
    void openFolder (int filterId);
    std::unique_ptr<KvBatchItems> listFolder (int filterId) const;       // with what lies in folders below it
    juce::String getFolderName (int filterId) const;
    std::unique_ptr<KvBatchItems> search (const juce::String& text);     // in the open folder: its folders with hits, or the hits

    std::unique_ptr<FilterTree> newFilterTree() override;
    std::unique_ptr<KvBatchItems> PrdctFilterSelectionChanged (ProductTypes, const std::vector<int>& filters) override;
    juce::String GetShowAllBtnName() const override                      { return "Show All Cut-outs"; }
    bool offersCategoryMode() const override                             { return false; }
    juce::String getToggleName() const override                          { return "Show sets as folders"; }
    bool isToggleEnabled() const override                                { return folders.isDeepestLevel(); }
    std::optional<bool> getToggleState() const override                  { return ! folders.showsItemsTogether(); }
    bool BrowserControlMatteButtonClick (KvBatchItems&, bool isOn) override;
    void ResetBackItemStack() override                                   { folders.goToTop(); }
    std::function<Items()> getListing() override                         { return folders.getListing(); }
    void takeListing (Items items) override                              { found = std::move (items); }
    MenuTable getMenu (const KvBatchItemDS&) override;
    bool hasPreviewTypes() const override                                { return true; }
    CellRatioType getCellRatioType() const override                      { return eNormal; }
    bool hasSizeBar() const override                                     { return true; }
    std::function<void()> getWayUp() override;

private:
    const std::shared_ptr<CTAFilterData> filters = std::make_shared<CTAFilterData> (kCutoutia);
    CutoutFolders folders { *filters };
    juce::String volume;                                                 // whose folders they are
    juce::String searchText;                                             // of what was listed last
    Items found;                                                         // of the open folder
};
