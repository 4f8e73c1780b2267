// Volumes whose items lie in sets, as those of Animbench do from the second one on: what a browser shows of them when the user
// opens a set and goes back. A set holds elements, other sets, and the entry, loop and exit of its animation. The operations
// without a volume take the active one, on the message thread; the others serve any thread.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>

namespace NewKorvaneDB
{
    // The top of a volume. Here and below only items that carry a filter are shown: one of these, or any of the volume's.
    std::unique_ptr<KvBatchItems> GetABK2Contents (const juce::String& volume, const juce::String& version,
                                                   const std::vector<int>& filters = {});

    enum SetView : int
    {
        kElements            = 0,
        kParts               = 1,    // entry, loop and exit
        kElementsOrElseParts = 2,
        // These sets and all within them that hold elements themselves, in one list. Set -1: those of the whole volume.
        kSetsOfElements      = 3
    };

    // The first three open the last of the sets, with the sets in it or without. Null: nothing to show.
    std::unique_ptr<KvBatchItems> GetPlayItemListOnABK2FoldrClick (const std::vector<int>& sets, SetView, bool withSets);

    std::unique_ptr<KvBatchItemDS> GetParentAbk2Data (int element);    // the set that holds it; null at the top of a volume

    // The entry, loop and exit of a set.
    std::unique_ptr<KvBatchItems> GetContentSpecificDtls (const juce::String& setId, const juce::String& volume,
                                                          const juce::String& version);

    // Pages of the active volume that show items of one kind only, and the names of an item's vector files
    std::unique_ptr<KvBatchItems> GetContentsForVctrTab (const std::vector<int>& filters = {});
    std::unique_ptr<KvBatchItems> GetContentsForExtrTab();
    juce::StringArray GetVctrNameOnItemIdentifier (int itemIdentifier);
}
