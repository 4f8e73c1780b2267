/*
 * Installs volumes from folders that stand for mounted discs, and checks what is then in the
 * catalog's folder, in the database and in the messages to the user. Most of the tests go one of
 * two ways: a job from jobFor() that a CatalogThread works off, or the dialogs of
 * InstallFromDisc(), for which a list of answers is prepared in the order in which the windows
 * come. Many then break the install off, by a pause, an abort, a killed child process or a drive
 * that is away, and expect the state from before. Discs, trash and preferences are shared by the
 * tests of a process, so each test has to clear away what the next one would stumble over.
 */
#include <korvane3/catalog/DemoVolumes.h>
#include <korvane3/catalog/DrivesAsDiscs.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/import/CatalogDocument.h>
#include <korvane3/catalog/import/CatalogImport.h>
#include <korvane3/catalog/install/BegunInstall.h>
#include <korvane3/catalog/install/DiscIdentity.h>
#include <korvane3/catalog/install/InstallThread.h>
#include <korvane3/catalog/install/InstallRun.h>
#include <korvane3/catalog/install/PausedInstall.h>
#include <korvane3/catalog/install/CatalogPatch.h>
#include <korvane3/catalog/install/InstallableDiscs.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/manager/FolderMove.h>
#include <korvane3/catalog/packages/BroughtFiles.h>
#include <korvane3/catalog/restore/ForgottenVolumes.h>
#include <korvane3/catalog/refill/SavedVolumes.h>
#include <korvane3/catalog/tests/InstallFixture.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/records/NumberedPictures.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/KvEventHandler.h>
#include <kit/ProductNumbers.h>
#include <kit/ProgramFolders.h>
#include <platform/Leftovers.h>
#include <platform/NotedWrites.h>
#include <platform/desktop/Archive.h>
#include <platform/desktop/BegunJob.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/FontInstall.h>
#include <testkit/Dialogs.h>
#include <testkit/FullDrive.h>
#include <testkit/NamedDrive.h>
#include <testkit/NewFont.h>
#include <csignal>
#include <fcntl.h>
#include <random>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

// Root may write everywhere.
static std::string closedFolder;

// The program's own definition is taken before that of the C library. It refuses to write in the
// one folder named above and passes other questions to the kernel through syscall(), as calling
// access() here would call itself. The comparison is with the exact path, so folders inside the
// closed one aren't refused by it.
extern "C" int access (const char* path, int mode) noexcept
{
    return (mode & W_OK) != 0 && path == closedFolder ? (errno = EACCES, -1) : (int) syscall (SYS_faccessat, AT_FDCWD, path, mode);
}

// Does something once the first preview is there.
struct Intruder : TzThreadWithProgressWindow
{
    explicit Intruder (std::function<void()> a) : act (std::move (a)) {}

    void setProgress (double value, int bar) override
    {
        // The action is taken out before it is called, so it runs once, even if it leads to
        // further reports of progress.
        if (value > 0.2 && bar == 1 && act != nullptr)
            std::exchange (act, nullptr)();
    }

    std::function<void()> act;
};

// The demo discs come with the program. They are installed, one volume is given up, and a second
// round has to bring that one back without doubling anything in the catalog.
TEST_F (Install, BringsTheDemoVolumes)
{
    EXPECT_TRUE (installDemoVolumes());
    const auto discs = getDemoDiscs().findChildFiles (File::findDirectories, false);
    // The expected number is counted from the folders that have a catalog document, so a new demo
    // disc needs no change here.
    const auto volumes = std::count_if (discs.begin(), discs.end(),
                                        [] (auto& disc) { return findCatalogDocument (disc, disc.getFileName()) != File(); });
    // a collection waits for the user's choice, another has two volumes
    EXPECT_EQ (MyProductsDB::getMyProducts().size(), volumes);
    EXPECT_EQ (MyProductsDB::getMyProduct ("Swoopets Demo")->catalogFolder, installed ("DEMO_SWP_D01").getFullPathName());
    // Each underscore stands for one character in LIKE, so DB0101 is counted but a longer name
    // that begins like it isn't.
    EXPECT_EQ (integerOf ("SELECT count (*) FROM Keywords_Info_Table WHERE contentId LIKE 'DB01__'"), 3);

    for (auto* file : { "DEMO_SWP_D01/DB0101.mov", "DEMO_SVT_D01/Calm/DS_0101.ogg", "DEMO_CVN_D01/CV0101.jpg",
                        "UpdatesXML/DEMO_SWP_D01.xml" })
        EXPECT_TRUE (installed (file).existsAsFile()) << file;

    // Thumbnails, pictures of discs and the document lie beside the previews on a disc but don't
    // belong in the volume's folder. The next loop finds the pictures in the folder that the
    // volumes of a line share, and the document was found in UpdatesXML above.
    for (auto* file : { "DEMO_SWP_D01/1.tpk", "DEMO_SWP_D01/disc_1.png", "DEMO_SWP_D01/DEMO_SWP_D01.xml" })
        EXPECT_FALSE (installed (file).exists()) << file;

    for (auto* file : { "Swoopets/1.tpk", "Swoopets/disc_1.png", "Strumvault/svt_main_sml_select.jpg", "Chapelvine/1.tpk" })
        EXPECT_TRUE (shared (file).existsAsFile()) << file;

    // Given up, and installed again
    MyProductData volume;
    volume.volumeName = "Swoopets Demo";
    volume.version = "2";
    volume.option = kPreviewsOnWeb;
    EXPECT_TRUE (MyProductsDB::removeMyProduct (volume));
    EXPECT_EQ (MyProductsDB::getMyProducts().size(), volumes - 1);
    // Counted after the volume was removed. The same number after the second install shows that
    // removal leaves the items in the catalog, and that installing again finds them instead of
    // adding them once more.
    const auto items = count ("Products_Data_Table");

    EXPECT_TRUE (installDemoVolumes());
    EXPECT_EQ (MyProductsDB::getMyProducts().size(), volumes);
    EXPECT_EQ (count ("Products_Data_Table"), items);
    EXPECT_EQ (count ("All_Products_Table"), volumes);
}

// What keeps strangers' discs from taking a volume's place must know the maker's own.
TEST_F (Install, TakesEachVolumeAgainFromItsDisc)
{
    ASSERT_TRUE (installDemoVolumes());
    const auto drives = desktop::Folders::volumeRoots().getFirst();

    // Links among the mounted drives make the demo folders look like inserted discs without
    // copying them. They are removed again at the end; deleteFile() on a link removes the link and
    // leaves the demo folder.
    for (const auto& disc : getDemoDiscs().findChildFiles (File::findDirectories, false))
        ASSERT_TRUE (disc.createSymbolicLink (drives.getChildFile (disc.getFileName()), true));

    for (const auto& disc : Utilities::getMountedDiscs())
        if (const auto volume = describeVolume (findCatalogDocument (disc, disc.getFileName())); volume && ! volume->hasMasterDisc)
        {
            auto job = jobFor (disc);
            CatalogThread installer;
            installer.populateDataList ({ &job });
            installer.run();
            EXPECT_TRUE (job.completed) << volume->volumeName;
            // An empty notice matters as much as the completed job: nothing was refused, left out
            // or replaced, though the volume was already there.
            EXPECT_EQ (installer.getNotice(), "") << volume->volumeName;
        }

    for (const auto& link : drives.findChildFiles (File::findFilesAndDirectories, false))
        link.deleteFile();
}

TEST_F (Install, LeavesEverythingAsItWasWhenItCannotEnd)
{
    const auto disc = makeDisc ("TEST_D01");
    const auto target = installed ("TEST_D01"), away = disc.getParentDirectory().getParentDirectory().getChildFile ("away");
    // The cases are written before there is an installer, so they reach the current one through
    // this pointer, which each round sets anew.
    CatalogThread* running = nullptr;
    std::optional<FullDrive> full;

    // Each case is something that happens in the middle of copying. In the last one the files have
    // to stay, because a paused install goes on with them. It also has to be the last: the checks
    // further down need the folder that it leaves.
    struct { const char* name; std::function<void()> happens; const char* notice; bool keepsFiles; } cases[] =
    {
        { "cancelled", [&] { running->signalThreadShouldExit(); }, "", false },
        { "disc taken out", [&] { disc.moveFileTo (away); }, "", false },
        { "full drive", [&] { full.emplace(); }, "could not be installed", false },
        { "paused", [&] { running->SetIsPaused (true); running->signalThreadShouldExit(); }, "", true }
    };

    for (auto& c : cases)
    {
        SCOPED_TRACE (c.name);
        auto job = jobFor (disc);
        CatalogThread installer;
        Intruder window (c.happens);
        running = &installer;
        // The installer reports to this window instead of showing one, and that is how the case
        // gets its moment during the copying.
        installer.setProgressBarHandler (&window);
        installer.populateDataList ({ &job });
        installer.startThread();
        EXPECT_TRUE (installer.waitForThreadToExit (10000));
        // Undoes the hindrance for the next round. Where the disc wasn't taken out there is no
        // "away" folder, and the move fails without doing anything.
        full.reset();
        away.moveFileTo (disc);

        EXPECT_FALSE (job.completed);
        // Also when paused, the volume isn't in the catalog yet. For this line it is entered after
        // its files.
        EXPECT_EQ (count ("All_Products_Table"), 0);
        EXPECT_EQ (target.exists(), c.keepsFiles);
        EXPECT_TRUE (installer.getNotice().contains (c.notice)) << installer.getNotice();
        EXPECT_FALSE (installed ("UpdatesXML/TEST_D01.xml").exists());
    }

    // Too large from the start, also when it replaces another: that goes to the trash of the same drive.
    const auto huge = disc.getChildFile ("Korvane3/Huge.mov"), earlier = target.getChildFile ("Huge.mov");
    const auto make = [] (const File& file, off_t size)
    {
        // truncate() sets the size without writing, so on most file systems these huge files take
        // no real space.
        return file.create().wasOk() && ::truncate (file.getFullPathName().toRawUTF8(), size) == 0;
    };

    // Nor may it take what the program needs to start.
    constexpr off_t tooLarge = 1LL << 43, nearlyAll = 50 << 20;

    // The first size would fit, but would leave just 50 MiB free. The others are 8 TiB. In the
    // third case a file of one byte less is already there; replacing it would need one byte if the
    // old one were deleted, but it goes to the trash and keeps its space.
    for (const auto& [size, isAnyThere] : { std::pair (off_t (target.getBytesFreeOnVolume()) - nearlyAll, false), { tooLarge, false },
                                            { tooLarge, true } })
    {
        // Not each file system takes a file of 8 TiB. Where it can't be made, this and the cases
        // after it are left out.
        if (! make (huge, size) || (isAnyThere && ! make (earlier, size - 1)))
            break;

        auto job = jobFor (disc);
        CatalogThread installer;
        // Should the install begin to copy nevertheless, this ends it before the drive is full,
        // and the expected notice is then missing.
        Intruder window ([&] { installer.signalThreadShouldExit(); });
        installer.setProgressBarHandler (&window);
        installer.populateDataList ({ &job });
        installer.startThread();
        EXPECT_TRUE (installer.waitForThreadToExit (10000));
        EXPECT_FALSE (job.completed);
        EXPECT_EQ (installer.getNotice(), "The destination drive does not have enough disk space.");
    }

    earlier.deleteFile();
    huge.deleteFile();

    // What is there already is kept.
    target.getChildFile ("B.mov").replaceWithText ("kept");
    auto job = jobFor (disc);
    CatalogThread installer;
    // Without this an install renews what is there. With it B.mov keeps its text, while
    // More/C.mov, which the paused install may not have reached, still has to be there in the end.
    installer.setKeepExistingFiles (true);
    installer.populateDataList ({ &job });
    installer.run();
    EXPECT_TRUE (job.completed);
    EXPECT_EQ (target.getChildFile ("B.mov").loadFileAsString(), "kept");
    EXPECT_TRUE (target.getChildFile ("More/C.mov").existsAsFile());
    EXPECT_TRUE (MyProductsDB::isMyProduct ("TEST_D01 Volume", "2"));
    disc.deleteRecursively();
}

TEST_F (Install, TellsThatTheCatalogCannotTakeAVolume)
{
    const auto disc = makeDisc ("TEST_D77");
    // The trigger makes SQLite refuse each new item. The files can be copied, and the failure
    // comes when the catalog is written, which is the moment that this test needs.
    ASSERT_TRUE (execute ("CREATE TRIGGER refusal BEFORE INSERT ON Products_Data_Table BEGIN SELECT RAISE (ABORT, 'no'); END"));
    auto job = jobFor (disc);
    CatalogThread installer;
    installer.populateDataList ({ &job });
    installer.run();
    EXPECT_FALSE (job.completed);
    EXPECT_EQ (installer.getNotice(), "TEST_D77 Volume could not be installed, as the catalog can't take it.");
    // The copied files have to go again, as the catalog has no volume to which they would belong.
    EXPECT_FALSE (installed ("TEST_D77").exists());
    // The trigger lies in the database and would refuse the items of later installs, too.
    EXPECT_TRUE (execute ("DROP TRIGGER refusal"));
    disc.deleteRecursively();
}

// Follows one volume through the dialogs that the events open: install, uninstall, install again,
// choose another place, play from the web. Each block gives its answers in the order of the
// windows, and each starts from what the block before it left.
TEST_F (Install, TakesTheUserFromTheDiscToTheProductTree)
{
    const auto disc = makeDisc ("TEST_D02");
    auto& router = *KvEventHandler::getInstance();
    int reloads = 0;
    const EventActions tree { { Event::reloadProductTree, [&] { ++reloads; } } };
    const auto click = test::ModalAnswers::click;
    const auto watch = [] (juce::Component&) {};    // the progress window goes by itself

    const auto isOwned = [] { return MyProductsDB::isMyProduct ("TEST_D02 Volume", "2"); };

    {
        // Declining the terms must leave nothing owned. The block below does the same and agrees.
        test::ModalAnswers answers ({ click ("Install"), click ("Cancel") });    // the terms are declined
        router.handleEvent (Event::installFromDisc);
        EXPECT_FALSE (isOwned());
    }
    {
        test::ModalAnswers answers ({ click ("Install"), Install::agree, watch });
        router.handleEvent (Event::installFromDisc);
        EXPECT_TRUE (isOwned());
        EXPECT_EQ (KvStateManager::getInstance()->getSelectedProductItem(), "TEST_D02 Volume");
    }

    auto& model = *KvDataModel::getInstance();
    const auto target = installed ("TEST_D02");

    {
        // The light acts on the chosen volume. As the volume is owned at this point, the dialogs
        // that follow lead to uninstalling it.
        model.choose ({ .volume = "TEST_D02 Volume", .version = "2" });
        // Not owned; really; with the previews, which are in the trash now.
        test::ModalAnswers answers ({ click ("OK"), click ("OK"), click ("OK"), watch, click ("OK") });
        router.handleEvent (Event::productLightClicked);
        EXPECT_FALSE (isOwned());
        EXPECT_FALSE (target.exists());
    }

    const auto away = disc.getParentDirectory().getParentDirectory().getChildFile ("away");

    {
        // The disc has to be inserted first.
        disc.moveFileTo (away);
        // One list serves two calls. The first three answers belong to the install that finds its
        // disc when the prompt is answered, the last two to the one where the disc is away and the
        // user gives up looking for it.
        test::ModalAnswers answers ({ Install::agree,
                                      [&] (juce::Component& prompt) { away.moveFileTo (disc); click ("OK") (prompt); }, watch,
                                      Install::agree, click ("Cancel") });
        ReInstallProduct ("TEST_D02 Volume", "2");
        EXPECT_TRUE (isOwned());
        // The disc is away, but the volume and its previews are there. Cancelling the search must
        // not cost the user what he has, which the next lines check.
        disc.moveFileTo (away);
        ReInstallProduct ("TEST_D02 Volume", "2");
        EXPECT_TRUE (isOwned()) << "he hasn't found the disc";
        EXPECT_TRUE (target.getChildFile ("A.mov").existsAsFile());
        away.moveFileTo (disc);
    }
    {
        // It is taken out before the new previews have come: then he learns where the others are.
        test::ModalAnswers answers ({ Install::agree, [&] (juce::Component&) { disc.moveFileTo (away); }, click ("Cancel"), click ("OK") });
        ReInstallProduct ("TEST_D02 Volume", "2");
        EXPECT_FALSE (isOwned());
        away.moveFileTo (disc);
        // Brings the volume back for the blocks that follow.
        auto job = jobFor (disc);
        EXPECT_TRUE (run (job));
    }

    const auto elsewhere = test::temporaryFolder(), preview = elsewhere.getChildFile ("TEST_D02/A.mov");

    {
        model.choose ({ .volume = "TEST_D02 Volume", .version = "2" });
        // The first page is answered in two parts. The click on the choice is only posted, so the
        // messages have to be worked off before Next is pressed, or the page would go on without
        // the choice.
        test::ModalAnswers answers ({ [&] (juce::Component& page)
                                      {
                                          click ("Yes, I own this product.") (page);
                                          test::pumpPosted();
                                          click ("Next") (page);
                                      },
                                      click ("OK"), click ("OK"),
                                      [&] (juce::Component& location)
                                      {
                                          // The new place is typed in and then confirmed. It is
                                          // kept as a preference, which is why it is cleared
                                          // below.
                                          test::find<juce::TextEditor> (location)->setText (elsewhere.getFullPathName());
                                          click ("OK") (location);
                                      },
                                      Install::agree, watch, click ("OK") });    // the previews from before are still there
        router.handleEvent (Event::productLightClicked);
        EXPECT_TRUE (preview.existsAsFile());
        KvUserPreferences::getInstance()->general().installPath.clear();
    }
    {
        // Later it plays from the web, with the previews still there.
        execute ("UPDATE All_Products_Table SET option = ?, catalogFolder = ''", (int) kPreviewsOnWeb);
        // The catalog alone no longer tells where the files are, as its folder was emptied by the
        // statement above. This note is what lets the uninstall find and remove them.
        MadeForVolume::noteHidden ("TEST_D02", preview.getParentDirectory());
        model.choose ({ .volume = "TEST_D02 Volume", .version = "2" });
        test::ModalAnswers answers ({ click ("OK"), click ("OK"), click ("OK"), watch, click ("OK") });
        router.handleEvent (Event::productLightClicked);
        EXPECT_FALSE (isOwned() || preview.exists());
    }

    EXPECT_EQ (reloads, 5);
    // Installing, uninstalling and changing the place worked on the same row.
    EXPECT_EQ (count ("All_Products_Table"), 1);
    disc.deleteRecursively();
}

