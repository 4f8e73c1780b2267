// Libraries of pictures: Shapebench, Textures and Quillora Collections. The volumes of a line are browsed together, by filters. Whoever
// uses a picture gets a photo cut-out of it, which knows where its files lie.
#pragma once

#include <korvane3/products/cutouts/CutoutiaProductData.h>
#include <korvane3/products/kit/LibraryPage.h>
#include <korvane3/products/kit/TogetherFacade.h>
#include <korvane3/products/layered/PictureSetsAndFilters.h>
#include <korvane3/products/layered/Quillora.h>
#include <kit/ProductNumbers.h>

class LibraryPictureData : public KvQuilloraProductData
{
public:
    using KvQuilloraProductData::KvQuilloraProductData;

    juce::String folderName;               // pictures with the same one are shown as a folder
    int          seamlessLevel = 0;        // 2 across, 3 down, 4 both
    int          kindOfOriginal = -1;      // as of the cut-out
    int          selectedItemType = -1;    // likewise: what the next one is to be

    CutoutiaProductData asCutout() const;

    // At the mouse, and at the buttons of a cell
    MenuTable getMenu() const;
    MenuTable getExportMenu() const;
    MenuTable getDocumentMenu() const;
    MenuTable getVectorMenu() const;

    std::unique_ptr<KvProductData> createCopy() const override           { return std::make_unique<LibraryPictureData> (*this); }

    juce::String getPreviewFileName() const override
    {
        return "Low/" + itemId + "." + (extension.isNotEmpty() ? extension : juce::String ("jpg"));
    }

    juce::String getAttributeText (const juce::String& columnTitle) const override;    // of a folder only its name

    void fillFromCatalog (const CategoryInformation&, const CatalogRow&) override;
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
    bool hasFrame() const override                                       { return true; }
    juce::Rectangle<int> getPlaceOf (const juce::Image& picture) const override    { return FolderCell::getPlaceOf (picture); }
    void paintBehind (juce::Graphics&) override;
    void paintInFront (juce::Graphics&) override;                        // a folder has its name there
};

class LibraryPicturePage : public LibraryPage
{
public:
    LibraryPicturePage() : LibraryPage ({ { {}, 25 }, { "Description", 125 }, { "Class", 95 }, { "Source Resolution", 125 },
                                          { "File Name", 105 },
                                          { "Disc ID", 80 }, { "Keywords", 125 } }) {}
protected:
    bool hasPlayer() const override    { return false; }    // thumbnails are as large as the user wants
};

struct PictureLibrary : LineClasses
{
    using Record = LibraryPictureData;
    using Settings = KvQuilloraSettings;                  // old batch lists have these pictures as layered ones
    using Output = KvQuilloraItemOutputSettings;
    using BatchImages = LibraryPictureImages;
    using Renderer = void;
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

    std::unique_ptr<KvBatchItemDS> convert (const KvBatchItemDS&, ProductTypes) override;
    std::unique_ptr<KvBatchItemDS> forBatchList (std::unique_ptr<KvBatchItemDS> item) override    { return convert (*item, kCutoutia); }
    std::unique_ptr<KvBatchItemDS> getBatchFromFile (juce::InputStream&, ProductTypes) override;

private:
    KvQuilloraBrowserController controller;
};
