/*
 * Exercises two ways of getting a catalog of volumes back: rebuilding the database from the
 * documents, lists and folders that outlive it, and taking volumes over from an older catalog
 * folder. A restore test typically installs small volumes, harms or deletes the database, runs the
 * check that is made at a start, and compares the resulting rows and files. The migration tests
 * extend the same fixture with a copied older catalog, and either play the wizard through scripted
 * dialog answers or run the survey thread and hand what it found to the migrating thread.
 * Database, preferences and catalog folder are shared by the whole process, so tests that redirect
 * or lock one of them put it back before they end.
 */
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/import/CatalogImport.h>
#include <korvane3/catalog/install/InstalledSinceBackup.h>
#include <korvane3/catalog/migrate/VolumeMigration.h>
#include <korvane3/catalog/refill/CatalogRefill.h>
#include <korvane3/catalog/refill/SavedVolumes.h>
#include <korvane3/catalog/tests/InstallFixture.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <kit/KvEventHandler.h>
#include <kit/ProductNumbers.h>
#include <kit/database/CatalogFile.h>
#include <platform/MadeFiles.h>
#include <platform/desktop/Installation.h>
#include <platform/tests/SilentDrive.h>
#include <widgetry/dialogs/FolderField.h>
#include <testkit/Dialogs.h>
#include <testkit/FullDrive.h>
#include <testkit/SlowServer.h>
#include <toolkit/OutOfReach.h>
#include <fstream>
#include <sys/stat.h>
#include <unistd.h>

using test::ModalAnswers;

// The catalog folder is emptied before each test, because the tests compare whole tables and file
// counts, which leftovers of an earlier test would change.
struct Restore : Install
{
    Restore()    { emptyCatalogFolder(); }

    // The disc is deleted once the job has run, so a later restore can't read from it and has to
    // live on what the installation left behind. The volume lands in a folder named after its id
    // below the given place, for example "B_ELSEWHERE" below a temporary folder.
    static void install (const char* id, const char* product = "Swoopets", const File& place = installed ({}))
    {
        const auto disc = makeDisc (id, product);
        auto job = jobFor (disc);
        job.installPath = place.getFullPathName();
        EXPECT_TRUE (run (job));
        disc.deleteRecursively();
    }

    // Only the database goes; documents, lists and volume folders stay, and those are what a
    // restore works from. The instance is destroyed first so that no connection is still open on
    // the file when it is deleted.
    static void loseCatalog()
    {
        Databasefunc::DestroyInstance();
        Databasefunc::getCatalogFile().deleteFile();
        EXPECT_TRUE (Databasefunc::CreateCatalog());
    }

    // Gives one text per volume, sorted by disc id: the id, productInfo, productState and, only
    // where productInfo is above 0, the option with the folder directly behind it. A volume that
    // was given up therefore reads "C_GIVEN_UP 0 1", and one in the catalog "A_HERE 1 1
    // 1/path/A_HERE".
    static String volumes()
    {
        return textsOf (SqlStatement ("SELECT previewDiscId || ' ' || productInfo || ' ' || productState || iif (productInfo > 0, ' ' || "
                                      "option || catalogFolder, '') FROM All_Products_Table NATURAL JOIN Products_Schema_Table ORDER BY 1"))
            .joinIntoString (", ");
    }
};

// Covers four kinds of volume at once: in the catalog folder, in a folder elsewhere, given up, and
// previewed from the web. The expected text is the same after every harm, and each round starts
// from the database that the round before has restored, so a loss in one round would show in the
// next as well.
TEST_F (Restore, BringsEveryVolumeBackAsItWas)
{
    const auto elsewhere = test::temporaryFolder();
    install ("A_HERE");
    install ("B_ELSEWHERE", "Chapelvine", elsewhere);
    install ("C_GIVEN_UP");
    giveUpProduct ("C_GIVEN_UP Volume", "2", false);

    {
        const auto disc = makeDisc ("D_WEB", "Livewalls");
        ModalAnswers answers ({ watch });
        EXPECT_TRUE (previewFrom (kPreviewsOnWeb, *describeVolume (findCatalogDocument (disc, "D_WEB"))));
        disc.deleteRecursively();
    }

    // The folder elsewhere must not be in this list, yet B_ELSEWHERE comes back with its folder in
    // the rounds below. Its place is thus remembered outside the documents folder, in the list
    // beside the database that is deleted further down.
    const auto carried = installed ("UpdatesXML/Volumes.list").loadFileAsString();    // others may share the catalog
    EXPECT_TRUE (carried.contains (installed ("A_HERE").getFullPathName()) && ! carried.contains (elsewhere.getFullPathName())) << carried;

    // D_WEB ends right after its option, because a volume that is only previewed from the web has
    // no folder.
    const auto expected = "A_HERE 1 1 1" + installed ("A_HERE").getFullPathName() + ", B_ELSEWHERE 3 1 1" + elsewhere.getFullPathName()
                           + "/B_ELSEWHERE, C_GIVEN_UP 0 1, D_WEB 1 1 3";
    const auto file = Databasefunc::getCatalogFile();
    using Bytes = juce::MemoryBlock;

    // Each harm changes the bytes that are then written back over the database. An emptied block
    // does stand for a deleted file, since JUCE's replaceWithData deletes the file when it is
    // given no bytes. Overwriting the end leaves the header intact, so that damage can't be
    // noticed from the first bytes alone.
    const std::pair<const char*, std::function<void (Bytes&)>> harms[]
    {
        { "none", [] (Bytes&) {} },
        { "deleted", [] (Bytes& bytes) { bytes.reset(); } },
        { "cut in half", [] (Bytes& bytes) { bytes.setSize (bytes.getSize() / 2); } },
        { "head zeroed", [] (Bytes& bytes) { std::fill_n (bytes.begin(), 100, 0); } },
        { "last pages overwritten", [] (Bytes& bytes) { std::fill_n (bytes.end() - 30000, 30000, 'x'); } }
    };

    for (const auto& [name, harm] : harms)
    {
        SCOPED_TRACE (name);
        // The database has to be closed before its bytes are read and replaced; an open connection
        // could still write to the file or go on using pages that it has cached.
        Databasefunc::DestroyInstance();
        Bytes bytes, keptBytes;
        file.loadFileAsData (bytes);
        harm (bytes);
        file.replaceWithData (bytes.getData(), bytes.getSize());
        // The name is a plain character pointer, so one side is made a String to compare the text
        // and not the addresses.
        const bool isSound = name == String ("none");

        const auto start = CatalogFile::prepare();
        // Damage is no obstacle: prepare() has to go on with a usable catalog and put the harmed
        // file aside, byte for byte. Nothing is expected to be set aside for "none" or "deleted",
        // so keptBytes, new in each round, stays empty there.
        EXPECT_EQ (start.obstacle, "");
        start.setAside.loadFileAsData (keptBytes);
        EXPECT_EQ (keptBytes, isSound ? Bytes() : bytes);

        // A sound database must open no window at all, so it gets no answers; each harmed one gets
        // the answer for a single window.
        ModalAnswers answers (isSound ? std::vector<ModalAnswers::Answer>() : std::vector<ModalAnswers::Answer> { watch });
        checkAndUpdateIfProductNeedToRestore();
        EXPECT_EQ (volumes(), expected);
        // Would rise from round to round if a restore added contents again that are already there.
        EXPECT_EQ (count ("Products_Data_Table"), 4);
        EXPECT_EQ (integerOf ("SELECT option FROM All_Products_Table WHERE previewDiscId = ?", "C_GIVEN_UP"), kPreviewsOnWeb)
            << "tells that he had it";
    }

    // Without the list of what the user had, the previews that lie in the catalog folder tell.
    for (const auto& folder : { installed ("UpdatesXML"), file.getParentDirectory() })
        EXPECT_TRUE (folder.getChildFile ("Volumes.list").deleteFile());

    // With both lists gone, B_ELSEWHERE is known only by its document and comes back as not owned,
    // "0 1". C_GIVEN_UP counts as owned again, since nothing is left that tells it was given up.
    // The check stops there, at the start of the text, and leaves D_WEB open.
    loseCatalog();
    ModalAnswers answers ({ watch });
    checkAndUpdateIfProductNeedToRestore();
    EXPECT_TRUE (volumes().startsWith ("A_HERE 1 1 1" + installed ("A_HERE").getFullPathName() + ", B_ELSEWHERE 0 1, C_GIVEN_UP 1"))
        << volumes();
}

