/*
 * Moves through a tree of folders and prepares the list of what the open one holds. openFolder
 * keeps only an id, looked up in the tree at each use, and is empty at the top; itemsTogether
 * shows the items of the deepest folders in one list. getListing() fixes the queries from the
 * present state and returns a function that runs them later, so moving on meanwhile doesn't change
 * its result.
 */
#include <korvane3/products/cutouts/CutoutFolders.h>
#include <korvane3/catalog/LibraryListings.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/state/KvDataModel.h>
#include <kit/ProductNumbers.h>

using Node = FilterTreeDataModel;

// Null without a tree, or when the kept id is no longer in it, so callers have to test.
Node* CutoutFolders::getOpenFolder() const
{
    auto* top = filters.GetFolderRootNode();
    return openFolder && top != nullptr ? top->GetFilterPointer (*openFolder) : top;
}

bool CutoutFolders::open (int folder)
{
    auto* from = getOpenFolder();

    // Only folders below the open one can be opened, and not the open one itself.
    if (from == nullptr || from->filterId == folder || from->GetFilterPointer (folder) == nullptr)
        return false;

    openFolder = folder;
    itemsTogether = false;
    return true;
}

bool CutoutFolders::goUp()
{
    // The first step up from a joined list only splits it into folders again: the folder stays
    // open and false is returned. The flag is cleared in any case, even at another level.
    if (std::exchange (itemsTogether, false) && isDeepestLevel())
        return false;

    const auto* left = getOpenFolder();
    const auto* above = left != nullptr ? left->parent : nullptr;

    // The top is kept as an empty id, so a folder directly below it resets openFolder instead of
    // storing the root's id.
    if (above == nullptr || left == filters.GetFolderRootNode() || above == filters.GetFolderRootNode())
        openFolder.reset();
    else
        openFolder = above->filterId;

    return true;
}

bool CutoutFolders::isDeepestLevel() const
{
    const auto* folder = getOpenFolder();
    // Only the first child is looked at, and isLeaf() has to be asked before front(), which needs
    // a child.
    return folder != nullptr && ! folder->isLeaf() && folder->children.front()->isLeaf();
}

std::function<std::unique_ptr<KvBatchItems>()> CutoutFolders::getListing (const juce::String& searchText) const
{
    const auto& model = *KvDataModel::getInstance();
    const auto volume = model.getActiveVolume(), version = model.getActiveVolumeVersion(), category = model.getActiveCategory();
    const auto* folder = getOpenFolder();

    if (folder == nullptr)
        return [] { return std::make_unique<KvBatchItems>(); };

    std::vector<int> shown;

    for (const auto& child : folder->children)
        shown.push_back (child->filterId);

    // A leaf has no children to list, so it is searched for its own items.
    if (folder->isLeaf())
        shown.push_back (folder->filterId);

    // At the top each volume says which picture stands for a folder.
    const bool areFolders = ! folder->isLeaf() && ! (itemsTogether && isDeepestLevel());
    const bool isUnfilteredTop = areFolders && isAtTop() && searchText.isEmpty() && filters.GetSelectedFilterIds().empty();

    // When counted, each folder gives one row with its lowest identifier and its number of items;
    // otherwise each item gives a row. GROUP BY has to come last, after the conditions that
    // filters adds.
    const auto find = [&] (const std::vector<int>& filterIds, bool areCounted)
    {
        SqlStatement statement ("SELECT FilterId AS filterId, ");
        statement
            .add (areCounted ? SqlStatement ("min (itemIdentifier) AS itemIdentifier, count (*) AS count")
                             : SqlStatement ("itemIdentifier"))
            .text (" FROM FilterItemMap WHERE FilterId IN ")
            .values (filterIds)
            .text (" AND itemIdentifier IN (SELECT itemIdentifier FROM Keywords_Info_Table WHERE ")
            .add (KorvaneDB::ofVolume (volume, version))
            .text (")");
        filters.addConditions (statement, searchText);
        return areCounted ? statement.text (" GROUP BY FilterId") : statement;
    };

    // All three are built now because they need the filters and the search text; the function runs
    // only those it needs.
    const auto below = find (shown, areFolders && ! isUnfilteredTop), here = find ({ folder->filterId }, false), first = find (shown, true);

    return [=, mayBeHere = areFolders && ! isAtTop(), isSearch = searchText.isNotEmpty()]
    {
        auto matches = NewKorvaneDB::CTAFindItemIdentifiers (below);
        const bool areHere = mayBeHere && matches.empty();    // only another volume has folders below this one

        // Nothing was found in the folders below, so the folder's own items are listed, as items
        // and not as folders.
        if (areHere)
            matches = NewKorvaneDB::CTAFindItemIdentifiers (here);

        auto items = isSearch ? NewKorvaneDB::GetCTASearchContents (kCutoutia, volume, version, matches, areFolders && ! areHere)
                              : NewKorvaneDB::GetCTAContents (kCutoutia, volume, version, matches, category, areFolders && ! areHere,
                                                              isUnfilteredTop);

        if (isUnfilteredTop && items->isEmpty())    // its document doesn't say, or in other words
            items = NewKorvaneDB::GetCTAContents (kCutoutia, volume, version, NewKorvaneDB::CTAFindItemIdentifiers (first), category, true,
                                                  false);

        return items != nullptr ? std::move (items) : std::make_unique<KvBatchItems>();
    };
}
