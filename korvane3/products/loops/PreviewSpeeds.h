// Clips whose previews come at up to three speeds, of which the user chooses one: in the marks of a cell, or in the column "Speed" of
// the list.
#pragma once

#include <korvane3/products/kit/LineSettings.h>
#include <korvane3/products/loops/LoopRecord.h>

enum PreviewOptions : int { verySlowPreviews, slowPreviews, realTimePreviews };

class PreviewSpeeds
{
public:
    explicit PreviewSpeeds (KvVideoProductData& record) : clip (record) {}

    juce::String getFolder() const;
    juce::String getCaption() const;
    bool isOffered (PreviewOptions) const;
    PreviewOptions getSlowest() const;              // it has the most frames
    void readFromCatalog (int offered);
    std::vector<KvProductData::Switch> getSwitches() const;
    bool use (int index);                           // of those switches. False: it was chosen already

    PreviewOptions selected = realTimePreviews;

private:
    std::vector<PreviewOptions> getOffered() const;

    KvVideoProductData& clip;
};

class RecordWithSpeeds : public LoopRecord
{
public:
    explicit RecordWithSpeeds (ProductTypes line = kNoProductType) : LoopRecord (line) {}
    RecordWithSpeeds (const RecordWithSpeeds& other) : LoopRecord (other)    { speeds.selected = other.speeds.selected; }

    PreviewOptions GetSelectedPreviewOption() const               { return speeds.selected; }
    void SetSelectedPreviewOption (PreviewOptions option)         { speeds.selected = option; }
    juce::String GetPreviewFolderName() const                     { return speeds.getFolder(); }
    juce::String getPreviewFileName() const override              { return speeds.getFolder() + "/" + LoopRecord::getPreviewFileName(); }
    juce::String getPreviewSpeed() const override                 { return speeds.getCaption(); }

    // The slowest previews have every frame of the source, so the settings card shows what the render will have.
    juce::File getFullPreviewIn (const juce::File& folder) const override;

    juce::String getAttributeText (const juce::String& column) const override;
    void fillFromCatalog (const CategoryInformation&, const CatalogRow&) override;
    std::vector<Switch> getSwitches (const juce::String& column) const override;
    bool useSwitch (const juce::String& column, int index) override;

    PreviewSpeeds speeds { *this };
};

class SettingsWithSpeeds : public LineSettings
{
public:
    void setPreviewPath (const KvProductData&) override;

protected:
    using LineSettings::LineSettings;
};
