/*
 * Sorts five items that were added out of order and compares their ids as one string.
 */
#include <korvane3/catalog/ItemsOfSeveralLines.h>
#include <korvane3/data/tests/TestLine.h>
#include <kit/ProductNumbers.h>
#include <testkit/TestKit.h>

TEST (KvFacadeUtils, SortsByLineAndDisc)
{
    KvBatchItems items;
    // Has no product data, so it shows as "-" and belongs at the end.
    items.add (new KvBatchItemDS());

    for (const auto& [id, type, disc] : { std::tuple ("c", kSlidewisps, 1), { "b", kSwoopets, 2 }, { "a", kSwoopets, 1 },
                                          { "d", kSlidewisps, 1 } })
        items.add (makeItem (id, type))->productData->discNumber = disc;

    KvFacadeUtils::sortBatchItems (items);
    juce::String order;

    for (const auto* item : items)
        order << (item->productData != nullptr ? item->productData->getItemID() : "-");

    // c and d are equal and keep their order.
    EXPECT_EQ (order, "abcd-");
}