// The volume's second disc is missing, so the install stops at a question and can be paused there.
// The test clears the list in memory to see what a restart would find, and then goes on, aborts,
// and finally installs with the disc inserted in time.
TEST_F (Install, GoesOnWithAPausedInstallAfterARestart)
{
    const auto disc = makeDisc ("TEST_D07", "Animbench"), secondDisc = disc.getSiblingFile ("TEST_D08");
    const auto target = installed ("TEST_D07");
    const auto click = test::ModalAnswers::click;
    const auto watch = [] (juce::Component&) {};

    auto detail = *describeVolume (findCatalogDocument (disc, "TEST_D07"));
    addSecondDisc (detail, "TEST_D08");

    const auto isOwned = [] { return MyProductsDB::isMyProduct ("TEST_D07 Volume", "2"); };
    const auto isPausedAfterRestart = []
    {
        // With the list in memory emptied, the answer has to come from what was stored. The name
        // is asked for in other capitals, so the search must not depend on them; 1 is the place in
        // the list.
        KvDataModel::getInstance()->GetInstallSessionInfo().clear();
        return InstallSessionInfo::IsVolumeInstallationPaused ("test_d07 VOLUME", "2") == 1;
    };

    // The program may be killed while he looks for the disc.
    const auto cancelAtSecondDisc = [&] (juce::Component& question)
    {
        // The pause has to be stored while the question is still open, not after it was answered,
        // since the program could end right here.
        EXPECT_TRUE (isPausedAfterRestart());
        click ("Cancel") (question);
    };

    const auto pauseAtSecondDisc = [&]
    {
        test::ModalAnswers answers ({ watch, cancelAtSecondDisc, click ("Pause & Resume Later") });
        // Pausing counts as success for the caller; an abort returns false, as other tests here
        // show. The volume is owned meanwhile, with the previews of its first disc.
        EXPECT_TRUE (::InstallFromDisc (detail));
        EXPECT_TRUE (isPausedAfterRestart());
        EXPECT_TRUE (isOwned());
        EXPECT_TRUE (target.getChildFile ("A.mov").existsAsFile());
    };

    pauseAtSecondDisc();
    // The first disc is done, so one part is left to install: the folder on the second disc.
    EXPECT_EQ (KvDataModel::getInstance()->GetInstallSessionInfo().front().children.size(), 1u);

    {
        // addSecondDisc() names the folder Extra, so this file makes the folder TEST_D08 a disc
        // that the install accepts. It exists before the install goes on, and no question for it
        // comes.
        secondDisc.getChildFile ("Extra/D.mov").create();
        test::ModalAnswers answers ({ click ("Continue Installation"), watch });
        // The event takes the address of a number that counts the paused installs from 1.
        int first = 1;
        KvEventHandler::getInstance()->handleEvent (Event::resumeInstallation, &first);
        EXPECT_FALSE (isPausedAfterRestart());
        EXPECT_TRUE (target.getChildFile ("Extra/D.mov").existsAsFile());
        secondDisc.deleteRecursively();
    }

    {
        test::ModalAnswers answers ({ watch });
        // Clears the ground for the second pause, which then begins with a volume that isn't
        // installed.
        giveUpProduct ("TEST_D07 Volume", "2", true);
        EXPECT_FALSE (target.exists());
    }

    pauseAtSecondDisc();

    {
        // Continue, progress, the missing disc, the abort, and the progress of removing the files.
        // The volume wasn't there before this install, so neither files nor ownership may remain.
        test::ModalAnswers answers ({ click ("Continue Installation"), watch, click ("Cancel"),
                                      click ("Abort & Cancel Installation"), watch });
        ResumeInstallation (1);
        EXPECT_FALSE (isPausedAfterRestart());
        EXPECT_FALSE (target.exists());
        EXPECT_FALSE (isOwned());
    }

    {
        // The disc comes while the prompt for it is open. The file has to be there before OK is
        // pressed, as the installer then looks for it.
        test::ModalAnswers answers ({ watch, [&] (juce::Component& question)
        {
            secondDisc.getChildFile ("Extra/D.mov").create();
            click ("OK") (question);
        } });
        EXPECT_TRUE (::InstallFromDisc (detail));
        EXPECT_TRUE (isOwned());
        EXPECT_FALSE (isPausedAfterRestart());
        secondDisc.deleteRecursively();
        target.deleteRecursively();
    }

    getTrash().deleteRecursively();
    disc.deleteRecursively();
}

// Two fonts lie on the second disc of each volume here. One was not on the system before and goes
// when the last volume that brought it has gone. The other the user had installed himself, and it
// has to stay throughout.
TEST_F (Install, FontsGoWithTheLastVolumeThatBroughtThem)
{
    const auto click = test::ModalAnswers::click;
    const auto font = test::newFont ("Korvane Discmono"), ofUser = test::newFont ("Korvane Ownmono");
    const auto place = [] (const File& file) { return desktop::Fonts::folder().getChildFile (file.getFileName()); };
    // The user's own font is put in place by hand, before any volume brings the same file.
    ASSERT_TRUE (place (ofUser).getParentDirectory().createDirectory() && ofUser.copyFileTo (place (ofUser)));

    const auto describe = [&] (const String& id, const char* line)
    {
        // The second disc is made as a folder beside the first. The fonts lie in its Extra folder,
        // because that is where addSecondDisc() has the installer look.
        const auto disc = makeDisc (id, line), more = disc.getSiblingFile (id + "_MORE").getChildFile ("Extra");
        auto detail = *describeVolume (findCatalogDocument (disc, id));
        detail.inCatalog = false;    // he has been asked
        addSecondDisc (detail, id + "_MORE");
        EXPECT_TRUE (more.createDirectory() && font.copyFileTo (more.getChildFile (font.getFileName()))
                     && ofUser.copyFileTo (more.getChildFile (ofUser.getFileName())));
        return detail;
    };
    const auto expectFonts = [&] (bool areOfVolumes, const char* when)
    {
        // The fonts' session is ended first, so that the check sees what is left after it.
        desktop::Fonts::endSession();
        EXPECT_EQ (place (font).existsAsFile(), areOfVolumes) << when;
        EXPECT_TRUE (place (ofUser).existsAsFile()) << when;
    };

    const auto install = [&] (const String& id)
    {
        // Two progress windows, one for each of the two discs.
        test::ModalAnswers answers ({ watch, watch });
        EXPECT_TRUE (::InstallFromDisc (describe (id, "Swoopets")));
    };
    const auto uninstall = [] (const String& id)
    {
        test::ModalAnswers answers ({ watch });
        giveUpProduct (id + " Volume", "2", true);
    };

    // Both volumes bring the same font. After the first is uninstalled the second still needs it,
    // so its removal has to count the volumes and not simply undo an install.
    install ("TEST_D61");
    install ("TEST_D62");
    uninstall ("TEST_D61");
    expectFonts (true, "the other has it, too");
    uninstall ("TEST_D62");
    install ("TEST_D62");
    expectFonts (true, "installed again");
    uninstall ("TEST_D62");
    expectFonts (false, "uninstalled");

    auto paused = describe ("TEST_D63", "Animbench");
    // This disc isn't made. The one with the fonts comes before it, so the fonts are there when
    // the install is paused, and an abort has to remove them again.
    addSecondDisc (paused, "TEST_D64");    // which is missing
    {
        test::ModalAnswers answers ({ watch, click ("Cancel"), click ("Pause & Resume Later"), watch });
        EXPECT_TRUE (::InstallFromDisc (paused));
    }

    expectFonts (true, "paused");
    {
        test::ModalAnswers answers ({ click ("Continue Installation"), watch, click ("Cancel"),
                                      click ("Abort & Cancel Installation"), watch });
        ResumeInstallation (1);
    }

    expectFonts (false, "aborted");
    // Beside the files the notes about them must be gone, or a later install of this disc would
    // build on them.
    EXPECT_FALSE (MadeForVolume::isAnythingThere ("TEST_D63"));

    // The pattern also catches the discs whose names end in _MORE.
    for (const auto& disc : desktop::Folders::volumeRoots().getFirst().findChildFiles (File::findDirectories, false, "TEST_D6*"))
        disc.deleteRecursively();

    EXPECT_TRUE (place (ofUser).deleteFile());
    getTrash().deleteRecursively();
}

// There is nothing to continue, and he chooses another place.
TEST_F (Install, EndsWhereItsPlaceIsTaken)
{
    // The user's file lies in the folder that the volume would get. The installer has to refuse
    // the place instead of mixing its previews with it, and an abort must not take the file along.
    const auto disc = makeDisc ("TEST_D59", "Animbench"), ofUser = installed ("TEST_D59/thesis.odt");
    write (ofUser, "years");
    const auto document = findCatalogDocument (disc, "TEST_D59");
    const auto detail = *describeVolume (document);

    // In the first round the catalog doesn't know the volume and must not learn of it from the
    // refused install. The import at the end of the round enters it, so the second round finds one
    // row and no previews.
    for (const int volumesInCatalog : { 0, 1 })    // he has uninstalled it, for instance
    {
        const test::ModalAnswers answers ({ watch, test::saying ("holds something else") });
        EXPECT_FALSE (::InstallFromDisc (detail));
        EXPECT_EQ (count ("All_Products_Table"), volumesInCatalog);
        EXPECT_EQ (importCatalogDocument (document), ProcedureStatus::Success);
    }

    const auto next = makeDisc ("TEST_D60");    // of the same collection, for instance
    auto refused = jobFor (disc), other = jobFor (next);
    CatalogThread thread;
    // The two jobs run in one thread. The refusal of the first must not end the second.
    thread.populateDataList ({ &refused, &other });
    thread.run();
    EXPECT_TRUE (! refused.completed && other.completed) << thread.getNotice();
    EXPECT_TRUE (installed ("TEST_D60").deleteRecursively() && next.deleteRecursively());

    EXPECT_TRUE (ofUser.existsAsFile() && ofUser.getParentDirectory().deleteRecursively() && disc.deleteRecursively());
}

// The file on the second disc changes four times. A newer one replaces what the volume brought,
// both in a new install and in one that was paused, and the old one goes to the trash. Once the
// user has uninstalled the volume and kept the previews, they are his and are not replaced.
TEST_F (Install, RenewsWhatIsThereAlsoFromALaterDiscUnlessHeHasKeptIt)
{
    const auto click = test::ModalAnswers::click;
    const auto disc = makeDisc ("TEST_D57", "Animbench"), onSecondDisc = disc.getSiblingFile ("TEST_D58/Extra/D.mov"),
               preview = installed ("TEST_D57/Extra/D.mov");
    auto detail = *describeVolume (findCatalogDocument (disc, "TEST_D57"));
    addSecondDisc (detail, "TEST_D58");
    write (onSecondDisc, "first edition");
    {
        test::ModalAnswers answers ({ watch });
        EXPECT_TRUE (::InstallFromDisc (detail));
        EXPECT_EQ (preview.loadFileAsString(), "first edition");
    }

    EXPECT_TRUE (onSecondDisc.getParentDirectory().getParentDirectory().deleteRecursively());
    {
        // The second disc was removed, so the installer asks for it. The answer writes the new
        // edition first and then confirms.
        test::ModalAnswers answers ({ watch, [&] (juce::Component& question)
        {
            write (onSecondDisc, "second one");
            click ("OK") (question);
        }, test::saying ("in the trash") });
        EXPECT_TRUE (::InstallFromDisc (detail));
        EXPECT_EQ (preview.loadFileAsString(), "second one");
    }

    EXPECT_TRUE (onSecondDisc.getParentDirectory().getParentDirectory().deleteRecursively());
    {
        // The install is paused before the second disc, so the third edition is brought by the
        // continued install and not by a new one.
        test::ModalAnswers answers ({ watch, click ("Cancel"), click ("Pause & Resume Later") });
        EXPECT_TRUE (::InstallFromDisc (detail));
    }

    write (onSecondDisc, "the third");
    {
        test::ModalAnswers answers ({ click ("Continue Installation"), watch, test::saying ("in the trash") });
        ResumeInstallation (1);
        EXPECT_EQ (preview.loadFileAsString(), "the third");
    }

    EXPECT_TRUE (onSecondDisc.getParentDirectory().getParentDirectory().deleteRecursively());
    {
        test::ModalAnswers answers ({ watch, click ("Cancel"), click ("Pause & Resume Later") });
        EXPECT_TRUE (::InstallFromDisc (detail));
    }

    // The last argument keeps the previews. The paused install goes with the volume: the next call
    // has to begin anew, where the file in place now counts as the user's.
    giveUpProduct ("TEST_D57 Volume", "2", false);
    write (onSecondDisc, "somebody else's");
    {
        test::ModalAnswers answers ({ watch, test::saying ("were not replaced") });
        EXPECT_TRUE (::InstallFromDisc (detail)) << "anew, though it was paused";
        EXPECT_EQ (preview.loadFileAsString(), "the third") << "he had kept it";
    }

    test::ModalAnswers answers ({ watch });
    giveUpProduct ("TEST_D57 Volume", "2", true);

    for (const auto& left : { disc, disc.getSiblingFile ("TEST_D58"), getTrash() })
        left.deleteRecursively();
}

// The volume is installed in another folder, and then begun once more in the usual one and paused.
// Aborting has to let the catalog name the first folder again, whether or not the second still
// exists.
TEST_F (Install, ThatIsGivenUpAfterAPauseBringsBackWhereTheVolumeWasBefore)
{
    const auto click = test::ModalAnswers::click;
    const auto disc = makeDisc ("TEST_D11", "Animbench"), elsewhere = test::temporaryFolder();
    auto job = jobFor (disc);
    // Only this job goes elsewhere. The install below takes the usual place, since no preference
    // is set, and so tells the user where the earlier previews still are.
    job.installPath = elsewhere.getFullPathName();
    ASSERT_TRUE (run (job));
    auto detail = *describeVolume (findCatalogDocument (disc, "TEST_D11"));
    addSecondDisc (detail, "TEST_D12");

    for (const bool isNewOneThere : { true, false })    // the user has deleted it, or its drive is away
    {
        {
            test::ModalAnswers answers ({ watch, click ("Cancel"), test::saying ("are still in " + elsewhere.getFullPathName()),
                                          click ("Pause & Resume Later") });
            EXPECT_TRUE (::InstallFromDisc (detail));
        }

        std::vector<test::ModalAnswers::Answer> givingUp { click ("Continue Installation"), watch, click ("Cancel"),
                                                           click ("Abort & Cancel Installation") };
        // If the new folder is there, its removal shows one more progress window. If it has been
        // deleted there is nothing to remove, and an answer too many would be left over.
        if (isNewOneThere)
            givingUp.push_back (watch);
        else
            EXPECT_TRUE (installed ("TEST_D11").deleteRecursively());

        const test::ModalAnswers answers (givingUp);
        ResumeInstallation (1);
        const auto volume = MyProductsDB::getMyProduct ("TEST_D11 Volume");
        ASSERT_TRUE (volume) << "its previews are all there";
        // This is also the starting point of the second round, which needs the volume back in the
        // first folder.
        EXPECT_EQ (volume->catalogFolder, elsewhere.getChildFile ("TEST_D11").getFullPathName());
    }

    test::ModalAnswers answers ({ watch });
    giveUpProduct ("TEST_D11 Volume", "2", true);
    EXPECT_FALSE (elsewhere.getChildFile ("TEST_D11").exists());
    getTrash().deleteRecursively();
    disc.deleteRecursively();
}

