/*
 * Keeps the sounds of a clip as catalog numbers, which get turns into records when one is first
 * asked for, or directly as records from a package or a stored list. An index means the same sound
 * in each of these, so one that is missing stays as a null. write stores records and no numbers,
 * and read adds to the records what it finds.
 */
#include <korvane3/products/kit/PairedSounds.h>
#include <korvane3/catalog/Listings.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <kit/ProductNumbers.h>

PairedSounds::PairedSounds (const PairedSounds& other)    { *this = other; }

PairedSounds& PairedSounds::operator= (const PairedSounds& other)
{
    if (this == &other)
        return *this;

    choice = other.choice;
    offsetsForPal = other.offsetsForPal;
    numbers = other.numbers;
    records.clear();

    // Each record belongs to one object only, so it is copied and not shared. A null is copied as
    // a null, which keeps the index of those behind it.
    for (const auto& record : other.records)
        records.push_back (record != nullptr ? record->createCopy() : nullptr);

    return *this;
}

bool PairedSounds::add (const juce::String& itemNumber)
{
    // Text that doesn't begin with a number gives 0, so an empty field is refused, and
    // fillFromCatalog then adds no offset for it either.
    if (itemNumber.getIntValue() <= 0)
        return false;

    numbers.push_back (itemNumber.getIntValue());
    return true;
}

void PairedSounds::add (const KvProductData& clip, const TzSettingsProductData& sound)
{
    auto* line = KvFacadeFactory::getInstance()->getFacadeByType (kNoisewell);

    if (line == nullptr)
        return;

    const auto name = ProductNames::getProductNameOnProductType (kNoisewell);
    auto record = line->newRecord();
    record->setProductProperties (kNoisewell, name, name);
    record->takePackageSettings (sound);
    record->itemName = sound.id;
    record->description = clip.description;
    record->containerState = clip.containerState;
    record->qffFileName = clip.qffFileName;
    record->previewPathOnDisc = clip.previewPathOnDisc;
    records.push_back (std::move (record));
}

KvProductData* PairedSounds::get (int index) const
{
    // Runs as long as there are no records, also from a const object, as records is mutable. Two
    // numbers give two records, of which either may be null.
    if (records.empty())
        for (const int number : numbers)
            records.push_back (KorvaneDB::PopulateAudioContent (juce::String (number)));

    return juce::isPositiveAndBelow (index, (int) records.size()) ? records[(size_t) index].get() : nullptr;
}

static constexpr const char *listTag = "NWX PRODUCT DATA", *soundTag = "AUDIO DATA";

void PairedSounds::write (juce::OutputStream& out) const
{
    // Called for its effect alone: it makes the records from the numbers.
    get (0);
    auto* line = KvFacadeFactory::getInstance()->getFacadeByType (kNoisewell);
    const auto readAs = line != nullptr ? line->newRecord() : nullptr;
    std::vector<const KvProductData*> sounds;

    // A volume can name anything, the clip itself too.
    for (const auto& record : records)
        if (record != nullptr && readAs != nullptr && typeid (*record) == typeid (*readAs))
            sounds.push_back (record.get());

    RecordWriter write (out);
    // Counts those that passed the filter, since read looks for as many tagged records as this
    // says.
    write (juce::String (listTag), (int) sounds.size());

    for (const auto* sound : sounds)
    {
        write (juce::String (soundTag));
        sound->writeProductDataToFile (out);
    }
}

void PairedSounds::read (juce::InputStream& in)
{
    RecordReader read (in, 0);
    auto* line = KvFacadeFactory::getInstance()->getFacadeByType (kNoisewell);

    if (read.next<juce::String>() != listTag)
        return;

    for (int i = read.count (1); --i >= 0 && line != nullptr;)
        if (read.next<juce::String>() == soundTag)
        {
            read.dropped (kNoisewell);
            records.push_back (line->newRecord());
            records.back()->readProductDataFromFile (in, kNoisewell, -1);
        }
}
