/*
 * Tests the catalog on real files: how statements are built and read, scripts, transactions,
 * several threads, damage and other trouble, and the presets and updates stored in it. Most tests
 * start from a new catalog with a small table and compare its names, joined in the order of their
 * insertion. Each thread has a connection of its own, so tests start threads to see what others
 * can see. Further tests cover the notices that failures bring to the user, and one runs as a
 * process of its own so that it can be killed while writing.
 */
#include <kit/KvEventHandler.h>
#include <kit/ProgramFolders.h>
#include <kit/database/CatalogDatabase.h>
#include <kit/database/CatalogNotices.h>
#include <kit/database/KorvaneUpdatesDB.h>
#include <kit/database/PresetsDB.h>
#include <platform/FileMode.h>
#include <platform/WorkTime.h>
#include <widgetry/dialogs/DialogTitles.h>
#include <testkit/TestKit.h>
#include <numeric>

using juce::File;
using juce::String;

namespace
{
    // Asks for the instance each time, since tests destroy it on the way and a kept reference
    // would outlive it.
    Databasefunc& database()    { return *Databasefunc::Instance(); }

    // The shipped catalog with a table of texts and numbers.
    struct Database : testing::Test
    {
        Database()
        {
            // The order matters: a connection that is still open would go on using the deleted
            // file.
            Databasefunc::DestroyInstance();
            Databasefunc::getCatalogFile().deleteFile();
            EXPECT_TRUE (Databasefunc::CreateCatalog());
            EXPECT_TRUE (database().InsertExec ("CREATE TABLE Test (name TEXT, number INTEGER)"));
        }

        ~Database() override    { Databasefunc::DestroyInstance(); }

        static void insert (const String& name, int number)
        {
            EXPECT_TRUE (database().Insert ("Test", { { "name", name }, { "number", number } }));
        }

        // The condition brings its own values along, and the default "1" takes every row. Rows
        // come in the order of insertion, as "a|b"; no rows give an empty text.
        static String names (const SqlStatement& condition = "1")
        {
            juce::StringArray found;

            for (const auto row :
                 database().Select (SqlStatement ("SELECT name FROM Test WHERE ").add (condition).text (" ORDER BY rowid")))
                found.add (row.text ("name"));

            return found.joinIntoString ("|");
        }

        // Uses a connection of its own, so it also works on copies and after the instance is
        // closed. SQLite answers with the one word "ok" or with a list of what is wrong.
        static bool isSound (const File& file)
        {
            SqlDbConnection connection (file.getFullPathName(), SqlDbConnection::refused);
            return connection.query ("PRAGMA integrity_check").last().text (0) == "ok";
        }

        // Waits for the thread to end, so a task may refer to the caller's locals, and its
        // expectations are checked before the next line.
        static void onThread (std::function<void()> task)    { std::thread (std::move (task)).join(); }
    };
}

TEST_F (Database, ValuesNeverBecomeSql)
{
    const juce::StringArray texts { "it's", "\"); DROP TABLE Test; --", "50 %",
                                    String::fromUTF8 ("Stra\xc3\x9f" "e \xe2\x99\xab"), "] = 1" };

    for (const auto& text : texts)
        insert (text, 1);

    EXPECT_EQ (names(), texts.joinIntoString ("|"));
    EXPECT_EQ (names (SqlStatement ("name = ?", texts[1])), texts[1]);
    // The whole text has to count as one column name, which doesn't exist. If its bracket ended
    // the name, the rest would make a valid query and nothing would fail.
    EXPECT_TRUE (database().Select (SqlStatement ("SELECT ").name ("name] FROM Test --").text (" FROM Test")).failed());
    // SQLite can take an unknown name in double quotes for a text, and the query would then
    // succeed with the word itself.
    EXPECT_TRUE (database().Select (SqlStatement ("SELECT ").name ("unknown").text (" FROM Test")).failed());
}