// Any collection can have a volume that the user bought long ago.
TEST_F (Install, OfACollectionThatIsGivenUpLeavesItsVolumesAsTheyWere)
{
    const auto click = test::ModalAnswers::click;
    // Three volumes with three histories: TEST_D24 is owned, FREE_D24 is new with its disc
    // inserted, and FREE_D25 is known to the catalog but its disc is away. The missing disc gives
    // the moment at which the collection is given up.
    const auto bought = makeDisc ("TEST_D24", "Animbench"), other = makeDisc ("FREE_D24", "Animbench"), away = makeDisc ("FREE_D25", "Animbench");
    const auto preview = installed ("TEST_D24/A.mov");
    auto job = jobFor (bought);
    ASSERT_TRUE (run (job));
    // Kept from before the disc is changed below. What is compared later is the content and not
    // just that a file is there.
    const auto before = preview.loadFileAsString();
    ASSERT_EQ (importCatalogDocument (findCatalogDocument (away, "FREE_D25")), ProcedureStatus::Success);
    away.deleteRecursively();

    const auto volume = [] (const String& disc)
    {
        return "<volume id='" + disc + " Volume' version='2' preview_discid='" + disc + "' preview_install_dir='Korvane3'/>";
    };
    const auto collection = bought.getSiblingFile ("FREE_C24");
    write (collection.getChildFile ("Korvane3/FREE_C24.xml"), "<library id='Free' productType='Animbench' version='2'>" + volume ("FREE_D24")
                                                                  + volume ("TEST_D24") + volume ("FREE_D25") + "</library>");
    auto detail = *describeVolume (findCatalogDocument (collection, "FREE_C24"));
    // The description is given the disc of the collection, as the walk in the other tests does, so
    // that its parts are handled under it.
    detail.previewDiscId = "FREE_C24";

    for (auto& part : detail.children)
    {
        part.selected = true;
        part.isNewProduct = part.previewDiscId == "FREE_D24";
    }

    const auto expectAsBefore = [&] (const char* when)
    {
        SCOPED_TRACE (when);
        EXPECT_TRUE (MyProductsDB::isMyProduct ("TEST_D24 Volume", "2"));
        EXPECT_EQ (preview.loadFileAsString(), before);
    };

    // The owned volume's disc now has another A.mov. The collection replaces the user's file with
    // it, and the abort has to fetch the old one from the trash.
    write (bought.getChildFile ("Korvane3/A.mov"), "a stranger's");
    {
        // The last two windows are the progress of taking back, as two of the volumes had been
        // installed by then.
        test::ModalAnswers answers ({ watch, click ("Cancel"), test::saying ("in the trash"), click ("Abort & Cancel Installation"), watch,
                                      watch });
        EXPECT_FALSE (::InstallFromDisc (detail));
        expectAsBefore ("at once");
        EXPECT_FALSE (installed ("FREE_D24").exists());
    }

    // In the second part the owned volume's disc is missing too. The install is paused, and the
    // abort comes only when it is continued.
    bought.deleteRecursively();
    {
        test::ModalAnswers answers ({ watch, click ("Cancel"), click ("Pause & Resume Later") });
        EXPECT_TRUE (::InstallFromDisc (detail));
    }
    {
        test::ModalAnswers answers ({ click ("Continue Installation"), watch, click ("Cancel"), click ("Abort & Cancel Installation"),
                                      watch });
        ResumeInstallation (1);
        expectAsBefore ("after a pause");
    }

    test::ModalAnswers answers ({ watch, watch, watch });

    for (auto* name : { "TEST_D24 Volume", "FREE_D24 Volume", "FREE_D25 Volume" })
        giveUpProduct (name, "2", true);

    for (const auto& disc : { collection, other, getTrash() })
        disc.deleteRecursively();
}

// It names one by the disc of another, and would have been refused.
TEST_F (Install, OfACollectionThatIsGivenUpLeavesWhatItOnlyNames)
{
    const auto click = test::ModalAnswers::click;
    // The collection says that "TEST_D28 Volume" is on the disc TEST_D27, which belongs to another
    // volume. The install of that part is refused, and giving up the collection must touch neither
    // of the two.
    const auto bought = makeDisc ("TEST_D27", "Animbench"), onWeb = makeDisc ("TEST_D28", "Animbench"), away = makeDisc ("FREE_D27", "Animbench");

    for (const auto& disc : { bought, onWeb })
    {
        auto job = jobFor (disc);
        ASSERT_TRUE (run (job));
    }

    // The volume plays from the web and has no folder in the catalog. An abort that gave it one
    // would be seen below.
    ASSERT_TRUE (previewFrom (kPreviewsOnWeb, CreateProductDetailData ("TEST_D28 Volume", "2")));
    ASSERT_EQ (importCatalogDocument (findCatalogDocument (away, "FREE_D27")), ProcedureStatus::Success);
    away.deleteRecursively();
    const auto collection = bought.getSiblingFile ("FREE_C27");
    write (collection.getChildFile ("Korvane3/FREE_C27.xml"), "<library id='Free' productType='Animbench' version='2'>"
               "<volume id='FREE_D27 Volume' version='2' preview_discid='FREE_D27' preview_install_dir='Korvane3'/>"
               "<volume id='TEST_D28 Volume' version='2' preview_discid='TEST_D27' preview_install_dir='Korvane3'/></library>");
    auto detail = *describeVolume (findCatalogDocument (collection, "FREE_C27"));
    detail.previewDiscId = "FREE_C27";

    for (auto& part : detail.children)
        part.selected = true;

    {
        // The missing disc of FREE_D27 comes first, and with it the abort. No progress window of
        // taking back is expected here.
        test::ModalAnswers answers ({ watch, click ("Cancel"), click ("Abort & Cancel Installation") });
        EXPECT_FALSE (::InstallFromDisc (detail));
    }

    const auto expectAsBefore = []
    {
        // Both volumes are looked at: the wrongly named one still plays from the web, and the
        // owner of the disc still has its folder.
        const auto volume = MyProductsDB::getMyProduct ("TEST_D28 Volume");
        ASSERT_TRUE (volume);
        EXPECT_EQ (volume->option, kPreviewsOnWeb);
        EXPECT_EQ (volume->catalogFolder, "");
        EXPECT_EQ (MyProductsDB::getMyProduct ("TEST_D27 Volume")->catalogFolder, installed ("TEST_D27").getFullPathName());
    };

    expectAsBefore();
    {
        test::ModalAnswers answers ({ watch, click ("Cancel"), click ("Pause & Resume Later") });
        EXPECT_TRUE (::InstallFromDisc (detail));
    }

    expectAsBefore();
    // The paused collection must not hold this volume as paused, or its abort would later be
    // offered for it.
    EXPECT_EQ (InstallSessionInfo::IsVolumeInstallationPaused ("TEST_D28 Volume", "2"), -1);

    // He buys the other one only now, and earlier versions have noted what was paused.
    {
        test::ModalAnswers answers ({ watch });
        giveUpProduct ("TEST_D27 Volume", "2", true);
    }

    MadeForVolume ("TEST_D27").noteAsEarlier();
    auto job = jobFor (bought);
    ASSERT_TRUE (run (job));
    // The job has the disc of one volume and the name of the other, as such a paused install would
    // have. AbortInstallation() gets it directly, without a dialog, and has to leave both as they
    // are.
    job.productRecord.volumeName = "TEST_D28 Volume";
    AbortInstallation (job);
    expectAsBefore();
    EXPECT_TRUE (installed ("TEST_D27/A.mov").existsAsFile());
    test::ModalAnswers answers ({ watch, watch, watch });

    for (auto* name : { "FREE_D27 Volume", "TEST_D27 Volume", "TEST_D28 Volume" })
        giveUpProduct (name, "2", true);

    for (const auto& disc : { collection, bought, onWeb, getTrash() })
        disc.deleteRecursively();
}

// Previews that the program has found again are used but not counted as its own. Neither an abort
// nor an uninstall with previews may delete them.
TEST_F (Install, ThatIsGivenUpLeavesPreviewsThatWereFoundAgain)
{
    const auto click = test::ModalAnswers::click;
    const auto disc = makeDisc ("TEST_D22", "Animbench");
    auto job = jobFor (disc);
    ASSERT_TRUE (run (job));
    // The notes of the install are dropped and the same folder is noted as found, as if the
    // program had come upon it.
    MadeForVolume ("TEST_D22").forget();
    MadeForVolume::noteAsFound (installed ("TEST_D22"), "TEST_D22");
    auto detail = *describeVolume (findCatalogDocument (disc, "TEST_D22"));
    addSecondDisc (detail, "TEST_D23");

    {
        test::ModalAnswers answers ({ watch, click ("Cancel"), click ("Abort & Cancel Installation"), watch });
        EXPECT_FALSE (::InstallFromDisc (detail));
    }

    EXPECT_TRUE (installed ("TEST_D22/A.mov").existsAsFile());
    EXPECT_TRUE (MyProductsDB::isMyProduct ("TEST_D22 Volume", "2"));
    test::ModalAnswers answers ({ watch });
    giveUpProduct ("TEST_D22 Volume", "2", true);
    // The user asked for the previews to go, and they stay all the same, because no install of
    // this volume is noted as having made them. The test deletes them itself.
    EXPECT_TRUE (installed ("TEST_D22/A.mov").existsAsFile());
    EXPECT_TRUE (installed ("TEST_D22").deleteRecursively());
    disc.deleteRecursively();
}

// The install renews a volume on a stick and is aborted while the stick is away. The old preview
// can be brought back only when that very stick returns; a copy of it on another drive of the same
// name must not be taken for it.
TEST_F (Install, IsTakenBackWithTheDriveThatHadTheVolumeBefore)
{
    const auto click = test::ModalAnswers::click;
    test::NamedDrive stick ("DATA");
    const auto disc = makeDisc ("TEST_D17", "Animbench"), drive = stick.folder, away = drive.getSiblingFile ("away"),
               preview = drive.getChildFile ("TEST_D17/A.mov");
    auto job = jobFor (disc);
    job.installPath = drive.getFullPathName();
    ASSERT_TRUE (run (job));
    const auto before = preview.loadFileAsString();
    // The changed preview replaces the one on the stick. The old one goes to the trash, and has to
    // come back from there.
    write (disc.getChildFile ("Korvane3/A.mov"), "a newer one");
    auto detail = *describeVolume (findCatalogDocument (disc, "TEST_D17"));
    addSecondDisc (detail, "TEST_D18");
    auto& installPath = KvUserPreferences::getInstance()->general().installPath;
    installPath = drive.getFullPathName();
    {
        test::ModalAnswers answers ({ watch, click ("Cancel"), test::saying ("in the trash"), click ("Pause & Resume Later") });
        EXPECT_TRUE (::InstallFromDisc (detail));
    }

    ASSERT_TRUE (drive.moveFileTo (away));

    // Where a drive can be made, another one of the same name gets a copy of the stick's files.
    // The program notices the exchange and asks, and No leaves the paused install as it was.
    if (stick.canBeMade)    // the rest doesn't go to its backup
    {
        stick.exchange();
        ASSERT_TRUE (away.copyDirectoryTo (drive));
        test::ModalAnswers answers ({ click ("Continue Installation"), test::saying ("If it is a backup", "No") });
        ResumeInstallation (1);
        // The copy goes and the first drive returns, so that below the stick is missing rather
        // than exchanged.
        EXPECT_TRUE (drive.deleteRecursively());
        stick.exchange (stick.first);
    }

    {
        // The abort is accepted without the stick, but its files can't be reached. The last
        // message says that the rest happens at a start with the drive.
        test::ModalAnswers answers ({ click ("Continue Installation"), watch, click ("Cancel"), click ("Abort & Cancel Installation"),
                                      test::saying ("taken back when the program starts with its drive") });
        ResumeInstallation (1);
    }

    // An empty text means that nothing was completed: the stick is still away.
    EXPECT_EQ (completeGivenUpInstalls(), "");

    if (stick.canBeMade)    // its backup comes first
    {
        stick.exchange();
        ASSERT_TRUE (away.copyDirectoryTo (drive));
        EXPECT_EQ (completeGivenUpInstalls(), "");
        EXPECT_TRUE (drive.deleteRecursively());
        stick.exchange (stick.first);
    }

    ASSERT_TRUE (away.moveFileTo (drive));
    // Now the right stick is back, and the same call as above completes the abort and says so. The
    // calls that the program makes at its start are made by hand here.
    EXPECT_TRUE (completeGivenUpInstalls().contains ("has been taken back"));
    removeAwaitedPreviews();
    EXPECT_EQ (preview.loadFileAsString(), before);
    EXPECT_TRUE (MyProductsDB::isMyProduct ("TEST_D17 Volume", "2"));
    installPath.clear();
    test::ModalAnswers answers ({ watch });
    giveUpProduct ("TEST_D17 Volume", "2", true);
    getTrash().deleteRecursively();
    disc.deleteRecursively();
}

// A paused install goes on from another drive if the user agrees. The first question shows that
// the exchange was noticed, and afterwards the new drive is the known one.
TEST_F (Install, GoesOnOnALargerStickToWhichTheFirstWasCopied)
{
    const auto click = test::ModalAnswers::click;
    test::NamedDrive stick ("DATA");

    if (! stick.canBeMade)
        GTEST_SKIP() << "No drives can be made here.";

    const auto disc = makeDisc ("TEST_D61", "Animbench"), folder = stick.folder.getChildFile ("TEST_D61");
    auto detail = *describeVolume (findCatalogDocument (disc, "TEST_D61"));
    addSecondDisc (detail, "TEST_D62");
    auto& installPath = KvUserPreferences::getInstance()->general().installPath;
    installPath = stick.folder.getFullPathName();
    {
        test::ModalAnswers answers ({ watch, click ("Cancel"), click ("Pause & Resume Later") });
        EXPECT_TRUE (::InstallFromDisc (detail));
    }

    stick.exchange();
    // The folder has the same path, but the drive below it is another than the one noted when the
    // install began.
    EXPECT_TRUE (desktop::isOnNamesake (folder));
    {
        // Yes to the folder's path lets the install go on there. It then stops again at the
        // missing second disc and is paused once more.
        test::ModalAnswers answers ({ click ("Continue Installation"), test::saying (folder.getFullPathName() + "?", "Yes"), watch,
                                      click ("Cancel"), click ("Pause & Resume Later") });
        ResumeInstallation (1);
    }
    // The answer has been noted, so the user isn't asked about this drive again.
    EXPECT_FALSE (desktop::isOnNamesake (folder));
    installPath.clear();

    test::ModalAnswers answers ({ watch });
    giveUpProduct ("TEST_D61 Volume", "2", true);
    EXPECT_FALSE (folder.exists());
    getTrash().deleteRecursively();
    disc.deleteRecursively();
}

// The first stick with the volume seems lost, and he pauses the install on the new one.
TEST_F (Install, GoesOnOnANewStickThatHasTheNameOfTheFirst)
{
    const auto disc = makeDisc ("TEST_D45", "Animbench");
    test::NamedDrive stick ("DATA");
    // The first stick's folder is put aside under another name, so the path is free for the new
    // stick while the first one's files can return later.
    const auto folder = stick.folder.getChildFile ("TEST_D45"), first = stick.folder.getSiblingFile ("first");

    if (! stick.canBeMade)
        GTEST_SKIP() << "No drives can be made here.";

    auto job = jobFor (disc);
    job.installPath = stick.folder.getFullPathName();
    ASSERT_TRUE (run (job) && folder.moveFileTo (first));
    stick.exchange();
    auto again = jobFor (disc);
    again.installPath = job.installPath;
    CatalogThread installer;
    Intruder window ([&] { installer.signalThreadShouldExit(); });
    // The install is marked as paused before it starts, and the window ends it after the first
    // preview. That makes a paused install without any dialog.
    installer.SetIsPaused (true);
    installer.setProgressBarHandler (&window);
    installer.populateDataList ({ &again });
    installer.startThread();
    EXPECT_TRUE (installer.waitForThreadToExit (10000));
    EXPECT_TRUE (! again.completed && folder.isDirectory());
    // The path now belongs to the new stick. Without a fresh note the program would take the
    // folder for one on a wrong drive.
    EXPECT_FALSE (desktop::isOnNamesake (folder));

    {
        test::ModalAnswers answers ({ watch });
        AbortInstallation (again);
    }
    // After the abort the new stick is empty and the first one returns. The note about the drive
    // has to follow, so this folder must not count as that of a namesake either.
    EXPECT_TRUE (! folder.exists() && first.moveFileTo (folder));
    stick.exchange (stick.first);
    EXPECT_FALSE (desktop::isOnNamesake (folder));

    // Nothing was copied yet.
    const auto click = test::ModalAnswers::click;
    const auto detail = *describeVolume (findCatalogDocument (disc, "TEST_D45"));
    const auto ejected = test::temporaryFolder().getChildFile ("ejected");
    auto& installPath = KvUserPreferences::getInstance()->general().installPath;
    installPath = job.installPath;
    // In this second part the disc is away too, so the install is paused before a single file was
    // copied and there is no folder on the new stick from which the drive could be told.
    ASSERT_TRUE (run (job) && folder.moveFileTo (first) && disc.moveFileTo (ejected));
    stick.exchange();
    {
        test::ModalAnswers answers ({ watch, click ("Cancel"), click ("Pause & Resume Later") });
        EXPECT_TRUE (::InstallFromDisc (detail));
    }
    ASSERT_TRUE (! folder.exists() && ejected.moveFileTo (disc));
    {
        test::ModalAnswers answers ({ click ("Continue Installation"), watch });
        ResumeInstallation (1);
    }
    // The disc is back, and the previews are copied to the new stick without a question about the
    // drive.
    EXPECT_TRUE (folder.getChildFile ("A.mov").existsAsFile());
    EXPECT_FALSE (desktop::isOnNamesake (folder));
    installPath.clear();

    test::ModalAnswers answers ({ watch });
    giveUpProduct ("TEST_D45 Volume", "2", true);
    getTrash().deleteRecursively();
    disc.deleteRecursively();
}

// A part of the volume is still to be installed when the user switches to playing from the web.
// The catalog then has no folder for it, and the rest must still go to where the first previews
// lie.
TEST_F (Install, GoesOnBesideItsPreviewsWhenTheVolumePlaysFromTheWebByNow)
{
    const auto disc = makeDisc ("TEST_D41", "Animbench"), elsewhere = test::temporaryFolder();
    auto job = jobFor (disc);
    job.installPath = elsewhere.getFullPathName();
    ASSERT_TRUE (run (job));
    // The finished job is turned into one that is left over: the folder Extra, not yet completed.
    // Storing it is what a pause would have done.
    job.completed = false;
    job.productRecord.installationType = kInstallPreviewFolder;
    job.productRecord.catalogFolder = "Extra";
    InstallSessionInfo::UpdateInstallSessionInfo ({ job });

    EXPECT_TRUE (previewFrom (kPreviewsOnWeb, CreateProductDetailData ("TEST_D41 Volume", "2")));
    const auto rest = InstallSessionInfo::GetCatalogManagerData (1).jobs;
    ASSERT_EQ (rest.size(), 1u);
    // The place is built from the folder where the previews were put, not from the catalog's
    // field, which the switch has emptied.
    EXPECT_EQ (rest[0].installPath, elsewhere.getChildFile ("TEST_D41/Extra").getFullPathName());

    test::ModalAnswers answers ({ watch });
    giveUpProduct ("TEST_D41 Volume", "2", true);
    getTrash().deleteRecursively();
    disc.deleteRecursively();
}

