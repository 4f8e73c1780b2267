// Binds the class of a line's record, so that it copies and stores itself:
//
//     class KvLivewallsProductData : public LineRecordOf<KvLivewallsProductData>
//     {
//         using LineRecordOf::LineRecordOf;
//     };
//
// A record that builds on another line's names that as its base; its `fields` then begin with the base's.
#pragma once

#include <korvane3/data/records/KvVideoProductData.h>

// The folder of the installed previews, where an item of an editing bundle has them: there each category has its own.
void findPreviewsInBundle (const KvVideoProductData&, juce::String& path, PlayOption&);

class LineRecord : public KvVideoProductData
{
public:
    using KvVideoProductData::KvVideoProductData;

    // The name ends as the volume's previews do, if that is a movie's ending.
    juce::String getPreviewFileName() const override;

    bool isValidPath (const juce::String& root) const override;    // the case of letters doesn't count: discs were made where it doesn't

    // What the line stores behind the part that all have. A record with more fields has a function of its own.
    template <typename Self, typename Archive>
    static void fields (Self& record, Archive& archive)                  { movieFields (record, archive); }
};

// Of a line whose items know the category that they are listed in.
class RecordInCategory : public LineRecord
{
public:
    using LineRecord::LineRecord;

    juce::String getCategoryID() const override                          { return categoryId; }
    juce::String getCategoryName() const override                        { return categoryName; }
    void fillFromCatalog (const CategoryInformation&, const CatalogRow&) override;
    void getPreviewsInstallPath (juce::String& path, PlayOption&) const override;

    juce::String categoryId, categoryName;
};

template <typename Record, typename Base = LineRecord>
class LineRecordOf : public Base
{
public:
    using Base::Base;

    std::unique_ptr<KvProductData> createCopy() const override
    {
        return std::make_unique<Record> (static_cast<const Record&> (*this));
    }

    void writeProductDataToFile (juce::OutputStream& out) const override { Base::writeRecord (static_cast<const Record&> (*this), out); }

    bool readProductDataFromFile (juce::InputStream& in, ProductTypes type, int) override
    {
        return Base::readRecord (static_cast<Record&> (*this), in, type);
    }
};