// It can have come beside the catalog in an archive.
TEST_F (Database, AJournalThatNamesAnotherFileDoesntDeleteThat)
{
    const auto catalog = Databasefunc::getCatalogFile(), letter = test::temporaryFolder().getChildFile ("To Anna.odt"),
               elsewhere = test::temporaryFolder().getChildFile ("real.db");
    const auto name = letter.getFullPathName().toStdString();
    // The connection has to be closed, so that the next one to open the file comes upon the
    // journal.
    Databasefunc::DestroyInstance();
    ASSERT_TRUE (letter.replaceWithText ("Dear Anna"));
    juce::MemoryOutputStream written;
    const auto mark = [&] { written.writeInt64BigEndian ((juce::int64) 0xd9d505f920a163d7ull); };
    mark();
    written.writeRepeatedByte (0, 20);
    // Pages have 4096 bytes and are counted from 1, so the byte at 0x40000000 is in page 262144 +
    // 1 = 262145.
    written.writeIntBigEndian (0x40000000 / 4096 + 1);    // the page that holds no data
    written.write (name.data(), name.size());
    written.writeIntBigEndian ((int) name.size());
    // The bytes are added with their sign, 0xC3 as -61, whatever char is on this platform.
    written.writeIntBigEndian (std::accumulate (name.begin(), name.end(), 0, [] (int sum, char c) { return sum + (signed char) c; }));
    mark();

    // The second round moves the catalog elsewhere and leaves a symbolic link in its place. The
    // journal lies beside the real file both times and is written anew, as the first round may
    // have used it up.
    for (const auto& place : { catalog, elsewhere })
    {
        const juce::File journal (place.getFullPathName() + "-journal");
        ASSERT_TRUE (place == catalog || (catalog.moveFileTo (place) && place.createSymbolicLink (catalog, false)));
        ASSERT_TRUE (journal.replaceWithData (written.getData(), written.getDataSize()));
        EXPECT_TRUE (isSound (catalog));
        EXPECT_EQ (letter.loadFileAsString(), "Dear Anna");
    }

    // Removes the link and puts the real file back.
    EXPECT_TRUE (catalog.deleteFile() && elsewhere.moveFileTo (catalog));
}

TEST_F (Database, WordsAreFoundAnywhereInAText)
{
    const auto contains = [] (const String& text, const String& word)
    {
        return database().Select (SqlStatement ("SELECT contains (?, ?)", text, word)).last().flag (0);
    };

    // The word stands at every possible place, from the very beginning to the very end: for 17
    // characters that is 0 to 14.
    for (const int length : { 3, 16, 17, 18, 19, 35, 50 })
        for (int place = 0; place <= length - 3; ++place)
        {
            const auto text = String::repeatedString ("x", length).replaceSection (place, 3, "Fog");
            EXPECT_TRUE (contains (text, "fOG")) << text;
            EXPECT_TRUE (contains (text, "g")) << text;
            // This word shares two letters with the one in the text and the third with the
            // filling, so a partial comparison would find it.
            EXPECT_FALSE (contains (text, "fox")) << text;
        }

    // An empty word is in the text, and a word longer than the text isn't.
    EXPECT_TRUE (contains ("fog", {}));
    EXPECT_FALSE (contains ("fo", "fog"));
}

TEST_F (Database, ListsOfAnyLengthFindTheirRows)
{
    insert ("7", 7);
    insert ("8", 8);

    // An empty list finds nothing. The longest one has more values than SQLite by default allows
    // as single parameters, which is 32766.
    for (int length : { 0, 3, 40000 })
    {
        std::vector<int> numbers ((size_t) length, 8);
        juce::StringArray texts;

        for (int number : numbers)
            texts.add (String (number));

        EXPECT_EQ (names (SqlStatement ("number IN ").values (numbers)), length > 0 ? "8" : "");
        // The kinds needn't agree: numbers find their rows in a text column, and texts find theirs
        // in a number column.
        EXPECT_EQ (names (SqlStatement ("name IN ").values (numbers)), length > 0 ? "8" : "");
        EXPECT_EQ (names (SqlStatement ("number IN ").values (texts)), length > 0 ? "8" : "");
    }
}

TEST_F (Database, FieldsAreReadByNameAndAsNumbers)
{
    const auto rows = database().Select ("SELECT '12abc' AS Leading, -3 AS negative, 'abc' AS word, NULL AS none, ' +29.97 fps' AS rate, "
                                         "'inf' AS endless, 5 AS twice, 6 AS TWICE");

    for (int i = 0; i < 2; ++i)    // the second time in the remembered order
    {
        // Names are found in any letter case, and of two columns with the same name the later one
        // counts, so "twice" is 6.
        const auto row = rows.last();
        EXPECT_EQ (row.integer ("leading"), 12);
        EXPECT_EQ (row.longInteger ("Negative"), -3);
        EXPECT_EQ (row.integer ("word"), 0);
        EXPECT_EQ (row.text ("none"), "");
        // The space and the plus sign in front and the unit behind don't disturb the number. A
        // word gives 0, and so does "inf".
        EXPECT_EQ (row.decimal ("rate"), 29.97);
        EXPECT_EQ (row.decimal ("endless"), 0);
        EXPECT_EQ (row.integer ("twice"), 6);
        EXPECT_EQ (row.text ("missing"), "");
        EXPECT_EQ (row.text (0), "12abc");
    }

    // The last row of an empty result can still be asked and gives empty texts.
    EXPECT_EQ (database().Select ("SELECT 1 WHERE 0").last().text ("any"), "");
}