// Any download can say that it belongs to a volume, and be there before that comes back.
TEST_F (Restore, BringsAVolumeBackWhateverADownloadIsCalled)
{
    install ("A_HERE");
    // The list is written while the volume is still in the database. After loseCatalog() the
    // tables are empty, and the download's row goes in before the restore, so it is there first
    // and claims the name, version and product of the volume.
    SavedOwnership::save();
    loseCatalog();
    addRow ("Tz_Download_Contents", { { "itemId", "A" }, { "qff_file_name", "Sea.tzd" }, { "VID", "A_HERE Volume" }, { "Version", "2" },
                                      { "PID", (int) kSwoopets }, { "isInstalled", 1 } });
    ModalAnswers answers ({ watch });
    checkAndUpdateIfProductNeedToRestore();
    EXPECT_EQ (volumes(), "A_HERE 1 1 1" + installed ("A_HERE").getFullPathName());
}

// The window waits until all are read.
TEST_F (Restore, IsNotHeldUpByWhatAColleagueLaysIntoTheCatalog)
{
    // A colleague's documents count against an allowance, the user's own don't. Each document is
    // padded with a comment of 30 << 20 spaces, about 31 million bytes, so that a few of them are
    // enough to use it up.
    const auto catalog = test::temporaryFolder();
    const auto add = [&] (const String& disc, bool isOfColleague)
    {
        const auto file = catalog.getChildFile ("UpdatesXML/" + disc + ".xml");
        EXPECT_TRUE (file.create());
        std::ofstream (file.getFullPathName().toStdString())
            << "<product id='Swoopets'><!--" << std::string (30 << 20, ' ') << "--><volume id='" << disc << "' preview_discid='" << disc
            << "'/></product>";
        // Makes another user the owner; a group of -1 leaves the group as it is. Only root may do
        // this, so the test is skipped for others.
        return ! isOfColleague || chown (file.getFullPathName().toRawUTF8(), 12345, gid_t (-1)) == 0;
    };
    const auto count = [&] { return SavedDocument::findIn ({ catalog }).size(); };

    if (! (add ("A", true) && add ("B", true) && add ("C", true)))
        GTEST_SKIP() << "Only root can make files for others.";

    // Of three padded documents from the colleague two fit and the third is left out. The user's
    // own D, just as large, is still found afterwards, which makes three.
    EXPECT_EQ (count(), 2u);
    EXPECT_TRUE (add ("D", false));
    EXPECT_EQ (count(), 3u) << "the user's own";
}

TEST_F (Restore, IsNotHeldUpByVeryManyFilesOfAColleague)
{
    // Here the number of files is the burden and not their size: all 6000 are tiny, and all but
    // 0.xml are given to another owner.
    const auto catalog = test::temporaryFolder(), documents = catalog.getChildFile ("UpdatesXML");
    constexpr int many = 6000;
    ASSERT_TRUE (documents.createDirectory());

    for (int i = 0; i < many; ++i)
    {
        const auto path = documents.getFullPathName().toStdString() + "/" + std::to_string (i) + ".xml";
        std::ofstream (path) << "<product id='Swoopets'><volume id='V' preview_discid='" << i << "'/></product>";

        if (i > 0 && chown (path.c_str(), 12345, gid_t (-1)) != 0)
            GTEST_SKIP() << "Only root can make files for others.";
    }

    const auto found = SavedDocument::findIn ({ catalog });
    // 5000 documents of the colleague and the one of the user. The next check makes sure that his
    // is among them, in whatever order the folder is read.
    EXPECT_EQ (found.size(), 5001u);
    EXPECT_NE (std::ranges::find (found, "0", &SavedDocument::getDiscId), found.end()) << "the user's own";
}

