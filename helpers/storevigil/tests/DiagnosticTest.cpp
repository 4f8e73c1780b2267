/*
 * Plays whole runs against a catalog on disk. A list of answers takes the user's part, one for
 * each window in the order in which the windows come, so a test also fixes how many scans, repairs
 * and questions a run takes. The fixture makes the catalog anew for each test, the tests add
 * broken volumes to it, and summary() shows what is left afterwards. An answer can also change the
 * catalog while its window stands, which is how work during a run is tested.
 */
#include <storevigil/DiagnosticRun.h>
#include <kit/database/CatalogDatabase.h>
#include <testkit/Dialogs.h>
#include <widgetry/dialogs/DialogStyle.h>
#include <widgetry/skin/KvLookAndFeel.h>

using desktop::Program;
using juce::File;
using juce::String;
using test::itEndsByItself;
using test::saying;

namespace
{
    struct Diagnostics : testing::Test
    {
        Diagnostics()
        {
            juce::LookAndFeel::setDefaultLookAndFeel (&look);
            DialogStyle::get().titleStandsLeft = true;
            // The connection is closed before the file goes, so that the new catalog isn't reached
            // through one to the deleted file.
            Databasefunc::DestroyInstance();
            Databasefunc::getCatalogFile().deleteFile();
            Databasefunc::CreateCatalog();
            addVolume (1, 4, "Sound", true);
            // A volume without places that still counts as sound: the first test finds no errors
            // with it there, and the repairs have to leave it alone.
            change ("INSERT INTO All_Products_Table (volumeIdentifier, productIdentifier, volumeName) VALUES (2, 37, 'Templates')");
        }

        // The default must be let go here, because the member look is destroyed right after this
        // body.
        ~Diagnostics() override    { juce::LookAndFeel::setDefaultLookAndFeel (nullptr); }

        static void change (const SqlStatement& statement)    { EXPECT_TRUE (Databasefunc::Instance()->InsertExec (statement)); }

        // With two contents, of which the second may lack its items.
        static void addVolume (int id, int line, const char* name, bool isWhole)
        {
            change ({ "INSERT INTO All_Products_Table (volumeIdentifier, productIdentifier, volumeName) VALUES (?, ?, ?)", id,
                      line, name });
            change ({ "INSERT INTO Preview_Disc_Info (volumeIdentifier) VALUES (?)", id });

            // Volume 3 gets the contents 30 and 31, and the item of a content has the same number.
            // Unless the volume is whole, 31 has a place and a keyword but no item, which makes it
            // an orphan.
            for (const int content : { 10 * id, 10 * id + 1 })
            {
                change ({ "INSERT INTO Category_Info_Table (volumeIdentifier, contentIdentifier) VALUES (?, ?)", id, content });
                change ({ "INSERT INTO Keywords_Info_Table (volumeIdentifier, itemIdentifier) VALUES (?, ?)", id, content });

                if (isWhole || content == 10 * id)
                    change ({ "INSERT INTO Products_Data_Table (contentIdentifier, itemIdentifier) VALUES (?, ?)", content, content });
            }
        }

        // Names of the volumes, and the numbers of places, items, keywords and discs.
        static String summary()
        {
            // The fixture alone gives "Sound,Templates 2221": two places, two items, two keywords
            // and one disc, which belong to volume 1. The counts stand without a gap, so they can
            // be told apart only while each is below ten.
            return Databasefunc::Instance()
                ->Select ("SELECT (SELECT group_concat (volumeName) FROM (SELECT volumeName FROM "
                          "All_Products_Table ORDER BY volumeIdentifier)) || ' ' || (SELECT count (*) FROM "
                          "Category_Info_Table) || (SELECT count (*) FROM Products_Data_Table) || (SELECT count "
                          "(*) FROM Keywords_Info_Table) || (SELECT count (*) FROM Preview_Disc_Info)")
                .last()
                .text (0);
        }

        static void run (std::vector<test::ModalAnswers::Answer> answers)
        {
            // The start window and the first scan are the same in each run, so the tests list just
            // what follows them.
            answers.insert (answers.begin(), { saying ("will scan for errors", "Next", "diagnostic-start"), itEndsByItself });
            const test::ModalAnswers user (std::move (answers));
            storevigil().run();
        }

