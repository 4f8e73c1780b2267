// Binds the class of a line's record, so that it copies and stores itself:
//
//     class KvLivewallsProductData : public LineRecordOf<KvLivewallsProductData>
//     {
//         using LineRecordOf::LineRecordOf;
//     };
#pragma once

#include <korvane3/data/records/KvVideoProductData.h>

template <typename Record>
class LineRecordOf : public KvVideoProductData
{
public:
    using KvVideoProductData::KvVideoProductData;

    std::unique_ptr<KvProductData> createCopy() const override           { return std::make_unique<Record> (static_cast<const Record&> (*this)); }
    void writeProductDataToFile (juce::OutputStream& out) const override { writeRecord (static_cast<const Record&> (*this), out); }

    bool readProductDataFromFile (juce::InputStream& in, ProductTypes type, int) override
    {
        return readRecord (static_cast<Record&> (*this), in, type);
    }

    // What the line stores behind the part that all have. A record with more fields has a function of its own.
    template <typename Self, typename Archive>
    static void fields (Self& record, Archive& archive)                  { movieFields (record, archive); }
};
