// Folders of the catalog that all volumes share. Where a colleague has made it, he may be the only one who can write there, or have put
// something else in the place of one.
#pragma once

#include <toolkit/toolkit.h>

bool canBeWrittenTo (const juce::File& folder);                       // false also for what isn't there

// This one, or the same folder of the user's own catalog.
juce::File writableFolder (const juce::String& nameInCatalog);
