#include <kit/database/SqlDbConnection.h>
#include <platform/desktop/Discs.h>
#include <charconv>
#include <sqlite3.h>

static constexpr int longestWaitMs = 10000;          // for a writer's commit
static constexpr size_t longestKeptText = 1000, mostKept = 60;

static bool containsIgnoringCase (std::string_view text, std::string_view part)
{
    if (part.empty() || part.size() > text.size())
        return part.empty();

    // A first look for two letters only, at sixteen places at once. The last sixteen may have been seen already.
    constexpr size_t lanes = 16;
    using Bytes = char __attribute__ ((vector_size (lanes)));

    const auto fold = [] (char c) { return (char) (isLetter (c) ? 0x20 : 0); };
    const char next = part[part.size() > 1], fold0 = fold (part[0]), fold1 = fold (next), first = part[0] | fold0, second = next | fold1;
    const auto places = text.size() - part.size() + 1;
    const char *at = text.data(), *const after = at + (part.size() > 1);

    const auto isAt = [&] (size_t place) { return equalsIgnoringCase (text.substr (place, part.size()), part); };

    if (places >= lanes)
    {
        for (size_t i = 0; i < places; i += lanes)
        {
            const auto start = std::min (i, places - lanes);
            Bytes one, other;
            std::memcpy (&one, at + start, lanes);
            std::memcpy (&other, after + start, lanes);
            const auto found = (Bytes) ((((one | fold0) ^ first) | ((other | fold1) ^ second)) == 0);
            uint64_t halves[2];
            std::memcpy (halves, &found, lanes);

            if ((halves[0] | halves[1]) != 0)
                for (size_t lane = 0; lane < lanes; ++lane)
                    if (found[lane] != 0 && isAt (start + lane))
                        return true;
        }

        return false;
    }

    for (size_t i = 0; i < places; ++i)
        if ((char) (at[i] | fold0) == first && (char) (after[i] | fold1) == second && isAt (i))
            return true;

    return false;
}

static std::string_view textOf (sqlite3_value* value)
{
    const auto* text = reinterpret_cast<const char*> (sqlite3_value_text (value));    // before its length
    return { text, (size_t) sqlite3_value_bytes (value) };
}

// The engine completes what was cut off as the journal says, and then deletes another file that it may name at its end. Only changes to
// several databases at once have such a file, and this program makes none: the journal came from somebody else. It lies beside the database
// itself, not beside a link to it.
static void removeStrangersJournal (const juce::String& database)
{
    constexpr std::array<char, 8> end { '\xd9', '\xd5', '\x05', '\xf9', '\x20', '\xa1', '\x63', '\xd7' };
    const juce::File journal (desktop::behindLinks (juce::File (database)).getFullPathName() + "-journal");
    std::array<char, end.size()> last {};

    if (juce::FileInputStream stream (journal); stream.openedOk() && stream.setPosition (stream.getTotalLength() - (int) end.size())
         && stream.read (last.data(), (int) last.size()) == (int) last.size() && last == end)
        journal.deleteFile();
}

SqlDbConnection::SqlDbConnection (const juce::String& file, MissingFile missingFile) : path (file)
{
    if (juce::File::isAbsolutePath (path))
        removeStrangersJournal (path);

    // The engine would count its memory under one lock, at which threads that read side by side wait for each other.
    static const int uncounted = sqlite3_config (SQLITE_CONFIG_MEMSTATUS, 0);    // before the first connection
    juce::ignoreUnused (uncounted);

    const int mode = SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX | (missingFile == created ? SQLITE_OPEN_CREATE : 0);

    if (const int opened = sqlite3_open_v2 (path.toRawUTF8(), &database, mode, nullptr); opened != SQLITE_OK)
    {
        fail (opened);
        close();
        return;
    }

    // The first look into the file tells whether it is a database. It doesn't wait: a locked file is one.
    const auto version = query ("PRAGMA schema_version");

    if (trouble != none && trouble != locked)
        close();
    else if (missingFile == refused && ! version.isEmpty() && version[0].integer (0) == 0)
    {
        trouble = damaged;
        close();
    }
    else
    {
        sqlite3_busy_timeout (database, longestWaitMs);

        // A long transaction that spills its changes into the file would lock all readers out until it ends.
        exec ("PRAGMA cache_spill = OFF; PRAGMA mmap_size = 268435456");

        // contains (text, part): LIKE '%part%' without wildcards, but much faster. A search looks at the keywords of every item.
        const auto contains = [] (sqlite3_context* context, int, sqlite3_value** texts)
        {
            sqlite3_result_int (context, containsIgnoringCase (textOf (texts[0]), textOf (texts[1])));
        };
        sqlite3_create_function (database, "contains", 2, SQLITE_UTF8 | SQLITE_DETERMINISTIC, nullptr, contains, nullptr, nullptr);
    }
}

