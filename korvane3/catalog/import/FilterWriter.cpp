/*
 * Links the items of a document with the numbers of their filters. write() and writeForTemplates()
 * first have the updater merge the filter document, if there is one, then fill `filters` with a
 * number for each name, and at last go through the items and insert a row for each name that is
 * found. The updater has to come first, because take() and loadTree() ask it which filters are the
 * volume's own. For lines whose folders are filters, findFolders() looks up the start of an item's
 * list by its path in `tree` instead of by name alone.
 */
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
    if (filterTree != nullptr && ! updater.add (*filterTree))
        return false;

    if (usesTree())
        loadTree();
    else if (! addPlainFilters (volumeIdentifier))
        return false;

    // Items are numbered by counting: with firstItem 100 the third one is 102. So their rows must
    // have been given consecutive numbers in the order of document.items, and an item without
    // filters has to be counted too.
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
            // If the path was not found completely, `folders` is empty and these first names get
            // no row, rather than one for a folder of the same name elsewhere.
            const auto& known = hasFolders && i < foldersOfCutouts ? folders : filters;

            // The key has to be spelled as it was stored: take() gets lower case names, while
            // addPlainFilters() keeps those of the document. A name that is not found is skipped
            // and is no failure.
            if (const auto filter = known.find (usesTree() ? name.toLowerCase() : name); filter != known.end())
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

    // The number goes up only when emplace() took the name. If the highest is 7, the names A, B, A
    // give A 8 and B 9, and the second A writes nothing.
    for (const auto& item : document.items)
        for (const auto& filter : item.filters)
            if (filters.emplace (filter.first, id + 1).second
                 && ! (KorvaneDB::execute ("INSERT INTO Filter VALUES (?, ?)", ++id, filter.first)
                        && KorvaneDB::execute ("INSERT INTO VolumeFilters VALUES (?, ?)", volumeIdentifier, id)))
                return false;

    return true;
}

// Volumes share the filters of their line, and any may call one like those of another. So the names in a volume mean its own filters, and
// others only where it has none.
void FilterWriter::take (const String& name, int id)
{
    // An own filter replaces whatever was there, and a foreign one replaces only another foreign
    // one. If 5, 9 and 12 have the same name and just 9 is the volume's, 9 takes over from 5 and
    // 12 changes nothing.
    const auto [known, isNew] = filters.emplace (name, id);

    if (isNew || updater.isOfVolume (id) || ! updater.isOfVolume (known->second))
        known->second = id;
}

void FilterWriter::loadTree()
{
    std::map<int, std::vector<std::pair<int, CTAFilterTableUpdater::Names>>> byParent;

    for (const auto row : KorvaneDB::select ("SELECT filterId, parentId, filterName FROM ctaFilter WHERE productName = ? ORDER BY rowid",
                                             document.product.id))
    {
        const auto names = updater.namesOf (row.integer (0), row.text (2));

        for (const auto& name : names)
            take (name, row.integer (0));

        // The tree has just the volume's own filters, so that paths don't lead through those of
        // others. When the updater has added none, as without a filter document, it has all of the
        // line. The names given to take() above are not limited in this way.
        if (updater.isOfVolume (row.integer (0)) || ! updater.hasAdded())
            byParent[row.integer (1)].emplace_back (row.integer (0), names);
    }

    const std::function<void (int, int)> addChildrenOf = [&] (int parent, int level)
    {
        std::vector<size_t> siblings;

        for (const auto& [id, names] : std::exchange (byParent[parent], {}))    // taken once, so that a damaged table ends
        {
            siblings.push_back (tree.size());

            // `tree` only grows, so the places of a name are in ascending order, which the binary
            // search in findFolders() relies on.
            for (const auto& name : names)
                places[name].push_back (tree.size());

            tree.push_back ({ id, 0 });

            // This bounds the recursion. Filters that lie deeper are missing in the tree, but can
            // still be found by name in `filters`.
            if (level < xml::deepestForeignNesting)
                addChildrenOf (id, level + 1);
        }

        // The end is known only when all siblings and what is below them are in. With A and D at
        // the top, and B and C below A, the order is A, B, C, D: B and C end at 3, A and D at 4.
        for (const auto place : siblings)
            tree[place].end = tree.size();
    };

    addChildrenOf (0, 1);
}

// The names of folders are unique only on their path: each is looked for from the one before on, beside and below it.
FilterWriter::Identifiers FilterWriter::findFolders (const CatalogItem& item) const
{
    Identifiers folders;
    size_t from = 0, end = tree.size();

    for (size_t i = 0; i < std::min (item.filters.size(), foldersOfCutouts); ++i)
    {
        const auto name = item.filters[i].first.toLowerCase();
        const auto named = places.find (name);
        // The first place of that name at or behind the last folder found; it counts only if it is
        // before that folder's end. In the tree A, B, C, D with B and C below A, the path A, B, C
        // is found, as C stands beside B, but A, C, D is not: C ends at 3, where D begins.
        const auto found = named != places.end() ? std::ranges::lower_bound (named->second, from) : std::vector<size_t>::const_iterator();

        if (named != places.end() && found != named->second.end() && *found < end)
        {
            from = *found;
            end = tree[from].end;
            folders[name] = tree[from].id;
        }
    }

    // All or nothing: an item with fewer than three filters, or with one of the three not found,
    // gets no folders.
    return folders.size() == foldersOfCutouts ? folders : Identifiers();
}

bool FilterWriter::writeForTemplates (const juce::XmlElement* filterTree)
{
    const auto& volume = document.volume.name;
    std::map<String, int> items;

    if (filterTree != nullptr && ! updater.add (*filterTree))
        return false;

    for (const auto row : KorvaneDB::select ("SELECT filterId, filterName FROM ctaFilter WHERE instr (volumeName, ?) > 0 ORDER BY rowid",
                                             volume))
        for (const auto& name : updater.namesOf (row.integer (0), row.text (1)))
            take (name, row.integer (0));

    // Here the items' numbers come from stored rows and not from counting as in write(). If an
    // itemId occurs twice, the later row counts; items of the document that have no row are passed
    // over below.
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
