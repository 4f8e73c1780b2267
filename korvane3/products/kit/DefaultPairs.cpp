#include <korvane3/products/kit/DefaultPairs.h>

void DefaultPairs::add (const juce::String& name, std::unique_ptr<KvItemSettings> item, std::unique_ptr<KvOutputSettings> output)
{
    sets.push_back ({ name, std::move (item), std::move (output) });
}

DefaultPairs::Set* DefaultPairs::find (const juce::String& name)
{
    const auto found = std::find_if (sets.begin(), sets.end(), [&] (const Set& set) { return set.name.equalsIgnoreCase (name); });
    return found != sets.end() ? &*found : nullptr;
}

void DefaultPairs::giveTo (ItemProductSettings& record, const juce::String& name)
{
    const auto* set = find (name);

    if (set == nullptr)
        return;

    record.itemSettings = set->item->createCopy();

    if (set->output != nullptr)
        record.outputSettings = set->output->createCopy();
}

void DefaultPairs::takeFrom (const KvBatchItemDS& item, const juce::String& name)
{
    auto* set = find (name);

    if (set == nullptr)
        return;

    set->item = item.itemSettings->createCopy();
    set->item->removeEditingHelpers();

    if (set->output != nullptr && item.outputSettings != nullptr)
        set->output = item.outputSettings->createCopy();
}

void DefaultPairs::writeTo (juce::XmlElement& additionalSettings) const
{
    for (const auto& set : sets)
    {
        auto* element = additionalSettings.createNewChildElement (set.name);
        set.item->writePrefernceXml (*element);

        if (set.output != nullptr)
            set.output->writePrefernceOutputXml (*element);
    }
}

void DefaultPairs::readFrom (const juce::XmlElement& defaultSettings)
{
    const auto* all = defaultSettings.getChildByName ("AdditionalSettings");

    for (auto& set : sets)
        if (const auto* element = all != nullptr ? all->getChildByName (set.name) : nullptr)
        {
            set.item->readPrefernceXml (*element, false);

            if (set.output != nullptr)
                set.output->readPrefernceOutputXml (*element);
        }
}
