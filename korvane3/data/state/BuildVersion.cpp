#include <korvane3/data/state/BuildVersion.h>
#include <korvane3/data/queries/ProductQueries.h>

static auto partsOf (const juce::String& text)
{
    const auto build = text.fromFirstOccurrenceOf ("Build", false, true);
    const auto letter = build.fromFirstOccurrenceOf ("_", false, false).trim().toLowerCase();
    return std::tuple (text.upToFirstOccurrenceOf ("Build", false, true).getDoubleValue(), build.getIntValue(), letter.getLastCharacter());
}

bool Utilities::IsVersionCompatible (const juce::String& required, const juce::String& available)
{
    return partsOf (required) <= partsOf (available.isNotEmpty() ? available : KorvaneDB::GetCurrentKorvaneBuildVersion());
}