SqlDbConnection::~SqlDbConnection()    { close(); }

void SqlDbConnection::close()
{
    kept.clear();
    sqlite3_close (std::exchange (database, nullptr));
}

bool SqlDbConnection::isInTransaction() const    { return isOpen() && sqlite3_get_autocommit (database) == 0; }

bool SqlDbConnection::isReading() const    { return isOpen() && sqlite3_txn_state (database, nullptr) == SQLITE_TXN_READ; }

void SqlDbConnection::Finaliser::operator() (sqlite3_stmt* statement) const    { sqlite3_finalize (statement); }

bool SqlDbConnection::fail (int code)
{
    switch (code & 0xff)
    {
        case SQLITE_CORRUPT:
        case SQLITE_NOTADB:      trouble = damaged; break;
        case SQLITE_FULL:        trouble = full; break;
        case SQLITE_BUSY:        trouble = locked; break;
        case SQLITE_READONLY:
        case SQLITE_PERM:
        case SQLITE_CANTOPEN:
        case SQLITE_IOERR:       trouble = unwritable; break;
        default:                 trouble = mistake; break;
    }

    reason = code == SQLITE_MISUSE || code == SQLITE_RANGE ? "values or columns don't fit" : sqlite3_errmsg (database);
    return false;
}

RowSet SqlDbConnection::query (const SqlStatement& statement)
{
    RowSet rows;

    if (run (statement, &rows))
        return rows;

    juce::Logger::writeToLog ("SqlDbConnection::query FAILED: " + reason + " (" + statement.getText() + ")");
    return RowSet::failure();
}

RowSet SqlDbConnection::queryAtOnce (const SqlStatement& statement)
{
    if (! isOpen())
        return RowSet::failure();

    RowSet rows;
    sqlite3_busy_timeout (database, 0);
    const bool isDone = run (statement, &rows);
    sqlite3_busy_timeout (database, longestWaitMs);
    return isDone ? std::move (rows) : RowSet::failure();
}

bool SqlDbConnection::exec (const SqlStatement& statement)
{
    if (run (statement, nullptr))
        return true;

    juce::Logger::writeToLog ("SqlDbConnection::exec FAILED: " + reason + " (" + statement.getText() + ")");
    return false;
}

static const char* skipBlanks (const char* text)
{
    while (*text == ';' || std::isspace ((unsigned char) *text))
        ++text;

    return text;
}

bool SqlDbConnection::run (const SqlStatement& statement, RowSet* rows)
{
    trouble = none;
    const auto& text = statement.getText();
    std::span<const SqlValue> values (statement.getValues());

    if (! isOpen() || ! statement.isValid())
        return fail (SQLITE_MISUSE);

    if (const auto known = kept.find (text); known != kept.end())
        return run (known->second.get(), values, rows);

    for (auto* start = skipBlanks (text.c_str()); *start != 0;)
    {
        sqlite3_stmt* handle = nullptr;
        const char* end = nullptr;

        if (const int prepared = sqlite3_prepare_v2 (database, start, -1, &handle, &end); prepared != SQLITE_OK)
            return fail (prepared);

        Prepared next (handle);
        end = skipBlanks (end);
        const bool isFirst = start == text.c_str(), isLast = *end == 0;
        start = end;

        if (next == nullptr)    // a comment
            continue;

        const auto wanted = isLast ? values.size() : std::min (values.size(), (size_t) sqlite3_bind_parameter_count (handle));

        if (! run (handle, values.first (wanted), rows))
            return false;

        values = values.subspan (wanted);

        if (isFirst && isLast && text.size() < longestKeptText)
        {
            if (kept.size() == mostKept)
                kept.clear();

            kept.emplace (text, std::move (next));
        }
    }

    return values.empty() || fail (SQLITE_RANGE);
}