TEST_F (Database, ATextOfSeveralStatementsStopsAtTheFirstFailure)
{
    // The values are handed out in order, one for each question mark. "a" is stored, the second
    // statement fails for want of its table, and "c" is never reached. What was done before the
    // failure stays.
    const SqlStatement three ("INSERT INTO Test VALUES (?, 1); INSERT INTO Missing VALUES (?); INSERT INTO Test VALUES (?, 3)",
                              "a", "b", "c");
    EXPECT_FALSE (database().InsertExec (three));
    EXPECT_EQ (names(), "a");

    // Too few or too many values
    EXPECT_FALSE (database().InsertExec (SqlStatement ("INSERT INTO Test VALUES (?, ?)", "d")));
    EXPECT_FALSE (database().InsertExec (SqlStatement ("INSERT INTO Test VALUES (?, 1)", "d", "e")));
    EXPECT_EQ (names(), "a");

    // The rows of both queries come in one result: the 1 from the table, then the 7.
    const auto both = database().Select ("SELECT number FROM Test; SELECT 7");
    EXPECT_EQ (both.size(), 2u);
    EXPECT_EQ (both.last().integer (0), 7);
}

TEST_F (Database, StatementsAreBuiltFromLists)
{
    for (int i = 1; i <= 5; ++i)
        insert (String::charToString ((juce::juce_wchar) ('a' + i - 1)), i);

    // orNext joins a condition to the next one with OR, so this finds b, by its number, and c.
    EXPECT_EQ (database().Select ("Test", { "name" }, { { "number", 2, Criteria::orNext }, { "name", "c" } }).size(), 2u);
    // Both conditions fit the same row, b, and the quotes in the new text arrive unchanged.
    EXPECT_TRUE (database().UpdateRecordW ("Test", { { "name", "say \"hi\"" } }, { { "number", 2, Criteria::orNext }, { "name", "b" } }));
    EXPECT_EQ (names (SqlStatement ("number = 2")), "say \"hi\"");
    EXPECT_TRUE (database().DeleteIN ("Test", { { "number", 1 }, { "number", 2 }, { "number", 4 } }));
    EXPECT_EQ (names(), "c|e");
    // Without a condition nothing is deleted or changed, so a forgotten one can't reach the whole
    // table.
    EXPECT_FALSE (database().Delete ("Test", {}));
    EXPECT_FALSE (database().UpdateRecordW ("Test", { { "name", "all" } }, {}));
    EXPECT_TRUE (database().Delete ("Test", { { "name", "e" } }));
    EXPECT_EQ (names(), "c");
}

TEST_F (Database, ScriptsSkipCommentsAndGoOnAfterAFailure)
{
    // The semicolon inside the quotes doesn't end its statement. The two failing inserts are
    // passed over, and the last insert isn't run because its semicolon is missing.
    EXPECT_TRUE (database().runScript ("# a comment\r\n\r\n"
                                       "INSERT INTO Test\r\n   VALUES ('a;b', 1);\r\n"
                                       "INSERT INTO Missing VALUES (1);\r\n"
                                       "INSERT INTO Missing VALUES (2);  -- nor is this one\r\n"
                                       "DELETE FROM Test WHERE number = 9; INSERT INTO Test VALUES ('c', 3);\r\n"
                                       "INSERT INTO Test VALUES ('cut off', 4)"));
    EXPECT_EQ (names(), "a;b|c");
    EXPECT_FALSE (database().isInTransaction());
}

// The window comes after it.
TEST_F (Database, ALongStatementInAScriptIsReadOnce)
{
    constexpr int rows = 20000;
    juce::MemoryOutputStream script;
    script << "INSERT INTO Test VALUES\n";

    // Every item has a semicolon and a line break inside its quotes. All of it is one statement of
    // some 40000 lines, which would take very long if each line meant reading it from the start
    // again.
    for (int i = 0; i < rows; ++i)
        script << "('" << i << "; described in about as many words\nas most items of a volume are', 1)" << (i + 1 < rows ? ",\n" : ";\n");

    const auto begun = desktop::secondsOfWork();
    EXPECT_TRUE (database().runScript (script.toString()));
    EXPECT_LT (desktop::secondsOfWork() - begun, 4);    // and not four times as much for twice as many
    EXPECT_EQ (database().Select ("SELECT count (*) FROM Test").last().integer (0), rows);
}

