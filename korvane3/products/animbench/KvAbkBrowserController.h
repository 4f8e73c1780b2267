// What of an Animbench volume the library browser shows: sets that open like folders, or all that hold elements side by side. Vectors
// and still textures have tabs of their own. The first volume has no sets; many of its elements come inverted too.
#pragma once

#include <korvane3/browser/library/LineInLibraryBrowser.h>

class KvAbkProductData;
struct ElementForHost;

ElementForHost describeForHost (const KvAbkProductData&);    // a template's too

class KvAbkBrowserController : public K4BaseProductBrowserController
{
public:
    std::unique_ptr<KvBatchItems> PrdctFilterSelectionChanged (ProductTypes, const std::vector<int>& filters) override;
    void itemsListed (KvBatchItems&) override;
    std::vector<Tab> getTabs() const override;
    void SetProductSpecificCurrentIndex (int newTab) override;
    juce::String getToggleName() const override;
    bool hasToggleAboveItems() const override;
    juce::Colour getBackground() const override;
    bool BrowserControlMatteButtonClick (KvBatchItems&, bool isOn) override;
    CellRatioType getCellRatioType() const override              { return eHD; }
    std::function<void()> getWayUp() override;
    void ResetBackItemStack() override                           { openSets.clear(); showsSets = true; }
    bool isToggleEnabled() const override;
    std::optional<bool> getToggleState() const override;
    MenuTable getMenu (const KvBatchItemDS& item) override       { return getMenuOfTab (item, tab); }
    static MenuTable getMenuOfTab (const KvBatchItemDS&, int tab);

    // Into a folder of the user's: the projects or vectors of these items, as the tab has it.
    static void CollectFile (const std::vector<std::shared_ptr<KvBatchItemDS>>&, int tab);

    bool openFolder (const KvBatchItemDS&);                      // or the entry that leads out of one. False: it is neither

private:
    std::unique_ptr<KvBatchItems> listElements (const std::vector<int>& filters) const;
    void addHead (KvBatchItems& members);

    std::vector<std::shared_ptr<const KvBatchItemDS>> openSets;  // the last one is seen; by its head, it shows its parts
    std::pair<juce::String, std::vector<int>> inView;            // volume and filters; sets are closed when they change
    int tab = 0;
    bool showsSets = true, showsInverted = false, listingHasFolders = false;
};
