// Turns the description of a volume into jobs for the install thread.
#pragma once

#include <korvane3/data/InstallRecords.h>

// `library`: the collection that the volume is installed from, if any.
CatalogManagerData PopulateCatalogManagerData (const ProductDetail&, const juce::String& installPath, const ProductDetail* library = nullptr);