TEST_F (Database, AScriptReachesNoOtherFile)
{
    const auto folder = test::temporaryFolder();
    const auto file = [&] (const char* name) { return folder.getChildFile (name).getFullPathName().quoted ('\''); };

    // COMMIT tries to leave the script's transaction first, and the next statements try to reach
    // other files. The insert at the end shows that the script went on past all of them.
    database().runScript ("COMMIT;\nVACUUM INTO " + file ("copy") + ";\nATTACH " + file ("attached") + " AS other;\n"
                          "CREATE TABLE other.T (a);\nPRAGMA writable_schema = ON;\nSELECT load_extension (" + file ("code") + ");\n"
                          "INSERT INTO Test VALUES ('a', 1);");
    EXPECT_EQ (names(), "a");
    EXPECT_EQ (folder.getNumberOfChildFiles (File::findFiles), 0);
    // SQLite refuses VACUUM inside a transaction, so this also shows that none is left open and
    // that the script's limits ended with it.
    EXPECT_TRUE (database().InsertExec ("VACUUM"));
}

TEST_F (Database, WritesThatBelongTogetherHappenAllOrNotAtAll)
{
    // The task stores "a", then tries to store "b" in the table it is given. Its result decides:
    // with "Missing" it returns false, and "a" is taken back as well.
    const auto write = [] (const char* last) { return [last] { insert ("a", 1); return database().Insert (last, { { "name", "b" } }); }; };
    EXPECT_FALSE (database().inTransaction (write ("Missing")));
    EXPECT_EQ (names(), "");
    EXPECT_TRUE (database().inTransaction (write ("Test")));
    EXPECT_EQ (names(), "a|b");

    // Inside another transaction they wait for its end.
    database().BeginTransaction();
    EXPECT_TRUE (database().inTransaction (write ("Test")));
    // The inner transaction reported success, yet the outer one takes its rows back.
    database().Rollback();
    EXPECT_EQ (names(), "a|b");
}

TEST_F (Database, ReadsThatBelongTogetherSeeOneState)
{
    insert ("a", 1);
    std::thread writer;
    // The writer starts between the two reads, and both still find only "a". It is joined after
    // the call, since joining it inside would wait for a thread that is itself waiting.
    const auto seen = database().together ([&]
    {
        const auto before = names();
        writer = std::thread ([] { insert ("b", 2); });
        juce::Thread::sleep (50);
        return before + names();
    });
    writer.join();
    EXPECT_EQ (seen, "aa");
    EXPECT_EQ (names(), "a|b");    // the writer has waited
    EXPECT_FALSE (database().isInTransaction());
}

TEST_F (Database, SeveralThreadsReadOneState)
{
    // Twenty equal questions at once: if their answers differ, the threads have read different
    // states.
    const std::vector<SqlStatement> counts (20, "SELECT count (*) FROM Test");
    const auto numbers = [&]
    {
        std::set<int> different;

        for (const auto& rows : database().SelectTogether (counts))
            different.insert (rows.last().integer (0));

        return different;
    };

    // A writer that waits for the first read to end lets no other thread begin one.
    const auto isQuick = [start = juce::Time::getMillisecondCounter()] { return juce::Time::getMillisecondCounter() < start + 8000; };
    std::thread writer;
    // Inside this call the other threads must see the empty table too, although the writer has
    // begun.
    database().together ([&]
    {
        EXPECT_EQ (names(), "");
        writer = std::thread ([] { for (int i = 0; i < 300; ++i) insert ("x", i); });
        juce::Thread::sleep (50);
        EXPECT_EQ (numbers(), std::set ({ 0 }));
    });

    // Repeats while the writer adds its rows, until all 300 are seen or the time is up. The
    // numbers may grow from round to round but must agree within each.
    for (int seen = 0; seen < 300 && isQuick();)
    {
        const auto found = numbers();
        EXPECT_EQ (found.size(), 1u);
        seen = *found.begin();
    }

    writer.join();
    EXPECT_TRUE (isQuick());

    // Changes that only their own thread sees
    database().BeginTransaction();
    insert ("y", 0);
    // The added row isn't committed, so 301 can come only from reading on this thread's own
    // connection.
    EXPECT_EQ (numbers(), std::set ({ 301 }));
    database().Rollback();
    EXPECT_EQ (numbers(), std::set ({ 300 }));
    // Only the result of the failing query is marked, and the results keep the order of the
    // queries.
    EXPECT_TRUE (database().SelectTogether ({ "SELECT 1", "SELECT missing" }).back().failed());
}

