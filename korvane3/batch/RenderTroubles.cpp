#include <korvane3/batch/RenderTroubles.h>

using juce::String;

// Items that share a reason are named together, where the reason names the item or else before it.
static juce::StringArray describe (const RenderTroubles& troubles)
{
    static constexpr auto names = "\x01";    // stands for them; no reason has it
    constexpr int mostNames = 4;
    std::vector<std::pair<String, juce::StringArray>> reasons;
    std::map<String, size_t> places;         // of thousands of items each can have a reason of its own

    for (auto& trouble : troubles)
    {
        const auto id = trouble.item->productData->getItemID();
        const auto text = trouble.reason.trim();
        const auto reason = id.isNotEmpty() && text.contains (id) ? text.replace (id, names) : names + (": " + text);
        const auto [place, isNew] = places.try_emplace (reason, reasons.size());

        if (isNew)
            reasons.push_back ({ reason, {} });

        reasons[place->second].second.add (id);
    }

    juce::StringArray lines;

    for (auto& [reason, ids] : reasons)
    {
        const int more = ids.size() - mostNames;
        const auto others = more > 0 ? " and " + String (more) + " more" : String();
        lines.add (reason.replace (names, ids.joinIntoString (", ", 0, mostNames) + others));
    }

    return lines;
}

static String countOf (const RenderTroubles& troubles, int numItems)
{
    return String (troubles.size()) + " of " + String (numItems) + " items can't be rendered:";
}

String tellTroubles (const RenderTroubles& troubles, int numItems)
{
    return countOf (troubles, numItems) + "\n\n" + describe (troubles).joinIntoString ("\n");
}

RenderTroublesDialog::RenderTroublesDialog (const RenderTroubles& troubles, int numItems) : TzDialog (TzDialogRender)
{
    body.setMessage (countOf (troubles, numItems));
    body.addListViewPortComponent (describe (troubles), true);
}
