// What a package says about its items, in its settings document.
#pragma once

#include <korvane3/data/records/TzSettingsProductData.h>

// An id that the document doesn't have gives an empty record, a document that can't be read none. The last package that was asked for stays
// read until the window gets to its next event: whole folders are asked for at once, and the document can be large. Any thread.
std::optional<TzSettingsProductData> findPackageSettings (const juce::File& package, const juce::String& itemId);
