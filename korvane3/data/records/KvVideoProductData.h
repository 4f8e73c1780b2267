// Product data of the video, still-image, type and texture lines.
#pragma once

#include <korvane3/data/records/KvProductData.h>
#include <korvane3/data/records/RecordStream.h>

class KvVideoProductData : public KvProductData
{
public:
    using KvProductData::KvProductData;
    KvVideoProductData (const KvVideoProductData&) = default;
    KvVideoProductData& operator= (const KvVideoProductData&) = default;
    KvVideoProductData& operator= (const KvProductData&) override;

    uint32_t     frames = 0;
    double       originalFps = 0;
    int          width = 0, height = 0;
    int          resolutionCode = 0;    // 1 NTSC, 2 PAL or DV, 3 HD, 0 unknown
    int          type = 0;              // the catalog's; 4 and 5 mark still photo objects
    int          contentIndex = 0;      // of the thumbnail in the volume's pack, counted from 1
    juce::String parentId;              // folder of the source below its root

    // What most of these lines do. Sources lie in parentId/id.mov below their root; a still or a text has rules of its own.
    juce::String getSongLengthForComparison() const override;
    juce::String getSongLengthInDisplayFormat() const override;    // "mm:ss:ff" with 30 frames in a second
    juce::String getAttributeText (const juce::String& columnTitle) const override;
    juce::String getPreviewsPathInDisc() const override            { return previewPathOnDisc + getPreviewFileName(); }
    bool isValidPath (const juce::String& root) const override;
    bool isValidBatchItem() override                               { return findVolume(); }
    bool canRenderInChildThread() const override                   { return false; }
    int  GetPasteOtionFor (const KvProductData& other) const override    { return other.productType == productType ? 2 : 0; }

    void fillFromCatalog (const CategoryInformation&, const CatalogRow&) override;
    void takePackageSettings (const TzSettingsProductData&) override;

    // Where the items of a line are of several kinds, each with defaults of its own: the name of the item's, such as "HD".
    virtual juce::String getVariant() const                        { return {}; }

    virtual bool isStill() const                                   { return false; }    // among the clips of its line
    virtual double getPixelAspect() const;                         // of its sources and previews; by default by the number of lines
    // The preview in a folder of installed ones.
    virtual juce::File getPreviewIn (const juce::File& folder) const    { return folder.getChildFile (getPreviewFileName()); }
    // The same at one speed for all, whichever the user has chosen. No file: there is one speed only.
    virtual juce::File getFullPreviewIn (const juce::File&) const  { return {}; }
    virtual juce::File getThumbnailPack() const;                   // the file of small pictures that the item's is in

    // A file below the root of the item's sources, or an entry of its package.
    struct SourceFile
    {
        juce::String folder, name;
    };

    virtual SourceFile getSourceFile() const                       { return { parentId, getItemID() + ".mov" }; }
    virtual std::optional<SourceFile> getTrackMatte() const        { return {}; }    // a movie that is rendered beside the picture

    // What the catalog's word for a resolution means; -1 leaves a value as it was. The first row that matches counts.
    struct Resolution
    {
        const char* name;
        int width, height, code;
    };

    static constexpr Resolution commonResolutions[] { { "ntsc", 720, 486, 1 }, { "pal", 720, 576, 2 }, { "hd", 1920, 1080, 3 } };
    static constexpr Resolution filmResolutions[] { { "ntsc", 720, 486, 1 }, { "dv", 720, 480, 2 } };
    virtual std::span<const Resolution> resolutions() const        { return commonResolutions; }

    // The part that all these lines' records have in common. Its reader starts behind the product names and knows the record
    // versions 0 and 1; of any other it reads nothing.
    void writeProductDataToFile (juce::OutputStream&) const override;
    bool readProductDataFromFile (juce::InputStream&, ProductTypes, int recordVersion) override;

protected:
    int getVolumeNumber() const;                                   // batch lists don't keep it

    // By this type a batch list finds the line that reads the record back.
    virtual ProductTypes storedProductType() const    { return productType; }

    // What the movie lines store behind the common part.
    template <typename Self, typename Archive>
    static void movieFields (Self& record, Archive& archive)
    {
        archive (record.frames);
        archive.truncated (record.originalFps);
        archive (record.resolutionCode, record.parentId, record.type, record.contentIndex);
    }

    // The whole record of a line whose class names its own fields in a static `fields (record, archive)`.
    template <typename Record>
    static void writeRecord (const Record& record, juce::OutputStream& out)
    {
        record.KvVideoProductData::writeProductDataToFile (out);
        RecordWriter writer (out);
        Record::fields (record, writer);
    }

    template <typename Record>
    static bool readRecord (Record& record, juce::InputStream& in, ProductTypes type)
    {
        RecordReader reader (in);

        if (! record.KvVideoProductData::readProductDataFromFile (in, type, record.readProductNames (reader, type)))
            return false;

        Record::fields (record, reader);
        return true;
    }

private:
    template <typename Self, typename Archive>
    static void fields (Self&, Archive&, int recordVersion);
};
