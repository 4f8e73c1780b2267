// The settings that new items of a product start with.
#pragma once

#include <korvane3/data/records/KvItemSettings.h>
#include <korvane3/data/records/KvOutputSettings.h>

// More defaults of a line, such as a second set for another resolution. Only the line's facade knows what they are.
struct AdditionalSettings
{
    virtual ~AdditionalSettings() = default;
};

struct ItemProductSettings
{
    ProductTypes productType = kNoProductType;
    std::unique_ptr<KvItemSettings>     itemSettings;      // never null in a stored record
    std::unique_ptr<KvOutputSettings>   outputSettings;
    std::unique_ptr<AdditionalSettings> additionalSettings;
};
