// Photo cut-outs: stills without their background. Each comes in four sizes, of which the smallest is installed; some also come with the
// document that they were made from.
#pragma once

#include <korvane3/presets/LYPresetData.h>
#include <korvane3/products/cutouts/CutoutiaBrowserController.h>
#include <korvane3/products/cutouts/CutoutiaProductData.h>
#include <korvane3/products/cutouts/CutoutiaRenderer.h>
#include <korvane3/products/cutouts/CutoutiaSettingsUI.h>
#include <korvane3/products/kit/LibraryPage.h>
#include <korvane3/products/kit/LineFacade.h>

class CutoutiaSettings : public LineSettingsOf<CutoutiaSettings, PackagedStillSettings>
{
public:
    CutoutiaSettings();

    LYPresetData presetData;

    void removeEditingHelpers() override;

protected:
    void assignOwnValues (const LineSettings&) override;
    void copyOwnValues (const LineSettings&) override;
    void writeMisc (SettingsWriter&) const override;
    void readMisc (SettingsReader&) override;

private:
    template <typename Self, typename Archive>
    static void misc (Self&, Archive&, bool& followsPicture, juce::String& presetInformation);
};

struct CutoutiaItemOutputSettings : LineOutputSettingsOf<CutoutiaItemOutputSettings, PackagedStillOutput> {};

class CutoutiaCell : public PackagedStillCell
{
public:
    using PackagedStillCell::PackagedStillCell;

protected:
    ThumbnailPlace findThumbnail() override;
    juce::Rectangle<int> getPlaceOf (const juce::Image&) const override;
    juce::String getCaption() const override;
    std::vector<Mark> getMarks() const override;
    eLEDType getLamp() override    { return eNoLED; }
};

class CutoutiaBatchImages : public PackagedStillImages
{
protected:
    juce::Image findImage (const KvProductData&) const override;         // of other lines' pictures as these have them
};

class CutoutiaBrowserUI : public LibraryPage
{
public:
    CutoutiaBrowserUI() : LibraryPage (usualColumns ({ { "Resolution", 80 } })) {}

protected:
    bool hasPlayer() const override    { return false; }                 // thumbnails are as large as the user wants
};

struct Cutoutia : LineClasses
{
    using Page = CutoutiaBrowserUI;
    using Browser = CutoutiaBrowserController;
    using Record = CutoutiaProductData;
    using Settings = CutoutiaSettings;
    using Output = CutoutiaItemOutputSettings;
    using BatchImages = CutoutiaBatchImages;
    using Renderer = CutoutiaRenderer;
    using Cell = CutoutiaCell;
    using SettingsPage = CutoutiaSettingsUI;
};

class CutoutiaFacade : public LineFacadeOf<Cutoutia>
{
public:
    using LineFacadeOf::LineFacadeOf;
    VolumeStyle getVolumeStyle() const override    { return { .iconLeft = { 15 }, .categoriesAreFolders = true }; }

    static std::unique_ptr<KvBatchItems> search (const juce::String& text);

    std::unique_ptr<KvOutputSettings> getOutputSettingsForBatch (const KvProductData&) override;
    PreviewFiles previewFiles (KvBatchItemDS&, const juce::String& folder) override;
    std::optional<juce::String> sourceRoot (KvBatchItemDS&) override;
    juce::String askForSources (const KvBatchItemDS&) override;
    Disc getNeededDisc (const KvBatchItemDS&) override;
    std::vector<SourceQuality> sourceQualities() const override;
    bool editInOwnWindow (KvBatchItemDS&) override;
    bool openItem (KvBatchItemDS&) override;
    std::unique_ptr<KvBatchItems> getFolderItems (const KvBatchItemDS&) override;

    std::unique_ptr<AdditionalSettings> getDefaultAdditionalSettingsForUserPrefs() override;
    void prepareDefaultSettingsForUse (ItemProductSettings&, const KvBatchItemDS&) override;
    void updateAdditionalDefaultSettings (ItemProductSettings&, KvBatchItemDS&) override;
    void defaultFolderChosen (ItemProductSettings&, const KvBatchItemDS&) override;

    // To an item that was converted from a stored one of another line.
    static void giveSettings (KvBatchItemDS&, double scale, RenderType, const KvOutputSettings& before);

protected:
    RowsBelowVolume getRowsBelowVolumes() const override                 { return RowsBelowVolume::volumeAndCategories; }
};
