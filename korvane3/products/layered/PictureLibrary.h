// Libraries of pictures: Shapebench, Textures and Quillora Collections. The volumes of a line are browsed together, by filters. Each
// picture comes in several qualities, of which the user has installed some; the others are on discs.
#pragma once

#include <korvane3/products/kit/LibraryPage.h>
#include <korvane3/products/kit/TogetherFacade.h>
#include <korvane3/products/layered/KvQuilloraBrowserController.h>
#include <korvane3/products/layered/Quillora.h>

class LibraryPictureData : public KvQuilloraProductData
{
public:
    using KvQuilloraProductData::KvQuilloraProductData;

    juce::String folderName;               // pictures with the same one are shown as a folder
    int          seamlessLevel = 0;        // 2 across, 3 down, 4 both

    // Each in a folder of the disc, and of the installed volume
    struct Version
    {
        juce::String path;
        Quality quality;
    };
    std::vector<Version> getVersions() const;                            // from the smallest one, without the layered document
    Version getLayered() const                                           { return { "PSD/" + itemId + ".psd", layered }; }
    juce::File getInstalled (const Version&) const;
    juce::File findOnDisc (const Version&) const;                        // no file: the disc isn't there
    juce::String getDiscOf (const Version&) const;                       // for prompts
    MenuTable getExportMenu() const;

    std::optional<Version> rendered;                                     // while it is

    std::unique_ptr<KvProductData> createCopy() const override           { return std::make_unique<LibraryPictureData> (*this); }
    juce::String getPreviewFileName() const override                     { return "Low/" + itemId + ".jpg"; }
    juce::String getSourceSuffix() const override                        { return extension; }
    using KvVideoProductData::getSourceFile;
    juce::File getSourceFile (const juce::String& root) const override;
    juce::String getDiscIDWithProductName() const override;
    juce::String getAttributeText (const juce::String& columnTitle) const override;    // of a folder only its name

    void fillFromCatalog (const CategoryInformation&, const CatalogRow&) override;
    bool readProductDataFromFile (juce::InputStream&, ProductTypes, int) override;
};

class LibraryPictureImages : public LineBatchImages
{
protected:
    juce::Image findImage (const KvProductData&) const override;
};

class LibraryPictureCell : public KvQuilloraThumbnailCell
{
public:
    using KvQuilloraThumbnailCell::KvQuilloraThumbnailCell;

protected:
    ThumbnailPlace findThumbnail() override;
    juce::String getCaption() const override;
    std::vector<Mark> getMarks() const override;
    eLEDType getLamp() override                                          { return eNoLED; }
    void paintBehind (juce::Graphics&) override;
    void paintInFront (juce::Graphics&) override;                        // a folder has its name there
};

class LibraryPicturePage : public LibraryPage
{
public:
    LibraryPicturePage() : LibraryPage ({ { {}, 25 }, { "Description", 125 }, { "Class", 95 }, { "Source Resolution", 125 }, { "File Name", 105 },
                                          { "Disc ID", 80 }, { "Keywords", 125 } }) {}
protected:
    bool hasPlayer() const override    { return false; }    // thumbnails are as large as the user wants
};

struct PictureLibrary : Quillora
{
    using Record = LibraryPictureData;
    using BatchImages = LibraryPictureImages;
    using Page = LibraryPicturePage;
    using Cell = LibraryPictureCell;
};

class PictureLibraryFacade : public TogetherFacade<PictureLibrary>
{
public:
    explicit PictureLibraryFacade (const ProductLine& row) : TogetherFacade (row), controller (row.type) {}

    static std::unique_ptr<KvBatchItems> search (const juce::String& text);    // in the line in view

    KvQuilloraBrowserController* getBrowserController() override         { return &controller; }
    bool openItem (KvBatchItemDS&) override;
    std::unique_ptr<KvBatchItems> getFolderItems (const KvBatchItemDS&) override;
    juce::StringArray getFilesToDrag (const KvBatchItemDS&) override;

    std::vector<SourceQuality> sourceQualities() const override;
    std::optional<juce::String> sourceRoot (KvBatchItemDS&) override;

private:
    KvQuilloraBrowserController controller;
};
