// Turns the description of a volume into jobs for the install thread.
#pragma once

#include <korvane3/data/queries/InstallRecords.h>

// `library`: the collection that the volume is installed from, if any.
CatalogManagerData PopulateCatalogManagerData (const ProductDetail&, const juce::String& installPath,
                                               const ProductDetail* library = nullptr);

// The discs that hold the sources of installed volumes, in the order in which the user is asked for them.
std::vector<CatalogManagerData> PopulateSourceCatalogData (const std::vector<CatalogManagerData>& volumes, ProductTypes);

// Where the sources of an animation volume go that a disc holds in this folder.
juce::String folderForSources (const juce::String& volumeFolder, const juce::String& discId, const juce::String& folder);

// Whether another disc has brought a part of that folder already.
bool isOnSharedDiscToo (const juce::String& discId, const juce::String& folder);
