// Folders of the catalog that all volumes share. Where a colleague has made it, he may be the only one who can write there, or have put
// something else in the place of one.
#pragma once

#include <toolkit/toolkit.h>

bool canBeWrittenTo (const juce::File& folder);                       // false also for what isn't there

// The folder itself, or the first one above it. A link that leads nowhere is there, too: nothing can be made in its place.
juce::File findFirstThere (const juce::File& folder);

// This one, or the same folder of the user's own catalog.
juce::File writableFolder (const juce::String& nameInCatalog);

// The shared one, or that of the user's own. Neither needs to be there.
juce::File writableFolder (const juce::File& shared, const juce::File& own);
