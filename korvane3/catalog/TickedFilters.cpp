/*
 * Turns the ticks in a filter tree into groups of filter numbers, and these into SQL conditions
 * that select items. The tree is rebuilt from the installed volumes and takes over the state of
 * the old one. Listings and searches both go through addConditions(), so a search also respects
 * the ticks. What reads the items is returned as a function that holds copies of all it needs, so
 * it can run on another thread while the ticks change.
 */
#include <korvane3/catalog/LibraryListings.h>
#include <korvane3/catalog/TickedFilters.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/KeywordQueries.h>
#include <korvane3/data/queries/LibraryQueries.h>

using juce::String;
using Node = FilterTreeDataModel;

// Compares numbers, names and structure, with children in the same order. Ticks and open branches
// don't count, so they can't make a tree look new.
static bool isSame (const Node* a, const Node* b)
{
    if (a == nullptr || b == nullptr)
        return a == b;

    return a->filterId == b->filterId && a->GetDisplayName() == b->GetDisplayName() && a->isUnique == b->isUnique
            && std::equal (a->children.begin(), a->children.end(), b->children.begin(), b->children.end(),
                           [] (auto& x, auto& y) { return isSame (x.get(), y.get()); });
}

bool CTAFilterData::CreateFilterTree()
{
    auto now = Node::CreateFilterTree (line, NewKorvaneDB::GetInstalledVolumesOnProductType (line, false).getAllKeys());

    // The old tree stays in place here, and with it the nodes that others may point to.
    if (isSame (tree.get(), now.get()))
        return false;

    if (tree != nullptr && now != nullptr)
    {
        // State is carried over by filterId; among old nodes with the same number the first one
        // visited counts. This must be done before the old tree is replaced, as the map points
        // into it.
        std::map<int, const Node*> before;
        tree->visit ([&] (const Node& node) { before.try_emplace (node.filterId, &node); });
        now->visit ([&] (Node& node)
        {
            if (const auto old = before.find (node.filterId); old != before.end())
            {
                node.isSelected = old->second->isSelected;
                node.isOpen = old->second->isOpen;
                node.isEnabled = old->second->isEnabled;
            }
        });
    }

    tree = std::move (now);
    return true;
}

//---- Ticks

// Also those that have others below them: in another volume they may have none, and items.
static void addWithAllBelow (const Node& node, std::vector<const Node*>& nodes)
{
    nodes.push_back (&node);

    for (const auto& child : node.children)
        addWithAllBelow (*child, nodes);
}

static void addSelected (const Node& parent, std::vector<const Node*>& selected)
{
    for (const auto& node : parent.children)
    {
        if (node->isSelected && node->GetEnableState())
        {
            // "All" has to be the first child, as it stands for its siblings from index 1 on. With
            // All, A and B, and B1 below B, a tick on All gives A, B and B1.
            if (! node->isForAll())
                selected.push_back (node.get());
            else
                for (size_t i = 1; i < parent.children.size(); ++i)
                    addWithAllBelow (*parent.children[i], selected);
        }

        addSelected (*node, selected);
    }
}

std::vector<int> CTAFilterData::GetSelectedFilterIds() const
{
    std::vector<int> ids;

    for (const auto& group : PrepareFiltersList())
        ids.insert (ids.end(), group.begin(), group.end());

    return ids;
}

// Filters that stand among the categories belong together, and all do where an item can have only one.
static const Node* categoryOf (const Node* filter, const Node& root)
{
    if (root.isUnique || filter->parent == &root)
        return &root;

    // Climbs to the ancestor directly below the root: for root, Genre, Rock, Punk, the category of
    // Punk is Genre. The filter must lie below this root, or the climb wouldn't end there.
    while (filter->parent != &root)
        filter = filter->parent;

    return filter;
}

std::vector<std::vector<int>> CTAFilterData::PrepareFiltersList() const
{
    std::vector<const Node*> selected;
    std::vector<std::vector<int>> groups;
    const Node* category = nullptr;

    if (const auto* root = GetFilterRootNode())
    {
        addSelected (*root, selected);

        for (const auto* filter : selected)
        {
            // A group begins where the category differs from that of the filter before. `category`
            // starts as null, so the first filter opens one and back() has something to return.
            // Ticks x1 and x2 in X and y1 in Y give {x1, x2} and {y1}.
            if (const auto* last = std::exchange (category, categoryOf (filter, *root)); last != category)
                groups.emplace_back();

            groups.back().push_back (filter->filterId);
        }
    }

    return groups;
}

