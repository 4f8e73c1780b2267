// The record of a photo cut-out. Pictures of other lines are used as cut-outs too: those of the libraries, and the stills of animated
// elements and templates. Their records keep the line that they came from, which decides where the files lie.
#pragma once

#include <korvane3/data/records/StillValues.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/products/cutouts/PackagedStills.h>
#include <korvane3/products/kit/LineRecord.h>

class CutoutiaProductData : public LineRecordOf<CutoutiaProductData>, public PackagedStill, public StillOriginals
{
public:
    using LineRecordOf::LineRecordOf;
    explicit CutoutiaProductData (const KvVideoProductData& ofAnotherLine);

    // A form in which the item comes, in a folder of the installed volume and of its disc: the picture in one of its sizes, or the
    // document that it was made from.
    struct Version
    {
        juce::String folder;
        double scale = 1;                                                // of the whole picture
        juce::String discId;
        int discNumber = 0;
        juce::String archive;                                            // in that folder of the disc, with the file in it
        RenderType what = kRenderPicture;
    };
    std::vector<Version> getSizes() const;                               // from the smallest
    Version getVersion (RenderType, double scale) const;                 // of pictures the smallest that need not be enlarged

    Version getBestVersion (RenderType, double scale) const;             // a larger one, when only that is installed
    juce::String describe (const Version&, const char* notInstalled) const;    // its size, and whether it is here
    juce::String getDiscOf (const Version&) const;                       // for prompts
    juce::File findInstalled (const Version&) const;                     // no file: it isn't there. So do the next ones
    juce::File find (const Version&);                                    // installed, on its disc, or unpacked from the archive there
    juce::File getSourceFile (const juce::String& root) const;           // of what is wanted, in that folder
    using KvVideoProductData::getSourceFile;

    std::optional<Version> wanted;                                       // by the render that is prepared

    int          kindOfOriginal = unknown;                               // 0 none, 1 vectors, 2 a layered document
    int          selectedItemType = unknown;                             // the kind that the user asked for when he added the item
    juce::String fullDiscId, highDiscId;
    int          fullDiscNumber = 0, highDiscNumber = 0;
    std::array<juce::String, 4> zipFiles;                                // low, medium, high, full
    juce::String extension;                                              // of a library's pictures, without a dot
    float        lowRatio = 0, mediumRatio = 0;                          // theirs to the whole; 0: the catalog knows

    // Where it stood on the picture that it was cut from, and where it stands in its thumbnail; -1: not said.
    int          canvasWidth = 0, canvasHeight = 0, topLeftX = 0, topLeftY = 0;
    double       newX = -1, newY = -1, scaleValue = -1;

    bool isNative() const;
    bool isOfLibrary() const;
    bool isOfTemplate() const                                            { return kindOf (itemProductType) == ItemKind::project; }

    static constexpr auto contentMissing = "Korvane is not able to find the associated content of selected item(s).Please re-install the "
                                           "product.";
    static juce::File GetCTALooksPath();
    static juce::File GetCTALayoutsPath();

    RenderType findOriginal() const override;
    juce::String getSongLengthInDisplayFormat() const override           { return {}; }
    juce::String getPreviewFileName() const override;
    juce::File getPreviewIn (const juce::File& folder) const override;
    juce::File getThumbnailPack() const override;
    juce::String getDiscIDWithProductName() const override;
    juce::String getVariant() const override;
    juce::String getAttributeText (const juce::String& columnTitle) const override;
    std::vector<InfoLine> getInfo() const override;
    double getPixelAspect() const override                               { return 1; }
    bool isValidPath (const juce::String& root) const override           { return getSourceFile (root).existsAsFile(); }

    void fillFromCatalog (const CategoryInformation&, const CatalogRow&) override;
    bool readProductDataFromFile (juce::InputStream&, ProductTypes, int) override;

    template <typename Self, typename Archive>
    static void fields (Self&, Archive&);

private:
    static constexpr int unknown = -1;
    static constexpr auto stillsFolder = "Extras";                       // of animated elements
    juce::File findIn (const juce::File& folder, const Version&) const;
    std::pair<juce::String, int> getPreviewDisc() const;

    std::shared_ptr<juce::File> unpacked;                                // goes with the last copy of this record
};
