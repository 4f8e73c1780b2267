// What is fetched from the web one by one is kept in the catalog, for the next time.
#pragma once

#include <toolkit/toolkit.h>

// Of this folder in the catalog. Where a colleague has made that, he may be the only one who can write there: then it is the same folder
// of the user's own catalog.
juce::File folderForFetched (const juce::String& nameInCatalog);