TEST_F (Restore, CanBeGivenUpWhenTheServerOfTheCatalogSendsNothing)
{
    // Remembered because the preference is changed for the whole process, and the tests after this
    // one need the usual path again.
    const auto usual = Utilities::getDefaultKorvane3CatalogPath();
    const auto far = test::mountNetworkDrive (test::temporaryFolder()).getChildFile ("Catalog");
    // Gives the check a volume that isn't in the database, on the drive whose server is about to
    // stall.
    write (far.getChildFile ("UpdatesXML/FAR_D01.xml"), "<product id='Swoopets'><volume id='Far' preview_discid='FAR_D01'/></product>");
    ASSERT_TRUE (Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, far.getFullPathName()));
    test::isServerSlow = true;
    {
        // The scope ends the scripted answers before the server is made quick again, so the giving
        // up happens while it is still slow.
        ModalAnswers user ({ ModalAnswers::GivingUp() });
        checkAndUpdateIfProductNeedToRestore();
    }
    test::isServerSlow = false;
    test::mountedDrive = File();
    EXPECT_TRUE (Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, usual));
}

// A hard link is a second name for the same file, so any write in place to the catalog would
// change the backup too. prepare() has to part the two before the first write.
TEST_F (Restore, LeavesBackupsThatAreHardLinksAsTheyWere)
{
    const auto catalog = Databasefunc::getCatalogFile(), backup = catalog.getSiblingFile ("Korvane of yesterday.db");
    ASSERT_EQ (link (catalog.getFullPathName().toRawUTF8(), backup.getFullPathName().toRawUTF8()), 0);
    juce::MemoryBlock before;
    backup.loadFileAsData (before);

    EXPECT_EQ (CatalogFile::prepare().obstacle, "");
    EXPECT_TRUE (KorvaneDB::execute ("INSERT INTO Presets_Table (presetType, presetName) VALUES ('Audio', 'Of today')"));
    // Shows that the row did reach the catalog; without it, an unchanged backup would prove
    // nothing.
    EXPECT_TRUE (KorvaneDB::exists ("SELECT 1 FROM Presets_Table WHERE presetName = 'Of today'"));

    juce::FileInputStream kept (backup);
    EXPECT_TRUE (kept.openedOk() && juce::MD5 (kept) == juce::MD5 (before));
    EXPECT_TRUE (backup.deleteFile());
}

TEST_F (Restore, NamesAFullDriveAsThat)
{
    // With the database gone, prepare() has to write a new one, which is what the full drive
    // prevents for as long as the object below lives.
    Databasefunc::getCatalogFile().deleteFile();
    const FullDrive full;
    EXPECT_TRUE (CatalogFile::prepare().obstacle.contains ("no room left"));
}

// The second connection holds an exclusive lock that keeps others out until it commits. The last
// check shows that the obstacle isn't remembered: once the lock is gone, the same call succeeds.
TEST_F (Restore, SaysThatAnotherProgramHoldsTheCatalog)
{
    SqlDbConnection other (Databasefunc::getCatalogFile().getFullPathName());
    ASSERT_TRUE (other.exec ("BEGIN EXCLUSIVE"));
    EXPECT_TRUE (CatalogFile::prepare().obstacle.contains ("Another program is working on the catalog"));
    ASSERT_TRUE (other.exec ("COMMIT"));
    EXPECT_EQ (CatalogFile::prepare().obstacle, "");
}

// The user has moved the folder to a larger drive, and laid a link.
TEST_F (Restore, NamesTheDriveThatIsAway)
{
    Databasefunc::DestroyInstance();
    const auto folder = Databasefunc::getCatalogFile().getParentDirectory(), kept = folder.getSiblingFile ("kept");
    const auto away = File ("/media/ann/Large/Shared");
    // Leaves a link in place of the folder whose target doesn't exist, as when the drive isn't
    // connected. The message has to name that target, since the path of the link would look fine
    // to the user.
    ASSERT_TRUE (folder.moveFileTo (kept) && away.createSymbolicLink (folder, true));
    const auto obstacle = CatalogFile::prepare().obstacle;
    EXPECT_TRUE (obstacle.contains (away.getFullPathName() + ", which can't be reached")) << obstacle;
    // Deleting the folder here removes only the link, and that must come first so that the real
    // folder can take its old name again.
    EXPECT_TRUE (folder.deleteFile() && kept.moveFileTo (folder));
}

