// A downloaded volume can come in several packs, of which each brings a category. Only the order tells which one has brought an item: a
// free sampler can list the same ones, and a stranger's pack can have categories of the same names.
#pragma once

#include <korvane3/catalog/import/CatalogDocument.h>
#include <kit/database/SqlStatement.h>

struct ItemOfPacks
{
    juce::String id;
    enum { earlierPack, thisPack, laterPack } cameWith;
};

// All that the catalog has of these volumes, in its order. As at the question whether a pack is new, its first category tells from where on
// it is there itself, if it is. `volumes`: a condition on their volumeIdentifier.
std::vector<ItemOfPacks> findPacksOfItems (const CatalogDocument& pack, const SqlStatement& volumes);
