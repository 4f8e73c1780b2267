// A transition with its two sounds. It may have come from a bundle or a template, whose folders its files then lie in.
#pragma once

#include <korvane3/products/loops/TransitionLayout.h>

class KvSlidewispsProductData : public RecordWithSounds<KvSlidewispsProductData, RecordInCategory>, public TransitionLayout::Values
{
public:
    static constexpr int lastListWithoutSounds = 0;
    static constexpr SoundKeys soundKeys[] { { "audio_file1", "audio1_offset_for_PAL" }, { "audio_file2", "audio2_offset_for_PAL" } };

    using RecordWithSounds::RecordWithSounds;

    // Such a one never fills the screen: a second movie says which of the two clips is seen where.
    bool isDoubleAlpha() const                                  { return itemType.equalsIgnoreCase ("Double Alpha Wipe"); }

    void setItemType (const juce::String&) override;
    juce::String getVariant() const override;
    juce::String getOriginLineCode() const override             { return originLineCode; }
    double getPixelAspect() const override                      { return height == 480 ? 0.9 : RecordWithSounds::getPixelAspect(); }
    bool hasSoundsOnOwnDisc() const override                    { return true; }
    int  GetPasteOtionFor (const KvProductData& other) const override;
    std::span<const Resolution> resolutions() const override;

    juce::String getPreviewsPathInDisc() const override
    {
        return juce::File::addTrailingSeparator (previewPathOnDisc) + getPreviewFileName();
    }

    juce::File getPreviewIn (const juce::File& folder) const override    { return findPreview (folder, getPreviewFileName()); }
    juce::File getPreviewOfMatteIn (const juce::File& folder) const;
    // Only bundles and templates have such previews, beside the clip's.
    juce::File getPreviewOfSoundIn (const juce::File& folder, int index) const;
    std::optional<SourceFile> getTrackMatte() const override;

    void fillFromCatalog (const CategoryInformation&, const CatalogRow&) override;
    void takePackageSettings (const TzSettingsProductData&) override;
    void CopyFromTzDProductData (const TzDownloadProductData&) override;
    void writeProductDataToFile (juce::OutputStream&) const override;
    bool readProductDataFromFile (juce::InputStream&, ProductTypes, int) override;

private:
    juce::File findPreview (const juce::File& folder, const juce::String& name) const;
};