// One document is good, one is awkward but valid, one asks for a later program and one is broken.
// The first run is stopped on the way, the second has to finish the rest, and what can't be used
// must neither block the others nor be deleted.
TEST_F (Restore, GoesOnAfterAStopAndKeepsWhatItCannotUse)
{
    for (auto* disc : { "A", "B", "C_LATER", "D_DAMAGED" })
        install (disc);

    // The '>' inside the quoted name is legal XML, so whoever looks for the end of the tag must
    // not stop there.
    edit (installed ("UpdatesXML/B.xml"), "<volume ", "<volume name='a > b' baseK3Version='3.0 Build 1' ");
    edit (installed ("UpdatesXML/C_LATER.xml"), "<volume ", "<volume baseK3Version='9.0 Build 999' ");
    // Cutting the closing tags off for an open "<content" leaves a document that no XML parser
    // accepts.
    edit (installed ("UpdatesXML/D_DAMAGED.xml"), "</category></parent></disc></volume></product>", "<content");
    const auto maker = desktop::Folders::maker();
    write (maker.getChildFile ("RollBack.xml"), "<RollBack BackUpVersion='3.5 Build 100'/>");
    write (maker.getChildFile ("K3BackUp.zip"), "zip");
    write (maker.getChildFile ("PBLog.xml"), "<products/>");
    loseCatalog();

    ProductRestoreThread thread (SavedDocument::findIn ({ installed ({}) }));
    struct Window : TzThreadWithProgressWindow
    {
        void setLeftMessage (const String& text, int) override
        {
            // Runs on the restoring thread itself, so the thread asks itself to stop when the
            // second product is announced. The first is done by then, hence the single row that is
            // counted below.
            if (text == "Updating 2 of 4 products") juce::Thread::getCurrentThread()->signalThreadShouldExit();
        }
    } window;
    thread.setProgressBarHandler (&window);
    thread.startThread();
    EXPECT_TRUE (thread.waitForThreadToExit (20000));
    EXPECT_EQ (count ("All_Products_Table"), 1);

    // Written after the stop, so finding this group in A's row shows that the second run has read
    // the document.
    edit (installed ("UpdatesXML/A.xml"), "<volume ", "<volume GroupId='5' ");
    ModalAnswers answers ({ watch, ModalAnswers::click ("OK") });    // the damaged one is named
    checkAndUpdateIfProductNeedToRestore();
    // Disc id, productInfo and group are run together: "A15" is A, owned, in group 5, and "B10" is
    // B, owned, in group 0. C_LATER and D_DAMAGED have no row.
    EXPECT_EQ (textsOf (SqlStatement ("SELECT previewDiscId || productInfo || productGroupId FROM All_Products_Table ORDER BY 1"))
                   .joinIntoString (" "),
               "A15 B10");
    EXPECT_TRUE (installed ("UpdatesXML/C_LATER.xml").existsAsFile());

    Utilities::WriteToPBLogFile (installed ("UpdatesXML/B.xml"));    // it is listed already
    edit (maker.getChildFile ("RollBack.xml"), "<RollBack ", "<RollBack Installation='/opt/another' ");
    // The backup now names another installation, so this call must add nothing; the log still has
    // only B when it is read below.
    Utilities::WriteToPBLogFile (installed ("UpdatesXML/C_LATER.xml"));

    auto log = juce::parseXML (maker.getChildFile ("PBLog.xml"));
    ASSERT_EQ (log->getNumChildElements(), 1);
    // The second argument makes the comparison ignore the order of the attributes. B asks for 3.0
    // Build 1, which is before the backup's 3.5 Build 100, and counts as supported.
    EXPECT_TRUE (log->getFirstChildElement()->isEquivalentTo (juce::parseXML ("<Product fileName='B.xml' isSupported='1' "
                                                                              "displayName='Swoopets : B Volume'/>").get(), true));

    // It was this one, which the user has moved since.
    edit (maker.getChildFile ("RollBack.xml"), "<RollBack ", "<RollBack AppVersion='" + desktop::Installation::version() + "' ");
    Utilities::WriteToPBLogFile (installed ("UpdatesXML/C_LATER.xml"));
    log = juce::parseXML (maker.getChildFile ("PBLog.xml"));
    ASSERT_EQ (log->getNumChildElements(), 2);
    // C_LATER asks for 9.0 Build 999, later than the backup's 3.5 Build 100, so it is listed but
    // marked as not supported.
    EXPECT_EQ (log->getChildElement (1)->getStringAttribute ("isSupported"), "0");
    maker.getChildFile ("PBLog.xml").deleteFile();
}

// Nothing tells whose the clips are in a library that comes from another machine. That stays so when the program ends before it has taken
// all volumes over.
TEST_F (Restore, KeepsTheClipsOfACarriedLibrary)
{
    install ("TRIP");
    SavedOwnership::save();
    write (installed ("TRIP/A.mov"), "the user's clip");
    write (installed ("TRIP/A_Final.mov"), "his cut of it");
    // Drops the record of which files the program itself has made, as on a machine that never
    // installed them. A.mov has the name of a preview but holds the user's clip, so its name alone
    // must not decide.
    desktop::MadeFiles::forEach ([] (auto& made) { made.forget(); });
    EXPECT_TRUE (Databasefunc::getCatalogFile().getSiblingFile ("Volumes.list").deleteFile());
    loseCatalog();
    // Saves while the database is still empty, which is the early end of the program that is
    // spoken of above.
    SavedOwnership::save();

    ModalAnswers answers ({ watch, watch });
    checkAndUpdateIfProductNeedToRestore();
    constexpr int untilNextSecond = 1100;
    // The sound has to be clearly newer than the takeover even where file times count in whole
    // seconds.
    juce::Thread::sleep (untilNextSecond);
    write (installed ("TRIP/A.wav"), "his sound for it");
    // Giving the volume up must spare all three: the clip under a preview's name, the cut beside
    // it, and the sound that was added after the takeover.
    giveUpProduct ("TRIP Volume", "2", true);
    EXPECT_EQ (installed ("TRIP/A.mov").loadFileAsString(), "the user's clip");
    EXPECT_TRUE (installed ("TRIP/A_Final.mov").existsAsFile());
    EXPECT_TRUE (installed ("TRIP/A.wav").existsAsFile());
    EXPECT_TRUE (installed ("TRIP").deleteRecursively());
}

// Whoever shares the catalog can write there what he likes, and the program saves the list whenever it ends.
TEST_F (Restore, KeepsNoEndlessListOfCarriedVolumes)
{
    install ("TRIP");
    constexpr int many = 20000;
    String list ("<volumes>");
    // An entry such as <volume disc='D19999'/> has at most 23 characters, so 30 for each avoids
    // growing the text again and again.
    list.preallocateBytes (many * 30);

    for (int i = 0; i < many; ++i)
        list << "<volume disc='D" << i << "'/>";

    write (installed ("UpdatesXML/Volumes.list"), list + "</volumes>");
    // Saving takes entries over from the list that is already there. It has to cut the 20000
    // foreign ones short, without losing the user's own TRIP to that cut.
    SavedOwnership::save();
    EXPECT_LT (SavedOwnership::read().size(), size_t (many));
    EXPECT_TRUE (SavedOwnership::read().contains ("TRIP"));
}

