/*
 * Builds statements for one table from lists of columns, values and conditions, and runs scripts
 * as one transaction. Identifiers go through name() and values are bound through value(), in the
 * order of their placeholders. What reads ends in the other Select(), what writes in InsertExec().
 */
#include <kit/database/CatalogDatabase.h>
#include <sqlite3.h>

// A condition's connector stands between it and the next one, so that of the last isn't used. No
// parentheses are set: a OR b AND c means a OR (b AND c). With allMustHold every connector becomes
// AND.
static SqlStatement conditions (const Conditions& criteria, bool allMustHold = false)
{
    SqlStatement where;

    for (const auto& condition : criteria)
    {
        where.name (condition.column).text (" = ").value (condition.value);

        if (&condition != &criteria.back())
            where.add (condition.connector == Criteria::orNext && ! allMustHold ? SqlStatement (" OR ") : " AND ");
    }

    return where;
}

// Tells the first entry by its address, so equal entries still get their comma. The list must hold
// real elements that references can point to.
template <typename List, typename Append>
static void separated (SqlStatement& statement, const List& list, Append append)
{
    for (const auto& entry : list)
    {
        if (&entry != &*std::begin (list))
            statement.text (", ");

        append (entry);
    }
}

RowSet Databasefunc::Select (const std::string& table, const std::vector<std::string>& columns, const Conditions& criteria,
                             const juce::String& path)
{
    SqlStatement statement ("SELECT ");

    if (columns.empty())
        statement.text ("*");

    separated (statement, columns, [&] (const std::string& column) { statement.name (column); });
    statement.text (" FROM ").name (table);

    if (! criteria.empty())
        statement.text (" WHERE ").add (conditions (criteria));

    return Select (statement, path);
}

bool Databasefunc::Insert (const std::string& table, const InsertItems& items, const juce::String& path)
{
    if (items.empty())
        return false;

    auto statement = SqlStatement ("INSERT INTO ").name (table).text (" (");
    // Both passes follow the order of the items, which pairs columns with values: a = 1, b = 2
    // gives ([a], [b]) VALUES (?, ?).
    separated (statement, items, [&] (const InsertItem& item) { statement.name (item.column); });
    statement.text (") VALUES (");
    separated (statement, items, [&] (const InsertItem& item) { statement.value (item.value); });
    return InsertExec (statement.text (")"), path);
}

bool Databasefunc::UpdateRecordW (const std::string& table, const InsertItems& items, const Conditions& criteria, const juce::String& path)
{
    // Without conditions the statement would change every row of the table.
    if (items.empty() || criteria.empty())
        return false;

    auto statement = SqlStatement ("UPDATE ").name (table).text (" SET ");
    separated (statement, items, [&] (const InsertItem& item) { statement.name (item.column).text (" = ").value (item.value); });
    // Here OR counts as AND, so only rows that meet all conditions change.
    return InsertExec (statement.text (" WHERE ").add (conditions (criteria, true)), path);
}

bool Databasefunc::Delete (const std::string& table, const Conditions& criteria, const juce::String& path)
{
    // Connectors count here, unlike in an update. No conditions means no deletion, rather than an
    // emptied table.
    return ! criteria.empty() && InsertExec (SqlStatement ("DELETE FROM ").name (table).text (" WHERE ").add (conditions (criteria)), path);
}

// Takes the column from the first condition alone; the others give only their values. id = 3 and
// id = 7 become [id] IN (?,?).
bool Databasefunc::DeleteIN (const std::string& table, const Conditions& criteria, const juce::String& path)
{
    if (criteria.empty())
        return false;

    std::vector<SqlValue> values;

    for (const auto& condition : criteria)
        values.push_back (condition.value);

    auto statement = SqlStatement ("DELETE FROM ").name (table).text (" WHERE ").name (criteria.front().column);
    return InsertExec (statement.text (" IN ").values (values), path);
}

bool Databasefunc::runScript (const juce::String& script, const juce::String& path)
{
    BeginTransaction (path);
    // After the transaction has begun, since from here on beginning or ending one is refused.
    confine (true);
    std::string statement;

    for (auto& whole : juce::StringArray::fromLines (script))
    {
        const auto line = whole.trim();

        if (! isInTransaction())    // a full drive has ended it, and what follows would be done alone
            break;

        if (line.isEmpty() || line.startsWithChar ('#'))
            continue;

        statement.append (statement.empty() ? "" : "\n").append (line.toRawUTF8());

        // To find out reads all of it, and one can have a row of a table in each line, or a text of many lines. Only a comment
        // may follow its end.
        const bool mayEnd = line.endsWithChar (';') || (line.containsChar (';') && (line.contains ("--") || line.contains ("/*")));

        // A semicolon within a text or a trigger's body doesn't end the statement, so its lines
        // are gathered until the engine finds it whole.
        if (mayEnd && sqlite3_complete (statement.c_str()) != 0)
        {
            InsertExec (SqlStatement::ofScript (statement), path);    // the rest goes on when one fails
            statement.clear();
        }
    }

    // Must come before the commit, which would be refused as well.
    confine (false);
    // True tells that the commit worked, not that each statement did.
    const bool isDone = isInTransaction() && Commit (path);

    // A commit that failed can leave the transaction open, and later writes would fall into it.
    if (isInTransaction())
        Rollback();

    return isDone;
}
