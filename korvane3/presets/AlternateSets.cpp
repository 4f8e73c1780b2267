/*
 * Records which neighbouring layers of a look are alternatives, and keeps copies of layers that
 * were combined. A set knows its layers only by the index of the first and their number, so
 * followLayers has to be told of each change in the list, or the sets would mean other layers.
 * Groups own their copies and don't depend on the composition.
 */
#include <korvane3/presets/AlternateSets.h>

AlternateLayerGroupInfo::AlternateLayerGroupInfo (const std::vector<Layer*>& originals, const juce::String& name,
                                                  int id) : groupName (name), groupId (id)
{
    // The array owns the copies, while the originals stay with the caller. The source id is set
    // separately, so the copy has it whatever the copy constructor does.
    for (const auto* layer : originals)
        layers.add (new Layer (*layer))->SetSourceId (layer->GetSourceId());
}

AlternateLayerGroupInfo::AlternateLayerGroupInfo (const AlternateLayerGroupInfo& other)
    : AlternateLayerGroupInfo ({ other.layers.begin(), other.layers.end() }, other.groupName, other.groupId)
{
}

AlternateLayerGroupInfo& AlternateLayerGroupInfo::operator= (const AlternateLayerGroupInfo& other)
{
    // The copy is made first, so assigning an object to itself works. The old layers are deleted
    // with it at the end.
    AlternateLayerGroupInfo copy (other);
    layers.swapWith (copy.layers);
    groupName = copy.groupName;
    groupId = copy.groupId;
    return *this;
}

//---- Sets

static auto findIn (auto& sets, int layerIndex)
{
    // Only the first layer counts: a set of three that begins at 4 isn't found by 5 or 6.
    return std::find_if (sets.begin(), sets.end(), [=] (auto& set) { return set.layerIndex == layerIndex; });
}

AlternateLayerSetInfo AlternateSets::setAt (int layerIndex) const
{
    const auto found = findIn (alternateSets, layerIndex);
    // The 0 is written out because the struct itself begins with -1.
    return found != alternateSets.end() ? *found : AlternateLayerSetInfo { .groupId = 0 };
}

void AlternateSets::RemoveAlternateSetFor (int layerIndex)
{
    if (const auto found = findIn (alternateSets, layerIndex); found != alternateSets.end())
        alternateSets.erase (found);
}

void AlternateSets::followLayers (const std::vector<Layer*>& before, const std::vector<Layer*>& after)
{
    // A layer that is gone gets after.size(). Pointers are only compared here, so deleted layers
    // do no harm.
    const auto placeOf = [&] (const Layer* layer) { return (int) (std::find (after.begin(), after.end(), layer) - after.begin()); };

    std::erase_if (alternateSets, [&] (AlternateLayerSetInfo& set)
    {
        std::vector<int> places;
        int active = 0;

        for (int i = 0; i < set.numOfAlternates && set.layerIndex + i < (int) before.size(); ++i)
            if (const int place = placeOf (before[(size_t) (set.layerIndex + i)]); place < (int) after.size())
            {
                // This must come before push_back, while the size is still the new position. If B,
                // C, D was a set with D active and C goes, D gets position 1. If the active layer
                // goes, the first takes over.
                active = i == set.activeLayerPos ? (int) places.size() : active;
                places.push_back (place);
            }

        // At least two must be left, in their old order and without a gap: places 2 and 3 pass, as
        // 3 - 2 < 2, but 2 and 4 don't.
        if (places.size() < 2 || ! std::is_sorted (places.begin(), places.end()) || places.back() - places.front() >= (int) places.size())
            return true;

        set.layerIndex = places.front();
        set.numOfAlternates = (int) places.size();
        set.activeLayerPos = active;
        return false;
    });
}

//---- Groups

int AlternateSets::AddGroup (const std::vector<Layer*>& layers, const juce::String& name)
{
    // Ids follow the number of groups, so they stay unique only while none is taken out.
    return alternateGroups.emplace_back (layers, name, (int) alternateGroups.size() + 1).groupId;
}

// The pointer leads into the vector and is no longer valid after the next AddGroup or LoadFromXml.
const juce::OwnedArray<Layer>* AlternateSets::GetGroupWithId (int id) const
{
    for (const auto& group : alternateGroups)
        if (group.groupId == id)
            return &group.layers;

    return nullptr;
}

//---- Files

std::unique_ptr<juce::XmlElement> AlternateSets::GetXml (const Composition& composition) const
{
    auto root = std::make_unique<juce::XmlElement> ("AlternateInfo");
    auto* sets = root->createNewChildElement ("AlternateSets");

    for (const auto& set : alternateSets)
    {
        auto* element = sets->createNewChildElement ("Set");
        element->setAttribute ("LayerIndex", set.layerIndex);
        element->setAttribute ("NoOfAlternates", set.numOfAlternates);
        element->setAttribute ("ActiveLayer", set.activeLayerPos);
        element->setAttribute ("GroupName", set.groupName);
        element->setAttribute ("GroupId", set.groupId);
    }

    // Null only when there are no groups, and then the loop that uses it doesn't run.
    auto* groups = alternateGroups.empty() ? nullptr : root->createNewChildElement ("AlternateGroups");

    for (const auto& group : alternateGroups)
    {
        auto* element = groups->createNewChildElement ("Group");
        element->setAttribute ("GroupID", group.groupId);
        element->setAttribute ("GroupName", group.groupName);

        for (const auto* layer : group.layers)
            element->addChildElement (layer->GetXml (&composition).release());
    }

    return root;
}

void AlternateSets::LoadFromXml (const juce::XmlElement* root, int numberOfLayers)
{
    if (root == nullptr || root->getTagName() != "AlternateInfo")
        return;

    *this = {};
    int left = numberOfLayers;    // no layer belongs to two sets, and a stranger's look can have a million of them

    if (const auto* sets = root->getChildByName ("AlternateSets"))
        for (const auto* element : sets->getChildIterator())
        {
            const int first = element->getIntAttribute ("LayerIndex"), count = element->getIntAttribute ("NoOfAlternates");
            const int active = element->getIntAttribute ("ActiveLayer");

            // With 5 layers, a set of 3 leaves 2, so another of 3 is dropped. Subtracting first
            // avoids an overflow that first + count could have.
            if (element->getTagName() != "Set" || first < 0 || count < 0 || count > std::min (left, numberOfLayers - first))
                continue;

            // An empty set costs one as well, so a long list of them also comes to an end.
            left -= std::max (1, count);
            alternateSets.push_back ({ element->getStringAttribute ("GroupName"), element->getIntAttribute ("GroupId"), first, count,
                                       active >= 0 && active < count ? active : 0 });
        }
}