// The drive would be asked for each folder above each of them, at every start and install.
TEST_F (Restore, AsksNoDriveForWhatIsCarried)
{
    // Each of the 100 entries names a folder 100 levels deep, so asking for every level would make
    // 10,000 questions. The limit of 1000 tells that apart from the few that the installed volume
    // needs.
    install ("TRIP");
    String list ("<volumes>");

    for (int i = 0; i < 100; ++i)
        list << "<volume disc='D" << i << "' state='1' folder='" << String::repeatedString ("/a", 100) << "'/>";

    write (installed ("UpdatesXML/Volumes.list"), list + "</volumes>");
    // Static, because a lambda without captures can still reach it and be stored as a plain
    // function pointer. It is set to 0 separately since it would keep its value if the test ran
    // twice in one process.
    static std::atomic<int> questions;
    questions = 0;
    const auto usual = reachQuestion.exchange ([] (const char*) { ++questions; return false; });
    SavedOwnership::save();
    reachQuestion = usual;
    EXPECT_LT (questions, 1000);
}

// A colleague may have filled it, and given it thousands of names.
TEST_F (Restore, CountsADocumentThatOthersCanWriteAsTheirs)
{
    const auto file = test::temporaryFolder().getChildFile ("A.xml");
    write (file, "<product/>");

    // The user owns the file in all three rounds; only the mode differs. 0644 lets nobody else
    // write, 0664 the group and 0646 everyone, and the last two must be charged to the allowance
    // for others.
    for (const auto& [mode, isTheirs] : { std::pair (0644, false), { 0664, true }, { 0646, true } })
    {
        desktop::AllowanceForOthers allowance;
        const auto before = allowance.bytes;
        ASSERT_EQ (chmod (file.getFullPathName().toRawUTF8(), mode_t (mode)), 0);
        SavedDocument (file, &allowance);
        EXPECT_EQ (allowance.bytes < before, isTheirs) << std::oct << mode;
    }
}

// Each is small, but what it brings into the catalog stays, and with the next start come further ones.
TEST_F (Restore, TakesNoEndlessNumberOfDocumentsFromAColleague)
{
    for (auto* disc : { "A", "B", "C" })
        install (disc);

    for (auto* disc : { "B", "C" })
        if (chown (installed ("UpdatesXML/" + String (disc) + ".xml").getFullPathName().toRawUTF8(), 12345, gid_t (-1)) != 0)
            GTEST_SKIP() << "Only root can make files for others.";

    EXPECT_TRUE (Databasefunc::getCatalogFile().getSiblingFile ("Volumes.list").deleteFile());
    loseCatalog();
    // An allowance of 0 leaves no room for any document of others. The setter restores the usual
    // limit when the test ends, and holds it at 0 for the later start that is checked below.
    const juce::ScopedValueSetter<double> limit (ProductRestoreThread::mostMegabytes, 0);
    const auto found = SavedDocument::findIn ({ installed ({}) });
    ProductRestoreThread thread (found);
    // Called directly and not started as a thread, so it is finished when the call returns and its
    // count can be read at once.
    thread.run();
    EXPECT_EQ (thread.numLeftOut, 2);
    EXPECT_EQ (textsOf ("SELECT previewDiscId FROM All_Products_Table").joinIntoString (" "), "A");

    // An empty script means that no window is expected. The row count shows that B and C aren't
    // brought in by the next start either.
    ModalAnswers nothing ({});    // the next starts say nothing of it
    checkAndUpdateIfProductNeedToRestore();
    EXPECT_EQ (count ("All_Products_Table"), 1);
}

TEST_F (Restore, ReadsNoEndlessFiltersOfAColleague)
{
    install ("A");
    const auto filters = SavedDocument::filtersOf (installed ("UpdatesXML/A.xml"));
    write (filters, "<Composite_Filters><f d='Of A' n='A' i='' u=''/></Composite_Filters>");

    if (chown (filters.getFullPathName().toRawUTF8(), 12345, gid_t (-1)) != 0)
        GTEST_SKIP() << "Only root can make files for others.";

    for (const bool areAllowed : { true, false })
    {
        loseCatalog();
        ProductRestoreThread thread (SavedDocument::findIn ({ installed ({}) }));
        // Exactly the size of the file is enough, and 0 lets nothing through. The volume itself
        // comes back both times, since only the filters belong to somebody else.
        thread.filtersOfOthers.bytes = areAllowed ? filters.getSize() : 0;
        thread.run();
        EXPECT_EQ (count ("All_Products_Table"), 1);
        EXPECT_EQ (count ("ctaFilter"), areAllowed ? 1 : 0);
    }
}

//---- Migration

struct Migration : Restore
{
    // An older installation with three volumes, of which this one has the last.
    Migration()
    {
        for (auto* disc : { "A", "B", "C" })
            install (disc, disc == String ("A") ? "Livewalls" : "Swoopets");

        // A folder without a document, which the survey must not take for a volume.
        installed ("Unknown").createDirectory();
        // The copy has to be made before the catalog is emptied. Afterwards the older folder holds
        // A, B and C, while this catalog starts anew and knows only C.
        EXPECT_TRUE (installed ({}).copyDirectoryTo (older));
        emptyCatalogFolder();
        loseCatalog();
        install ("C");
    }

    // Posted messages are handled before the click, so that the window is fully built, and after
    // it, so that its effect is there for the next step.
    static void choose (juce::Component& window, const char* caption)
    {
        test::pumpPosted();
        ModalAnswers::click (caption) (window);
        test::pumpPosted();
    }

    static void type (juce::Component& window, const File& folder)
    {
        test::find<juce::TextEditor> (*test::find<FolderField> (window))->setText (folder.getFullPathName());
    }

