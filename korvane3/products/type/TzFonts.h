// Tz Fonts: typefaces with a look of their own. The user types on the canvas of the settings card; what is rendered is a picture.
#pragma once

#include <korvane3/products/kit/LineFacade.h>
#include <korvane3/products/type/LettrifyItemOutputSettings.h>
#include <korvane3/products/type/LettrifyProductData.h>
#include <korvane3/products/type/LettrifyRenderer.h>
#include <korvane3/products/type/LettrifySettings.h>
#include <korvane3/products/type/LettrifySettingsUI.h>
#include <korvane3/products/type/LettrifyThumbnails.h>

struct TzFonts : LineClasses
{
    using Record = LettrifyProductData;
    using Settings = LettrifySettings;
    using Output = LettrifyItemOutputSettings;
    using Renderer = LettrifyRenderer;
    using BatchImages = LettrifyBatchImages;
    using Cell = LettrifyThumbnailCell;
    using SettingsPage = LettrifySettingsUI;
};

class LettrifyFacade : public LineFacadeOf<TzFonts>
{
public:
    using LineFacadeOf::LineFacadeOf;

    void addTreeItems (KvProductTreeItem&) override;                 // below the volumes the user's TrueType fonts
    std::unique_ptr<KvBatchItems> getPlayItemList() override;

    // The presets are installed; no disc is needed.
    std::optional<juce::String> sourceRoot (KvBatchItemDS&) override;
    juce::String askForSources (const KvBatchItemDS&) override;
    bool needsDisc (const KvBatchItemDS&) override                   { return false; }
};
