// Textures: stills that fill shapes and backgrounds. Their packages are installed in a place of their own, which the type line reads, too.
#pragma once

#include <korvane3/products/cutouts/CutoutiaSettingsUI.h>
#include <korvane3/products/cutouts/PackagedStills.h>
#include <korvane3/products/kit/LineFacade.h>
#include <korvane3/products/kit/LineRecord.h>

class GbkProductData : public LineRecordOf<GbkProductData>, public PackagedStill
{
public:
    using LineRecordOf::LineRecordOf;

    int          seamId = 999;                                           // 1 or 4: on all sides, 2 across, 3 down; others: has seams
    juce::String fileUniqueId;
    int          contentUniqueId = 0;
    bool         isUnique = false;                                       // no other volume has it

    juce::String GetSeamInfoText() const;

    // Some volumes have each texture twice: a smaller package that is always installed, and the whole one in a folder of the disc.
    juce::String getFolderFor (double scale) const;                      // on the disc
    juce::String findInstalled (double scale) const;                     // the folder with the package that is needed; empty: it is only on the disc

    juce::String getSongLengthInDisplayFormat() const override           { return {}; }
    juce::String getPreviewFileName() const override                     { return itemId + ".tzTexture"; }
    std::vector<InfoLine> getInfo() const override;
    juce::String getAttributeText (const juce::String& columnTitle) const override;
    using KvVideoProductData::getSourceFile;
    juce::File getSourceFile (const juce::String& root) const override;
    bool isValidPath (const juce::String& root) const override           { return getSourceFile (root).existsAsFile(); }
    void getPreviewsInstallPath (juce::String& path, PlayOption&) const override;

    void fillFromCatalog (const CategoryInformation&, const CatalogRow&) override;

    template <typename Self, typename Archive>
    static void fields (Self&, Archive&);

private:
    static constexpr int texture = 0;                                    // the other kind are blends of several
    int kind = texture;
};

// Stored as one document.
class GBKSettings : public LineSettingsOf<GBKSettings, PackagedStillSettings>
{
public:
    GBKSettings();

    bool writeSettingsToFile (juce::OutputStream&, bool full, const KvProductData* item) const override;
    bool readSettingsFromFile (juce::InputStream&, juce::String& message, bool full, ProductTypes) override;

    // Stills are rendered on the message thread, which must not wait for a disc.
    std::vector<CopyFileInfo> GetCopyInfo (const KvProductData&) override;
    void ClearCopiedFile() override                                      { folderOfCopy.reset(); }
    juce::String getFolderOfCopy() const;                                // empty: there is none

private:
    std::shared_ptr<juce::File> folderOfCopy;

    juce::XmlElement SaveSettingsAsLikeXML (bool full) const;
    void ReadSettingsValueAndUpdate (const juce::XmlElement&, bool full);
};

struct GBKItemOutputSettings : LineOutputSettingsOf<GBKItemOutputSettings, PackagedStillOutput> {};

class TextureCell : public PackagedStillCell
{
public:
    using PackagedStillCell::PackagedStillCell;

protected:
    std::vector<Mark> getMarks() const override;
};

struct Grainbench : LineClasses
{
    using Record = GbkProductData;
    using Settings = GBKSettings;
    using Output = GBKItemOutputSettings;
    using BatchImages = PackagedStillImages;
    using Renderer = PackageRenderer;
    using Cell = TextureCell;
    using SettingsPage = CutoutiaSettingsUI;
};

class GrainbenchFacade : public LineFacadeOf<Grainbench>
{
public:
    using LineFacadeOf::LineFacadeOf;

    void UpdatePreviewInstallPathOnVolume (const juce::String& volume, const juce::String& version, KvBatchItems&) override;
    std::optional<juce::String> sourceRoot (KvBatchItemDS&) override;
    bool needsDisc (const KvBatchItemDS&) override;
    void addToMenu (juce::PopupMenu&, const KvBatchItemDS&) override;
};
