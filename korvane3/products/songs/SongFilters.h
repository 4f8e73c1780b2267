// What Tunecrate says to the library browser: the songs of all its volumes, narrowed by a tree of filters. The versions of a song
// stand in a folder, whose row is a copy of the first one.
#pragma once

#include <korvane3/browser/library/LineInLibraryBrowser.h>
#include <korvane3/browser/library/BackgroundListing.h>
#include <korvane3/catalog/TickedFilters.h>
#include <kit/ProductNumbers.h>

class KvLayerhumBrowserController : public K4BaseProductBrowserController, public ListsInBackground
{
public:
    std::unique_ptr<KvBatchItems> search (const juce::String& text);

    // Copies that the catalog lists are dropped.
    static std::unique_ptr<KvBatchItems> FolderizeList (std::unique_ptr<KvBatchItems>, bool inFolders);

    std::unique_ptr<FilterTree> newFilterTree() override;
    std::unique_ptr<KvBatchItems> PrdctFilterSelectionChanged (ProductTypes, const std::vector<int>& filters) override;
    std::function<Items()> getListing() override;
    void takeListing (Items items) override                              { found = std::move (items); }
    bool offersCategoryMode() const override                             { return false; }
    juce::String getToggleName() const override                          { return "Show sets as folders"; }
    bool BrowserControlMatteButtonClick (KvBatchItems&, bool isOn) override;
    juce::String getFoldingGroup (const KvProductData&) const override;

private:
    std::unique_ptr<KvBatchItems> GetFolderList (std::unique_ptr<KvBatchItems>);
    void selectAgain (KvBatchItems&);

    const std::shared_ptr<CTAFilterData> filters = std::make_shared<CTAFilterData> (kTunecrate);
    Items found;                                                         // songs, not yet in folders
    bool showsFolders = true;
    std::set<int> selectedBefore;                                        // songs, while they are listed in the other way
};