static int bind (sqlite3_stmt* statement, int place, const SqlValue& value)
{
    if (auto* text = std::get_if<std::string> (&value.held))
        return sqlite3_bind_text64 (statement, place, text->data(), text->size(), SQLITE_STATIC, SQLITE_UTF8);

    if (auto* number = std::get_if<std::int64_t> (&value.held))
        return sqlite3_bind_int64 (statement, place, *number);

    if (auto* decimal = std::get_if<double> (&value.held))
        return sqlite3_bind_double (statement, place, *decimal);

    return sqlite3_bind_null (statement, place);
}

bool SqlDbConnection::run (sqlite3_stmt* statement, std::span<const SqlValue> values, RowSet* rows)
{
    // The values end with this call, so the statement lets go of them.
    const juce::ScopeGuard whenDone { [&] { sqlite3_reset (statement); sqlite3_clear_bindings (statement); } };

    if (values.size() != (size_t) sqlite3_bind_parameter_count (statement))
        return fail (SQLITE_RANGE);

    for (size_t i = 0; i < values.size(); ++i)
        if (const int bound = bind (statement, (int) i + 1, values[i]); bound != SQLITE_OK)
            return fail (bound);

    const int columns = sqlite3_column_count (statement);

    if (rows != nullptr && columns > 0)
    {
        std::vector<std::string> names;

        for (int i = 0; i < columns; ++i)
            names.push_back (sqlite3_column_name (statement, i));

        if (! rows->setColumns (std::move (names)))
            return fail (SQLITE_MISUSE);
    }

    // The engine makes a text of a number in a roundabout way. A column mostly holds one kind, so only those that began with a number
    // are asked for their kind in each row.
    std::vector<char> beginsWithNumber;
    int result;

    while ((result = sqlite3_step (statement)) == SQLITE_ROW)
    {
        if (rows == nullptr)
            continue;

        if (beginsWithNumber.empty())
            for (int i = 0; i < columns; ++i)
                beginsWithNumber.push_back (sqlite3_column_type (statement, i) == SQLITE_INTEGER);

        for (int i = 0; i < columns; ++i)
            if (beginsWithNumber[(size_t) i] && sqlite3_column_type (statement, i) == SQLITE_INTEGER)
            {
                char digits[24];
                const auto written = std::to_chars (std::begin (digits), std::end (digits), sqlite3_column_int64 (statement, i));
                rows->addField ({ digits, (size_t) (written.ptr - digits) });
            }
            else
            {
                const auto* text = reinterpret_cast<const char*> (sqlite3_column_text (statement, i));
                rows->addField (text != nullptr ? text : "");    // up to its zero: asking the engine for the length takes longer
            }
    }

    return result == SQLITE_DONE || fail (result);
}

void SqlDbConnection::confine (bool isConfined)
{
    const auto judge = [] (void*, int action, const char*, const char* function, const char*, const char*)
    {
        constexpr std::array refused { SQLITE_ATTACH /* VACUUM does that, too */, SQLITE_DETACH, SQLITE_PRAGMA, SQLITE_TRANSACTION,
                                       SQLITE_SAVEPOINT, SQLITE_CREATE_VTABLE };
        const bool isRefused = std::find (refused.begin(), refused.end(), action) != refused.end()
                            || (action == SQLITE_FUNCTION && juce::String (function).equalsIgnoreCase ("load_extension"));
        return isRefused ? SQLITE_DENY : SQLITE_OK;
    };

    if (isOpen())
        sqlite3_set_authorizer (database, isConfined ? +judge : nullptr, nullptr);
}

bool SqlDbConnection::copyFrom (SqlDbConnection& source)
{
    trouble = none;

    if (! isOpen() || ! source.isOpen())
        return fail (SQLITE_CANTOPEN);

    auto* copying = sqlite3_backup_init (database, "main", source.database, "main");

    if (copying == nullptr)
        return fail (sqlite3_errcode (database));

    sqlite3_backup_step (copying, -1);
    const int result = sqlite3_backup_finish (copying);
    return result == SQLITE_OK || fail (result);
}