        static test::ModalAnswers::Answer listing (const String& volumes, const String& button)
        {
            return [=] (juce::Component& dialog)
            {
                // Blanks and tabs are taken out of the list before it is compared, so the expected
                // names are written without them.
                EXPECT_EQ (test::find<juce::Viewport> (dialog)->getViewedComponent()->getDescription().removeCharacters (" \t"), volumes);
                saying ("following", button, "diagnostic-" + button) (dialog);
            };
        }

        KvLookAndFeel look;
    };
}

TEST_F (Diagnostics, ASoundCatalogPassesAndADamagedOneDoesNot)
{
    run ({ saying ("No errors found!") });

    // The file still opens as a database; that a table is missing is enough for the scan to call
    // it damaged.
    change ("DROP TABLE Products_Data_Table");
    run ({ saying ("is damaged and can't be repaired here") });

    Databasefunc::DestroyInstance();
    Databasefunc::getCatalogFile().replaceWithText (String::repeatedString ("no database ", 1000));
    run ({ saying ("is damaged and can't be repaired here") });
}

TEST_F (Diagnostics, BrokenVolumesGoAndWhatTheUserDidMeanwhileStays)
{
    addVolume (3, 5, "Half", false);
    change ("INSERT INTO All_Products_Table (volumeIdentifier, productIdentifier, volumeName) VALUES (4, 5, 'Empty')");
    const auto before = summary();
    run ({ listing ("SwoopetsHD\nEmpty\nHalf", "Cancel") });
    EXPECT_EQ (summary(), before);

    ASSERT_TRUE (desktop::SingleInstance::claim (Program::korvane, {}));
    const auto workOnAndQuit = [] (juce::Component& dialog)
    {
        addVolume (5, 4, "New", true);
        addVolume (6, 1, "Worse", false);
        desktop::SingleInstance::release();
        saying ("currently running", "Retry") (dialog);
    };

    // The first Retry finds the program still running, the second comes after it has ended. The
    // next scan finds volume 6 besides 3 and 4, so instead of a repair the longer list is shown.
    // Agreed to, it leads to one more scan, which finds the same three, and then to the repair.
    run ({ listing ("SwoopetsHD\nEmpty\nHalf", "Repair"), saying ("currently running", "Retry"), workOnAndQuit, itEndsByItself,
           listing ("SwoopetsHD\nEmpty\nHalf\nNoisewell\nWorse", "Repair"), itEndsByItself, itEndsByItself,
           listing ("SwoopetsHD\nEmpty\nHalf\nNoisewell\nWorse", "OK"), saying ("successfully fixed") });
    // Volumes 1 and 5 are left with two places, items and keywords and a disc each; Templates has
    // none of them.
    EXPECT_EQ (summary(), "Sound,Templates,New 4442");
}

// He starts the program during the repair and quits it before that ends, or puts a backup of the catalog in its place.
TEST_F (Diagnostics, WhatTheCatalogGetsDuringTheRepairStays)
{
    const auto catalog = Databasefunc::getCatalogFile(), backup = test::temporaryFolder().getChildFile ("backup.db");
    addVolume (3, 5, "Half", false);
    addVolume (5, 4, "Backed up", true);
    ASSERT_TRUE (Databasefunc::CopyDatabase (catalog, backup));
    change ("DELETE FROM All_Products_Table WHERE volumeIdentifier = 5");

    const auto repairDuring = [] (const std::function<void()>& work)
    {
        const auto meanwhile = [=] (juce::Component& dialog) { work(); itEndsByItself (dialog); };
        // The change comes while the first repair is under way, so that copy is given up. A third
        // scan and a second repair follow, without a new question because the broken volumes are
        // the same.
        run ({ listing ("SwoopetsHD\nHalf", "Repair"), itEndsByItself, meanwhile, itEndsByItself, itEndsByItself,
               listing ("SwoopetsHD\nHalf", "OK"), saying ("successfully fixed") });
    };

    // This case is noticed by the version, the one with the backup by the file identifier. The
    // backup holds Half too, so its repair also needs no second question.
    repairDuring ([] { addVolume (6, 4, "New", true); });
    EXPECT_EQ (summary().upToFirstOccurrenceOf (" ", false, false), "Sound,Templates,New");

    addVolume (3, 5, "Half", false);
    repairDuring ([&] { EXPECT_TRUE (backup.moveFileTo (catalog)); });
    // Cut at the last blank, as the name "Backed up" has one itself.
    EXPECT_EQ (summary().upToLastOccurrenceOf (" ", false, false), "Sound,Templates,Backed up");
}

