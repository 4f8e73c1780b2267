/*
 * Ties texture fills to the blends they draw, each kept as an item owned here or, when no item
 * could be made, as the XML it came in. Setting an item also gives the fill the item's
 * composition, and find later compares the two to tell whether the entry still counts. Lookups for
 * one effect and copyEntry rely on that test, while getItems and itemsChanged read the map past
 * it. Entries are shared, so what getDrawn hands out outlives its replacement until putBack
 * returns it.
 */
#include <korvane3/presets/SourceInfoGroup.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <motionstage/effects/textures/ImageFillEffect.h>
#include <motionstage/packages/Fill.h>
#include <motionstage/scene/Composition.h>

// Holds one of the two: a null item means that the stored XML is all there is.
struct SourceInfoGroup::Entry
{
    std::unique_ptr<KvBatchItemDS> item;
    std::optional<juce::XmlElement> asItCame;       // when no item could be made of it
};

SourceInfoGroup::SourceInfoGroup() = default;
SourceInfoGroup::~SourceInfoGroup() = default;

// The fill that draws an effect's texture: itself, or one within it.
static ImageFillEffect* fillOf (const Effect* effect)
{
    const auto fill = Fill::of (const_cast<Effect*> (effect));
    return fill ? fill->texture : nullptr;
}

// An effect and the texture fill within it share one entry: asking for either gives the fill as
// key. The key is worked out anew at each call, so the effect must still exist.
static const Effect* keyOf (const Effect* effect)
{
    const auto* fill = fillOf (effect);
    return fill != nullptr ? fill : effect;
}

void SourceInfoGroup::clear()                                    { entries.clear(); }
void SourceInfoGroup::RemoveSourceData (const Effect* effect)    { entries.erase (keyOf (effect)); }

static Composition* compositionOf (const KvBatchItemDS* item)
{
    auto* settings = item != nullptr ? dynamic_cast<KvVideoItemSettings*> (item->itemSettings.get()) : nullptr;
    return settings != nullptr ? settings->composition.get() : nullptr;
}

const SourceInfoGroup::Entry* SourceInfoGroup::find (const Effect* effect) const
{
    const auto found = entries.find (keyOf (effect));

    if (found == entries.end())
        return nullptr;

    // A fill that was given another composition, or none, makes its entry stale though it stays in
    // the map. Stored XML has no composition to compare and counts as long as its key is there.
    const auto* fill = found->second->item != nullptr ? fillOf (effect) : nullptr;
    return fill == nullptr || fill->GetSourceComposition() == compositionOf (found->second->item.get()) ? found->second.get() : nullptr;
}

KvBatchItemDS* SourceInfoGroup::GetItemFor (const Effect* effect) const
{
    const auto* entry = find (effect);
    return entry != nullptr ? entry->item.get() : nullptr;
}

// Asks the map directly, as find would reject an item whose composition was just replaced. A fill
// without a composition has stopped drawing its blend and is left so.
void SourceInfoGroup::itemsChanged (const std::vector<Effect*>& effects)
{
    for (const auto* effect : effects)
    {
        const auto found = entries.find (keyOf (effect));
        auto* fill = found != entries.end() && found->second->item != nullptr ? fillOf (effect) : nullptr;

        if (fill != nullptr && fill->GetSourceComposition() != nullptr)
            fill->SetSourceComposition (compositionOf (found->second->item.get()));
    }
}

std::vector<KvBatchItemDS*> SourceInfoGroup::getItems() const
{
    std::vector<KvBatchItemDS*> items;

    for (const auto& [effect, entry] : entries)
        if (entry->item != nullptr && entry->item->itemSettings != nullptr && entry->item->productData != nullptr)
            items.push_back (entry->item.get());

    return items;
}

void SourceInfoGroup::useWholePictures() const
{
    for (auto* item : getItems())
        if (Grainblends::useWholePictures != nullptr)
            Grainblends::useWholePictures (*item);
}

std::unique_ptr<juce::XmlElement> SourceInfoGroup::getXmlFor (const Effect* effect) const
{
    const auto* entry = find (effect);

    if (entry == nullptr)
        return nullptr;

    if (const auto& stored = entry->asItCame)
        return std::make_unique<juce::XmlElement> (*stored);

    return Grainblends::GetXmlElementFor != nullptr ? Grainblends::GetXmlElementFor (*entry->item) : nullptr;
}

// Without a texture fill or fitting settings the item is deleted on return, and an earlier entry
// stays.
void SourceInfoGroup::set (Effect& effect, std::unique_ptr<KvBatchItemDS> item)
{
    auto* fill = fillOf (&effect);
    auto* settings = item != nullptr ? dynamic_cast<KvVideoItemSettings*> (item->itemSettings.get()) : nullptr;

    if (fill == nullptr || settings == nullptr)
        return;

    if (item->productData != nullptr)
    {
        settings->setPreviewPath (*item->productData);

        if (Grainblends::getPackage != nullptr)
            fill->SetPreviewLocation (Grainblends::getPackage (*item).getFullPathName());
    }

    // Before the entry is replaced, as that can delete the earlier item whose composition the fill
    // still shows.
    fill->SetSourceComposition (settings->composition.get());
    entries[fill] = std::make_shared<Entry> (Entry { std::move (item), {} });
}

void SourceInfoGroup::set (Effect& effect, const juce::XmlElement& storedItem)
{
    if (auto item = Grainblends::GetBatchItem != nullptr ? Grainblends::GetBatchItem (storedItem) : nullptr)
        set (effect, std::move (item));
    else
        entries[keyOf (&effect)] = std::make_shared<Entry> (Entry { nullptr, storedItem });
}

SourceInfoGroup::Drawn SourceInfoGroup::getDrawn (const Effect& effect) const
{
    return find (&effect) != nullptr ? entries.at (keyOf (&effect)) : nullptr;
}

// With null, an entry with an item may stay, since the cleared composition makes find pass over
// it. One of XML alone would still count, so it is erased.
void SourceInfoGroup::putBack (Effect& effect, const Drawn& drawn)
{
    if (auto* fill = fillOf (&effect))
        fill->SetSourceComposition (drawn != nullptr ? compositionOf (drawn->item.get()) : nullptr);

    // What nothing draws any more stays: a card may still show it.
    if (const auto* key = keyOf (&effect); drawn != nullptr)
        entries[key] = drawn;
    else if (const auto former = entries.find (key); former != entries.end() && former->second->item == nullptr)
        entries.erase (former);
}

// Stored XML goes through set again, so it can become an item here if one can be made by now.
void SourceInfoGroup::copyEntry (const SourceInfoGroup& from, const Effect& original, Effect& copy)
{
    if (const auto* item = from.GetItemFor (&original))
        set (copy, item->createCopy());
    else if (const auto stored = from.getXmlFor (&original))
        set (copy, *stored);
}

// Moves the entry alone: an item counts for the new effect once that one's fill shows the same
// composition.
void SourceInfoGroup::ChangeSourceIdForInfo (const Effect* from, const Effect* to)
{
    if (auto entry = entries.extract (keyOf (from)))
        entries[keyOf (to)] = std::move (entry.mapped());
}