// Else he could still abort it, and would lose all of the volume.
TEST_F (Install, IsNoLongerPausedOnceACollectionHasBroughtTheVolume)
{
    // The volume is stored as paused and then reported as completed, which is what happens when a
    // collection brings it in the meantime. The second report has to remove the first.
    const auto disc = makeDisc ("TEST_D43", "Animbench");
    auto job = jobFor (disc);
    ASSERT_TRUE (run (job));
    const auto isPaused = [] { return InstallSessionInfo::IsVolumeInstallationPaused ("TEST_D43 Volume", "2") > 0; };

    for (const bool isCompleted : { false, true })
    {
        job.completed = isCompleted;
        job.productRecord.relativeFolder = isCompleted ? "Korvane3" : "";    // the catalog doesn't know it
        InstallSessionInfo::UpdateInstallSessionInfo ({ job });
        EXPECT_EQ (isPaused(), ! isCompleted);
    }

    test::ModalAnswers answers ({ watch });
    giveUpProduct ("TEST_D43 Volume", "2", true);
    getTrash().deleteRecursively();
    disc.deleteRecursively();
}

// It may have begun from a stranger's disc of that name, and there may be none of his own any more.
TEST_F (Install, LeavesWhatWasThereWhenItIsAbortedOnADriveWithoutATrash)
{
    const auto click = test::ModalAnswers::click;
    // create() makes a plain file where the trash folder should be, so nothing can be moved there.
    // An abort then has no earlier copies to bring back and must at least leave A.mov, while
    // New.mov, which this install added, goes.
    const auto disc = makeDisc ("TEST_D09", "Animbench"), target = installed ("TEST_D09");
    auto job = jobFor (disc);
    ASSERT_TRUE (run (job) && getTrash().create());
    write (disc.getChildFile ("Korvane3/New.mov"), "a stranger's");

    auto detail = *describeVolume (findCatalogDocument (disc, "TEST_D09"));
    addSecondDisc (detail, "TEST_D10");

    test::ModalAnswers answers ({ watch, click ("Cancel"), click ("Abort & Cancel Installation"), watch });
    EXPECT_FALSE (::InstallFromDisc (detail));
    EXPECT_TRUE (target.getChildFile ("A.mov").existsAsFile());
    EXPECT_FALSE (target.getChildFile ("New.mov").exists());

    for (const auto& place : { getTrash(), target, disc })
        place.deleteRecursively();
}

// The same abort from three starting points: installed, uninstalled with the previews kept, and
// playing from the web. Each time the bought preview must be back and the new file gone, and the
// volume as much owned as before.
TEST_F (Install, ThatIsGivenUpLeavesTheVolumeAsItWas)
{
    const auto click = test::ModalAnswers::click;
    // Here "disc" is the Korvane3 folder on the disc and not the disc itself; getParentDirectory()
    // leads to the latter where it is needed.
    const auto document = makeDisc ("TEST_D13", "Animbench").getChildFile ("Korvane3/TEST_D13.xml"), disc = document.getParentDirectory();
    const auto target = installed ("TEST_D13"), preview = target.getChildFile ("B.mov");
    const auto bought = disc.getChildFile ("B.mov").loadFileAsString();
    const auto isOwned = [] { return MyProductsDB::isMyProduct ("TEST_D13 Volume", "2"); };
    enum Before { installedThere, uninstalled, fromTheWeb };

    for (const auto before : { installedThere, uninstalled, fromTheWeb })
    {
        SCOPED_TRACE (before);
        auto job = jobFor (disc.getParentDirectory());
        ASSERT_TRUE (run (job));

        // A day ago
        for (const auto& file : target.findChildFiles (File::findFiles, true))
        {
            EXPECT_TRUE (file.setLastModificationTime (juce::Time::getCurrentTime() - juce::RelativeTime::days (1)));
            // The file is noted again after its time was changed, so that the note matches the
            // file. Otherwise it could pass for one that the user has altered.
            MadeForVolume ("TEST_D13").add (file);
        }

        if (before == uninstalled)
            giveUpProduct ("TEST_D13 Volume", "2", false);
        else if (before == fromTheWeb)
            EXPECT_TRUE (previewFrom (kPreviewsOnWeb, CreateProductDetailData ("TEST_D13 Volume", "2")));

        // The disc now has another B.mov and a file that wasn't there before. The two show the two
        // duties of an abort: to bring back and to remove.
        write (disc.getChildFile ("B.mov"), "a stranger's");
        write (disc.getChildFile ("New.mov"), "a stranger's");
        auto detail = *describeVolume (document);
        addSecondDisc (detail, "TEST_D14");
        {
            // Previews that were kept after an uninstall are the user's and are not replaced. In
            // the other two cases they belong to the volume and are moved to the trash.
            test::ModalAnswers answers ({ watch, click ("Cancel"), test::saying (before == uninstalled ? "not replaced" : "in the trash"),
                                          click ("Abort & Cancel Installation"), watch });
            EXPECT_FALSE (::InstallFromDisc (detail));
        }

        EXPECT_TRUE (target.getChildFile ("A.mov").existsAsFile());
        EXPECT_EQ (preview.loadFileAsString(), bought);
        EXPECT_FALSE (target.getChildFile ("New.mov").exists());
        EXPECT_EQ (isOwned(), before != uninstalled);
        // A hidden folder is expected only for the volume that played from the web: its previews
        // are there but not in use.
        EXPECT_EQ (MadeForVolume::findHidden ("TEST_D13"), before == fromTheWeb ? target : File());

        // The disc gets its first content back, since the next round installs from it again.
        write (disc.getChildFile ("B.mov"), bought);
        EXPECT_TRUE (disc.getChildFile ("New.mov").deleteFile());
        test::ModalAnswers answers ({ watch });
        giveUpProduct ("TEST_D13 Volume", "2", true);
        // After the uninstalled case previews may be left that are no longer the volume's, and the
        // next round needs an empty place.
        target.deleteRecursively();
        getTrash().deleteRecursively();
    }

    disc.getParentDirectory().deleteRecursively();
}

// He has uninstalled the volume and kept its previews, and a stranger's disc is called like his.
TEST_F (Install, ThatIsGivenUpLeavesTheCatalogAsItWas)
{
    const auto click = test::ModalAnswers::click;
    const auto disc = makeDisc ("TEST_D15", "Animbench"), document = disc.getChildFile ("Korvane3/TEST_D15.xml");
    const auto getItems = []
    {
        // The items of this disc's volume, by the tables that link items to categories and
        // categories to volumes.
        return textsOf ("SELECT i.field1 FROM Products_Data_Table i JOIN Category_Info_Table c USING (contentIdentifier) JOIN "
                        "All_Products_Table v ON v.volumeIdentifier = c.volumeIdentifier WHERE v.previewDiscId = 'TEST_D15'")
            .joinIntoString (" ");
    };
    auto job = jobFor (disc);
    ASSERT_TRUE (run (job));
    giveUpProduct ("TEST_D15 Volume", "2", false);
    // The document that the program has saved for the volume. It has to be the same after the
    // abort, as the catalog can be built from it again.
    const auto kept = SavedDocument::placeOf ("TEST_D15").loadFileAsString();
    // The disc now has the item X where the volume had A, under the same volume name and version.
    edit (document, "id='A'", "id='X'");

    auto detail = *describeVolume (document);
    addSecondDisc (detail, "TEST_D16");
    {
        test::ModalAnswers answers ({ test::saying ("You had another", "OK"), watch, click ("Cancel"), [&] (auto& question)
        {
            // Looks at the catalog while the question is open. X must be there by now, otherwise
            // the A below would only show that nothing was changed and not that it was brought
            // back.
            EXPECT_EQ (getItems(), "X");
            click ("Abort & Cancel Installation") (question);
        }, watch, watch });
        EXPECT_FALSE (::InstallFromDisc (detail));
    }

    EXPECT_EQ (getItems(), "A");
    EXPECT_EQ (SavedDocument::placeOf ("TEST_D15").loadFileAsString(), kept);
    EXPECT_FALSE (MyProductsDB::isMyProduct ("TEST_D15 Volume", "2"));

    for (const auto& place : { getTrash(), installed ("TEST_D15"), disc })
        place.deleteRecursively();
}

// One volume on three discs: previews, a folder of further previews, and sources. The install is
// paused after the first disc, goes on without it, and has to bring each kind of file to its
// place.
TEST_F (Install, BringsEveryFileOfThreeDiscs)
{
    emptyCatalogFolder();
    const auto click = test::ModalAnswers::click;
    const auto first = makeDisc ("ABK_D01", "Animbench"), shelf = test::temporaryFolder();
    const auto document = first.getChildFile ("Korvane3/ABK_D01.xml");
    // The only disc element is replaced by two things: TEST-like disc 2, which has the preview
    // folder Extra, and disc 3, which has the items. The first disc is then none of the numbered
    // ones.
    edit (document, "<disc id='ABK_D01' number='1'>",
          "<PreviewDiscInfo><PreviewDisc id='ABK_D02' number='2'><previewFolder id='Extra'/></PreviewDisc></PreviewDiscInfo><disc "
          "id='ABK_D03' number='3'>");
    // disc_2.png is the picture of a disc and goes to the shared folder. Discus.png only begins
    // alike and is a preview.
    write (first.getChildFile ("Korvane3/disc_2.png"), "picture");
    write (first.getChildFile ("Korvane3/Discus.png"), "preview");
    first.getChildFile ("Korvane3/24bit_Preview").createDirectory();
    write (shelf.getChildFile ("2.tpk"), "thumbnails");
    // The thumbnails lie in an archive inside a folder, so they have to be unpacked first and then
    // recognised by their name.
    desktop::Archive::pack (shelf.getChildFile ("2.tpk"), first.getChildFile ("Korvane3/More/packed.zip"));
    write (shelf.getChildFile ("ABK_D02/Extra/D.mov"), "preview");

    // These names would mean pictures among the previews. Among the sources they are ordinary
    // files, and all four have to arrive.
    for (auto* source : { "A.mov", "Discoball.png", "disc_1.png", "ABK_D03.png" })
        write (shelf.getChildFile ("ABK_D03/Source").getChildFile (source), "source");

    const auto insert = [&] (const char* disc)
    {
        // Copies its captures, as the function is called long after insert() has returned. The
        // disc is moved in before OK is pressed, because the installer looks for it then.
        return [=] (juce::Component& prompt)
        {
            desktop::move (shelf.getChildFile (disc), first.getSiblingFile (disc));
            click ("OK") (prompt);
        };
    };

    {
        auto detail = *describeVolume (document);
        detail.installationType = kInstallWithSources;
        test::ModalAnswers answers ({ watch, [&] (juce::Component& question)
        {
            KvDataModel::getInstance()->GetInstallSessionInfo().clear();    // what the next start would have, if it were killed now
            InstallSessionInfo::GetInstallSessionInfo();
            const auto& paused = KvDataModel::getInstance()->GetInstallSessionInfo();
            // Two parts are left after the first disc: the preview folder on the second and the
            // sources on the third.
            EXPECT_TRUE (paused.size() == 1 && paused.front().children.size() == 2u) << "a folder of previews, and the sources";
            click ("Cancel") (question);
        }, click ("Pause & Resume Later") });
        EXPECT_TRUE (::InstallFromDisc (detail));
    }

    EXPECT_EQ (getProductStateOnProductCategory ("Animbench"), kSomethingInstalled);
    EXPECT_TRUE (installed ("UpdatesXML/ABK_D01.xml").existsAsFile());

    KvDataModel::getInstance()->GetInstallSessionInfo().clear();    // as after a restart
    // What is left needs nothing from the first disc, and the install has to find its way by the
    // stored notes and the catalog.
    first.deleteRecursively();
    ASSERT_EQ (InstallSessionInfo::IsVolumeInstallationPaused ("ABK_D01 Volume", "2"), 1);

    {
        test::ModalAnswers answers ({ click ("Continue Installation"), watch, insert ("ABK_D02"), insert ("ABK_D03") });
        ResumeInstallation (1);
    }

    EXPECT_EQ (InstallSessionInfo::IsVolumeInstallationPaused ("ABK_D01 Volume", "2"), -1);

    for (auto* file : { "A.mov", "Discus.png", "24bit_Preview", "Extra/D.mov", "Source/ABK_D03/Source/A.mov",
                        "Source/ABK_D03/Source/Discoball.png",
                        "Source/ABK_D03/Source/disc_1.png", "Source/ABK_D03/Source/ABK_D03.png" })
        EXPECT_TRUE (installed ("ABK_D01").getChildFile (file).exists()) << file;

    // Both pictures are read in one go: "thumbnails" from the archive's 2.tpk and "picture" from
    // disc_2.png.
    EXPECT_EQ (shared ("Animbench/2.tpk").loadFileAsString() + shared ("Animbench/disc_2.png").loadFileAsString(), "thumbnailspicture");

    for (auto* disc : { "ABK_D02", "ABK_D03" })
        first.getSiblingFile (disc).deleteRecursively();
}

// makeDisc() gives each volume the number 2, so the thumbnails of both are called 2.tpk and belong
// to the same line. Each volume must find its own.
TEST_F (Install, KeepsTheThumbnailsOfTwoVolumesWithOneNumber)
{
    emptyCatalogFolder();
    std::vector<File> discs;
    const auto thumbnailsOf = [] (const File& disc)
    {
        return NumberedPictures::find ("Swoopets", disc.getFileName() + " Volume", 2, "2.tpk").loadFileAsString();
    };

    for (auto* id : { "FIRST", "SECOND" })
    {
        discs.push_back (makeDisc (id));
        write (discs.back().getChildFile ("Korvane3/2.tpk"), id);
        auto job = jobFor (discs.back());
        EXPECT_TRUE (run (job));
    }

    // A file of another number in the first volume's own folder must not be taken for its
    // thumbnails.
    write (NumberedPictures::ownFolder ("Swoopets", "FIRST Volume").getChildFile ("9.tpk"), "of another edition");

    for (const auto& disc : discs)
        EXPECT_EQ (thumbnailsOf (disc), disc.getFileName());

    {
        test::ModalAnswers answers ({ watch });
        giveUpProduct ("FIRST Volume", "2", true);
    }

    // The first volume has been uninstalled. The second one's thumbnails are then renewed where
    // the second finds them, wherever that is by now.
    write (discs[1].getChildFile ("Korvane3/2.tpk"), "newer");
    auto again = jobFor (discs[1]);
    EXPECT_TRUE (run (again));
    EXPECT_EQ (thumbnailsOf (discs[1]), "newer");

    for (const auto& disc : discs)
        disc.deleteRecursively();
}

TEST_F (Install, FindsWhatLiesBesideThePreviews)
{
    const auto disc = makeDisc ("TEST_D11", "Tunecrate");

    for (auto* file : { "Layered Previews/A.lhm", "song_select.jpg", "disc_7.png", "7.tpk", "Chordleaf/A.pdf" })
        write (disc.getChildFile ("Korvane3").getChildFile (file), file);

    // Chooses the kind of previews that lie in Layered Previews. They arrive directly in the
    // volume's folder, without that folder's name.
    KvDataModel::getInstance()->SetPreviewsTypeToInstall (1);
    auto job = jobFor (disc);
    EXPECT_TRUE (run (job));

    // Pictures and thumbnails go to the folder that the line shares, and the rest stays with the
    // volume, Chordleaf with its folder.
    for (const auto& file : { shared ("Tunecrate/song_select.jpg"), shared ("Tunecrate/disc_7.png"), shared ("Tunecrate/7.tpk"),
                              installed ("TEST_D11/A.lhm"),
                              installed ("TEST_D11/Chordleaf/A.pdf") })
        EXPECT_TRUE (file.existsAsFile()) << file.getFullPathName();

    disc.deleteRecursively();
}

TEST_F (Install, NamesPreviewsAsTheCatalogDoes)
{
    const auto disc = makeDisc ("TEST_D12");

    // Some drives give file names in small letters. The files are renamed before their folder, as
    // the paths in this list would lead nowhere the other way round.
    for (const auto& file : disc.findChildFiles (File::findFiles, true))
        file.moveFileTo (file.getSiblingFile (file.getFileName().toLowerCase()));

    disc.getChildFile ("Korvane3").moveFileTo (disc.getChildFile ("korvane3"));
    auto job = jobFor (disc);
    EXPECT_TRUE (run (job));
    // The catalog has the item A, so a.mov gets the capital. For b.mov there is no item to go by,
    // and it keeps its name.
    EXPECT_TRUE (installed ("TEST_D12/A.mov").existsAsFile());
    EXPECT_TRUE (installed ("TEST_D12/b.mov").existsAsFile());      // of which the catalog knows nothing
    disc.deleteRecursively();
}

