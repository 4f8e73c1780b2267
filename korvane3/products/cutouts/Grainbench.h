// Textures: stills that fill shapes and backgrounds, and blends of several. Their packages are installed in places of their own, which the
// type line reads, too.
#pragma once

#include <korvane3/browser/library/LibraryBrowserController.h>
#include <korvane3/products/cutouts/CutoutiaSettingsUI.h>
#include <korvane3/products/cutouts/GBKSettings.h>
#include <korvane3/products/cutouts/GrainbenchBrowserController.h>
#include <korvane3/products/kit/LibraryPage.h>
#include <korvane3/products/kit/LineFacade.h>
#include <korvane3/products/kit/StillRenderer.h>

struct GBKItemOutputSettings : LineOutputSettingsOf<GBKItemOutputSettings, PackagedStillOutput> {};

class TextureCell : public PackagedStillCell
{
public:
    using PackagedStillCell::PackagedStillCell;

protected:
    ThumbnailPlace findThumbnail() override;                             // drafts all have the same picture
    juce::Image getPlaceholder() const override;
    std::vector<Mark> getMarks() const override;                         // on the user's own blends the button that shares them, too
};

// Each layer gets the whole picture of its texture.
class GBKRenderer : public StillRenderer
{
protected:
    bool bindMedia (const KvVideoProductData&, const KvVideoItemSettings&, Composition&) override;

private:
    bool bindTexture (Layer&, const GbkProductData&, const juce::File& package);

    std::vector<std::shared_ptr<juce::File>> unpacked;                   // from downloads, for the last item
};

// Shared blends have a preview of their own.
struct GrainbenchPage : LibraryPage
{
    bool hasPlayer() const override    { return ! K4BrowserController::GetInstance()->showsOtherBrowser(); }
};

struct Grainbench : LineClasses
{
    using Page = GrainbenchPage;
    using Browser = GrainbenchBrowserController;
    using Record = GbkProductData;
    using Settings = GBKSettings;
    using Output = GBKItemOutputSettings;
    using BatchImages = PackagedStillImages;
    using Renderer = GBKRenderer;
    using Cell = TextureCell;
    using SettingsPage = CutoutiaSettingsUI;
};

class GrainbenchFacade : public LineFacadeOf<Grainbench>
{
public:
    explicit GrainbenchFacade (const ProductLine&);

    void UpdatePreviewInstallPathOnVolume (const juce::String& volume, const juce::String& version, KvBatchItems&) override;
    std::optional<juce::String> sourceRoot (KvBatchItemDS&) override;
    Disc getNeededDisc (const KvBatchItemDS&) override;
    juce::String refusal (const KvBatchItemDS&) override;                // a texture that no volume of the user's has
    bool needsItemPlayer (const KvBatchItemDS&) override    { return true; }
};

// The texture line's own items, made of a preset or of a package. Null: it can't be read.
namespace GBKUtils
{
    std::unique_ptr<KvBatchItemDS> GetBatchItem (const juce::XmlElement& preset);
    std::unique_ptr<KvBatchItemDS> GetBatchItemFromGrainblend (const juce::File& package);
}
