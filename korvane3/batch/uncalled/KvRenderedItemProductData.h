// An item that has been rendered: its identifier names the file in the folder that it was written to.
#pragma once

#include <korvane3/data/records/KvVideoProductData.h>

class KvRenderedItemProductData : public KvVideoProductData
{
public:
    using KvVideoProductData::KvVideoProductData;

    juce::String location;
    juce::Time   date;

    void setDate (const juce::String& yearMonthDay)    // eight digits; midnight of that day
    {
        const auto number = [&] (int start, int end) { return yearMonthDay.substring (start, end).getIntValue(); };
        date = juce::Time (number (0, 4), number (4, 6) - 1, number (6, 8), 0, 0);
    }

    std::unique_ptr<KvProductData> createCopy() const override
    {
        return std::make_unique<KvRenderedItemProductData> (*this);
    }

    void writeProductDataToFile (juce::OutputStream&) const override {}                        // it isn't kept in lists
    bool readProductDataFromFile (juce::InputStream&, ProductTypes, int) override              { return true; }
    bool isValidPath (const juce::String&) const override                                      { return true; }
    bool isValidBatchItem() override                                                           { return true; }
    juce::String getDiscIDWithProductName() const override                                     { return {}; }
    int GetPasteOtionFor (const KvProductData&) const override                                 { return 2; }
};
