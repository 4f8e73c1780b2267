// A tutorial on the web. Nothing of it is on this machine but its picture.
#pragma once

#include <korvane3/data/records/TzDownloadProductData.h>

class TzTrainingProductData : public TzDownloadProductData
{
public:
    TzTrainingProductData() : TzDownloadProductData (kTzTraining) {}
    TzTrainingProductData (const TzTrainingProductData&) = default;
    TzTrainingProductData& operator= (const TzTrainingProductData&) = default;
    std::unique_ptr<KvProductData> createCopy() const override    { return std::make_unique<TzTrainingProductData> (*this); }

    TzTrainingProductData& operator= (const KvProductData& other) override
    {
        const auto* same = dynamic_cast<const TzTrainingProductData*> (&other);
        return same != nullptr ? *this = *same : *this;
    }

    juce::String trainingUrl, commentUrl, softwareUsed, trainingFor, heading;

    ProductTypes getOwnLine() const override                                       { return kTzTraining; }
    // A tutorial has no preview that would have to be fetched.
    void getPreviewsInstallPath (juce::String&, PlayOption& play) const override   { play = kPreviewsInstalled; }

    std::vector<InfoLine> getInfo() const override
    {
        return { { "Description", description, true }, { "Software Used", softwareUsed, true }, { "Training For", trainingFor, true } };
    }
};
