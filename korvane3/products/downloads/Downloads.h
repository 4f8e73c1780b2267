// Downloads: what the user bought or was given online, in packages. It is listed, browsed and previewed here; on its way into the batch
// list an item becomes one of the line that it was made for.
#pragma once

#include <korvane3/data/records/TzDownloadProductData.h>
#include <korvane3/products/downloads/TzDownloadPlayer.h>
#include <korvane3/products/kit/FolderCell.h>
#include <korvane3/products/kit/LineFacade.h>
#include <qffcodec/ContainerLayout.h>

class TzDownloadBatchImages : public LineBatchImages
{
    juce::Image findImage (const KvProductData&) const override;
};

class TzDownloadThumbnailCell : public FolderCell
{
public:
    using FolderCell::FolderCell;

    void mouseUp (const juce::MouseEvent&) override;
    void mouseDoubleClick (const juce::MouseEvent&) override;
    juce::String getTooltip() override;

protected:
    ThumbnailPlace findThumbnail() override;
    juce::String getCaption() const override;
    std::vector<Mark> getMarks() const override;
    eLEDType getLamp() override;
    juce::String getLampTip() override;
    juce::Colour getCellColour() const override;
    juce::Rectangle<int> getPlaceOf (const juce::Image&) const override;    // no folder is drawn around the picture of a font volume
    void paintBehind (juce::Graphics&) override;
    void paintInFront (juce::Graphics&) override;
    bool canBeDragged() const override;
    bool isSelectedByClick() const override             { return ! isWayOut(); }
    void showMenu() override;

private:
    const TzDownloadProductData& getDownload() const    { return static_cast<const TzDownloadProductData&> (*item->productData); }

    bool isMissing = false;                // the package, when the cell came into view
};

class TzDownloadBrowserUI : public GridPage
{
public:
    TzDownloadBrowserUI();
    KvItemPreview* getItemPreview() override;    // none of the queue's
    void eventOccurred (int code, int detail) override;

private:
    juce::Component& frameItems (KvThumbnailViewport&, juce::Component& gridOrList) override;
    bool hasPlayer() const override;

    std::unique_ptr<juce::Component> queuePanel;
};

class TzDownloadFacade : public LineFacade
{
public:
    using LineFacade::LineFacade;

    KvBrowserUI* getBrowserUI() override                                         { return page.get(); }
    void addTreeItems (KvProductTreeItem&) override;
    bool isAlwaysVisibleInTreeView() const override;                             // plug-ins only when there are any
    // The items of the open folder, headed by "..", or those that lie in none.
    std::unique_ptr<KvBatchItems> getPlayItemList() override;

    std::unique_ptr<juce::Component> newCell (KvBatchItemDS& item) override
    {
        return std::make_unique<TzDownloadThumbnailCell> (item);
    }

    bool openItem (KvBatchItemDS&) override;
    std::unique_ptr<KvBatchItems> getFolderItems (const KvBatchItemDS&) override;

    bool needsItemPlayer (const KvBatchItemDS& item) override
    {
        return TzDownloadPlayer::isNeededFor (item.productData->getPreviewFileName());
    }

    PreviewFiles previewFiles (KvBatchItemDS&, const juce::String& folder) override;
    std::unique_ptr<KvBatchItemDS> forBatchList (std::unique_ptr<KvBatchItemDS>) override;

    std::unique_ptr<KvProductData> newRecord() override                          { return std::make_unique<TzDownloadProductData>(); }
    std::unique_ptr<KvBatchImages> getBatchImages() override                     { return std::make_unique<TzDownloadBatchImages>(); }

    // The lines of its items have these.
    KvItemRenderer* getItemRenderer() override                                   { return nullptr; }
    KvSettingsUI* getSettingsUI() override                                       { return nullptr; }
    std::unique_ptr<KvItemSettings> getDefaultItemSettingsForUserPrefs() override        { return {}; }
    std::unique_ptr<KvOutputSettings> getDefaultOutputSettingsForUserPrefs() override    { return {}; }
    std::unique_ptr<AdditionalSettings> getDefaultAdditionalSettingsForUserPrefs() override    { return {}; }

protected:
    std::unique_ptr<KvItemSettings> newSettings() override                       { return {}; }
    std::unique_ptr<KvOutputSettings> newOutputSettings() override               { return {}; }

private:
    std::unique_ptr<KvBatchItems> listTopLevel() const;

    MadeOnce<TzDownloadBrowserUI> page;
    std::vector<std::pair<juce::String, juce::String>> openFolders;              // package and id, the innermost last
};

std::unique_ptr<KvBatchItems> searchDownloads (const juce::String& words);
std::unique_ptr<KvBatchItems> searchPlugIns (const juce::String& words);
