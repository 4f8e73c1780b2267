// The record of a typeface: a preset, which says how its letters look, and the font whose outlines they have.
#pragma once

#include <korvane3/products/kit/LineRecord.h>

class LettrifyProductData : public LineRecordOf<LettrifyProductData>
{
public:
    using LineRecordOf::LineRecordOf;

    juce::String PHFFileName;              // a font of glyph pictures; none: the preset names an installed font
    juce::String TTFFileName, SecondTTFFileName;
    juce::String parentFolderId;
    juce::File   fontFile;                 // of a TrueType font, which has no preset. Known while it is listed

    juce::File getPreset() const;          // its package; without a path when the volume's presets aren't installed

    void setItemID (const juce::String&) override;
    juce::String getSongLengthInDisplayFormat() const override           { return {}; }
    juce::String getPreviewFileName() const override                     { return itemId + getPreviewSuffix(); }
    bool isTrueTypeFont() const                                          { return itemType.equalsIgnoreCase ("ttf"); }
    const char* getUsualPreviewSuffix() const override                   { return ".jpg"; }
    bool isValidPath (const juce::String&) const override                { return isTrueTypeFont() || getPreset().existsAsFile(); }
    bool canRenderInChildThread() const override                         { return true; }

    void fillFromCatalog (const CategoryInformation&, const CatalogRow&) override;

    template <typename Self, typename Archive>
    static void fields (Self&, Archive&);
};