TEST_F (Database, AThreadStaysOnTheFileThatItOpenedFirst)
{
    const auto copy = Databasefunc::getCatalogFile().getSiblingFile ("KorvaneTemp.db");
    insert ("before", 1);
    ASSERT_TRUE (Databasefunc::CopyDatabase (Databasefunc::getCatalogFile(), copy));

    onThread ([&]
    {
        // The path given with a thread's first statement decides its file. The calls after it name
        // none and still read the copy.
        EXPECT_TRUE (database().InsertExec ("INSERT INTO Test VALUES ('import', 2)", copy.getFullPathName()));
        EXPECT_EQ (names(), "before|import");

        // Others read the catalog, and when they close all connections, this one stays.
        onThread ([] { EXPECT_EQ (names(), "before"); Databasefunc::DestroyInstance(); });
        EXPECT_EQ (names(), "before|import");

        // Closed by the thread itself, its connection is gone, and the next call opens the
        // catalog.
        Databasefunc::DestroyInstance();
        EXPECT_EQ (names(), "before");
    });

    // An open connection sees the copy that comes back.
    EXPECT_EQ (names(), "before");
    EXPECT_TRUE (Databasefunc::CopyDatabase (copy, Databasefunc::getCatalogFile()));
    EXPECT_EQ (names(), "before|import");

    // A copy that can't be made leaves its target as it was.
    EXPECT_FALSE (Databasefunc::CopyDatabase (copy.getSiblingFile ("missing.db"), copy));
    EXPECT_TRUE (isSound (copy));
    EXPECT_TRUE (copy.deleteFile());
}

TEST_F (Database, AThreadTakesTheCatalogThatIsPutInItsPlace)
{
    insert ("before", 1);
    const auto catalog = Databasefunc::getCatalogFile(), backup = catalog.getSiblingFile ("backup.db");
    ASSERT_TRUE (Databasefunc::CopyDatabase (catalog, backup));
    insert ("since", 2);

    database().BeginTransaction();
    insert ("at that moment", 3);
    // The backup takes over the catalog's name while the connection still has the old file open in
    // a transaction. The rows "since" and "at that moment" go with the old file.
    ASSERT_EQ (std::rename (backup.getFullPathName().toRawUTF8(), catalog.getFullPathName().toRawUTF8()), 0);
    EXPECT_TRUE (database().Commit());    // to nowhere

    // By now the connection has to notice that the name belongs to another file, and open that.
    insert ("after", 4);
    onThread ([] { EXPECT_EQ (names(), "before|after"); });
    EXPECT_EQ (names(), "before|after");
}

TEST_F (Database, OtherUsersCantHoldTheCatalog)
{
    const auto catalog = Databasefunc::getCatalogFile();
    desktop::FileMode (catalog).set (0644);    // as in a library from an earlier version
    Databasefunc::DestroyInstance();
    // This insert opens the catalog anew, and the opening has to take the rights of all other
    // users away.
    insert ("mine", 1);
    EXPECT_EQ (desktop::FileMode (catalog).get(), 0600u);
}

TEST_F (Database, ReadersGoOnDuringALongImport)
{
    // Some 6 million bytes are written before the commit, so part of them has to leave the cache
    // early. The other thread must neither wait nor see any of it, and finds all the rows after
    // the commit.
    database().BeginTransaction();

    for (int i = 0; i < 12000; ++i)
        insert (String::repeatedString ("x", 500), i);    // more than the engine's cache holds

    onThread ([] { EXPECT_EQ (names (SqlStatement ("number >= 0")), ""); });
    EXPECT_TRUE (database().Commit());
    onThread ([] { EXPECT_EQ (database().Select ("SELECT name FROM Test").size(), 12000u); });
}

TEST_F (Database, ClosingWaitsForOtherThreadsStatements)
{
    std::atomic<bool> finished { false };
    std::thread reader ([&]
    {
        // Adds up 1 to 2000, which is 2000 * 2001 / 2 = 2001000, and takes long enough for a
        // closing to fall into it.
        const SqlStatement slow ("WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 2000) SELECT sum (i) FROM n");

        for (int i = 0; i < 300; ++i)
            EXPECT_EQ (database().Select (slow).last().integer (0), 2001000);

        finished = true;
    });

    // Closes again and again while the reader works. A running query has to finish first, and the
    // next one opens a connection again.
    while (! finished)
        Databasefunc::DestroyInstance();

    reader.join();
}

