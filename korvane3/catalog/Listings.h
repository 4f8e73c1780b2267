// The lists of catalog items that browsers show. Each item has a record of its line's own class, and neither settings nor
// images. Any thread; a list is never null.
#pragma once

#include <korvane3/data/queries/ItemQueries.h>
#include <korvane3/data/queries/KeywordQueries.h>
#include <korvane3/data/records/KvBatchItemDS.h>

namespace KorvaneDB
{
    // What of a volume is listed: ids; empty ones don't count.
    struct Selection
    {
        juce::String category, subCategory, thirdCategory;
        juce::String folder;    // fonts only: of an item or volume whose own items are listed
    };

    std::unique_ptr<KvBatchItems> listItems (ProductTypes, CatalogItems&);    // what was read, in its order

    // Without keywords: setKeywords adds them, as they change more often than they are shown.
    std::unique_ptr<KvBatchItems> getContents (ProductTypes, const juce::String& volume, const juce::String& version,
                                               const Selection& = {});
    void setKeywords (KvBatchItems&, const juce::String& volume, const juce::String& version);

    // A folder of sources in a category; without a folder the category names it.
    std::unique_ptr<KvBatchItems> getContentsOnFolderSet (ProductTypes, const juce::String& volume, const juce::String& version,
                                                          const juce::String& category, const juce::String& folder);

    // One item; without product data when the catalog doesn't have it.
    std::unique_ptr<KvBatchItemDS> getBatchItems (ProductTypes, const juce::String& volume, const juce::String& version,
                                                  const juce::String& itemId);

    // Search hits know little more than their numbers; SearchThread fills them. See getSQLForSearch for the words; without a
    // type every line takes part.
    std::unique_ptr<KvBatchItems> getContentsOnSearch (const juce::String& text, bool installedOnly, SearchInformation, ProductTypes,
                                                       const juce::String& volume, const juce::String& version);

    // Records of other items that an item refers to, such as its sounds: by number, in that order. Unknown ones are left out.
    std::vector<std::unique_ptr<KvProductData>> getRecords (const std::vector<int>& itemIdentifiers);
    std::unique_ptr<KvProductData> PopulateAudioContent (const juce::String& itemIdentifier);    // null: unknown
}
