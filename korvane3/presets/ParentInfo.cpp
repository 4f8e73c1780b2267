/*
 * Carries the list of parents into XML and back. GetXml writes the entries unchecked, whereas
 * LoadFromXml takes in only those that isCredible accepts, up to a limit, so a list can come back
 * shorter than it was written.
 */
#include <korvane3/presets/ParentInfo.h>

std::unique_ptr<juce::XmlElement> ParentInfo::GetXml() const
{
    auto root = std::make_unique<juce::XmlElement> ("PARENTINFO");

    for (const auto& parent : parents)
    {
        auto* element = root->createNewChildElement ("Parent");
        element->setAttribute ("fileName", parent.fileName);
        element->setAttribute ("presetName", parent.presetName);
        element->setAttribute ("uniqueID", parent.uniqueId);
    }

    return root;
}

// Presets of others can name any number, at any length. The user's own would take them over, and couldn't be read again.
static bool isCredible (const ParentDetails& parent)
{
    // In characters. Only the file name must not be empty; a missing preset name or id passes.
    constexpr int longest = 260;
    return parent.fileName.isNotEmpty() && parent.fileName.length() <= longest && parent.presetName.length() <= longest
        && parent.uniqueId.length() <= longest;
}

void ParentInfo::LoadFromXml (const juce::XmlElement* root)
{
    constexpr size_t most = 100;

    if (root == nullptr || root->getTagName() != "PARENTINFO")
        return;

    // The limit counts what the list held before, too: with 98 parents there, two more are taken.
    // A rejected entry uses up none of it.
    for (const auto* element : root->getChildIterator())
        if (const ParentDetails parent { element->getStringAttribute ("uniqueID"), element->getStringAttribute ("fileName"),
                                         element->getStringAttribute ("presetName") };
            element->hasTagName ("Parent") && isCredible (parent) && parents.size() < most)
            AddParentInfo (parent);
}
