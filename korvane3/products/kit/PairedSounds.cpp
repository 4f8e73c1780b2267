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

    for (const auto& record : other.records)
        records.push_back (record != nullptr ? record->createCopy() : nullptr);

    return *this;
}

bool PairedSounds::add (const juce::String& itemNumber)
{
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
    if (records.empty())
        for (const int number : numbers)
        {
            // A volume can name anything, itself too, and batch lists keep room for sounds only.
            auto record = KorvaneDB::PopulateAudioContent (juce::String (number));
            records.push_back (record != nullptr && record->productType == kNoisewell ? std::move (record) : nullptr);
        }

    return juce::isPositiveAndBelow (index, (int) records.size()) ? records[(size_t) index].get() : nullptr;
}

static constexpr const char *listTag = "NWX PRODUCT DATA", *soundTag = "AUDIO DATA";

void PairedSounds::write (juce::OutputStream& out) const
{
    RecordWriter write (out);
    get (0);
    write (juce::String (listTag), (int) std::count_if (records.begin(), records.end(), [] (auto& record) { return record != nullptr; }));

    for (const auto& record : records)
        if (record != nullptr)
        {
            write (juce::String (soundTag));
            record->writeProductDataToFile (out);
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
