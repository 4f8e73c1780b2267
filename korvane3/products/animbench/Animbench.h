// Animbench: animated elements for motion graphics. Many are sets of up to three parts that play one after the other: an entry, a loop
// or a pause, and an exit.
#pragma once

#include <korvane3/data/records/OwnChoices.h>
#include <korvane3/products/kit/LineFacade.h>
#include <korvane3/products/kit/LineOutputSettings.h>
#include <korvane3/products/kit/LineSettings.h>
#include <korvane3/products/kit/PairedSounds.h>

// In an element's motion type, and in the choice of what is rendered
enum MotionParts : int { entryPart = 1, loopPart = 2, exitPart = 4, wholeClip = 8 };

// Of the library browser
enum ElementTabs : int { animationsTab, projectsTab, vectorsTab, staticTexturesTab };

class KvAbkProductData : public LineRecordOf<KvAbkProductData, RecordInCategory>
{
public:
    using LineRecordOf::LineRecordOf;

    juce::String getListedPreviewName() const;       // by its tab: of the movie, or of a picture
    juce::String getPreviewsPathInDisc() const override;
    bool isValidPath (const juce::String& root) const override;
    int  GetPasteOtionFor (const KvProductData& other) const override;
    juce::String getAttributeText (const juce::String& column) const override;
    void fillFromCatalog (const CategoryInformation&, const CatalogRow&) override;
    std::span<const Resolution> resolutions() const override;
    void takePackageSettings (const TzSettingsProductData&) override;
    double getPixelAspect() const override           { return 1.0; }

    // The records of a set's parts, asked of the catalog once. Null: the set lacks it.
    const KvAbkProductData* getPart (MotionParts) const;

    bool isPaused() const
    {
        return (motionType & (wholeClip | entryPart)) == (wholeClip | entryPart) || motionType == (entryPart | exitPart);
    }

    bool isOfFirstVolume() const                     { return volumeName.equalsIgnoreCase ("Animbench 1"); }    // which has no sets
    bool isShownInverted() const                     { return statusInfo == 1; }
    juce::String GetOrigionFileName() const;         // of a variant that is its original inverted

    SourceFile getSourceFile() const override;
    std::optional<SourceFile> getTrackMatte() const override;
    juce::File getThumbnailPack() const override;

    // The previews with transparency, below the folder of the installed ones. Templates keep theirs elsewhere.
    virtual juce::File GetProductSpecificPreviewFilePath (const juce::File& folder) const
    {
        return findPreview (folder, getPreviewFileName());
    }

    virtual juce::File GetProductSpecificMatteFilePath (const juce::File& folder) const      { return findPreview (folder, matteName); }

    virtual juce::String getSourceRoot() const       { return {}; }    // of a template's: where they are installed

    template <typename Self, typename Archive> static void fields (Self&, Archive&);
    bool readProductDataFromFile (juce::InputStream&, ProductTypes, int) override;

    juce::String trackMatteFileName, trackMatteFolder;
    int  browserTabIndex = 0;                        // where the item is listed, or was when it was added
    bool invert = false;                             // the element comes inverted too
    int  motionType = 0, selectedParts = 0;
    int  seamlessLevel = 9999;
    bool contentLayered = false, isIOL = false, canBeOpenedWithExtras = true;
    juce::StringArray plugIns;                       // of other makers, that the element was made with
    juce::String matteName, matteContentId;
    juce::String previewColourId;                    // the clip cuts this colour
    juce::String premultiplyColour;
    int dpi = 72;
    PairedSounds sounds;                             // of downloaded items and templates; the line itself doesn't play them

private:
    int firstTab() const;
    juce::File findPreview (const juce::File& folder, const juce::String& name) const;

    mutable std::map<int, std::shared_ptr<const KvAbkProductData>> parts;
    mutable bool partsKnown = false;
};

class KvAbkSettings : public LineSettingsOf<KvAbkSettings>, public OwnChoices
{
public:
    KvAbkSettings();

    void applySettingsFromProductData (const KvProductData&) override;
    void setPreviewPath (const KvProductData&) override;
    void setStretch (float percent, const KvProductData*) override;
    void wasReadFromList (const KvProductData&) override;
    void takeFromFile (const KvItemSettings& loaded) override;
    const char* getOwnChoice (const KvProductData&, bool inFile) const override;

    // Lays the parts out in time, after one was switched or its length has changed.
    void arrangeLayers (const KvAbkProductData&);

    // Which part of the element each layer shows, from the bottom.
    static std::vector<MotionParts> getLayerParts (const KvAbkProductData&, int layers);

    // The record whose clip a layer shows; null: the catalog lacks it.
    static const KvAbkProductData* getRecordOfLayer (const KvAbkProductData&, int layer);

    float loopLength = 1;                            // how many times the loop plays, or for how many seconds a pause lasts

protected:
    void writeMisc (SettingsWriter&) const override;
    void readMisc (SettingsReader&) override;
    void copyOwnValues (const LineSettings&) override;

private:
    void setContentSpecificPreviewPath (Layer&, const KvAbkProductData& part, const juce::String& folder);

    struct Part
    {
        bool operator== (const Part&) const = default;
        float inPoint = 0, outPoint = 0;
        double length = 0;                           // of the whole element
    };

    Part chosenPart, fittedPart;                     // by the user, and what became of it since
};

class KvAbkItemOutputSettings : public LineOutputSettingsOf<KvAbkItemOutputSettings>
{
public:
    KvAbkItemOutputSettings();
};

class KvAbkRenderer : public PassRenderer
{
    bool bindMedia (const KvVideoProductData&, const KvVideoItemSettings&, Composition&) override;
    bool loadLayerSpecificData (Layer&, const KvAbkProductData& part);
};