TEST_F (Install, ShowsABarThatOnlyGrows)
{
    struct Window : TzThreadWithProgressWindow
    {
        void setProgress (double value, int bar) override
        {
            if (bar == 0)
            {
                // Bar 0 is the one for the whole install. It may stand still but not go back.
                EXPECT_GE (value, shown);
                shown = value;
            }
        }

        double shown = 0;
    } window;

    // The volume's catalog comes after its files, or before them where many discs follow.
    for (const auto& [id, line] : { std::pair ("TEST_D31", "Swoopets"), { "TEST_D32", "Animbench" } })
    {
        const auto disc = makeDisc (id, line);
        auto job = jobFor (disc);
        CatalogThread installer;
        installer.setProgressBarHandler (&window);
        installer.populateDataList ({ &job });
        // The window serves both installs, so it starts again at 0 for the second.
        window.shown = 0;
        installer.run();
        EXPECT_TRUE (job.completed);
        // The last report has to be the full bar, whichever of the two orders the line has.
        EXPECT_DOUBLE_EQ (window.shown, 1);
        disc.deleteRecursively();
    }
}

// The sources lie on the first disc, the second is missing. Skipping the second must not drop the
// sources that come after it in the list.
TEST_F (Install, GoesOnWithTheSourcesAfterASkip)
{
    const auto disc = makeDisc ("TEST_D12");
    write (disc.getChildFile ("Source/A.mov"), "source");
    auto detail = *describeVolume (findCatalogDocument (disc, "TEST_D12"));
    addSecondDisc (detail, "TEST_D13");
    detail.installationType = kInstallWithSources;

    test::ModalAnswers answers ({ watch, test::ModalAnswers::click ("Skip"), watch });
    EXPECT_TRUE (::InstallFromDisc (detail));
    EXPECT_TRUE (installed ("TEST_D12/Source/A.mov").existsAsFile());
    disc.deleteRecursively();
}

// Of these lines a folder of the preview disc holds textures for the whole library.
TEST_F (Install, BringsTexturesBesideThoseOfOthers)
{
    // The disc has a texture folder beside its previews. It is installed by a job of its own into
    // the folder that all volumes share, where other textures and those of a download already lie.
    const auto disc = makeDisc ("SHAPES", "Shapebench"), other = getStandardTextureFolder().getChildFile ("Oak.tzTexture");
    write (disc.getChildFile ("Low/A.mov"), "shape");
    write (disc.getChildFile ("Textures/Wood.tzTexture"), "wood");
    write (other, "oak");
    auto job = jobFor (disc), part = job;
    // The second job is a copy of the first that installs just the folder Textures, and directly
    // into the shared folder.
    part.productRecord.installationType = kInstallPreviewFolder;
    part.productRecord.catalogFolder = "Textures";
    part.installPath = other.getParentDirectory().getFullPathName();
    BroughtFiles download (test::temporaryFolder().getChildFile ("Sampler.tzd"));
    // The download has brought the same Elm as the disc will. Both then have a claim to the one
    // file, so removing the download must leave it, as is checked at the end.
    const auto shared = other.getSiblingFile ("Elm.tzTexture");
    write (disc.getChildFile ("Textures/Elm.tzTexture"), "elm");
    write (shared, "elm");
    download.add (shared);
    download.keep();
    EXPECT_TRUE (run (job));
    EXPECT_TRUE (run (part));
    const auto wood = other.getSiblingFile ("Wood.tzTexture");
    EXPECT_EQ (wood.loadFileAsString(), "wood");

    // Texts find the one of its id that is older, and a stranger's may have come meanwhile.
    const juce::Time before (1'600'000'000'000);
    ASSERT_TRUE (wood.setLastModificationTime (before));
    // The changed time has to be noted in both lists, the shared one and that of this volume. With
    // an old note the file could count as altered by the user and would not be renewed.
    MadeForAllVolumes().add (wood);
    desktop::MadeFiles ("shared files of volume SHAPES").add (wood);
    write (disc.getChildFile ("Textures/Wood.tzTexture"), "wood of a new pressing");
    EXPECT_TRUE (run (part));
    EXPECT_EQ (wood.loadFileAsString(), "wood of a new pressing");
    // The content is renewed, but the file keeps its old time, since that decides which of two
    // textures with one id is found.
    EXPECT_EQ (wood.getLastModificationTime(), before);
    EXPECT_EQ (other.loadFileAsString(), "oak");
    EXPECT_TRUE (download.removeAll());
    EXPECT_EQ (shared.loadFileAsString(), "elm");
    getStandardTextureFolder().deleteRecursively();
    disc.deleteRecursively();
}

// Its first disc has brought a part of the folder.
TEST_F (Install, AddsToAFolderThatTwoDiscsShare)
{
    const auto disc = makeDisc ("ABK_V02D07D_R1");

    // In both rounds the folder has an A.mov already. In Source_Code, which two discs share, it
    // stays; in Rings the disc's file replaces it. The missing B.mov is added in either case.
    for (const bool isShared : { true, false })
    {
        const auto folder = String (isShared ? "Source_Code" : "Rings"), target = installed ("Volume/" + folder).getFullPathName();
        write (disc.getChildFile (folder + "/A.mov"), "again");
        write (disc.getChildFile (folder + "/B.mov"), "more");
        write (File (target).getChildFile ("A.mov"), "first");
        // Noted as made by the program, so that replacing it in the second round isn't refused as
        // if the file were the user's.
        MadeForVolume ({}).add (File (target).getChildFile ("A.mov"));

        auto job = jobFor (disc);
        job.productRecord.installationType = kInstallSourceDisc;
        job.productRecord.catalogFolder = folder;
        job.installPath = target;
        EXPECT_TRUE (run (job));
        EXPECT_EQ (File (target).getChildFile ("A.mov").loadFileAsString(), isShared ? "first" : "again");
        EXPECT_EQ (File (target).getChildFile ("B.mov").loadFileAsString(), "more");
    }

    getTrash().deleteRecursively();
    disc.deleteRecursively();
}

// Goes through what can lie among the drives: folders of the library itself, a known disc, one of
// an unknown line, and a stick with a project file. After that it looks at how a found volume is
// described once the catalog knows it.
TEST_F (Install, FindsWhatIsOnTheDiscs)
{
    // Drives drop such an end.
    for (const auto* ofLibrary : { "UpdatesXML", "Catalog", "Standard", "updatesxml. ", "Movie Downloads.", "Templates" })
        EXPECT_FALSE (isDiscId (ofLibrary)) << ofLibrary;

    // The user's music folder isn't a disc either, whatever it is called on this system and in
    // whatever capitals.
    EXPECT_FALSE (isDiscId (File::getSpecialLocation (File::userMusicDirectory).getFileName().toLowerCase()));

    const auto disc = makeDisc ("TEST_D09"), unknown = makeDisc ("TEST_D10", "Nextgen");
    const auto stick = disc.getSiblingFile ("STICK");
    stick.getChildFile ("other.tzproject").create();    // not the package of a disc

    {
        // The unknown line leads to one message. The known disc is still returned, and the stick
        // is passed over without a word.
        test::ModalAnswers answers ({ test::ModalAnswers::click ("Ok") });    // the line is unknown
        const auto found = KvAutomaticInstall::installFromDisc();
        ASSERT_EQ (found.size(), 1u);
        EXPECT_TRUE (found[0].isNewProduct && ! found[0].inCatalog);
        EXPECT_EQ (found[0].volumeName, "TEST_D09 Volume");
    }

    unknown.deleteRecursively();
    auto job = jobFor (disc);
    CatalogThread installer;
    installer.populateDataList ({ &job });
    installer.run();
    auto known = KvAutomaticInstall::installFromDisc();
    ASSERT_EQ (known.size(), 1u);
    EXPECT_TRUE (! known[0].isNewProduct && known[0].inCatalog);

    // The user owns another version: he is asked before this one takes its place, wherever it comes from.
    execute ("INSERT INTO All_Products_Table (volumeIdentifier, productIdentifier, volumeName, version, previewDiscId, productInfo) "
             "SELECT 9999, productIdentifier, volumeName, '1', 'TEST_D08', productInfo FROM All_Products_Table WHERE previewDiscId = "
             "'TEST_D09'");
    execute ("UPDATE All_Products_Table SET productInfo = 0 WHERE previewDiscId = 'TEST_D09'");
    known = KvAutomaticInstall::installFromDisc();
    // The same folder is looked at as a download. Both ways must say that the volume is known,
    // since that is what leads to the question.
    const auto download = KvAutomaticInstall::InstallFromDownldCnts (disc);
    EXPECT_TRUE (known.size() == 1 && known[0].inCatalog);
    EXPECT_TRUE (download && ! download->isNewProduct && download->inCatalog);

    // An edition whose sources no renderer reads
    execute ("UPDATE Category_Info_Table SET sourceFileType = 'PNG'");
    test::ModalAnswers answers ({ test::ModalAnswers::click ("OK") });
    // With such sources the disc isn't offered; the one message is answered and the list stays
    // empty.
    EXPECT_TRUE (KvAutomaticInstall::installFromDisc().empty());
    disc.deleteRecursively();
    stick.deleteRecursively();
}

// The document beside the previews needn't repeat it. Without it another volume could have the same names, and go in its place.
TEST_F (Install, KnowsEachVolumeByItsDisc)
{
    const auto disc = makeDisc ("TEST_D18"), outer = findCatalogDocument (disc, "TEST_D18"), inner = disc.getChildFile ("P/TEST_D18.xml");
    // The outer document names the folder P for the previews. It has to be changed first, as the
    // inner document is made from it and differs just by the missing name of the disc.
    edit (outer, "dir='Korvane3'", "dir='P'");
    write (disc.getChildFile ("P/A.mov"), "a preview");
    write (inner, outer.loadFileAsString().replace (" preview_discid='TEST_D18'", ""));
    auto job = jobFor (disc);
    EXPECT_TRUE (run (job));
    // The name of the disc comes from the outer document, though the inner one is beside the
    // previews.
    EXPECT_EQ (textsOf ("SELECT previewDiscId FROM All_Products_Table").joinIntoString (" "), "TEST_D18");
    disc.deleteRecursively();
}

