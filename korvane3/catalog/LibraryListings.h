// Lists of items for the browsers that narrow a line's volumes by filters. Like the listings of KorvaneDB, each item has a record
// of its line's own class. Any thread; a list is never null unless it says so.
#pragma once

#include <korvane3/catalog/Listings.h>

namespace NewKorvaneDB
{
    // A volume's items, or those of several volumes: their versions by name, as GetInstalledVolumesOnProductType gives them. Filters:
    // the item carries one of them. Empty arguments don't count. The first song of each version comes twice, as its head too.
    std::unique_ptr<KvBatchItems> GetContents (ProductTypes, const juce::StringPairArray& versions, const std::vector<int>& filters = {},
                                               const juce::String& category = {}, const juce::String& itemId = {});
    std::unique_ptr<KvBatchItems> GetContents (ProductTypes, const juce::String& volume, const juce::String& version,
                                               const std::vector<int>& filters = {},
                                               const juce::String& category = {}, const juce::String& itemId = {});

    // What the filter tree's statements find: columns "itemIdentifier", "filterId" and, for folders, "count". Numbers below 1 aren't items.
    struct FilterMatch { int filterId = 0, count = 0; };
    using FilterMatches = std::map<int, FilterMatch>;                                     // by item
    std::vector<int> FindItemIdentifiersOnSelFilters (const SqlStatement&);               // in the statement's order
    FilterMatches CTAFindItemIdentifiers (const SqlStatement&);

    // These items, as far as they are in the category. Songs keep the order in which they are given. Without versions of volumes
    // every installed one takes part.
    std::unique_ptr<KvBatchItems> GetContentsOnSelFilters (ProductTypes, const std::vector<int>& items, const juce::String& category = {},
                                                           const juce::StringPairArray& versions = {});

    // Photo cut-outs, whose folders are filters. At the top of a tree without ticks the matches are all items of each folder, and
    // those that stand for it are listed.
    std::unique_ptr<KvBatchItems> GetCTAContents (ProductTypes, const juce::String& volume, const juce::String& version,
                                                  const FilterMatches&,
                                                  const juce::String& category, bool areFolders, bool isUnfilteredTop);

    // Search hits, to be completed by SearchThread. Null: none.
    std::unique_ptr<KvBatchItems> GetCTASearchContents (ProductTypes, const juce::String& volume, const juce::String& version,
                                                        const FilterMatches&,
                                                        bool areFolders);

    // The texture with this file id, when a volume that the user has holds it; else null.
    std::unique_ptr<KvProductData> GetProductDataOnFileUniqueId (const juce::String& fileId);
    bool IsUniqueTexture (const KvProductData&);
}
