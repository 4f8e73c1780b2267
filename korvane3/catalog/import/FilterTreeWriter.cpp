#include <korvane3/catalog/import/FilterTreeWriter.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <markupscan/XmlNames.h>

using juce::String;
using juce::XmlElement;

enum Attribute { displayName, filterName, filterId, unique };    // of a filter; their names vary

bool CTAFilterTableUpdater::add (const XmlElement& filters, int typeMask)
{
    if (productName.isEmpty() || volumeName.isEmpty())
    {
        productName = filters.getAttributeValue (0);
        volumeName = filters.getAttributeValue (1);
    }

    load();
    return addChildren (filters, 0, typeMask);
}

String CTAFilterTableUpdater::nameInTable (const String& name) const
{
    const auto found = renamed.find (name.toLowerCase());
    return found != renamed.end() ? found->second : name;
}

void CTAFilterTableUpdater::load()
{
    known.clear();
    lastId = KorvaneDB::integerOf (SqlStatement ("SELECT max (filterId) FROM ctaFilter"));

    for (const auto row : KorvaneDB::select ("SELECT filterId, parentId, filterName, displayName, volumeName FROM ctaFilter WHERE "
                                             "productName = ? ORDER BY rowid", productName))
        known.push_back ({ row.integer (0), row.integer (1), row.text (2), row.text (3), row.text (4) });
}

bool CTAFilterTableUpdater::addChildren (const XmlElement& parent, int parentId, int typeMask)
{
    for (auto* filter : parent.getChildIterator())
    {
        if (filter->isTextElement())
            continue;

        const auto* type = xml::findAttribute (filter, "type");
        const bool isWanted = type == nullptr || (type->getIntValue() & typeMask) != 0;
        const auto id = isWanted ? addFilter (*filter, parentId) : filter->getAttributeValue (filterId).getIntValue();

        if (! id || ! addChildren (*filter, *id, typeMask))
            return false;
    }

    return true;
}

std::optional<int> CTAFilterTableUpdater::addFilter (const XmlElement& filter, int parentId)
{
    const auto shownName = filter.getAttributeValue (displayName).trim(), name = filter.getAttributeValue (filterName);
    const auto shared = std::find_if (known.begin(), known.end(), [&] (auto& f)
                                      { return f.parentId == parentId && f.displayName.trim().equalsIgnoreCase (shownName); });

    if (shared != known.end())
    {
        renamed.emplace (name.toLowerCase(), shared->name);
        shared->volumes << ", " << volumeName;
        return KorvaneDB::execute ("UPDATE ctaFilter SET volumeName = ? WHERE filterId = ?", shared->volumes, shared->id)
                   ? std::optional (shared->id)
                                                                                                                          : std::nullopt;
    }

    known.push_back ({ ++lastId, parentId, name, shownName, volumeName });
    const bool isUnique = filter.getAttributeValue (unique).getIntValue() != 0;
    return KorvaneDB::execute ("INSERT INTO ctaFilter (filterId, parentId, displayName, filterName, isUnique, volumeName, productName) "
                               "VALUES (?, ?, ?, ?, ?, ?, ?)", lastId, parentId, shownName, name, isUnique, volumeName, productName)
             ? std::optional (lastId) : std::nullopt;
}
