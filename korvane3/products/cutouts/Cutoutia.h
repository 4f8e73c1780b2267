// Photo cut-outs: stills without their background. Each comes in four sizes, of which the smallest is installed; some also come with the
// document that they were made from.
#pragma once

#include <korvane3/products/cutouts/CutoutiaBrowserController.h>
#include <korvane3/products/cutouts/CutoutiaSettingsUI.h>
#include <korvane3/products/cutouts/PackagedStills.h>
#include <korvane3/products/kit/LibraryPage.h>
#include <korvane3/products/kit/LineFacade.h>
#include <korvane3/products/kit/LineRecord.h>

class CutoutiaProductData : public LineRecordOf<CutoutiaProductData>, public PackagedStill, public StillOriginals
{
public:
    using LineRecordOf::LineRecordOf;

    // A size in which the pictures come, as a part of the whole one.
    struct Size
    {
        InstallationType type;
        const char* folder;
        double scale;
    };
    static std::span<const Size> getSizes();                             // from the smallest one
    static const Size& getSizeFor (double scale);                        // the smallest that need not be enlarged

    int          kindOfOriginal = unknown;
    juce::String fullDiscId;                                             // has the whole size, and the document
    int          fullDiscNumber = 0;
    std::array<juce::String, 4> zipFiles;                                // by size: archives on the discs

    // Where it stood on the picture that it was cut from, and where it stands in its thumbnail; -1: not said.
    int          canvasWidth = 0, canvasHeight = 0, topLeftX = 0, topLeftY = 0;
    double       newX = -1, newY = -1, scaleValue = -1;

    juce::String getFileName (const Size& size) const                    { return itemId + "_" + size.folder + ".tzcta"; }
    using KvVideoProductData::getSourceFile;
    juce::File getSourceFile (const juce::String& root) const override;  // which one, the name of that folder says
    RenderType findOriginal() const override;

    // The folder with what the item is rendered from: installed, on a disc, or unpacked from an archive there. Empty: the disc is missing.
    juce::String findSourceFolder (RenderType, double scale);
    juce::String getInstalled (const char* folder) const;                // its path. Empty: the item isn't there
    juce::String getDiscOf (const Size&) const;                          // for prompts

    juce::String getSongLengthInDisplayFormat() const override           { return {}; }
    juce::String getPreviewFileName() const override                     { return (isFromContainer() ? "" : "Low/") + getFileName (getSizes().front()); }
    juce::String getDiscIDWithProductName() const override;
    juce::String getVariant() const override;
    juce::String getAttributeText (const juce::String& columnTitle) const override;
    std::vector<InfoLine> getInfo() const override;
    bool isValidPath (const juce::String& root) const override           { return getSourceFile (root).existsAsFile(); }

    void fillFromCatalog (const CategoryInformation&, const CatalogRow&) override;

    template <typename Self, typename Archive>
    static void fields (Self&, Archive&);

private:
    static constexpr int unknown = -1;

    int soughtDisc = 0;                                                  // the last one that was looked for
    std::shared_ptr<juce::File> unpacked;                                // goes with the last copy of this record
};

class CutoutiaSettings : public LineSettingsOf<CutoutiaSettings, PackagedStillSettings>
{
public:
    CutoutiaSettings();

protected:
    void writeMisc (SettingsWriter&) const override;
    void readMisc (SettingsReader&) override;

private:
    template <typename Self, typename Archive>
    static void misc (Self&, Archive&);

    juce::String presetInformation;                                      // a document of other programs, kept as it is
};

struct CutoutiaItemOutputSettings : LineOutputSettingsOf<CutoutiaItemOutputSettings, PackagedStillOutput> {};

class CutoutiaCell : public PackagedStillCell
{
public:
    using PackagedStillCell::PackagedStillCell;

protected:
    ThumbnailPlace findThumbnail() override;
    juce::String getCaption() const override;
    std::vector<Mark> getMarks() const override;
    eLEDType getLamp() override    { return eNoLED; }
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
    using BatchImages = PackagedStillImages;
    using Renderer = PackageRenderer;
    using Cell = CutoutiaCell;
    using SettingsPage = CutoutiaSettingsUI;
};

class CutoutiaFacade : public LineFacadeOf<Cutoutia>
{
public:
    using LineFacadeOf::LineFacadeOf;

    static std::unique_ptr<KvBatchItems> search (const juce::String& text);

    PreviewFiles previewFiles (KvBatchItemDS&, const juce::String& folder) override;
    std::optional<juce::String> sourceRoot (KvBatchItemDS&) override;
    juce::String askForSources (const KvBatchItemDS&) override;
    std::vector<SourceQuality> sourceQualities() const override;
    bool editInOwnWindow (KvBatchItemDS&) override;
    bool openItem (KvBatchItemDS&) override;
    std::unique_ptr<KvBatchItems> getFolderItems (const KvBatchItemDS&) override;

    std::unique_ptr<AdditionalSettings> getDefaultAdditionalSettingsForUserPrefs() override;
};
