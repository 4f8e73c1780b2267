/*
 * Keeps patterns in named sets and carries them to XML and back. Sets and groups both list their
 * names through gather, which a single set enters as a span of one. Reading adds its items with
 * AddPatternItem, so an empty name is treated there as it is for other callers.
 */
#include <korvane3/presets/PatternGroup.h>

using juce::String;
using juce::StringArray;

// Empty and repeated texts stay in, in the order of the sets, so one index means the same pattern
// in the names and in the file names.
static StringArray gather (std::span<const PatternInfoSet> sets, String PatternInfo::* what)
{
    StringArray texts;

    for (const auto& set : sets)
        for (const auto& item : set.items)
            texts.add (item.*what);

    return texts;
}

void PatternInfoSet::AddPatternItem (const String& itemName, const String& fileName, int seamlessOption)
{
    // With the name "" and the file name "a" the item is called "a", and GetXml then writes that
    // name.
    items.push_back ({ itemName.isNotEmpty() ? itemName : fileName, fileName, seamlessOption });
}

StringArray PatternInfoSet::GetAllPatternNames() const        { return gather ({ this, 1 }, &PatternInfo::name); }
StringArray PatternInfoSet::GetAllPatternFileNames() const    { return gather ({ this, 1 }, &PatternInfo::fileName); }
StringArray PatternGroup::GetAllPatternNames() const          { return gather (items, &PatternInfo::name); }
StringArray PatternGroup::GetAllPatternFileNames() const      { return gather (items, &PatternInfo::fileName); }

std::unique_ptr<juce::XmlElement> PatternGroup::GetXml() const
{
    auto root = std::make_unique<juce::XmlElement> ("Groups");

    for (const auto& set : items)
    {
        auto* group = root->createNewChildElement ("Group");
        group->setAttribute ("name", set.name);

        for (const auto& item : set.items)
        {
            auto* element = group->createNewChildElement ("Item");
            element->setAttribute ("name", item.name);
            element->setAttribute ("filename", item.fileName);
            element->setAttribute ("seamlessOption", item.seamlessOption);
        }
    }

    return root;
}

void PatternGroup::LoadFromXml (const juce::XmlElement* root)
{
    // Stands before the clearing, so that a null or foreign element leaves the items as they were.
    // Only this outer tag is compared without case.
    if (root == nullptr || ! root->getTagName().equalsIgnoreCase ("Groups"))
        return;

    constexpr int most = 1000;    // all packages of the library are compared with each, and fonts of strangers may name any number
    // Shared by all groups: when the first takes 990 items, 10 are left for the rest.
    int left = most;

    for (auto& set : items)
        set.items.clear();

    for (const auto* group : root->getChildIterator())
    {
        if (group->getTagName() != "Group")
            continue;

        auto& set = items.emplace_back (PatternInfoSet { group->getStringAttribute ("name") });

        for (const auto* item : group->getChildIterator())
            if (item->getTagName() == "Item" && left-- > 0)
                set.AddPatternItem (item->getStringAttribute ("name"), item->getStringAttribute ("filename"),
                                    item->getIntAttribute ("seamlessOption", 4));
    }
}