    // Returns the steps for a window that opens later, so everything is captured by value. The
    // option is captured as a pointer and should be a literal, which outlives the call.
    static ModalAnswers::Answer wizard (const char* option, const File& folder)
    {
        return [=] (juce::Component& window)
        {
            choose (window, option);
            test::picture (window, "migrate-1");
            choose (window, "Next");
            type (window, folder);
            test::picture (window, "migrate-2");
            ModalAnswers::click ("Finish") (window);
        };
    }

    // The answers are used in the order in which the windows open, one for each, and must live
    // until the event is handled. The empty action gives the reload event a receiver, as there is
    // no product tree here.
    static void migrate (std::vector<ModalAnswers::Answer> given)
    {
        const EventActions tree { { Event::reloadProductTree, [] {} } };
        ModalAnswers answers (std::move (given));
        KvEventHandler::getInstance()->handleEvent (Event::migrateCatalog);
    }

    // An unknown volume gives an empty text, which the tests use to tell that one was not added.
    static String folderOf (const char* volume)    { return MyProductsDB::getMyProduct (volume).value_or (MyProductData()).catalogFolder; }

    // The folder is named "catalog" within a temporary one, so its parent can serve as the folder
    // of the older application.
    const File older = test::temporaryFolder().getChildFile ("catalog"), target = test::temporaryFolder();
};

TEST_F (Migration, SharesOrCopiesTheChosenVolumes)
{
    migrate ({ wizard ("Migrate from the Korvane 2 application", older.getParentDirectory()), watch, [] (juce::Component& window)
    {
        // A click on a ticked volume unticks it, so B is left out and only A is taken over, used
        // where it lies.
        choose (window, "B Volume");    // not this one
        test::picture (window, "migrate-3");
        ModalAnswers::click ("OK") (window);
    }, watch, ModalAnswers::click ("OK") });

    EXPECT_EQ (volumes(), "A 1 1 1" + older.getFullPathName() + "/A, C 1 1 1" + installed ("C").getFullPathName());
    EXPECT_TRUE (installed ("UpdatesXML/A.xml").existsAsFile());
    EXPECT_FALSE (installed ("UpdatesXML/B.xml").exists());    // it may be a stranger's

    // Scripts near the new place would run some of what a stranger's catalog can hold. What the user has there himself is still there.
    const auto script = older.getChildFile ("B/More/__init__.py"), film = older.getChildFile ("B/More/Holiday.mkv");
    write (script, "print()");
    write (film, "his own");
    // Not in the message that is expected below: files that a system makes for itself aren't
    // reported to the user as left behind.
    write (film.getSiblingFile (".DS_Store"), "sizes of windows");

    migrate ({ wizard ("Migrate from a catalog folder", older), watch, [&] (juce::Component& window)
    {
        choose (window, "Copy Korvane 2 Catalog to a new Location");
        type (window, target);
        ModalAnswers::click ("OK") (window);
    }, watch, test::saying ("These files are only in " + older.getFullPathName() + "/B:\nMore/__init__.py\n\n"
                              "These are still only in " + older.getFullPathName() + ":\nA") });    // where it is used

    EXPECT_FALSE (target.getChildFile ("B/More/__init__.py").exists());
    EXPECT_TRUE (target.getChildFile ("B/More/Holiday.mkv").hasIdenticalContentTo (film));
    EXPECT_TRUE (script.existsAsFile());

    EXPECT_EQ (folderOf ("B Volume"), target.getFullPathName() + "/B");
    EXPECT_TRUE (target.getChildFile ("B/More/C.mov").hasIdenticalContentTo (older.getChildFile ("B/More/C.mov")));
    // Only B was copied. A is already in the catalog and stays in the older folder, which is why
    // the message names it as being only there.
    EXPECT_EQ (target.getNumberOfChildFiles (File::findDirectories), 1);

    // By now both are in the catalog, so a third migration from the same folder has nothing to
    // offer and says so.
    migrate ({ wizard ("Migrate from a catalog folder", older), watch, test::saying ("was found there, and nothing was copied") });
}

TEST_F (Migration, SaysWhatIsInTheWay)
{
    const auto add = [] (const File& place)
    {
        return [=] (juce::Component& window)
        {
            choose (window, "Copy Korvane 2 Catalog to a new Location");
            type (window, place);
            ModalAnswers::click ("OK") (window);
        };
    };

    // Leaves A as the only volume, so that each message below can be about that one alone.
    for (auto* other : { "B", "C" })
        EXPECT_TRUE (older.getChildFile (other).deleteRecursively());

    // To try it again would change nothing.
    const auto document = older.getChildFile ("UpdatesXML/A.xml");
    // The older document then claims the name of a volume that the user had from another disc.
    // That is refused in the summary, with no window before it that offers another attempt.
    giveUpProduct ("C Volume", "2", true);
    edit (document, "A Volume", "C Volume");
    migrate ({ wizard ("Migrate from a catalog folder", older), watch, add (target), watch,
               test::saying ("No volume has been added to your catalog.\n\nYou had another \"C Volume\"") });

    edit (document, "C Volume", "A Volume");
    const auto film = installed ("A/A.mov");
    // Lies exactly where the copy of A's preview would go, as the target is the catalog folder
    // itself. The copying has to stop there and leave the film as it is.
    write (film, "his own");
    migrate ({ wizard ("Migrate from a catalog folder", older), watch, add (installed ({})), watch,
               test::saying ("failed. " + film.getFullPathName() + " is in the way", "Cancel"), test::saying ("No volume has") });
    EXPECT_EQ (film.loadFileAsString(), "his own");
}

