// Noisewell: sound effects, in categories of up to three levels. Clips of other lines that come with a sound have it as a record of
// this one; `itemProductType` tells whose disc it lies on.
#pragma once

#include <korvane3/products/kit/AudioLineSettings.h>
#include <korvane3/products/kit/AudioListPage.h>
#include <korvane3/products/kit/AudioSettingsPage.h>
#include <korvane3/products/kit/AudioWizard.h>
#include <korvane3/products/kit/BundleItems.h>
#include <korvane3/products/kit/LineFacade.h>
#include <korvane3/products/kit/SoundRecord.h>
#include <korvane3/products/kit/SoundRenderer.h>
#include <kit/ProductNumbers.h>

// One sound effect, or the sound of a clip of another line. Its path methods go by the container
// state and itemProductType, so changing either after the record was read moves the places where
// its files are looked for.
class KvNoisewellProductData : public SoundRecordOf<KvNoisewellProductData>
{
public:
    using SoundRecordOf::SoundRecordOf;

    // An empty id means that the level is absent. The ids also serve as folder names in the paths.
    juce::String category1Id, category1Name, category2Id, category2Name, category3Id, category3Name;
    // getSourceOnDisc() uses it for bundles, kSlidewisps and kKinetilesPro, each with its own
    // substitute when it is empty, and ignores it for the line's own effects.
    juce::String parentId;                 // folder of the sound on the discs of some lines

    // The top level only; the batch picture is chosen by it.
    juce::String getCategoryID() const override                          { return category1Id; }
    juce::String getCategoryName() const override                        { return category1Name; }
    // songLength is text in decimal minutes, not seconds.
    juce::String getSongLengthInDisplayFormat() const override           { return convertTimeDisplayFormat (songLength); }
    juce::String getDiscIDWithProductName() const override;
    juce::String getPreviewFileName() const override;
    juce::String getPreviewsPathInDisc() const override;
    juce::String getSourceOnDisc() const override;
    const char* getUsualPreviewSuffix() const override                   { return ".ogg"; }
    void getPreviewsInstallPath (juce::String& path, PlayOption&) const override;
    bool isValidPath (const juce::String& root) const override;
    bool isValidBatchItem() override;

    void fillFromCatalog (const CategoryInformation&, const CatalogRow&) override;
    void writeProductDataToFile (juce::OutputStream&) const override;
    bool readProductDataFromFile (juce::InputStream&, ProductTypes, int) override;

    // The body is in Noisewell.cpp, so it can be instantiated only there.
    template <typename Self, typename Archive>
    static void fields (Self&, Archive&, int recordVersion);

    static juce::String convertTimeDisplayFormat (const juce::String& minutes);    // "hh:mm:ss"

private:
    juce::String getLevels() const;        // the folders of the categories, as they lie in each other
};

class KvNoisewellSettings : public AudioSettingsOf<KvNoisewellSettings, kNoisewell>
{
public:
    // In a constructor the call reaches this class's override, never one of a class derived from
    // it.
    KvNoisewellSettings()                                                { applyDefaultSettings (kNoisewell); }
    void applyDefaultSettings (ProductTypes) override;
    bool readSettingsFromFile (juce::InputStream&, juce::String& message, bool full, ProductTypes) override;

private:
    // Starts at the current position and doesn't put it back on failure; the caller rewinds before
    // it.
    bool readOldSetingsFile (juce::InputStream&);
};

class KvNoisewellOutputSettings : public AudioOutputSettingsOf<KvNoisewellOutputSettings, kNoisewell> {};

// One picture for all sounds of a category.
class KvNoisewellBatchImages : public KvBatchImages
{
public:
    void loadImages (KvBatchItemDS&) override;
};

// Takes an effect from its disc or unpacks it from a container; both ways end in convert() with
// the same corrected rate.
class KvNoisewellRenderer : public SoundRenderer
{
protected:
    bool renderSound (KvBatchItemDS&, const KvAudioItemSettings&) override;
};

struct KvNoisewellBrowserUI : AudioListPage
{
    KvNoisewellBrowserUI() : AudioListPage ({ { {}, 25 }, { "Song Name", 95 }, { "Time", 65 }, { "Class", 65 }, { "Category", 85 },
                                              { "File Name", 100 }, { "Disc ID", 80 } }) {}
};

struct KvNoisewellSettingsUI : AudioSettingsPage
{
    KvNoisewellSettingsUI() : AudioSettingsPage (kNoisewell) {}
};

// Names the classes of the line for LineFacadeOf, which takes them as one parameter. Cells have no
// class here: the line registers with LineView::list.
struct Noisewell : LineClasses
{
    using Record = KvNoisewellProductData;
    using Settings = KvNoisewellSettings;
    using Output = KvNoisewellOutputSettings;
    using BatchImages = KvNoisewellBatchImages;
    using Renderer = KvNoisewellRenderer;
    using Page = KvNoisewellBrowserUI;
    using SettingsPage = KvNoisewellSettingsUI;
    using Cell = void;
};

// Connects the effects with the rest of the program. previewFiles() gives local files and
// previewAddress() one on the web. sourceRoot() gives a folder only for effects without a disc,
// and askForSources() has a request to install for those same effects.
class KvNoisewellFacade : public LineFacadeOf<Noisewell>
{
public:
    using LineFacadeOf::LineFacadeOf;

    juce::Image getBrowserDragImage() override;
    VolumeStyle getVolumeStyle() const override                          { return { .iconLeft = { 30, 53, 76 } }; }
    bool openItem (KvBatchItemDS& item) override                         { return BundleItems::goBack (item); }
    PreviewFiles previewFiles (KvBatchItemDS&, const juce::String& folder) override;
    juce::String previewAddress (KvBatchItemDS&) override;
    juce::String previewListAddress (const KvProductData&) override;
    std::optional<juce::String> sourceRoot (KvBatchItemDS&) override;
    juce::String askForSources (const KvBatchItemDS&) override;
    void UpdatePreviewInstallPathOnVolume (const juce::String& volume, const juce::String& version, KvBatchItems&) override;
    std::unique_ptr<KvOutputSettings> getOutputSettingsForBatch (const KvProductData&) override;
    std::function<void (KvBatchItemDS&)> getWizard() override            { return runAudioWizard; }

protected:
    // Goes with getSelection(), which needs the first two of these levels chosen.
    RowsBelowVolume getRowsBelowVolumes() const override                 { return RowsBelowVolume::categoryLevels; }
    std::optional<KorvaneDB::Selection> getSelection() override;
};