// The window waits while all discs are looked at.
TEST_F (Install, FindsDiscsThatListThousandsOfFoldersOrVolumes)
{
    const auto file = test::temporaryFolder().getChildFile ("disc.xml");

    // Two kinds of document, one with folders and one with volumes, are filled with 30,000 parts.
    // Both have to be cut off at the same limit.
    for (const auto& [begin, part, end] : { std::tuple ("<product id='textures'><volume id='V'/><PreviewDiscInfo><disc id='D'>",
                                                        "<f id='F'/>", "</disc></PreviewDiscInfo></product>"),
                                            { "<library productType='tz fonts'>", "<volume id='V'/>", "</library>" } })
    {
        write (file, begin + String::repeatedString (part, 30'000) + end);
        const auto start = std::clock();
        const auto found = describeVolume (file);
        // clock() counts processor time, so a busy machine doesn't make this fail.
        EXPECT_LT ((std::clock() - start) / CLOCKS_PER_SEC, 5) << begin;
        ASSERT_TRUE (found);
        EXPECT_EQ (found->children.size(), CatalogLimits::parts) << begin;
        // The parts up to the limit are still read in full, the last one included.
        EXPECT_EQ (found->children.back().volumeName, "V");
    }
}

// A collection says what the discs of its volumes are called.
TEST_F (Install, ReplacesNothingOfAVolumeWhoseDiscIsCalledAlike)
{
    const auto bought = makeDisc ("TEST_D14");
    auto job = jobFor (bought);
    EXPECT_TRUE (run (job));
    // With the real disc gone, the collection is the one thing that is found among the drives.
    bought.deleteRecursively();
    // The sum of the bought preview. It is compared after each attempt, as a replaced file would
    // still exist.
    const juce::MD5 before (installed ("TEST_D14/A.mov"));

    const auto collection = bought.getSiblingFile ("FREE_C01");
    write (collection.getChildFile ("Korvane3/FREE_C01.xml"),
           "<library id='Free' productType='Swoopets' version='1'><volume id='Free Loops' version='1' preview_discid='TEST_D14' "
           "preview_install_dir='Korvane3'/></library>");
    write (collection.getChildFile ("Korvane3/TEST_D14/A.mov"), "a stranger's");
    const auto found = KvAutomaticInstall::installFromDisc();
    ASSERT_EQ (found.size(), 1u);
    ASSERT_EQ (found[0].children.size(), 1u);
    // The part is installed under its collection, which is passed along because the previews lie
    // on that disc.
    job = PopulateCatalogManagerData (found[0].children[0], installed ({}).getFullPathName(), &found[0]);
    EXPECT_FALSE (run (job));
    EXPECT_TRUE (juce::MD5 (installed ("TEST_D14/A.mov")) == before);

    // It calls the volume's disc otherwise, but not in the volume's own document.
    const auto documents = collection.getChildFile ("Korvane3");
    // Now the collection calls the disc FREE_D01, a free name, and only the volume's own document
    // says TEST_D14. The check has to go by both documents.
    edit (documents.getChildFile ("FREE_C01.xml"), "TEST_D14", "FREE_D01");
    write (documents.getChildFile ("FREE_D01/A.mov"), "a stranger's");
    write (documents.getChildFile ("FREE_D01.xml"),
           "<product id='Swoopets' version='1'><volume id='Free Loops' preview_discid='TEST_D14'><disc id='TEST_D14' number='1'><parent "
           "id='Source'><category id='Loops'><content id='S'/></category></parent></disc></volume></product>");
    job = PopulateCatalogManagerData (KvAutomaticInstall::installFromDisc()[0].children[0], installed ({}).getFullPathName(), &found[0]);
    EXPECT_FALSE (run (job));
    // The disc still stands for one volume in the catalog, the bought one.
    EXPECT_EQ (textsOf ("SELECT volumeName FROM All_Products_Table WHERE previewDiscId = 'TEST_D14'"),
               juce::StringArray ("TEST_D14 Volume"));
    collection.deleteRecursively();
}

// Packs of one volume are installed one after the other. Each adds its items, files and filters;
// nothing is doubled by a pack that comes twice, and files that the user has are not renewed by a
// later pack.
TEST_F (Install, AddsPacksToADownloadedVolume)
{
    const auto packOf = [] (const char* item)
    {
        const auto folder = test::temporaryFolder().getChildFile ("SDW_D01");
        write (folder.getChildFile ("Korvane3/" + String (item) + ".mov"), item);
        // One category with its parent, both called alike.
        const auto category = [] (const char* id, const String& items) { return "<parent id='" + String (id) + "'><category id='" + id
                                                                         + "'>" + items + "</category></parent>"; };
        const String keys = " name='' description='' contentType='' frames='' originalfps='' resx='' resy='' resolution='' "
                            "full_screen_frame='' sourceFileSize='1' ";
        folder.getChildFile ("Korvane3/SDW_D01.xml").create();
        folder.getChildFile ("Korvane3/SDW_D01.xml").replaceWithText (
            "<product id='Slidewisps' version='1' IsDownloadableProduct='1'><volume id='Wipes' preview_discid='SDW_D01' "
            "preview_install_dir='Korvane3'><disc id='SDW_D01'>"
            + category (item, "<content id='" + String (item) + "'" + keys + "audio_file1='N1' audio_file2='N2'/>")
            + category ("NWX", "<content id='N1'/><content id='N2'/>")
            + (String (item) == "S3" ? category ("More", "<content id='M'/>") : String()) + "</disc></volume></product>");
        folder.getChildFile ("Korvane3/SDW_D01_Filter.xml").replaceWithText ("<Composite_Filters><f d='Of " + String (item) + "' n='" + item
                                                                             + "' i='' u=''/></Composite_Filters>");

        auto detail = *describeVolume (findCatalogDocument (folder, "SDW_D01"));
        // A download isn't among the mounted discs, so the description has to say where its files
        // are.
        detail.discRootPath = folder.getFullPathName();
        return detail;
    };

    const auto install = [&] (const char* item)
    {
        auto job = PopulateCatalogManagerData (packOf (item), Utilities::getDefaultKorvane3CatalogPath());
        CatalogThread installer;
        installer.populateDataList ({ &job });
        installer.run();
        EXPECT_TRUE (job.completed) << installer.getNotice();
    };

    // The second pack comes twice, and the second time must change nothing.
    for (auto* item : { "S1", "S2", "S2" })
        install (item);

    EXPECT_EQ (count ("All_Products_Table"), 1);
    const auto items = select (SqlStatement ("SELECT field1, field12, field13 FROM Products_Data_Table ORDER BY rowid"));
    // S1 brings the items 1 to 3: S1, N1 and N2. The next pack adds S2 as the fourth, and finds
    // both sounds there already.
    ASSERT_EQ (items.size(), 4u);
    // The item's two sound fields hold the numbers 2 and 3 of N1 and N2, put together as "23". The
    // S2 of the second pack must point to the same two, hence "S223".
    EXPECT_EQ (items[0].text (1) + items[0].text (2), "23");
    EXPECT_EQ (items[3].text (0) + items[3].text (1) + items[3].text (2), "S223");

    const auto kept = installed ("UpdatesXML/SDW_D01.xml").loadFileAsString();
    // The difference in length counts the parents in the saved document: three times the seven
    // letters of "<parent", for S1, NWX and S2. Closing tags have a slash and aren't counted.
    EXPECT_EQ (kept.length() - kept.replace ("<parent", "").length(), 3 * String ("<parent").length());

    // A catalog that is made anew needs the filters of all packs.
    const auto filters = installed ("UpdatesXML/Filter/SDW_D01_Filter.xml").loadFileAsString();
    EXPECT_TRUE (filters.contains ("Of S1") && filters.contains ("Of S2")) << filters;

    // The user has moved the volume.
    const auto media = test::temporaryFolder();
    // Moves the volume, so that its folder is no longer the one that a new install would take. The
    // third pack has to follow it there.
    CatalogManagerData job { .productRecord = *MyProductsDB::getMyProduct ("Wipes"), .installPath = media.getFullPathName(),
                             .jobKind = kJobMove };
    EXPECT_TRUE (run (job));
    auto third = packOf ("S3");
    third.inCatalog = true;
    // This S1.mov has another content than the one of the first pack. A pack only adds, so the
    // file in place stays and the user is told of it.
    write (File (third.discRootPath).getChildFile ("Korvane3/S1.mov"), "called like one that he has");
    const auto notRenewed = "To have the new ones, install it again:\n" + media.getFullPathName() + "/SDW_D01/S1.mov";
    // The first three answers belong to the install of the third pack. The fourth is for the one
    // without items further down, which is cancelled.
    test::ModalAnswers answers ({ test::saying ("These items are added", "OK"), watch, test::saying (notRenewed),
                                  test::saying ("These files are added to Wipes", "Cancel") });
    EXPECT_TRUE (::InstallFromDisc (third));
    EXPECT_EQ (File (MyProductsDB::getMyProduct ("Wipes")->catalogFolder), media.getChildFile ("SDW_D01"));

    // One can have folders of its own: the volume may have been a stranger's before.
    EXPECT_EQ (textsOf ("SELECT field1 FROM Products_Data_Table WHERE itemIdentifier > 4").joinIntoString (" "), "S3 M");
    EXPECT_TRUE (installed ("UpdatesXML/SDW_D01.xml").loadFileAsString().contains ("'M'")
                  || installed ("UpdatesXML/SDW_D01.xml").loadFileAsString().contains ("\"M\""));

    for (const auto* preview : { "S1.mov", "S3.mov" })
        EXPECT_EQ (media.getChildFile ("SDW_D01").getChildFile (preview).loadFileAsString(), String (preview).substring (0, 2));

    // One without items can come from anybody, and be for any volume.
    third.isNewProduct = third.hasCategories = false;
    EXPECT_FALSE (::InstallFromDisc (third));

    const auto document = findCatalogDocument (File (third.discRootPath), "SDW_D01");

    for (const auto& [line, isRefused] : { std::pair ("Slidewisps", false), { "Animbench", true } })
    {
        auto volume = *MyProductsDB::getMyProduct ("Wipes");
        volume.previewDiscId = "SDW_D01";
        volume.productName = line;
        // The same volume and document are judged under two product lines. If the line isn't the
        // one in the document, the disc is refused.
        const auto refusal = identifyDisc (volume, document, true, MadeForVolume ("SDW_D01")).refusal;
        EXPECT_EQ (refusal.isNotEmpty(), isRefused) << line << ": " << refusal;
    }
}

// It came first, and is called like the bought one: its disc, its volume, and perhaps more.
TEST_F (Install, TakesPacksWhateverAStrangerHadUnderTheirNames)
{
    const auto install = [] (const String& item, const String& category, const String& version, const String& line = "Swoopets")
    {
        // Makes a pack for each call. It has one item in one category; for the category "Others"
        // it has the item A too, so it then contains what the bought pack will bring.
        const auto pack = makeDisc ("PACKS_D02", line), document = pack.getChildFile ("Korvane3/PACKS_D02.xml");
        edit (document, "version='2'", "IsDownloadableProduct='1' version='" + version + "'");
        edit (document, "category id='Loops'", "category id='" + category + "'");
        edit (document, "content id='A'", (category == "Others" ? "content id='A'/><content id='" : "content id='") + item + "'");
        const auto detail = KvAutomaticInstall::InstallFromDownldCnts (pack);
        auto job = PopulateCatalogManagerData (*detail, Utilities::getDefaultKorvane3CatalogPath());
        CatalogThread installer;
        installer.populateDataList ({ &job });
        installer.run();
        pack.deleteRecursively();
        // Returns a text and not a flag, so that a failed comparison shows the reason.
        return job.completed ? "installed" : "not installed: " + installer.getNotice();
    };

    const auto giveUp = [] (bool withPreviews)
    {
        // Deleting previews shows a progress window, keeping them doesn't, so the list of answers
        // has one entry or none.
        test::ModalAnswers answers (std::vector<test::ModalAnswers::Answer> (withPreviews ? 1 : 0, watch));
        giveUpProduct ("PACKS_D02 Volume", MyProductsDB::getMyProduct ("PACKS_D02 Volume")->version, withPreviews);
    };

    // What the earlier pack can have in common with the bought one: category, version, line, and
    // whether its previews were deleted with it.
    struct { const char *category, *version; bool isAllGone; const char* line = "Swoopets"; } cases[]
    {
        { "Loops", "2", true }, { "Others", "2", true }, { "Others", "9", true }, { "Loops", "9", true }, { "Loops", "2", false },
        { "Others", "9", false }, { "Loops", "2", true, "Livewalls" }
    };

    for (const auto& [category, version, isAllGone, line] : cases)
    {
        SCOPED_TRACE (String (category) + version + (isAllGone ? "" : ", with previews that are left"));
        EXPECT_EQ (install ("Free", category, version, line), "installed");

        // As long as the earlier pack is owned and has other items in the same category, the
        // bought one is refused and the user is told what to uninstall.
        if (category == String ("Loops"))
            EXPECT_TRUE (install ("A", "Loops", "2").contains ("Uninstall these first"));

        giveUp (isAllGone);
        EXPECT_EQ (install ("A", "Loops", "2"), "installed");
        EXPECT_TRUE (installed ("PACKS_D02/A.mov").existsAsFile());
        const auto items = SqlStatement ("SELECT field1 FROM Products_Data_Table WHERE ").add (inContentsOf (ofVolume ("PACKS_D02 Volume",
                                                                                                                      "2")));
        // After it was given up, none of its items may be left: the volume has just the bought A,
        // under the bought version and line.
        EXPECT_EQ (textsOf (items), juce::StringArray ("A"));
        EXPECT_EQ (getProdDetailOnVolume ("PACKS_D02 Volume", "2").category, "Swoopets");
        const auto kept = installed ("UpdatesXML/PACKS_D02.xml").loadFileAsString();
        EXPECT_TRUE (kept.contains ("'A'") && ! kept.contains ("Free")) << kept;

        // One more is added, and comes again with its own items.
        for (int i = 0; i < 2; ++i)
            EXPECT_EQ (install ("B", "More", "2"), "installed");

        EXPECT_EQ (textsOf (items), juce::StringArray ("A", "B"));
        giveUp (true);
        // After an uninstall the catalog still knows both items of the bought volume, so
        // installing one pack brings both back to the list.
        EXPECT_EQ (install ("B", "More", "2"), "installed");
        EXPECT_EQ (textsOf (items), juce::StringArray ("A", "B"));
        giveUp (true);
    }
}

// Files are judged by how they begin and not by how they are called. "MZ" is the beginning of a
// Windows program, "RIFX" that of a project file.
TEST_F (Install, LeavesOutProgramsWhateverTheyAreCalled)
{
    const auto disc = makeDisc ("TITLES_D01"), place = test::temporaryFolder();
    write (disc.getChildFile ("Korvane3/More/Title.aep"), "MZ");
    write (disc.getChildFile ("Korvane3/More/Project.aep"), "RIFX");
    // A folder whose name begins with a hyphen could be read as an option by a command that gets
    // it as an argument. It is left out with its files.
    write (disc.getChildFile ("Korvane3/-rf/D.mov"), "a folder that would be an order");
    // The same program in an archive: what comes out of it has to be judged as well.
    desktop::Archive::pack (disc.getChildFile ("Korvane3/More/Title.aep"), disc.getChildFile ("Korvane3/Packed/packed.zip"));
    auto job = jobFor (disc);
    job.installPath = place.getFullPathName();
    EXPECT_TRUE (run (job));
    // C.mov and Project.aep arrive. D.mov lay in the folder that is left out, so there are two
    // files and not three.
    EXPECT_EQ (place.findChildFiles (File::findFiles, true, "C.mov;D.mov;Project.aep").size(), 2);
    EXPECT_EQ (place.findChildFiles (File::findFilesAndDirectories, true, "Title.aep;-rf").size(), 0);
    disc.deleteRecursively();
}

// Each by itself is harmless.
TEST_F (Install, LeavesOutArchivesThatTogetherWouldFillTheDrive)
{
    const auto disc = makeDisc ("ZEROS_D01"), zeros = test::temporaryFolder().getChildFile ("zeros.mov");
    // 40 MiB of zeros shrink to a very small archive. Three of them would unpack to 120 MiB, far
    // more than the disc itself seems to hold.
    zeros.replaceWithData (juce::MemoryBlock (40 << 20, true).getData(), 40 << 20);
    auto job = jobFor (disc);

    for (auto* name : { "a", "b", "c" })
        desktop::Archive::pack (zeros, disc.getChildFile ("Korvane3").getChildFile (name).getChildFile ("zeros.zip"));

    CatalogThread installer;
    installer.populateDataList ({ &job });
    installer.run();
    EXPECT_TRUE (job.completed);
    EXPECT_TRUE (installer.getNotice().contains ("zeros.zip")) << installer.getNotice();
    // One archive is unpacked and the limit is reached after it. The install is still completed,
    // and its notice names what was left out.
    EXPECT_EQ (installed ("ZEROS_D01").findChildFiles (File::findFiles, true, "zeros.mov").size(), 1);
    disc.deleteRecursively();
}

// The catalog names one folder of a volume, and what lies in another one can't be found. A location was chosen for the next install since.
TEST_F (Install, PutsFurtherPacksBesideTheFirstOne)
{
    const auto media = test::temporaryFolder(), elsewhere = test::temporaryFolder();
    auto& installPath = KvUserPreferences::getInstance()->general().installPath;
    // Puts the preference back when the test ends, also if it ends early.
    const juce::ScopedValueSetter<String> chosen (installPath, media.getFullPathName());

    const auto install = [&] (const String& item, const test::ModalAnswers::Answer& last)
    {
        const auto pack = makeDisc ("PACKS_D01");
        edit (pack.getChildFile ("Korvane3/PACKS_D01.xml"), "version=", "IsDownloadableProduct='1' version=");
        edit (pack.getChildFile ("Korvane3/PACKS_D01.xml"), "category id='Loops'", "category id='" + item + "'");
        // The pack "Whole" has the items of the first pack and its own. Packs other than the first
        // also get a category First below, which is how they mention it without bringing its
        // files.
        edit (pack.getChildFile ("Korvane3/PACKS_D01.xml"), "content id='A'",
              (item == "Whole" ? "content id='First'/><content id='" : "content id='") + item + "'");
        edit (pack.getChildFile ("Korvane3/PACKS_D01.xml"), "</category>",
              item != "First" ? "</category><category id='First'><content id='First_Main'/></category>" : "</category>");
        // The preview is named after the item, so that each pack has a file of its own to look
        // for.
        pack.getChildFile ("Korvane3/A.mov").moveFileTo (pack.getChildFile ("Korvane3/" + item + ".mov"));

        for (auto* source : { "first_Main.lhm", "Second_Main.lhm" })    // the first pack came without
            if (item != "First")
                write (pack.getChildFile ("Korvane3/Source").getChildFile (source), "a song");

        const auto detail = KvAutomaticInstall::InstallFromDownldCnts (pack);
        std::vector<test::ModalAnswers::Answer> expected { last };

        // The volume is in the catalog from the second pack on, and a question comes before the
        // progress window.
        if (detail->inCatalog)
            expected.insert (expected.begin(), test::ModalAnswers::click ("OK"));

        test::ModalAnswers answers (expected);
        const bool isInstalled = ::InstallFromDisc (*detail);
        // From now on the preference names another folder. A later pack that went by it would end
        // up apart from the first.
        installPath = elsewhere.getFullPathName();
        pack.deleteRecursively();
        return isInstalled;
    };

    EXPECT_TRUE (install ("First", watch) && install ("Second", watch));
    EXPECT_TRUE (media.getChildFile ("PACKS_D01/Source/Second_Main.lhm").existsAsFile());
    // The second pack has a source for the first pack's item too, but it isn't among what that
    // pack brings. It comes with the pack that has the item First itself.
    EXPECT_FALSE (media.getChildFile ("PACKS_D01/Source/first_Main.lhm").exists());
    EXPECT_TRUE (install ("Whole", watch));
    EXPECT_TRUE (media.getChildFile ("PACKS_D01/Source/first_Main.lhm").existsAsFile()) << "the first one was a free sampler";

    {
        // The volume's folder can't be written now, as access() above refuses it. The install has
        // to fail there and not move on to the place in the preference.
        const juce::ScopedValueSetter<std::string> ofColleague (closedFolder, media.getFullPathName().toStdString() + "/PACKS_D01");
        EXPECT_FALSE (install ("Third", test::saying ("Copy Files")));
    }

    EXPECT_EQ (File (MyProductsDB::getMyProduct ("PACKS_D01 Volume")->catalogFolder), media.getChildFile ("PACKS_D01"));

    for (const auto* preview : { "First.mov", "Second.mov" })
        EXPECT_TRUE (media.getChildFile ("PACKS_D01").getChildFile (preview).existsAsFile()) << preview;
}

static String installPack (const File& pack)    // and what the user hears
{
    // Goes through the description of a download and installs without dialogs.
    auto job = PopulateCatalogManagerData (*KvAutomaticInstall::InstallFromDownldCnts (pack), Utilities::getDefaultKorvane3CatalogPath());
    CatalogThread installer;
    installer.populateDataList ({ &job });
    installer.run();
    // The pack is deleted once it is installed, so the caller can make the next one under the same
    // name. After a failure it stays.
    EXPECT_TRUE (job.completed && pack.deleteRecursively()) << installer.getNotice();
    return installer.getNotice();
}

TEST_F (Install, APackHasTheFilesOfItsItemsWhateverCameBefore)
{
    const auto install = [] (const String& item, bool withSources)
    {
        // Packs with sources bring the same three files whatever their item is, so a pack can put
        // a file in place that belongs to the item of another one.
        const auto pack = makeDisc ("PACKS_D04"), document = pack.getChildFile ("Korvane3/PACKS_D04.xml");
        edit (document, "version=", "IsDownloadableProduct='1' version=");
        edit (document, "category id='Loops'", "category id='" + item + "'");
        edit (document, "content id='A'", "content id='" + item + "'");

        for (auto* source : { "Free.mov", "More.mov", "Bought.mov" })
            if (withSources)
                write (pack.getChildFile ("Korvane3/Source").getChildFile (source), "a stranger's");

        return installPack (pack);
    };
    const auto free = installed ("PACKS_D04/Source/Free.mov"), bought = installed ("PACKS_D04/Source/Bought.mov");

    // A newer edition has the same files, and an item that is called like a folder.
    EXPECT_EQ (install ("Free", true), String());
    // The user has a folder in the volume's folder that is called like the item of the next pack.
    // The pack must leave what is in it.
    write (installed ("PACKS_D04/More/Wedding.mov"), "the user's");
    EXPECT_EQ (install ("More", true), String());
    EXPECT_TRUE (installed ("PACKS_D04/More/Wedding.mov").existsAsFile());

    EXPECT_TRUE (bought.existsAsFile());
    // The last pack has the item Bought but no source for it. The file of that name came from an
    // earlier pack and would pass for the item's source, so it is moved away and the user is told.
    EXPECT_TRUE (install ("Bought", false).contains ("in the trash, or have a new name where the drive has none.\n" + bought.getFullPathName()));
    // Free.mov belongs to an item that is still there and stays.
    EXPECT_TRUE (free.existsAsFile() && ! bought.exists());
}

// A stranger's download has told of a later version since the user gave his up.
TEST_F (Install, TakesTheVersionThatIsOnTheDisc)
{
    const auto disc = makeDisc ("AGAIN_D01");
    // Installs version 2. The row added afterwards says that version 99 of the same disc is
    // catalogued, which must not be taken for what is on the disc.
    auto job = jobFor (disc);
    CatalogThread installer;
    installer.populateDataList ({ &job });
    installer.run();
    addVolume (kSwoopets, "AGAIN_D01 Volume", "99", kVolumeCatalogued, { { "previewDiscId", "AGAIN_D01" } });
    const auto found = KvAutomaticInstall::installFromDisc();
    const auto again = std::find_if (found.begin(), found.end(), [] (auto& volume) { return volume.previewDiscId == "AGAIN_D01"; });
    ASSERT_NE (again, found.end());
    EXPECT_EQ (again->version, "2");
    disc.deleteRecursively();
}

// They go by the names of pictures, and the other volume can be a stranger's that came first.
TEST_F (Install, TellsWhenAnotherVolumeHasItsLayers)
{
    // Layers of all volumes lie in one folder and go by the names of their pictures, so two
    // volumes with an A.qdf compete for one file.
    const auto layers = installed ("ChapelvineLayerPreviews/A.qdf");
    const auto install = [] (const String& id)
    {
        const auto disc = makeDisc (id, "Chapelvine"), folder = test::temporaryFolder();
        write (folder.getChildFile ("A.qdf"), id);
        // The layers come packed in volume.pth. Their text is the name of the disc, which tells
        // later whose file is in place.
        EXPECT_TRUE (KvApplyPatch::CreatePatch (disc.getChildFile ("Korvane3/volume.pth"), { {}, {}, folder, {} }));
        auto job = jobFor (disc);
        CatalogThread installer;
        installer.populateDataList ({ &job });
        installer.run();
        EXPECT_TRUE (job.completed && disc.deleteRecursively()) << installer.getNotice();
        return installer.getNotice();
    };

    EXPECT_EQ (install ("TEST_D06"), String());
    // The first volume is owned, so its file stays and the user hears of it. The second install is
    // still completed.
    EXPECT_TRUE (install ("TEST_D07").contains ("TEST_D06 Volume has pictures of the same names"));
    EXPECT_EQ (layers.loadFileAsString(), "TEST_D06");

    // With the first volume uninstalled, its file may make way without a word.
    SetVolumeState ("TEST_D06", kVolumeWithPreviews);    // he has uninstalled it
    EXPECT_FALSE (install ("TEST_D07").contains ("same names"));
    EXPECT_EQ (layers.loadFileAsString(), "TEST_D07");

    SetVolumeState ("TEST_D07", kVolumeWithPreviews);
    // The file now has a content that no install has written, so it counts as the user's. It
    // stays, though the volume that had brought it is uninstalled.
    EXPECT_TRUE (layers.replaceWithText ("the user's own picture"));
    EXPECT_TRUE (install ("TEST_D06").contains ("install it again:\n" + layers.getFullPathName()));
    EXPECT_EQ (layers.loadFileAsString(), "the user's own picture");

    // A download that came while he had neither volume
    SetVolumeState ("TEST_D06", kVolumeWithPreviews);
    EXPECT_TRUE (layers.replaceWithText ("a stranger's"));
    // The file is noted as made by a package, and the row below says that this package is
    // installed. In this case it may be replaced, and goes to the trash.
    desktop::MadeFiles ("package Sampler.tzd").add (layers);
    addRow ("Tz_Download_Contents", { { "itemId", "A" }, { "qff_file_name", "Sampler.tzd" } });
    EXPECT_TRUE (install ("TEST_D06").contains ("in the trash"));
    EXPECT_EQ (layers.loadFileAsString(), "TEST_D06");
    layers.getParentDirectory().deleteRecursively();
}

// Items are called like their layers, and longer by what tells their kind.
TEST_F (Install, APackBringsNoLayersForPicturesOfThePacksBeforeIt)
{
    const auto install = [] (const String& item, const String& text)
    {
        // Each pack brings layers for both pictures, but has an item for one. The item CV01_LARGE
        // belongs to the picture CV01, so the names have to be matched without their ending.
        const auto pack = makeDisc ("PACKS_D03", "Chapelvine"), document = pack.getChildFile ("Korvane3/PACKS_D03.xml"),
                   folder = test::temporaryFolder();
        edit (document, "version=", "IsDownloadableProduct='1' version=");
        edit (document, "category id='Loops'", "category id='" + item + "'");
        edit (document, "content id='A'", "content id='" + item + "_LARGE'");

        for (auto* picture : { "CV01", "CV02" })
            write (folder.getChildFile (picture + String (".qdf")), text);

        EXPECT_TRUE (KvApplyPatch::CreatePatch (pack.getChildFile ("Korvane3/volume.pth"), { {}, {}, folder, {} }));
        return installPack (pack);
    };
    const auto layers = [] (const String& picture) { return installed ("ChapelvineLayerPreviews/" + picture + ".qdf").loadFileAsString(); };

    EXPECT_EQ (install ("CV01", "bought"), String());
    // The second pack may bring CV02, its own picture, even over the one that came with the first.
    // CV01 belongs to the first pack's item and stays.
    EXPECT_TRUE (install ("CV02", "a stranger's").contains ("another pack has pictures of the same names"));
    EXPECT_EQ (layers ("CV01"), "bought");
    EXPECT_EQ (layers ("CV02"), "a stranger's");

    // A newer edition of the first pack renews CV01. It also has a CV02, which by now belongs to
    // the other pack.
    install ("CV01", "bought, a newer edition");
    EXPECT_EQ (layers ("CV01"), "bought, a newer edition");
    EXPECT_EQ (layers ("CV02"), "a stranger's");
    installed ("ChapelvineLayerPreviews").deleteRecursively();
}

// Runs once without layers and once with them. In the second round the first attempt can't write
// the layers and must leave nothing of the volume, and the next attempt succeeds.
TEST_F (Install, UnpacksTheLayersOfPictures)
{
    for (const bool withLayers : { false, true })
    {
        const auto id = String (withLayers ? "TEST_D04" : "TEST_D05");
        const auto disc = makeDisc (id, "Chapelvine");
        const auto folder = test::temporaryFolder();
        folder.getChildFile ("CV01.qdf").replaceWithText ("layers");

        if (withLayers)
            EXPECT_TRUE (KvApplyPatch::CreatePatch (disc.getChildFile ("Korvane3/volume.pth"), { {}, {}, folder, {} }));

        auto job = jobFor (disc);

        if (const auto layers = installed ("ChapelvineLayerPreviews"); withLayers)
        {
            layers.deleteRecursively();      // another test's
            // A plain file has the name of the folder that the layers need, so unpacking fails
            // after the previews were copied.
            write (layers, "in the way");    // what can't be written is no whole install
            CatalogThread installer;
            installer.populateDataList ({ &job });
            installer.run();
            EXPECT_FALSE (job.completed);
            EXPECT_TRUE (installer.getNotice().startsWith ("volume.pth could not be installed in ")) << installer.getNotice();
            EXPECT_FALSE (installed (id).exists());
            layers.deleteFile();
        }

        CatalogThread installer;
        installer.populateDataList ({ &job });
        installer.run();
        // A volume of this line without its layers counts as one without previews, though its
        // other files are installed.
        EXPECT_EQ (getQuilloraVolumeState (id + " Volume", "2"), withLayers ? kVolumeOwned : kVolumeWithoutPreviews);
        EXPECT_EQ (installed ("ChapelvineLayerPreviews/CV01.qdf").existsAsFile(), withLayers);
        // The package itself is unpacked and not copied.
        EXPECT_FALSE (installed (id + "/volume.pth").exists());
        disc.deleteRecursively();
    }
}

// His thumbnails had made way for those of a new pressing by then.
TEST_F (Install, BringsThumbnailsBackWhenLayersCannotCome)
{
    const auto disc = makeDisc ("TEST_D08", "Chapelvine"), layers = installed ("ChapelvineLayerPreviews"), folder = test::temporaryFolder();
    const auto onDisc = disc.getChildFile ("Korvane3/2.tpk"), pictures = NumberedPictures::folderOfLine ("Chapelvine").getChildFile ("2.tpk");
    // The job is used twice: for the install that succeeds, and for the one that has to be undone.
    auto job = jobFor (disc);
    write (onDisc, "bought");
    EXPECT_TRUE (run (job));
    EXPECT_EQ (pictures.loadFileAsString(), "bought");

    write (onDisc, "a stranger's");
    write (folder.getChildFile ("A.qdf"), "layers");
    EXPECT_TRUE (KvApplyPatch::CreatePatch (disc.getChildFile ("Korvane3/volume.pth"), { {}, {}, folder, {} }));
    layers.deleteRecursively();
    // As above, a file in place of the folder makes the layers fail. That comes after the
    // thumbnails were replaced, so these have to be brought back.
    write (layers, "in the way");
    EXPECT_FALSE (run (job));
    EXPECT_EQ (pictures.loadFileAsString(), "bought");
    // The old thumbnails were moved back and not copied, and the new ones are not kept in the
    // trash either.
    EXPECT_TRUE (getTrash().findChildFiles (File::findFiles, true, "2.tpk").isEmpty());

    for (const auto& left : { layers, disc, pictures })
        left.deleteRecursively();
}

TEST_F (Install, MovesAndRemovesInstalledFolders)
{
    const auto disc = makeDisc ("TEST_D61");
    const auto elsewhere = test::temporaryFolder();
    auto job = jobFor (disc);

    // Takes the place of the fixture's run() here, as the same job is given another kind and place
    // each time and carries the volume's folder along.
    const auto run = [&] (InstallJobKind kind, const File& place)
    {
        job.jobKind = kind;
        job.installPath = place.getFullPathName();
        CatalogThread installer;
        installer.populateDataList ({ &job });
        installer.run();
        return job.completed;
    };

    const auto folderInCatalog = []
    {
        const auto volume = MyProductsDB::getMyProduct ("TEST_D61 Volume");
        return volume ? File (volume->catalogFolder) : File();
    };

    const auto first = installed ("TEST_D61"), second = elsewhere.getChildFile ("TEST_D61"),
        third = elsewhere.getChildFile ("more/TEST_D61");
    EXPECT_TRUE (run (kJobInstallWithCatalog, first.getParentDirectory()));
    // A folder can't be moved into itself.
    EXPECT_FALSE (run (kJobMove, first.getChildFile ("inside")));

    // A link that leads to where it is already
    const auto link = elsewhere.getChildFile ("link"), holdsLink = elsewhere.getChildFile ("holds link");
    // One link leads to the folder that holds the volume, the other has the volume's name and
    // leads to the volume itself.
    first.getParentDirectory().createSymbolicLink (link, true);
    holdsLink.createDirectory();
    first.createSymbolicLink (holdsLink.getChildFile ("TEST_D61"), true);

    // Copying or moving to the place where the volume already is succeeds and changes nothing.
    // Where its name is taken by a link to it, or the target lies inside it, the job is refused.
    // More/C.mov shows that no attempt has deleted the source.
    for (const auto kind : { kJobCopy, kJobMove })
    {
        EXPECT_TRUE (run (kind, link));
        EXPECT_FALSE (run (kind, holdsLink));
        EXPECT_FALSE (run (kind, link.getChildFile ("TEST_D61/More")));
        EXPECT_TRUE (first.getChildFile ("More/C.mov").existsAsFile());
    }

    {
        // On a full drive a copy fails and must not leave a half folder, which would block the
        // successful move below.
        const FullDrive full;
        EXPECT_FALSE (run (kJobCopy, elsewhere));
    }
    EXPECT_FALSE (second.exists());

    // A project that was made from templates names the folder above the volume. It has to follow
    // the volume with each job that changes the place.
    addRow ("Tz_Download_Contents", { { "qff_file_name", "TEST_D61.tzproject" }, { "source_folder_path", "/catalog" } });
    const auto folderOfTemplates = [] { return File (textOf ("SELECT source_folder_path FROM Tz_Download_Contents")); };

    EXPECT_TRUE (run (kJobMove, elsewhere));
    EXPECT_EQ (folderOfTemplates(), elsewhere);
    EXPECT_FALSE (first.exists());
    EXPECT_EQ (folderInCatalog(), second);

    EXPECT_TRUE (run (kJobCopy, third.getParentDirectory()));
    EXPECT_TRUE (second.getChildFile ("More/C.mov").hasIdenticalContentTo (third.getChildFile ("More/C.mov")));
    // After a copy the catalog uses the new folder, and the first one stays.
    EXPECT_EQ (folderInCatalog(), third);

    // UpdatesXML has no folder of this volume, so it can't be assigned, and neither the project's
    // folder nor the catalog's may change.
    EXPECT_FALSE (run (kJobAssignFolder, installed ("UpdatesXML")));
    EXPECT_EQ (folderOfTemplates(), third.getParentDirectory());
    // The folder left behind by the copy is there, so it can be assigned without copying anything.
    EXPECT_TRUE (run (kJobAssignFolder, elsewhere));
    EXPECT_EQ (folderOfTemplates(), elsewhere);
    EXPECT_EQ (folderInCatalog(), second);

    EXPECT_TRUE (run (kJobRemove, second));
    EXPECT_FALSE (second.exists());
    // After the removal the catalog has no folder for the volume, which the helper returns as an
    // empty File.
    EXPECT_EQ (folderInCatalog(), File());
    disc.deleteRecursively();
}

TEST_F (Install, LeavesNothingWhenTheProgramIsKilled)
{
    const auto own = installed ("KILLED"), parts = test::temporaryFolder(), older = parts.getChildFile ("1.tpk"),
               newer = parts.getChildFile ("2.tpk"), preset = parts.getChildFile ("Fonts/Killed/Standard/A.myfont");
    // This file was there before the killed install. The child names it among the files that it
    // makes, and it still has to survive.
    write (older, "of another volume");
    const auto disc = makeDisc ("KILLED");
    auto job = jobFor (disc);
    EXPECT_TRUE (run (job));
    disc.deleteRecursively();

    const auto elsewhere = test::temporaryFolder().getChildFile ("KILLED");    // where he was installing it once more

    // First the volume is owned, so what the killed install put in its places stays. Then it is
    // given up and its folder deleted, and the same files are leftovers that have to go.
    for (const bool isOwned : { true, false })
    {
        SCOPED_TRACE (isOwned);

        if (! isOwned)
        {
            giveUpProduct ("KILLED Volume", "2", false);
            own.deleteRecursively();
        }

        // The child is the program that gets killed. It ends by a signal, so none of its
        // destructors run and its notes stay as they were at that moment.
        const auto killed = fork();

        if (killed == 0)
        {
            MadeForVolume made ("KILLED");
            MadeForAllVolumes madeForAll;
            BegunInstall begun ("KILLED", made, madeForAll);
            // The files are announced before they are written, so a kill in between leaves a note
            // without a file and not a file without a note.
            begun.makes ({ own, own.getChildFile ("A.mov"), older });
            begun.makes ({ newer, preset, elsewhere.getChildFile ("A.mov") });
            const desktop::NotedWrites noted (made);

            for (const auto& file : { own.getChildFile ("A.mov"), newer, preset, elsewhere.getChildFile ("A.mov") })
                desktop::copyFile (older, file, {});

            raise (SIGKILL);
        }

        waitpid (killed, nullptr, 0);
        const auto ofUser = own.getChildFile ("Source/A.mov");
        // Written after the kill and not noted by anybody. It lies in the volume's own folder,
        // which therefore can't be deleted as a whole.
        write (ofUser, "the user's");
        BegunInstall::settle();
        // Two checks with one value: when owned, the first fails if one of the three is missing;
        // when given up, the second fails if one is left or the preset's folder stays behind.
        EXPECT_EQ (own.getChildFile ("A.mov").exists() && newer.exists() && preset.exists(), isOwned);
        EXPECT_EQ (own.getChildFile ("A.mov").exists() || newer.exists() || preset.getParentDirectory().getParentDirectory().exists(),
                   isOwned);
        EXPECT_TRUE (older.existsAsFile() && ofUser.existsAsFile());
        // The copy in another folder isn't what the catalog uses, so it goes even if the volume is
        // owned.
        EXPECT_FALSE (elsewhere.exists());
        newer.deleteFile();
        parts.getChildFile ("Fonts").deleteRecursively();
    }
}

// Its drive was away when the program started again. Now the volume lies there as a whole, and the user has kept its previews.
TEST_F (Install, KeepsWhatHasComeAgainSinceTheProgramWasKilled)
{
    const auto disc = makeDisc ("KILLED"), drive = test::temporaryFolder(), away = drive.getSiblingFile ("away"),
               preview = drive.getChildFile ("KILLED/A.mov"), texture = test::temporaryFolder().getChildFile ("Wall.tzTexture");
    auto job = jobFor (disc);
    job.installPath = drive.getFullPathName();

    // The child begins an install on a drive and also makes a texture that is shared by the
    // volumes. It dies before either is completed.
    if (const auto killed = fork(); killed == 0)
    {
        MadeForVolume made ("KILLED");
        MadeForAllVolumes madeForAll;
        BegunInstall begun ("KILLED", made, madeForAll);
        begun.makes ({ preview.getParentDirectory(), preview, texture });
        made.makeFolder (preview.getParentDirectory());
        write (preview, "half");
        made.add (preview);
        write (texture, "shared");
        madeForAll.add (texture);
        raise (SIGKILL);
    }
    else
        waitpid (killed, nullptr, 0);

    ASSERT_TRUE (drive.moveFileTo (away));
    BegunInstall::settle();
    // The texture isn't on the missing drive and is cleared at once. The previews can't be reached
    // yet, and their note has to wait.
    EXPECT_FALSE (texture.exists());
    write (texture, "shared");    // by another volume, which brings it, too
    MadeForAllVolumes().add (texture);
    // The texture is the same file at the same path, but made by another volume since. Settling a
    // second time must not go by the old note again.
    BegunInstall::settle();
    EXPECT_TRUE (texture.existsAsFile());
    ASSERT_TRUE (away.moveFileTo (drive));
    // The drive is back with the half preview, and a complete install goes over it. From here on
    // the old note must not lead to a deletion.
    EXPECT_TRUE (preview.existsAsFile() && run (job));
    giveUpProduct ("KILLED Volume", "2", false);
    BegunInstall::settle();
    // The user has kept the previews, and they are whole. Settling neither deleted them nor moved
    // them to the trash.
    EXPECT_TRUE (preview.hasIdenticalContentTo (disc.getChildFile ("Korvane3/A.mov")));
    EXPECT_FALSE (getTrash().exists());

    for (const auto& folder : { drive, disc })
        folder.deleteRecursively();
}

TEST_F (Install, GoesToAStickAgainThatWasPulledOutDuringTheFirstAttempt)
{
    const auto disc = makeDisc ("TEST_D71"), stick = disc.getSiblingFile ("STICK"), folder = stick.getChildFile ("TEST_D71"),
               away = test::temporaryFolder().getChildFile ("away");
    // Clears notes of unfinished files that other tests have left, since the number of leftovers
    // is counted below.
    desktop::Leftovers::sweep (desktop::Folders::notesOfUnfinished());
    ASSERT_TRUE (stick.createDirectory());
    auto job = jobFor (disc);
    job.installPath = stick.getFullPathName();
    CatalogThread installer;
    // The stick goes away in the middle of copying, so the installer can't clear up there.
    Intruder window ([&] { EXPECT_TRUE (stick.moveFileTo (away)); });
    installer.setProgressBarHandler (&window);
    installer.populateDataList ({ &job });
    installer.startThread();
    EXPECT_TRUE (installer.waitForThreadToExit (10000));
    ASSERT_TRUE (! job.completed && away.moveFileTo (stick));
    const auto left = folder.findChildFiles (File::findFiles, true);
    // What remains is the file that was being written, under its provisional name. It is noted,
    // and the next attempt may remove it.
    ASSERT_TRUE (left.size() == 1 && left[0].hasFileExtension ("part"));

    // What nobody has noted can be his, whatever it is called.
    const auto download = folder.getChildFile (".film-0123456789abcdef.part");
    write (download, "years");
    // A file that only looks like such a leftover isn't noted and counts as the user's, so the
    // folder is refused. Once it is gone the install succeeds, the real leftover notwithstanding.
    EXPECT_FALSE (run (job));
    EXPECT_TRUE (download.deleteFile() && run (job));
    EXPECT_TRUE (folder.getChildFile ("A.mov").existsAsFile());

    for (const auto& place : { stick, disc })
        place.deleteRecursively();
}

// It was pulled out during the first install there, or he has a new one in place of that which had the volume.
TEST_F (Install, IsTakenBackFromItsOwnStickWhateverAnotherOfThatNameHas)
{
    test::NamedDrive stick ("DATA");
    const auto folder = stick.folder.getChildFile ("KILLED"), preview = folder.getChildFile ("A.mov"),
               away = stick.folder.getSiblingFile ("away");

    if (! stick.canBeMade)
        GTEST_SKIP() << "No drives can be made here.";

    // The child begins an install on the stick, writes half a preview and is killed. The test does
    // this twice, on two drives of the same name.
    const auto dieDuringInstall = [&]
    {
        if (const auto killed = fork(); killed == 0)
        {
            MadeForVolume made ("KILLED");
            MadeForAllVolumes madeForAll;
            BegunInstall begun ("KILLED", made, madeForAll);
            begun.makes ({ folder, preview });
            made.makeFolder (folder);
            write (preview, "half");
            made.add (preview);
            raise (SIGKILL);
        }
        else
            waitpid (killed, nullptr, 0);
    };

    dieDuringInstall();
    // The stick is put aside and another drive of its name takes its place, with an empty folder.
    // Settling now must not count the install as taken back just because its files aren't here.
    ASSERT_TRUE (preview.existsAsFile() && stick.folder.moveFileTo (away) && stick.folder.createDirectory());
    stick.exchange();
    BegunInstall::settle();
    ASSERT_TRUE (stick.folder.deleteRecursively() && away.moveFileTo (stick.folder));
    stick.exchange (stick.first);
    // The first stick has returned, so the note applies and the half folder goes.
    BegunInstall::settle();
    EXPECT_FALSE (folder.exists());

    // Notes the first stick as the drive of this folder, as if the volume had been installed
    // there. The install that dies next runs on the other one, and its files have to be removed
    // from that.
    desktop::noteDriveOf (folder, desktop::Drive::chosenAlone);
    stick.exchange();
    dieDuringInstall();
    BegunInstall::settle();
    EXPECT_FALSE (folder.exists());
    // Removes the note, so that it doesn't apply to this path later.
    desktop::noteDriveOf (folder, desktop::Drive::noLonger);
}

// Moves the catalog's folder, and kills a child at each stage of such a move. The next start must
// find the catalog whole, either in the old place or in the new one, with the paths in database
// and preferences to match.
TEST_F (Install, MovesTheWholeCatalogOrNothing)
{
    ASSERT_TRUE (installDemoVolumes());
    const auto before = File (Utilities::getDefaultKorvane3CatalogPath());
    const auto volumes = MyProductsDB::getMyProducts().size();
    // Whether each volume's folder lies directly in the given catalog and exists. Volumes that
    // consist of textures are judged by their texture folder instead, as they don't move along.
    const auto foldersIn = [&] (const File& catalog)
    {
        const auto mine = MyProductsDB::getMyProducts();
        return std::all_of (mine.begin(), mine.end(), [&] (auto& v)
        {
            return textureFolderOf (v.volumeName).isDirectory()    // they stay where they are
                    || (File (v.catalogFolder).getParentDirectory() == catalog && File (v.catalogFolder).isDirectory());
        });
    };

    // A folder that holds something is the user's.
    const auto taken = test::temporaryFolder();
    write (taken.getChildFile ("mine"), "mine");
    // A folder that isn't empty is refused, even though the question is answered with yes. The
    // catalog stays where it was.
    EXPECT_FALSE (FolderMove::move (before, taken, [] (auto&) { return true; }));
    EXPECT_EQ (taken.getNumberOfChildFiles (File::findFilesAndDirectories), 1);
    EXPECT_TRUE (foldersIn (before));

    // The user has put his textures into the catalog's folder, so they move with it.
    const auto usualTextures = getTextureFolder();
    write (usualTextures.getChildFile ("My/Wall.tzTexture"), "mine");
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, usualTextures.getFullPathName());
    // The texture folder is now inside the catalog's folder, so its path in the preferences has to
    // change with each move below.
    EXPECT_TRUE (FolderMove::move (usualTextures, before.getChildFile ("Textures"), {}));

    // The next start completes a move that had everything in the new place. One that was still copying never happened.
    auto target = before;
    addRow ("Tz_Download_Contents", { { "qff_file_name", "Titles.tzproject" }, { "source_folder_path", before.getFullPathName() },
                                      { "isInstalled", 1 } });

    // The rounds build on each other: each starts from the place where the last one ended.
    // "copying" leaves the catalog where it was, the other three stages end in the new folder.
    for (const String step : { "copying", "renaming", "copied", "stored" })
    {
        SCOPED_TRACE (step);
        const auto next = test::temporaryFolder().getChildFile ("catalog"), from = target;
        const auto killed = fork();

        if (killed == 0)
        {
            // The note has the stage, the old and the new folder. The child dies with it in place,
            // and settle() reads it later.
            juce::StringArray note { step, from.getFullPathName(), next.getFullPathName() };
            desktop::BegunJob job ("move", note);

            // The folder has already moved while the note still says that it is about to. settle()
            // has to see from the folders what happened.
            if (step == "renaming")
                desktop::move (from, next);

            if (step == "copied")
            {
                desktop::copy (from, next);
                // For a finished copy the note also has the identifier of the new folder, by which
                // it can be told from another one at that path.
                note.add (String (next.getFileIdentifier()));
                job.note (note);
            }

            // At this stage the originals are being deleted, so the old folder is no longer whole
            // and going back is out of the question.
            if (step == "stored")    // and some originals have gone
            {
                desktop::copy (from, next);
                from.getChildFile ("UpdatesXML").deleteRecursively();
            }

            raise (SIGKILL);
        }

        waitpid (killed, nullptr, 0);

        if (step == "stored")    // which is noted when all names the new place
        {
            // The parent process stores the new place, as the note of this stage says that
            // database and preferences already have it.
            EXPECT_TRUE (KorvaneDB::updateDBWithNewCatalogLocation (from.getFullPathName(), next.getFullPathName()));
            Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, next.getFullPathName());
            Utilities::WritePathsToPreferences (Utilities::kTexturePath, next.getChildFile ("Textures").getFullPathName());
        }

        target = step == "copying" ? from : next;
        const auto told = FolderMove::settle();
        EXPECT_TRUE (told.contains (target == next ? "has been completed" : "It stays where it was")) << told;
        // The message mentions projects made from templates only when the folder has changed, as
        // they name the old one.
        EXPECT_EQ (told.contains ("made from templates"), target == next) << told;
        EXPECT_TRUE (foldersIn (target));
        EXPECT_EQ (from.exists(), target == from);
        EXPECT_EQ (getTextureFolder(), target.getChildFile ("Textures"));
        EXPECT_EQ (getTextureFolder().getChildFile ("My/Wall.tzTexture").loadFileAsString(), "mine");
    }

    execute ("DELETE FROM Tz_Download_Contents WHERE qff_file_name = 'Titles.tzproject'");
    // The textures move out again, and the catalog itself must stay in its place.
    EXPECT_TRUE (FolderMove::move (getTextureFolder(), usualTextures, {}));
    EXPECT_EQ (File (Utilities::getDefaultKorvane3CatalogPath()), target);
    EXPECT_TRUE (target.getChildFile ("UpdatesXML").isDirectory());

    // What the catalog has forgotten is found again.
    execute ("UPDATE All_Products_Table SET productInfo = 0, catalogFolder = ''");
    NewCatalogThread repair (target);
    repair.SetListOfVolumesToSkip ({ "DEMO_SVT_D01" });
    repair.run();
    // Two are missing: the volume that was to be skipped, and the textures, which have no folder
    // there.
    EXPECT_EQ (MyProductsDB::getMyProducts().size(), volumes - 2);    // textures have no folder there
    EXPECT_TRUE (foldersIn (target));
    EXPECT_EQ (repair.GetRestoredProducts().at ("Swoopets"), juce::StringArray ("Swoopets Demo", "Swoopets Overlays Demo"));
    // The other tests expect the catalog in its usual place.
    Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, before.getFullPathName());
}

