// Slidewisps: transitions that slide one clip off the screen and the next one on, in HD and SD, each with a long and a short sound.
#pragma once

#include <korvane3/products/kit/FacadeWithSoundList.h>
#include <korvane3/products/kit/LineOutputSettings.h>
#include <korvane3/products/kit/VideoSettingsPage.h>
#include <korvane3/products/kit/VideoWizards.h>
#include <korvane3/products/transitions/KvSlidewispsProductData.h>
#include <korvane3/products/transitions/KvSlidewispsSettings.h>

// Output settings that can be converted both ways: createCopyForCBK leads to another line,
// makeFrom comes from one.
class KvSlidewispsItemOutputSettings : public LineOutputSettingsOf<KvSlidewispsItemOutputSettings>
{
public:
    KvSlidewispsItemOutputSettings();
    std::unique_ptr<KvOutputSettings> createCopyForCBK (ProductTypes) const override;
    // The caller owns the result, and the element is left unchanged.
    static std::unique_ptr<KvOutputSettings> makeFrom (const KvOutputSettings& element);
};

// The pictures that stand for the user's clips are never rendered; the second alpha is, as the track matte.
class KvSlidewispsRenderer : public PassRenderer
{
protected:
    // Works on a copy of the composition, whose layers it hides and binds to files. False means
    // that a movie or a wanted sound was not found.
    bool bindMedia (const KvVideoProductData&, const KvVideoItemSettings&, Composition&) override;
    std::vector<Pass> makePasses (const KvVideoProductData&, const KvVideoItemSettings&, KvVideoOutputSettings&) override;
    // The place must be the layer that makePasses prepares for the matte, so change both together.
    int getLayerOfMatte() const override    { return KvSlidewispsSettings::secondAlpha; }

private:
    // Called by bindMedia once the movie is bound; it deals with the audio layers alone.
    bool bindSoundsOfOtherLine (const KvVideoProductData&, Composition&);
};

// The marks tell a double alpha from a full screen wipe, and the placeholder follows the HD
// variant of the record.
class KvSlidewispsThumbnailCell : public LineCell
{
public:
    using LineCell::LineCell;

private:
    std::vector<Mark> getMarks() const override;
    juce::Image getPlaceholder() const override;
};

// Differs from its base for templates alone, whose thumbnails are read from disk.
class KvSlidewispsBatchImages : public LineBatchImages
{
protected:
    juce::Image findImage (const KvProductData&) const override;
};

struct KvSlidewispsBrowserUI : GridPage
{
    KvSlidewispsBrowserUI() : GridPage (usualColumns ({ { "Noisewell", 100 } })) {}
};

// The facade's base is given this struct and finds the classes of the line by these names, so an
// alias may point to another class but must keep its name.
struct Slidewisps : LineClasses
{
    using Record = KvSlidewispsProductData;
    using Settings = KvSlidewispsSettings;
    using Output = KvSlidewispsItemOutputSettings;
    using Renderer = KvSlidewispsRenderer;
    using BatchImages = KvSlidewispsBatchImages;
    using Cell = KvSlidewispsThumbnailCell;
    using Page = KvSlidewispsBrowserUI;
    using SettingsPage = SettingsPageWithSounds;
};

// Overrides what differs for this line. Several methods call the base class first and then replace
// single values in its answer.
class KvSlidewispsFacade : public FacadeWithSoundList<Slidewisps>
{
public:
    using FacadeWithSoundList::FacadeWithSoundList;

    void addTreeItems (KvProductTreeItem&) override;
    juce::Image loadProductItemImages (const ProductTabInfo&) override;

    PreviewFiles previewFiles (KvBatchItemDS&, const juce::String& folder) override;
    PreviewFiles previewFilesOnDisc (KvBatchItemDS&, const juce::String& root) override;
    juce::String previewAddress (KvBatchItemDS&) override;
    // Without a value, this line has no folder of its own to suggest; that is different from a
    // value that holds a path.
    std::optional<juce::String> sourceRoot (KvBatchItemDS&) override;
    juce::String askForSources (const KvBatchItemDS&) override;

    juce::String getNameOfDefaults (const KvProductData&) override;
    void updateAdditionalDefaultSettings (ItemProductSettings&, KvBatchItemDS&) override;
    int prepareThumbnail (const KvBatchItemDS&, Composition&) override;
    std::function<void (KvBatchItemDS&)> getWizard() override    { return runSlidewispsWizard; }
};
