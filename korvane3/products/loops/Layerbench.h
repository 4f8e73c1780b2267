// Layerbench: elements for compositing, filmed fast. Their previews come at several speeds, and many have a matte: a movie of its own,
// or the clip itself, which then cuts a plain colour.
#pragma once

#include <korvane3/products/kit/LineFacade.h>
#include <korvane3/products/kit/LineOutputSettings.h>
#include <korvane3/products/kit/LineSettings.h>
#include <korvane3/products/loops/ClipvaultHD.h>
#include <korvane3/products/loops/KvLBKSpeedOptions.h>

class KvLBKProductData : public RecordWithSpeeds<KvLBKProductData>
{
public:
    using RecordWithSpeeds::RecordWithSpeeds;

    bool HasMatte() const                            { return matteName.isNotEmpty(); }

    void fillFromCatalog (const CategoryInformation&, const CatalogRow&) override;
    std::vector<Switch> getSwitches (const juce::String& column) const override;
    bool useSwitch (const juce::String& column, int index) override;

    template <typename Self, typename Archive>
    static void fields (Self& record, Archive& archive)
    {
        movieFields (record, archive);
        archive (record.matteName);
        archive.above (9,  [&] { archive (record.categoryId); });
        archive.above (19, [&] { archive (record.removeColorMateId); });
        archive.above (22, [&] { archive (record.sourceColourId); });
    }

    juce::String matteName;
    bool         matteEnabled = true;                // an item starts with its matte
    juce::String removeColorMateId;                  // the colour that the clip was filmed on
    juce::String sourceColourId;                     // that the clip cuts
};

class KvLBKSettings : public LineSettingsOf<KvLBKSettings>
{
public:
    KvLBKSettings();

    void applySettingsFromProductData (const KvProductData&) override;
    void setPreviewPath (const KvProductData&) override;
    void setStretch (float percent, const KvProductData*) override;
    void ChangeAlphaRenderType (AlphaRenderTypes) override;

    PreviewOptions previewSpeed = realTimePreviews;

protected:
    void writeMisc (SettingsWriter&) const override;
    void readMisc (SettingsReader&) override;
    void takeOwnValues (const LineSettings&) override;

private:
    template <typename Self, typename Archive>
    static void misc (Self&, Archive&);

    Source* getSource() const;

    juce::String premultiplyColour;
};

class KvLBKItemOutputSettings : public LineOutputSettingsOf<KvLBKItemOutputSettings>
{
public:
    KvLBKItemOutputSettings();
};

class KvLBKRenderer : public PassRenderer
{
    bool bindMedia (const KvVideoProductData&, const KvVideoItemSettings&, Composition&) override;
    std::vector<Pass> makePasses (const KvVideoProductData&, const KvVideoItemSettings&, KvVideoOutputSettings&) override;
    double getPixelAspect (const KvVideoProductData&) const override    { return 1.0; }
    bool SetFieldOption (double frameRate, float speedPercent, FieldOptions&) override;
};

class KvLBKBrowserController : public K4BaseProductBrowserController
{
    juce::StringArray getSpeeds() const override             { return { "Very Slow", "Slow", "Real-Time" }; }
    juce::String getToggleName() const override              { return "Show Matte"; }
    bool BrowserControlMatteButtonClick (KvBatchItems&, bool isOn) override;
};

struct Layerbench : LineClasses
{
    using Record = KvLBKProductData;
    using Settings = KvLBKSettings;
    using Output = KvLBKItemOutputSettings;
    using Renderer = KvLBKRenderer;
    using Page = PageWithSpeeds;
    using Browser = KvLBKBrowserController;
    using Cell = LoopCell;
    using SettingsPage = KvLBKSettingsUI;
};

class KvLBKFacade : public LineFacadeOf<Layerbench>
{
public:
    using LineFacadeOf::LineFacadeOf;
};
