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

void ParentInfo::LoadFromXml (const juce::XmlElement* root)
{
    if (root == nullptr || root->getTagName() != "PARENTINFO")
        return;

    for (const auto* element : root->getChildIterator())
        if (element->getTagName() == "Parent" && element->getStringAttribute ("fileName").isNotEmpty())
            AddParentInfo ({ element->getStringAttribute ("uniqueID"), element->getStringAttribute ("fileName"),
                             element->getStringAttribute ("presetName") });
}
