// Describes what can be installed: from a volume's catalog document, from a package of templates, or from the catalog. Any thread.
#pragma once

#include <korvane3/data/queries/CatalogRecords.h>

// The volume, or collection of volumes, that the document belongs to. Nothing when it describes none.
std::optional<ProductDetail> describeVolume (const juce::File& catalogDocument);

// A package names itself; nothing when it can't be read. Its disc id is its own name.
std::optional<ProductDetail> describePackage (const juce::File& package);

// A volume of the catalog, as a disc would describe it.
ProductDetail CreateProductDetailData (const juce::String& volume, const juce::String& version);

// Some early editions have sources in a form that no renderer reads.
