// Animbench: animated elements for motion graphics. Many are sets of up to three parts that play one after the other: an entry, a loop
// or a pause, and an exit.
#pragma once

#include <korvane3/products/kit/LineFacade.h>
#include <korvane3/products/kit/LineOutputSettings.h>
#include <korvane3/products/kit/LineRecord.h>
#include <korvane3/products/kit/LineSettings.h>
#include <korvane3/products/loops/LoopCell.h>

// In an element's motion type, and in the choice of what is rendered
enum MotionParts : int { entryPart = 1, loopPart = 2, exitPart = 4, wholeClip = 8 };

// Of the library browser
enum ElementTabs : int { animationsTab, projectsTab, vectorsTab, staticTexturesTab };

class KvAbkProductData : public LineRecordOf<KvAbkProductData>
{
public:
    using LineRecordOf::LineRecordOf;
    KvAbkProductData (const KvAbkProductData&);

    juce::String getCategoryID() const override      { return categoryId; }
    juce::String getListedPreviewName() const;       // by its tab: of the movie, or of a picture
    juce::String getPreviewsPathInDisc() const override;
    bool isValidPath (const juce::String& root) const override;
    int  GetPasteOtionFor (const KvProductData& other) const override;
    void fillFromCatalog (const CategoryInformation&, const CatalogRow&) override;
    std::span<const Resolution> resolutions() const override;

    // The record of a set's part, asked of the catalog once. Null: the set lacks it.
    const KvAbkProductData* getPart (MotionParts) const;

    bool isPaused() const                            { return (motionType & (wholeClip | entryPart)) == (wholeClip | entryPart) || motionType == (entryPart | exitPart); }
    juce::String getSourceFile() const;              // below the sources' root
    juce::String GetOrigionFileName() const;         // of a variant that is its original inverted

    template <typename Self, typename Archive> static void fields (Self&, Archive&);
    bool readProductDataFromFile (juce::InputStream&, ProductTypes, int) override;

    juce::String categoryId;
    juce::String trackMatteFileName, trackMatteFolder;
    int  browserTabIndex = 0;                        // where the item is listed, or was when it was added
    bool invert = false;
    int  motionType = 0, selectedParts = 0;
    int  seamlessLevel = 9999;
    bool contentLayered = false, isIOL = false, canBeOpenedWithExtras = true;
    juce::StringArray plugIns;                       // of other makers, that the element was made with
    juce::String matteName, matteContentId;
    juce::String previewColourId;                    // the clip cuts this colour

private:
    mutable std::map<int, std::unique_ptr<KvAbkProductData>> parts;
    mutable bool partsKnown = false;
};

class KvAbkSettings : public LineSettingsOf<KvAbkSettings>
{
public:
    KvAbkSettings();

    void applySettingsFromProductData (const KvProductData&) override;
    void setPreviewPath (const KvProductData&) override;
    void setStretch (float percent, const KvProductData*) override;
    void TransformationChanged() override            { copyFirstLayer(); }
    void EffectsChanged() override                   { copyFirstLayer(); }
    void MasksChanged() override;

    // Lays the parts out in time, after one was switched or its length has changed.
    void arrangeLayers (const KvAbkProductData&);

    // Which part of the element each layer shows, from the bottom.
    static std::vector<MotionParts> getLayerParts (const KvAbkProductData&, int layers);

    float loopLength = 1;                            // how many times the loop plays, or for how many seconds a pause lasts

protected:
    LayerForm getLayerForm() const override          { return { .addsLayers = true }; }
    void writeMisc (SettingsWriter&) const override;
    void readMisc (SettingsReader&) override;
    void assign (const LineSettings&) override;
    void takeOwnValues (const LineSettings&) override;

private:
    template <typename Self, typename Archive> static void misc (Self&, Archive&);
    void copyFirstLayer();
    void showPreview (Layer&, const KvAbkProductData& part, const juce::String& folder);
};

class KvAbkItemOutputSettings : public LineOutputSettingsOf<KvAbkItemOutputSettings>
{
public:
    KvAbkItemOutputSettings();
};

class KvAbkRenderer : public PassRenderer
{
    bool bindMedia (const KvVideoProductData&, const KvVideoItemSettings&, Composition&) override;
    bool bindPart (Layer&, const KvAbkProductData& part);
};
