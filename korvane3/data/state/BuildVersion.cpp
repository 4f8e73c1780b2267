/*
 * Lets VersionOrder parse and compare both version texts, so a required version equal to the
 * available one passes.
 */
#include <korvane3/data/state/BuildVersion.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <markuporders/VersionOrder.h>

bool Utilities::IsVersionCompatible (const juce::String& required, const juce::String& available)
{
    return VersionOrder (required) <= VersionOrder (available.isNotEmpty() ? available : KorvaneDB::GetCurrentKorvaneBuildVersion());
}
