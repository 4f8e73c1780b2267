// Where the program meets Umbralets: all volumes are browsed together, and what is done with a clip begins with its resolution.
#pragma once

#include <korvane3/browser/library/BackgroundListing.h>
#include <korvane3/catalog/TickedFilters.h>
#include <korvane3/products/figures/Umbralets.h>
#include <korvane3/products/kit/LibraryPage.h>
#include <korvane3/products/kit/TogetherFacade.h>
#include <korvane3/products/kit/VideoSettingsPage.h>
#include <kit/ProductNumbers.h>

// Lists figures through one set of filters. getListing supplies the work, takeListing keeps its
// result, and the next change of the filter selection hands that result out. The ticked filters
// passed to that method aren't used, since the controller's own filter data decides.
class KvUmbraletsBrowserController : public K4BaseProductBrowserController, public ListsInBackground
{
public:
    std::unique_ptr<FilterTree> newFilterTree() override;
    std::unique_ptr<KvBatchItems> PrdctFilterSelectionChanged (ProductTypes, const std::vector<int>& filters) override;
    std::function<Items()> getListing() override;
    void takeListing (Items items) override                  { found = std::move (items); }
    bool offersCategoryMode() const override                 { return false; }
    CellRatioType getCellRatioType() const override          { return eHD; }
    MenuTable getMenu (const KvBatchItemDS& item) override   { return AnimationButtonClicked (item); }

    // Static, so that a cell can build the same menus from its icons without having a controller.
    static MenuTable AnimationButtonClicked (const KvBatchItemDS&);
    static MenuTable IconButtonClicked (const KvBatchItemDS&, int hostBits);    // of the projects that came with it

private:
    // Shared with the tree that newFilterTree makes, so the tree and the listing work on the same
    // data.
    const std::shared_ptr<CTAFilterData> filters = std::make_shared<CTAFilterData> (kUmbralets);
    Items found;
};

class KvUmbraletsCell : public LineCell
{
public:
    using LineCell::LineCell;

    juce::String getCaption() const override;
    std::vector<Mark> getMarks() const override;
};

class KvUmbraletsBatchImages : public LineBatchImages
{
protected:
    // The size of the picture is ignored: whatever comes in, the answer is 118 x 66.
    juce::Point<int> fit (int, int) const override           { return { 118, 66 }; }
};

// Names the classes from which the facade template is put together. An alias here hides one of the
// same name in LineClasses.
struct Umbralets : LineClasses
{
    using Record = KvUmbraletsProductData;
    using Settings = KvUmbraletsSettings;
    using Output = KvUmbraletsItemOutputSettings;
    using BatchImages = KvUmbraletsBatchImages;
    using Renderer = KvUmbraletsRenderer;
    using Page = LibraryPage;
    using Browser = KvUmbraletsBrowserController;
    using Cell = KvUmbraletsCell;
    using SettingsPage = VideoSettingsPage;
};

// Adds the resolution to what the volumes have in common: it is settled before an item joins the
// batch list, and then decides which disc is asked for and which folder is the source root.
class KvUmbraletsFacade : public TogetherFacade<Umbralets>
{
public:
    using TogetherFacade::TogetherFacade;

    std::unique_ptr<KvBatchItemDS> forBatchList (std::unique_ptr<KvBatchItemDS>) override;
    std::optional<juce::String> sourceRoot (KvBatchItemDS&) override;
    juce::String askForSources (const KvBatchItemDS&) override;
    Disc getNeededDisc (const KvBatchItemDS&) override;
    std::vector<SourceQuality> sourceQualities() const override;
};
