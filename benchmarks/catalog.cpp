// A catalog of 200,000 items in 100 volumes: listings and searches, records built, beside the SQL alone as a database shell
// runs and prints it.
#include <korvane3/catalog/Listings.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/products/livewalls/Livewalls.h>
#include <kit/KvLogger.h>
#include <kit/ProductNumbers.h>
#include <kit/database/CatalogDatabase.h>
#include <benchmarks/Case.h>
#include <sqlite3.h>

namespace
{
    // 100 * 5 * 400 makes the 200,000 items; each volume has 2,000.
    constexpr int volumes = 100, categoriesInAVolume = 5, itemsInACategory = 400;
    // In the order of field1 to field11 in addItem's INSERT, where field1 holds the id, field2 the
    // name and so on. A change here needs the same change there.
    constexpr const char* keys = "id name type description frames originalfps resx resy resolution contentType sourceFileSize";

    // Volumes take these in turn: volume 9 belongs to lines[9 % 8], which is kSwoopetsHD.
    const std::vector<ProductTypes> lines { kSwoopets, kSwoopetsHD, kSnapreel, kLivewalls, kStrumvault, kQuillora, kInkforms, kChapelvine };

    std::vector<juce::String> makeWords()
    {
        std::vector<juce::String> words;
        // A fixed seed, as in addItem, so that each run builds the same catalog and searches for
        // the same words.
        juce::Random random (5);

        for (int i = 0; i < 570; ++i)    // with eight to an item each word finds 1.4 %
        {
            auto& word = words.emplace_back();

            // Words have 4, 5 or 6 letters in turn.
            for (int letters = 4 + i % 3; --letters >= 0;)
                word << juce::String::charToString ((juce::juce_wchar) ('a' + random.nextInt (26)));
        }

        return words;
    }

    juce::String volumeName (int volume)    { return "Volume " + juce::String (volume); }
    // The list is made at the first call and then kept, so the returned reference stays valid. The
    // index wraps round, so any round number that isn't negative will do.
    const juce::String& word (int i)        { static const auto words = makeWords(); return words[(size_t) i % words.size()]; }

    void addItem (int volume, int content, int item)
    {
        const juce::String id = "DB" + juce::String (item).paddedLeft ('0', 6);
        const auto line = lines[(size_t) volume % lines.size()];
        static juce::Random random (6);
        juce::StringArray keywords;

        // Draws are independent, so an item may get a word twice.
        for (int i = 0; i < 8; ++i)
            keywords.add (word (random.nextInt (570)));

        KorvaneDB::execute ("INSERT INTO Products_Data_Table (contentIdentifier, itemIdentifier, field1, field2, field3, field4, field5, "
                            "field6, field7, field8, field9, field10, field11, field12) VALUES (?, ?, ?, ?, '1', 'Drawn loop with soft "
                            "light', '450', '29.97', '720', '486', 'ntsc', '1', '12', ?)", content, item, id,
                            "Slow Ripples " + juce::String (item), item % 2000);
        // Both rows carry the same id, which ties an item to its keywords. The volume's number
        // must be the one its row in All_Products_Table has.
        KorvaneDB::execute ("INSERT INTO Keywords_Info_Table VALUES (?, ?, ?, ?, '', ?, 12)",
                            line, 1000000001 + volume, id, keywords.joinIntoString (","), item);
    }

    void makeCatalog()
    {
        KvLogger::getInstance();
        KvFacadeFactory::setLines (ProductLine::all());
        // The open database is closed before its file is deleted, and CreateCatalog then starts an
        // empty one.
        Databasefunc::DestroyInstance();
        Databasefunc::getCatalogFile().deleteFile();    // a program that was started for another case left its own
        Databasefunc::CreateCatalog();
        auto& database = *Databasefunc::Instance();
        // One transaction for over 400,000 rows; without it SQLite would commit each insert by
        // itself.
        database.BeginTransaction();

        for (const auto line : lines)
            KorvaneDB::SetProductKeys (line, juce::StringArray::fromTokens (keys, " ", {}));

        // content and item count on across volumes, so they are unique in the whole catalog.
        // Volume 0 holds contents 1 to 5 and items 1 to 2000, volume 1 contents 6 to 10.
        for (int volume = 0, content = 0, item = 0; volume < volumes; ++volume)
        {
            const auto line = lines[(size_t) volume % lines.size()];
            // No volumeIdentifier is given here, while the categories and keywords below use
            // 1000000001 + volume. They fit together only if the table numbers its rows from
            // 1000000001 in the order of insertion.
            database.Insert ("All_Products_Table",
                             { { "productIdentifier", line }, { "volumeName", volumeName (volume) }, { "version", "1" },
                               { "volumeNumber", volume }, { "productInfo", 1 }, { "option", 1 }, { "catalogFolder", "/catalog" } });

            for (int category = 0; category < categoriesInAVolume; ++category)
            {
                database.Insert ("Category_Info_Table", { { "contentIdentifier", ++content }, { "productIdentifier", line },
                                                          { "volumeIdentifier", 1000000001 + volume }, { "parentId", "Source" },
                                                          { "category1_Id", "Category " + juce::String (category) }, { "discId", "D1" } });

                for (int i = 0; i < itemsInACategory; ++i)
                    addItem (volume, content, ++item);
            }
        }

        database.Commit();
    }