TEST_F (Diagnostics, ARepairThatFailsChangesNothing)
{
    addVolume (3, 5, "Half", false);
    // The trigger is part of the database and so goes along into the copy, where it makes the
    // repair fail.
    change ("CREATE TRIGGER refuse BEFORE DELETE ON Preview_Disc_Info BEGIN SELECT RAISE (ABORT, 'no'); END");
    const auto before = summary();
    run ({ listing ("SwoopetsHD\nHalf", "Repair"), itEndsByItself, itEndsByItself,
           saying ("could not be repaired. The database was left as it was.") });
    EXPECT_EQ (summary(), before);
}

static test::ModalAnswers::Answer choosing (const File& file)
{
    return [=] (juce::Component& dialog)
    {
        auto& browser = *test::find<juce::FileBrowserComponent> (dialog);
        browser.setRoot (file.getParentDirectory());
        browser.setFileName (file.getFileName());
        dialog.exitModalState (1);
    };
}

static void cancel (juce::Component& chooser)    { chooser.exitModalState (0); }

TEST_F (Diagnostics, WhatIsToBeInstalledAgainIsListedUntilItIsSaved)
{
    const auto report = test::temporaryFolder().getChildFile ("report.txt");
    const auto save = listing ("SwoopetsHD\nHalf", "Save to File...");

    addVolume (3, 5, "Half", false);
    // After the cancelled choice of a file the list comes back, and only the second attempt writes
    // it. The text ends with the last volume, without a line break.
    run ({ listing ("SwoopetsHD\nHalf", "Repair"), itEndsByItself, itEndsByItself, save, cancel, save, choosing (report),
           saying ("successfully fixed") });
    EXPECT_TRUE (report.loadFileAsString().endsWith ("Half"));
}

// Its ending is ".txt", whatever was typed. A folder from an archive can have a link of that name.
TEST_F (Diagnostics, TheReportReplacesNoOtherFileUnasked)
{
    const auto folder = test::temporaryFolder(), report = folder.getChildFile ("report.txt"), notes = folder.getChildFile ("Notes.txt");
    ASSERT_TRUE (notes.replaceWithText ("his own") && notes.createSymbolicLink (folder.getChildFile ("volumes.txt"), false));
    const auto save = [] (const std::vector<diagnostics::VolumeInfo>& products, std::vector<test::ModalAnswers::Answer> answers)
    {
        const test::ModalAnswers user (std::move (answers));
        return storevigil::saveCorruptedProductDetailsToFile (products);
    };

    // "report.doc" is saved as "report.txt", which is new and needs no question. The next two
    // names also get ".txt" and then meet that report and the link; after each "No" the chooser is
    // there again and has to be cancelled.
    EXPECT_TRUE (save ({ { "A", { String::fromUTF8 ("ä1"), "a2" } }, { "B", { "b1" } } }, { choosing (report.withFileExtension ("doc")) }));
    EXPECT_FALSE (save ({}, { choosing (report.withFileExtension ("")), saying ("already Exists", "No"), cancel }));
    EXPECT_FALSE (save ({}, { choosing (folder.getChildFile ("volumes")), saying ("leads to " + notes.getFullPathName(), "No"), cancel }));
    EXPECT_EQ (report.loadFileAsString(),
               String::fromUTF8 ("Please reinstall the following products in Korvane 3\r\n\r\nA\r\n\tä1\r\n\ta2\r\nB\r\n\tb1"));
    EXPECT_EQ (notes.loadFileAsString(), "his own");
}

TEST_F (Diagnostics, TheRealProgramRepairs)
{
    addVolume (3, 5, "Half", false);
    // Starts the program itself in place of a storevigil object, so its main() and HelperProgram
    // are tested along with the run.
    EXPECT_EQ (test::runAgreeing (desktop::Programs::file (Program::diagnostics)), 0);
    EXPECT_EQ (summary(), "Sound,Templates 2221");
}
