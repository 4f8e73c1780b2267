// The only way to the catalog. Each thread has a connection of its own: its first statement opens it, on the file named with
// that statement or else on the catalog, and from then on it serves all the thread's statements, whatever file they name. So
// an import can point its whole thread, queries of other classes included, at a temporary copy.
#pragma once

#include <kit/database/Criteria.h>
#include <kit/database/SqlDbConnection.h>

class Databasefunc
{
public:
    static Databasefunc* Instance();

    static juce::File getCatalogFile();

    // The first start: makes the catalog from the shipped one. False when there was nothing to make, or it failed.
    static bool CreateCatalog();

    // Copies a whole database. Connections to `to` stay valid and read the new content; after a failure it is as it was. Never
    // copy or replace the files themselves: another thread would find a half catalog, and a journal would ruin the new one.
    static bool CopyDatabase (const juce::File& from, const juce::File& to);

    // Closes the calling thread's connection, with a transaction that is open, and those of other threads unless they have one
    // open or stand on another file than the catalog. Waits for running statements; the next ones open new connections.
    static void DestroyInstance();
    static void closeUnlessInTransaction();    // the same, but not amid the calling thread's own transaction

    RowSet Select (const SqlStatement&, const juce::String& databasePath = {});      // no rows also when it failed
    std::vector<RowSet> SelectTogether (const std::vector<SqlStatement>&);           // by several threads; all see the same state
    bool InsertExec (const SqlStatement&, const juce::String& databasePath = {});    // one statement or several

    // Statements that change what the database holds, in one transaction; those that reach for other files or end it are left out.
    bool runScript (const juce::String& text, const juce::String& databasePath = {});

    // Writes that belong together: all of them happen, or none. They end at the first one that fails, by returning false. Inside
    // the calling thread's open transaction they are a part of that one.
    bool inTransaction (const std::function<bool()>& writes);

    // Reads that follow one another closely: nothing changes between them, and the file is locked once. Others' writes wait so long.
    template <typename Reads>
    auto together (const Reads& reads)
    {
        const bool isOwn = beginReading();
        const juce::ScopeGuard end { [=, this] { if (isOwn && isInTransaction()) Commit(); } };
        return reads();
    }

    void BeginTransaction (const juce::String& databasePath = {});
    bool Commit (const juce::String& databasePath = {});
    void Rollback();
    bool isInTransaction();

    // Statements made of lists. Without conditions nothing but Select runs; without items neither Insert nor UpdateRecordW does.
    RowSet Select (const std::string& table, const std::vector<std::string>& columns, const Conditions&,
                   const juce::String& databasePath = {});    // no columns: all
    bool Insert (const std::string& table, const InsertItems&, const juce::String& databasePath = {});
    bool UpdateRecordW (const std::string& table, const InsertItems&, const Conditions& all, const juce::String& databasePath = {});
    bool Delete (const std::string& table, const Conditions&, const juce::String& databasePath = {});
    bool DeleteIN (const std::string& table, const Conditions& valuesOfOneColumn, const juce::String& databasePath = {});

    // Told on the thread whose statement failed when the reason lies outside the program. Set before the first statement.
    static std::function<void (SqlDbConnection::Trouble)> onTrouble;

private:
    bool beginReading();    // false: amid a transaction already
    void confine (bool);    // see SqlDbConnection
};
