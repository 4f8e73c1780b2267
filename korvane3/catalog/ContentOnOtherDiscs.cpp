/*
 * Loads the list into a map once and then only reads it, so lookups from several threads need no
 * lock.
 */
#include <korvane3/catalog/ContentOnOtherDiscs.h>
#include <kit/ProgramFolders.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/XmlNames.h>

KvContentDiscMap::KvContentDiscMap (const juce::File& list)
{
    if (const auto root = list.existsAsFile() ? xml::parseForeign (list) : nullptr)
        read (*root);
}

const KvContentDiscMap& KvContentDiscMap::GetInstance()
{
    // Read at the first call; later changes to the file show after a restart.
    static const KvContentDiscMap map (Utilities::getCurrentWorkingDirectory().getChildFile ("content_disc_map.xml"));
    return map;
}

void KvContentDiscMap::read (const juce::XmlElement& element)
{
    // For an id listed twice, the last entry wins: "AB1" and " ab1 " share the key "ab1".
    if (xml::hasTag (element, "contentInfo"))
        discs[xml::attribute (element, "contentId").trim().toLowerCase()] = xml::attribute (element, "discId").trim();

    for (const auto* child : element.getChildIterator())
        read (*child);
}

juce::String KvContentDiscMap::GetAppropDiscIdForCntnt (const juce::String& contentId) const
{
    const auto found = discs.empty() ? discs.end() : discs.find (contentId.toLowerCase());
    return found != discs.end() ? found->second : juce::String();
}

void KvContentDiscMap::SetAppropDiscIdForCntnt (KvBatchItems& items) const
{
    // Items that the list doesn't name, or names with an empty disc, keep their discId.
    for (auto* item : items)
        if (const auto disc = GetAppropDiscIdForCntnt (item->productData->getItemID()); disc.isNotEmpty())
            item->productData->discId = disc;
}
