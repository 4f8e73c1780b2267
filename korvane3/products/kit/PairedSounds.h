// The sound effects that play with a clip. They belong to another line: the catalog names them by their numbers, and their records
// are read when first asked for. A record with sounds derives through RecordWithSounds.
#pragma once

#include <korvane3/data/records/TzSettingsProductData.h>
#include <korvane3/products/kit/LineRecord.h>

class PairedSounds
{
public:
    PairedSounds() = default;
    PairedSounds (const PairedSounds&);
    PairedSounds& operator= (const PairedSounds&);

    void add (const juce::String& itemNumber);          // as the catalog has it; empty: none
    void add (const KvProductData& clip, const TzSettingsProductData& sound);    // that lies in the same package as the clip
    int size() const                                    { return (int) std::max (numbers.size(), records.size()); }
    KvProductData* get (int index) const;               // null: there is none, or the catalog doesn't know it

    bool isOn = true;

    void write (juce::OutputStream&) const;
    void read (juce::InputStream&);

private:
    std::vector<int> numbers;
    mutable std::vector<std::unique_ptr<KvProductData>> records;
};

template <typename Record>
class RecordWithSounds : public LineRecordOf<Record>
{
public:
    using LineRecordOf<Record>::LineRecordOf;

    int getNumberOfSounds() const override              { return sounds.size(); }
    KvProductData* getSound (int index) const override  { return sounds.get (index); }
    int getSoundChoice() const override                 { return sounds.size() > 0 && sounds.isOn ? 1 : KvProductData::getSoundChoice(); }
    void setSoundChoice (int choice) override           { sounds.isOn = choice == 1; }

    juce::String GetAudioVolumeName() const override    { return sounds.get (0) != nullptr ? sounds.get (0)->volumeName : juce::String(); }

    void fillFromCatalog (const CategoryInformation& category, const CatalogRow& row) override
    {
        KvVideoProductData::fillFromCatalog (category, row);
        sounds.add (row.text ("audio_file"));
    }

    void takePackageSettings (const TzSettingsProductData& settings) override
    {
        KvVideoProductData::takePackageSettings (settings);

        for (const auto& part : settings.children)
            if (part.fType == TzSettingsProductData::sound)
                sounds.add (*this, part);
    }

    void writeProductDataToFile (juce::OutputStream& out) const override
    {
        LineRecordOf<Record>::writeProductDataToFile (out);
        sounds.write (out);
    }

    bool readProductDataFromFile (juce::InputStream& in, ProductTypes type, int recordVersion) override
    {
        if (! LineRecordOf<Record>::readProductDataFromFile (in, type, recordVersion))
            return false;

        if (KvProductData::currentListVersion() > Record::lastListWithoutSounds)
            sounds.read (in);

        return true;
    }

    PairedSounds sounds;
};
