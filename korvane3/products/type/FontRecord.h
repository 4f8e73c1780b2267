// What the type line lists: a preset, which says how letters look, with the font whose shapes they have; a package of one of its
// libraries; or a folder of these.
#pragma once

#include <korvane3/products/kit/LineRecord.h>

struct TrueTypeFont;
namespace PresetUtilities { class PackageSearch; }

// Where the shapes of a font's letters are on this machine.
struct FontFiles
{
    juce::File face;                       // describes the glyph pictures; none: the preset names an installed font
    juce::File layerPreview, drafts;       // containers of the pictures for the canvas
    std::vector<juce::File> outlines;      // fonts that say how wide the letters are
    juce::String volume;                   // whose install brings them
    juce::String replaced;                 // for the user: another package has the place of theirs

    bool operator== (const FontFiles&) const = default;
};

class LettrifyProductData : public LineRecordOf<LettrifyProductData>
{
public:
    LettrifyProductData();
    explicit LettrifyProductData (ProductTypes) : LettrifyProductData() {}    // there is one line of type

    // Stored as `statusInfo`.
    enum Status : int { otherStatus = -1, my = 0, standard, draft, downloaded, community, pattern, texture, myLayout = 8, downloadedLayout,
                        communityLayout };

    static constexpr auto whatIsInstalled = "installed";    // in place of a root, for a text that needs no sources

    juce::String PHFFileName, TTFFileName, SecondTTFFileName, FontName, PresetXMLName { "preset.xml" };
    juce::String parentFolderId;

    // Known while it is listed
    juce::File   package;                  // that a search of its folder found
    juce::File   fontFile;                 // of a TrueType font, which has no preset
    juce::String kind;                     // of what a folder on this machine holds: extensions. Empty: the catalog says what it holds

    bool isTrueTypeFont() const            { return itemType.containsIgnoreCase ("ttf"); }
    bool isDownload() const                { return isDownloadedContent || isFromContainer(); }
    bool isLayout() const                  { return statusInfo >= myLayout && statusInfo <= communityLayout; }
    bool IsVolumeSupportedForApplyTypes (const juce::String& volume) const;

    juce::File getPreset() const;          // its package; none when that isn't on this machine
    juce::File getPreset (PresetUtilities::PackageSearch&) const;    // the same, for one of many
    juce::File getPresetPreviewsInstallPath() const;    // where it lies, by its status
    juce::File getPreviewsFolder() const;  // none when the volume isn't installed
    FontFiles getFontFiles() const;
    juce::File findSources (const juce::String& root) const;    // the container of the large pictures; none when it isn't there
    void takeFileNames (const juce::StringArray& additionalFiles);

    bool isOfUser() const;                 // a look that he has saved, in his own folder
    bool takeLettersFrom (const juce::String& origin);     // false: the volume hasn't got them, and all is as it was
    void takeFont (const TrueTypeFont&);   // that the record stands for

    // The element "LettrifyProductData".
    std::unique_ptr<juce::XmlElement> GetXml() const;
    bool LoadFromXml (const juce::XmlElement*);

    LettrifyProductData (const LettrifyProductData&) = default;
    LettrifyProductData& operator= (const LettrifyProductData&) = default;
    LettrifyProductData& operator= (const KvProductData&) override;

    void getPreviewsInstallPath (juce::String&, PlayOption&) const override;
    void setItemID (const juce::String&) override;
    juce::String getSongLengthInDisplayFormat() const override           { return {}; }
    juce::String getDiscIDWithProductName() const override;

    bool isValidPath (const juce::String& root) const override
    {
        return root == whatIsInstalled || findSources (root) != juce::File();
    }

    bool isValidBatchItem() override;
    bool canRenderInChildThread() const override                         { return true; }

    void fillFromCatalog (const CategoryInformation&, const CatalogRow&) override;
    void CopyFromTzDProductData (const TzDownloadProductData&) override;
    bool readProductDataFromFile (juce::InputStream&, ProductTypes, int) override;

    template <typename Self, typename Archive>
    static void fields (Self&, Archive&);

private:
    void findOnThisMachine();
};