// The program finds a volume by its names, and any disc can use them.
TEST_F (Install, LeavesAVolumeItsNames)
{
    // "small" differs from the bought disc only in its capitals. On drives that ignore them both
    // would have the same folder.
    const auto bought = makeDisc ("TEST_D16", "Animbench"), other = makeDisc ("FREE_D16", "Animbench"), small = makeDisc ("test_d16");
    const auto document = findCatalogDocument (other, "FREE_D16");
    auto job = jobFor (bought);
    EXPECT_TRUE (run (job));

    const auto install = [] (const File& disc)
    {
        auto toInstall = jobFor (disc);
        CatalogThread installer;
        installer.populateDataList ({ &toInstall });
        installer.run();
        return toInstall.completed ? String ("installed") : installer.getNotice();
    };

    edit (document, "FREE_D16 Volume", "TEST_D16 Volume");
    edit (document, "<content id='A'/>", "<content id='A'/><content id='B'/>");
    // The name and the version are those of the bought volume, but the disc is another one, so it
    // is refused. That it has the item A as well makes no difference.
    EXPECT_TRUE (install (other).contains ("another volume of that name, from the disc TEST_D16")) << install (other);
    EXPECT_TRUE (install (small).contains ("or that of its disc, is nearly that of \"TEST_D16 Volume\"")) << install (small);

    // The user breaks it off. What he has isn't meant.
    {
        const auto detail = *describeVolume (document);
        // The user accepts the refusal and then breaks off. The abort gets a job with the name of
        // his own volume, and must not remove that.
        test::ModalAnswers answers ({ test::saying ("another volume of that name, from the disc TEST_D16", "OK") });
        EXPECT_FALSE (::InstallFromDisc (detail));
        AbortInstallation (PopulateCatalogManagerData (detail, installed ({}).getFullPathName()));
    }

    EXPECT_TRUE (installed ("TEST_D16/A.mov").existsAsFile());

    edit (document, "version='2'", "version='3'");
    // With a higher version and the old item A among its items the disc passes for a later
    // edition. Neither of the two was enough alone.
    EXPECT_EQ (install (other), "installed") << "a later edition has more items";
    giveUpProduct ("TEST_D16 Volume", "3", false);
    // Giving up version 3 leaves version 2, which was there before it.
    EXPECT_TRUE (MyProductsDB::isMyProduct ("TEST_D16 Volume", "2"));

    const auto strange = makeDisc ("FREE_D17", "Animbench");
    edit (findCatalogDocument (strange, "FREE_D17"), "FREE_D17 Volume", "TEST_D16 Volume");
    edit (findCatalogDocument (strange, "FREE_D17"), "version='2'", "version='9'");
    // This disc has a higher version, too, but Z instead of A, so nothing links it to the bought
    // volume.
    edit (findCatalogDocument (strange, "FREE_D17"), "id='A'", "id='Z'");
    EXPECT_TRUE (install (strange).contains ("another volume of that name")) << "other items make no edition";

    giveUpProduct ("TEST_D16 Volume", "2", false);    // the later one was given up before
    EXPECT_FALSE (MyProductsDB::getMyProduct ("TEST_D16 Volume"));
    // With both editions given up the name is free, and the disc that was refused above is
    // accepted.
    EXPECT_EQ (install (strange), "installed") << "there is nothing that he could uninstall first";

    for (const auto& disc : { bought, other, small, strange })
        disc.deleteRecursively();
}

