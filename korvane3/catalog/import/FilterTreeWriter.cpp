/*
 * Merges the filters of one volume's document into the ctaFilter rows of its product line. add()
 * settles the names, refuses trees that are too big, lets load() read the line's rows into
 * `known`, and then addChildren() walks the document from the top down while addFilter() finds or
 * inserts a row for each wanted filter. `known` finds a row by its parent's number and compared
 * name, so a parent has to be handled before its children. `own` gathers the numbers and names
 * that this volume uses; namesOf(), isOfVolume() and hasAdded() answer from it, and so have
 * something to tell only after add().
 */
#include <korvane3/catalog/import/CatalogDocument.h>
#include <korvane3/catalog/import/FilterTreeWriter.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <markupscan/XmlNames.h>

using juce::String;
using juce::XmlElement;

// Attributes are read by their position, so the order in the document counts: 0, 1 and 3 are used,
// and 2 is passed over.
enum Attribute { displayName, filterName, unique = 3 };    // of a filter; their names vary

static String asCompared (const String& displayName)    { return displayName.trim().toLowerCase(); }

// Each pack of a volume brings all filters of its line, and the volume's own document has them one behind the other.
static size_t numberOfDifferent (const std::vector<const XmlElement*>& parents)
{
    // Children of all the given parents are grouped by their compared name, and each group is then
    // counted as if it were one parent. Two packs that both have "Sports", one with "Ball" and one
    // with "Golf" below it, make 1 + 2 = 3 and not 4. The type mask plays no part, so filters that
    // are left out later count too.
    std::map<String, std::vector<const XmlElement*>> filters;

    for (const auto* parent : parents)
        for (const auto* filter : parent->getChildIterator())
            filters[asCompared (filter->getAttributeValue (displayName))].push_back (filter);

    size_t number = filters.size();

    for (const auto& [name, alike] : filters)
        number += numberOfDifferent (alike);

    return number;
}

bool CTAFilterTableUpdater::add (const XmlElement& filters, int typeMask)
{
    // This has to come first: load() selects by the product name, and the check of the size needs
    // the length of the volume name.
    if (productName.isEmpty() || volumeName.isEmpty())
    {
        productName = CatalogLimits::asName (filters.getAttributeValue (0));
        volumeName = CatalogLimits::asName (filters.getAttributeValue (1));
    }

    constexpr size_t mostNamed = 500'000, mostOfLine = 20'000'000;    // letters: each filter has the names of all its volumes
    // In the condition below load() stands last, and it does more than count: it fills `known` and
    // `lastId`, without which addChildren() would insert filters that the line already has.
    const auto number = numberOfDifferent ({ &filters });

    // The tree beside the items has a row for each.
    if (number > CatalogLimits::filters || number * (size_t) volumeName.length() > mostNamed || load() > mostOfLine)
    {
        // Not a failure: nothing has been written yet, and with true the caller goes on with the
        // rest of the import.
        juce::Logger::writeToLog (volumeName + " has too many filters, and comes without them");
        return true;
    }

    return addChildren (filters, 0, typeMask);
}

CTAFilterTableUpdater::Names CTAFilterTableUpdater::namesOf (int filterId, const String& nameInTable) const
{
    const auto found = own.find (filterId);
    return found != own.end() ? found->second : Names { nameInTable.toLowerCase() };
}

static bool isNamedIn (const String& volumes, const String& volume)
{
    // The separators around both keep a name from matching a part of another: "Vol 1" is not found
    // in "Vol 10, Vol 2", but "Vol 2" is.
    return (", " + volumes + ", ").contains (", " + volume + ", ");
}

// Some documents call the set of filters "Filter", and others "Filters". The line has one.
static String asSet (const String& displayName, int parentId)
{
    const auto name = asCompared (displayName);
    return parentId == 0 && name == "filters" ? String ("filter") : name;
}

size_t CTAFilterTableUpdater::load()
{
    size_t letters = 0;
    known.clear();
    // The highest number of all lines, not just of this one, so that new numbers are free in the
    // whole table.
    lastId = KorvaneDB::integerOf (SqlStatement ("SELECT max (filterId) FROM ctaFilter"));

    for (const auto row : KorvaneDB::select ("SELECT filterId, parentId, displayName, volumeName, rowid FROM ctaFilter WHERE productName = "
                                             "? ORDER BY rowid", productName))
    {
        const auto volumes = row.text (3);
        letters += (size_t) volumes.length();
        // The rows come by rowid and the first one keeps its place, so later rows with the same
        // parent and name are not used for matching. Their letters are counted all the same.
        known.try_emplace ({ row.integer (1), asSet (row.text (2), row.integer (1)) },
                           Filter { row.integer (0), volumes, row.longInteger (4) });
    }

    return letters;
}

// What stands below a filter that is left out belongs to the one above it.
bool CTAFilterTableUpdater::addChildren (const XmlElement& parent, int parentId, int typeMask)
{
    for (auto* filter : parent.getChildIterator())
    {
        if (filter->isTextElement())
            continue;

        // A filter without a type is always wanted. Type 6 is wanted with mask 2, as 6 & 2 is 2,
        // but not with mask 1; with the default mask 0 no filter whose type is given is added.
        const auto* type = xml::findAttribute (filter, "type");
        const bool isWanted = type == nullptr || (type->getIntValue() & typeMask) != 0;
        const auto id = isWanted ? addFilter (*filter, parentId) : parentId;

        // This asks whether there is a number at all. 0 is a valid one: a filter left out at the
        // top hands it on to its children.
        if (! id || juce::Thread::currentThreadShouldExit() || ! addChildren (*filter, *id, typeMask))
            return false;
    }

    return true;
}

std::optional<int> CTAFilterTableUpdater::addFilter (const XmlElement& filter, int parentId)
{
    const auto shownName = filter.getAttributeValue (displayName).trim(), name = filter.getAttributeValue (filterName);
    // The number given here is used only if the place is new, and then the ++lastId of the INSERT
    // arrives at the same one: with lastId 41 both are 42.
    const auto [place, isNew] = known.try_emplace ({ parentId, asSet (shownName, parentId) }, Filter { lastId + 1, volumeName });
    auto& entry = place->second;
    bool isWritten = true;

    if (isNew)
    {
        const bool isUnique = filter.getAttributeValue (unique).getIntValue() != 0;
        isWritten = KorvaneDB::execute ("INSERT INTO ctaFilter (filterId, parentId, displayName, filterName, isUnique, volumeName, "
                                        "productName) VALUES (?, ?, ?, ?, ?, ?, ?)",
                                        ++lastId, parentId, shownName, name, isUnique, volumeName, productName);
    }
    else if (! isNamedIn (entry.volumes, volumeName))
    {
        // The entry is changed along with the row, so that the same filter further on in the
        // document doesn't add the volume a second time.
        entry.volumes << ", " << volumeName;
        isWritten = KorvaneDB::execute ("UPDATE ctaFilter SET volumeName = ? WHERE rowid = ?", entry.volumes, entry.row);
    }

    // A filter that occurs more than once under its parent may have another filterName each time;
    // the set keeps them all.
    own[entry.id].insert (name.toLowerCase());
    return isWritten ? std::optional (entry.id) : std::nullopt;
}
