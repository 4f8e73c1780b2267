// Binds the class of a sound line's record, so that it copies itself and stores what all these lines store. It names its own fields in
// a static `fields (record, archive, recordVersion)`, which runs when the record is written and read.
#pragma once

#include <korvane3/data/records/KvProductData.h>
#include <korvane3/data/records/RecordStream.h>

template <typename Record>
class SoundRecordOf : public KvProductData
{
public:
    using KvProductData::KvProductData;
    SoundRecordOf (const SoundRecordOf&) = default;
    SoundRecordOf& operator= (const SoundRecordOf&) = default;

    SoundRecordOf& operator= (const KvProductData& other) override
    {
        if (const auto* same = dynamic_cast<const Record*> (&other))
            static_cast<Record&> (*this) = *same;

        return *this;
    }

    std::unique_ptr<KvProductData> createCopy() const override
    {
        return std::make_unique<Record> (static_cast<const Record&> (*this));
    }

    int GetPasteOtionFor (const KvProductData& other) const override     { return other.productType == productType ? 1 : 0; }
    bool isValidBatchItem() override                                     { return findVolume(); }

protected:
    // The line's own fields stand among the common ones, before those that lists got later.
    template <typename Self, typename Archive, typename OwnFields>
    static void soundFields (Self& record, Archive& archive, int recordVersion, OwnFields ownFields)
    {
        archive (record.volumeName);

        if (recordVersion > 0)
            archive (record.volumeDisplayName);

        archive (record.volumeVersion);
        archive.through (record, &KvProductData::setItemID, record.itemId);
        archive (record.itemName, record.discId, record.discNumber, record.songLength, record.description, record.thumbnailDirectory);
        ownFields();
        archive.above (4, [&] { archive.through (record, &KvProductData::setItemType, record.itemType); });
        archive.above (5, [&] { archive (record.sourceFileSize); });
        archive.above (6, [&] { archive (record.containerState, record.qffFileName, record.previewSuffix, record.sourceSuffix); });
    }

    static void writeRecord (const Record& record, juce::OutputStream& out)
    {
        constexpr int recordVersion = 1;
        RecordWriter write (out);
        write (record.productType, recordVersion, record.productName, record.productDisplayName);
        Record::fields (record, write, recordVersion);
    }

    static bool readRecord (Record& record, juce::InputStream& in, ProductTypes type)
    {
        RecordReader read (in);
        const auto recordVersion = record.readProductNames (read, type);

        if (recordVersion != 0 && recordVersion != 1)
            return false;

        Record::fields (record, read, recordVersion);

        if (recordVersion == 0)
            record.volumeDisplayName = record.volumeName;

        return true;
    }
};
