// Cutbench Pro and Moodbench: bundles of elements, transitions, pictures and sounds for editing. Their items are edited and rendered as
// those of the lines that have such content.
#pragma once

#include <korvane3/products/elements/ElementSettings.h>
#include <korvane3/products/elements/BundlePage.h>
#include <korvane3/products/kit/LineFacade.h>
#include <korvane3/products/kit/LineOutputSettings.h>
#include <korvane3/products/kit/PairedSounds.h>
#include <korvane3/products/kit/VideoSettingsPage.h>
#include <kit/ProductNumbers.h>

class KvCbkProProductData : public RecordWithSounds<KvCbkProProductData, ElementRecord>
{
public:
    static constexpr int lastListWithoutSounds = std::numeric_limits<int>::max();    // the catalog has them
    static constexpr SoundKeys soundKeys[] { { "audio_file1", "audio1_offset_for_PAL" }, { "audio_file2", "audio2_offset_for_PAL" } };

    using RecordWithSounds::RecordWithSounds;

    juce::String contentCategory;          // which line's content it is, as a code
    juce::String subcontentCategory;       // the folder that it is shown in
    juce::String matteName, suffix;        // of its preview
    int resDpi = 0, fullScreenFrame = 0;
    static constexpr int doubleAlpha = -1; // in place of the frame in which a transition covers the screen

    ProductTypes getContentLine() const;   // kNoProductType: none that the program knows

    ProductTypes getOwnLine() const override
    {
        return getContentLine() == kSlidewisps ? kSlidewisps : productType;
    }

    void setItemType (const juce::String&) override;
    int  GetPasteOtionFor (const KvProductData&) const override          { return 0; }
    juce::String getDiscIDWithProductName() const override;
    juce::String getPreviewFileName() const override;
    juce::File getPreviewIn (const juce::File& folder) const override;
    juce::String getPreviewsPathInDisc() const override;
    std::vector<Switch> getSwitches (const juce::String& column) const override;

    void fillFromCatalog (const CategoryInformation&, const CatalogRow&) override;
    void writeProductDataToFile (juce::OutputStream&) const override;
};

class KvCbkProSettings : public LineSettingsOf<KvCbkProSettings, ElementSettings>
{
public:
    KvCbkProSettings();
    std::unique_ptr<KvItemSettings> createCopyForCBK (ProductTypes) const override;

protected:
    void writeMisc (SettingsWriter&) const override;
    void readMisc (SettingsReader&) override;
};

class KvCbkProItemOutputSettings : public LineOutputSettingsOf<KvCbkProItemOutputSettings>
{
public:
    KvCbkProItemOutputSettings();
    std::unique_ptr<KvOutputSettings> createCopyForCBK (ProductTypes) const override;
};

// Old batch lists hold items of the bundles themselves. Nothing can be made of them, and the queue goes on.
class KvCbkProRenderer : public KvItemRenderer
{
public:
    bool renderItem (KvBatchItemDS&) override;
};

class KvCbkProBatchImages : public LineBatchImages
{
protected:
    juce::Image findImage (const KvProductData&) const override;
};

class KvCbkProThumbnailCell : public LineCell
{
public:
    using LineCell::LineCell;

private:
    std::vector<Mark> getMarks() const override;
    void paintBehind (juce::Graphics&) override;
};

struct CutbenchPro : LineClasses
{
    using Record = KvCbkProProductData;
    using Settings = KvCbkProSettings;
    using Output = KvCbkProItemOutputSettings;
    using Renderer = KvCbkProRenderer;
    using BatchImages = KvCbkProBatchImages;
    using Cell = KvCbkProThumbnailCell;
    using Page = KvCbkProBrowserUI;
    using SettingsPage = VideoSettingsPage;
};

class KvCbkProFacade : public LineFacadeOf<CutbenchPro>
{
public:
    using LineFacadeOf::LineFacadeOf;

    void addTreeItems (KvProductTreeItem&) override;
    void setCellSettings (ListSettings&) override;
    std::unique_ptr<KvBatchItems> getPlayItemList() override;
    std::vector<folderDataJuceStr> getFolderSetList (bool areVolumes) override;
    std::unique_ptr<juce::Component> newFolderCell (const folderDataJuceStr&) override;
    void openFolder (const folderDataJuceStr&) override;
    std::unique_ptr<KvBatchItems> getItemsOfFolder (const folderDataJuceStr&) override;
    void UpdatePreviewInstallPathOnVolume (const juce::String& volume, const juce::String& version, KvBatchItems&) override;
    void openContent (const juce::String& subcontentCategory);    // on the page of its line

    std::unique_ptr<KvBatchItemDS> convert (const KvBatchItemDS&, ProductTypes) override;
    std::unique_ptr<KvBatchItemDS> forBatchList (std::unique_ptr<KvBatchItemDS>) override;
    PreviewFiles previewFilesOnDisc (KvBatchItemDS&, const juce::String& root) override;
    juce::String previewAddress (KvBatchItemDS&) override;

private:
    Event::Id listContent (const juce::String& subcontentCategory);    // the event shows it
    std::unique_ptr<KvBatchItems> listVolume (const juce::String& volume, const juce::String& version, const juce::StringArray& categories);
};
