// Swoopets: animated backgrounds. Their classes also serve Snapreel, short cuts whose volumes show folders.
#pragma once

#include <korvane3/products/kit/LineFacade.h>
#include <korvane3/products/kit/LineOutputSettings.h>
#include <korvane3/products/kit/LineRecord.h>
#include <korvane3/products/kit/LineSettings.h>
#include <korvane3/products/kit/VideoSettingsPage.h>
#include <korvane3/products/kit/VideoWizards.h>
#include <kit/ProductNumbers.h>

bool hasAlphaMark (const juce::String& itemId);    // an "a" in its first part

class KvSwoopetsProductData : public LineRecordOf<KvSwoopetsProductData>
{
public:
    using LineRecordOf::LineRecordOf;
    // Sets alphaType along with the ID, so both change in one call.
    void setItemID (const juce::String&) override;
};

class KvSwoopetsSettings : public LineSettingsOf<KvSwoopetsSettings>
{
public:
    KvSwoopetsSettings();
};

class KvSwoopetsItemOutputSettings : public LineOutputSettingsOf<KvSwoopetsItemOutputSettings>
{
public:
    KvSwoopetsItemOutputSettings();
};

// Differs from PassRenderer only in what counts as a loop: Snapreel clips don't, as they are cuts
// that play once through.
class SwoopetsRenderer : public PassRenderer
{
    bool isLoop (const KvVideoProductData& clip) const override    { return clip.productType != kSnapreel; }
};

// Holds no data. It names the classes of the line for the LineFacadeOf template, so replacing one
// here changes it for Swoopets and Snapreel alike.
struct Swoopets : LineClasses
{
    using Record = KvSwoopetsProductData;
    using Settings = KvSwoopetsSettings;
    using Output = KvSwoopetsItemOutputSettings;
    using Renderer = SwoopetsRenderer;
    using Cell = BackgroundCell;
    using SettingsPage = VideoSettingsPage;
};

// Serves both lines, so whatever differs between them has to ask getProductType() at run time.
class KvSwoopetsFacade : public LineFacadeOf<Swoopets>
{
public:
    using LineFacadeOf::LineFacadeOf;

    std::unique_ptr<juce::Component> newFolderCell (const folderDataJuceStr&) override;
    juce::String refusal (const KvBatchItemDS&) override;
    // For Snapreel the function is empty, and calling it would throw, so callers have to test it
    // first.
    std::function<void (KvBatchItemDS&)> getWizard() override    { return getProductType() == kSwoopets ? runSwoopetsWizard : nullptr; }

protected:
    juce::String getPackOfFolders() const override;

    VolumeStyle getVolumeStyle() const override    { return { .iconLeft = { 38 }, .rowHeight = 19 }; }
    RowsBelowVolume getRowsBelowVolumes() const override
    {
        // Snapreel volumes open into rows of folders, Swoopets volumes have none below them.
        return getProductType() == kSnapreel ? RowsBelowVolume::folders : RowsBelowVolume::none;
    }
};
