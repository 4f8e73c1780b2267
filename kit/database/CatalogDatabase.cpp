#include <kit/database/CatalogDatabase.h>
#include <kit/ProgramFolders.h>
#include <platform/FileMode.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/HardLinks.h>
#include <toolkit/WorkPool.h>
#include <sys/stat.h>

std::function<void (SqlDbConnection::Trouble)> Databasefunc::onTrouble;

namespace
{
    struct ThreadConnection;

    // Never destroyed: threads may end after the program's own objects.
    struct ThreadConnections
    {
        std::mutex mutex;
        std::set<ThreadConnection*> all;

        static ThreadConnections& get()
        {
            static auto& connections = *new ThreadConnections();
            return connections;
        }
    };

    struct ThreadConnection
    {
        ThreadConnection()
        {
            const std::scoped_lock lock (ThreadConnections::get().mutex);
            ThreadConnections::get().all.insert (this);
        }

        ~ThreadConnection()
        {
            const std::scoped_lock lock (ThreadConnections::get().mutex);
            ThreadConnections::get().all.erase (this);
        }

        bool isOnCatalog() const    { return connection->getPath() == Databasefunc::getCatalogFile().getFullPathName(); }

        std::mutex mutex;           // held while a text runs
        std::unique_ptr<SqlDbConnection> connection;
        ino_t file = 0;             // by its number on the drive
    };

    // 0: nothing is there, or it is yet to be written.
    ino_t numberOf (const juce::String& path)
    {
        struct stat info {};
        return ::stat (path.toRawUTF8(), &info) == 0 && info.st_size > 0 ? info.st_ino : 0;
    }

    thread_local ThreadConnection ofThisThread;

    // Whoever can read it can also hold a lock on it, and then the user can't change anything.
    void closeToOthers (const juce::File& catalog)
    {
        desktop::FileMode mode (catalog);
        mode.set (mode.get() & 0700);
    }

    SqlDbConnection& open (const juce::String& databasePath)
    {
        const auto catalog = Databasefunc::getCatalogFile().getFullPathName();
        const bool isCatalog = databasePath.isEmpty() || databasePath == catalog;

        if (isCatalog)
            closeToOthers (catalog);

        ofThisThread.file = numberOf (isCatalog ? catalog : databasePath);    // before: what comes in between is noticed, too
        ofThisThread.connection = std::make_unique<SqlDbConnection> (isCatalog ? catalog : databasePath,
                                                                     isCatalog ? SqlDbConnection::refused : SqlDbConnection::created);
        return *ofThisThread.connection;
    }

    // The user may put a backup in the catalog's place while the program is open, and so may whoever keeps two computers alike. What is
    // written to the one before is lost.
    void leaveReplacedCatalog()
    {
        auto& [mutex, connection, file] = ofThisThread;

        if (connection == nullptr || connection->isInTransaction())
            return;

        if (const auto now = numberOf (connection->getPath()); now != 0 && now != file && ofThisThread.isOnCatalog())
            connection.reset();
    }

    template <typename Task>
    auto onConnection (const juce::String& databasePath, Task task)
    {
        auto trouble = SqlDbConnection::none;

        auto result = [&]
        {
            const std::scoped_lock lock (ofThisThread.mutex);
            leaveReplacedCatalog();
            auto& connection = ofThisThread.connection != nullptr ? *ofThisThread.connection : open (databasePath);
            const auto whenOpened = connection.getTrouble();
            auto answer = task (connection);

            // Whoever made another file deals with its faults.
            const bool isProtected = whenOpened == SqlDbConnection::unwritable && juce::File (connection.getPath()).existsAsFile();
            trouble = connection.isOpen() ? connection.getTrouble() : isProtected ? whenOpened : SqlDbConnection::damaged;
            trouble = trouble == SqlDbConnection::damaged && ! ofThisThread.isOnCatalog() ? SqlDbConnection::none : trouble;

            if (! connection.isOpen())
                ofThisThread.connection.reset();

            return answer;
        }();

        if (trouble > SqlDbConnection::mistake && Databasefunc::onTrouble != nullptr)
            Databasefunc::onTrouble (trouble);

        return result;
    }

    bool isReadingCatalog()
    {
        const std::scoped_lock lock (ofThisThread.mutex);
        return ofThisThread.connection != nullptr && ofThisThread.isOnCatalog() && ofThisThread.connection->isReading();
    }

    // For a thread that helps another one. A writer may be waiting for that one's reads to end, so it mustn't wait for the writer.
    RowSet selectAtOnce (const SqlStatement& statement)
    {
        const std::scoped_lock lock (ofThisThread.mutex);
        leaveReplacedCatalog();

        if (ofThisThread.connection == nullptr || ! ofThisThread.connection->isOpen())
            open ({});

        return ofThisThread.isOnCatalog() ? ofThisThread.connection->queryAtOnce (statement) : RowSet::failure();
    }
}

