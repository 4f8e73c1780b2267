/*
 * Answers the event that asks for a product's row to be brought into view. The search runs depth
 * first from the model's root row and covers just the rows that exist by then; nothing is opened
 * for it.
 */
#include <korvane3/browser/tree/TreeSection.h>
#include <korvane3/data/state/KvDataModel.h>
#include <kit/KvEventHandler.h>

static KvProductTreeItem* findProduct (KvMyTreeViewItem& top, ProductTypes type)
{
    auto* row = dynamic_cast<KvProductTreeItem*> (&top);

    if (row == nullptr || row->productType == type)
        return row;

    // A section's lines hang in its nested tree, not among its sub items, so the search goes on
    // there.
    if (auto* section = row->getSection())
        return findProduct (*section->GetRootItem(), type);

    for (int i = 0; i < row->getNumSubItems(); ++i)
        if (auto* found = findProduct (*row->getSubItem (i), type))
            return found;

    return nullptr;
}

static void scrollTo (ProductTypes type)
{
    auto* root = KvDataModel::getInstance()->getRootItem();

    if (auto* row = root != nullptr ? findProduct (*root, type) : nullptr; row != nullptr && row->getOwnerView() != nullptr)
        row->getOwnerView()->scrollToKeepItemVisible (row);
}

static const EventActions actions { { Event::scrollTreeToProduct,
                                      [] (EventData type) { scrollTo ((ProductTypes) type.valueOr<int> (kNoProductType)); } } };
