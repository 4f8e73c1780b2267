/*
 * Turns a record into a batch item of the given line, with the entry's id as both its ID and its
 * name.
 */
#include <korvane3/data/records/ParentEntry.h>
#include <kit/ProductNumbers.h>

std::unique_ptr<KvBatchItemDS> ParentEntry::make (ProductTypes line, std::unique_ptr<KvProductData> record)
{
    const auto name = ProductNames::getProductNameOnProductType (line);
    record->setProductProperties (line, name, name);
    record->itemId = record->itemName = id;

    auto item = std::make_unique<KvBatchItemDS>();
    item->productData = std::move (record);
    return item;
}