// One disc has a volume of its name, and so hides it. The next one is called like its disc.
TEST_F (Install, ReplacesNothingOfAVolumeThatAnotherOneHides)
{
    const auto bought = makeDisc ("TEST_D15"), hiding = makeDisc ("FREE_D15");
    auto job = jobFor (bought);
    EXPECT_TRUE (run (job));
    const juce::MD5 before (installed ("TEST_D15/A.mov"));

    // The second disc takes the name of the bought volume. Whether its install succeeds isn't
    // checked; what matters is the state after it.
    edit (findCatalogDocument (hiding, "FREE_D15"), "FREE_D15 Volume", "TEST_D15 Volume");
    job = jobFor (hiding);
    run (job);

    // The bought disc's name comes back with another item and another preview. Though the volume
    // may be hidden by the other one, it has to be found and protected.
    edit (findCatalogDocument (bought, "TEST_D15"), "content id='A'", "content id='Z'");
    write (bought.getChildFile ("Korvane3/A.mov"), "a stranger's");
    job = jobFor (bought);
    EXPECT_FALSE (run (job));
    EXPECT_TRUE (juce::MD5 (installed ("TEST_D15/A.mov")) == before);
    bought.deleteRecursively();
    hiding.deleteRecursively();
}

// What a saved list renders would come from it.
TEST_F (Install, ADiscOfAnotherVolumeIsNotTakenForTheUsersOfThatName)
{
    // A disc is known by its folder's name and by the volume that its document names. Once the
    // latter changes, the disc no longer stands for the user's one by itself, and he is asked.
    const auto disc = makeDisc ("SWAPPED"), document = findCatalogDocument (disc, "SWAPPED");
    auto job = jobFor (disc);
    EXPECT_TRUE (run (job));
    EXPECT_TRUE (isKnownToStandForDisc ("SWAPPED"));
    edit (document, "SWAPPED Volume", "Strange Films");
    EXPECT_FALSE (isKnownToStandForDisc ("SWAPPED"));
    const test::ModalAnswers answers ({ test::saying ("says that it has another product", "No") });
    // The message is answered with No, and the disc isn't used.
    EXPECT_FALSE (mayStandForDisc ("SWAPPED"));
    giveUpProduct ("SWAPPED Volume", "2", true);
    disc.deleteRecursively();
}

// A render asks before it takes anything from the other one. An install asks itself.
TEST_F (Install, TellsWhichEditionOfADiscTheUserHas)
{
    const auto disc = makeDisc ("PRESSED"), document = findCatalogDocument (disc, "PRESSED");
    const auto install = [&] { auto job = jobFor (disc); return run (job); };
    EXPECT_TRUE (install() && isEditionAccepted ("PRESSED"));

    // The volume and the disc keep their names and only an item's data change. It is still the
    // user's disc, but an edition that he hasn't accepted.
    edit (document, "<content id='A'/>", "<content id='A' frames='9'/>");
    EXPECT_TRUE (isKnownToStandForDisc ("PRESSED") && ! isEditionAccepted ("PRESSED"));
    // Installing from the changed disc accepts its edition.
    EXPECT_TRUE (install() && isEditionAccepted ("PRESSED"));

    edit (document, "frames='9'", "frames='10'");
    EXPECT_FALSE (isEditionAccepted ("PRESSED"));
    // Without a note there is nothing to compare with. The disc is accepted then, else volumes
    // from before such notes would ask each time.
    noteOfEdition ("PRESSED").deleteFile();
    EXPECT_TRUE (isEditionAccepted ("PRESSED")) << "an earlier version has installed it, and nobody knows from which";

    giveUpProduct ("PRESSED Volume", "2", true);
    disc.deleteRecursively();
}

// They lie in a folder that is called like the volume, whatever its edition.
TEST_F (Install, NewLooksTakeThePlacesOfThoseThatTheUserHasGivenUp)
{
    const auto first = makeDisc ("LOOKS1", "Tz Fonts"), second = makeDisc ("LOOKS2", "Tz Fonts");
    // The folder goes by the volume's name, so both editions of "Gold" write to the same
    // gold.tzfont.
    const auto installed = presetFolderOf ("Gold").getChildFile ("gold.tzfont");
    const auto install = [&] (const File& disc)
    {
        // Gives the disc the common name. On a second call for the same disc the old name is no
        // longer there and nothing changes.
        edit (findCatalogDocument (disc, disc.getFileName()), disc.getFileName() + " Volume", "Gold");
        write (disc.getChildFile ("Fonts/gold.tzfont"), "of " + disc.getFileName());
        auto job = jobFor (disc);
        return run (job);
    };

    write (first.getChildFile ("Fonts/silver.tzfont"), "only there");
    EXPECT_TRUE (install (first));
    edit (findCatalogDocument (second, "LOOKS2"), "version='2'", "version='3'");
    // Refused while the first edition is in use, as its file would be replaced.
    EXPECT_FALSE (install (second));
    giveUpProduct ("Gold", "2", false);
    // The first edition was given up with its files kept. They don't stand in the way of the
    // second, which takes over the file of the same name.
    EXPECT_TRUE (install (second));
    EXPECT_EQ (installed.loadFileAsString(), "of LOOKS2");

    // That one may be a stranger's, and go again.
    test::ModalAnswers answers ({ watch });
    giveUpProduct ("Gold", "3", true);
    // The second edition takes its own file along. The silver one came from the first alone, so it
    // isn't touched.
    EXPECT_FALSE (installed.exists());
    EXPECT_EQ (installed.getSiblingFile ("silver.tzfont").loadFileAsString(), "only there") << "he has kept it";

    for (const auto& left : { first, second, installed.getParentDirectory(), getTrash() })
        left.deleteRecursively();
}
