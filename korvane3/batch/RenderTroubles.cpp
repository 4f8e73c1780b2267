#include <korvane3/batch/RenderTroubles.h>

using juce::String;

// One line for a reason that several items share.
static juce::StringArray describe (const RenderTroubles& troubles)
{
    constexpr int mostNames = 4;
    std::vector<std::pair<String, juce::StringArray>> reasons;

    for (auto& trouble : troubles)
    {
        const auto reason = trouble.reason.trim();
        auto found = std::find_if (reasons.begin(), reasons.end(), [&] (auto& known) { return known.first == reason; });

        if (found == reasons.end())
            found = reasons.insert (found, { reason, {} });

        found->second.add (trouble.item->productData->getItemID());
    }

    juce::StringArray lines;

    for (auto& [reason, names] : reasons)
    {
        const int more = names.size() - mostNames;
        const auto who = names.joinIntoString (", ", 0, mostNames) + (more > 0 ? " and " + String (more) + " more" : String());
        lines.add (names.size() == 1 && reason.contains (names[0]) ? reason : who + ": " + reason);
    }

    return lines;
}

RenderTroublesDialog::RenderTroublesDialog (const RenderTroubles& troubles, int numItems) : TzDialog (TzDialogRender)
{
    body.setMessage (String (troubles.size()) + " of " + String (numItems) + " items can't be rendered:");
    body.addListViewPortComponent (describe (troubles));
}