// He deletes the older catalog next.
TEST_F (Migration, NamesWhatOfTheUsersHasNoCopy)
{
    // Four cases: a preview that was overwritten, a new film in a volume's folder, a film in a
    // folder that is no volume, and one at the top.
    const auto his = { older.getChildFile ("C/B.mov"), older.getChildFile ("C/Wedding.mov"), older.getChildFile ("Trip/A.mov"),
                       older.getChildFile ("Z.mov") };
    const auto preview = his.begin()->loadFileAsString();

    for (const auto& film : his)
        write (film, "his film");

    write (older.getChildFile ("C/Thumbs.db"), "sizes of windows");
    EXPECT_TRUE (installed ("UpdatesXML/C.xml").copyFileTo (older.getChildFile ("C/C.xml")));    // as on its disc
    // Occupies the place of B in the target, so the first attempt can't copy that volume.
    write (target.getChildFile ("B/Notes.txt"), "something else");
    TzThreadWithProgressWindow window;
    MigrateInfoThread survey ({ kMigrateFromFolder, older.getFullPathName() }, window);
    survey.run();
    // Migrates what the survey found from the given index on: 0 takes A and B, 1 only B. It
    // returns what the thread reports as left behind.
    const auto migrateRest = [&] (size_t first)
    {
        MigrateThread thread ({ survey.found.begin() + (long) first, survey.found.end() }, target, window);
        thread.run();
        return thread.leftBehind;
    };

    EXPECT_EQ (migrateRest (0), "What else lies in " + older.getFullPathName() + " wasn't copied, and is still there.") << "B had no place";
    EXPECT_TRUE (target.getChildFile ("B").deleteRecursively());
    // The folder of C is compared file by file, since C is here as well, but Trip is named as a
    // whole. Thumbs.db and the copied document C.xml are left out.
    EXPECT_EQ (migrateRest (1), "These are still only in " + older.getFullPathName() + ":\nC/B.mov\nC/Wedding.mov\nTrip\nZ.mov");

    for (const auto& film : his)
        film.deleteFile();

    // It came from an old archive, and its name is in Latin-1.
    const auto old = older.getFullPathName().toStdString() + "/No\xebl.mov";
    // The byte 0xEB makes the name invalid as UTF-8, so it is created and removed through the
    // standard library, with the raw bytes. The check stops after "No", which leaves open how the
    // rest is shown.
    std::ofstream (old) << "his film";
    EXPECT_TRUE (migrateRest (1).startsWith ("These are still only in " + older.getFullPathName() + ":\nNo"));
    EXPECT_TRUE (std::remove (old.c_str()) == 0);

    // With the preview's old content back and the other films gone, the older folder has nothing
    // that isn't here too, so the report must be empty.
    his.begin()->replaceWithText (preview);
    EXPECT_TRUE (older.getChildFile ("Trip").deleteFile());
    EXPECT_EQ (migrateRest (1), "") << "the same volumes are here";

    const auto original = *his.begin(), here = installed ("C/B.mov");
    // A link here is no copy: once the older folder is deleted, it would lead nowhere. The file
    // must therefore be named although its content compares as equal.
    ASSERT_TRUE (here.deleteFile() && original.createSymbolicLink (here, false));
    EXPECT_EQ (migrateRest (1), "These are still only in " + older.getFullPathName() + ":\nC/B.mov") << "it is a link to that";
}

// This catalog was told of it by another disc of its name, which is gone.
TEST_F (Migration, ListsWhatTheOlderCatalogHas)
{
    const auto strange = test::temporaryFolder().getChildFile ("A.xml");
    // The same volume by name, but with other ids, so its contents can be told from those of the
    // older catalog.
    write (strange, older.getChildFile ("UpdatesXML/A.xml").loadFileAsString().replace ("id='A'", "id='x'"));
    EXPECT_EQ (importCatalogDocument (strange), ProcedureStatus::Success);
    EXPECT_TRUE (SavedDocument::keep ("A", strange, {}));
    TzThreadWithProgressWindow window;
    MigrateInfoThread survey ({ kMigrateFromFolder, older.getFullPathName() }, window);
    survey.run();
    // Without a target nothing is copied, and the volume is used where it lies. Its contents must
    // afterwards be the older document's "A" alone, with nothing left over from the strange one.
    MigrateThread (survey.found, {}, window).run();
    EXPECT_EQ (folderOf ("A Volume"), older.getFullPathName() + "/A");
    EXPECT_EQ (textsOf (SqlStatement ("SELECT field1 FROM Products_Data_Table WHERE ").add (inContentsOf (ofVolume ("A Volume", "2")))),
               juce::StringArray ("A"));
}

// The folder is a link, to where he has the timeline of a film.
TEST_F (Migration, LeavesADocumentOfTheUsersInTheTrash)
{
    const auto kept = SavedDocument::placeOf ("Wedding"), filters = SavedDocument::filtersOf (kept), folder = filters.getParentDirectory();
    const auto document = older.getChildFile ("UpdatesXML/A.xml"), own = test::temporaryFolder().getChildFile (filters.getFileName());
    write (kept, "<timeline/>");
    write (own, "<letters/>");
    // The filters folder becomes a link to a folder of the user that holds a file of the very same
    // name.
    ASSERT_TRUE (folder.deleteRecursively() && own.getParentDirectory().createSymbolicLink (folder, false));
    // "<timeline/>" has only 11 characters, so a size above 20 shows that the new document has
    // taken its place.
    EXPECT_TRUE (SavedDocument::keep ("Wedding", document, document) && kept.getSize() > 20);
    EXPECT_EQ (getTrash().getChildFile ("files/Wedding.xml").loadFileAsString(), "<timeline/>");
    EXPECT_EQ (getTrash().getChildFile ("files").getChildFile (own.getFileName()).loadFileAsString(), "<letters/>");
    // Deletes the link and not what it leads to, so the user's folder is left alone.
    EXPECT_TRUE (folder.deleteFile() && kept.deleteFile() && getTrash().deleteRecursively());
}

