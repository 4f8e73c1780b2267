#include <korvane3/catalog/import/FilterTreeWriter.h>
#include <korvane3/catalog/import/FilterWriter.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/state/ProductLine.h>
#include <markupscan/ForeignXml.h>

using juce::String;

static constexpr size_t foldersOfCutouts = 3;    // an item's first filters are the path to its folder

const CatalogTraits& FilterWriter::rules() const    { return ProductLine::of (document.product.type).catalog; }
bool FilterWriter::usesTree() const                 { return rules().filterTree || document.product.downloadable; }

bool FilterWriter::write (const juce::XmlElement* filterTree, int volumeIdentifier, int firstItem)
{
    CTAFilterTableUpdater updater (document.product.id, document.volume.name);

    if (filterTree != nullptr && ! updater.add (*filterTree))
        return false;

    if (usesTree())
        loadTree();
    else if (! addPlainFilters (volumeIdentifier))
        return false;

    for (int item = firstItem; const auto& content : document.items)
    {
        const bool hasFolders = rules().foldersAreFilters && ! document.product.downloadable;
        const auto folders = hasFolders ? findFolders (content) : Identifiers();

        for (size_t i = 0; i < content.filters.size(); ++i)
        {
            // By its name alone there is no telling which folder is meant.
            if (rules().foldersAreFilters && document.product.downloadable && i < foldersOfCutouts)
                continue;

            const auto& [name, relevance] = content.filters[i];
            const auto& known = hasFolders && i < foldersOfCutouts ? folders : filters;

            if (const auto filter = known.find (usesTree() ? updater.nameInTable (name).toLowerCase() : name); filter != known.end())
                if (! KorvaneDB::execute ("INSERT INTO FilterItemMap VALUES (?, ?, ?)", item, filter->second, relevance))
                    return false;
        }

        ++item;
    }

    return true;
}

// Each volume has filters of its own, also where another volume has some of the same name.
bool FilterWriter::addPlainFilters (int volumeIdentifier)
{
    int id = KorvaneDB::integerOf (SqlStatement ("SELECT max (Id) FROM Filter"));

    for (const auto& item : document.items)
        for (const auto& filter : item.filters)
            if (filters.emplace (filter.first, id + 1).second
                 && ! (KorvaneDB::execute ("INSERT INTO Filter VALUES (?, ?)", ++id, filter.first)
                        && KorvaneDB::execute ("INSERT INTO VolumeFilters VALUES (?, ?)", volumeIdentifier, id)))
                return false;

    return true;
}

void FilterWriter::loadTree()
{
    std::map<int, std::vector<Node>> byParent;

    for (const auto row : KorvaneDB::select ("SELECT filterId, parentId, filterName FROM ctaFilter WHERE productName = ? ORDER BY rowid",
                                             document.product.id))
    {
        byParent[row.integer (1)].push_back ({ row.text (2), row.integer (0), {} });
        filters[row.text (2).toLowerCase()] = row.integer (0);
    }

    const std::function<std::vector<Node> (int, int)> childrenOf = [&] (int parent, int level)
    {
        auto children = std::exchange (byParent[parent], {});    // taken once, so that a damaged table ends

        for (auto& child : children)
            if (level < xml::deepestForeignNesting)
                child.children = childrenOf (child.id, level + 1);

        return children;
    };

    tree = childrenOf (0, 1);
}

const FilterWriter::Node* FilterWriter::find (std::span<const Node> siblings, const String& name, std::span<const Node>& foundAmong)
{
    for (size_t i = 0; i < siblings.size(); ++i)
    {
        if (siblings[i].name.equalsIgnoreCase (name))
        {
            foundAmong = siblings.subspan (i);
            return &siblings[i];
        }

        if (auto* below = find (siblings[i].children, name, foundAmong))
            return below;
    }

    return nullptr;
}

// The names of folders are unique only on their path.
FilterWriter::Identifiers FilterWriter::findFolders (const CatalogItem& item) const
{
    Identifiers folders;
    std::span<const Node> from (tree);

    for (size_t i = 0; i < std::min (item.filters.size(), foldersOfCutouts); ++i)
        if (auto* folder = find (from, item.filters[i].first, from))
            folders[item.filters[i].first.toLowerCase()] = folder->id;

    return folders.size() == foldersOfCutouts ? folders : Identifiers();
}

bool FilterWriter::writeForTemplates (const juce::XmlElement* filterTree)
{
    const auto& volume = document.volume.name;
    std::map<String, int> items;

    if (filterTree != nullptr && ! CTAFilterTableUpdater (document.product.id, volume).add (*filterTree))
        return false;

    for (const auto row : KorvaneDB::select ("SELECT filterId, filterName FROM ctaFilter WHERE instr (volumeName, ?) > 0 ORDER BY rowid",
                                             volume))
        filters[row.text (1).toLowerCase()] = row.integer (0);

    for (const auto row : KorvaneDB::select ("SELECT itemId, itemIdentifier FROM Tz_Download_Contents WHERE VID = ? AND VType = ? ORDER BY "
                                             "rowid",
                                             volume, document.product.id))
        items[row.text (0)] = row.integer (1);

    for (const auto& content : document.items)
        for (const auto& filter : content.filters)
        {
            const auto item = items.find (content.id());
            const auto known = filters.find (filter.first.toLowerCase());

            if (item != items.end() && known != filters.end()
                 && ! KorvaneDB::execute ("INSERT INTO Tz_FilterItemMap VALUES (?, ?, 0, ?, ?)", item->second, known->second, volume,
                                          document.product.id))
                return false;
        }

    return true;
}
