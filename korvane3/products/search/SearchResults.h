// Items of any line together: what a search has found. Each looks and acts as in its own line's page.
#pragma once

#include <korvane3/data/state/KvFacade.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/products/kit/GridPage.h>
#include <korvane3/products/kit/LineFacade.h>

// Of a song, or of another item whose line has no cells: the picture that it has in the batch list.
class KvMyListsThumbnailCell : public KvThumbnailPreviewCell
{
public:
    using KvThumbnailPreviewCell::KvThumbnailPreviewCell;

protected:
    ThumbnailPlace findThumbnail() override    { return {}; }
    juce::Image getPlaceholder() const override;
};

class KvMyListsBrowserUI : public GridPage
{
public:
    KvMyListsBrowserUI();
};

class KvMyListsFacade : public KvFacade
{
public:
    explicit KvMyListsFacade (const ProductLine& row) : KvFacade (row.type, row.facadeName) {}

    KvBrowserUI* getBrowserUI() override                                                        { return page.get(); }
    void addTreeItems (KvProductTreeItem&) override                                             {}
    bool isAlwaysVisibleInTreeView() const override                                             { return true; }
    juce::Image loadProductItemImages (const ProductTabInfo&) override;
    juce::Image getBrowserDragImage() override                                                  { return {}; }
    std::unique_ptr<KvBatchItems> getPlayItemList() override                                    { return {}; }
    std::unique_ptr<juce::Component> newCell (KvBatchItemDS&) override;

    // Items keep the records and settings of their lines.
    std::unique_ptr<KvProductData> newRecord() override                                         { return {}; }

    std::unique_ptr<KvBatchImages> getBatchImages() override
    {
        return std::make_unique<LineBatchImages>();
    }

    std::unique_ptr<KvOutputSettings> getOutputSettingsForBatch (const KvProductData&) override { return {}; }
    std::unique_ptr<KvBatchItemDS> getBatchFromFile (juce::InputStream&, ProductTypes) override { return {}; }
    std::unique_ptr<KvItemSettings> getDefaultItemSettingsForUserPrefs() override               { return {}; }
    std::unique_ptr<KvOutputSettings> getDefaultOutputSettingsForUserPrefs() override           { return {}; }
    KvItemRenderer* getItemRenderer() override                                                  { return nullptr; }
    KvSettingsUI* getSettingsUI() override                                                      { return nullptr; }

private:
    MadeOnce<KvMyListsBrowserUI> page;
};
