// The record of a texture, or of a blend of several. Both are packages: a texture's comes with its volume, a blend's lies in the folder
// that says whose it is.
#pragma once

#include <korvane3/products/cutouts/PackagedStills.h>
#include <korvane3/products/kit/LineRecord.h>

class GbkProductData : public LineRecordOf<GbkProductData>, public PackagedStill
{
public:
    using LineRecordOf::LineRecordOf;

    enum Status { my, standard, draft, downloaded, community };          // the values are stored
    enum Kind   { texture, blend };

    int          kind = texture;
    int          seamId = 999;                                           // 1 or 4: on all sides, 2 across, 3 down; others: has seams
    juce::String fileUniqueId;
    int          contentUniqueId = 0;
    bool         isUnique = false;                                       // no other volume has it
    juce::String contents;                                               // of the package that was shown; lists keep them with the settings

    juce::String GetSeamInfoText() const;
    juce::String GetSubFolderName() const;                               // of its status; empty for an unknown one

    // Some volumes have each texture twice: a smaller package that is always installed, and the whole one in a folder of the disc.
    juce::String getFolderFor (double scale) const;                      // on the disc
    juce::File findPackage (double scale = 0) const;                     // no file: it isn't installed

    // Blends
    static juce::File getBlendFolder();
    static std::unique_ptr<GbkProductData> GetProductDataFromGrainblend (const juce::File& package);    // null: it can't be read
    static std::unique_ptr<KvBatchItems> getBlends (int status);

    juce::String getSongLengthInDisplayFormat() const override           { return {}; }
    juce::String getPreviewFileName() const override;
    double getPixelAspect() const override                               { return 1; }
    std::vector<InfoLine> getInfo() const override;
    juce::String getAttributeText (const juce::String& columnTitle) const override;
    // Any folder will do: each texture of the item is looked for by itself.
    bool isValidPath (const juce::String&) const override                { return true; }
    bool isValidBatchItem() override                                     { return kind == blend || LineRecordOf::isValidBatchItem(); }
    void getPreviewsInstallPath (juce::String& path, PlayOption&) const override;

    void fillFromCatalog (const CategoryInformation&, const CatalogRow&) override;

    template <typename Self, typename Archive>
    static void fields (Self&, Archive&);
};
