// One open database file. Used by one thread at a time; statements that run often stay prepared.
#pragma once

#include <kit/database/RowSet.h>
#include <kit/database/SqlStatement.h>

struct sqlite3;
struct sqlite3_stmt;

class SqlDbConnection
{
public:
    enum MissingFile { refused, created };    // `refused` refuses an empty file too

    explicit SqlDbConnection (const juce::String& path, MissingFile = created);
    ~SqlDbConnection();
    JUCE_DECLARE_NON_COPYABLE (SqlDbConnection)

    bool isOpen() const                    { return database != nullptr; }    // a file that someone has locked is, a damaged one isn't
    bool isInTransaction() const;
    bool isReading() const;                // in a transaction that has read, but changed nothing
    const juce::String& getPath() const    { return path; }

    // Both run every statement of the text in order and stop at the first one that fails: what ran before stays done. A failure
    // is logged. The rows of several queries, which must have the same columns, follow each other.
    RowSet query (const SqlStatement&);
    bool exec (const SqlStatement&);
    RowSet queryAtOnce (const SqlStatement&);    // waits for no writer, and fails without a word

    bool copyFrom (SqlDbConnection& source);    // the whole database, in one transaction

    // Until it is taken back, statements fail that reach for other files, change how this one is written, or begin and end transactions.
    void confine (bool);

    enum Trouble { none, mistake, damaged, full, locked, unwritable };
    Trouble getTrouble() const             { return trouble; }    // why the file isn't open, or the last statement failed

private:
    struct Finaliser { void operator() (sqlite3_stmt*) const; };
    using Prepared = std::unique_ptr<sqlite3_stmt, Finaliser>;

    bool run (const SqlStatement&, RowSet*);
    bool run (sqlite3_stmt*, std::span<const SqlValue>, RowSet*);
    bool fail (int code);
    void close();

    const juce::String path;
    sqlite3* database = nullptr;
    std::unordered_map<std::string, Prepared> kept;    // by their text
    Trouble trouble = none;
    juce::String reason;
};
