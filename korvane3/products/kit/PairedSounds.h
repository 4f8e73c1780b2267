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

    bool add (const juce::String& itemNumber);          // as the catalog has it. False: it names none
    void add (const KvProductData& clip, const TzSettingsProductData& sound);    // that lies in the same package as the clip
    // Null keeps the place of a sound that is missing.
    void add (std::unique_ptr<KvProductData> record)    { records.push_back (std::move (record)); }
    int size() const                                    { return (int) std::max (numbers.size(), records.size()); }
    KvProductData* get (int index) const;               // null: there is none, or the catalog doesn't know it

    int choice = 1;                                     // the number of the one that plays, or KvProductData::noSound
    std::vector<int> offsetsForPal;                     // in frames, one for each

    void write (juce::OutputStream&) const;
    void read (juce::InputStream&);

private:
    std::vector<int> numbers;
    mutable std::vector<std::unique_ptr<KvProductData>> records;
};

// A line with other keys, or more of them, hides `soundKeys` with its own.
template <typename Record, typename Base = LineRecord>
class RecordWithSounds : public LineRecordOf<Record, Base>
{
public:
    using LineRecordOf<Record, Base>::LineRecordOf;

    struct SoundKeys
    {
        const char *number, *offsetForPal;
    };

    static constexpr SoundKeys soundKeys[] { { "audio_file", "audio_offset_for_PAL" } };

    int getNumberOfSounds() const override              { return sounds.size(); }
    KvProductData* getSound (int index) const override  { return sounds.get (index); }

    int getSoundChoice() const override
    {
        return sounds.choice <= sounds.size() ? sounds.choice : sounds.size() > 0 ? KvProductData::noSound : Base::getSoundChoice();
    }

    void setSoundChoice (int choice) override
    {
        sounds.choice = choice >= 1 && choice <= sounds.size() ? choice : KvProductData::noSound;
    }

    juce::String GetAudioVolumeName() const override    { return sounds.get (0) != nullptr ? sounds.get (0)->volumeName : juce::String(); }

    void fillFromCatalog (const CategoryInformation& category, const CatalogRow& row) override
    {
        Base::fillFromCatalog (category, row);

        for (const auto& keys : Record::soundKeys)
            if (sounds.add (row.text (keys.number)))
                sounds.offsetsForPal.push_back (row.integer (keys.offsetForPal));
    }

    void takePackageSettings (const TzSettingsProductData& settings) override
    {
        Base::takePackageSettings (settings);

        for (const auto& part : settings.children)
            if (part.fType == TzSettingsProductData::sound)
                sounds.add (*this, part);
    }

    void writeProductDataToFile (juce::OutputStream& out) const override
    {
        LineRecordOf<Record, Base>::writeProductDataToFile (out);
        sounds.write (out);
    }

    bool readProductDataFromFile (juce::InputStream& in, ProductTypes type, int recordVersion) override
    {
        if (! LineRecordOf<Record, Base>::readProductDataFromFile (in, type, recordVersion))
            return false;

        if (RecordInput::versionOf (in) > Record::lastListWithoutSounds)
            sounds.read (in);

        return true;
    }

    PairedSounds sounds;
};
