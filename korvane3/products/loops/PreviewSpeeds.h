// Clips whose previews come at up to three speeds, of which the user chooses one: in the marks of a cell, or in the column "Speed" of
// the list.
#pragma once

#include <korvane3/products/kit/LineRecord.h>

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

template <typename Record>
class RecordWithSpeeds : public LineRecordOf<Record>
{
public:
    explicit RecordWithSpeeds (ProductTypes type = kNoProductType) : LineRecordOf<Record> (type) {}
    RecordWithSpeeds (const RecordWithSpeeds& other) : LineRecordOf<Record> (other), categoryId (other.categoryId)    { speeds.selected = other.speeds.selected; }
    juce::String getCategoryID() const override                   { return categoryId; }

    PreviewOptions GetSelectedPreviewOption() const               { return speeds.selected; }
    void SetSelectedPreviewOption (PreviewOptions option)         { speeds.selected = option; }
    juce::String GetPreviewFolderName() const                     { return speeds.getFolder(); }
    juce::String getPreviewFileName() const override              { return speeds.getFolder() + "/" + KvProductData::getPreviewFileName(); }
    juce::String getPreviewSpeed() const override                 { return speeds.getCaption(); }

    void fillFromCatalog (const CategoryInformation& category, const CatalogRow& row) override
    {
        KvVideoProductData::fillFromCatalog (category, row);
        categoryId = category.category1Id;
        speeds.readFromCatalog (row.integer ("numOfPreviews"));
    }

    std::span<const KvVideoProductData::Resolution> resolutions() const override    { return KvVideoProductData::filmResolutions; }

    std::vector<KvProductData::Switch> getSwitches (const juce::String& column) const override
    {
        return column == "Speed" ? speeds.getSwitches() : LineRecordOf<Record>::getSwitches (column);
    }

    bool useSwitch (const juce::String& column, int index) override
    {
        return column == "Speed" ? speeds.use (index) : LineRecordOf<Record>::useSwitch (column, index);
    }

    template <typename Self, typename Archive>
    static void fields (Self& record, Archive& archive)
    {
        LineRecordOf<Record>::movieFields (record, archive);
        archive.above (9, [&] { archive (record.categoryId); });
    }

    juce::String categoryId;
    PreviewSpeeds speeds { *this };
};
