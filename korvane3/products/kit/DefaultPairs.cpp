/*
 * Keeps named pairs of item and output settings and copies them into records, takes them back from
 * items, and moves them to and from the preference XML. Lookups by name go through find and ignore
 * case. Pairs must be added with their factory values before readFrom, which works on what is
 * there. Output settings may be null; item settings may not, as giveTo, writeTo and readFrom use
 * them unchecked.
 */
#include <korvane3/products/kit/DefaultPairs.h>
#include <korvane3/data/records/OfferedChoices.h>

static constexpr const char* ownFolders = "ownFolders";

void DefaultPairs::add (const juce::String& name, std::unique_ptr<KvItemSettings> item, std::unique_ptr<KvOutputSettings> output,
                        const juce::String& element)
{
    sets.push_back ({ name, element.isNotEmpty() ? element : name, std::move (item), std::move (output) });
}

// The result points into the vector, so it holds only until the next add. Of two names that differ
// just in case, the first added wins.
DefaultPairs::Set* DefaultPairs::find (const juce::String& name)
{
    const auto found = std::find_if (sets.begin(), sets.end(), [&] (const Set& set) { return set.name.equalsIgnoreCase (name); });
    return found != sets.end() ? &*found : nullptr;
}

const KvItemSettings* DefaultPairs::getItemSettings (const juce::String& name)
{
    const auto* set = find (name);
    return set != nullptr ? set->item.get() : nullptr;
}

KvOutputSettings* DefaultPairs::getOutputSettings (const juce::String& name)
{
    const auto* set = find (name);
    return set != nullptr ? set->output.get() : nullptr;
}

void DefaultPairs::giveTo (ItemProductSettings& record, const juce::String& name)
{
    const auto* set = find (name);

    if (set == nullptr)
        return;

    record.itemSettings = set->item->createCopy();

    if (set->output == nullptr)
        return;

    // With one folder for all, a record that already has a location keeps it: one that saves to
    // "/a" and changes from "SD" to "HD" still saves to "/a". One without a location takes that of
    // the set.
    const bool keepsFolder = folders == Folders::oneForAll && record.outputSettings != nullptr
                          && record.outputSettings->saveLocation.isNotEmpty();
    // Copied before the next line replaces the record's output settings, as it may come from them.
    const auto location = (keepsFolder ? record.outputSettings : set->output)->saveLocation;
    record.outputSettings = set->output->createCopy();
    record.outputSettings->saveLocation = location;
}

void DefaultPairs::takeFrom (const KvBatchItemDS& item, const juce::String& name)
{
    auto* set = find (name);

    if (set == nullptr)
        return;

    // The old defaults must live through the call that reads them; the assignment frees them after
    // it.
    set->item = OfferedChoices::asDefaults (item, set->item.get());

    if (set->output != nullptr && item.outputSettings != nullptr)
        set->output = OfferedChoices::outputAsDefaults (item, set->output.get());
}

void DefaultPairs::changeOutputFolders (const std::function<juce::String (const juce::String&)>& change)
{
    // The reference is const, but the settings behind the pointer aren't, so they change in place.
    // The :: picks the free function instead of this method.
    for (const auto& set : sets)
        if (set.output != nullptr)
            ::changeOutputFolders (*set.output, change);
}

void DefaultPairs::writeTo (juce::XmlElement& additionalSettings) const
{
    // readFrom looks for this mark. Without it, the file's common folder would replace the folder
    // of every set.
    if (folders == Folders::oneForEach)
        additionalSettings.setAttribute (ownFolders, 1);

    for (const auto& set : sets)
    {
        auto* element = additionalSettings.createNewChildElement (set.element);
        set.item->writePrefernceXml (*element);

        if (set.output != nullptr)
            set.output->writePrefernceOutputXml (*element);
    }
}

// That of movies is none for photos.
static void readOutput (KvOutputSettings& output, const juce::XmlElement& element)
{
    // Relies on the still formats lying together in the enum. It looks at output by reference, so
    // it can be asked before and after reading.
    const auto writesStills = [&] { return output.outputFormat >= kFormatPng && output.outputFormat <= kFormatBmp; };
    const bool areStills = writesStills();
    // Must be made before reading, which overwrites output.
    const auto factory = output.createCopy();

    if (output.readPrefernceOutputXml (element) && areStills && ! writesStills())
        output.setOutputValuesExceptName (*factory);
}

void DefaultPairs::readFrom (const juce::XmlElement& defaultSettings)
{
    const auto* all = defaultSettings.getChildByName ("AdditionalSettings");

    for (auto& set : sets)
        if (const auto* element = all != nullptr ? all->getChildByName (set.element) : nullptr)
        {
            set.item->readPrefernceXml (*element, false);

            if (set.output == nullptr)
                continue;

            // Older files keep one output for all sets.
            juce::XmlElement stored (*element);

            // The common output goes into a copy of the element, as the loaded file is const. A
            // set with an output of its own keeps that.
            if (const auto* ofAll = defaultSettings.getChildByName ("outputSettings"); stored.getChildByName ("outputSettings") == nullptr
                                                                                      && ofAll != nullptr)
                stored.addChildElement (new juce::XmlElement (*ofAll));

            readOutput (*set.output, stored);
        }

    // Older files have one folder for all sets.
    if (const auto* ofAll = defaultSettings.getChildByName ("outputSettings"); folders == Folders::oneForEach && ofAll != nullptr
                                                                              && (all == nullptr || ! all->hasAttribute (ownFolders)))
        for (auto& set : sets)
            set.output->saveLocation = ofAll->getStringAttribute ("saveLocation", set.output->saveLocation);
}