TEST_F (Database, ClosingEndsTheTransactionThatOthersWaitFor)
{
    database().BeginTransaction();
    insert ("lost", 1);
    std::thread writer ([] { insert ("kept", 2); });
    // Gives the writer time to reach the lock that this thread's transaction holds.
    juce::Thread::sleep (50);

    const auto start = juce::Time::getMillisecondCounter();
    // Closing takes the unfinished transaction back, so "lost" is gone and the writer can go on at
    // once.
    Databasefunc::DestroyInstance();
    writer.join();
    EXPECT_LT (juce::Time::getMillisecondCounter() - start, 5000u);
    EXPECT_EQ (names(), "kept");
}

// Run by the next test in a process of its own, until it is killed.
TEST (DISABLED_CatalogWriter, WritesWithoutEnd)
{
    // The path goes with the first statement only; it ties this thread to the file for all that
    // follow.
    const auto file = juce::SystemStats::getEnvironmentVariable ("CATALOG_TO_WRITE", {});
    database().InsertExec ("CREATE TABLE IF NOT EXISTS Test (name TEXT, number INTEGER); CREATE INDEX IF NOT EXISTS byName ON Test (name)",
                           file);

    for (int i = 0;; ++i)
        database().inTransaction ([&]
        {
            // Each transaction adds twenty rows with the same number, which lets the next test
            // recognise half a transaction. The names jump about, 919 for 1 and 838 for 2, so the
            // index changes in many places.
            for (int n = 0; n < 20; ++n)
                if (! database().Insert ("Test", { { "name", String (i * 7919 % 1000) + String::repeatedString ("y", 300) },
                                                   { "number", i } }))
                    return false;

            // Every fifth round also deletes old rows, always all those of a number: round 15
            // removes the numbers below 5.
            return i % 5 != 0 || database().InsertExec (SqlStatement ("DELETE FROM Test WHERE number < ?", i - 10));
        });
}

TEST_F (Database, AKilledWriterLeavesASoundCatalogWithWholeTransactions)
{
    const auto file = test::temporaryFolder().getChildFile ("Korvane.db");
    ::setenv ("CATALOG_TO_WRITE", file.getFullPathName().toRawUTF8(), 1);
    juce::Random random (1);

    for (int round = 0; round < 12; ++round)
    {
        const auto sizeBefore = file.getSize();
        juce::ChildProcess writer;
        // Starts this same program again with only the writer test chosen, and without collecting
        // its output.
        ASSERT_TRUE (writer.start ({ File::getSpecialLocation (File::currentExecutableFile).getFullPathName(),
                                     "--gtest_also_run_disabled_tests",
                                     "--gtest_filter=DISABLED_CatalogWriter.*" }, 0));
        // The first round waits for the file to appear. Later rounds find it there and go straight
        // on to the pause.
        EXPECT_TRUE (test::pumpUntil ([&] { return file.getSize() > 0 && (round > 0 || file.getSize() != sizeBefore); }));
        // Between 100 and 199 milliseconds, so that the kill comes at a different point of the
        // work. The fixed seed repeats the same pauses in each run.
        juce::Thread::sleep (100 + random.nextInt (100));
        writer.kill();
        writer.waitForProcessToFinish (5000);

        EXPECT_TRUE (isSound (file));
        SqlDbConnection connection (file.getFullPathName());
        // The file is kept from round to round and the writer counts from 0 again, so a number can
        // have 40 rows or more. A remainder when divided by 20 would mean a torn transaction.
        EXPECT_TRUE (connection.query ("SELECT number FROM Test GROUP BY number HAVING count (*) % 20 <> 0").isEmpty());
    }
}

namespace
{
    // The main program's notices, and what they send.
    struct Notices : Database
    {
        // Closes the one notice that the user gets.
        static void expectNotice (const char* title, const std::function<void()>& trouble)
        {
            bool isClosed = false;
            test::ModalAnswers answers ({ [&] (juce::Component& dialog)
            {
                EXPECT_EQ (dialog.getName(), title);
                test::ModalAnswers::click ("OK") (dialog);
                isClosed = true;
            } });
            // The notice may open only after the trouble is over, so the answer stays ready until
            // it has been used. The last pumping runs whatever closing the notice sets off.
            trouble();
            EXPECT_TRUE (test::pumpUntil ([&] { return isClosed; }));
            test::pumpPosted();
        }

