// Tz Fonts: typefaces with a look of their own. The user types on the canvas of the settings card; what is rendered is a picture.
#pragma once

#include <korvane3/products/kit/LineFacade.h>
#include <korvane3/products/type/FontLists.h>
#include <korvane3/products/type/FontRecord.h>
#include <korvane3/products/type/FontStartPage.h>
#include <korvane3/products/type/FontsPage.h>
#include <korvane3/products/type/ShareableFontCell.h>
#include <korvane3/products/type/TextOutputSettings.h>
#include <korvane3/products/type/TextRenderer.h>
#include <korvane3/products/type/TextSettings.h>
#include <korvane3/products/type/TextSettingsPage.h>
#include <korvane3/products/type/WholeTextEdits.h>
#include <korvane3/products/type/export/GlyphWizard.h>

struct TzFonts : LineClasses
{
    using Record = LettrifyProductData;
    using Settings = LettrifySettings;
    using Output = LettrifyItemOutputSettings;
    using Page = LettrifyBrowserUI;
    using Renderer = LettrifyRenderer;
    using BatchImages = LettrifyBatchImages;
    using Cell = ShareableFontCell;
    using SettingsPage = LettrifySettingsUI;
};

class LettrifyFacade : public LineFacadeOf<TzFonts>
{
public:
    using LineFacadeOf::LineFacadeOf;

    void addTreeItems (KvProductTreeItem&) override;                 // the volumes between "Show All" and the libraries
    std::unique_ptr<KvBatchItems> getPlayItemList() override;        // of the open folder, headed by "..", or of the row of the tree
    bool openItem (KvBatchItemDS&) override;
    std::unique_ptr<KvBatchItems> getFolderItems (const KvBatchItemDS&) override;
    bool needsItemPlayer (const KvBatchItemDS&) override             { return true; }    // no movie
    PreviewFiles previewFiles (KvBatchItemDS&, const juce::String& folder) override;

    std::unique_ptr<KvBatchItemDS> getBatchFromFile (juce::InputStream&, ProductTypes) override;
    LYLayerHolderModel* GetLayerHolderModel() override;
    juce::Component* getStartPage() override                         { return startPage.get(); }
    juce::String nameOfOutput (const KvProductData& data) override   { return data.getItemName(); }
    std::function<void (KvBatchItemDS&)> getWizard() override        { return TzFontsWizardDialog::run; }

    KvSettingsTabModel* GetSettingsTabModel() override               { return &getPage().tabs; }
    KvSettingsTabController* GetSettingsTabController() override     { return &getPage().controller; }
    KvSettingsTabComponent* GetSettingsTabComponent() override       { return &getPage().frame; }
    SettingsHeaderComp* GetSettingsHeaderComponent() override        { return &getPage().header; }

    // Only large text in a font of glyph pictures needs more than the canvas has: the volume's sources, installed or on its disc.
    juce::String refusal (const KvBatchItemDS&) override;
    bool needsDisc (const KvBatchItemDS&) override;
    std::optional<juce::String> sourceRoot (KvBatchItemDS&) override;
    juce::String askForSources (const KvBatchItemDS&) override;

private:
    VolumeStyle getVolumeStyle() const override
    {
        return { .marksInstalledSources = true, .source = "MedRes.tzf", .changesOwnership = false };
    }

    void enter (const LettrifyProductData& folder);
    LettrifySettingsUI& getPage()                                    { return static_cast<LettrifySettingsUI&> (*getSettingsUI()); }

    FontFolders folders;
    MadeOnce<LYLayerHolderModel> layerHolderModel;
    MadeOnce<FontStartPage> startPage;
};
