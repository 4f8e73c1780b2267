// Layerhum, Psalmhum and Tunecrate: songs of several tracks, which the user switches before he takes the mix or a file for each.
#pragma once

#include <korvane3/products/kit/LineFacade.h>
#include <korvane3/products/songs/SongRecord.h>
#include <korvane3/products/songs/SongRenderer.h>
#include <korvane3/products/songs/SongSettings.h>
#include <korvane3/products/songs/SongSettingsPage.h>
#include <korvane3/products/songs/SongsPage.h>

// One picture for all songs of a volume that have the same length.
class KvLayerhumBatchImages : public KvBatchImages
{
public:
    void loadImages (KvBatchItemDS&) override;

    static juce::String getLayerhumSongType (const KvProductData&);    // "Main", "30" and so on: the end of the id

    // What their volume is called in the names of its pictures
    static juce::String getLayerhumVolume (const juce::String& volume, int number);
    static juce::String getNumberOrVenomhum (const juce::String& volume, int number);    // of the other lines
};

struct Layerhum : LineClasses
{
    using Record = KvLayerhumProductData;
    using Settings = KvLayerhumSettings;
    using Output = KvLayerhumOutputSettings;
    using BatchImages = KvLayerhumBatchImages;
    using Renderer = KvLayerhumRenderer;
    using Page = KvLayerhumBrowserUI;
    using SettingsPage = KvLayerhumSettingsUI;
    using Cell = void;
};

struct Psalmhum : Layerhum
{
    using Page = KvPsalmhumBrowserUI;
};

template <typename Line>
class SongFacadeOf : public LineFacadeOf<Line>
{
public:
    using LineFacadeOf<Line>::LineFacadeOf;

    PreviewFiles previewFiles (KvBatchItemDS&, const juce::String& folder) override;
    PreviewFiles previewFilesOnDisc (KvBatchItemDS&, const juce::String& root) override;
    juce::String previewAddress (KvBatchItemDS&) override;
    juce::String previewListAddress (const KvProductData&) override;
    std::optional<juce::String> sourceRoot (KvBatchItemDS&) override;
    juce::String refusal (const KvBatchItemDS&) override;

    // Without a volume each item counts as of its own.
    void UpdatePreviewInstallPathOnVolume (const juce::String& volume, const juce::String& version, KvBatchItems&) override;

protected:
    VolumeStyle getVolumeStyle() const override    { return { .marksInstalledSources = true }; }

private:
    void UpdatePreviewInstallPath (KvBatchItems&);
};

using KvLayerhumFacade = SongFacadeOf<Layerhum>;
using KvPsalmhumFacade = SongFacadeOf<Psalmhum>;
