// Product data of the video, still-image, type and texture lines.
#pragma once

#include <korvane3/data/KvProductData.h>

class KvVideoProductData : public KvProductData
{
public:
    using KvProductData::KvProductData;
    KvVideoProductData (const KvVideoProductData&) = default;
    KvVideoProductData& operator= (const KvVideoProductData&) = default;
    KvVideoProductData& operator= (const KvProductData&) override;

    uint32_t     frames = 0;
    double       originalFps = 0;
    int          width = 0, height = 0;
    int          resolutionCode = 0;    // 1 NTSC, 2 PAL or DV, 3 HD, 0 unknown
    int          type = 0;              // the catalog's; 4 and 5 mark still photo objects
    int          contentIndex = 0;      // of the thumbnail in the volume's pack, counted from 1
    juce::String parentId;              // folder of the source below its root

    juce::String getSongLengthForComparison() const override;

    // The part that all these lines' records have in common. What a line adds follows it.
    void writeProductDataToFile (juce::OutputStream&) const override;
    bool readProductDataFromFile (juce::InputStream&, ProductTypes, int recordVersion) override;
};