Databasefunc* Databasefunc::Instance()
{
    static Databasefunc instance;
    return &instance;
}

juce::File Databasefunc::getCatalogFile()    { return juce::File (Utilities::getSkinSpecificFolder()).getChildFile ("Korvane.db"); }

bool Databasefunc::CreateCatalog()
{
    const auto catalog = getCatalogFile();

    if (catalog.getSize() > 0)
        return false;

    try
    {
        // The journal of a catalog that is gone would be rolled back into the new one.
        catalog.getSiblingFile (catalog.getFileName() + "-journal").deleteFile();
        catalog.getParentDirectory().createDirectory();
        return desktop::copyFile (Utilities::getCurrentWorkingDirectory().getChildFile ("Shared/Korvane.db"), catalog, {});
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (juce::String::fromUTF8 (error.what()));
        return false;
    }
}

bool Databasefunc::CopyDatabase (const juce::File& from, const juce::File& to)
{
    const bool isNew = ! to.existsAsFile();
    desktop::partFromHardLinks (to);
    SqlDbConnection source (from.getFullPathName(), SqlDbConnection::refused);
    SqlDbConnection target (to.getFullPathName());

    if (target.copyFrom (source))
        return true;

    juce::Logger::writeToLog ("The database " + from.getFullPathName() + " could not be copied to " + to.getFullPathName());

    if (isNew)
        to.deleteFile();

    return false;
}

void Databasefunc::DestroyInstance()
{
    {
        // First: another thread's statement may be waiting for this one's transaction.
        const std::scoped_lock lock (ofThisThread.mutex);
        ofThisThread.connection.reset();
    }

    const std::scoped_lock lock (ThreadConnections::get().mutex);

    for (auto* thread : ThreadConnections::get().all)
    {
        const std::scoped_lock running (thread->mutex);

        if (thread->connection != nullptr && thread->isOnCatalog() && ! thread->connection->isInTransaction())
            thread->connection.reset();
    }
}

void Databasefunc::closeUnlessInTransaction()
{
    if (! Instance()->isInTransaction())
        DestroyInstance();
}

RowSet Databasefunc::Select (const SqlStatement& statement, const juce::String& path)
{
    return onConnection (path, [&] (SqlDbConnection& connection) { return connection.query (statement); });
}

std::vector<RowSet> Databasefunc::SelectTogether (const std::vector<SqlStatement>& statements)
{
    std::vector<RowSet> found (statements.size(), RowSet::failure());

    together ([&]
    {
        Select ("PRAGMA schema_version");    // from the first read on nobody's changes reach the file
        const auto* const caller = &ofThisThread;

        if (isReadingCatalog())    // and this thread has no changes of its own, which others wouldn't see
            WorkPool::run ((int) statements.size(), [&] (int i)
            {
                const auto& statement = statements[(size_t) i];
                found[(size_t) i] = &ofThisThread == caller ? Select (statement) : selectAtOnce (statement);
            });

        for (size_t i = 0; i < statements.size(); ++i)
            if (found[i].failed())    // or wasn't begun
                found[i] = Select (statements[i]);
    });

    return found;
}

bool Databasefunc::InsertExec (const SqlStatement& statement, const juce::String& path)
{
    return ! Select (statement, path).failed();
}

bool Databasefunc::inTransaction (const std::function<bool()>& writes)
{
    if (isInTransaction())
        return writes();

    BeginTransaction();

    if (isInTransaction() && writes() && Commit())
        return true;

    if (isInTransaction())    // a full drive has ended it already
        Rollback();

    return false;
}

bool Databasefunc::beginReading()
{
    return ! isInTransaction() && onConnection ({}, [] (SqlDbConnection& connection) { return connection.exec ("begin"); });
}

void Databasefunc::confine (bool isConfined)
{
    onConnection ({}, [=] (SqlDbConnection& connection) { return connection.confine (isConfined), true; });
}

void Databasefunc::BeginTransaction (const juce::String& path)
{
    // At once for writing: a transaction that reads first fails without any wait when another thread is writing.
    onConnection (path, [] (SqlDbConnection& connection) { return connection.exec ("begin immediate transaction"); });
}

bool Databasefunc::Commit (const juce::String& path)
{
    return onConnection (path, [] (SqlDbConnection& connection) { return connection.exec ("commit"); });
}

void Databasefunc::Rollback()
{
    onConnection ({}, [] (SqlDbConnection& connection) { return connection.exec ("rollback"); });
}

bool Databasefunc::isInTransaction()
{
    const std::scoped_lock lock (ofThisThread.mutex);
    return ofThisThread.connection != nullptr && ofThisThread.connection->isInTransaction();
}
