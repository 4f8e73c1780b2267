// What the cut-outs say to the library browser: a volume's items lie in folders, and its filters stand in a tree. Ticked filters find
// items in all folders.
#pragma once

#include <korvane3/browser/library/K4BaseProductBrowserController.h>
#include <korvane3/catalog/CTAFilterData.h>

class CutoutiaBrowserController : public K4BaseProductBrowserController
{
public:
    void openFolder (int filterId);                                      // 0: the top
    std::unique_ptr<KvBatchItems> listFolder (int filterId) const;       // with what lies in folders below it

    std::unique_ptr<FilterTree> newFilterTree() override;
    std::unique_ptr<KvBatchItems> PrdctFilterSelectionChanged (ProductTypes, const std::vector<int>& filters) override;
    juce::String GetShowAllBtnName() const override                      { return "Show All Cut-outs"; }
    bool offersCategoryMode() const override                             { return false; }
    CellRatioType getCellRatioType() const override                      { return eNormal; }
    bool hasSizeBar() const override                                     { return true; }
    std::function<void()> getWayUp() override;

private:
    std::unique_ptr<KvBatchItems> listFolders (const FilterTreeDataModel& parent) const;

    const std::shared_ptr<CTAFilterData> filters = std::make_shared<CTAFilterData> (kCutoutia);
    int folder = 0;
    juce::String volume;                                                 // that has the folder
};