// A stick, for instance. What was damaged there, or was another volume's, could never be replaced.
TEST_F (Migration, ReplacesDocumentsWhereThereIsNoTrash)
{
    const auto stick = test::unusedOnOtherDrive();
    ASSERT_TRUE (stick.createDirectory() && Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, stick.getFullPathName()));
    const auto document = older.getChildFile ("UpdatesXML/A.xml"), kept = stick.getChildFile ("UpdatesXML/A.xml");
    write (kept, "damaged");
    write (SavedDocument::filtersOf (kept), "<former/>");
    // No filters are given along, so the former ones have to go as well; they would otherwise be
    // taken for those of the new document.
    EXPECT_TRUE (SavedDocument::keep ("A", document, {}) && kept.hasIdenticalContentTo (document));
    EXPECT_FALSE (SavedDocument::filtersOf (kept).exists());
    EXPECT_TRUE (Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, {}) && stick.deleteRecursively());
}

// It may be a stranger's, and its documents can claim what they like.
TEST_F (Migration, TakesNothingFromACatalogThatTheUserOnlyLooksAt)
{
    const auto database = [] { return juce::MD5 (Databasefunc::getCatalogFile()).toHexString(); };
    const auto before = database();
    // The survey has run by the time Cancel is clicked, so the unchanged checksum covers reading
    // and listing too, not just the copying.
    migrate ({ wizard ("Migrate from a catalog folder", older), watch, ModalAnswers::click ("Cancel") });
    EXPECT_EQ (database(), before);
    EXPECT_EQ (volumes(), "C 1 1 1" + installed ("C").getFullPathName());
    EXPECT_EQ (installed ("UpdatesXML").getNumberOfChildFiles (File::findFiles, "*.xml"), 1);
}

TEST_F (Migration, TakesNoOlderEditionInPlaceOfTheUsersUnlessHeTicksIt)
{
    const auto document = older.getChildFile ("UpdatesXML/B.xml");
    // Turns the older B into version 1 of the C Volume, of which this catalog has version 2.
    edit (document, "B Volume", "C Volume");
    edit (document, "version='2'", "version='1'");
    const auto migrateInto = [&] (const std::function<void (juce::Component&)>& change)
    {
        migrate ({ wizard ("Migrate from a catalog folder", older), watch, [&] (juce::Component& window)
        {
            change (window);
            ModalAnswers::click ("OK") (window);
        }, watch, ModalAnswers::click ("OK") });
    };

    // Nothing is clicked in the list here, so this checks what is ticked from the start: A is, the
    // older edition of C isn't.
    migrateInto (watch);
    EXPECT_EQ (folderOf ("A Volume"), older.getFullPathName() + "/A");
    EXPECT_EQ (folderOf ("C Volume"), installed ("C").getFullPathName());
    desktop::MadeFiles::forEach ([] (auto& made) { made.forget(); });    // an earlier version has installed it
    migrateInto ([] (auto& window) { choose (window, "C Volume, instead of the one that you have"); });
    EXPECT_EQ (folderOf ("C Volume"), older.getFullPathName() + "/B");

    // Giving up version 1 brings version 2 back with its own folder, so taking the older edition
    // must not have erased the newer one.
    giveUpProduct ("C Volume", "1", false);
    EXPECT_EQ (folderOf ("C Volume"), installed ("C").getFullPathName());
}

// In a stranger's catalog a link can pass as a volume's folder. Its files would be copied into projects, and given away with them.
TEST_F (Migration, FollowsLinksOnlyToFoldersOfTheSameNameOnOtherDrives)
{
    const auto otherDrive = File (std::getenv ("KORVANE_ROOT")).getChildFile ("other drive"), link = older.getChildFile ("B");
    // A File is only a path and doesn't follow a move, so this keeps track of where the real
    // folder lies from round to round.
    auto moved = link;
    ASSERT_TRUE (otherDrive.createDirectory());

    // Two found means A and B. "keys" fails for its different name although it is on the other
    // drive, and the last one has the right name but isn't on another drive, so only A is left.
    for (const auto& [place, number] : { std::pair (otherDrive.getChildFile ("B"), 2u), { otherDrive.getChildFile ("keys"), 1u },
                                         { target.getChildFile ("B"), 1u } })
    {
        ASSERT_TRUE (moved.moveFileTo (place));
        moved = place;
        // Removes the link of the round before; in the first round there is none, as the folder
        // itself has just been moved away.
        link.deleteFile();
        ASSERT_TRUE (place.createSymbolicLink (link, false));
        TzThreadWithProgressWindow window;
        MigrateInfoThread survey ({ kMigrateFromFolder, older.getFullPathName() }, window);
        survey.run();
        EXPECT_EQ (survey.found.size(), number) << place.getFileName();
    }
}

TEST_F (Migration, SkipsWhatFailsAndNeverHarmsTheOlderCatalog)
{
    TzThreadWithProgressWindow window;
    MigrateInfoThread survey ({ kMigrateFromFolder, older.getFullPathName() }, window);
    survey.run();
    ASSERT_EQ (survey.found.size(), 2u);

    // The place of the first lies within itself, that of the second is itself.
    older.getChildFile ("A/More").createSymbolicLink (target.getChildFile ("A"), true);
    // Copying B would write each file over itself, and copying A would fill a folder that is part
    // of what is being copied.
    older.getChildFile ("B").createSymbolicLink (target.getChildFile ("B"), true);
    MigrateThread thread (survey.found, target, window);
    thread.run();
    // The run ends at the first failure, that of A, so B hasn't been tried yet either.
    EXPECT_EQ (folderOf ("A Volume") + folderOf ("B Volume"), "");

    // Moves past A, and the second run continues with B. Its place turns out to be the folder
    // itself, so it is used there and nothing is copied.
    thread.skipToNext();
    thread.run();
    EXPECT_EQ (folderOf ("A Volume") + folderOf ("B Volume"), older.getFullPathName() + "/B");

    // Three files in each, as before: fewer would mean that something was lost, more that copies
    // were left inside the older catalog.
    for (auto* volume : { "A", "B" })
        EXPECT_EQ (older.getChildFile (volume).findChildFiles (File::findFiles, true).size(), 3);
}