        // Declared before the actions, which count into it when the program is asked to end.
        int shutdowns = 0;
        const EventActions actions { { Event::shutdownApplication, [this] { ++shutdowns; } } };
        CatalogNotices notices;
    };
}

TEST_F (Notices, ADamagedCatalogIsToldOnceAndEndsTheProgram)
{
    // The old connection has to go, or the noise wouldn't be read by opening the file.
    Databasefunc::DestroyInstance();
    juce::MemoryBlock noise (20000);
    juce::Random (3).fillBitsRandomly (noise.getData(), noise.getSize());
    EXPECT_TRUE (Databasefunc::getCatalogFile().replaceWithData (noise.getData(), noise.getSize()));

    expectNotice (TzDialogNotification, []
    {
        EXPECT_TRUE (database().Select ("SELECT 1").failed());
        // The failure on a second thread brings no second notice, and the insert after it doesn't
        // either.
        onThread ([] { EXPECT_TRUE (database().Select ("SELECT 1").failed()); });
    });
    EXPECT_FALSE (database().InsertExec ("DELETE FROM Test"));
    test::pumpPosted();
    EXPECT_EQ (shutdowns, 1);

    // The damaged file must stay byte for byte the same, so that nothing is lost that might still
    // be rescued from it.
    juce::MemoryBlock after;
    EXPECT_TRUE (Databasefunc::getCatalogFile().loadFileAsData (after));
    EXPECT_EQ (after, noise);
}

TEST_F (Notices, AFullDriveIsToldAndTheCatalogStaysAsItWas)
{
    insert ("kept", 1);
    EXPECT_TRUE (database().InsertExec ("PRAGMA max_page_count = 1"));    // no page more than there are

    expectNotice (TzDialogError, []
    {
        // The rows need up to 5 million bytes, so an insert soon fails. Returning false then takes
        // back the whole transaction, "lost" included.
        EXPECT_FALSE (database().inTransaction ([]
        {
            insert ("lost", 2);

            for (int i = 0; i < 1000; ++i)
                if (! database().Insert ("Test", { { "name", String::repeatedString ("z", 5000) } }))
                    return false;

            return true;
        }));
    });

    EXPECT_EQ (names(), "kept");
    // The page limit belongs to the connection and ends with it; the file is then checked through
    // a new one.
    Databasefunc::DestroyInstance();
    EXPECT_TRUE (isSound (Databasefunc::getCatalogFile()));
}

TEST_F (Notices, ALockedCatalogIsToldAfterAWhile)
{
    // The timeout applies to this connection only, so it has to be set on the one that will wait.
    EXPECT_TRUE (database().InsertExec ("PRAGMA busy_timeout = 50"));    // instead of the usual patience
    SqlDbConnection other (Databasefunc::getCatalogFile().getFullPathName());
    // The second connection's lock keeps even the reader out until COMMIT.
    EXPECT_TRUE (other.exec ("BEGIN EXCLUSIVE"));
    expectNotice (TzDialogError, [] { EXPECT_TRUE (database().Select ("SELECT name FROM Test").failed()); });
    EXPECT_TRUE (other.exec ("COMMIT"));
    EXPECT_EQ (names(), "");
}

TEST_F (Database, PresetsKeepTheirOrder)
{
    for (auto* name : { "Zebra", "it's mine", "Alpha" })
        EXPECT_TRUE (PresetsDB::addPresetRecord ({ "Audio", "<a b=\"1\"/>", name }));

    EXPECT_TRUE (PresetsDB::addPresetRecord ({ "A later type", "", "x", 0, "sub" }));
    // Renaming changes the record in its place: the second preset stays second, and nothing is
    // sorted by name.
    EXPECT_TRUE (PresetsDB::updatePresetRecord (PresetsDB::getPresetRecord ("Audio")[1], "it's yours"));

    const auto presets = PresetsDB::getPresetRecord ("Audio");
    ASSERT_EQ (presets.size(), 3u);
    EXPECT_EQ (presets[0].presetName, "Zebra");
    EXPECT_EQ (presets[1].presetName, "it's yours");
    EXPECT_EQ (presets[1].presetValue, "<a b=\"1\"/>");
    // None was given when the preset was added, so this is the default.
    EXPECT_EQ (presets[1].presetSource, 1);
    EXPECT_EQ (PresetsDB::getPresetTypes(), juce::StringArray ({ "Audio", "A later type" }));
    // The last field given above, "sub", has to match as well, so another value finds nothing.
    EXPECT_TRUE (PresetsDB::getPresetRecord ("A later type", "other").empty());

    EXPECT_TRUE (PresetsDB::deletePresetRecord (presets[1]));
    EXPECT_EQ (PresetsDB::getPresetRecord ("Audio").size(), 2u);
}

