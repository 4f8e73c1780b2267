#include <korvane3/catalog/FilterNode.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/state/ProductLine.h>
#include <markupscan/ForeignXml.h>

using juce::String;
using Node = FilterTreeDataModel;

bool Node::GetEnableState() const
{
    if (parent == nullptr)
        return true;

    const auto& first = *parent->children.front();
    return isEnabled && parent->GetEnableState() && (this == &first || ! (first.isForAll() && first.isSelected));
}

Node* Node::GetFilterPointer (int id)
{
    if (filterId == id)
        return this;

    for (auto& child : children)
        if (auto* found = child->GetFilterPointer (id))
            return found;

    return nullptr;
}

// A volume may bring a set of another name, which takes the place of no other. Volumes share those that are shown under one name, whatever
// the first of them calls them.
static Node* findSet (const Node& root, const juce::StringArray& names, size_t usualPlace)
{
    for (const auto name : { &Node::displayName, &Node::filterName })
        for (auto& set : root.children)
            if (names.contains ((*set.*name).trim(), true))
                return set.get();

    return root.children.empty() ? nullptr : root.children[std::min (usualPlace, root.children.size() - 1)].get();
}

Node* Node::GetFolderRootNode() const    { return findSet (*this, { "Folders" }, 0); }
Node* Node::GetFilterRootNode() const    { return findSet (*this, { "Filter", "Filters" }, 1); }

// A filter that several volumes share names them all.
static bool isOfAny (const juce::StringArray& volumes, const String& names)
{
    const auto list = ", " + names + ", ";
    return std::any_of (volumes.begin(), volumes.end(), [&] (auto& volume) { return list.containsIgnoreCase (", " + volume + ", "); });
}

// Below the categories, which keep their order.
static void sort (Node& category)
{
    std::stable_sort (category.children.begin(), category.children.end(), [] (const auto& a, const auto& b)
    {
        return std::pair (! a->isForAll(), a->GetDisplayName()) < std::pair (! b->isForAll(), b->GetDisplayName());
    });

    for (auto& child : category.children)
        sort (*child);
}

// Where folders are filters as well, these keep their order. But another volume may have put some before the one that stands for all.
static void putAllFirst (Node& category)
{
    std::stable_partition (category.children.begin(), category.children.end(), [] (auto& filter) { return filter->isForAll(); });

    for (auto& child : category.children)
        putAllFirst (*child);
}

std::unique_ptr<Node> Node::CreateFilterTree (ProductTypes line, const juce::StringArray& volumes)
{
    auto root = std::make_unique<Node>();
    std::map<int, Node*> nodes { { 0, root.get() } };

    for (const auto row : KorvaneDB::select ("SELECT filterId, parentId, filterName, displayName, isUnique, volumeName FROM ctaFilter "
                                             "WHERE productName = ? ORDER BY rowid", ProductNames::getProductNameOnProductType (line)))
    {
        const auto parent = nodes.find (row.integer (1));    // its row comes first

        if (parent == nodes.end() || ! isOfAny (volumes, row.text (5)) || parent->second->GetLevel() > xml::deepestForeignNesting)
            continue;

        auto node = std::make_unique<Node>();
        node->filterId = row.integer (0);
        node->filterName = row.text (2);
        node->displayName = row.text (3);
        node->isUnique = row.flag (4);
        node->parent = parent->second;

        if (nodes.emplace (node->filterId, node.get()).second)
            parent->second->children.push_back (std::move (node));
    }

    if (root->children.empty())
        return {};

    for (auto& category : root->GetFilterRootNode()->children)
        ProductLine::of (line).catalog.foldersAreFilters ? putAllFirst (*category) : sort (*category);

    return root;
}
