// Training videos: the maker's tutorials on the web. They are listed and filtered here, and open in the user's web browser.
#pragma once

#include <korvane3/products/downloads/Downloads.h>

class TzTrainingFacade : public TzDownloadFacade
{
public:
    using TzDownloadFacade::TzDownloadFacade;

    void addTreeItems (KvProductTreeItem&) override;
    bool isAlwaysVisibleInTreeView() const override                     { return true; }
    KvBrowserUI* getBrowserUI() override                                { return page.get(); }
    std::unique_ptr<KvBatchItems> getPlayItemList() override;           // as they are filtered
    std::unique_ptr<juce::Component> newCell (KvBatchItemDS&) override;
    bool openItem (KvBatchItemDS&) override;
    std::unique_ptr<KvProductData> newRecord() override;
    std::unique_ptr<KvBatchItemDS> forBatchList (std::unique_ptr<KvBatchItemDS>) override    { return {}; }

private:
    MadeOnce<GridPage> page;
    juce::String software, product;                                     // what the filters show
};
