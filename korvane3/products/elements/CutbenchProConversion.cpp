// Items of the bundles as those of the lines that have such content: so they are edited and rendered.
#include <korvane3/products/elements/Cutbench.h>
#include <korvane3/products/elements/CutbenchPro.h>
#include <korvane3/products/layered/Quillora.h>
#include <korvane3/products/loops/Kinetiles.h>
#include <korvane3/products/music/Noisewell.h>
#include <korvane3/products/transitions/Slidewisps.h>
#include <kit/ProductNumbers.h>

using juce::String;

// Turns an item of a bundle into an item of the line that has such content, and leaves the
// original as it is. forBatchList reads the line from the item's content code, while other callers
// of convert name the line themselves. A shared template copies what the records have in common
// and brings the sounds along, then the fields special to a line are added. What cannot be
// converted comes back as null, which callers have to test for.
static std::unique_ptr<KvNoisewellProductData> makeSound (const KvCbkProProductData& from)
{
    auto sound = std::make_unique<KvNoisewellProductData> (kNoisewell);
    // Only the KvProductData part is assigned. This comes first, so that the fields set below are
    // not overwritten by it.
    sound->KvProductData::operator= (from);
    sound->category1Id = from.categoryId;
    sound->category1Name = from.categoryName;
    sound->parentId = from.parentId;
    return sound;
}

static void takeSounds (PairedSounds& sounds, const KvCbkProProductData& from, int most)
{
    // The choice must not point past the sounds that are kept: with room for one, choice 2 becomes
    // 1. The marker for no sound is passed on untouched.
    sounds.choice = from.sounds.choice == KvProductData::noSound ? from.sounds.choice : std::min (from.sounds.choice, most);
    sounds.offsetsForPal = from.sounds.offsetsForPal;

    for (int i = 0; i < std::min (most, from.getNumberOfSounds()); ++i)
    {
        const auto* sound = from.getSound (i);
        const auto* ofBundle = dynamic_cast<const KvCbkProProductData*> (sound);
        // A missing sound is added as null and not skipped, so the second sound stays the second.
        sounds.add (ofBundle != nullptr ? makeSound (*ofBundle) : sound != nullptr ? sound->createCopy() : nullptr);
    }
}

template <typename Record>
static std::unique_ptr<Record> makeRecord (const KvCbkProProductData& from, ProductTypes line)
{
    auto record = std::make_unique<Record> (line);
    // Both sides are cast, so just the part that video records share is copied. Whatever else the
    // new record needs must be set by hand.
    static_cast<KvVideoProductData&> (*record) = static_cast<const KvVideoProductData&> (from);
    record->categoryId = from.categoryId;
    record->categoryName = from.categoryName;

    if (line != kSlidewisps)    // there an item goes by its id
        record->itemName = {};

    // For a record without a member called sounds this call is not compiled at all. A Slidewisps
    // record takes up to two sounds, the others one.
    if constexpr (requires { record->sounds; })
        takeSounds (record->sounds, from, line == kSlidewisps ? 2 : 1);

    return record;
}

static std::unique_ptr<KvProductData> makeRecordOf (ProductTypes line, const KvCbkProProductData& from)
{
    switch (line)
    {
        case kCutbench:
            return makeRecord<KvCbkProductData> (from, line);
        case kNoisewell:
            return makeSound (from);
        case kKinetiles:
        {
            auto element = makeRecord<KvKtlProductData> (from, line);
            element->matteName = from.matteName;
            return element;
        }
        case kSlidewisps:
        {
            auto transition = makeRecord<KvSlidewispsProductData> (from, line);
            // The marker -1 for a double alpha wipe becomes 0 here, while a real frame such as 24
            // stays. That it is a double one is still told by the item type, passed on below.
            transition->fullScreenFrame = std::max (0, from.fullScreenFrame);
            transition->matte.name = from.matteName;
            transition->originLineCode = from.contentCategory;
            transition->setItemType (from.itemType);
            return transition;
        }
        case kQuillora:
        {
            auto picture = makeRecord<KvQuilloraProductData> (from, line);
            picture->previewSuffix = ".jpg";
            picture->resDpi = from.resDpi;
            picture->matteName = from.matteName;
            return picture;
        }
        default:
            return {};
    }
}

std::unique_ptr<KvBatchItemDS> KvCbkProFacade::convert (const KvBatchItemDS& item, ProductTypes line)
{
    const auto* element = dynamic_cast<const KvCbkProProductData*> (item.productData.get());
    auto record = element != nullptr ? makeRecordOf (line, *element) : nullptr;

    if (record == nullptr)
        return {};

    const auto name = ProductNames::getProductNameOnProductType (element->productType);
    // The item gets the type of the new line but keeps the name of its bundle: a Moodbench item
    // converted for Kinetiles has the type kKinetiles and is still called Moodbench.
    record->setProductProperties (line, name, name);
    auto converted = std::make_unique<KvBatchItemDS>();
    converted->productData = std::move (record);
    return converted;
}

std::unique_ptr<KvBatchItemDS> KvCbkProFacade::forBatchList (std::unique_ptr<KvBatchItemDS> item)
{
    const auto* element = dynamic_cast<const KvCbkProProductData*> (item->productData.get());
    // The item given is used up, as the result is a new one. An unknown content code, or a record
    // that is not of a bundle, gives null.
    return element != nullptr ? convert (*item, element->getContentLine()) : nullptr;
}
