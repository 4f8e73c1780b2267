// Layerbench: elements for compositing, filmed fast. Their previews come at several speeds, and many have a matte: a movie of its own,
// or the clip itself, which then cuts a plain colour.
#pragma once

#include <korvane3/data/records/OwnChoices.h>
#include <korvane3/products/kit/LineFacade.h>
#include <korvane3/products/kit/LineOutputSettings.h>
#include <korvane3/products/kit/LineSettings.h>
#include <korvane3/products/loops/ClipvaultHD.h>
#include <korvane3/products/loops/KvLBKSpeedOptions.h>

// Defines the classes of the line and hands them to the facade through the aliases in Layerbench.
// The record holds what the catalog says and what is switched in the browser. KvLBKSettings copies
// the speed, the colour to remove and the state of the matte from it, and the renderer reads both
// record and settings. Changing a switch on the record therefore doesn't alter existing settings
// until they take the product data again.
class KvLBKProductData : public LineRecordOf<KvLBKProductData, RecordWithSpeeds>
{
public:
    using LineRecordOf::LineRecordOf;

    // Means a matte movie only. A clip that cuts its own plain colour answers false here, although
    // KvLBKSettings sets its hasMatte for it.
    bool HasMatte() const                            { return matteName.isNotEmpty(); }

    // Overrides LoopRecord, which would give 0.9 for a height of 480.
    double getPixelAspect() const override           { return 1.0; }
    juce::String getDiscIDWithProductName() const override;
    void fillFromCatalog (const CategoryInformation&, const CatalogRow&) override;
    std::vector<Switch> getSwitches (const juce::String& column) const override;
    bool useSwitch (const juce::String& column, int index) override;

    // The later values stand at the end under rising limits: 9, 19, 22. A new one belongs after
    // them, so that the order of the earlier ones is kept. matteEnabled isn't passed here, so this
    // list doesn't carry the browser's switch.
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

class KvLBKSettings : public LineSettingsOf<KvLBKSettings, SettingsWithSpeeds>, public OwnChoices
{
public:
    KvLBKSettings();

    void applySettingsFromProductData (const KvProductData&) override;
    void setPreviewPath (const KvProductData&) override;
    void setStretch (float percent, const KvProductData*) override;
    void ChangeAlphaRenderType (AlphaRenderTypes) override;
    bool applyDefaultSettingsFromPreference (const ItemProductSettings&) override;
    void takeFromFile (const KvItemSettings& loaded) override;
    void applySettingsToAll (KvBatchItemDS& source, KvBatchItemDS& target) override;
    const char* getOwnChoice (const KvProductData&, bool) const override;
    void applySpeed();                               // gives the clip the length that it has at `previewSpeed`

    // One of three values, which the speed panel also uses as the index of its buttons. Assigning
    // it alone changes no length; applySpeed has to follow.
    PreviewOptions previewSpeed = realTimePreviews;

protected:
    void writeMisc (SettingsWriter&) const override;
    void readMisc (SettingsReader&) override;
    void assignOwnValues (const LineSettings&) override;
    void copyOwnValues (const LineSettings&) override;

private:
    // Defined in Layerbench.cpp, so it can be used only there, by writeMisc and readMisc.
    template <typename Self, typename Archive>
    static void misc (Self&, Archive&);

    // Can be null, so callers test the result. Although the method is const, the source it returns
    // can be changed.
    Source* getSource() const                        { return LineSettings::getSource (composition->GetLayerAt (0)); }

    // The clip's removeColorMateId as text. When it is empty, the source's preMulColor is left
    // untouched.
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
    bool SetFieldOption (double frameRate, float speedPercent, FieldOptions&) override;
};

class KvLBKBrowserController : public K4BaseProductBrowserController
{
    // The same names in the same order as in KvLBKSpeedOptions and in the table of
    // PreviewSpeeds.cpp. Nothing ties the three lists together, so a change to one has to be
    // repeated in the others.
    juce::StringArray getSpeeds() const override             { return { "Very Slow", "Slow", "Real-Time" }; }
    juce::String getToggleName() const override              { return "Show Matte"; }
    bool BrowserControlMatteButtonClick (KvBatchItems&, bool isOn) override;
};

struct LayerbenchPage : LibraryPage
{
    // "Content Type", "Disc ID" and "Source Resolution" are spelled exactly as getLibraryText
    // compares them.
    LayerbenchPage() : LibraryPage ({ { {}, 20 }, { "Icons", 65 }, { "File Name", 100 }, { "Disc ID", 80 }, { "Content Type", 100 },
                                      { "Duration", 75 },
                                      { "Source Resolution", 125 }, { "Volume", 65 }, { "Keywords", 125 },
                                      { "Original Frame rate", 100 } })
    {
        setPlayerHeight (-0.25);
        favourItems();
    }
};

class LayerbenchCell : public LoopCell
{
public:
    using LoopCell::LoopCell;

    juce::Colour getCellColour() const override;
};

struct Layerbench : LineClasses
{
    using Record = KvLBKProductData;
    using Settings = KvLBKSettings;
    using Output = KvLBKItemOutputSettings;
    using Renderer = KvLBKRenderer;
    using Page = LayerbenchPage;
    using Browser = KvLBKBrowserController;
    using Cell = LayerbenchCell;
    using SettingsPage = KvLBKSettingsUI;
};

class KvLBKFacade : public LineFacadeOf<Layerbench>
{
public:
    using LineFacadeOf::LineFacadeOf;

};
