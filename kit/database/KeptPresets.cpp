/*
 * Copies the user's presets and package records between the catalog and an XML list beside it.
 * save writes the list when its content has changed, and restore inserts from it what the catalog
 * lacks; both follow the same array of tables. A number kept in both places tells save whether the
 * two belong together: if they differ, it restores first, so that presets that stand in the list
 * alone aren't lost.
 */
#include <kit/database/CatalogDatabase.h>
#include <kit/database/KeptPresets.h>
#include <markupscan/KeptDocument.h>
#include <mutex>

using juce::String;

// Presets of the panels, and the records of preset packages that were made, downloaded or installed
struct KeptTable
{
    const char* element;
    // In the order of the parameters ?1, ?2 and so on of insertWhatIsMissing, since restore binds
    // them by position.
    std::vector<const char*> columns;
    SqlStatement select, insertWhatIsMissing;
};

static const KeptTable tables[]
{
    { "preset", { "presetType", "presetName", "presetValue", "presetSubType" },
      "SELECT * FROM Presets_Table WHERE presetSource <> 0 ORDER BY rowid",
      "INSERT INTO Presets_Table (presetType, presetName, presetValue, presetSubType, presetSource) SELECT ?1, ?2, ?3, ?4, 1 WHERE NOT "
      "EXISTS (SELECT 1 FROM Presets_Table WHERE presetType = ?1 AND presetName = ?2 AND presetValue = ?3 AND presetSubType = ?4 AND "
      "presetSource <> 0)" },
    { "package", { "UID", "name", "Desc", "keys", "type1", "type2", "uploadStatus", "author", "cTime" },
      "SELECT * FROM K4_Preset_Table ORDER BY rowid",
      "INSERT INTO K4_Preset_Table (UID, name, \"Desc\", keys, type1, type2, uploadStatus, author, cTime) SELECT ?1, ?2, ?3, ?4, ?5, ?6, "
      "?7, ?8, ?9 WHERE NOT EXISTS (SELECT 1 FROM K4_Preset_Table WHERE UID = ?1)" }
};

static juce::File keptFile()    { return Databasefunc::getCatalogFile().getSiblingFile ("Presets.list"); }

// Also true when the query fails, as there are no rows then either; save leaves the copy alone in
// that case.
bool KeptPresets::isCatalogNew()
{
    return Databasefunc::Instance()
        ->Select ("SELECT 1 FROM Presets_Table WHERE presetType = 'TzFonts  Canvas' AND presetSource = 0 LIMIT 1")
        .isEmpty();
}

// The copy and its catalog have the same mark. A catalog with another one is a backup that the user has put in its place.
static constexpr auto markOfCopy = "catalog";

static int markOfCatalog()    { return Databasefunc::Instance()->Select ("PRAGMA user_version").last().integer (0); }

static bool markCatalog (int mark)
{
    return Databasefunc::Instance()->InsertExec (SqlStatement ("PRAGMA user_version = ").name (std::to_string (mark)));
}

static std::unique_ptr<juce::XmlElement> listPresets()
{
    auto list = std::make_unique<juce::XmlElement> ("presets");

    for (const auto& table : tables)
    {
        const auto rows = Databasefunc::Instance()->Select (table.select);

        // A partial list would pass for the whole, and save would drop the rest from the copy.
        if (rows.failed())
            return {};

        for (const auto row : rows)
        {
            auto* kept = list->createNewChildElement (table.element);

            for (auto* column : table.columns)
                kept->setAttribute (column, row.text (column));
        }
    }

    return list;
}

void KeptPresets::save()
{
    if (isCatalogNew())    // it doesn't have them back yet
        return;

    // Reading, comparing and writing must not mix with another thread's save.
    static std::mutex oneAtATime;
    const std::scoped_lock lock (oneAtATime);
    const auto before = xml::readKept (keptFile());
    const int mark = before != nullptr ? before->getIntAttribute (markOfCopy) : 0;

    if (before != nullptr && mark != markOfCatalog() && ! restore())
        return;

    const auto list = listPresets();

    if (list == nullptr || (list->getNumChildElements() == 0 && ! keptFile().exists()))
        return;

    // With the old mark first, so that the comparison below depends on the content alone.
    list->setAttribute (markOfCopy, mark);

    if (before != nullptr && list->isEquivalentTo (before.get(), false))
        return;

    // From 1 to the largest int less 1: never 0, which a database has that was never marked.
    const int next = 1 + juce::Random::getSystemRandom().nextInt (std::numeric_limits<int>::max() - 1);
    list->setAttribute (markOfCopy, next);

    // The catalog is marked first. If the list can't be written then, the old mark goes back, to
    // match the old list.
    if (markCatalog (next) && ! xml::writeKeptList (keptFile(), std::move (*list)))
        markCatalog (mark);
}

// Can be repeated: rows already there aren't inserted twice. After a failed insert the mark isn't
// set, so a later save still sees the difference and tries again.
bool KeptPresets::restore()
{
    const auto list = xml::readKept (keptFile());

    if (list == nullptr)
        return true;

    for (const auto& table : tables)
        for (const auto* kept : list->getChildWithTagNameIterator (table.element))
        {
            auto statement = table.insertWhatIsMissing;

            for (auto* column : table.columns)
                statement.text ("", kept->getStringAttribute (column));

            if (! Databasefunc::Instance()->InsertExec (statement))
                return false;
        }

    return markCatalog (list->getIntAttribute (markOfCopy));
}