    // The shell: runs the statements and writes their rows as text.
    class Shell
    {
    public:
        // Opens a connection of its own to the catalog's file, so the catalog must be complete and
        // committed by then.
        Shell()
        {
            sqlite3_open (Databasefunc::getCatalogFile().getFullPathName().toRawUTF8(), &database);
            // Lets SQLite read up to 256 MB of the file through a memory map.
            sqlite3_exec (database, "PRAGMA mmap_size = 268435456", nullptr, nullptr, nullptr);
        }

        ~Shell()    { sqlite3_close (database); }

        void run (const juce::String& statements)
        {
            output.clear();
            // Called for each row. Columns are parted by a bar and rows by a line break, and NULL
            // becomes empty text. A result other than 0 would stop the query.
            const auto print = [] (void* to, int columns, char** values, char**)
            {
                for (int i = 0; i < columns; ++i)
                    static_cast<std::string*> (to)->append (values[i] != nullptr ? values[i] : "").append (i + 1 < columns ? "|" : "\n");

                return 0;
            };
            // Once false, isSound stays false and later statements aren't run at all. A query
            // without rows counts as a failure, so a wrong name can't pass for a fast result.
            isSound = isSound && sqlite3_exec (database, statements.toRawUTF8(), print, &output, nullptr) == SQLITE_OK && ! output.empty();
        }

        bool isSound = true;

    private:
        sqlite3* database = nullptr;
        std::string output;
    };

    // Wraps a job for either side: it gets the round's number and a Shell, in which it also notes
    // failure.
    Case::Side onCatalog (std::function<void (int round, Shell&)> job)
    {
        return [=] (benchmark::State& state)
        {
            // All sides come from this one lambda and share the static, so the catalog is built
            // once in a process and outside the timed loop.
            static const bool isMade = (makeCatalog(), true);
            juce::ignoreUnused (isMade);
            Shell shell;
            // Round 0 isn't timed; it warms the caches and prepares what is made at first use.
            // Timed rounds start at 1.
            job (0, shell);
            int round = 0;

            for (auto _ : state)
                job (++round, shell);

            if (! shell.isSound)
                state.SkipWithError ("rows are missing");
        };
    }

    Case list { "D1", "list 2,000 items with keywords", 1.5, onCatalog ([] (int round, Shell& shell)
    {
        // Each round lists the next volume, and starts over after 100, so no volume is listed
        // twice in a row.
        const auto volume = round % volumes;
        const auto line = lines[(size_t) volume % lines.size()];
        const auto items = KorvaneDB::getContents (line, volumeName (volume), "1");
        KorvaneDB::setKeywords (*items, volumeName (volume), "1");
        // Five categories of 400 items. A shorter list marks the case as failed.
        shell.isSound = shell.isSound && items->size() == 2000;
    }),
    onCatalog ([] (int round, Shell& shell)
    {
        // The first statement goes from the volume by way of its categories to the items, in the
        // order of insertion; the second fetches the keywords. The shell leaves the two unjoined.
        shell.run ("SELECT d.itemIdentifier, d.field1, d.field2, d.field3, d.field4, d.field5, d.field6, d.field7, d.field8, d.field9, "
                   "d.field10, d.field11, d.field12 FROM All_Products_Table v JOIN Category_Info_Table c ON c.volumeIdentifier = "
                   "v.volumeIdentifier JOIN Products_Data_Table d ON d.contentIdentifier = c.contentIdentifier "
                   "WHERE v.volumeName = '" + volumeName (round % volumes) + "' AND v.version = '1' ORDER BY d.rowid; "
                   "SELECT contentId, keywords FROM Keywords_Info_Table WHERE volumeIdentifier = "
                       + juce::String (1000000001 + round % volumes));
    }) };

    [[maybe_unused]] const auto& isBrief = list.brief();

    const Case search { "D2", "search one word in 200,000 items", 0.8, onCatalog ([] (int round, Shell& shell)
    {
        // A word is drawn by about 8 / 570 of the items, some 2,800 of 200,000, so more than 1,000
        // hits can be expected of each word.
        shell.isSound = shell.isSound
                     && KorvaneDB::getContentsOnSearch (word (round), true, kCatalogKeywords, kNoProductType, {}, {})->size() > 1000;
    }),
    onCatalog ([] (int round, Shell& shell)
    {
        // A pattern that starts with % can't use an index, so all keywords are scanned. The plus
        // sign before volumeIdentifier keeps SQLite from choosing an index on that column instead.
        // makeCatalog sets productInfo to 1 for every volume, so none is left out.
        shell.run ("SELECT productIdentifier, contentId, itemIdentifier, volumeIdentifier FROM Keywords_Info_Table "
                   "WHERE keywords LIKE '%" + word (round) + "%' AND +volumeIdentifier IN "
                   "(SELECT volumeIdentifier FROM All_Products_Table WHERE productInfo IN (1, 3)) ORDER BY productIdentifier, contentId");
    }) };
}
