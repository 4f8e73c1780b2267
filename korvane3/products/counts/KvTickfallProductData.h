// A clip of the number sequences, with its sound: a count, or one of the revealers and wipes that lead into a count and out of it.
// A count has the record of one of each.
#pragma once

#include <korvane3/data/state/ProductLine.h>
#include <korvane3/products/kit/PairedSounds.h>

class KvTickfallProductData : public RecordWithSounds<KvTickfallProductData, RecordInCategory>
{
public:
    static constexpr int lastListWithoutSounds = 0;

    enum VolumeKind : int { count, revealer, wipeHD, wipeSD, soundEffect };
    static VolumeKind kindOf (const juce::String& category);    // volumes name them in two ways
    static const char* nameOf (VolumeKind);

    using RecordWithSounds::RecordWithSounds;

    // Of a count; read from the catalog when first asked for. Null: it has none.
    KvTickfallProductData* getRevealer() const                  { return getMove (revealerData, revealerId); }
    KvTickfallProductData* getWipe() const                      { return getMove (wipeData, wipeId); }

    KvProductData* getSound (int index) const override;
    bool hasSoundsOnOwnDisc() const override                    { return true; }
    juce::String getVariant() const override                    { return nameOf (volumeKind); }

    double getPixelAspect() const override
    {
        return volumeKind == revealer ? 1.0 : RecordWithSounds::getPixelAspect();
    }

    int  GetPasteOtionFor (const KvProductData& other) const override;

    juce::File getPreviewIn (const juce::File& folder) const override;
    SourceFile getSourceFile() const override                   { return { parentId + "/" + categoryId, getItemID() + ".mov" }; }
    bool isValidPath (const juce::String& root) const override;
    bool isValidBatchItem() override                            { return containerState == 0 || findVolume(); }

    void fillFromCatalog (const CategoryInformation&, const CatalogRow&) override;
    void takePackageSettings (const TzSettingsProductData&) override;
    void writeProductDataToFile (juce::OutputStream&) const override;
    bool readProductDataFromFile (juce::InputStream&, ProductTypes, int) override;

    template <typename Self, typename Archive>
    static void fields (Self& r, Archive& archive)
    {
        archive (r.hasBase, r.startCount, r.endCount, r.numberOffset, r.fullScreenFrame);
        archive (r.areaTopLeftX, r.areaTopLeftY, r.areaBottomRightX, r.areaBottomRightY);
        archive (r.contentIndex, r.categoryId, r.categoryName, r.parentId, r.volumeKind, r.inIndex, r.outIndex);
    }

    VolumeKind volumeKind = count;
    bool    hasBase = false;                                    // behind the last number the clip goes on without one
    int16_t startCount = 10, endCount = 0;
    int16_t numberOffset = 60;                                  // frames from one number to the next
    int     inIndex = 0, outIndex = 0;                          // the frames with which the first number begins and ends
    int     fullScreenFrame = 0;                                // of a move: there it covers the screen
    int     areaTopLeftX = 0, areaTopLeftY = 0, areaBottomRightX = 0, areaBottomRightY = 0;

private:
    using Move = std::shared_ptr<KvTickfallProductData>;        // copies of a count have the same

    static KvTickfallProductData* getMove (Move&, int itemNumber);
    bool readWithSound (juce::InputStream&);

    int revealerId = 0, wipeId = 0;
    mutable Move revealerData, wipeData;
};
