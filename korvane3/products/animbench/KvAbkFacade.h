// Where the program meets Animbench: its volumes show sets, which the user opens like folders.
#pragma once

#include <korvane3/products/animbench/Animbench.h>
#include <korvane3/products/animbench/KvAbkBrowserController.h>
#include <korvane3/products/animbench/KvAbkCell.h>
#include <korvane3/products/animbench/KvAbkSettingsUI.h>
#include <korvane3/products/kit/LibraryPage.h>

// The library page of this line; it differs from LibraryPage just in calling favourItems when
// built.
struct AnimbenchPage : LibraryPage
{
    AnimbenchPage()    { favourItems(); }
};

// The classes that LineFacadeOf is to use for this line. The facade casts its controller to
// Browser's type without a check, so the two must change together.
struct Animbench : LineClasses
{
    using Record = KvAbkProductData;
    using Settings = KvAbkSettings;
    using Output = KvAbkItemOutputSettings;
    using BatchImages = BoundedBatchImages;
    using Renderer = KvAbkRenderer;
    using Page = AnimbenchPage;
    using Browser = KvAbkBrowserController;
    using Cell = KvAbkCell;
    using SettingsPage = KvAbkSettingsUI;
};

// Adds to the common facade what sets, stills, projects and vectors need.
class KvAbkFacade : public LineFacadeOf<Animbench>
{
public:
    using LineFacadeOf::LineFacadeOf;

    // False when the item is neither a folder nor the way out of one.
    bool openItem (KvBatchItemDS&) override;
    std::unique_ptr<KvBatchItemDS> convert (const KvBatchItemDS&, ProductTypes) override;    // a static texture, to a cut-out
    // Takes over the item. What comes back may be another one, such as its set or a cut-out; null
    // means that its files are being collected instead.
    std::unique_ptr<KvBatchItemDS> forBatchList (std::unique_ptr<KvBatchItemDS>) override;
    void UpdatePreviewInstallPathOnVolume (const juce::String& volume, const juce::String& version, KvBatchItems&) override;
    PreviewFiles previewFiles (KvBatchItemDS&, const juce::String& folder) override;
    bool needsItemPlayer (const KvBatchItemDS&) override;                                    // for stills
    juce::String previewAddress (KvBatchItemDS&) override;
    std::optional<juce::String> sourceRoot (KvBatchItemDS&) override;
    juce::String getNameOfDefaults (const KvProductData&) override;

protected:
    VolumeStyle getVolumeStyle() const override    { return { .marksInstalledSources = true }; }

private:
    void collectSoon (std::unique_ptr<KvBatchItemDS>);

    // While it holds items, a callback is pending. No lock guards it and the callback uses it on
    // the message thread, so items must be added there too.
    std::vector<std::shared_ptr<KvBatchItemDS>> toCollect;
};