//---- Items

// The map has plain filters of other lines under the same numbers, so each statement names the product or volume as well.
void CTAFilterData::addConditions (SqlStatement& statement, const String& searchText) const
{
    // One subquery for each group: {3, 4} and {9} leave items that have 3 or 4, and also 9.
    // Without ticks nothing is added.
    for (const auto& group : PrepareFiltersList())
        statement.text (" AND itemIdentifier IN (SELECT itemIdentifier FROM FilterItemMap WHERE FilterId IN ").values (group).text (")");

    if (const auto word = searchText.unquoted().trim(); word.isNotEmpty())
        statement.text (" AND (itemIdentifier IN (SELECT itemIdentifier FROM Keywords_Info_Table WHERE productIdentifier = ? AND ", line)
            .add (searchText.isQuotedString() ? KorvaneDB::sqlForQuotedKeys (word) : KorvaneDB::sqlForUnQuotedKeys (word))
            .text (") OR itemIdentifier IN (SELECT itemIdentifier FROM FilterItemMap WHERE FilterId IN ")
            .values (findNamed (word))
            .text ("))");
}

static std::unique_ptr<KvBatchItems> withKeywords (ProductTypes line, std::unique_ptr<KvBatchItems> items)
{
    std::unordered_map<int, String> keywords;

    for (const auto row : KorvaneDB::select ("SELECT itemIdentifier, keywords FROM Keywords_Info_Table WHERE productIdentifier = ?", line))
        keywords[row.integer (0)] = row.text (1);

    // An item without a row gets empty keywords. Each item must have its productData.
    for (auto* item : *items)
        item->productData->keywords = keywords[item->productData->itemIdentifier];

    return items;
}

std::function<std::unique_ptr<KvBatchItems>()> CTAFilterData::list (const String& searchText, const String& category) const
{
    SqlStatement statement ("SELECT itemIdentifier FROM Keywords_Info_Table WHERE productIdentifier = ?", line);
    addConditions (statement, searchText);
    statement.text (" ORDER BY ");

    // How well an item fits the last category with ticks.
    if (const auto groups = PrepareFiltersList(); ! groups.empty())
        statement.text ("(SELECT min (relevance) FROM FilterItemMap map WHERE map.itemIdentifier = Keywords_Info_Table.itemIdentifier AND "
                        "+FilterId IN ")
                 .values (groups.back()).text ("), ");

    // The lowest relevance comes first: an item with 2 and 5 among the ticked filters counts as 2.
    // The number settles ties, so the order is fixed.
    statement.text ("itemIdentifier");
    // The volumes are asked for now, and the statement has the ticks of this moment. Nothing
    // refers to this object, which may change or go before the function runs.
    return [of = line, category, statement, volumes = NewKorvaneDB::GetInstalledVolumesOnProductType (line, false)]
    {
        const auto found = NewKorvaneDB::FindItemIdentifiersOnSelFilters (statement);
        return withKeywords (of, NewKorvaneDB::GetContentsOnSelFilters (of, found, category, volumes));
    };
}

std::function<std::unique_ptr<KvBatchItems>()> CTAFilterData::getListing (const String& category) const
{
    if (! GetSelectedFilterIds().empty())
        return list ({}, category);

    return [of = line, category, volumes = NewKorvaneDB::GetInstalledVolumesOnProductType (line, false)]
    {
        return withKeywords (of, NewKorvaneDB::GetContents (of, volumes, {}, category));
    };
}

std::unique_ptr<KvBatchItems> CTAFilterData::CTASearchWord (const String& text) const    { return list (text, {})(); }

std::vector<int> CTAFilterData::findNamed (const String& name) const
{
    // A set, as a filter can be met more than once, through both roots or below another match.
    std::set<int> ids;

    for (auto* root : { GetFolderRootNode(), GetFilterRootNode() })
        if (root != nullptr)
            root->visit ([&] (Node& node)
            {
                if (node.GetDisplayName().equalsIgnoreCase (name) && &node != root)
                    node.visit ([&] (const Node& n) { ids.insert (n.filterId); });
            });

    return { ids.begin(), ids.end() };
}
