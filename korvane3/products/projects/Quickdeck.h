// Quickdeck: templates for host applications, one product type for each. Their packages are browsed together, in folders and by filters.
// Nothing of them is rendered as such: elements and textures become items of other lines, and templates go to their host.
#pragma once

#include <korvane3/catalog/TickedFilters.h>
#include <korvane3/products/kit/FolderCell.h>
#include <korvane3/products/kit/LibraryPage.h>
#include <korvane3/products/kit/TogetherFacade.h>
#include <korvane3/products/projects/QuickdeckProductData.h>

class KvQuickdeckBrowserController : public K4BaseProductBrowserController
{
public:
    explicit KvQuickdeckBrowserController (ProductTypes l) : line (l), filters (std::make_shared<CTAFilterData> (l)) {}

    std::unique_ptr<FilterTree> newFilterTree() override;
    std::unique_ptr<KvBatchItems> PrdctFilterSelectionChanged (ProductTypes, const std::vector<int>& filters) override;
    std::unique_ptr<KvBatchItems> search (const juce::String& text);     // in the tab; by keywords and names of filters
    std::vector<Tab> getTabs() const override;
    void SetProductSpecificCurrentIndex (int newTab) override;
    juce::String GetShowAllBtnName() const override                      { return "Show All"; }
    juce::String getToggleName() const override                          { return "Show sets as folders"; }

    bool isToggleEnabled() const override
    {
        return tab == QuickdeckProductData::templates && openFolders.isEmpty();
    }

    bool BrowserControlMatteButtonClick (KvBatchItems&, bool isOn) override    { return std::exchange (showsFolders, isOn) != isOn; }
    std::function<void()> getWayUp() override;
    void ResetBackItemStack() override                                   { openFolders.clear(); }
    bool offersCategoryMode() const override                             { return false; }
    bool IsMultiSelectionON() const override                             { return tab != QuickdeckProductData::templates; }
    CellRatioType getCellRatioType() const override                      { return eHD; }
    juce::Colour getBackground() const override;
    MenuTable getMenu (const KvBatchItemDS&) override;

    bool openFolder (const KvBatchItemDS&);                              // or the entry that leads out of one. False: it is neither
    int getShownApplications (const QuickdeckProductData&) const;        // those that the user filters by, if he does

    // Items that share a folder are shown as one, which the most important of them stands for.
    static std::unique_ptr<KvBatchItems> gather (KvBatchItems& items, QuickdeckProductData::Tab, const juce::StringArray& openFolders,
                                                 bool asFolders);

    static MenuTable IconButtonClicked (const KvBatchItemDS&, int hostBits);    // of a template
    static MenuTable AnimationButtonClicked (const KvBatchItemDS&, bool isOfTransition);    // of an element; a transition has two
    static void collect (const KvBatchItemDS&, int hostBits);

private:
    SqlStatement getCondition() const;
    std::unique_ptr<KvBatchItems> list (const SqlStatement& condition) const;

    const ProductTypes line;
    const std::shared_ptr<CTAFilterData> filters;
    juce::StringArray openFolders;
    int  tab = 0;
    bool showsFolders = true;
};

class QuickdeckCell : public FolderCell
{
public:
    using FolderCell::FolderCell;

protected:
    ThumbnailPlace findThumbnail() override;
    juce::Image getPlaceholder() const override    { return isWayOut() ? FolderCell::getPlaceholder() : "dummy_thumbnail_hd.png"_skin; }
    juce::String getCaption() const override;
    std::vector<Mark> getMarks() const override;
    eLEDType getLamp() override;
    juce::Colour getCellColour() const override                          { return { 75, 75, 75 }; }
};

struct Quickdeck : LineClasses
{
    using Record = QuickdeckProductData;
    using Settings = KvAbkSettings;                                      // for the elements of stored lists
    using Output = KvAbkItemOutputSettings;
    using BatchImages = BoundedBatchImages;
    using Renderer = void;
    using Page = LibraryPage;
    using Cell = QuickdeckCell;
};

class QuickdeckFacade : public TogetherFacade<Quickdeck>
{
public:
    explicit QuickdeckFacade (const ProductLine& row) : TogetherFacade (row), controller (row.type) {}

    static std::unique_ptr<KvBatchItems> search (const juce::String& text);    // in the line in view

    KvQuickdeckBrowserController* getBrowserController() override        { return &controller; }
    void UpdatePreviewInstallPathOnVolume (const juce::String& volume, const juce::String& version, KvBatchItems&) override;
    bool openItem (KvBatchItemDS&) override;
    std::unique_ptr<KvBatchItemDS> forBatchList (std::unique_ptr<KvBatchItemDS>) override;
    std::unique_ptr<KvBatchItemDS> convert (const KvBatchItemDS&, ProductTypes) override;
    std::unique_ptr<KvBatchItemDS> getBatchFromFile (juce::InputStream&, ProductTypes) override;
    juce::StringArray getFilesToDrag (const KvBatchItemDS&) override;
    PreviewFiles previewFiles (KvBatchItemDS&, const juce::String& folder) override;
    bool needsItemPlayer (const KvBatchItemDS&) override;    // textures and fonts, whose previews are pictures

private:
    KvQuickdeckBrowserController controller;
};