// Earlier versions took names that differ in letter case, and then gave two presets the same one.
TEST_F (Database, PresetsOfOneNameAreTwo)
{
    // Joins each name with its value, since the value alone tells presets of the same name apart.
    const auto names = []
    {
        juce::StringArray all;

        for (auto& preset : PresetsDB::getPresetRecord ("Colours"))
            all.add (preset.presetName + "=" + preset.presetValue);

        return all.joinIntoString (" ");
    };

    // Storing doesn't check the name, so three presets called "Sky" can be made here.
    for (auto* value : { "blue", "red", "green" })
        PresetsDB::addPresetRecord ({ "Colours", value, "Sky" });

    // Only the chosen record may change. A search by type and name would rename all three.
    EXPECT_TRUE (PresetsDB::updatePresetRecord (PresetsDB::getPresetRecord ("Colours")[1], "Rose"));
    EXPECT_EQ (names(), "Sky=blue Rose=red Sky=green");
    EXPECT_TRUE (PresetsDB::deletePresetRecord (PresetsDB::getPresetRecord ("Colours")[0]));
    EXPECT_EQ (names(), "Rose=red Sky=green");

    // Makes a name count as taken for this type although no preset with it is stored; for other
    // types it stays free.
    const PresetsDB::OtherEntries entries { "Colours", { "As it is" } };
    const auto rose = PresetsDB::getPresetRecord ("Colours")[0];

    // Letter case and a space at the end make no difference.
    for (auto* name : { "sky", "ROSE ", "custom", "as it Is" })
        EXPECT_TRUE (PresetsDB::isNameTaken ("Colours", name)) << name;

    // A preset doesn't stand in its own way, so it can keep its name or change the letter case.
    EXPECT_FALSE (PresetsDB::isNameTaken ("Colours", "rose", &rose));
    EXPECT_FALSE (PresetsDB::isNameTaken ("Others", "As it is"));
}

TEST_F (Database, APresetThatCouldntBeLoadedAgainIsntSaved)
{
    // 101 elements, each inside the one before. The record is refused as a whole, and nothing is
    // left under its type.
    const auto deep = juce::String::repeatedString ("<a>", 101) + juce::String::repeatedString ("</a>", 101);
    EXPECT_FALSE (PresetsDB::addPresetRecord ({ "Deep", deep, "x" }));
    EXPECT_TRUE (PresetsDB::getPresetRecord ("Deep").empty());
}

// They stored quotes as apostrophes, too.
TEST_F (Database, PresetsWithApostrophesAreReadAgain)
{
    // Apostrophes enclose the values and also occur in them, so an XML parser would end "Anna's
    // 900" after "Anna". The third document is in order and has its quotes written as entities.
    const std::pair<const char*, const char*> documents[]
    {
        { "<S>\n  <C W='9' Preset='Anna's 900' b=''/>\n</S>", "Anna's 900" },
        { "<?xml version='1.0' encoding='UTF-8'?> <S><C Preset='/home/o'neil/Anna's'/></S>", "/home/o'neil/Anna's" },
        { "<S><C Preset='Plain &quot;wall&quot;'/></S>", "Plain \"wall\"" }
    };

    for (auto& [stored, value] : documents)
    {
        PresetsDB::addPresetRecord ({ "Damaged", stored, "x" });
        // back() is the record just added, since the earlier rounds store under the same type and
        // name. The text must parse by the time it comes back.
        const auto document = juce::parseXML (PresetsDB::getPresetRecord ("Damaged").back().presetValue);
        ASSERT_NE (document, nullptr) << stored;
        EXPECT_EQ (document->getChildElement (0)->getStringAttribute ("Preset"), juce::String (value));
    }

    // A text that can be parsed has to come back character for character.
    EXPECT_EQ (PresetsDB::getPresetRecord ("Damaged").back().presetValue, juce::String (documents[2].first)) << "it was sound";
}

TEST_F (Database, UpdatesOfTheProgramAreRecorded)
{
    // The single item shows that a new catalog has none to begin with. Its name isn't passed in
    // here but comes from the recording itself.
    KorvaneUpdatesDB::UpdateDB ("2", "3.90");
    const auto items = KorvaneUpdatesDB::GetItemDetailsFromDb();
    ASSERT_EQ (items.size(), 1u);
    EXPECT_EQ (items[0].name, "Korvane 3.0.app");
    EXPECT_EQ (items[0].version, "3.90");
}
