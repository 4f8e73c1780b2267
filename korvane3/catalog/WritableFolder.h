// Folders of the catalog that all volumes share.
#pragma once

#include <toolkit/toolkit.h>

// Where a colleague has made the catalog, he may be the only one who can write there. Then it is the same folder of the user's own catalog.
juce::File writableFolder (const juce::String& nameInCatalog);
