// Kinetiles: moving design elements, some with a sound effect and a movie of their matte.
#pragma once

#include <korvane3/products/kit/LineFacade.h>
#include <korvane3/products/kit/LineOutputSettings.h>
#include <korvane3/products/kit/LineSettings.h>
#include <korvane3/products/kit/PairedSounds.h>
#include <korvane3/products/kit/VideoSettingsPage.h>
#include <korvane3/products/loops/LoopCell.h>

class KvKtlProductData : public RecordWithSounds<KvKtlProductData>
{
public:
    static constexpr int lastListWithoutSounds = 13;

    using RecordWithSounds::RecordWithSounds;
    juce::String getCategoryID() const override      { return categoryId; }
    void fillFromCatalog (const CategoryInformation&, const CatalogRow&) override;
    void takePackageSettings (const TzSettingsProductData&) override;
    std::span<const Resolution> resolutions() const override;

    bool hasMatteMovie() const;                      // that can be rendered: not every volume has them on its disc
    juce::String getMatteFolder() const;

    template <typename Self, typename Archive>
    static void fields (Self& record, Archive& archive)
    {
        archive.above (3, [&] { archive (record.categoryId); });
        movieFields (record, archive);
        archive.dropped (0);
        archive (record.matteName, record.parentPeerId);
    }

    juce::String categoryId;
    juce::String matteName, parentPeerId;            // the movie of the matte, and its folder below the sources' root
};

class KvKtlSettings : public LineSettingsOf<KvKtlSettings>
{
public:
    KvKtlSettings();
    void setPreviewPath (const KvProductData&) override;

protected:
    void writeMisc (SettingsWriter&) const override;
    void readMisc (SettingsReader&) override;
    void takeOwnValues (const LineSettings&) override;
};

class KvKtlItemOutputSettings : public LineOutputSettingsOf<KvKtlItemOutputSettings>
{
public:
    KvKtlItemOutputSettings();
};

class KvKtlRenderer : public PassRenderer
{
    std::vector<Pass> makePasses (const KvVideoProductData&, const KvVideoItemSettings&, KvVideoOutputSettings&) override;
};

class KvKtlBrowserUI : public GridPage
{
public:
    KvKtlBrowserUI();
};

struct Kinetiles : LineClasses
{
    using Record = KvKtlProductData;
    using Settings = KvKtlSettings;
    using Output = KvKtlItemOutputSettings;
    using Renderer = KvKtlRenderer;
    using Page = KvKtlBrowserUI;
    using Cell = LoopCell;
    using SettingsPage = VideoSettingsPage;
};

class KvKtlFacade : public LineFacadeOf<Kinetiles>
{
public:
    using LineFacadeOf::LineFacadeOf;
    PreviewFiles previewFiles (KvBatchItemDS&, const juce::String& folder) override;
};
