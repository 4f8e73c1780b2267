/*
 * Builds a tree of ItemData as the parser enters and leaves elements, with open as the path of
 * elements not yet closed.
 */
#include <markuporders/K3ItemParser.h>

ProcedureStatus K3ItemParser::ProcessElement (const juce::String& parentTag, const juce::String& tag, int numAttributes, ElementType)
{
    if (parentTag.isEmpty() || tag.isEmpty())    // the root, or a text
        return ProcedureStatus::Success;

    // Growing _subItems may move earlier siblings, but those are closed by then, so no pointer in
    // open goes stale.
    auto& item = parentTag.equalsIgnoreCase ("Item") && ! open.empty() ? open.back()->_subItems.emplace_back() : items.emplace_back();
    open.push_back (&item);

    for (int i = 0; i < numAttributes; ++i)
        item.setAttribute (GetAttributeName (i), GetAttributeValue (i));

    return ProcedureStatus::Success;
}

void K3ItemParser::ExitElement (const juce::String&, const juce::String& tag)
{
    if (tag.isNotEmpty())
        open.pop_back();
}

std::vector<ItemData> K3ItemParser::GetItemsData()
{
    auto taken = std::exchange (items, {});
    return { std::make_move_iterator (taken.begin()), std::make_move_iterator (taken.end()) };
}
