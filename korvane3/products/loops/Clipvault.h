// Clipvault: film loops, in standard definition.
#pragma once

#include <korvane3/products/kit/LineFacade.h>
#include <korvane3/products/kit/LineOutputSettings.h>
#include <korvane3/products/kit/LineRecord.h>
#include <korvane3/products/kit/LineSettings.h>
#include <korvane3/products/kit/VideoSettingsPage.h>
#include <korvane3/products/loops/LoopCell.h>

class KvClipvaultProductData : public LineRecordOf<KvClipvaultProductData>
{
public:
    using LineRecordOf::LineRecordOf;
    juce::String getCategoryID() const override     { return categoryId; }
    void fillFromCatalog (const CategoryInformation&, const CatalogRow&) override;
    std::span<const Resolution> resolutions() const override    { return filmResolutions; }

    template <typename Self, typename Archive>
    static void fields (Self& record, Archive& archive)
    {
        movieFields (record, archive);
        archive.above (9, [&] { archive (record.categoryId); });
    }

    juce::String categoryId;
};

class KvClipvaultSettings : public LineSettingsOf<KvClipvaultSettings>
{
public:
    KvClipvaultSettings();
};

class KvClipvaultItemOutputSettings : public LineOutputSettingsOf<KvClipvaultItemOutputSettings>
{
public:
    KvClipvaultItemOutputSettings();
};

struct Clipvault : LineClasses
{
    using Record = KvClipvaultProductData;
    using Settings = KvClipvaultSettings;
    using Output = KvClipvaultItemOutputSettings;
    using Cell = LoopCell;
    using SettingsPage = VideoSettingsPage;
};

class KvClipvaultFacade : public LineFacadeOf<Clipvault>
{
public:
    using LineFacadeOf::LineFacadeOf;
};
