#include <korvane3/products/cutouts/CutoutiaBrowserController.h>
#include <korvane3/browser/library/RUITreeView.h>
#include <korvane3/catalog/LibraryListings.h>
#include <korvane3/data/CatalogSql.h>
#include <korvane3/data/KvDataModel.h>
#include <kit/KvEventHandler.h>

using juce::String;

static KvDataModel& model()    { return *KvDataModel::getInstance(); }

std::unique_ptr<FilterTree> CutoutiaBrowserController::newFilterTree()    { return std::make_unique<RUITreeView> (filters); }

//---- Folders

void CutoutiaBrowserController::openFolder (int filterId)
{
    folder = filterId;
    KvEventHandler::getInstance()->handleEvent (Event::categoryChosen);
}

// A folder with nothing but one folder in it is passed over, on both ways.
static const FilterTreeDataModel& skipDown (const FilterTreeDataModel& node)    { return node.children.size() == 1 ? skipDown (*node.children.front()) : node; }

std::function<void()> CutoutiaBrowserController::getWayUp()
{
    auto* root = filters->GetFolderRootNode();
    const auto* open = root != nullptr && folder != 0 ? root->GetFilterPointer (folder) : nullptr;

    if (open == nullptr || open == root)
        return {};

    const auto* parent = open->parent;

    while (parent != root && parent->children.size() == 1)
        parent = parent->parent;

    return [this, id = parent == root ? 0 : parent->filterId] { openFolder (id); };
}

// Other lines have filters of the same numbers.
static SqlStatement& inVolume (SqlStatement& statement, const std::vector<int>& folders)
{
    return statement.text (" FROM FilterItemMap WHERE FilterId IN ").values (folders)
                    .text (" AND itemIdentifier IN (SELECT itemIdentifier FROM Products_Data_Table WHERE ")
                    .add (KorvaneDB::inContentsOf (KorvaneDB::ofVolume (model().getActiveVolume(), model().getActiveVolumeVersion()))).text (")");
}

static std::unique_ptr<KvBatchItems> list (const SqlStatement& statement, bool areFolders, bool isTop)
{
    return NewKorvaneDB::GetCTAContents (kCutoutia, model().getActiveVolume(), model().getActiveVolumeVersion(), NewKorvaneDB::CTAFindItemIdentifiers (statement),
                                         model().getActiveCategory(), areFolders, isTop);
}

std::unique_ptr<KvBatchItems> CutoutiaBrowserController::listFolder (int filterId) const
{
    SqlStatement statement ("SELECT itemIdentifier, FilterId AS filterId, 0 AS count");
    return list (inVolume (statement, { filterId }), false, false);
}

// Each folder is shown by one of its items. At the top the volume says by which.
std::unique_ptr<KvBatchItems> CutoutiaBrowserController::listFolders (const FilterTreeDataModel& parent) const
{
    const bool isTop = parent.parent == nullptr || parent.parent->parent == nullptr;
    auto statement = isTop ? SqlStatement ("SELECT itemIdentifier, FilterId AS filterId, 0 AS count")
                           : SqlStatement ("SELECT min (itemIdentifier) AS itemIdentifier, FilterId AS filterId, count (*) AS count");
    std::vector<int> ids;

    for (const auto& child : parent.children)
        ids.push_back (child->filterId);

    inVolume (statement, ids);
    auto folders = list (isTop ? statement : statement.text (" GROUP BY FilterId"), true, isTop);

    for (auto* item : *folders)
        for (const auto& child : parent.children)
            if (child->filterId == item->productData->filterId)
                item->productData->itemName = child->GetDisplayName();

    return folders;
}

std::unique_ptr<KvBatchItems> CutoutiaBrowserController::PrdctFilterSelectionChanged (ProductTypes, const std::vector<int>& ticked)
{
    if (std::exchange (volume, model().getActiveVolume()) != volume)
        folder = 0;

    if (! ticked.empty())
    {
        auto found = filters->GetContentsForSelectedFilters (model().getActiveCategory());

        for (int i = found->size(); --i >= 0;)
            if ((*found)[i]->productData->volumeName != volume)
                found->remove (i);

        return found;
    }

    auto* root = filters->GetFolderRootNode();

    if (root == nullptr || root->isLeaf())
        return K4BaseProductBrowserController::PrdctFilterSelectionChanged (kCutoutia, {});

    const auto* chosen = folder != 0 ? root->GetFilterPointer (folder) : nullptr;
    const auto& open = chosen != nullptr ? skipDown (*chosen) : *root;
    return open.isLeaf() ? listFolder (open.filterId) : listFolders (open);
}
