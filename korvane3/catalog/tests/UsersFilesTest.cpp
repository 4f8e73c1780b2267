/*
 * Runs the catalog's installs, copies, moves, migrations and uninstalls on folders in which a
 * user's own files lie, and checks by name and contents what is left. The fixture holds one made
 * disc, one job, the library's folder for it and a folder elsewhere that is called the same. A
 * test usually lays files, runs jobs, reads what the user was told, gives the volume up and
 * compares snapshots. Interrupted jobs are played by leaving the note of a begun job or by killing
 * a forked child, after which the settling calls of the next start run. Catalog rows, notes of
 * made files and the trash outlive a job, so the order of steps and the clearing up at the end
 * count.
 */
#include <korvane3/catalog/DemoVolumes.h>
#include <korvane3/catalog/LibraryFile.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/import/CatalogImport.h>
#include <korvane3/catalog/install/BegunInstall.h>
#include <korvane3/catalog/install/DiscIdentity.h>
#include <korvane3/catalog/install/EditionPictures.h>
#include <korvane3/catalog/install/FilesOfOthers.h>
#include <korvane3/catalog/install/InstallRun.h>
#include <korvane3/catalog/install/InstallableDiscs.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/install/PausedInstall.h>
#include <korvane3/catalog/install/QuestionsBeforeInstall.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/manager/FileLeftToDelete.h>
#include <korvane3/catalog/manager/FolderMove.h>
#include <korvane3/catalog/manager/FoundVolume.h>
#include <korvane3/catalog/manager/LookThrough.h>
#include <korvane3/catalog/manager/SharedFolders.h>
#include <korvane3/catalog/manager/VolumeFolderMove.h>
#include <korvane3/catalog/migrate/VolumeMigration.h>
#include <korvane3/catalog/packages/BroughtFiles.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/catalog/packages/FormerTextures.h>
#include <korvane3/catalog/packages/TemplateVolume.h>
#include <korvane3/catalog/refill/CatalogRefill.h>
#include <korvane3/catalog/refill/SavedVolumes.h>
#include <korvane3/catalog/restore/ForgottenVolumes.h>
#include <korvane3/catalog/tests/InstallFixture.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/records/NumberedPictures.h>
#include <korvane3/data/state/LineRoles.h>
#include <korvane3/downloads/PackageInstaller.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/presets/LibraryHandler.h>
#include <korvane3/presets/TextureImporter.h>
#include <kit/ProductNumbers.h>
#include <kit/files/FileTime.h>
#include <kit/files/KvCopyThread.h>
#include <platform/SamePeople.h>
#include <platform/desktop/BegunJob.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/FolderOrigin.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/FoldersFromElsewhere.h>
#include <platform/desktop/PlaceMark.h>
#include <qffcodec/PackageWriter.h>
#include <testkit/Dialogs.h>
#include <testkit/FullDrive.h>
#include <testkit/NamedDrive.h>
#include <testkit/Tags.h>
#include <testkit/WithoutPrivileges.h>
#include <csignal>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <random>
#include <sched.h>
#include <sys/mount.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

// Whatever the program does with a volume: what the user has put where its files go stays as it is.
struct UsersFiles : Install
{
    using Contents = std::map<String, String>;    // by path below a folder

    // Only the library's folder and the disc are cleared here. Whatever else a test puts into the
    // catalog, the trash or a second disc it has to remove itself, or later tests find it.
    ~UsersFiles() override
    {
        for (const auto& left : { own, disc })
            left.deleteRecursively();
    }

    // Maps relative paths to texts, so that one comparison covers names and contents. Linked
    // folders aren't entered, and empty folders don't show, which is why some tests ask for a
    // folder separately.
    static Contents contentsOf (const File& folder)
    {
        Contents contents;

        for (const auto& file : folder.findChildFiles (File::findFiles, true, "*", File::FollowSymlinks::no))
            contents[file.getRelativePathFrom (folder)] = file.loadFileAsString();

        return contents;
    }

    // Runs one job to its end in the calling thread: run() is called directly, so the result and
    // the notice are there on return. For installs, copies and moves the place is the parent
    // folder, and the volume's own folder LOOPS is below it.
    bool run (InstallJobKind kind, const File& place)
    {
        job.jobKind = kind;
        job.installPath = place.getFullPathName();
        CatalogThread installer;
        installer.populateDataList ({ &job });
        const test::AgreeingOtherwise user;    // his own files may move along
        installer.run();
        told = installer.getNotice();
        return job.completed;
    }

    // As an install does that brings another one of that name.
    static void replace (const File& film, MadeForVolume& made, FilesOfOthers& others)
    {
        // The order matters: the old film has to be out of the way before the new one is written,
        // or else it would be overwritten. The new one is noted only once it exists.
        EXPECT_TRUE (others.moveAway (film, false));
        write (film, "new");
        made.add (film);
    }

    // Uninstalls version 2 together with its previews. The given answers come first and the
    // progress window last, as the questions are asked before any work begins. All that the user
    // is told comes back as one text.
    static String giveUp (std::vector<test::ModalAnswers::Answer> asked = {})
    {
        asked.push_back (watch);
        test::ModalAnswers answers (asked);
        return giveUpProduct ("LOOPS Volume", "2", true).joinIntoString ({});
    }

    // The members are made in the order of their declaration: ofUser needs media, and the job is
    // built from the disc, so the disc has to stay before it.
    const File disc = makeDisc ("LOOPS"), media = test::temporaryFolder(), ofUser = media.getChildFile ("LOOPS"), own = installed ("LOOPS");
    CatalogManagerData job = jobFor (disc);
    String told;
};

TEST_F (UsersFiles, StayWhereAVolumeWouldGo)
{
    // Each case puts something else where the volume would go, from a full copy of the disc to a
    // plain file that has the folder's name. The last one also changes the disc, which isn't
    // restored between cases, so it has to stay last.
    struct { const char* name; std::function<void()> lay; } cases[] =
    {
        { "a copy of the disc", [&] { EXPECT_TRUE (disc.copyDirectoryTo (ofUser)); write (ofUser.getChildFile ("Korvane3/2.tpk"), "x"); } },
        { "clips of the same names", [&] { write (ofUser.getChildFile ("A.mov"), "the whole clip"); } },
        { "something else", [&] { write (ofUser.getChildFile ("thesis.odt"), "years"); } },
        { "a file", [&] { write (ofUser, "notes"); } },
        { "programs that the disc brings, too", [&]
        {
            for (const auto& place : { ofUser, disc.getChildFile ("Korvane3") })
                write (place.getChildFile ("player.so"), "code");
        } }
    };

    for (auto& c : cases)
    {
        SCOPED_TRACE (c.name);
        c.lay();
        // Taken once the case is laid and before any job runs. The refused install, its abort, the
        // refused copy and move, and the migration all have to leave exactly this.
        const auto before = contentsOf (media);
        // The whole sentence is compared, so a job that fails for another reason doesn't count as
        // refused.
        const auto isRefused = [&] { return told == ofUser.getFullPathName() + " holds something else. Please choose another location."; };

        EXPECT_FALSE (run (kJobInstallWithCatalog, media));
        EXPECT_TRUE (isRefused()) << told;
        // An abort clears up after an install. Here the install has written nothing, so there must
        // be nothing that the abort takes for its own.
        AbortInstallation (job);
        EXPECT_EQ (contentsOf (media), before);

        // The volume now comes into the library, so that the copy and the move below have
        // something to take along. Only their target is occupied.
        EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;

        for (const auto kind : { kJobCopy, kJobMove })
        {
            EXPECT_FALSE (run (kind, media));
            EXPECT_TRUE (isRefused()) << told;
        }

        EXPECT_TRUE (own.getChildFile ("More/C.mov").existsAsFile());
        EXPECT_FALSE (own.getChildFile ("player.so").exists()) << "no volume brings programs";
        giveUp();
        EXPECT_FALSE (own.exists());
        EXPECT_EQ (contentsOf (media), before);

        // A migration has the same target folder as the refused jobs. It has to count no volume as
        // migrated, and must not mix its A.mov into what lies there.
        TzThreadWithProgressWindow window;
        const auto older = test::temporaryFolder().getChildFile ("LOOPS");
        write (older.getChildFile ("A.mov"), "preview");
        MigrateThread migration ({ { "LOOPS Volume", "2", "LOOPS", older.getFullPathName(), {} } }, media, window);
        migration.run();
        EXPECT_EQ (migration.migrated, 0);
        EXPECT_EQ (contentsOf (media), before);
        ofUser.deleteRecursively();
    }

    disc.deleteRecursively();
}

// He had deleted that one. A film of his has a name that the volume uses, too, and a folder is still empty.
TEST_F (UsersFiles, StayInAFolderThatHeHasMadeInPlaceOfTheVolumes)
{
    ASSERT_TRUE (run (kJobInstallWithCatalog, media)) << told;
    // Notes of made files are compared with times. Without a pause his A.mov could get the stored
    // time of the volume's.
    juce::Thread::sleep (20);    // some drives store hundredths of a second
    ASSERT_TRUE (ofUser.deleteRecursively() && ofUser.getChildFile ("More/2027").createDirectory());
    write (ofUser.getChildFile ("A.mov"), "his own film");
    write (ofUser.getChildFile ("To Anna.txt"), "a letter");
    const auto before = contentsOf (media);

    // The catalog still names the folder, but its films are gone or replaced. A move would carry
    // his files away as if they were the volume's, so it is refused.
    EXPECT_FALSE (run (kJobMove, own.getParentDirectory()));
    EXPECT_EQ (told, ofUser.getFullPathName() + " holds little or nothing of LOOPS Volume any more, and stays where it is.");
    EXPECT_FALSE (run (kJobInstallWithCatalog, media));
    EXPECT_EQ (told, ofUser.getFullPathName() + " holds something else. Please choose another location.");
    AbortInstallation (job);
    giveUp();
    EXPECT_EQ (contentsOf (media), before);
    // The snapshot lists files only, so the empty folder needs a check of its own.
    EXPECT_TRUE (ofUser.getChildFile ("More/2027").isDirectory());
}

// Whoever has bought a download may have deleted its package since, and anybody can make one that is called like it.
TEST_F (UsersFiles, GoToTheTrashWhenADownloadBringsOthersOfTheirNames)
{
    const auto trash = getTrash();
    trash.deleteRecursively();
    job.downloadable = true;
    job.packageFile = disc.getFullPathName();

    // The second round brings the same files again. As nothing differs, nothing may be put into
    // the trash, which the next check relies on.
    for (int i = 0; i < 2; ++i)
        EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;

    EXPECT_FALSE (trash.exists());
    const auto bought = own.getChildFile ("A.mov").loadFileAsString();
    // From here on the disc has another A.mov. The installed one may be the only copy of a bought
    // film, so it has to be in the trash before the new one takes its name.
    write (disc.getChildFile ("Korvane3/A.mov"), "a stranger's");
    EXPECT_TRUE (run (kJobInstall, own.getParentDirectory())) << told;
    EXPECT_TRUE (told.contains ("in the trash")) << told;
    EXPECT_EQ (own.getChildFile ("A.mov").loadFileAsString(), "a stranger's");
    EXPECT_EQ (trash.getChildFile ("files/A.mov").loadFileAsString(), bought);

    // Many network drives have none.
    EXPECT_TRUE (trash.deleteRecursively() && trash.create());
    // A plain file now lies where the trash folder would be, so none can be made. The replaced
    // film then stays beside the new one under the next free name, A(2).mov.
    write (disc.getChildFile ("Korvane3/A.mov"), "another one's");
    EXPECT_TRUE (run (kJobInstall, own.getParentDirectory())) << told;
    EXPECT_EQ (own.getChildFile ("A.mov").loadFileAsString(), "another one's");
    EXPECT_EQ (own.getChildFile ("A(2).mov").loadFileAsString(), "a stranger's");
    EXPECT_TRUE (trash.deleteFile() && own.getChildFile ("A(2).mov").deleteFile());
    giveUp();
    disc.deleteRecursively();
}

// Another disc of that name has other previews, and no place for its thumbnails.
TEST_F (UsersFiles, ComeBackWhenTheVolumeCantBeInstalledAgain)
{
    ASSERT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    const auto bought = contentsOf (own);
    const auto inTheWay = NumberedPictures::folderOfLine ("Swoopets").getChildFile ("2.tpk");
    write (disc.getChildFile ("Korvane3/A.mov"), "a stranger's");
    write (disc.getChildFile ("Korvane3/2.tpk"), "pictures");
    // The place of the thumbnails becomes a folder with a file in it. The install can replace
    // A.mov, but then fails at 2.tpk, and has to undo what it has done.
    inTheWay.deleteRecursively();    // other tests may have installed some
    write (inTheWay.getChildFile ("file"), "in a folder");

    EXPECT_FALSE (run (kJobInstall, own.getParentDirectory()));
    // Files that have come back must not be announced as lying in the trash.
    EXPECT_FALSE (told.contains ("trash")) << told;
    EXPECT_EQ (contentsOf (own), bought);
    EXPECT_FALSE (getTrash().getChildFile ("files/A.mov").exists());

    inTheWay.deleteRecursively();

    if (const auto killed = fork(); killed == 0)
    {
        // 64 << 20 is 67,108,864 bytes. The thumbnails are made one byte longer, so writing them
        // goes past the limit and raises SIGXFSZ, while the small films before them fit.
        constexpr rlim_t most = 64 << 20;    // the signal comes with the thumbnails
        // The limit is set in the child alone, and so is the signal's default action, which ends
        // the process. The parent's own files aren't limited.
        const rlimit limit { most, most };
        signal (SIGXFSZ, SIG_DFL);
        std::filesystem::resize_file (disc.getChildFile ("Korvane3/2.tpk").getFullPathName().toStdString(), most + 1);
        setrlimit (RLIMIT_FSIZE, &limit);
        run (kJobInstall, own.getParentDirectory());
        _exit (0);
    }
    else
    {
        int status = 0;
        waitpid (killed, &status, 0);
        EXPECT_TRUE (WIFSIGNALED (status));
    }

    // Shows that the child died after it had replaced A.mov. Otherwise the settling below would
    // have nothing to restore, and the check after it would prove nothing.
    EXPECT_EQ (own.getChildFile ("A.mov").loadFileAsString(), "a stranger's");
    BegunInstall::settle();
    EXPECT_EQ (contentsOf (own), bought);
    write (disc.getChildFile ("Korvane3/2.tpk"), "pictures");
    inTheWay.deleteFile();

    // The restored films have to be known as installed again. Only then does this install replace
    // them and put the old ones into the trash, instead of leaving them as the user's.
    EXPECT_TRUE (run (kJobInstall, own.getParentDirectory())) << told;
    EXPECT_TRUE (told.contains ("in the trash")) << told << "they count as installed, not as the user's";
    giveUp();
    inTheWay.deleteFile();
}

TEST_F (UsersFiles, ComeBackToWhereTheVolumeLiesByNow)
{
    // Source/LOOPS/A.mov has the volume's name a second time inside its path. When the notes
    // follow the move, only the beginning of the path may change, not the inner LOOPS.
    const struct { const char* name; bool hasTrash; } films[] { { "More/A.mov", true }, { "More/A.mov", false }, { "Source/LOOPS/A.mov", true },
                                                                { "Source/LOOPS/A.mov", false } };

    for (const auto& [name, hasTrash] : films)
    {
        const auto film = own.getChildFile (name);
        // Without a trash the film that makes way lies beside the new one and moves with the
        // folder. With a trash it lies elsewhere, and only its way back has to change. Both must
        // end in the new place.
        EXPECT_TRUE (hasTrash || getTrash().create());
        write (film, "bought");
        MadeForVolume made ("LOOPS");
        FilesOfOthers others (made);
        replace (film, made, others);
        others.keepUntilGivenUp();    // he pauses the install, moves the volume, and gives the install up
        ASSERT_TRUE (own.moveFileTo (ofUser));
        // The folder has moved on disk already, and now the notes are led after it. Without this,
        // remove and giveUp would look below the old path, where nothing is left.
        made.moved (own, ofUser);
        EXPECT_TRUE (made.remove());
        EXPECT_TRUE (FilesOfOthers::giveUp (made, ofUser));
        // The one film left has the bought contents, which also shows that no second copy stayed
        // under another name.
        EXPECT_EQ (contentsOf (media), (Contents { { String ("LOOPS/") + name, "bought" } }));
        EXPECT_FALSE (own.exists());
        made.forget();
        EXPECT_TRUE (getTrash().deleteRecursively() && ofUser.deleteRecursively());
    }

    disc.deleteRecursively();
}

// The signal comes with the first note that goes.
TEST_F (UsersFiles, ComeBackThoughTheProgramWasKilledWhileAnInstallWasPaused)
{
    const auto film = own.getChildFile ("A.mov");
    write (film, "bought");

    if (const auto killed = fork(); killed == 0)
    {
        MadeForVolume made ("LOOPS");
        FilesOfOthers others (made);
        replace (film, made, others);
        // The child watches the folder of begun notes. Linux sends it SIGKILL as soon as a file
        // there is deleted, so keepUntilGivenUp is cut off between two of its steps.
        const int notes = open (desktop::Folders::maker().getChildFile ("Begun").getFullPathName().toRawUTF8(), O_RDONLY);
        fcntl (notes, F_SETSIG, SIGKILL);
        fcntl (notes, F_NOTIFY, DN_DELETE);
        others.keepUntilGivenUp();
        _exit (0);
    }
    else
        waitpid (killed, nullptr, 0);

    FilesOfOthers::settle();
    MadeForVolume made ("LOOPS");

    // Where the kill strikes decides which state is left. If the new film is still there, the
    // install counts as paused and has to be given up. If settling has already restored the old
    // one, there is nothing to do.
    if (film.loadFileAsString() == "new")    // else it is back already
    {
        EXPECT_TRUE (made.remove());
        FilesOfOthers::giveUp (made, own);
    }

    EXPECT_EQ (film.loadFileAsString(), "bought");
    made.forget();
    FilesOfOthers::forgetGivenUp ("LOOPS");
    getTrash().deleteRecursively();
    disc.deleteRecursively();
}

// It is as old as the one that it replaces, and can be as large.
TEST_F (UsersFiles, ComeBackAlsoInPlaceOfANewTextureOfTheirKind)
{
    const auto texture = own.getChildFile ("Oak.tzTexture"), fresh = media.getChildFile ("Oak.part");
    // Both packages have the same id, and "bought" and "others" have six letters each, so the
    // files are equally long. Only their contents tell them apart, hence the checksum.
    const auto make = [] (const File& file, const String& contents)
    {
        PackageWriter package ("id of Oak");
        package.add ("oak.png", QFFContentType::source, { contents.toRawUTF8(), contents.getNumBytesAsUTF8() });
        EXPECT_TRUE (package.write (file));
        return juce::MD5 (file);
    };
    const auto install = [&] (MadeForVolume& made, FilesOfOthers& others)
    {
        // makeWay looks at the new file before it takes the name, so the fresh texture is laid
        // under another name first and moved into place afterwards.
        EXPECT_TRUE (others.makeWay (fresh, texture, false) && fresh.moveFileTo (texture));
        made.add (texture);
    };

    for (const bool isKilled : { false, true })
    {
        const auto bought = make (texture, "bought");
        make (fresh, "others");
        // Guards the point of the test: if the sizes differed, a comparison by size alone would
        // already be enough.
        ASSERT_EQ (fresh.getSize(), texture.getSize());

        if (! isKilled)
        {
            MadeForVolume made ("LOOPS");
            FilesOfOthers others (made);
            install (made, others);
            EXPECT_TRUE (others.bringBack (made));
        }
        else if (const auto killed = fork(); killed == 0)
        {
            MadeForVolume made ("LOOPS");
            FilesOfOthers others (made);
            install (made, others);
            // _exit runs no destructors, so the notes stay as a killed program leaves them. The
            // parent then has to bring the texture back from those notes.
            _exit (0);
        }
        else
        {
            waitpid (killed, nullptr, 0);
            FilesOfOthers::settle();
        }

        EXPECT_TRUE (juce::MD5 (texture) == bought) << isKilled;
        MadeForVolume ("LOOPS").forget();
        texture.deleteFile();
    }

    getTrash().deleteRecursively();
    disc.deleteRecursively();
}

TEST_F (UsersFiles, ComeBackWithTheirDriveThatWasPulledOutDuringAnInstall)
{
    const auto drive = media.getChildFile ("drive"), away = media.getChildFile ("away"), film = drive.getChildFile ("LOOPS/A.mov");
    ASSERT_TRUE (getTrash().create());    // what makes way stays on the drive
    write (film, "bought");
    MadeForVolume made ("LOOPS");
    FilesOfOthers others (made);
    replace (film, made, others);
    // The drive goes, and an empty folder is left in its place, as with a mount point. The path
    // exists, but the films don't.
    ASSERT_TRUE (drive.moveFileTo (away) && drive.createDirectory());
    // Bringing back fails now, as the drive is away. The notes have to outlast this and the start
    // below, or else the later settling would know nothing of the film.
    others.bringBack (made);
    BegunInstall::settle();    // he has started the program without it
    ASSERT_TRUE (drive.deleteFile() && away.moveFileTo (drive));
    BegunInstall::settle();
    EXPECT_EQ (contentsOf (drive), (Contents { { "LOOPS/A.mov", "bought" } }));
    made.forget();
    getTrash().deleteFile();
    disc.deleteRecursively();
}

// An archive can bring another one into the folder where the volume lies.
TEST_F (UsersFiles, OfVolumesDontComeBackToWhereALinkLeadsThatWasExchangedMeanwhile)
{
    const auto link = media.getChildFile ("Previews"), film = link.getChildFile ("A.mov");
    const auto before = media.getChildFile ("before"), after = media.getChildFile ("after");
    ASSERT_TRUE (before.createDirectory() && after.createDirectory());
    // Three ways in which the replaced film may come back: the install fails, the program is
    // killed, or a paused install is given up. Each runs with the link unchanged and with it
    // leading elsewhere.
    enum End { fails, isKilled, isGivenUp };

    for (const auto end : { fails, isKilled, isGivenUp })
        for (const bool isExchanged : { false, true })
        {
            // The second argument lets the link replace an existing one, so each round starts with
            // the link leading to "before" again.
            ASSERT_TRUE (before.createSymbolicLink (link, true));
            write (film, "bought");
            const auto exchange = [&] { EXPECT_TRUE (! isExchanged || after.createSymbolicLink (link, true)); };

            if (end != isKilled)
            {
                MadeForVolume made ("LOOPS");
                FilesOfOthers others (made);
                EXPECT_TRUE (others.moveAway (film, false));

                if (end == isGivenUp)
                    others.keepUntilGivenUp();

                exchange();
                // The call must succeed exactly when the link is unchanged. If it leads to another
                // folder by now, the film stays where it was put.
                EXPECT_NE (end == isGivenUp ? FilesOfOthers::giveUp (made, link) : others.bringBack (made), isExchanged) << end;
            }
            else if (const auto killed = fork(); killed == 0)
            {
                MadeForVolume made ("LOOPS");
                FilesOfOthers others (made);
                others.moveAway (film, false);
                _exit (0);
            }
            else
            {
                waitpid (killed, nullptr, 0);
                exchange();
                FilesOfOthers::settle();
            }

            EXPECT_EQ (before.getChildFile ("A.mov").existsAsFile(), ! isExchanged) << end;
            // Also in the refused cases nothing may have been written into the folder to which the
            // link leads now.
            EXPECT_EQ (after.getNumberOfChildFiles (File::findFiles), 0) << end;
            MadeForVolume ("LOOPS").forget();
            getTrash().deleteRecursively();
            before.getChildFile ("A.mov").deleteFile();
        }

    disc.deleteRecursively();
}

// He has uninstalled it, which leaves all files at first. Items find their looks by name, and those of a download come first.
TEST_F (UsersFiles, MakeWayWhenADownloadHasLeftOthersOfTheirNames)
{
    const auto trash = getTrash();
    trash.deleteRecursively();
    // The disc's look is called Look.myfont, and the download's Look.tzfont. They don't collide as
    // files, but an item finds its look by the name without the ending.
    write (disc.getChildFile ("Korvane3/Look.myfont"), "bought");
    const auto film = own.getChildFile ("A.mov"), look = own.getChildFile ("Look.tzfont"), other = own.getChildFile ("Other.mov");
    {
        // The three files are noted for the package Free.tzd, as its install would do. The package
        // itself is gone, so they count neither as the volume's nor as unknown files of the user.
        desktop::MadeFiles package ("package Free.tzd");

        for (const auto& file : { film, look, other })
        {
            write (file, "free");
            package.add (file);
        }
    }

    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    EXPECT_EQ (film.loadFileAsString(), disc.getChildFile ("Korvane3/A.mov").loadFileAsString());
    EXPECT_EQ (trash.getChildFile ("files/A.mov").loadFileAsString(), "free");
    // The old look has to go although the new one has another ending, or else the items would go
    // on showing it.
    EXPECT_TRUE (! look.exists() && look.withFileExtension ("myfont").existsAsFile());
    giveUp();
    // Other.mov has no counterpart on the disc, so neither the install nor the uninstall of the
    // volume has a reason to touch it.
    EXPECT_TRUE (other.existsAsFile());
    desktop::MadeFiles ("package Free.tzd").remove();
    trash.deleteRecursively();
}

// He has installed one more since he made the copy, and may delete the first library now. Templates have no package beside them.
TEST_F (UsersFiles, PlayFromACopyOfTheLibraryUnlessItLacksThem)
{
    // LOOPS is in the copy, MORE only in the first library. Afterwards each volume has to play
    // from a place that really has it.
    const auto library = own.getParentDirectory(), copy = media.getChildFile ("catalog"), more = makeDisc ("MORE");
    const auto playsFrom = [] (const char* volume) { return File (MyProductsDB::getMyProduct (volume)->catalogFolder); };
    auto later = jobFor (more);
    ASSERT_TRUE (run (kJobInstallWithCatalog, library) && Install::run (later)) << told;
    // A row of templates whose package file isn't written anywhere. It has to follow the library
    // to the copy, though no file proves that the copy has it.
    addRow ("Tz_Download_Contents", { { "itemId", "T" }, { "qff_file_name", "TITLES.tzproject" }, { "VID", "Titles" }, { "Version", "1" },
                                      { "PID", (int) LineRoles::templates }, { "isInstalled", "1" },
                                      { "source_folder_path", library.getFullPathName() } });

    // Both packages belong to the volume Web, but the copy gets only One.tzd. So one row follows
    // the copy and the other one stays, and the volume is listed among those left behind.
    for (auto* package : { "One.tzd", "Two.tzd" })    // of one volume
    {
        addRow ("Tz_Download_Contents", { { "itemId", package }, { "qff_file_name", package }, { "VID", "Web" }, { "Version", "1" },
                                          { "PID", (int) kSwoopets }, { "isInstalled", "1" },
                                          { "source_folder_path", library.getFullPathName() } });
        write (library.getChildFile (package), package);
    }

    write (copy.getChildFile ("One.tzd"), "One.tzd");
    write (own.getChildFile ("A_Final.mov"), "his, though it is called like the volume's");
    auto& nextInstall = KvUserPreferences::getInstance()->general().installPath;
    nextInstall = library.getFullPathName();
    const auto icons = own.getChildFile (".DS_Store"), iconsOfCopy = copy.getChildFile ("LOOPS/.DS_Store");    // by his file manager
    write (icons, "icons");
    // The icons differ in contents between the two places. Such files of a file manager must not
    // make the copy of the volume count as incomplete.
    ASSERT_TRUE (own.copyDirectoryTo (copy.getChildFile ("LOOPS")) && iconsOfCopy.replaceWithText ("icons, and where its window was"));
    EXPECT_TRUE (FolderMove::useCopy (library, copy) && icons.deleteFile() && iconsOfCopy.deleteFile());
    // The place for the next install pointed to the first library and has to follow. It is emptied
    // in the same step, so that later parts start without it.
    EXPECT_EQ (std::exchange (nextInstall, {}), copy.getFullPathName());
    EXPECT_EQ (playsFrom ("LOOPS Volume"), copy.getChildFile ("LOOPS"));
    EXPECT_EQ (playsFrom ("MORE Volume"), installed ("MORE"));
    EXPECT_EQ (textOf ("SELECT source_folder_path FROM Tz_Download_Contents WHERE itemId = 'T'"), copy.getFullPathName());
    EXPECT_EQ (textsOf ("SELECT source_folder_path FROM Tz_Download_Contents WHERE VID = 'Web'"),
               juce::StringArray (copy.getFullPathName(), library.getFullPathName()));
    EXPECT_EQ (FolderMove::tellVolumesLeftIn (library), "These volumes are only in " + library.getFullPathName() + ":\nMORE Volume\nWeb");

    // What plays from the web for now is wanted again some day.
    const auto second = media.getChildFile ("second"), forHost = media.getChildFile ("Motion Templates/Spot.motn");
    // The host's template holds the path of a film as its text. As it is noted for the volume
    // TITLES, it can be found and rewritten when the library goes elsewhere.
    desktop::MadeFiles templates ("volume TITLES");
    write (forHost, copy.getChildFile ("LOOPS/A.mov").getFullPathName());
    templates.add (forHost);
    job.productRecord = *MyProductsDB::getMyProduct ("LOOPS Volume");
    job.productRecord.previewDiscId = "LOOPS";
    job.productRecord.option = kPreviewsOnWeb;
    // With the option for the web the catalog names no folder any more. The previews are then
    // known only by the notes, and those have to follow to the second copy, too.
    EXPECT_TRUE (run (kJobNothing, copy) && copy.copyDirectoryTo (second) && FolderMove::useCopy (copy, second));
    EXPECT_EQ (MadeForVolume::findHidden ("LOOPS"), second.getChildFile ("LOOPS"));
    EXPECT_EQ (forHost.loadFileAsString(), second.getChildFile ("LOOPS/A.mov").getFullPathName());
    templates.forget();
    giveUp();
    // His film was copied along each time. After the uninstall it is the only one left there, as
    // no install has ever noted it.
    EXPECT_EQ (contentsOf (second.getChildFile ("LOOPS")).size(), 1) << "A_Final.mov";

    // The first drive is away for a while, and he begins a new library.
    const auto away = media.getChildFile ("away"), fresh = media.getChildFile ("fresh"), preview = library.getChildFile ("MORE/A.mov");
    // The library is away when the catalog is told to follow to the new one, so nothing can be
    // compared. When it is back, useCopy has to find MORE and its notes again.
    ASSERT_TRUE (library.moveFileTo (away) && fresh.createDirectory() && FolderMove::follow (library, fresh) && away.moveFileTo (library));
    EXPECT_TRUE (FolderMove::useCopy (fresh, library) && MadeForVolume ("MORE").contains (preview));
    Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, {});

    test::ModalAnswers answers ({ watch });
    giveUpProduct ("MORE Volume", "2", true);

    for (const auto& folder : { own, more, disc })
        folder.deleteRecursively();
}

// The library may be a stranger's, and what the user has saved would show another picture.
TEST_F (UsersFiles, PlayFromNoCopyThatHasAnotherPictureOfTheSameSize)
{
    const auto library = own.getParentDirectory(), copy = media.getChildFile ("catalog");
    ASSERT_TRUE (run (kJobInstallWithCatalog, library)) << told;

    // A thousand equally long pictures, of which only one differs. A comparison of sizes, or of a
    // few samples, could miss it.
    for (int i = 0; i < 1000; ++i)
        write (own.getChildFile ("Full/" + String (i) + ".png"), "apple");

    ASSERT_TRUE (own.copyDirectoryTo (copy.getChildFile ("LOOPS")));
    const auto picture = copy.getChildFile ("LOOPS/Full/500.png");
    // "lemon" is as long as "apple", so size and name fit, and only reading the file shows the
    // difference.
    write (picture, "lemon");
    EXPECT_TRUE (FolderMove::useCopy (library, copy));
    EXPECT_EQ (File (MyProductsDB::getMyProduct ("LOOPS Volume")->catalogFolder), own);

    // Now the odd picture is a link back into the first library. It reads the same, but would be
    // gone with that library, so the copy still can't take its place.
    ASSERT_TRUE (picture.deleteFile() && own.getChildFile ("Full/500.png").createSymbolicLink (picture, false));
    EXPECT_TRUE (FolderMove::useCopy (library, copy));
    EXPECT_EQ (File (MyProductsDB::getMyProduct ("LOOPS Volume")->catalogFolder), own) << "he may delete the first one now";
    giveUp();
}

// The copy on a stick was whole when the move was cut off, and the catalog named it already. Now the stick is away.
TEST_F (UsersFiles, AreFoundWhereTheyStayAfterAMoveThatWasCutOff)
{
    const auto stick = media.getChildFile ("stick/LOOPS");
    ASSERT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    // Lays the note that a killed program would have left: the step "copied", the old place, the
    // new one and a fourth value.
    desktop::BegunJob::leave ("move", { "copied", own.getFullPathName(), stick.getFullPathName(), "7" });
    // The catalog already names the stick, which isn't there. Settling has to lead it back to the
    // old place, where the films still are.
    ASSERT_TRUE (KorvaneDB::updateDBWithNewCatalogLocation (own.getFullPathName(), stick.getFullPathName()));
    EXPECT_TRUE (FolderMove::settle().contains ("It stays where it was"));
    EXPECT_EQ (MyProductsDB::getMyProduct ("LOOPS Volume")->catalogFolder, own.getFullPathName());
    giveUp();
    disc.deleteRecursively();
}

// A move to a stick was cut off while it emptied the first place. He went on there without the stick.
TEST_F (UsersFiles, StayInTheLibraryThatHeWentBackTo)
{
    const auto library = own.getParentDirectory(), stick = media.getChildFile ("catalog");
    ASSERT_TRUE (run (kJobInstallWithCatalog, library)) << told;

    for (const String step : { "stored", "copying" })
    {
        SCOPED_TRACE (step);
        const bool isToStick = step == "stored";
        // In the step "stored" the move goes from the library to the stick, and in "copying" from
        // the stick to a further place. Either way the catalog names the stick, which is away.
        desktop::BegunJob::leave ("move", { step, (isToStick ? library : stick).getFullPathName(),
                                            (isToStick ? stick : media.getChildFile ("next")).getFullPathName() });
        ASSERT_TRUE (KorvaneDB::updateDBWithNewCatalogLocation (library.getFullPathName(), stick.getFullPathName()));
        // Nothing can be completed or undone without the stick, so settling keeps quiet for now.
        EXPECT_EQ (FolderMove::settle(), "");
        // He goes back to the library, and the stick turns up with a full copy. If the old note
        // still counted, the library would look like a first place that is still to be emptied.
        ASSERT_TRUE (FolderMove::follow (stick, library) && own.copyDirectoryTo (stick.getChildFile ("LOOPS")));
        EXPECT_EQ (FolderMove::settle(), "");
        EXPECT_TRUE (own.getChildFile ("A.mov").existsAsFile());
        EXPECT_EQ (MyProductsDB::getMyProduct ("LOOPS Volume")->catalogFolder, own.getFullPathName());
        EXPECT_TRUE (stick.deleteRecursively());
    }

    giveUp();
    disc.deleteRecursively();
}

// Two sticks have one name, and are mounted the other way round after a loss of power.
TEST_F (UsersFiles, StayOnSticksThatChangedPlacesSinceAJobWasCutOff)
{
    const auto first = media.getChildFile ("STICK"), second = media.getChildFile ("STICK1"), original = first.getChildFile ("LOOPS/A.mov"),
               copy = second.getChildFile ("LOOPS/A.mov");

    // Each job has a way to leave its note and a way to settle it. waits says that the job holds
    // off in silence when the sticks are exchanged, while the others tell the user something.
    struct { const char* name; std::function<void()> begin, settle; bool waits = false; } jobs[] =
    {
        { "move of a folder, whose rest lies on the second", [&]
        {
            const auto from = copy.getParentDirectory().getFullPathName(), to = original.getParentDirectory().getFullPathName();
            desktop::BegunJob::leave ("move", { "stored", from, to, "", "" });
            desktop::PlaceMark::lay ("move to " + to, original.getParentDirectory());
        }, [&] { EXPECT_EQ (FolderMove::settle().isEmpty(), copy.getSiblingFile ("B.mov").exists()); }, true },
        { "migration", [&]
        {
            desktop::BegunJob::leave ("migration", { "LOOPS", original.getParentDirectory().getFullPathName(),
                                                     copy.getParentDirectory().getFullPathName() });
            desktop::PlaceMark::lay ("migration of LOOPS", second);
            MadeForVolume ("LOOPS").add (copy);
        }, settleMigrations },
        { "move of a watch folder", [&]
        {
            desktop::PlaceMark::lay ("packages in a watch folder that moves", second);
            desktop::MadeFiles ("packages in a watch folder that moves").add (original);
            desktop::MadeFiles ("packages in its new place").add (copy);
        }, TzDownloadInstaller::settleWatchFolders }
    };

    for (const auto& job : jobs)
        for (const bool haveChanged : { false, true })
        {
            SCOPED_TRACE (String (job.name) + (haveChanged ? ", changed" : ""));
            write (copy, "film");    // first, as the move begins there, and leaves what has changed since
            write (original, "film");
            write (original.getSiblingFile ("B.mov"), "not copied yet");
            // Same contents and same time on both sides, so neither can tell the sticks apart.
            // What is left is the mark that each job laid in its target.
            EXPECT_TRUE (original.setLastModificationTime (copy.getLastModificationTime()));
            job.begin();

            if (haveChanged)
            {
                const auto other = media.getChildFile ("other");
                // Exchanges the two folders by way of a third name. The paths in the notes are
                // still valid, but each leads to the other stick.
                EXPECT_TRUE (first.moveFileTo (other) && second.moveFileTo (first) && other.moveFileTo (second));
            }

            const auto before = contentsOf (media);

            if (haveChanged)
            {
                const test::ModalAnswers user (job.waits ? std::vector<test::ModalAnswers::Answer>()
                                                         : std::vector { test::saying ("in both folders") });
                job.settle();
                EXPECT_EQ (contentsOf (media), before);
            }
            else
            {
                job.settle();
                // With the sticks in place the job is brought to its end: the first stick keeps
                // both films, and nothing is left on the second.
                EXPECT_EQ (contentsOf (media), (Contents { { "STICK/LOOPS/A.mov", "film" }, { "STICK/LOOPS/B.mov", "not copied yet" } }));
            }

            for (const auto& stick : { first, second })
                stick.deleteRecursively();
        }

    // The jobs that held off still have their notes. This drops them, so that the next test that
    // settles moves doesn't find them.
    desktop::BegunJob::settle ("move", [] (auto&) { return true; });
}

// The program was killed when the first original had gone, or as soon as the copy had its name. Then the disk's backup, or the office's disk, has its place.
TEST_F (UsersFiles, StayOnTheBackupOfADiskFromWhichAMoveWasCutOff)
{
    const Contents films { { "A.mov", "film" }, { "B.mov", "film" }, { "C.mov", "film" } };

    for (const bool hasBegunToEmpty : { true, false })
    {
        SCOPED_TRACE (hasBegunToEmpty);
        test::NamedDrive disk (test::unusedOnOtherDrive());
        const auto from = disk.folder.getChildFile ("LOOPS");

        if (! disk.canBeMade)
            GTEST_SKIP() << "No drives can be made here.";

        for (const auto& [name, text] : films)
            write (from.getChildFile (name), text);

        if (const auto killed = fork(); killed == 0)
        {
            const auto move = [&]
            {
                FolderMove::move (from, ofUser, [&] (auto& copy)    // which then leaves its folder
                {
                    const auto emptied = hasBegunToEmpty ? from : copy.getParentDirectory();
                    const int folder = open (emptied.getFullPathName().toRawUTF8(), O_RDONLY);
                    fcntl (folder, F_SETSIG, SIGKILL);
                    return from.copyDirectoryTo (copy) && fcntl (folder, F_NOTIFY, DN_DELETE) == 0;
                });
            };
            std::thread (move).join();    // no window can come: this process has no thread for timers
            _exit (0);
        }
        else
            waitpid (killed, nullptr, 0);

        // The originals are put aside, and a second drive takes the place with files of the same
        // names and contents. To the note of the move this looks like a source that still has to
        // be emptied.
        const auto originals = from.getSiblingFile ("originals");
        ASSERT_TRUE (ofUser.getChildFile ("C.mov").existsAsFile() && from.moveFileTo (originals));
        disk.exchange();

        for (const auto& [name, text] : films)
            write (from.getChildFile (name), text);

        // Nothing is said and nothing deleted while the other drive is there. The move remains
        // open, which the check after the exchange back relies on.
        EXPECT_EQ (FolderMove::settle(), "");
        EXPECT_EQ (contentsOf (from), films);
        ASSERT_TRUE (from.deleteRecursively() && originals.moveFileTo (from));
        disk.exchange (disk.first);
        EXPECT_TRUE (FolderMove::settle().contains ("has been completed"));
        EXPECT_FALSE (from.exists());
        EXPECT_TRUE (ofUser.deleteRecursively());
    }

    disc.deleteRecursively();
}

TEST_F (UsersFiles, ThatAreNewInTheOldPlaceKeepNoDoublesThereAfterAMoveThatWasCutOff)
{
    write (own.getChildFile ("A.mov"), "film");
    ASSERT_TRUE (own.copyDirectoryTo (ofUser));
    write (own.getChildFile ("new.txt"), "written since");
    desktop::BegunJob::leave ("move", { "stored", own.getFullPathName(), ofUser.getFullPathName(), "", "" });
    // Settling has to know the target again before it deletes doubles in the old place. The mark
    // is what a real move would have laid there.
    desktop::PlaceMark::lay ("move to " + ofUser.getFullPathName(), ofUser);
    // A.mov is in both places and goes from the old one. The new file is nowhere else, so it
    // stays, and its path ends the message.
    EXPECT_TRUE (FolderMove::settle().endsWith (own.getChildFile ("new.txt").getFullPathName()));
    EXPECT_EQ (contentsOf (own), (Contents { { "new.txt", "written since" } }));
    EXPECT_EQ (contentsOf (media), (Contents { { "LOOPS/A.mov", "film" } }));
    EXPECT_TRUE (own.deleteRecursively() && ofUser.deleteRecursively());
    disc.deleteRecursively();
}

// He saw that all had arrived, and laid a link from one place to the other.
TEST_F (UsersFiles, StayWhenALinkLeadsToThemAfterAJobThatWasCutOff)
{
    const auto link = media.getChildFile ("link"), there = own.getParentDirectory();
    write (own.getChildFile ("scenes/film.txt"), "the user's");
    write (own.getChildFile ("A.mov"), "preview");
    const auto before = contentsOf (own);
    ASSERT_TRUE (there.createSymbolicLink (link, false));

    // Both directions run, as the link can be the old or the new place. Either way source and copy
    // are one folder, and deleting the "originals" would delete the only files.
    for (const auto& [from, to] : { std::pair (link, there), { there, link } })
    {
        const auto source = from.getChildFile ("LOOPS"), copy = to.getChildFile ("LOOPS");
        desktop::BegunJob::leave ("move", { "stored", source.getFullPathName(), copy.getFullPathName() });
        FolderMove::settle();
        EXPECT_EQ (contentsOf (own), before);

        // Noted under the path of the copy, as a migration does. Undoing the migration would
        // remove exactly this file if the two paths weren't recognized as one place.
        MadeForVolume ("LOOPS").add (copy.getChildFile ("A.mov"));
        desktop::BegunJob::leave ("migration", { "LOOPS", source.getFullPathName(), copy.getFullPathName() });
        desktop::PlaceMark::lay ("migration of LOOPS", to);
        settleMigrations();
        EXPECT_EQ (contentsOf (own), before);
    }

    link.deleteFile();
    own.deleteRecursively();
    disc.deleteRecursively();
}

// He went on working there until the program could remove the originals.
TEST_F (UsersFiles, StayInTheOldPlaceWhenTheyCameThereOrChangedSinceTheMove)
{
    const auto from = media.getChildFile ("old/LOOPS"), to = media.getChildFile ("new/LOOPS");
    const auto untouched = from.getChildFile ("A.mov"), vault = from.getChildFile ("vault.hc"), film = from.getChildFile ("film.mov");
    // Plays a move that was cut off after its copy was stored, followed by the next start. The
    // other way to empty the old place is leaveFor, which is called at once.
    const auto settle = [&]
    {
        desktop::BegunJob::leave ("move", { "stored", from.getFullPathName(), to.getFullPathName() });
        FolderMove::settle();
    };

    for (const bool isAtOnce : { true, false })
    {
        for (const auto& file : { untouched, vault, film })
            write (file, "before");

        juce::Thread::sleep (30);    // drives count hundredths of a second
        ASSERT_TRUE (to.getParentDirectory().createDirectory() && from.copyDirectoryTo (to));
        const auto time = vault.getLastModificationTime();
        juce::Thread::sleep (30);
        // "hidden" is as long as "before", and the old time is set again on both sides. Size and
        // time claim that nothing has changed, though the contents have.
        write (vault, "hidden");
        EXPECT_TRUE (vault.setLastModificationTime (time) && to.getChildFile ("vault.hc").setLastModificationTime (time));
        // The film is deleted and comes back from the new place with the same contents. Directly
        // after the move it may go like the others, but at a later start it has to stay.
        EXPECT_TRUE (film.deleteFile() && to.getChildFile ("film.mov").copyFileTo (film));
        isAtOnce ? (void) FolderMove::leaveFor (to, from) : settle();
        EXPECT_EQ (vault.loadFileAsString(), "hidden");
        EXPECT_EQ (film.existsAsFile(), ! isAtOnce);
        EXPECT_FALSE (untouched.existsAsFile());
    }

    // His copy of the whole folder lay beside it, and has its name now.
    const auto copy = media.getChildFile ("copy");
    write (untouched, "before");
    juce::Thread::sleep (30);
    ASSERT_TRUE (from.copyDirectoryTo (copy) && to.deleteRecursively());
    juce::Thread::sleep (30);
    ASSERT_TRUE (from.copyDirectoryTo (to));
    // The note also holds the numbers of both drives and the identity of the source folder. The
    // copy that gets the name afterwards is another folder, so its files must stay.
    desktop::BegunJob::leave ("move", { "stored", from.getFullPathName(), to.getFullPathName(), desktop::numberOfLibrarysDrive (from),
                                        desktop::numberOfLibrarysDrive (to), desktop::Privacy::of (from).file });
    ASSERT_TRUE (from.deleteRecursively() && copy.moveFileTo (from));
    FolderMove::settle();
    EXPECT_TRUE (untouched.existsAsFile());

    write (untouched, "before");    // another computer has installed the volume there
    // The note says that another computer uses the old place, too, so settling the move may no
    // longer empty it.
    sharedFolders::noteAsShared (from, true);
    settle();
    EXPECT_TRUE (untouched.existsAsFile());
    disc.deleteRecursively();
}

// Before the next start he took them from a backup, with their times.
TEST_F (UsersFiles, StayWhenTheyCameBackAfterAJobThatWasCutOff)
{
    const auto film = ofUser.getChildFile ("A.mov"), changed = ofUser.getChildFile ("B.mov"), backup = media.getChildFile ("A.mov");
    // Four kinds of jobs that remove files when they are settled, each with the fields of its own
    // note. The loop checks one rule for all of them: what was changed or put back since stays.
    const struct { const char* kind; juce::StringArray note; std::function<void()> settle; } cases[]
    {
        { "install", { "LOOPS", ofUser.getFullPathName() }, BegunInstall::settle },
        { InstalledFolder::removing, { "LOOPS", ofUser.getFullPathName(), "LOOPS Volume", "2", "" }, completeGivenUpInstalls },
        { "uninstall", { "LOOPS", "LOOPS Volume", "2", ofUser.getFullPathName(), "", "" }, completeUninstalls },
        { "migration", { "LOOPS", disc.getChildFile ("Korvane3").getFullPathName(), ofUser.getFullPathName() }, settleMigrations }
    };
    const auto begin = [&] (const String& kind, juce::StringArray note)
    {
        // These two kinds also note the identity of the folder. With it a folder that has only
        // taken over the name can be told from the one that was to be removed.
        if (kind == "uninstall" || kind == InstalledFolder::removing)
            note.add (desktop::Privacy::of (ofUser).file);

        desktop::BegunJob::leave (kind, note);
        desktop::PlaceMark::lay ("migration of LOOPS", media);
        // For the other kinds the volume must not count as installed, or else settling would treat
        // it as complete. An uninstall needs the entry, as it is what is being removed.
        EXPECT_TRUE (kind == "uninstall" || KorvaneDB::execute ("UPDATE All_Products_Table SET productInfo = 0, catalogFolder = ''"));
    };

    for (const auto& [kind, note, settle] : cases)
    {
        SCOPED_TRACE (kind);
        EXPECT_TRUE (run (kJobInstallWithCatalog, media)) << told;
        begin (kind, note);
        // More than a full second passes, so that what is put back now is later than the note,
        // also where times are kept in whole seconds.
        juce::Thread::sleep (1100);
        ASSERT_TRUE (film.copyFileTo (backup) && film.deleteFile() && backup.moveFileTo (film));

        // Some programs change a file, and give it its former time again.
        const auto time = changed.getLastModificationTime();
        // Opening for reading and writing doesn't shorten the file. Only the first three letters
        // change, so size and, after the next line, time are as before.
        EXPECT_TRUE (std::fstream (changed.getFullPathName().toStdString(), std::ios::in | std::ios::out) << "his");
        EXPECT_TRUE (changed.setLastModificationTime (time));
        settle();
        EXPECT_TRUE (film.existsAsFile());
        EXPECT_TRUE (changed.loadFileAsString().startsWith ("his"));
        // C.mov was left alone and has to go. Without it the test would also pass if settling did
        // nothing at all.
        EXPECT_FALSE (ofUser.getChildFile ("More/C.mov").exists());
        ofUser.deleteRecursively();

        // His copy of the whole folder lay beside it all the time, and has its name now.
        const auto copy = media.getChildFile ("copy"), half = media.getChildFile ("half");
        EXPECT_TRUE (run (kJobInstallWithCatalog, media)) << told;
        juce::Thread::sleep (30);    // drives count hundredths of a second
        ASSERT_TRUE (ofUser.copyDirectoryTo (copy));
        const auto all = contentsOf (copy);
        begin (kind, note);
        // The half-removed folder is put aside, and a complete copy takes its name. Paths, names
        // and contents fit the note, but it is another folder.
        ASSERT_TRUE (ofUser.moveFileTo (half) && copy.moveFileTo (ofUser));
        settle();
        EXPECT_EQ (contentsOf (ofUser), all);
        EXPECT_TRUE (half.deleteRecursively() && ofUser.deleteRecursively());
    }

    disc.deleteRecursively();
}

// He had paused it, and taken the whole folder from a backup since, or one film.
TEST_F (UsersFiles, StayWhenTheyCameBackBeforeAnInstallIsAborted)
{
    const auto film = ofUser.getChildFile ("A.mov"), copy = media.getChildFile ("copy");

    // First the whole folder is exchanged for a copy, then only one film. The snapshot "all"
    // serves both rounds: it must be left complete, or cut down to A.mov.
    for (const bool isWhole : { true, false })
    {
        EXPECT_TRUE (run (kJobInstallWithCatalog, media)) << told;
        juce::Thread::sleep (1100);
        ASSERT_TRUE (ofUser.copyDirectoryTo (copy));
        const auto all = contentsOf (copy);

        if (isWhole)
            ASSERT_TRUE (ofUser.deleteRecursively() && copy.moveFileTo (ofUser));
        else
            ASSERT_TRUE (film.deleteFile() && copy.getChildFile ("A.mov").moveFileTo (film) && copy.deleteRecursively());

        EXPECT_TRUE (KorvaneDB::execute ("UPDATE All_Products_Table SET productInfo = 0, catalogFolder = ''"));    // it isn't complete
        getTrash().deleteRecursively();
        const test::ModalAnswers answers ({ watch, test::saying ("There are still files in") });
        AbortInstallation (job);
        // What the abort removes must not turn up in the trash either, so the trash is emptied
        // before and must not be made anew.
        EXPECT_FALSE (getTrash().exists());
        EXPECT_EQ (contentsOf (ofUser), isWhole ? all : (Contents { { "A.mov", all.at ("A.mov") } }));
        EXPECT_FALSE (MyProductsDB::isMyProduct ("LOOPS Volume", "2"));
        ofUser.deleteRecursively();
    }

    disc.deleteRecursively();
}

// The same, but he has installed the volume again, or chosen the first library of textures again, which their mixes lie beside.
TEST_F (UsersFiles, StayInThePlaceThatHeUsesAgainAfterAMoveThatWasCutOff)
{
    const auto usualTextures = Utilities::ReadKorvaneDefaultPathFromPreference (Utilities::kTexturePath);
    const auto textures = media.getChildFile ("first/Textures"), stick = media.getChildFile ("stick");
    ASSERT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, textures.getFullPathName());
    write (textures.getChildFile ("My/Wall.tzTexture"), "mine");
    write (textures.getSiblingFile ("Grainblend/My/Mix.tzGrainblend"), "mine");

    // The catalog names the first of these places, and the preferences name the second, beside
    // which the third lies. All three are in use again, so the old move must not empty them.
    for (const auto& place : { own, textures, textures.getSiblingFile ("Grainblend") })
    {
        SCOPED_TRACE (place.getFileName());
        const auto moved = stick.getChildFile (place.getFileName());
        const auto before = contentsOf (place);
        ASSERT_TRUE (place.copyDirectoryTo (moved));
        desktop::BegunJob::leave ("move", { "stored", place.getFullPathName(), moved.getFullPathName() });
        EXPECT_EQ (FolderMove::settle(), "");
        EXPECT_EQ (contentsOf (place), before);
    }

    EXPECT_EQ (MyProductsDB::getMyProduct ("LOOPS Volume")->catalogFolder, own.getFullPathName());
    EXPECT_EQ (getTextureFolder(), textures);
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, usualTextures);

    // Or it plays from the web by now.
    EXPECT_TRUE (previewFrom (kPreviewsOnWeb, CreateProductDetailData ("LOOPS Volume", "2")));
    desktop::BegunJob::leave ("move", { "stored", own.getFullPathName(), stick.getChildFile ("LOOPS").getFullPathName() });
    // The catalog names no folder while the volume plays from the web, so the place in use can't
    // be learnt from it. The previews have to stay all the same.
    EXPECT_EQ (FolderMove::settle(), "");
    EXPECT_TRUE (own.getChildFile ("A.mov").existsAsFile());
    giveUp();
    disc.deleteRecursively();
}

// On a stick, for instance, to which the user wants to move his.
TEST_F (UsersFiles, PlayFromNoOtherLibraryWithTheirNames)
{
    ASSERT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;

    // Each file gets the same name and length, but other contents. A library is no copy just
    // because its list of files looks alike.
    for (const auto& [path, contents] : contentsOf (own))
        write (ofUser.getChildFile (path), String::repeatedString ("x", contents.length()));

    EXPECT_TRUE (FolderMove::useCopy (own.getParentDirectory(), media));
    EXPECT_EQ (MyProductsDB::getMyProduct ("LOOPS Volume")->catalogFolder, own.getFullPathName());
    giveUp();
    disc.deleteRecursively();
}

// They make no volume when they have no filters, and nothing else tells that the folder is theirs.
TEST_F (UsersFiles, ComeIntoNoFolderOfTemplatesWithAnOlderCatalog)
{
    const auto film = ofUser.getChildFile ("A.mov"), older = test::temporaryFolder().getChildFile ("LOOPS");
    desktop::MadeFiles templates ("volume LOOPS");
    ASSERT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;    // so that the catalog knows the disc
    giveUp();
    // The folder and its film are noted as the volume's, as an install of templates does. A
    // migration that asks only whether the folder is known would take it for the target of its own
    // volume.
    templates.makeFolder (ofUser);
    write (film, "bought");
    templates.add (film);
    addRow ("Tz_Download_Contents", { { "itemId", "A" }, { "qff_file_name", "LOOPS.tzproject" },
                                      { "source_folder_path", media.getFullPathName() } });
    write (older.getChildFile ("A.mov"), "a stranger's");
    TzThreadWithProgressWindow window;
    // The older catalog says that its volume is LOOPS, too, and its target is media, so its A.mov
    // would land on the bought one.
    MigrateThread ({ { "LOOPS Volume", "2", "LOOPS", older.getFullPathName(), {} } }, media, window).run();
    EXPECT_EQ (film.loadFileAsString(), "bought");
    templates.forget();
    disc.deleteRecursively();
}

// Without filters these are no volume of the catalog, and the older one can be a stranger's.
TEST_F (UsersFiles, StayWhereTemplatesAreWhateverAnOlderCatalogCallsAlike)
{
    const auto older = test::temporaryFolder();
    addRow ("Tz_Download_Contents", { { "itemId", "A" }, { "qff_file_name", "TITLES.tzproject" },
                                      { "source_folder_path", media.getFullPathName() } });
    write (older.getChildFile ("TITLES/A.mov"), "a stranger's");
    write (older.getChildFile ("UpdatesXML/TITLES.xml"),
           findCatalogDocument (disc, "LOOPS").loadFileAsString().replace ("LOOPS", "TITLES"));
    TzThreadWithProgressWindow window;
    // First the survey reads what the folder offers, then the migration takes it over. With an
    // empty target the volumes are used where they lie.
    MigrateInfoThread survey ({ kMigrateFromFolder, older.getFullPathName() }, window);
    survey.run();
    MigrateThread (survey.found, {}, window).run();
    // The row of the templates must still name its own folder, and not the one in the older
    // catalog.
    EXPECT_EQ (KorvaneDB::GetWatchFolderPathOnQFF ("TITLES.tzproject"), media.getFullPathName());
    disc.deleteRecursively();
}

// Their looks are listed with it, and are gone with its items once there is another volume of that name.
TEST_F (UsersFiles, StayInSightWhenAVolumeIsCalledLikeADownload)
{
    addRow ("Tz_Download_Contents", { { "itemId", "A" }, { "qff_file_name", "Sea.tzd" }, { "VID", "LOOPS Volume" }, { "Version", "2" },
                                      { "PID", (int) kTzFonts } });
    {
        test::ModalAnswers answers ({ test::saying ("already installed as a Tz Download, \"Sea.tzd\".", "OK") });
        // A download already has this volume name and version. Adding the disc's volume would mix
        // the two in the lists, so the preview is refused with a message.
        EXPECT_FALSE (previewFrom (kPreviewsOnWeb, *describeVolume (findCatalogDocument (disc, "LOOPS"))));
    }

    EXPECT_TRUE (KorvaneDB::IsTzDVolume ("LOOPS Volume", "2"));
    const auto found = FoundVolume::toChoose ("LOOPS Volume", "LOOPS", ofUser);
    // The found volume is offered, but not ticked, and its name says that it would take the place
    // of another one.
    EXPECT_TRUE (! found.isTicked && found.name.endsWith (", instead of the one that you have")) << found.name;
    disc.deleteRecursively();
}

// Any disc can say that it has a new edition of theirs.
TEST_F (UsersFiles, GiveWayToAnotherEditionFromTheWebOnlyWhenAsked)
{
    const auto strange = makeDisc ("FREE");
    ASSERT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    // The disc FREE gets a document whose volume is called like the installed one. Its files
    // differ in nothing else that the user would see, so he has to be asked.
    edit (findCatalogDocument (strange, "FREE"), "FREE Volume", "LOOPS Volume");
    {
        test::ModalAnswers answers ({ test::saying ("You have another LOOPS Volume, from the disc LOOPS", "Cancel") });
        EXPECT_FALSE (previewFrom (kPreviewsOnWeb, *describeVolume (findCatalogDocument (strange, "FREE"))));
    }

    // A collection is built by hand, with the master disc flag and one selected child. The same
    // question has to come when the volume is hidden in a collection.
    ProductDetail collection;
    collection.hasMasterDisc = true;
    collection.children.push_back (*describeVolume (findCatalogDocument (strange, "FREE")));
    collection.children.front().selected = true;
    {
        test::ModalAnswers answers ({ test::saying ("You have volumes of these names from other discs: LOOPS Volume.", "Cancel") });
        EXPECT_FALSE (ConfirmReInstallation (collection));
    }

    // A second child that is in the catalog already. The one dialog then has to name both: the
    // volume that is replaced and the one that is installed again.
    ProductDetail again;
    again.volumeName = "Bought";
    again.selected = again.inCatalog = true;
    collection.children.push_back (again);
    {
        test::ModalAnswers answers ({ test::saying ("Also, Bought is re-installed.", "Cancel") });
        EXPECT_FALSE (ConfirmReInstallation (collection));
    }

    // One that says it has the same disc would replace the previews.
    collection.volumeName = "Free Collection";
    collection.children = { *describeVolume (findCatalogDocument (disc, "LOOPS")), {} };
    collection.children.front().selected = collection.children.front().inCatalog = true;
    {
        test::ModalAnswers answers ({ test::saying ("You have LOOPS Volume already. Do you want to re-install it?", "Cancel") });
        EXPECT_FALSE (ConfirmReInstallation (collection));
    }

    EXPECT_EQ (MyProductsDB::getMyProduct ("LOOPS Volume")->catalogFolder, own.getFullPathName());
    giveUp();

    for (const auto& folder : { strange, disc })
        folder.deleteRecursively();
}

// What he has saved with a volume names that, and no disc. Any disc can bring one of the name, once he has uninstalled his.
TEST_F (UsersFiles, ThatAreSavedWithAFormerVolumeGetAnotherOneOfItsNameOnlyWhenAsked)
{
    const auto original = findCatalogDocument (disc, "LOOPS").loadFileAsString();
    const auto strange = makeDisc ("FREE");
    ASSERT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    giveUp();

    // Writes a document for a disc out of the first one, with another disc id, line or list of
    // items, and returns the volume that the program reads from it.
    const auto describe = [&] (const File& onDisc, const String& line, const String& items)
    {
        const auto id = onDisc.getFileName(), document = original.replace ("'LOOPS'", "'" + id + "'").replace ("swoopets", line);
        findCatalogDocument (onDisc, id).replaceWithText (document.replace ("<content id='A'/>", items));
        return *describeVolume (findCatalogDocument (onDisc, id));
    };

    const String same = "<content id='A'/>", more = same + "<content id='B'/>", others = "<content id='X'/><content id='Y'/>";

    // Only the same disc with the same line and items passes as the former volume. Another disc,
    // more items, other items or another line each lead to a question.
    for (const auto& [onDisc, line, items, isAsked] : { std::tuple (disc, "swoopets", same, false), { strange, "swoopets", same, true },
                                                        { disc, "swoopets", more, true }, { disc, "swoopets", others, true },
                                                        { strange, "grainbench", same, true } })
    {
        const auto volume = describe (onDisc, line, items);
        EXPECT_EQ (findFormerVolume (volume, findCatalogDocument (onDisc, volume.previewDiscId)).has_value(), isAsked) << line << items;
    }

    const auto other = describe (strange, "swoopets", others);
    ProductDetail collection;
    collection.hasMasterDisc = true;
    collection.volumeName = "Free Collection";
    collection.children.push_back (other);

    // Three ways lead to an install: a single volume, a collection and the preview from the web.
    // Each has to ask, and "Cancel" must leave neither a catalog entry nor a folder.
    for (const auto& install : std::initializer_list<std::function<bool()>> { [&] { return ::InstallFromDisc (other); },
                                                                             [&] { return ::InstallFromDisc (collection); },
                                                                             [&] { return previewFrom (kPreviewsOnWeb, other); } })
    {
        test::ModalAnswers answers ({ test::saying ("another \"LOOPS Volume\", from the disc LOOPS.", "Cancel") });
        EXPECT_FALSE (install());
        EXPECT_FALSE (MyProductsDB::getMyProduct ("LOOPS Volume") || installed ("FREE").exists());
    }

    // One whose disc has the name, too, takes the former one's place in the catalog. The bought one comes back in the same way.
    for (const auto& [items, isAsked] : { std::pair (same, false), { others, true }, { others, false }, { same, true } })
    {
        std::vector<test::ModalAnswers::Answer> dialogs { watch };

        if (isAsked)
            dialogs.insert (dialogs.begin(), test::saying ("another \"LOOPS Volume\"", "OK"));

        {
            test::ModalAnswers answers (dialogs);
            EXPECT_TRUE (::InstallFromDisc (describe (disc, "swoopets", items))) << items;
        }

        giveUp();
    }

    for (const auto& left : { strange, installed ("FREE"), getTrash() })
        left.deleteRecursively();
}

// The catalog would never list the new ones beside his.
TEST_F (UsersFiles, AreNotAskedForWhenTheirDiscBringsMoreItems)
{
    ASSERT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    edit (findCatalogDocument (disc, "LOOPS"), "<content id='A'/>", "<content id='A'/><content id='B'/>");
    // Reads the disc anew each time, as the calls below change the catalog, and a volume that was
    // read earlier would carry an outdated state.
    const auto found = [&]
    {
        const auto volumes = KvAutomaticInstall::installFromDisc();
        return *std::ranges::find (volumes, String ("LOOPS"), &ProductDetail::previewDiscId);
    };

    // From the Catalog Manager he has said already that he wants it again.
    const auto wanted = [&] { auto volume = found(); volume.inCatalog = false; return volume; };

    // All three ways have to refuse, also when the Catalog Manager has already marked the volume
    // as wanted. A yes to a re-install is no consent to a mixed edition.
    for (const auto& install : std::initializer_list<std::function<bool()>> { [&] { return ::InstallFromDisc (found()); },
                                                                             [&] { return ::InstallFromDisc (wanted()); },
                                                                             [&] { return previewFrom (kPreviewsOnWeb, found()); } })
    {
        test::ModalAnswers answers ({ test::saying ("has items that your edition lacks. Please uninstall that first", "OK") });
        EXPECT_FALSE (install());
    }

    giveUp();
    // Once the old edition is gone, the install goes on after a question. Item B in the catalog
    // then proves that the new list was taken over.
    test::ModalAnswers answers ({ test::saying ("You had another \"LOOPS Volume\"", "OK"), watch });
    EXPECT_TRUE (::InstallFromDisc (found()));
    EXPECT_TRUE (KorvaneDB::exists ("SELECT 1 FROM Products_Data_Table WHERE field1 = 'B'"));
    getTrash().deleteRecursively();
}

// The maker has corrected the letters of a font, and nothing else of its disc. Saved texts would have the new ones.
TEST_F (UsersFiles, ThatAreSavedWithAFontGetOtherLettersOnlyWhenAsked)
{
    ASSERT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    const auto document = findCatalogDocument (disc, "LOOPS"), letters = document.getSiblingFile ("Loops.phf");

    // Nothing is noted of these letters, so the file in the library is compared with the one on
    // the disc: equal texts count as the same edition, others don't.
    for (const auto& [onDisc, isOther] : { std::pair ("serif", false), { "plain", true } })
    {
        write (own.getChildFile (letters.getFileName()), "serif");
        write (letters, onDisc);
        EXPECT_EQ (isOtherEdition (*describeVolume (document), document), isOther) << onDisc << ", installed by an earlier version";
    }

    // This install comes with "plain" on the disc, left by the loop above, and notes it. After the
    // library's file is deleted, only that note can tell that "plain" is known and "serif" isn't.
    ASSERT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    own.getChildFile (letters.getFileName()).deleteFile();    // as an uninstall does

    for (const auto& [onDisc, isOther] : { std::pair ("plain", false), { "serif", true } })
    {
        write (letters, onDisc);
        EXPECT_EQ (isOtherEdition (*describeVolume (document), document), isOther) << onDisc;
    }

    // They come back from a folder in which somebody else has changed them.
    giveUpProduct ("LOOPS Volume", "2", false);
    write (own.getChildFile (letters.getFileName()), "serif");
    // The folder is taken into the catalog again with other letters than were installed. The
    // volume may come back, but has to be named as one whose texts look different.
    NewCatalogThread restore (own.getParentDirectory());
    restore.run();
    EXPECT_EQ (restore.getFontsWithOtherLetters(), juce::StringArray ("LOOPS Volume"));
}

// Textures lie in a folder that is called like their volume, but for signs that no file can have in its name.
TEST_F (UsersFiles, ShareNoFolderWithAVolumeOfNearlyTheirName)
{
    addVolume (kGrainbench, "Golden Fields", "1", kVolumeOwned, { { "previewDiscId", "BOUGHT" } });
    MyProductData strange;
    strange.productName = "Grainbench";
    strange.previewDiscId = "FREE";

    // A name counts as too near when it looks or is stored like the bought one. "Golden: Fields"
    // loses its colon in a folder name, and the three last ones use signs that only look like
    // Latin letters. A further number makes it another name.
    for (const auto& [name, isRefused] : { std::pair ("Golden: Fields", true), { "Golden Fields 2", false },
                                           { "\U0001d5a6\U0001d5c8\U0001d5c5\U0001d5bd\U0001d5be\U0001d5c7 Fields", true },    // letters of formulas, and other peoples'
                                           { "\u13c0olden Fields", true },
                                           { "\ua4d6\ua4f3\ua4e1\ua4d3\ua4f0\ua4e0 Fields", true } })
    {
        strange.volumeName = String::fromUTF8 (name);
        EXPECT_EQ (identifyDisc (strange, {}, false, MadeForVolume ("FREE")).refusal.contains ("\"Golden Fields\""), isRefused) << name;
    }

    disc.deleteRecursively();
}

// What the user makes lies in folders of his libraries, and any volume can be called like one.
TEST_F (UsersFiles, AreNotMixedWithAVolumeThatIsCalledLikeTheirFolder)
{
    const auto texture = getTextureFolder().getChildFile ("My/Oak.tzTexture");

    // The folders My and Standard belong to the library itself. Whatever a volume is called, its
    // folder must not get one of these names, also not by case or a dot at the end.
    for (const auto* name : { "My", "my.", "STANDARD", "Woods" })
        for (const auto* ofLibrary : { "My", "Standard" })
            EXPECT_FALSE (collectionFolderOf (name).getFileName().equalsIgnoreCase (ofLibrary)) << name;

    EXPECT_FALSE (texture.isAChildOf (collectionFolderOf ("My")));
    MyProductData strange;
    strange.previewDiscId = "FREE";

    // The same name is refused for one line and allowed for another: "Textures" clashes with the
    // folders of the font library, but a volume of Animbench doesn't go there.
    for (const auto& [line, name, isRefused] : { std::tuple ("Tz Fonts", "my fonts", true), { "Tz Fonts", "Textures", true },
                                                 { "Tz Fonts", "My Fonts 2", false }, { "Animbench", "Textures", false } })
    {
        strange.productName = line;
        strange.volumeName = String::fromUTF8 (name);
        EXPECT_EQ (identifyDisc (strange, {}, false, MadeForVolume ("FREE")).refusal.contains ("your font library"), isRefused) << name;
    }

    disc.deleteRecursively();
}

TEST_F (UsersFiles, GetNoCompanionOfNearlyTheirNameFromAnOldCatalog)
{
    ASSERT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    const auto older = media.getChildFile ("catalog"), document = older.getChildFile ("UpdatesXML/FREE.xml");
    write (older.getChildFile ("FREE/A.mov"), "a stranger's");
    // The document of the first disc is reused with another disc id, and its volume name differs
    // from the installed one only in its case.
    write (document, findCatalogDocument (disc, "LOOPS").loadFileAsString().replace ("'LOOPS'", "'FREE'"));
    edit (document, "LOOPS Volume", "loops volume");
    TzThreadWithProgressWindow window;
    MigrateInfoThread survey ({ kMigrateFromFolder, older.getFullPathName() }, window);
    survey.run();
    ASSERT_EQ (survey.found.size(), 1u);
    // Two volumes whose names differ only in case can't both be in the catalog. The list says so
    // before, and the migration then takes over none.
    EXPECT_EQ (FoundVolume::toChoose ("loops volume", "FREE", {}).name, "loops volume, which can't be added beside LOOPS Volume");
    MigrateThread migration (survey.found, {}, window);
    migration.run();
    EXPECT_EQ (migration.migrated, 0);
    EXPECT_FALSE (KorvaneDB::isVolumeValid ("loops volume"));
    giveUp();
    older.deleteRecursively();
    disc.deleteRecursively();
}

// Templates of that name would take their place. Their package can be called so in small letters.
TEST_F (UsersFiles, AreRememberedWhenTheUserHasKeptThem)
{
    ASSERT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    giveUpProduct ("LOOPS Volume", "2", false);
    // The previews were kept, so the name is more than hearsay, also when it is asked for in small
    // letters.
    EXPECT_FALSE (MadeForVolume::isOnlyTold ("loops"));
    // Keeping them at the uninstall doesn't lose the notes: they still suffice to remove the
    // previews completely.
    EXPECT_TRUE (MadeForVolume ("LOOPS").removeFrom (own).isComplete);
    disc.deleteRecursively();
}

TEST_F (UsersFiles, GoToTheTrashWhenTwoPressingsWaitForAnotherEdition)
{
    const auto pictures = NumberedPictures::folderOfLine ("Swoopets").getChildFile ("2.tpk"), strange = media.getChildFile ("2.tpk");
    ASSERT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    write (strange, "a stranger's");

    // Two pictures make way one after the other for the same strange edition. Only one can wait to
    // be brought back, so the earlier one goes to the trash, and the later one waits.
    for (auto* pressing : { "bought", "a new pressing" })
    {
        write (pictures, pressing);
        EXPECT_TRUE (EditionPictures::makeWay (strange, pictures, "LOOPS Volume", "FREE"));
    }

    EXPECT_EQ (getTrash().getChildFile ("files/2.tpk").loadFileAsString(), "bought");
    EditionPictures::bringBack ("LOOPS Volume");
    EXPECT_EQ (pictures.loadFileAsString(), "a new pressing");
    giveUp();
    disc.deleteRecursively();
    pictures.deleteFile();
    getTrash().deleteRecursively();
}

TEST_F (UsersFiles, ComeBackWithTheirThumbnailsWhenAnotherEditionGoes)
{
    const auto strange = makeDisc ("FREE"), pictures = NumberedPictures::folderOfLine ("Swoopets").getChildFile ("2.tpk");
    // Both discs bring a 2.tpk for the same line, and the editions have one volume name, so their
    // thumbnails compete for one place.
    write (disc.getChildFile ("Korvane3/2.tpk"), "bought");
    write (strange.getChildFile ("Korvane3/2.tpk"), "a stranger's");
    edit (findCatalogDocument (strange, "FREE"), "FREE Volume", "LOOPS Volume");
    edit (findCatalogDocument (strange, "FREE"), "version='2'", "version='3'");
    ASSERT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    EXPECT_EQ (pictures.loadFileAsString(), "bought");

    // The program is killed while the other edition is installed.
    ASSERT_TRUE (EditionPictures::makeWay (strange.getChildFile ("Korvane3/2.tpk"), pictures, "LOOPS Volume", "FREE"));
    write (pictures, "a stranger's");
    MadeForAllVolumes().add (pictures);
    // The state after a kill in the middle of an install: the old picture has made way, the new
    // one is noted, and the note of the begun job is left. Settling has to turn all of this back.
    desktop::BegunJob::leave ("install", { "FREE", installed ("FREE").getFullPathName() });
    BegunInstall::settle();
    EXPECT_EQ (pictures.loadFileAsString(), "bought");

    for (const bool isCutOff : { false, true })
    {
        SCOPED_TRACE (isCutOff);
        auto newer = jobFor (strange);

        // Installed twice, as the second run finds the edition's own picture in place. It must not
        // put that aside as if it were the one to bring back.
        for (int i = 0; i < 2; ++i)
            ASSERT_TRUE (Install::run (newer));

        EXPECT_EQ (pictures.loadFileAsString(), "a stranger's");

        if (isCutOff)
        {
            // One round ends with a proper uninstall, the other with the note of one that was cut
            // off. Both have to bring back the first edition with its folder and its picture.
            desktop::BegunJob::leave ("uninstall", { "FREE", "LOOPS Volume", "3", installed ("FREE").getFullPathName() });
            completeUninstalls();
        }
        else
        {
            test::ModalAnswers answers ({ watch });
            giveUpProduct ("LOOPS Volume", "3", true);
        }

        const auto volume = MyProductsDB::getMyProduct ("LOOPS Volume");
        ASSERT_TRUE (volume);
        EXPECT_EQ (volume->catalogFolder, own.getFullPathName());
        EXPECT_EQ (pictures.loadFileAsString(), "bought");
    }

    giveUp();

    for (const auto& folder : { strange, disc })
        folder.deleteRecursively();
}

TEST_F (UsersFiles, HaveTheirLatestThumbnailsWhateverElseIsInstalled)
{
    // Writes new thumbnails to the disc before it installs, or with an empty text leaves the disc
    // as it is, so a disc without any can be installed, too.
    const auto install = [] (const File& from, const String& pictures)
    {
        if (pictures.isNotEmpty())
            write (from.getChildFile ("Korvane3/2.tpk"), pictures);

        auto volume = jobFor (from);
        EXPECT_TRUE (Install::run (volume));
    };
    // Makes another edition of the same volume: name and version are adapted, and the number
    // decides which thumbnails it asks for.
    const auto makeEdition = [] (const String& id, const String& number)
    {
        const auto made = makeDisc (id), document = findCatalogDocument (made, id);
        edit (document, id + " Volume", "LOOPS Volume");
        edit (document, "version='2'", "version='3'");
        edit (document, "number='2'", "number='" + number + "'");
        return made;
    };
    const auto uninstall = [] (const String& name, const String& version)
    {
        test::ModalAnswers answers ({ watch });
        giveUpProduct (name, version, true);
    };
    const auto shown = [] { return NumberedPictures::find ("Swoopets", "LOOPS Volume", 2, "2.tpk").loadFileAsString(); };
    const auto newer = makeEdition ("NEWER", "2"), other = makeEdition ("OTHER", "5"), waves = makeDisc ("WAVES");

    install (disc, "bought");
    install (newer, "newer");
    install (disc, "pressed again");
    // The first disc was installed last, so its new picture is the latest. Bringing back must not
    // put an older one over it.
    EditionPictures::bringBack ("LOOPS Volume");    // as after any install that fails
    EXPECT_EQ (shown(), "pressed again");
    uninstall ("LOOPS Volume", "2");
    uninstall ("LOOPS Volume", "3");

    // Another volume of the line comes, and has their number.
    install (disc, "bought");
    // The other edition has the number 5 and brings no pictures, while WAVES has the number 2 of
    // the first volume. The picture in the common place is then of WAVES, and the volume still has
    // to find its own.
    install (other, {});
    install (waves, "of another volume");
    uninstall ("LOOPS Volume", "3");
    EXPECT_EQ (shown(), "bought");
    uninstall ("LOOPS Volume", "2");
    uninstall ("WAVES Volume", "2");
    const auto ofLine = NumberedPictures::folderOfLine ("Swoopets");

    for (const auto& left : { newer, other, waves, disc, ofLine.getChildFile ("2.tpk"), ofLine.getChildFile ("Volumes"), getTrash() })
        left.deleteRecursively();
}

// Templates may be called like any volume.
TEST_F (UsersFiles, ComeBackWhateverTemplatesAreCalled)
{
    const auto newer = makeDisc ("NEWER");
    edit (findCatalogDocument (newer, "NEWER"), "NEWER Volume", "LOOPS Volume");
    edit (findCatalogDocument (newer, "NEWER"), "version='2'", "version='3'");
    ASSERT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    auto other = jobFor (newer);
    ASSERT_TRUE (Install::run (other));
    // A volume of templates with the same name, but without a number and with the version 9. The
    // questions for the name must still be answered with the volumes of the disc.
    addVolume (kQuickdeckAE, "LOOPS Volume", "9", kVolumeOwned, { { "previewDiscId", "TITLES" }, { "volumeNumber", "" } });
    addRow ("Tz_Download_Contents", { { "itemId", "T" }, { "qff_file_name", "TITLES.tzproject" } });

    EXPECT_EQ (KorvaneDB::getVolNumberOnVolume ("LOOPS Volume"), 2);
    EXPECT_EQ (MyProductsDB::getMyProduct ("LOOPS Volume")->version, "3");
    {
        test::ModalAnswers answers ({ watch });
        giveUpProduct ("LOOPS Volume", "3", true);
    }
    EXPECT_EQ (MyProductsDB::getMyProduct ("LOOPS Volume")->catalogFolder, own.getFullPathName());
    // The uninstall of version 3 brings back version 2 and leaves the templates, although all of
    // them share the name.
    EXPECT_TRUE (MyProductsDB::isMyProduct ("LOOPS Volume", "9"));
    giveUp();

    for (const auto& folder : { newer, disc })
        folder.deleteRecursively();
}

// He has uninstalled his own, and then got a stranger's pressing.
TEST_F (UsersFiles, ComeFromTheirDiscThoughAnotherEditionIsInstalled)
{
    ASSERT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    giveUp();
    const auto strange = makeDisc ("FREE");
    edit (findCatalogDocument (strange, "FREE"), "FREE Volume", "LOOPS Volume");
    auto other = jobFor (strange);
    ASSERT_TRUE (Install::run (other));
    strange.deleteRecursively();
    // A row says that the disc LOOPS also belongs to the installed edition. The disc must still be
    // found as itself, with what else is on it as its child.
    execute ("INSERT INTO Preview_Disc_Info (volumeIdentifier, discId, previewFolderId) SELECT volumeIdentifier, 'LOOPS', 'Extras' FROM "
             "All_Products_Table WHERE previewDiscId = 'LOOPS'");

    const auto found = KvAutomaticInstall::installFromDisc();
    ASSERT_EQ (found.size(), 1u);
    EXPECT_EQ (findDiscOf (found[0]), disc);
    EXPECT_EQ (found[0].children.size(), 1u) << "what else is on it";
    EXPECT_EQ (findOtherDisc (found[0]), "FREE") << "he is asked";
    job = PopulateCatalogManagerData (found[0], own.getParentDirectory().getFullPathName());
    ASSERT_TRUE (run (kJobInstall, own.getParentDirectory())) << told;
    EXPECT_EQ (MyProductsDB::getMyProduct ("LOOPS Volume")->catalogFolder, own.getFullPathName());

    // Two editions are installed by now. The first uninstall takes one, and the earlier one comes
    // back, so a second is needed.
    for (int i = 0; i < 2; ++i)
        giveUp();

    disc.deleteRecursively();
}

// The letters of a font that was downloaded lie in the library, in a folder that is called like it.
TEST_F (UsersFiles, DontJoinADownloadThatIsCalledLikeTheirDisc)
{
    const auto letters = own.getChildFile ("A.phf");
    addRow ("Tz_Download_Contents", { { "itemId", "A" }, { "qff_file_name", "LOOPS.tzd" } });
    desktop::MadeFiles package ("package LOOPS.tzd");

    // First the name of the volume's folder is taken by a plain file, then it is a folder with
    // letters in it. deleteFile clears the former state, so that the file can give way to the
    // folder.
    for (const auto& file : { own, letters })
    {
        own.deleteFile();
        write (file, "bought");
        package.add (file);
        // The name is already used by a noted file of the download, so the install has to stop
        // before it writes there.
        EXPECT_FALSE (run (kJobInstallWithCatalog, own.getParentDirectory()));
        EXPECT_TRUE (told.contains ("holds files of \"LOOPS.tzd\"")) << told;
    }

    // An earlier version let them.
    EXPECT_TRUE (run (kJobInstallWithCatalog, media)) << told;
    giveUp();
    // The library is searched for volumes. Its folder LOOPS holds only the letters of the
    // download, which must not be listed as the volume's previews.
    NewCatalogThread (own.getParentDirectory()).run();
    EXPECT_FALSE (MyProductsDB::getMyProduct ("LOOPS Volume"));
    // Plays what an earlier version did: the folder counts as found for the disc. Even then
    // removing the volume has to leave the letters, which are noted for the package.
    MadeForVolume::noteAsFound (own, "LOOPS");
    MadeForVolume ("LOOPS").removeFrom (own);
    EXPECT_EQ (letters.loadFileAsString(), "bought");
    desktop::MadeFiles ("folders that an earlier version used for LOOPS").forget();
    package.remove();
    own.deleteRecursively();
    disc.deleteRecursively();
}

// In the library lies one that is only called like the volume. What was installed may have been a download, and can be the only copy.
TEST_F (UsersFiles, TakeNoVolumeOverThatLiesElsewhere)
{
    EXPECT_TRUE (run (kJobInstallWithCatalog, media)) << told;
    write (own.getChildFile ("thesis.odt"), "years");
    // The search finds a folder in the library with the disc's name, but without its previews. The
    // catalog must go on naming the folder in which the volume really lies.
    NewCatalogThread (own.getParentDirectory()).run();
    const auto known = MyProductsDB::getMyProduct ("LOOPS Volume");
    ASSERT_TRUE (known);
    EXPECT_EQ (known->catalogFolder, ofUser.getFullPathName());

    // Earlier versions did, and then the volume "moved" to where it was.
    const auto before = contentsOf (ofUser);
    // Puts the wrong path into the catalog by hand. A move from there to media would take the
    // folder at media for its target, and the volume lies right there.
    KorvaneDB::execute ("UPDATE All_Products_Table SET catalogFolder = ? WHERE previewDiscId = 'LOOPS'", own.getFullPathName());
    job.productRecord = *MyProductsDB::getMyProduct ("LOOPS Volume");
    EXPECT_FALSE (run (kJobMove, media));
    EXPECT_EQ (contentsOf (ofUser), before);

    // Now the wrong folder has all the names, but other contents. That isn't enough either to take
    // it for the volume and to replace the real one.
    for (const auto& [path, contents] : before)    // a stranger's package can bring all names
        write (own.getChildFile (path), "other");

    EXPECT_FALSE (run (kJobMove, media));
    EXPECT_EQ (contentsOf (ofUser), before);
    EXPECT_EQ (own.getChildFile ("thesis.odt").loadFileAsString(), "years");
    desktop::MadeFiles ("volume LOOPS").forget();
    own.deleteRecursively();
    disc.deleteRecursively();
}

TEST_F (UsersFiles, StayWhenTheVolumeWasCopiedWithThem)
{
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    write (own.getChildFile ("Wedding.prproj"), "weeks");
    write (own.getChildFile ("A.mov"), "graded by hand");
    const auto asLong = String::repeatedString ("b.MOV", 100000);
    write (own.getChildFile ("B.mov"), asLong);
    // The text has the length of 100,000 times five letters, and its time lies ten minutes ahead.
    // He has changed this file, whatever its name and size say.
    own.getChildFile ("B.mov").setLastModificationTime (juce::Time::getCurrentTime() + juce::RelativeTime::minutes (10));
    // A link isn't copied along, so the message has to name it as something that is only in the
    // first folder.
    EXPECT_TRUE (own.getChildFile ("A.mov").createSymbolicLink (own.getChildFile ("first.mov"), false));
    EXPECT_TRUE (run (kJobCopy, media)) << told;
    EXPECT_TRUE (told.startsWith ("These files are only in " + own.getFullPathName() + ":\nfirst.mov\n\nThese files are yours, and were "
                                  "copied along with the volume:\n")
                  && told.contains (ofUser.getChildFile ("Wedding.prproj").getFullPathName())) << told;
    own.deleteRecursively();    // by the user, now that all else lies in the new place
    giveUp();
    // These three are what he changed or added. They came to the new place with the copy, and the
    // uninstall there has to know them from the previews.
    const Contents users { { "LOOPS/A.mov", "graded by hand" }, { "LOOPS/B.mov", asLong }, { "LOOPS/Wedding.prproj", "weeks" } };
    EXPECT_EQ (contentsOf (media), users);
    ofUser.deleteRecursively();
    disc.deleteRecursively();
}

// He has copied his home, which gave all files another time.
TEST_F (UsersFiles, AreNamedAloneWhenACopyOfTheVolumeMoves)
{
    const auto other = test::temporaryFolder();
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    write (own.getChildFile ("Wedding.mov"), "the user's");

    // Every file gets a time of yesterday, so times no longer fit the notes. The previews have to
    // be recognized by their contents, so that only Wedding.mov is named.
    for (const auto& file : own.findChildFiles (File::findFiles, true))
        file.setLastModificationTime (juce::Time::getCurrentTime() - juce::RelativeTime::days (1));

    EXPECT_TRUE (run (kJobCopy, media) && run (kJobMove, other)) << told;
    EXPECT_EQ (told, "These files are yours, and have moved along with the volume:\n" + other.getFullPathName() + "/LOOPS/Wedding.mov");
}

// Another system has shown the folder.
TEST_F (UsersFiles, ArentAskedAboutWhereAVolumeMovesThatHoldsNone)
{
    // No answers are given, so any question would be noticed. The two files written below are made
    // by systems, not by him, and must not lead to one.
    const test::ModalAnswers none ({});
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    write (own.getChildFile ("Thumbs.db"), "pictures");
    write (own.getChildFile ("._A.mov"), "colours");
    EXPECT_TRUE (run (kJobMove, media) && ofUser.getChildFile ("A.mov").existsAsFile()) << told;

    // Marks the previews as ones that he once kept. After the next install they belong to the
    // volume again, and the move back must not ask either.
    MadeForVolume ("LOOPS").noteAsKept();    // he had uninstalled it, but for its previews, and has it again
    EXPECT_TRUE (run (kJobInstallWithCatalog, media) && run (kJobMove, own.getParentDirectory())) << told;
}

// He has put them on another drive to save room. On its own drive the folder moves with its links.
TEST_F (UsersFiles, PlayOnWhereAVolumeWouldMoveWithoutThem)
{
    const auto elsewhere = test::unusedOnOtherDrive(), films = test::temporaryFolder();
    // The folder on the other drive lies outside the fixture's places, so the guard removes it,
    // also when an assertion ends the test early.
    const juce::ScopeGuard removed { [&] { elsewhere.deleteRecursively(); } };
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    ASSERT_TRUE (elsewhere.createDirectory());

    for (const auto& preview : own.findChildFiles (File::findFiles, true))
    {
        const auto film = films.getChildFile (preview.getFileName());
        // Turns one preview after the other into a link. Both jobs are tried after each, as even
        // one link is enough for the new drive to lack a film.
        ASSERT_TRUE (preview.moveFileTo (film) && film.createSymbolicLink (preview, false));

        for (const auto kind : { kJobCopy, kJobMove })
        {
            EXPECT_FALSE (run (kind, elsewhere));
            EXPECT_TRUE (told.contains ("are only links there")) << told;
            EXPECT_FALSE (elsewhere.getChildFile ("LOOPS").exists());
            EXPECT_EQ (MyProductsDB::getMyProduct ("LOOPS Volume")->catalogFolder, own.getFullPathName());
        }
    }

    // On the same drive the folder is renamed as a whole, and its links still lead to the films.
    // So here the move is allowed.
    EXPECT_TRUE (run (kJobMove, media) && ofUser.getChildFile ("A.mov").existsAsFile()) << told;
    giveUp();
    disc.deleteRecursively();
}

// An archive can have brought the link, and what the desktop finds there it runs.
TEST_F (UsersFiles, DontMoveAmongSettingsByALink)
{
    // The link has a harmless name, but leads to the folder of settings. The place has to be
    // judged by where the link ends, and the message names both paths.
    const auto home = File::getSpecialLocation (File::userHomeDirectory), settings = home.getChildFile (".config");
    const auto link = home.getChildFile ("Previews");
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory()) && settings.createDirectory()
                  && settings.createSymbolicLink (link, false)) << told;

    for (const auto kind : { kJobCopy, kJobMove })
    {
        EXPECT_FALSE (run (kind, link));
        EXPECT_EQ (told, link.getFullPathName() + " leads to " + settings.getFullPathName()
                             + ", where programs keep their settings. Please choose another location.");
        EXPECT_TRUE (own.getChildFile ("A.mov").existsAsFile() && ! settings.getChildFile ("LOOPS").exists());
    }

    link.deleteFile();
}

// What was first installed is still there, as it was. It may have been bought, and the copy a stranger's of that name.
TEST_F (UsersFiles, ComeBackWithACopyOfTheVolume)
{
    const auto trash = getTrash();
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory()) && run (kJobCopy, media)) << told;

    // Projects of his may use what is there already.
    const auto clip = own.getChildFile ("A.mov").getFullPathName().toStdString(),
        sameClip = own.getSiblingFile ("clip").getFullPathName().toStdString();
    // A hard link is a second name of the same file. As long as both names stay equivalent, the
    // job has left the file in place and not written a new one.
    std::filesystem::create_hard_link (clip, sameClip);

    // The volume comes back to where an identical one already lies. The copy leaves the other
    // place and the move empties it, and the copy at the end of the round prepares the next one.
    for (const auto kind : { kJobCopy, kJobMove })
    {
        EXPECT_TRUE (run (kind, own.getParentDirectory())) << told;
        EXPECT_TRUE (std::filesystem::equivalent (clip, sameClip)) << "a new copy could have failed halfway";
        EXPECT_EQ (ofUser.exists(), kind == kJobCopy);
        EXPECT_TRUE (run (kJobCopy, media)) << told;
    }

    const auto letter = own.getChildFile ("letter.odt");
    // A file of his lies in the copy as well. It is copied along, and the clips already there must
    // still not be written anew.
    write (ofUser.getChildFile (letter.getFileName()), "the copy lacks it");
    EXPECT_TRUE (run (kJobCopy, own.getParentDirectory())) << told;
    EXPECT_TRUE (std::filesystem::equivalent (clip, sameClip));
    EXPECT_TRUE (letter.deleteFile() && ofUser.getChildFile (letter.getFileName()).deleteFile());
    EXPECT_TRUE (run (kJobCopy, media)) << told;

    std::filesystem::remove (sameClip);
    // Now the clip in the former place has been worked on. Neither a copy nor a move may replace
    // it, so both are refused.
    write (own.getChildFile ("A.mov"), "graded in the former place");

    for (const auto kind : { kJobCopy, kJobMove })
    {
        EXPECT_FALSE (run (kind, own.getParentDirectory()));
        EXPECT_TRUE (told.contains (own.getFullPathName() + " holds something else")) << told;
        EXPECT_EQ (own.getChildFile ("A.mov").loadFileAsString(), "graded in the former place");
    }

    EXPECT_TRUE (own.getChildFile ("A.mov").deleteFile() && run (kJobCopy, own.getParentDirectory())) << told;

    EXPECT_TRUE (run (kJobCopy, media)) << told;
    const auto graded = String::repeatedString ("graded by hand", 100);
    write (ofUser.getChildFile ("More/C.mov"), graded);

    const auto project = own.getChildFile ("Wedding.prproj");    // it has clips from there
    // The project lies only in the former place, which he uses. The move has to stop there as
    // well, and goes on only after the project is gone.
    write (project, "weeks");
    EXPECT_FALSE (run (kJobMove, own.getParentDirectory()));
    EXPECT_TRUE (own.getChildFile ("A.mov").existsAsFile() && project.deleteFile());

    // What the copy has had all along stays until the new one is whole.
    const auto inCopy = contentsOf (own);
    {
        // While this lives, the drive counts as full. The move can't be completed, and the former
        // previews must be in place as before.
        const FullDrive full;
        EXPECT_FALSE (run (kJobMove, own.getParentDirectory()));
    }
    EXPECT_TRUE (contentsOf (own) == inCopy);

    if (const auto killed = fork(); killed == 0)
    {
        const auto film = own.getChildFile ("More/C.mov");
        // The child does by hand what a copy does for one film: the old one makes way, half of the
        // new one is written and noted under the name of the copy, and then the program is killed.
        FilesOfOthers others { MadeForVolume ("LOOPS") };
        others.moveToTrash (film);
        write (film, "half of the copy");
        desktop::MadeFiles (FilesOfOthers::getNameOfCopy (own)).add (film);
        raise (SIGKILL);
    }
    else
        waitpid (killed, nullptr, 0);

    EXPECT_FALSE (contentsOf (own) == inCopy);
    BegunInstall::settle();
    // Settling has to remove the half film and bring back the old one. The check two lines above
    // shows that something was really broken.
    EXPECT_TRUE (contentsOf (own) == inCopy);
    trash.deleteRecursively();

    EXPECT_TRUE (run (kJobMove, own.getParentDirectory())) << told;
    // C.mov was changed in the copy, so it is named as his. The one it replaces in the former
    // place went to the trash, which the first part of the message says.
    EXPECT_EQ (told, MadeForVolume::outOfWay + String ("\n\nThese files are yours, and have moved along with the volume:\n")    // graded
                         + own.getChildFile ("More/C.mov").getFullPathName()) << "they may have been bought, and the others a stranger's";
    EXPECT_EQ (own.getChildFile ("More/C.mov").loadFileAsString(), graded);
    EXPECT_TRUE (trash.getChildFile ("files/C.mov").hasIdenticalContentTo (disc.getChildFile ("Korvane3/More/C.mov")));
    giveUp();
    trash.deleteRecursively();
    own.deleteRecursively();
    ofUser.deleteRecursively();
    disc.deleteRecursively();
}

TEST_F (UsersFiles, AreToldOfPreviewsThatANewInstallLeavesBehind)
{
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory()) && run (kJobMove, media)) << told;
    // The volume is installed once more in the library while its previews lie elsewhere. Those
    // stay, and he is told so now and again at the uninstall.
    EXPECT_TRUE (run (kJobInstall, own.getParentDirectory()));
    EXPECT_TRUE (told.contains (ofUser.getFullPathName())) << told;
    EXPECT_TRUE (ofUser.getChildFile ("A.mov").existsAsFile());
    EXPECT_TRUE (giveUp().contains ("still in " + ofUser.getFullPathName()));

    // The user has kept templates that are called like its disc.
    write (ofUser.getChildFile ("TzProject.xml"), "<TzProject/>");
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    EXPECT_FALSE (giveUp().contains ("still in"));
    ofUser.deleteRecursively();
    disc.deleteRecursively();
}

TEST_F (UsersFiles, StayWhenAnOlderCatalogWasCopiedWithThem)
{
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    giveUpProduct ("LOOPS Volume", "2", false);    // its previews stay

    const auto older = test::temporaryFolder().getChildFile ("LOOPS");
    write (older.getChildFile ("A.mov"), "preview");
    write (older.getChildFile ("film.mov"), "the user's film");
    TzThreadWithProgressWindow window;
    const std::vector<OldKorvaneProductData> volumes { { "LOOPS Volume", "2", "LOOPS", older.getFullPathName(), {} } };

    // What he has kept stays if it comes to nothing.
    const auto kept = contentsOf (own);
    // The catalog no longer knows the disc LOOPS, so this migration has to fail. The previews that
    // he kept must be left as they are, though the job was aimed at their folder.
    KorvaneDB::execute ("UPDATE All_Products_Table SET previewDiscId = 'UNKNOWN' WHERE previewDiscId = 'LOOPS'");
    MigrateThread failing (volumes, own.getParentDirectory(), window);
    failing.run();
    EXPECT_EQ (failing.migrated, 0);
    EXPECT_EQ (contentsOf (own), kept);
    KorvaneDB::execute ("UPDATE All_Products_Table SET previewDiscId = 'LOOPS' WHERE previewDiscId = 'UNKNOWN'");

    MigrateThread migration (volumes, media, window);
    migration.run();
    EXPECT_EQ (migration.migrated, 1);
    older.deleteRecursively();    // by the user, with Korvane 2
    giveUp();
    // The preview came from the older catalog, which he has deleted since. What lies here may be
    // the only copy, so both files stay.
    EXPECT_EQ (contentsOf (media), (Contents { { "LOOPS/A.mov", "preview" }, { "LOOPS/film.mov", "the user's film" } }));

    for (const auto& folder : { ofUser, own, disc })
        folder.deleteRecursively();
}

TEST_F (UsersFiles, StayInACopyOfAnOlderCatalogThatWasCutOff)
{
    const auto older = test::temporaryFolder().getChildFile ("LOOPS");
    write (older.getChildFile ("More/A.mov"), "copy");
    const auto killed = fork();

    if (killed == 0)
    {
        // The child leaves what a running migration has: the note of the job, the mark in its
        // target and the notes of the files made so far.
        const desktop::BegunJob begun ("migration", { "LOOPS", older.getFullPathName(), ofUser.getFullPathName() });
        const desktop::PlaceMark mark ("migration of LOOPS", ofUser);
        MadeForVolume made ("LOOPS");

        // Only More/A.mov exists in the older catalog. film.mov has no counterpart there, so the
        // undoing has to keep it and give up its note.
        for (const auto& file : { ofUser.getChildFile ("More/A.mov"), ofUser.getChildFile ("film.mov") })
        {
            made.makeFolder (file.getParentDirectory());
            write (file, "copy");
            made.add (file);
        }

        raise (SIGKILL);
    }

    waitpid (killed, nullptr, 0);
    settleMigrations();
    EXPECT_FALSE (ofUser.getChildFile ("More").exists());
    EXPECT_FALSE (MadeForVolume ("LOOPS").contains (ofUser.getChildFile ("film.mov")));
    EXPECT_EQ (contentsOf (media), (Contents { { "LOOPS/film.mov", "copy" } }));
    disc.deleteRecursively();
}

TEST_F (UsersFiles, StayInACopyThatWasCutOff)
{
    const auto film = own.getChildFile ("film.mov"), elsewhere = test::temporaryFolder();
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    write (film, "the user's");
    EXPECT_TRUE (own.copyDirectoryTo (ofUser));
    const auto half = contentsOf (ofUser);

    // Everything in the target is noted as part of a copy, as if that had been cut off. When he
    // then uses the folder, these notes must not make his film a leftover to be removed.
    for (const auto& file : media.findChildFiles (File::findFilesAndDirectories, true))
        desktop::MadeFiles ("copy in " + ofUser.getFullPathName()).add (file);

    // He uses it for a while, and copies it once more.
    EXPECT_TRUE (run (kJobAssignFolder, media) && run (kJobCopy, elsewhere)) << told;
    EXPECT_EQ (contentsOf (ofUser), half);
    EXPECT_EQ (contentsOf (elsewhere.getChildFile ("LOOPS")), half);

    // Then the copy is to come there again, where the first film lies.
    EXPECT_TRUE (run (kJobAssignFolder, own.getParentDirectory())) << told;
    // The film in the source differs from the one in the target now, so the copy is refused. With
    // equal contents the target can be completed, and nothing of it changes.
    write (film, "another one");
    EXPECT_FALSE (run (kJobCopy, media));
    EXPECT_EQ (contentsOf (ofUser), half);
    write (film, "the user's");
    EXPECT_TRUE (run (kJobCopy, media)) << told;
    EXPECT_EQ (contentsOf (ofUser), half);
    giveUp();

    for (const auto& folder : { elsewhere, ofUser, own, disc })
        folder.deleteRecursively();
}

TEST_F (UsersFiles, StayBesideTheVolume)
{
    for (const bool isAborted : { false, true })
    {
        EXPECT_TRUE (run (kJobInstallWithCatalog, media)) << told;
        // He saves a clip under the name of a preview that the volume has put there. From then on
        // it is his, though the note still names that path.
        write (ofUser.getChildFile ("B.mov"), "a clip of the user's");
        write (ofUser.getChildFile ("More/thesis.odt"), "years");
        const Contents users { { "LOOPS/B.mov", "a clip of the user's" }, { "LOOPS/More/thesis.odt", "years" } };

        if (! isAborted)    // his clip isn't replaced when the volume comes once more
        {
            // Installing again doesn't replace the clip, and tells him which file was left out.
            EXPECT_TRUE (run (kJobInstall, media));
            EXPECT_TRUE (told.contains (ofUser.getChildFile ("B.mov").getFullPathName())) << told;
            const auto said = giveUp();
            EXPECT_TRUE (said.contains ("still files in " + ofUser.getFullPathName())) << said;
        }
        else
        {
            // The aborted install was complete before, so its previews go to the trash and not
            // away for good. His two files stay in both ways.
            const auto trash = getTrash();
            test::ModalAnswers answers ({ watch });
            AbortInstallation (job);
            EXPECT_TRUE (trash.getChildFile ("files/A.mov").existsAsFile()) << "he had the volume, and may have no disc of it";
            trash.deleteRecursively();
        }

        EXPECT_EQ (contentsOf (media), users);
        EXPECT_FALSE (MyProductsDB::isMyProduct ("LOOPS Volume", "2"));
        ofUser.deleteRecursively();
    }

    // The link leads to the folder above it. Whoever followed it while deleting would reach the
    // volume again and all that lies beside it.
    const auto link = ofUser.getChildFile ("Footage");
    EXPECT_TRUE (run (kJobInstallWithCatalog, media) && media.createSymbolicLink (link, true)) << told;
    giveUp();
    EXPECT_TRUE (link.isSymbolicLink());
    ofUser.deleteRecursively();
    disc.deleteRecursively();
}

// He has moved the volume, or a part of it, to a larger drive, and left a link in its place.
TEST_F (UsersFiles, LinkLeadsAVolumeToAnotherDrive)
{
    const auto drive = test::temporaryFolder().getChildFile ("Previews");
    const auto namesIn = [] (const File& folder)
    {
        juce::StringArray names;

        for (const auto& [name, text] : contentsOf (folder))
            names.add (name);

        return names.joinIntoString (" ");
    };

    // Returns false the first time a link is seen and true afterwards, as insert reports whether
    // the entry was new. The first and the third case have the same link, so he is asked about it
    // only once.
    auto isAgreed = [asked = std::set<File>()] (const File& link) mutable { return ! asked.insert (link).second; };
    struct { const char *moved, *users, *there; } cases[] { { "", "", "A.mov B.mov More/C.mov" }, { "More", "", "C.mov" },
                                                            { "", "mine.txt", "A.mov B.mov More/C.mov mine.txt" } };

    for (const auto& [moved, users, there] : cases)
    {
        SCOPED_TRACE (there);
        // With an empty name the child is the folder itself, so the whole volume moves to the
        // drive. With "More" only that part does.
        const auto link = ofUser.getChildFile (moved);
        EXPECT_TRUE (run (kJobInstallWithCatalog, media) && link.moveFileTo (drive) && drive.createSymbolicLink (link, false)) << told;

        if (const String name (users); name.isNotEmpty())
            write (drive.getChildFile (name), "notes");

        for (const auto kind : { kJobInstall, kJobInstallWithCatalog })    // once more, and after an uninstall
        {
            std::vector<test::ModalAnswers::Answer> asked;    // an archive could have brought it

            if (kind == kJobInstall && ! isAgreed (link))
                asked.push_back (test::saying (link.getFullPathName() + " to " + drive.getFullPathName(), "Yes"));

            const test::ModalAnswers answers (asked);
            // One film is deleted, so that the install has something to write through the link and
            // the check shows where it landed.
            ofUser.getChildFile ("More/C.mov").deleteFile();
            EXPECT_TRUE (run (kind, media)) << told;
            EXPECT_EQ (namesIn (drive), there);
            giveUp();
            // The uninstall empties the folder behind the link, except for his notes, but the link
            // is his and stays.
            EXPECT_TRUE (link.isSymbolicLink());
            EXPECT_EQ (namesIn (drive), users);
        }

        link.deleteFile();
        ofUser.deleteRecursively();
        drive.deleteRecursively();
    }

    // The folder around it was taken over from somebody else, with that link.
    using namespace desktop::foldersFromElsewhere;
    EXPECT_TRUE (run (kJobInstallWithCatalog, media) && ofUser.moveFileTo (drive) && drive.createSymbolicLink (ofUser, false)) << told;
    // Marks all below media as taken over from elsewhere. The link that he had agreed to has to be
    // asked about again from now on.
    takeOver ({ media }, {});
    EXPECT_TRUE (drive.getChildFile ("More").deleteRecursively());

    for (const auto& file : drive.findChildFiles (File::findFiles, false))    // he has copied it, which gave them other times
        file.setLastModificationTime (juce::Time::getCurrentTime() - juce::RelativeTime::days (3));

    {
        const test::ModalAnswers answers ({ test::saying (ofUser.getFullPathName() + " to " + drive.getFullPathName(), "No") });
        EXPECT_FALSE (run (kJobInstall, media) || drive.getChildFile ("More").exists());
    }
    // With that mark gone the same install works without a question, which shows that the refusal
    // came from the mark alone.
    forget ({ media });
    EXPECT_TRUE (run (kJobInstall, media)) << told;
    giveUp();

    // Or a link to the location itself came with it.
    const auto shelf = test::temporaryFolder(), place = shelf.getChildFile ("Films"), films = test::temporaryFolder();
    ASSERT_TRUE (films.createSymbolicLink (place, false) && takeOver ({ shelf }, {}));

    // The link is the location itself this time. "No" must leave the folder behind it empty, and
    // "Yes" puts exactly one folder there.
    for (const bool isWanted : { false, true })
    {
        const auto wanted = place.getFullPathName() + " to " + films.getFullPathName();
        const test::ModalAnswers answers ({ test::saying (wanted, isWanted ? "Yes" : "No") });
        EXPECT_EQ (run (kJobInstallWithCatalog, place), isWanted) << told;
        EXPECT_EQ (films.getNumberOfChildFiles (File::findFilesAndDirectories), int (isWanted));
    }

    giveUp();
    forget ({ shelf });
    disc.deleteRecursively();
}

// And he uninstalls the volume without another install. The drive can be away by then.
TEST_F (UsersFiles, LinkStaysWhenTheVolumeBehindItGoes)
{
    const auto drive = test::temporaryFolder().getChildFile ("Previews"), first = drive.getSiblingFile ("first"),
               away = drive.getSiblingFile ("away");
    const test::Agreeing user;    // he is asked whether the links are his

    for (const auto* moved : { "", "More" })
        for (const bool isAgain : { false, true })    // an install knows of the link, and he has moved them once more since
            for (const bool isConnected : { true, false })
            {
                SCOPED_TRACE (String (moved) + (isAgain ? " again" : "") + (isConnected ? "" : " away"));
                const auto link = own.getChildFile (moved), folder = own.getParentDirectory();
                // Moves the folder and lays the link anew. If the folder itself stood at the
                // link's place it has just gone, otherwise the old link has to be deleted first.
                const auto move = [&] (const File& from, const File& to)
                {
                    return from.moveFileTo (to) && (from == link || link.deleteFile()) && to.createSymbolicLink (link, false);
                };
                ASSERT_TRUE (run (kJobInstallWithCatalog, folder)) << told;
                ASSERT_TRUE (! isAgain || (move (link, first) && run (kJobInstall, folder))) << told;
                ASSERT_TRUE (move (isAgain ? first : link, drive));
                ASSERT_TRUE (isConnected || drive.moveFileTo (away));
                const auto said = giveUp();
                // With the drive away the message has to say that it can't be reached, and nothing
                // of files that were changed or couldn't be deleted.
                EXPECT_EQ (said.contains (link.getFullPathName() + " can't be reached"), ! isConnected) << said;
                EXPECT_FALSE (said.contains ("could not be deleted") || said.contains ("have changed")) << said;

                if (! isConnected)
                {
                    // The drive is back, and the start of the program does the rest. Previews
                    // behind the link go, the link stays.
                    ASSERT_TRUE (away.moveFileTo (drive));
                    removeAwaitedPreviews();
                }

                EXPECT_EQ (contentsOf (drive), Contents());
                EXPECT_TRUE (link.isSymbolicLink() && link.deleteFile() && drive.deleteRecursively());
                own.deleteRecursively();
            }

    disc.deleteRecursively();
}

// The volume came with somebody's catalog, by a link, and the next archive leads that to his letters.
TEST_F (UsersFiles, StayWhenTheFolderOfAFoundVolumeLeadsToThemByNow)
{
    const auto shelf = test::temporaryFolder(), link = shelf.getChildFile ("T"), first = shelf.getChildFile ("v1"),
               volume = link.getChildFile ("LOOPS"), stick = test::temporaryFolder();
    ASSERT_TRUE (first.createDirectory() && first.createSymbolicLink (link, false) && run (kJobInstallWithCatalog, link)) << told;
    MadeForVolume ("LOOPS").forget();
    // Replaces the install's notes by the fact that the folder was found, as with a volume that
    // came with a catalog. There is then no list of files that would show what belongs to it.
    MadeForVolume::noteAsFound (volume, "LOOPS");
    write (ofUser.getChildFile ("To Anna.txt"), "a letter");
    // The link leads to media now, where a folder of the same name holds a letter. The path in the
    // catalog is still valid, but ends at his own files.
    ASSERT_TRUE (link.deleteFile() && media.createSymbolicLink (link, false));

    for (const auto kind : { kJobCopy, kJobMove })
    {
        const test::ModalAnswers answers ({ test::saying ("lead elsewhere by now:\n\n" + link.getFullPathName(), "No") });
        EXPECT_FALSE (run (kind, stick));
        EXPECT_EQ (contentsOf (stick), Contents()) << told;
        // The refused job may have dropped the note, so it is laid again for the second kind and
        // for the uninstall.
        MadeForVolume::noteAsFound (volume, "LOOPS");    // as when another edition takes its place in the catalog
    }

    giveUp();
    EXPECT_EQ (contentsOf (media), (Contents { { "LOOPS/To Anna.txt", "a letter" } }));
}

// Somebody's archive has the link to the location, and later leads it to the user's own folders. One of them is called like the disc.
TEST_F (UsersFiles, GetNoVolumeWhoseLocationLeadsToThemByNow)
{
    const auto shelf = test::temporaryFolder(), link = shelf.getChildFile ("Previews"), larger = test::temporaryFolder();
    // Lays the link anew, which works only if there is one or none to delete. The path that the
    // catalog knows stays the same, and only its end changes.
    const auto leadTo = [&] (const File& place) { return link.deleteFile() && place.createSymbolicLink (link, false); };
    const auto first = shelf.getChildFile ("v1"), there = first.getChildFile ("LOOPS");
    ASSERT_TRUE (first.createDirectory() && leadTo (first) && run (kJobInstallWithCatalog, link)) << told;

    // He has deleted all that came, and keeps a project there.
    write (there.getChildFile ("film.prproj"), "weeks");
    // He had deleted all previews, and the link is unchanged. The folder with only his project in
    // it is still the volume's place, so the install goes on.
    EXPECT_TRUE (there.getChildFile ("A.mov").deleteFile() && there.getChildFile ("B.mov").deleteFile()
                  && there.getChildFile ("More/C.mov").deleteFile() && run (kJobInstall, link)) << told;
    EXPECT_TRUE (there.getChildFile ("A.mov").existsAsFile());

    write (ofUser.getChildFile ("To Anna.txt"), "a letter");
    const auto letters = contentsOf (media);
    ASSERT_TRUE (leadTo (media));

    const auto question = link.getFullPathName() + " to ";

    // The link leads to his own folders now. Even after the question the job has to find that
    // nothing of the volume lies there, and neither place may change.
    for (const auto kind : { kJobCopy, kJobMove })
    {
        const test::ModalAnswers answers ({ test::saying (question + media.getFullPathName(), "No") });
        EXPECT_FALSE (run (kind, larger));
        EXPECT_TRUE (told.contains (" leads to " + ofUser.getFullPathName() + " now, where nothing of ")) << told;
        EXPECT_TRUE (contentsOf (media) == letters && larger.getNumberOfChildFiles (File::findFilesAndDirectories) == 0);
    }

    for (const bool isUninstalled : { false, true })
    {
        std::vector<test::ModalAnswers::Answer> asked;

        if (! isUninstalled)
            asked.push_back (test::saying (question + media.getFullPathName(), "No"));

        const test::ModalAnswers answers (asked);
        EXPECT_FALSE (run (isUninstalled ? kJobInstallWithCatalog : kJobInstall, link));
        EXPECT_TRUE (told.contains (isUninstalled ? " holds something else. Please choose another location."
                                                  : ", as links lead out of it. Please choose another location.")) << told;
        EXPECT_EQ (contentsOf (media), letters);

        // For the second round the volume is given up through the first folder, where only his
        // project is left. Then the link leads to his folders again, and a new install has to be
        // refused for its contents.
        if (! isUninstalled)
        {
            ASSERT_TRUE (leadTo (first));
            giveUp();
            EXPECT_EQ (contentsOf (first), (Contents { { "LOOPS/film.prproj", "weeks" } }));
            ASSERT_TRUE (leadTo (media));
        }
    }

    // He has taken the volume to a larger drive himself.
    ASSERT_TRUE (leadTo (first) && run (kJobInstallWithCatalog, link)) << told;
    ASSERT_TRUE (there.moveFileTo (larger.getChildFile ("LOOPS")) && leadTo (larger));
    const test::ModalAnswers answers ({ test::saying (question + larger.getFullPathName(), "Yes") });
    // He has moved the folder to the larger drive, and the link follows. Most previews are there,
    // so with his consent the missing one is added behind it.
    EXPECT_TRUE (larger.getChildFile ("LOOPS/A.mov").deleteFile() && run (kJobInstall, link)) << told;
    EXPECT_TRUE (larger.getChildFile ("LOOPS/A.mov").existsAsFile());
    giveUp();
}

// He has moved the catalog to where his own folders are, and one is called like the disc.
TEST_F (UsersFiles, MoveWithAVolumeThatCameLaterOnlyWhenAsked)
{
    // A.mov isn't replaced when the volume comes, as it was there before. With the letter it makes
    // a folder in which his and the volume's files are mixed.
    write (own.getChildFile ("A.mov"), "his own");
    write (own.getChildFile ("To Anna.txt"), "a letter");
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    const auto before = contentsOf (own);

    for (const bool isWanted : { false, true })
    {
        // The question names one of his files, so that he sees what would move. "No" leaves the
        // folder whole, and "Yes" takes all of it along.
        const test::ModalAnswers answers ({ test::saying (own.getChildFile ("To Anna.txt").getFullPathName(), isWanted ? "Yes" : "No") });
        EXPECT_EQ (run (kJobMove, media), isWanted) << told;
        EXPECT_EQ (contentsOf (isWanted ? ofUser : own), before);
        EXPECT_NE (own.exists(), isWanted);
    }

    giveUp();
}

// A folder among them is the user's, and he has deleted what the volume had brought there. Another time he had kept the others before.
TEST_F (UsersFiles, GoToTheTrashAsOneFolderWithTheVolume)
{
    for (const bool wereKept : { false, true })
    {
        // The folder More exists before the install and so isn't the volume's. In the second round
        // the previews were kept once, and the disc brings one more file.
        EXPECT_TRUE (own.getChildFile ("More").createDirectory() && run (kJobInstallWithCatalog, own.getParentDirectory())) << told;

        if (wereKept)
        {
            giveUpProduct ("LOOPS Volume", "2", false);
            write (disc.getChildFile ("Korvane3/New.mov"), "not there before");
            EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
        }

        EXPECT_TRUE (own.getChildFile ("More/C.mov").deleteFile());
        EXPECT_EQ (giveUp(), MadeForVolume::inTrash);
        // A single entry means that the volume's folder went as a whole, and not file by file. He
        // can then put it back in one step.
        EXPECT_EQ (getTrash().getChildFile ("files").getNumberOfChildFiles (File::findFilesAndDirectories), 1);
        getTrash().deleteRecursively();
    }

    disc.deleteRecursively();
}

// A client sends the user's own film back to him, on a disc that is called like the folder in which he keeps it.
TEST_F (UsersFiles, StayHisWhenADiscBringsTheSame)
{
    // His film has the same contents as the disc's and is 300 days old. The install must not count
    // it as brought only because it finds nothing to replace.
    write (own.getChildFile ("A.mov"), disc.getChildFile ("Korvane3/A.mov").loadFileAsString());
    own.getChildFile ("A.mov").setLastModificationTime (juce::Time::getCurrentTime() - juce::RelativeTime::days (300));
    const auto before = contentsOf (own);
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory()));
    EXPECT_EQ (told, "");
    EXPECT_TRUE (own.getChildFile ("B.mov").existsAsFile());
    giveUp();
    EXPECT_EQ (contentsOf (own), before);
    own.deleteRecursively();
    disc.deleteRecursively();
}

// As an install or a migration does.
static void takeIn (const File& document)
{
    // The disc's name is taken from the file name, so a document has to be called like the disc
    // that it describes. The last check makes sure that the catalog really knows the disc
    // afterwards.
    const auto disc = document.getFileNameWithoutExtension();
    EXPECT_EQ (importCatalogDocument (document), ProcedureStatus::Success);
    EXPECT_TRUE (SavedDocument::keep (disc, document, {}) && KorvaneDB::isPreviewDiscExists (disc));
}

// Its document has the name and version of the volume that the user has, and items that are called like his clips.
TEST_F (UsersFiles, StayBesideAVolumeWhoseNameAStrangerUses)
{
    const auto strange = test::temporaryFolder().getChildFile ("UpdatesXML/STRANGE.xml"), clip = own.getChildFile ("film.mov");
    const auto document = disc.getChildFile ("Korvane3/LOOPS.xml").loadFileAsString();
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    write (clip, "the user's film");
    // Another disc id, but the same volume and version, with an item called like his film. If the
    // catalog joined the two, the uninstall would take film.mov for a preview.
    write (strange, document.replace ("'LOOPS'", "'STRANGE'").replace ("id='A'", "id='film'"));
    takeIn (strange);
    EXPECT_EQ (textsOf (SqlStatement ("SELECT field1 FROM Products_Data_Table WHERE ").add (inContentsOf (ofVolume ("LOOPS Volume", "2")))),
               juce::StringArray ("A"));

    EXPECT_TRUE (run (kJobInstall, own.getParentDirectory())) << told;
    giveUp();
    EXPECT_EQ (contentsOf (own), (Contents { { "film.mov", "the user's film" } }));
    own.deleteRecursively();
    disc.deleteRecursively();
}

// Documents from elsewhere name his files for a volume that an earlier version installed.
TEST_F (UsersFiles, StayWhateverADocumentOfAStrangerCallsAVolumesOwn)
{
    const auto strange = test::temporaryFolder();
    const auto trash = getTrash();
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    // Without any notes the volume counts as installed by an earlier version. Its files are then
    // told by the names in the catalog, which is where the strange documents could come in.
    desktop::MadeFiles::forEach ([] (auto& made) { made.forget(); });
    write (own.getChildFile ("film.mov"), "the user's film");
    write (own.getChildFile ("thesis.odt"), "years");
    write (strange.getChildFile ("UpdatesXML/LETTERS.xml"),
           "<product id='Tz Fonts' version='1'><volume id='Letters' number='7' preview_discid='LETTERS'><disc id='LETTERS' number='1'>"
           "<parent id='Source'><category id='Solid'><content id='LOOPS Volume'><additionalfilenames><name value='thesis.odt'/>"
           "</additionalfilenames></content></category></parent></disc></volume></product>");
    // The attribute with the disc's name is there twice, in different case, and the document
    // declares itself a download. Neither way may add the item "film" to the bought volume.
    write (strange.getChildFile ("UpdatesXML/STRANGE.xml"),
           disc.getChildFile ("Korvane3/LOOPS.xml").loadFileAsString().replace ("version=", "IsDownloadableProduct='1' version=")
               .replace ("preview_discid='LOOPS'", "preview_discid='STRANGE' PREVIEW_DISCID='LOOPS'").replace ("id='A'", "id='film'"));

    takeIn (strange.getChildFile ("UpdatesXML/LETTERS.xml"));
    takeIn (strange.getChildFile ("UpdatesXML/STRANGE.xml"));
    giveUp();
    EXPECT_TRUE (own.getChildFile ("film.mov").existsAsFile() && own.getChildFile ("thesis.odt").existsAsFile());
    EXPECT_FALSE (own.getChildFile ("A.mov").exists());
    trash.deleteRecursively();
    own.deleteRecursively();
    disc.deleteRecursively();
}

// Any document may have named the disc before: the bought one says itself what it is.
TEST_F (UsersFiles, ComeFromTheDiscWhateverWasToldOfIt)
{
    disc.deleteRecursively();
    const auto bought = makeDisc ("TOLD"), other = test::temporaryFolder().getChildFile ("TOLD.xml");
    write (other, bought.getChildFile ("Korvane3/TOLD.xml").loadFileAsString().replace ("TOLD Volume", "Free Loops").replace ("'A'", "'x'"));
    // The catalog learns a wrong name and a wrong item for the disc TOLD before the disc itself is
    // read. The disc's own document has to win for the name, the items and the saved copy.
    takeIn (other);
    const auto found = KvAutomaticInstall::installFromDisc();
    ASSERT_EQ (found.size(), 1u);
    EXPECT_EQ (found[0].volumeName, "TOLD Volume");
    job = jobFor (bought);
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    EXPECT_EQ (textsOf (SqlStatement ("SELECT field1 FROM Products_Data_Table WHERE ").add (inContentsOf (ofVolume ("TOLD Volume", "2")))),
               juce::StringArray ("A"));
    EXPECT_TRUE (SavedDocument::placeOf ("TOLD").loadFileAsString().contains ("TOLD Volume"));
    test::ModalAnswers answers ({ watch });
    giveUpProduct ("TOLD Volume", "2", true);
    bought.deleteRecursively();
}

// A stranger's disc had the names of the bought one, and is gone. Its document said nearly the same, or had other places for it.
TEST_F (UsersFiles, AreAllListedWhateverADiscOfTheirNamesHad)
{
    const auto document = disc.getChildFile ("Korvane3/LOOPS.xml"), filters = document.getSiblingFile ("LOOPS_Filter.xml");
    // Installs what the program itself finds on the disc, and with the kind of job that it
    // chooses, so each change of the document takes the same way as for a user.
    const auto install = [&]
    {
        const auto found = KvAutomaticInstall::installFromDisc();
        job = PopulateCatalogManagerData (found.at (0), own.getParentDirectory().getFullPathName());
        return run (job.jobKind, own.getParentDirectory());
    };
    // Counts the items over all categories of the volume. The bought document has A and B, so the
    // full list is 2.
    const auto countListed = []
    {
        int listed = 0;

        for (const auto& category : PopulateCategoryInformation ("LOOPS Volume", "2", {}))
            listed += integerOf ("SELECT count (*) FROM Products_Data_Table WHERE contentIdentifier = ?", category.contentIdentifier);

        return listed;
    };
    edit (document, "<content id='A'/>", "<content id='A'/><content id='B'/>");
    EXPECT_TRUE (disc.getChildFile ("Korvane3").copyDirectoryTo (disc.getChildFile ("Elsewhere")));
    const auto bought = document.loadFileAsString();

    // Each pair turns the bought document into a nearly equal one: an item fewer, one more
    // attribute line, another folder, another line of products. The empty pair leaves it as it is.
    for (const auto& [words, others] : { std::pair ("<content id='B'/>", ""),
                                         { "<parent id='Source'>", "<peersource src='true'/><parent id='Source'>" },
                                         { "_dir='Korvane3'", "_dir='Elsewhere'" }, { "swoopets", "livewalls" }, { "", "" } })
        for (const bool isAllGone : { true, false })
        {
            SCOPED_TRACE (String (others) + (isAllGone ? "" : ", with previews that are left"));
            write (document, String (words).isEmpty() ? bought : bought.replace (words, others));
            write (filters, "<Composite_Filters/>");
            ASSERT_TRUE (install()) << told;

            // With the poorer list installed the bought document must be refused first, as its
            // items would never show up beside the others.
            if (countListed() < 2)
            {
                const auto his = document.loadFileAsString();
                write (document, bought);
                EXPECT_FALSE (install());
                EXPECT_TRUE (told.contains ("Please uninstall that first")) << told;
                write (document, his);
            }

            if (isAllGone)
                giveUp();
            else
                giveUpProduct ("LOOPS Volume", "2", false);

            write (document, bought);
            EXPECT_TRUE (filters.deleteFile());
            // The folder that one of the documents named isn't there any more. The bought disc has
            // to be installed from its own places and not from the remembered one.
            disc.getChildFile ("Elsewhere").moveFileTo (disc.getChildFile ("Gone"));
            EXPECT_TRUE (install()) << told;
            disc.getChildFile ("Gone").moveFileTo (disc.getChildFile ("Elsewhere"));
            EXPECT_EQ (countListed(), 2);
            EXPECT_EQ (getProdDetailOnVolume ("LOOPS Volume", "2").category, "Swoopets");
            EXPECT_TRUE (SavedDocument::placeOf ("LOOPS").hasIdenticalContentTo (document));
            EXPECT_FALSE (SavedDocument::filtersOf (SavedDocument::placeOf ("LOOPS")).exists());
            // The number of rows is taken after the first install of the bought one. A further
            // install must not add the items again.
            const auto items = count ("Products_Data_Table");
            giveUp();
            EXPECT_TRUE (install()) << told;
            EXPECT_EQ (count ("Products_Data_Table"), items) << "it is known by now";
            giveUp();
        }
}

// Nothing of a stranger's volume is left but what the catalog was told: of another version, with other items.
TEST_F (UsersFiles, PlayFromTheWebWhateverWasToldOfTheirVolume)
{
    const auto told = test::temporaryFolder().getChildFile ("LOOPS.xml");
    // The catalog gets another version and another item under the disc's name. The preview from
    // the web must use the disc's own document, so version 2 and item A are what counts.
    write (told, disc.getChildFile ("Korvane3/LOOPS.xml").loadFileAsString().replace ("'2'", "'9'").replace ("'A'", "'x'"));
    takeIn (told);
    const auto found = KvAutomaticInstall::installFromDisc();
    ASSERT_EQ (found.size(), 1u);
    {
        test::ModalAnswers answers ({ watch });
        EXPECT_TRUE (previewFrom (kPreviewsOnWeb, found[0]));
    }
    EXPECT_TRUE (MyProductsDB::isMyProduct ("LOOPS Volume", "2"));
    EXPECT_EQ (textsOf (SqlStatement ("SELECT field1 FROM Products_Data_Table WHERE ").add (inContentsOf (ofVolume ("LOOPS Volume", "2")))),
               juce::StringArray ("A"));
    SavedDocument::placeOf ("LOOPS").deleteFile();
    disc.deleteRecursively();
}

// A counterfeit disc has the bought one's name, and so has its volume. It came first.
TEST_F (UsersFiles, AreNotMistakenForThoseOfACounterfeitDisc)
{
    const auto document = disc.getChildFile ("Korvane3/LOOPS.xml"), trash = getTrash();
    const auto itemsInCatalog = []
    {
        return textsOf (SqlStatement ("SELECT field1 FROM Products_Data_Table WHERE ").add (inContentsOf (ofVolume ("LOOPS Volume", "2"))));
    };
    edit (document, "'A'", "'Free'");
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;

    edit (document, "'Free'", "'A'");
    // One letter inside the film changes as well, so the disc now differs from what is installed
    // in its items and in its files. Both together lead to the refusal.
    edit (disc.getChildFile ("Korvane3/A.mov"), "A", "B");
    EXPECT_FALSE (run (kJobInstall, own.getParentDirectory()));
    EXPECT_TRUE (told.contains ("Uninstall these first")) << told;
    EXPECT_EQ (itemsInCatalog(), juce::StringArray ("Free"));

    giveUpProduct ("LOOPS Volume", "2", false);    // its files stay
    // The user keeps the files of the first one, so they are his now. The new volume gets its own
    // list of items, and A.mov isn't replaced.
    EXPECT_TRUE (run (kJobInstall, own.getParentDirectory())) << told;
    EXPECT_EQ (itemsInCatalog(), juce::StringArray ("A"));
    // He moves the old film out of the way himself. Only then does the next install bring the
    // disc's own A.mov.
    EXPECT_TRUE (told.contains ("not replaced") && own.getChildFile ("A.mov").moveFileTo (own.getChildFile ("Free.mov"))) << told;
    EXPECT_TRUE (run (kJobInstall, own.getParentDirectory())) << told;
    EXPECT_TRUE (own.getChildFile ("A.mov").hasIdenticalContentTo (disc.getChildFile ("Korvane3/A.mov")));
    EXPECT_TRUE (SavedDocument::placeOf ("LOOPS").hasIdenticalContentTo (document));
    giveUp();
    EXPECT_FALSE (MyProductsDB::getMyProduct ("LOOPS Volume")) << "the counterfeit is no edition that comes back";
    trash.deleteRecursively();
    disc.deleteRecursively();
}

// He has unticked "Delete the previews also", or the catalog was lost, and he may have no disc of them any more. Another one has their
// names.
TEST_F (UsersFiles, StayHisWhoeverHasTheirNamesOnceHeHasKeptThem)
{
    const auto trash = getTrash();
    const auto onDisc = disc.getChildFile ("Korvane3/B.mov"), document = disc.getChildFile ("Korvane3/LOOPS.xml");
    const auto bought = onDisc.loadFileAsString();

    // Three ways to the same state: previews that he kept and then another volume installed or
    // aborted, and a catalog that was lost. B.mov is missing from the new disc, so nothing could
    // replace it.
    for (const auto& [isAborted, isCatalogLost] : { std::pair (false, false), { true, false }, { false, true } })
    {
        SCOPED_TRACE (isAborted);
        EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;

        if (isCatalogLost)
            EXPECT_TRUE (KorvaneDB::execute ("DELETE FROM All_Products_Table") && SavedDocument::placeOf ("LOOPS").deleteFile());
        else
            giveUpProduct ("LOOPS Volume", "2", false);

        // The item gets another name, so the disc is a different volume under the old names.
        edit (document, "'A'", "'Free'");
        EXPECT_TRUE (onDisc.deleteFile());

        if (! isAborted)
        {
            EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
            giveUp();
        }
        else
        {
            test::ModalAnswers answers ({ watch });
            job.installPath = own.getParentDirectory().getFullPathName();
            AbortInstallation (job);
        }

        EXPECT_EQ (own.getChildFile ("B.mov").loadFileAsString(), bought);
        own.deleteRecursively();
        edit (document, "'Free'", "'A'");
        write (onDisc, bought);
        trash.deleteRecursively();
    }

    // On many drives nobody may make a trash.
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory()) && trash.create()) << told;
    giveUpProduct ("LOOPS Volume", "2", false);
    {
        test::ModalAnswers answers ({ watch });
        AbortInstallation (job);
    }
    EXPECT_EQ (own.getChildFile ("B.mov").loadFileAsString(), bought);

    for (const auto& folder : { trash, own, disc })
        folder.deleteRecursively();
}

// His projects use them there, and whoever makes a disc can call its files like these.
TEST_F (UsersFiles, KeepTheirPlacesOnceHeHasKeptThem)
{
    const auto preview = disc.getChildFile ("Korvane3/A.mov"), kept = own.getChildFile ("A.mov");
    const auto bought = preview.loadFileAsString();
    const auto install = [&] { return run (kJobInstallWithCatalog, own.getParentDirectory()); };
    ASSERT_TRUE (install()) << told;
    giveUpProduct ("LOOPS Volume", "2", false);

    // The same ones are the volume's again.
    EXPECT_TRUE (install() && told.isEmpty()) << told;
    EXPECT_TRUE (giveUp().contains (MadeForVolume::inTrash) && ! own.exists());
    getTrash().deleteRecursively();

    ASSERT_TRUE (install()) << told;
    giveUpProduct ("LOOPS Volume", "2", false);
    // "X" takes the place of "A" in the film, so the disc's version differs from the kept one. The
    // kept one holds its place, and the message says which file wasn't replaced.
    write (preview, bought.replace ("A", "X"));
    EXPECT_TRUE (install() && told.contains ("not replaced") && told.contains (kept.getFullPathName())) << told;
    EXPECT_EQ (kept.loadFileAsString(), bought);
    EXPECT_FALSE (getTrash().exists());

    // The volume moves away and back. On each way the kept film goes along and is named as his, so
    // the knowledge has to survive both moves.
    for (const auto& place : { media, own.getParentDirectory() })
        EXPECT_TRUE (run (kJobMove, place) && told.endsWith ("moved along with the volume:\n"
                                                             + place.getChildFile ("LOOPS/A.mov").getFullPathName())) << told;

    EXPECT_TRUE (giveUp().contains (kept.getFileName()));
    EXPECT_EQ (kept.loadFileAsString(), bought);
    EXPECT_FALSE (own.getChildFile ("B.mov").exists());

    // Elsewhere
    write (preview, bought);
    ASSERT_TRUE (run (kJobInstallWithCatalog, media)) << told;
    giveUpProduct ("LOOPS Volume", "2", false);
    write (preview, bought.replace ("A", "X"));
    // The library has the new film now, and the other folder the kept one. A copy from here to
    // there would replace it, so it is refused.
    EXPECT_TRUE (kept.deleteFile() && install()) << told;
    EXPECT_FALSE (run (kJobCopy, media));
    EXPECT_EQ (ofUser.getChildFile ("A.mov").loadFileAsString(), bought);
    giveUp();
    getTrash().deleteRecursively();
}

// Any disc can be called like it. Where a volume has lain it comes again, whatever he has put there.
TEST_F (UsersFiles, KeepTheFolderThatHeHasMadeInTheCatalog)
{
    const auto film = own.getChildFile ("raw/film.mov");
    write (film, "wedding");
    EXPECT_FALSE (run (kJobInstallWithCatalog, own.getParentDirectory()));
    EXPECT_TRUE (told.startsWith (own.getFullPathName() + " holds something else")) << told;

    // Once the folder is free the volume comes. From then on the place is known as the volume's,
    // and it may come back there, also with his film in it.
    EXPECT_TRUE (film.deleteFile() && run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    write (film, "wedding");
    giveUp();
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    EXPECT_EQ (film.loadFileAsString(), "wedding");
    getTrash().deleteRecursively();
}

TEST_F (UsersFiles, StayWhereAVolumeComesBackToAFolderOfHisChoice)
{
    // Three kinds of his files: one with a name of its own, one saved over a preview, and one that
    // he put under a preview's name after the uninstall.
    const Contents his { { "Wedding.mov", "days" }, { "B.mov", "saved in place of a preview" }, { "More/C.mov", "later" } };
    ASSERT_TRUE (run (kJobInstallWithCatalog, media)) << told;
    write (ofUser.getChildFile ("Wedding.mov"), his.at ("Wedding.mov"));
    write (ofUser.getChildFile ("B.mov"), his.at ("B.mov"));
    giveUp();
    write (ofUser.getChildFile ("More/C.mov"), his.at ("More/C.mov"));
    ASSERT_EQ (contentsOf (ofUser), his);

    for (int i = 0; i < 2; ++i)
    {
        EXPECT_TRUE (run (kJobInstallWithCatalog, media)) << told;
        // B.mov and C.mov stand where previews would go, so they are named as not replaced.
        // Wedding.mov is in nobody's way, and must not be mentioned.
        EXPECT_TRUE (told.contains ("B.mov") && told.contains ("C.mov") && ! told.contains ("Wedding")) << told;
        EXPECT_EQ (ofUser.getChildFile ("A.mov").loadFileAsString(), disc.getChildFile ("Korvane3/A.mov").loadFileAsString());
        giveUp();
        EXPECT_EQ (contentsOf (ofUser), his);
    }

    getTrash().deleteRecursively();
}

// As one is that was copied from a disc.
TEST_F (UsersFiles, GoToTheTrashOutOfAProtectedFolder)
{
    const auto trash = getTrash();
    EXPECT_TRUE (run (kJobInstallWithCatalog, media)) << told;

    // Without the right to write, nothing in these folders can be renamed or deleted. The inner
    // folder is changed first, while the outer one is still open.
    for (const auto& folder : { ofUser.getChildFile ("More"), ofUser })
        EXPECT_EQ (chmod (folder.getFullPathName().toRawUTF8(), 0555), 0);

    {
        // Root isn't bound by such rights, so the uninstall runs without them for the length of
        // this block.
        const test::WithoutPrivileges asUser;
        EXPECT_EQ (giveUp(), MadeForVolume::inTrash);
    }

    EXPECT_TRUE (trash.getChildFile ("files/LOOPS/More/C.mov").existsAsFile());
    EXPECT_FALSE (ofUser.exists());
    trash.deleteRecursively();
    disc.deleteRecursively();
}

// Among previews that people share it is mostly a colleague's.
TEST_F (UsersFiles, StayInAFolderThatNobodyElseCanLookInto)
{
    const auto closed = ofUser.getChildFile ("Bea"), film = closed.getChildFile ("cut.mov"),
               scratched = disc.getChildFile ("Korvane3/Extra");
    // A folder on the disc that can't be read must not stop the install. It is left out and named,
    // so that he knows what is lacking.
    EXPECT_TRUE (scratched.createDirectory() && chmod (scratched.getFullPathName().toRawUTF8(), 0) == 0);

    {
        const test::WithoutPrivileges asUser;
        EXPECT_TRUE (run (kJobInstallWithCatalog, media));
        EXPECT_TRUE (told.contains ("could not be read and are not installed:\n" + scratched.getFullPathName())) << told;
    }

    write (film, "hers");
    EXPECT_EQ (chmod (closed.getFullPathName().toRawUTF8(), 0), 0);

    {
        const test::WithoutPrivileges asUser;
        const auto said = giveUp();
        // The closed folder can't be looked into, so nobody can tell whether it is empty. It
        // counts as holding files, and the volume's folder stays.
        EXPECT_TRUE (said.contains ("still files in " + ofUser.getFullPathName())) << said;
    }

    EXPECT_EQ (contentsOf (media), (Contents { { "LOOPS/Bea/cut.mov", "hers" } }));
    EXPECT_TRUE (ofUser.deleteRecursively() && run (kJobInstallWithCatalog, media)) << told;
    write (film, "hers");
    EXPECT_EQ (chmod (closed.getFullPathName().toRawUTF8(), 0), 0);

    {
        const test::WithoutPrivileges asUser;
        EXPECT_TRUE (run (kJobCopy, own.getParentDirectory())) << told;
        // The copy can't take the closed folder along and names only it. All else has arrived, so
        // nothing more may be listed.
        EXPECT_EQ (told, "These files are only in " + ofUser.getFullPathName() + ":\nBea");
    }

    EXPECT_FALSE (own.getChildFile ("Bea").exists());
    own.deleteRecursively();
    disc.deleteRecursively();
}

// Textures lie in a folder that is called like their volume, whichever disc it came from.
TEST_F (UsersFiles, StayHisWhenAnotherDiscBringsTexturesOfThatName)
{
    const auto trash = getTrash(), folder = textureFolderOf ("Gala");
    // Makes a disc whose volume is called Gala, whatever the disc is called. Its textures lie in
    // the folder Standard, which is filled with a copy of its films.
    const auto discOf = [] (const String& id)
    {
        const auto made = makeDisc (id, "Grainbench");
        edit (made.getChildFile ("Korvane3/" + id + ".xml"), id + " Volume", "Gala");
        EXPECT_TRUE (made.getChildFile ("Korvane3").copyDirectoryTo (made.getChildFile ("Standard")));
        return made;
    };
    const auto bought = discOf ("BOUGHT"), strange = discOf ("STRANGE");
    EXPECT_TRUE (strange.getChildFile ("Standard/B.mov").deleteFile());
    job = jobFor (bought);
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    // The first one's textures are kept, and the second disc, which lacks B.mov, comes into the
    // same folder. Its uninstall takes what it has brought itself.
    giveUpProduct ("Gala", "2", false);
    job = jobFor (strange);
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    test::ModalAnswers answers ({ watch, watch });
    giveUpProduct ("Gala", "2", true);
    EXPECT_EQ (contentsOf (folder).size(), 1u) << "he has kept what only the first one had";
    EXPECT_TRUE (folder.getChildFile ("B.mov").existsAsFile() && folder.deleteRecursively());

    // The catalog doesn't name the folder of textures, and he may have moved their library himself.
    EXPECT_TRUE (run (kJobInstall, own.getParentDirectory())) << told;
    write (folder.getChildFile ("Mine.tzTexture"), "his");
    // His own texture lies in the folder, which the catalog doesn't name for such volumes. The
    // message still has to say where it is.
    EXPECT_TRUE (giveUpProduct ("Gala", "2", true).joinIntoString ({}).contains ("still files in " + folder.getFullPathName()));
    folder.deleteRecursively();

    for (const auto& place : { trash, bought, strange, disc })
        place.deleteRecursively();
}

// All volumes share one folder of textures for fonts, and any disc can have names that are there.
TEST_F (UsersFiles, StayInTheSharedFolderWhateverAnotherDiscBrings)
{
    const auto trash = getTrash(), texture = getStandardTextureFolder().getChildFile ("Rare Oak.tzTexture");
    const auto install = [&] (const String& id, const String& contents)
    {
        const auto made = makeDisc (id, "Textures");
        write (made.getChildFile ("Extras/Rare Oak.tzTexture"), contents);
        EXPECT_TRUE (made.getChildFile ("Korvane3").copyDirectoryTo (made.getChildFile ("Low")));
        auto volume = jobFor (made), part = volume;
        // A second job of the same disc carries its extras into the shared folder, so the two are
        // run together, as an install with several parts does.
        part.productRecord.installationType = kInstallPreviewFolder;
        part.productRecord.catalogFolder = "Extras";
        part.installPath = texture.getParentDirectory().getFullPathName();
        CatalogThread installer;
        installer.populateDataList ({ &volume, &part });
        installer.run();
        EXPECT_TRUE (part.completed) << installer.getNotice();
        made.deleteRecursively();
        return installer.getNotice();
    };

    EXPECT_EQ (install ("BOUGHT", "bought"), "");
    // Another disc has a texture of the same name. The bought one stays, and he is told. The disc
    // that brought it may renew it, as the next install shows.
    EXPECT_TRUE (install ("STRANGE", "a stranger's").contains (texture.getFullPathName()));
    EXPECT_EQ (texture.loadFileAsString(), "bought");
    EXPECT_FALSE (trash.exists());
    install ("BOUGHT", "bought, and better");
    EXPECT_EQ (texture.loadFileAsString(), "bought, and better");

    test::ModalAnswers answers ({ watch, watch });
    giveUpProduct ("BOUGHT Volume", "2", true);
    giveUpProduct ("STRANGE Volume", "2", true);
    texture.deleteFile();
    trash.deleteRecursively();
    disc.deleteRecursively();
}

// Texts take these textures for those of a new edition, and anybody can call a package like one.
TEST_F (UsersFiles, AreSaidToLookDifferentWithTheTexturesOfAnotherPackage)
{
    const auto texture = getStandardTextureFolder().getChildFile ("Birch.tzTexture"), first = media.getChildFile ("Woodland.tzd");
    // Writes a package with the given id and picture directly into the standard folder, as if it
    // had just been brought.
    const auto paint = [&] (const char* id, const char* contents)
    {
        PackageWriter package (id);
        package.add ("birch.png", QFFContentType::source, { contents, std::strlen (contents) });
        EXPECT_TRUE (package.write (texture));
    };
    paint ("id of Birch", "birch");
    {
        // Notes the texture for the first package and removes it again. That leaves the knowledge
        // of which textures Woodland had, which the question below needs.
        BroughtFiles brought (first);
        brought.add (texture);
        brought.keep();
        EXPECT_TRUE (brought.removeAll() && ! texture.exists());
    }

    // Only one case tells: a package that looks like the next edition, with a known id and another
    // picture. The same picture, a new id or a package of another name gives no reason.
    for (const auto& [package, id, contents, isTold] : { std::tuple ("Woodland 2.tzd", "id of Birch", "rust", true),
                                                         { "Woodland 2.tzd", "id of Birch", "birch", false },
                                                         { "Woodland 2.tzd", "id of Pine", "pine", false },
                                                         { "Harbour.tzd", "id of Birch", "rust", false },
                                                         { "Woodland.tzd", "id of Birch", "rust", false } })    // was asked about before
    {
        paint (id, contents);
        EXPECT_EQ (FormerTextures::tellFollowed (package, { texture }).isNotEmpty(), isTold) << package << ": " << id << ", " << contents;
    }

    texture.deleteFile();
    disc.deleteRecursively();
}

// After an uninstall they are still in the copy, as no install has put them there.
// The disc of a collection has them for all of its fonts, and they are copied with the first one.
TEST_F (UsersFiles, KeepTheTexturesOfACollectionWhenItsFirstFontGoes)
{
    const auto texture = getStandardTextureFolder().getChildFile ("Rare Oak.tzTexture"), collection = disc.getSiblingFile ("FONTS_C01");
    const auto makeTexture = [] (const File& file, const String& contents)
    {
        PackageWriter package ("id of Rare Oak");
        package.add ("oak.png", QFFContentType::source, { contents.toRawUTF8(), contents.getNumBytesAsUTF8() });
        EXPECT_TRUE (package.write (file));
    };
    makeTexture (collection.getChildFile ("Korvane3/Textures/Rare Oak.tzTexture"), "bought");
    const juce::MD5 bought (collection.getChildFile ("Korvane3/Textures/Rare Oak.tzTexture"));
    std::vector<CatalogManagerData> jobs;

    for (const String id : { "FONT_ONE", "FONT_TWO" })
    {
        const auto font = makeDisc (id, "Tz Fonts");
        // Both jobs name the collection's disc as the one on which they lie, so their documents
        // and previews are moved there and the discs of the fonts are removed.
        jobs.push_back (jobFor (font));
        jobs.back().productRecord.libraryDiscId = "FONTS_C01";
        EXPECT_TRUE (font.getChildFile ("Korvane3/" + id + ".xml").moveFileTo (collection.getChildFile ("Korvane3/" + id + ".xml")));
        EXPECT_TRUE (font.getChildFile ("Korvane3").copyDirectoryTo (collection.getChildFile ("Korvane3/" + id + "/Previews")));
        font.deleteRecursively();
    }

    CatalogThread installer;
    installer.populateDataList ({ &jobs[0], &jobs[1] });
    installer.run();
    EXPECT_TRUE (jobs[1].completed) << installer.getNotice();
    test::ModalAnswers answers ({ watch, watch, watch });
    // The texture was copied with the first font. The second still needs it, so it has to survive
    // the uninstall of the first, which the checksums below show.
    giveUpProduct ("FONT_ONE Volume", "2", true);

    // One stranger brings a texture for fonts, the other one for a volume of textures. Neither may
    // replace the bought one, though the second has a folder of its own for it.
    for (const auto& [id, line, folder] : { std::tuple ("STRANGE", "Tz Fonts", "Textures"), { "LOOKS", "Grainbench", "Standard" } })
    {
        const auto strange = makeDisc (id, line);
        EXPECT_TRUE (strange.getChildFile ("Korvane3").copyDirectoryTo (strange.getChildFile (folder)));
        makeTexture (strange.getChildFile (folder).getChildFile (texture.getFileName()), "a stranger's");
        auto other = jobFor (strange);
        EXPECT_TRUE (Install::run (other));
        EXPECT_TRUE (juce::MD5 (texture) == bought) << id;
        strange.deleteRecursively();
    }

    EXPECT_TRUE (textureFolderOf ("LOOKS Volume").getChildFile (texture.getFileName()).existsAsFile());

    for (auto* volume : { "FONT_TWO Volume", "STRANGE Volume", "LOOKS Volume" })
        giveUpProduct (volume, "2", true);

    for (const auto& left : { collection, texture, getTrash() })
        left.deleteRecursively();
}

// Texts find them by their ids.
TEST_F (UsersFiles, HaveTheTexturesOfTheirFontsWhateverAnotherDiscCallsItsOwn)
{
    const auto texture = getStandardTextureFolder().getChildFile ("Rare Oak.tzTexture");

    // BOUGHT comes twice, so that the second install meets its own texture again. It must find it
    // by its id, and not lay a third one.
    for (const String id : { "STRANGE", "BOUGHT", "BOUGHT" })
    {
        const auto made = makeDisc (id, "Tz Fonts");
        EXPECT_TRUE (PackageWriter ("id of " + id).write (made.getChildFile ("Textures/Rare Oak.tzTexture")));
        auto volume = jobFor (made);
        EXPECT_TRUE (Install::run (volume));
        made.deleteRecursively();
    }

    std::set<String> ids;

    // Both discs call their texture alike, so one has to get another file name. All names with
    // that beginning are read, and each id may turn up only once.
    for (const auto& file : texture.getParentDirectory().findChildFiles (File::findFiles, false, "Rare Oak*"))
    {
        EXPECT_TRUE (ids.insert (TextureImporter (file).GetUniqueIdForTzX()).second) << file.getFileName();
        file.deleteFile();
    }

    EXPECT_EQ (ids, (std::set<String> { "id of BOUGHT", "id of STRANGE" }));
    test::ModalAnswers answers ({ watch, watch });
    giveUpProduct ("BOUGHT Volume", "2", true);
    giveUpProduct ("STRANGE Volume", "2", true);
    disc.deleteRecursively();
}

// Texts name it by its place, and looks of volumes by its id.
TEST_F (UsersFiles, KeepATextureOfAFontThatIsGoneBesideAnotherOfItsId)
{
    // The second place is the one that a texture of the disc STRANGE gets when the usual name is
    // taken.
    const auto texture = getStandardTextureFolder().getChildFile ("Rare Oak.tzTexture"), other = besideOther (texture, "STRANGE");
    const auto findShown = [] { return File (K4LibraryManager::textures().GetFileWithUniqueId ("id of Rare Oak")); };

    for (const String id : { "BOUGHT", "STRANGE" })
    {
        const auto made = makeDisc (id, "Tz Fonts");
        PackageWriter package ("id of Rare Oak");
        package.add ("oak.png", QFFContentType::source, { id.toRawUTF8(), id.getNumBytesAsUTF8() });
        EXPECT_TRUE (package.write (made.getChildFile ("Textures/Rare Oak.tzTexture")));
        auto volume = jobFor (made);
        EXPECT_TRUE (Install::run (volume));
        made.deleteRecursively();

        // The first font goes, but its previews are kept. Its texture therefore holds its place
        // when the second font brings one with the same id.
        if (id == "BOUGHT")
            giveUpProduct ("BOUGHT Volume", "2", false);
    }

    EXPECT_TRUE (texture.existsAsFile());
    // While the second font is there, its own texture is the one that the id finds. After its
    // uninstall the id leads back to the kept one.
    EXPECT_EQ (findShown(), other);
    test::ModalAnswers answers ({ watch });
    giveUpProduct ("STRANGE Volume", "2", true);
    EXPECT_EQ (findShown(), texture);

    for (const auto& left : { texture, other })
        left.deleteFile();

    getTrash().deleteRecursively();
    disc.deleteRecursively();
}

TEST_F (UsersFiles, StayAmongTexturesThatComeAgainToAnOwnCopyOfTheirLibrary)
{
    const auto usual = getTextureFolder(), copy = media.getChildFile ("Textures");
    // The path of the textures is a setting that outlives the test, so it is put back even when
    // the test ends early.
    const juce::ScopeGuard restored { [&] { Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual.getFullPathName()); } };
    const auto textures = makeDisc ("PAPERS", "Grainbench");
    EXPECT_TRUE (textures.getChildFile ("Korvane3").copyDirectoryTo (textures.getChildFile ("Standard")));
    job = jobFor (textures);
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    EXPECT_TRUE (usual.copyDirectoryTo (copy));
    // From here on the library is his own copy. The notes name the files of the first one, and in
    // the copy he has changed one, added one and deleted one.
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, copy.getFullPathName());
    const auto folder = textureFolderOf ("PAPERS Volume");
    write (folder.getChildFile ("A.mov"), "painted over");
    write (folder.getChildFile ("Mine.tzTexture"), "his");
    EXPECT_TRUE (folder.getChildFile ("B.mov").deleteFile());

    // Two rounds show that it doesn't wear off: what he painted over and added stays each time,
    // and only the deleted B.mov comes again.
    for (int i = 0; i < 2; ++i)
    {
        test::ModalAnswers answers ({ watch });
        EXPECT_TRUE (giveUpProduct ("PAPERS Volume", "2", true).joinIntoString ({}).contains (folder.getFullPathName()));
        EXPECT_TRUE (run (kJobInstall, own.getParentDirectory())) << told;
        EXPECT_TRUE (told.contains (folder.getChildFile ("A.mov").getFullPathName())) << told;
        EXPECT_EQ (folder.getChildFile ("A.mov").loadFileAsString(), "painted over");
        EXPECT_EQ (folder.getChildFile ("Mine.tzTexture").loadFileAsString(), "his");
        EXPECT_TRUE (folder.getChildFile ("B.mov").existsAsFile());
    }

    textures.deleteRecursively();
    usual.deleteRecursively();
    disc.deleteRecursively();
}

TEST_F (UsersFiles, StayWithTheTexturesThatHeHasInstalledAgainSinceTheirLibraryWasAway)
{
    const auto usual = getTextureFolder(), library = media.getChildFile ("stick/Textures"), away = media.getChildFile ("away");
    const juce::ScopeGuard restored { [&] { Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual.getFullPathName()); } };
    const auto textures = makeDisc ("PAPERS", "Grainbench");
    EXPECT_TRUE (textures.getChildFile ("Korvane3").copyDirectoryTo (textures.getChildFile ("Standard")));
    // Textures that make way can't go to a trash, as a plain file has its place.
    EXPECT_TRUE (library.createDirectory() && getTrash().create());
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, library.getFullPathName());

    for (const bool isInstalledAgain : { false, true })
    {
        job = jobFor (textures);
        EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
        // The whole stick goes, so the uninstall can't reach the textures and has to promise to
        // remove them later.
        ASSERT_TRUE (library.getParentDirectory().moveFileTo (away));
        test::ModalAnswers answers ({ watch });
        const auto said = giveUpProduct ("PAPERS Volume", "2", true).joinIntoString ({});
        EXPECT_TRUE (said.contains ("when the program starts with that drive")) << said;
        ASSERT_TRUE (away.moveFileTo (library.getParentDirectory()));
        // In the second round he has installed them again before the promise is kept. They are in
        // use then, and must stay, while in the first round they go.
        EXPECT_TRUE (! isInstalledAgain || run (kJobInstall, own.getParentDirectory())) << told;
        removeAwaitedPreviews();
        EXPECT_EQ (textureFolderOf ("PAPERS Volume").getChildFile ("A.mov").existsAsFile(), isInstalledAgain);
    }

    for (const auto& left : { textures, getTrash(), disc })
        left.deleteRecursively();
}

// Mostly a backup. Texts would look for the textures in vain once the other one is back.
TEST_F (UsersFiles, GetNoTexturesOnADriveThatOnlyHasTheNameOfTheLibrarys)
{
    const auto usual = getTextureFolder();
    const juce::ScopeGuard restored { [&] { Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual.getFullPathName()); } };
    test::NamedDrive drive ("DATA");
    const auto library = drive.folder.getChildFile ("Textures");

    if (! drive.canBeMade)
        GTEST_SKIP() << "No drives can be made here.";

    const auto textures = makeDisc ("PAPERS", "Grainbench");
    EXPECT_TRUE (textures.getChildFile ("Korvane3").copyDirectoryTo (textures.getChildFile ("Standard")));
    ASSERT_TRUE (library.createDirectory() && Utilities::WritePathsToPreferences (Utilities::kTexturePath, library.getFullPathName()));
    // Exchanges the drive for another one of the same name. The path of the library is valid
    // there, too, so only the identity of the drive can stop the install.
    drive.exchange();
    job = jobFor (textures);
    EXPECT_FALSE (run (kJobInstallWithCatalog, own.getParentDirectory()));
    EXPECT_TRUE (told.contains ("Another drive of that name is connected")) << told;
    EXPECT_TRUE (contentsOf (library).empty());

    // With the right drive back the same job works, which shows that the refusal came from the
    // drive and not from the disc.
    drive.exchange (drive.first);
    job = jobFor (textures);
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    EXPECT_FALSE (contentsOf (library).empty());
    test::ModalAnswers answers ({ watch });
    giveUpProduct ("PAPERS Volume", "2", true);
    textures.deleteRecursively();
    disc.deleteRecursively();
}

// A collection has one volume that the user can't install beside what he has.
TEST_F (UsersFiles, DontKeepOtherVolumesFromBeingInstalled)
{
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    const auto strange = makeDisc ("STRANGE"), more = makeDisc ("MORE");
    edit (strange.getChildFile ("Korvane3/STRANGE.xml"), "STRANGE Volume", "LOOPS Volume");
    edit (strange.getChildFile ("Korvane3/STRANGE.xml"), "'A'", "'Free'");
    auto refused = jobFor (strange), part = refused, other = jobFor (more);
    // The second job is a part of the refused volume and aims at the folder of the installed one.
    // It has to fail with its volume, or else it would mix its files in there.
    part.productRecord.installationType = kInstallPreviewFolder;    // which would come among the files of the first one
    part.productRecord.catalogFolder = "Korvane3";
    part.installPath = own.getFullPathName();
    const auto before = contentsOf (own);
    CatalogThread installer;
    // Three jobs in one run: the refused volume, its part and another volume. The refusal must not
    // end the run before the third one.
    installer.populateDataList ({ &refused, &part, &other });
    installer.run();
    EXPECT_TRUE (installer.getNotice().contains ("you have another volume of that name")) << installer.getNotice();
    EXPECT_FALSE (refused.completed || part.completed);
    EXPECT_TRUE (other.completed);
    EXPECT_EQ (contentsOf (own), before);
    test::ModalAnswers answers ({ watch, watch });
    giveUpProduct ("MORE Volume", "2", true);
    giveUpProduct ("LOOPS Volume", "2", true);

    for (const auto& folder : { strange, more, disc })
        folder.deleteRecursively();
}

// The catalog has lost it, and only its document and the previews are there.
TEST_F (UsersFiles, DontJoinTemplatesThatAreCalledLikeTheirDisc)
{
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    KorvaneDB::execute ("DELETE FROM All_Products_Table WHERE previewDiscId = 'LOOPS'");
    // The previews and the saved document together are enough to tell that a volume has this
    // place. Once the previews are gone the document alone doesn't count.
    EXPECT_EQ (findVolumeInPlaceOf ({ .packageKey = "LOOPS" }), "LOOPS Volume");
    EXPECT_TRUE (MadeForVolume ("LOOPS").remove());
    EXPECT_EQ (findVolumeInPlaceOf ({ .packageKey = "LOOPS" }), "") << "a stranger may have told of it";
    SavedDocument::placeOf ("LOOPS").deleteFile();
    disc.deleteRecursively();
}

// Whoever makes a disc or a catalog can use the names of a bought one, and the user may have no disc of that.
TEST_F (UsersFiles, GoToTheTrashWhateverTakesTheirPlace)
{
    const auto trash = getTrash();
    const auto preview = disc.getChildFile ("Korvane3/A.mov"), kept = trash.getChildFile ("files/A.mov");
    const auto document = findCatalogDocument (disc, "LOOPS").loadFileAsString(), bought = preview.loadFileAsString();
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;

    // Without the document the program has no list that would say what differs, so it has to
    // compare the film itself.
    findCatalogDocument (disc, "LOOPS").deleteFile();    // which would tell what the disc holds
    write (preview, "a stranger's");
    EXPECT_TRUE (run (kJobInstall, own.getParentDirectory())) << told;
    EXPECT_EQ (kept.loadFileAsString(), bought);
    EXPECT_TRUE (told.contains ("are in the trash")) << told;
    trash.deleteRecursively();

    giveUpProduct ("LOOPS Volume", "2", false);    // he keeps the previews
    const auto another = media.getChildFile ("catalog/LOOPS/A.mov");
    // The survey needs a folder with a preview, but its contents don't matter yet. They are
    // written for each round of the loop.
    write (another, {});
    write (media.getChildFile ("catalog/UpdatesXML/LOOPS.xml"), document);
    TzThreadWithProgressWindow window;
    MigrateInfoThread survey ({ kMigrateFromFolder, media.getChildFile ("catalog").getFullPathName() }, window);
    survey.run();
    const auto left = contentsOf (own);

    // The first contents differ from the kept film, so nothing is migrated. The second are the
    // same as the ones in the library, so the volume counts, and still no file may change.
    for (const auto& [contents, volumes] : { std::pair ("another stranger's", 0), { "a stranger's", 1 } })
    {
        write (another, contents);
        MigrateThread migration (survey.found, own.getParentDirectory(), window);
        migration.run();
        EXPECT_EQ (migration.migrated, volumes);
        EXPECT_EQ (contentsOf (own), left);
    }

    giveUp();
    // He had kept these previews before the migration. So they stay his, and the uninstall neither
    // removes them nor fills the trash.
    EXPECT_EQ (contentsOf (own), left);
    EXPECT_FALSE (trash.exists());
    trash.deleteRecursively();
    own.deleteRecursively();
    disc.deleteRecursively();
}

// The list that came with it says that a volume lies there.
TEST_F (UsersFiles, StayInAFolderThatACarriedCatalogNamedBefore)
{
    // The folder of the catalog is emptied first, as the search looks at all that lies there, and
    // leftovers of other tests would come back as volumes.
    emptyCatalogFolder();
    const auto tour = installed ("TOUR");
    write (installed ("UpdatesXML/TOUR.xml"), disc.getChildFile ("Korvane3/LOOPS.xml").loadFileAsString().replace ("'LOOPS'", "'TOUR'"));
    // The list claims that the volume TOUR was installed in that folder, though no preview lies
    // there. The volume comes back into the catalog by this claim.
    write (installed ("UpdatesXML/Volumes.list"), "<volumes><volume disc='TOUR' state='1' option='1' folder='" + tour.getFullPathName()
                                                      + "'/></volumes>");
    {
        test::ModalAnswers answers ({ watch });
        checkAndUpdateIfProductNeedToRestore();
    }

    ASSERT_TRUE (MyProductsDB::isMyProduct ("LOOPS Volume", "2"));
    const auto film = tour.getChildFile ("A.mov");
    // His film comes later and has the name of a preview. The uninstall finds a folder that the
    // list named and a name that the document knows, and must still leave it.
    write (film, "the user's film");
    giveUp();
    EXPECT_EQ (film.loadFileAsString(), "the user's film");
    emptyCatalogFolder();
    disc.deleteRecursively();
}

// Several people may write into the catalog folder, and whoever had the stick on which it lies.
TEST_F (UsersFiles, StayWhatTheyAreWhateverIsPutIntoTheCatalogFolder)
{
    emptyCatalogFolder();
    ASSERT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    const auto document = findCatalogDocument (disc, "LOOPS").loadFileAsString();

    SavedOwnership::save();

    // LISTED is claimed by the list of volumes, STRAY has only a folder and a document, and SMALL
    // has a name that differs in case. All say version 99, which would win by number.
    for (auto* name : { "LISTED", "STRAY", "SMALL" })
    {
        write (installed (name).getChildFile ("A.mov"), "a stranger's");
        write (installed ("UpdatesXML").getChildFile (String (name) + ".xml"),
               document.replace ("'LOOPS'", String (name).quoted ('\'')).replace ("version='2'", "version='99'"));
    }

    edit (installed ("UpdatesXML/SMALL.xml"), "LOOPS Volume", "loops volume");

    write (installed ("UpdatesXML/Volumes.list"), "<volumes><volume disc='LISTED' state='1' option='1' folder='"
                                                      + installed ("LISTED").getFullPathName() + "'/></volumes>");

    for (const bool isCatalogLost : { false, true })
    {
        SCOPED_TRACE (isCatalogLost);
        // The bound value is the whole condition: with false no row is deleted, and with true all
        // are. So the same check runs with the catalog intact and lost.
        KorvaneDB::execute ("DELETE FROM All_Products_Table WHERE ?", isCatalogLost);
        // The vector holds one answer or none. With the catalog intact nothing needs to come back,
        // and so no window may appear.
        test::ModalAnswers answers (std::vector<test::ModalAnswers::Answer> (isCatalogLost ? 1 : 0, watch));    // for what comes back
        checkAndUpdateIfProductNeedToRestore();
        EXPECT_EQ (MyProductsDB::getMyProduct ("LOOPS Volume")->catalogFolder, own.getFullPathName());
        EXPECT_EQ (textsOf ("SELECT previewDiscId FROM All_Products_Table").joinIntoString (" "), "LOOPS");
    }

    giveUp();
    emptyCatalogFolder();
    disc.deleteRecursively();
}

// The letters of a downloaded font lie in a folder of its name, like a volume in that of its disc.
TEST_F (UsersFiles, StayWithADownloadedFontWhateverDocumentNamesItsFolder)
{
    emptyCatalogFolder();
    addRow ("Tz_Download_Contents", { { "itemId", "A" }, { "qff_file_name", "Sea.tzd" }, { "VID", "Harbour" }, { "Version", "1" },
                                      { "PID", (int) kTzFonts }, { "isInstalled", 1 } });
    write (installed ("Harbour/A.mov"), "letters");
    const auto document = findCatalogDocument (disc, "LOOPS").loadFileAsString();
    // The document calls its disc like the folder of the font. The search must not take the
    // letters there for the previews of a volume.
    write (installed ("UpdatesXML/Harbour.xml"), document.replace ("'LOOPS'", "'Harbour'"));
    checkAndUpdateIfProductNeedToRestore();
    EXPECT_FALSE (MyProductsDB::isMyProduct ("LOOPS Volume", "2"));
    emptyCatalogFolder();
    disc.deleteRecursively();
}

// Without filters these are no volume of the catalog, but both would lie in one folder, and go together.
TEST_F (UsersFiles, DontComeIntoTemplatesThatAreCalledLikeTheirDisc)
{
    const auto description = own.getChildFile ("TzProject.xml");
    addRow ("Tz_Download_Contents", { { "itemId", "A" }, { "qff_file_name", "LOOPS.tzproject" } });
    write (description, "<TzProject/>");
    // The folder is known under the name LOOPS, as the templates have it, too. The note alone
    // doesn't make it a place for the disc's volume.
    MadeForVolume ("LOOPS").add (description);
    EXPECT_FALSE (run (kJobInstallWithCatalog, own.getParentDirectory()));
    EXPECT_TRUE (told.contains ("its disc is called like that of \"LOOPS.tzproject\"")) << told;
    EXPECT_EQ (contentsOf (own), (Contents { { "TzProject.xml", "<TzProject/>" } }));

    // Now the templates have an entry in the catalog with the same volume and disc name. The
    // install has to be refused all the same, and not go on as a renewal.
    addRow ("All_Products_Table", { { "productIdentifier", 4 }, { "volumeName", "LOOPS Volume" }, { "version", "2" },
                                    { "previewDiscId", "LOOPS" }, { "productInfo", 1 } });    // theirs, with filters
    EXPECT_FALSE (run (kJobInstallWithCatalog, own.getParentDirectory()));
    EXPECT_EQ (contentsOf (own), (Contents { { "TzProject.xml", "<TzProject/>" } }));
    MadeForVolume ("LOOPS").remove();
    own.deleteRecursively();
    disc.deleteRecursively();
}

// The catalog knows a stranger's volume that says it belongs to the collection on this disc.
TEST_F (Install, ADiscIsAVolumeWhateverAnotherOneSaysOfIt)
{
    const auto disc = makeDisc ("LOOPS");
    // The row makes LOOPS the master disc of a collection. The disc's own document describes a
    // plain volume, and that has to decide.
    addRow ("Master_disc_info", { { "productIdentifier", 4 }, { "masterLableName", "X" }, { "masterDiscId", "LOOPS" },
                                  { "previewDiscId", "STRANGE" } });
    const auto found = KvAutomaticInstall::installFromDisc();
    ASSERT_EQ (found.size(), 1u);
    EXPECT_FALSE (found[0].hasMasterDisc);
    auto job = PopulateCatalogManagerData (found[0], Utilities::getDefaultKorvane3CatalogPath());
    EXPECT_TRUE (run (job));
    EXPECT_TRUE (MyProductsDB::isMyProduct ("LOOPS Volume", "2"));
    installed ("LOOPS").deleteRecursively();
    disc.deleteRecursively();
}

TEST_F (Install, PicturesOfALineStayAsItsFirstVolumeBroughtThem)
{
    // The volumes have the number 2.
    const struct { const char *line, *picture, *expected; } cases[]
    {
        { "Strumvault", "line.jpg", "FIRST" },
        { "Strumvault", "svt_30_sml_select.jpg", "FIRST" },
        { "Noisewell", "general_sml_select@3x.jpg", "FIRST" },
        { "Layerhum", "lhm_new_30_sml_select.jpg", "FIRST" },
        { "Layerhum", "lhm_world2_30_sml_select.jpg", "" },    // for the songs of another volume
        { "Layerhum", "lhm_2_30_sml_select.jpg", "FIRST" },
        { "Layerhum", "lhm_25_30_sml_select.jpg", "" },
        { "Tunecrate", "Tunecrate_25_Main.jpg", "" },
        { "Snapreel", "02 Loops 12.tpk", "FIRST" }
    };

    // Pictures of a line lie in a folder shared by all its volumes, so those of other tests have
    // to go before the first disc comes.
    for (const auto& c : cases)
        shared (c.line).deleteRecursively();

    KvDataModel::getInstance()->SetPreviewsTypeToInstall (0);    // songs without their layers

    for (const String line : { "Strumvault", "Noisewell", "Layerhum", "Tunecrate", "Snapreel" })
        for (const String id : { "FIRST", "SECOND" })
        {
            const auto disc = makeDisc (id + line, line);
            // Each disc writes its own id into its pictures. The text found at the end then tells
            // from which disc a picture came.
            write (disc.getChildFile ("Korvane3/" + id + ".jpg"), id);
            write (disc.getChildFile ("Korvane3/Merged Previews/A.mp3"), "song");

            for (const auto& c : cases)
                if (c.line == line)
                    write (disc.getChildFile ("Korvane3").getChildFile (c.picture), id);

            auto job = jobFor (disc);
            CatalogThread installer;
            installer.populateDataList ({ &job });
            installer.run();
            EXPECT_TRUE (job.completed) << line << installer.getNotice();
            // The picture that is called like the volume comes for each line but one, so the
            // shared folder isn't simply closed to the second disc.
            EXPECT_EQ (shared (line + "/" + id + ".jpg").existsAsFile(), line != "Snapreel") << line;
            disc.deleteRecursively();
        }

    for (const auto& c : cases)
        EXPECT_EQ (shared (c.line).getChildFile (c.picture).loadFileAsString(), c.expected) << c.picture;
}

TEST_F (Install, PicturesOfALineMakeWayOnceAllDiscsThatBroughtThemHaveGone)
{
    KvDataModel::getInstance()->SetPreviewsTypeToInstall (0);    // songs without their layers

    for (const auto& [line, name] : { std::pair ("Layerhum", "lhm_new_30_sml_select.jpg"), { "Strumvault", "svt_30_sml_select.jpg" } })
    {
        const auto picture = shared (line).getChildFile (name);
        shared (line).deleteRecursively();

        // With an empty text the disc brings no picture of the line. The contents are otherwise
        // what decides whether two discs brought the same one.
        const auto install = [&, l = line, n = name] (const String& id, const String& contents)
        {
            const auto disc = makeDisc (id, l);
            write (disc.getChildFile ("Korvane3/Merged Previews/A.mp3"), "song");

            if (contents.isNotEmpty())
                write (disc.getChildFile ("Korvane3").getChildFile (n), contents);

            auto job = jobFor (disc);
            EXPECT_TRUE (run (job)) << l;
            disc.deleteRecursively();
        };
        const auto giveUp = [] (const String& id)
        {
            test::ModalAnswers answers ({ watch });
            giveUpProduct (id + " Volume", "2", true);
        };

        // ODD brings the picture, ALIKE brings the same one, and ODD goes. OWN then can't replace
        // it, as ALIKE still stands for it. When ALIKE has gone, too, the next install may bring
        // "own".
        install ("PLAIN", {});    // stays, and has songs of the line
        install ("ODD", "odd");
        install ("ALIKE", "odd");
        giveUp ("ODD");
        install ("OWN", "own");
        EXPECT_EQ (picture.loadFileAsString(), "odd") << "another one has brought it, too";
        giveUp ("ALIKE");
        install ("NEXT", "own");
        EXPECT_EQ (picture.loadFileAsString(), "own") << line;

        for (auto* id : { "PLAIN", "OWN", "NEXT" })
            giveUp (id);

        shared (line).deleteRecursively();
    }

    getTrash().deleteRecursively();
}

TEST_F (Install, ADiscBringsPicturesForItsOwnSongsAloneAndTheyGoWithIt)
{
    KvDataModel::getInstance()->SetPreviewsTypeToInstall (0);    // songs without their layers

    // Each line has its own beginning and end for the names of pictures. For Layerhum the number
    // 41 gives lhm_41_30_sml_select.jpg.
    for (const auto& [line, beginning, end] : { std::tuple<String, String, String> ("Layerhum", "lhm_", "_30_sml_select.jpg"),
                                                { "Psalmhum", "phm_", "_30_sml_select.jpg" }, { "Tunecrate", "Tunecrate_", "_30.jpg" } })
    {
        shared (line).deleteRecursively();

        const auto nameOf = [b = beginning, e = end] (const String& name) { return b + name + e; };
        const auto install = [&, l = line] (const String& id, const String& volume, int number, std::vector<const char*> pictures)
        {
            const auto disc = makeDisc (id, l);
            // Name and number are replaced in one piece, as the document has them next to each
            // other. That way only the volume's own number changes.
            edit (findCatalogDocument (disc, id), id + " Volume' number='2'", volume + "' number='" + String (number) + "'");
            write (disc.getChildFile ("Korvane3/Merged Previews/A.mp3"), "song");

            for (auto* name : pictures)
                write (disc.getChildFile ("Korvane3").getChildFile (nameOf (name)), id);

            auto job = jobFor (disc);
            EXPECT_TRUE (run (job)) << l;
            disc.deleteRecursively();
        };
        const auto shown = [&, l = line] (const String& volume, int number, const String& name)
        {
            return NumberedPictures::find (l, volume, number, nameOf (name)).loadFileAsString();
        };

        install ("OWN", "Lanterns", 41, { "new" });

        // ODD brings five pictures each time, of which only one fits its own songs. In the last
        // case Layerhum goes by the title, where "Praise II" becomes Praise2, and the other lines
        // by the number 7.
        for (const auto& [volume, number, name] : { std::tuple<String, int, String> ("Odd", 77, "77"), { "Odd", 41, "41" },
                                                    { "Vol 7: Praise II Stacks", 7, line == "Layerhum" ? "Praise2" : "7" } })
        {
            install ("ODD", volume, number, { "41", "77", "7", "Praise2", "new" });
            EXPECT_EQ (shown (volume, number, name), "ODD") << line << volume;
            // Lanterns has brought only "new". The first text must be empty, as the 41 of the
            // other disc isn't shown for it, so both together give "OWN".
            EXPECT_EQ (shown ("Lanterns", 41, "41") + shown ("Lanterns", 41, "new"), "OWN") << line << volume;

            test::ModalAnswers answers ({ watch });
            giveUpProduct (volume, "2", true);
            // One file is left: the picture of Lanterns. All that ODD brought went with it, also
            // what was put aside for its volume alone.
            EXPECT_EQ (shared (line).findChildFiles (File::findFiles, true).size(), 1) << line << volume;
        }

        test::ModalAnswers answers ({ watch });
        giveUpProduct ("Lanterns", "2", true);
        shared (line).deleteRecursively();
    }

    getTrash().deleteRecursively();
}

// Previews can be assigned that lie there, but no disc and no folder that is only called like one.
TEST_F (UsersFiles, AreAssignedButNeverDeleted)
{
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory()));
    write (ofUser.getChildFile ("thesis.odt"), "years");

    // Refused are the disc itself, the folder around it, and a folder of the right name without
    // any preview, given directly or by the folder above it.
    for (const auto& refused : { disc, disc.getParentDirectory(), ofUser, media })
        EXPECT_FALSE (run (kJobAssignFolder, refused)) << refused.getFullPathName();

    write (ofUser.getChildFile ("A.mov"), "copied by hand");
    const auto before = contentsOf (media), onDisc = contentsOf (disc);
    // With one preview in it the folder can be assigned. The program has installed nothing there,
    // so the uninstall must leave all of it.
    EXPECT_TRUE (run (kJobAssignFolder, media));
    giveUp();
    EXPECT_EQ (contentsOf (media), before);
    EXPECT_EQ (contentsOf (disc), onDisc);
    disc.deleteRecursively();
}

// An archive can have brought a folder called like the volume, with links in the places of its folders.
TEST_F (UsersFiles, GetNoneOfAVolumeBesideThemByALinkThatHeHasntSeen)
{
    const auto films = test::temporaryFolder(), link = ofUser.getChildFile ("More");
    ASSERT_TRUE (ofUser.createDirectory() && films.createSymbolicLink (link, false));

    for (const bool isWanted : { false, true })
    {
        const auto wanted = link.getFullPathName() + " to " + films.getFullPathName();
        const test::ModalAnswers answers ({ test::saying (wanted, isWanted ? "Yes" : "No") });
        // "No" has to stop the install before anything goes through the link, and "Yes" lets C.mov
        // land behind it.
        EXPECT_EQ (run (kJobInstallWithCatalog, media), isWanted) << told;
        EXPECT_EQ (films.getChildFile ("C.mov").existsAsFile(), isWanted);
    }

    EXPECT_TRUE (run (kJobInstallWithCatalog, media)) << told;    // he isn't asked again
    giveUp();
    // What came through the link was noted, so the uninstall finds it there and leaves the folder
    // behind the link empty.
    EXPECT_EQ (films.getNumberOfChildFiles (File::findFilesAndDirectories), 0);
    disc.deleteRecursively();
}

// All that those of some lines bring goes to folders within the volume's own.
TEST_F (UsersFiles, AreFollowedWithHisConsentWhereOnlyTheVolumesFolderIsALink)
{
    using namespace desktop::foldersFromElsewhere;
    const auto cutouts = makeDisc ("CUTOUTS", "Cutoutia"), place = media.getChildFile ("CUTOUTS"), larger = test::temporaryFolder();
    // This line takes its previews from the folder Low, so the disc gets one with the same files.
    ASSERT_TRUE (cutouts.getChildFile ("Korvane3").copyDirectoryTo (cutouts.getChildFile ("Low")));
    job = jobFor (cutouts);
    ASSERT_TRUE (takeOver ({ media }, {}) && run (kJobInstallWithCatalog, media)) << told;
    ASSERT_TRUE (place.moveFileTo (larger.getChildFile ("CUTOUTS")) && larger.getChildFile ("CUTOUTS").createSymbolicLink (place, false));
    // A new file on the disc gives the second install something to write. Otherwise it could end
    // without ever passing the link.
    write (cutouts.getChildFile ("Low/New.mov"), "new");
    const test::ModalAnswers answers ({ test::saying (place.getFullPathName() + " to " + larger.getFullPathName(), "Yes") });
    EXPECT_TRUE (run (kJobInstallWithCatalog, media)) << told;
    EXPECT_TRUE (larger.getChildFile ("CUTOUTS/Low/New.mov").existsAsFile());
    forget ({ media });
    cutouts.deleteRecursively();
}

// He has moved the catalog once, and now this volume to a larger disk, with a link in its place.
TEST_F (UsersFiles, AreFollowedToALargerDiskWithHisConsentOnce)
{
    using namespace desktop::foldersFromElsewhere;
    const auto larger = test::temporaryFolder().getChildFile ("LOOPS");
    const auto question = ofUser.getFullPathName() + " to " + larger.getFullPathName();
    ASSERT_TRUE (takeOver ({ media }, {}) && run (kJobInstallWithCatalog, media)) << told;
    ASSERT_TRUE (ofUser.moveFileTo (larger) && larger.createSymbolicLink (ofUser, false));

    // The first answer is "No", and New.mov must not arrive. With "Yes" it does, and that consent
    // has to hold for the install of Newer.mov after the loop.
    for (const bool isWanted : { false, true })
    {
        write (disc.getChildFile ("Korvane3/New.mov"), "new");
        const test::ModalAnswers answers ({ test::saying (question, isWanted ? "Yes" : "No") });
        EXPECT_EQ (run (kJobInstallWithCatalog, media), isWanted) << told;
        EXPECT_EQ (larger.getChildFile ("New.mov").existsAsFile(), isWanted);
    }

    write (disc.getChildFile ("Korvane3/Newer.mov"), "newer");
    EXPECT_TRUE (run (kJobInstallWithCatalog, media) && larger.getChildFile ("Newer.mov").existsAsFile()) << told;
    const auto left = giveUp();
    EXPECT_EQ (contentsOf (larger), Contents()) << left;
    forget ({ media });
}

// He gives it up before any install has asked about the link.
TEST_F (UsersFiles, StayOnALargerDiskToWhichHeHasNotAgreed)
{
    using namespace desktop::foldersFromElsewhere;
    const auto larger = test::temporaryFolder().getChildFile ("LOOPS");
    ASSERT_TRUE (takeOver ({ media }, {}) && run (kJobInstallWithCatalog, media)) << told;
    ASSERT_TRUE (ofUser.moveFileTo (larger) && larger.createSymbolicLink (ofUser, false));
    const auto before = contentsOf (larger);
    // No install has run since he laid the link, so the uninstall is the first to ask. With "No"
    // the previews stay, and the message says why.
    const auto left = giveUp ({ test::saying (ofUser.getFullPathName() + " to " + larger.getFullPathName(), "No") });
    EXPECT_TRUE (left.contains ("stay, as that is a link to " + larger.getFullPathName() + " now.")) << left;
    EXPECT_EQ (contentsOf (larger), before);
    forget ({ media });
}

// She has her own film there, too, and her Korvane plays the volume from it.
TEST_F (UsersFiles, OfAColleagueLeaveHerStickOnlyWithHisConsent)
{
    const test::NamedDrive drive ("ANNA");

    if (! drive.canBeMade)
        GTEST_SKIP() << "only root can make a drive's number";

    const auto hers = drive.folder.getChildFile ("LOOPS");
    // The folder on her stick is a plain copy that he assigns, so the program has made nothing
    // there. A move would take the volume and her film away.
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory()) && own.copyDirectoryTo (hers)) << told;
    write (hers.getChildFile ("wedding.mov"), "hers");
    EXPECT_TRUE (run (kJobAssignFolder, drive.folder)) << told;

    for (const bool isWanted : { false, true })
    {
        // The question says that somebody else may use the folder. "No" leaves her film there, and
        // "Yes" moves it along.
        const test::ModalAnswers answers ({ test::saying ("somebody else may use it", isWanted ? "Yes" : "No") });
        EXPECT_EQ (run (kJobMove, media), isWanted) << told;
        EXPECT_EQ (hers.getChildFile ("wedding.mov").existsAsFile(), ! isWanted);
    }

    giveUp();
    disc.deleteRecursively();
}

// He has taken over her settings, with all that they note.
TEST_F (UsersFiles, OfAColleagueStayOnHerStickUnlessHeAgreesAlsoWithHerSettings)
{
    namespace origin = desktop::folderOrigin;
    const test::NamedDrive drive ("ANNA");

    if (! drive.canBeMade)
        GTEST_SKIP() << "only root can make a drive's number";

    const auto maker = desktop::Folders::maker(), note = maker.getChildFile ("Origin.txt"), hers = drive.folder.getChildFile ("LOOPS");
    EXPECT_TRUE (run (kJobInstallWithCatalog, drive.folder)) << told;
    const auto films = makeDisc ("FILMS");
    auto ofFilms = jobFor (films);
    ofFilms.installPath = drive.folder.getFullPathName();
    EXPECT_TRUE (Install::run (ofFilms));
    juce::Thread::sleep (20);    // times count in hundredths of a second
    const auto taken = maker.getSiblingFile ("taken"), former = maker.getSiblingFile ("former");    // the folder is made anew
    // The folder of settings is replaced by a copy of itself. Contents are the same, but it is a
    // new folder, as when settings were carried over from another home.
    ASSERT_TRUE (maker.moveFileTo (former) && former.copyDirectoryTo (taken) && taken.moveFileTo (maker));
    ASSERT_TRUE (note.deleteFile() && origin::note (maker, origin::fromElsewhere));
    // The former home gets a note for each folder that exists. The library's folder doesn't exist
    // here, and none may be made for the sake of the note.
    sharedFolders::tellFormerHome ({ hers, own });    // her Korvane asks, too, from here on
    EXPECT_TRUE (sharedFolders::isNotedAsShared (hers) && ! own.exists());
    const auto before = contentsOf (hers);
    const auto question = "Are the files in " + hers.getFullPathName() + " yours alone?";

    // The catalog's folder is set to her stick at first and then to none. The question has to come
    // either way, and not depend on where the library is.
    for (const auto& library : { drive.folder, File() })
    {
        ASSERT_TRUE (Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, library.getFullPathName()));
        const test::ModalAnswers answers ({ test::saying (question, "No") });
        EXPECT_FALSE (run (kJobMove, media)) << told;
    }

    {
        const test::ModalAnswers answers ({ test::saying (question, "No") });    // once for all that lies there
        // Both uninstalls share this set of folders that belong to others. His "No" for the first
        // volume is remembered there, so the second one on the same stick doesn't ask again.
        std::set<File> ofOthers;
        giveUpProduct ("LOOPS Volume", "2", true, &ofOthers);
        giveUpProduct ("FILMS Volume", "2", true, &ofOthers);
        EXPECT_TRUE (contentsOf (hers) == before && drive.folder.getChildFile ("FILMS/A.mov").existsAsFile());
        films.deleteRecursively();
    }

    // Her textures are on another stick or disk, which isn't in.
    for (const auto& library : { drive.folder.getSiblingFile ("BEA/Textures"), test::unusedOnOtherDrive().getChildFile ("Textures") })
    {
        const auto usual = getTextureFolder();
        const auto textures = makeDisc ("PAPERS", "Grainbench");
        EXPECT_TRUE (textures.getChildFile ("Korvane3").copyDirectoryTo (textures.getChildFile ("Standard")) && library.createDirectory());
        Utilities::WritePathsToPreferences (Utilities::kTexturePath, library.getFullPathName());
        auto ofTextures = jobFor (textures);
        EXPECT_TRUE (Install::run (ofTextures));
        ASSERT_TRUE (library.getParentDirectory().deleteRecursively());
        const test::ModalAnswers answers ({ test::saying (textureFolderOf ("PAPERS Volume").getFullPathName() + " yours alone?", "No") });
        EXPECT_EQ (giveUpProduct ("PAPERS Volume", "2", true).joinIntoString ({}), "");
        Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual.getFullPathName());
        textures.deleteRecursively();
    }

    EXPECT_TRUE (run (kJobInstallWithCatalog, drive.folder)) << told;
    // A "Yes" settles it: the previews go, and after the next install the uninstall needs no
    // answer but the progress.
    giveUp ({ test::saying (question, "Yes") });
    EXPECT_FALSE (hers.getChildFile ("A.mov").exists());
    EXPECT_TRUE (run (kJobInstallWithCatalog, drive.folder)) << told;
    giveUp();    // he isn't asked again

    ASSERT_TRUE (note.deleteFile() && origin::note (maker, origin::begunHere) && former.deleteRecursively());
    disc.deleteRecursively();
}

// He has chosen the library of his former home, which is still in use.
TEST_F (UsersFiles, StayInALibraryThatAnotherMachineUsesUnlessHeAgrees)
{
    const File library (Utilities::getDefaultKorvane3CatalogPath());
    ASSERT_TRUE (library.createDirectory());
    // The mark says that another machine uses the library, although this program installs there as
    // usual.
    sharedFolders::noteAsShared (library, true);

    for (const bool isAlone : { false, true })
    {
        EXPECT_TRUE (run (kJobInstallWithCatalog, library)) << told;
        const String question = "Another Korvane may use this folder, too. Are the files in " + library.getFullPathName() + " yours alone?";

        // The branches differ in what follows the answer: after "Yes" a progress window comes,
        // which giveUp awaits, and after "No" nothing may come any more.
        if (isAlone)
            giveUp ({ test::saying (question, "Yes") });
        else if (const test::ModalAnswers answers ({ test::saying (question, "No") }); true)
            giveUpProduct ("LOOPS Volume", "2", true);

        EXPECT_EQ (own.getChildFile ("A.mov").existsAsFile(), ! isAlone);
    }

    EXPECT_TRUE (run (kJobInstallWithCatalog, library)) << told;
    giveUp();    // he isn't asked again
    disc.deleteRecursively();
}

// Both computers use the disk, and this one doesn't know what the other one notes at home.
TEST_F (UsersFiles, StayOnADiskWhereAnotherComputerHasTheSameVolumeUnlessHeAgrees)
{
    const test::NamedDrive drive ("DATA");
    const auto folder = drive.folder.getChildFile ("LOOPS");
    ASSERT_TRUE (run (kJobInstallWithCatalog, drive.folder)) << told;
    // The notes of the first install are taken before they are forgotten. After the second
    // install, which plays the other computer, they are laid again, so this one knows only its
    // own.
    const std::vector notes { desktop::MadeFiles ("volume LOOPS").getFiles() };
    desktop::MadeFiles::forEach ([] (auto& made) { made.forget(); });
    EXPECT_TRUE (run (kJobInstallWithCatalog, drive.folder)) << told;    // by the other one
    desktop::MadeFiles::forEach ([] (auto& made) { made.forget(); });
    desktop::MadeFiles first ("volume LOOPS");

    for (const auto& file : notes)
        first.add (file);

    {
        const test::ModalAnswers answers ({ test::saying ("Are the files in " + folder.getFullPathName() + " yours alone?", "No") });
        giveUpProduct ("LOOPS Volume", "2", true);
        EXPECT_TRUE (folder.getChildFile ("A.mov").existsAsFile());
    }

    EXPECT_TRUE (run (kJobInstallWithCatalog, drive.folder)) << told;
    giveUp ({ test::saying ("yours alone?", "Yes") });
    EXPECT_FALSE (folder.exists());
    disc.deleteRecursively();
}

// She has installed the same volume there before him, and nothing of her own lies beside it.
TEST_F (UsersFiles, OfAColleagueStayWhereHeHasInstalledTheSameVolumeUnlessHeAgrees)
{
    // The folder has what the disc brings, but for the document, so the install finds everything
    // there and writes nothing. The second check makes sure of that.
    ASSERT_TRUE (disc.getChildFile ("Korvane3").copyDirectoryTo (ofUser) && ofUser.getChildFile ("LOOPS.xml").deleteFile());
    const auto hers = contentsOf (ofUser);
    const auto other = test::temporaryFolder();
    EXPECT_TRUE (run (kJobInstallWithCatalog, media) && contentsOf (ofUser) == hers) << told;

    {
        // One more file of hers makes the copy ask, as it would take that along. The copy is
        // refused, and not even an empty folder may be left in the other place.
        write (ofUser.getChildFile ("letter.txt"), "hers");
        const test::ModalAnswers answers ({ test::saying ("would be copied, also what is yours", "No") });
        EXPECT_FALSE (run (kJobCopy, other) || other.getChildFile ("LOOPS").exists());
        EXPECT_TRUE (ofUser.getChildFile ("letter.txt").deleteFile());
    }

    for (const bool isWanted : { false, true })
    {
        // Nothing distinguishes her files from the volume's here, so the question can only say
        // that they may have been there before.
        const test::ModalAnswers answers ({ test::saying ("may have been there before the volume", isWanted ? "Yes" : "No") });
        EXPECT_EQ (run (kJobMove, other), isWanted) << told;
        EXPECT_TRUE (contentsOf (ofUser) == (isWanted ? Contents() : hers));
    }

    giveUp();
    disc.deleteRecursively();
}

// An archive has brought the link, and behind it he has a folder that is called like the disc. Later he writes his letters there.
TEST_F (UsersFiles, AreNamedWhereTheyLieBeforeAFolderMovesThatWasThere)
{
    const auto documents = test::temporaryFolder(), letters = documents.getChildFile ("LOOPS"), other = test::temporaryFolder(),
               letter = letters.getChildFile ("2027/To Eva.txt"), link = media.getChildFile ("Bob");
    ASSERT_TRUE (documents.createSymbolicLink (link, false));

    // The folder behind the link holds a subfolder or is empty before the volume comes, and the
    // volume is installed there or moved there. In each case the folder itself was there first.
    for (const auto& [held, hasMoved] : { std::pair ("2027", false), { "", false }, { "", true } })
    {
        SCOPED_TRACE (String (held) + (hasMoved ? "moved there" : "installed there"));
        ASSERT_TRUE (letters.getChildFile (held).createDirectory());
        EXPECT_TRUE (hasMoved ? run (kJobInstallWithCatalog, own.getParentDirectory()) && run (kJobMove, link)
                              : run (kJobInstallWithCatalog, link)) << told;
        write (letter, "Dear Eva");
        // The question has to name the real folder and not the path by the link, as only that
        // tells him that it is the place of his letters.
        const test::ModalAnswers answers ({ test::sayingUntilReturn (letters.getFullPathName() + " may have been there before the volume") });
        EXPECT_FALSE (run (kJobMove, other));
        EXPECT_TRUE (letter.existsAsFile());
        giveUp();
        EXPECT_EQ (contentsOf (letters).size(), 1u);
        EXPECT_TRUE (letters.deleteRecursively());
    }

    disc.deleteRecursively();
}

// He has the volume from a colleague, with a link to where his own films lie.
TEST_F (UsersFiles, AreLedToOnlyWithHisConsentWhenAFolderIsAssigned)
{
    using namespace desktop::foldersFromElsewhere;
    const auto films = test::temporaryFolder(), library = own.getParentDirectory(), larger = test::temporaryFolder();
    const auto answering = [&] (const char* answer) { return test::saying ("Source to " + films.getFullPathName(), answer); };
    // The folder was made by the program, so assigning it must not mark it as one from elsewhere.
    EXPECT_TRUE (run (kJobInstallWithCatalog, larger) && run (kJobAssignFolder, larger)) << told;
    EXPECT_FALSE (contain (larger.getChildFile ("LOOPS"))) << "what the program has made is his own";
    giveUp();
    EXPECT_TRUE (run (kJobInstallWithCatalog, library) && own.copyDirectoryTo (ofUser)) << told;
    ASSERT_TRUE (films.createSymbolicLink (ofUser.getChildFile ("Source"), false));

    // "Cancel" doesn't use the folder at all. "No" uses it, but closes the link, so that not even
    // a folder can be made behind it. "Yes" uses it with the link open.
    for (const auto& [answer, isUsed, isOpen] : { std::tuple ("Cancel", false, true), { "No", true, false }, { "Yes", true, true } })
    {
        const test::ModalAnswers answers ({ answering (answer) });
        EXPECT_EQ (run (kJobAssignFolder, media), isUsed);
        EXPECT_EQ (told.contains ("isn't used for LOOPS Volume"), ! isUsed) << told;
        EXPECT_EQ (contain (ofUser), isUsed);
        EXPECT_EQ (ofUser.getChildFile ("Source/LOOPS").createDirectory().wasOk(), isOpen) << answer;
        EXPECT_TRUE (! isOpen || ofUser.getChildFile ("Source/LOOPS").deleteFile());
    }

    // What an install has put there since makes no difference.
    write (disc.getChildFile ("Korvane3/New.mov"), "new");
    // The install puts a further file into the folder. That must not make the whole folder count
    // as the program's, so the question comes again.
    EXPECT_TRUE (run (kJobInstall, media)) << told;
    {
        const test::ModalAnswers answers ({ answering ("No") });
        EXPECT_TRUE (run (kJobAssignFolder, media)) << told;
        EXPECT_FALSE (ofUser.getChildFile ("Source/LOOPS").createDirectory());
    }

    giveUpProduct ("LOOPS Volume", "2", false);
    const test::ModalAnswers answers ({ answering ("Cancel") });
    // A search of the location finds the volume, too, and has to ask about the same link. After
    // "Cancel" the catalog doesn't get it.
    NewCatalogThread (media).run();
    EXPECT_FALSE (MyProductsDB::getMyProduct ("LOOPS Volume"));
    forget ({ ofUser });
    disc.deleteRecursively();
}

// It writes there at once, so there is no third answer.
TEST_F (UsersFiles, AreLedToOnlyWithHisConsentWhenAnOlderCatalogIsCopied)
{
    const auto films = test::temporaryFolder(), older = test::temporaryFolder().getChildFile ("LOOPS");
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    giveUpProduct ("LOOPS Volume", "2", false);
    write (older.getChildFile ("Source/A.mov"), "preview");
    // The target has a link in the place of the folder Source, to which the copy would write
    // A.mov. "No" has to stop the migration before that.
    ASSERT_TRUE (ofUser.createDirectory() && films.createSymbolicLink (ofUser.getChildFile ("Source"), false));

    for (const bool isWanted : { false, true })
    {
        TzThreadWithProgressWindow window;
        MigrateThread migration ({ { "LOOPS Volume", "2", "LOOPS", older.getFullPathName(), {} } }, media, window);
        const test::ModalAnswers answers ({ test::saying ("Source to " + films.getFullPathName(), isWanted ? "Yes" : "No") });
        migration.run();
        EXPECT_EQ (migration.migrated, int (isWanted));
        EXPECT_EQ (films.getChildFile ("A.mov").existsAsFile(), isWanted);
    }

    giveUp();
    desktop::foldersFromElsewhere::forget ({ ofUser });
}

// "Cancel" asks the thread of a job to end.
TEST (LookThrough, EndsOnceItsJobIsCancelled)
{
    struct Job : juce::Thread
    {
        Job() : Thread ("Job") {}

        void run() override
        {
            // The work counts milliseconds until it is told to stop or 10,000 have passed. It
            // signals at its start, so that the cancelling can't come before it runs.
            found = lookThrough<int> (File ("/"), [this] (auto& goesOn)
            {
                int ms = 0;

                for (hasBegun.signal(); goesOn() && ms < 10000; ++ms)
                    sleep (1);

                return ms;
            });
        }

        juce::WaitableEvent hasBegun;
        // Starts with a value, so that the empty result after the cancelling must have been
        // assigned by lookThrough.
        std::optional<int> found = 0;
    } job;

    ASSERT_TRUE (job.startThread() && job.hasBegun.wait (60000));
    // stopThread asks the thread to end and waits for it. Only if lookThrough passes that on to
    // its work does it come back early and without a result.
    EXPECT_TRUE (job.stopThread (60000));
    EXPECT_FALSE (job.found) << *job.found << " ms";
}

// He had kept its previews once, and a newer disc brings fewer.
TEST_F (UsersFiles, AreAllNamedWhenAVolumeMovesOfWhichHeHadKeptPreviews)
{
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory()));
    giveUpProduct ("LOOPS Volume", "2", false);
    // C.mov is no longer on the disc, but still lies in the folder from the time when he kept the
    // previews. So it counts as his, just as Wedding.mov does.
    EXPECT_TRUE (disc.getChildFile ("Korvane3/More/C.mov").deleteFile() && run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    write (own.getChildFile ("Wedding.mov"), "the user's");

    // The copy comes first and the move after it, so each begins with a folder that holds both
    // files, and each has to name them in the new place.
    for (const auto& [kind, place] : { std::pair (kJobCopy, media), { kJobMove, test::temporaryFolder() } })
    {
        EXPECT_TRUE (run (kind, place));
        EXPECT_TRUE (told.contains (place.getChildFile ("LOOPS/More/C.mov").getFullPathName())) << told;
        EXPECT_TRUE (told.contains (place.getChildFile ("LOOPS/Wedding.mov").getFullPathName())) << told;
    }

    giveUp();
    disc.deleteRecursively();
}

// Volumes of sound effects have one of that name, too.
TEST_F (UsersFiles, StayInAFolderCalledNoisewellWhenTheVolumeInItMoves)
{
    const auto sounds = media.getChildFile ("Noisewell"), interview = sounds.getChildFile ("Interview.wav");
    // The volume is laid into a folder that is called like a line whose volumes have such a folder
    // themselves. The program could take it for a part of the volume.
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory()) && own.copyDirectoryTo (sounds.getChildFile ("LOOPS")));
    write (interview, "the user's");
    // Assigned by the folder above it, the volume must be found as the LOOPS inside. The move then
    // takes only this and leaves the interview.
    EXPECT_TRUE (run (kJobAssignFolder, sounds) && run (kJobMove, media)) << told;
    EXPECT_TRUE (interview.existsAsFile() && media.getChildFile ("LOOPS").isDirectory());
    EXPECT_EQ (told, "All that was in " + sounds.getFullPathName() + "/LOOPS is in " + media.getFullPathName() + "/LOOPS now, also what you "
                     "may have put there yourself.");
    giveUp();
    disc.deleteRecursively();
}

// An earlier version noted nothing: of such a volume only what the catalog names goes, and to the trash.
TEST_F (UsersFiles, StayWhenAnOldInstallGoes)
{
    const auto trash = getTrash();

    // The same old install in the library, in a folder of his choice, and moved from there into
    // the library. Where it lay first decides about the files in Source.
    for (const auto& [place, isMoved] : { std::pair (own.getParentDirectory(), false), { media, false }, { media, true } })
    {
        auto folder = place.getChildFile ("LOOPS");
        EXPECT_TRUE (run (kJobInstallWithCatalog, place)) << told;
        desktop::MadeFiles::forEach ([] (auto& made) { made.forget(); });
        write (folder.getChildFile ("A.mov"), "the whole clip, which is small");
        write (folder.getChildFile ("Source/A.mov"), "the whole clip");
        write (folder.getChildFile ("A_Matte.mov"), "a preview");

        // Names that only begin like the item A. A uninstall that compared beginnings would take
        // them, and the last two even look like numbered previews.
        const auto users = { "thesis.odt", "A_1.mov", "A_10.mov", "A_alpha.mov", "A_graded.mov", "A wedding.mov", "A-sky.mov", "A.prproj",
                             "A_Final.mov", "A_01.mov", "A_02.mov" };

        for (const auto* name : users)
            write (folder.getChildFile (name), "years");

        // Their times lie two days ahead and 400 days back, so they don't belong to the time of
        // the install, though their names could be those of previews.
        for (const auto& [name, days] : { std::pair ("A_01.mov", 2), { "A_02.mov", -400 } })    // called like previews
            folder.getChildFile (name).setLastModificationTime (juce::Time::getCurrentTime() + juce::RelativeTime::days (days));

        if (isMoved)
        {
            job.productRecord = *MyProductsDB::getMyProduct ("LOOPS Volume");
            EXPECT_TRUE (run (kJobMove, own.getParentDirectory())) << told;
            folder = own;
        }

        EXPECT_TRUE (giveUp().contains (MadeForVolume::inTrash));
        EXPECT_FALSE (folder.getChildFile ("A.mov").exists());
        EXPECT_FALSE (folder.getChildFile ("A_Matte.mov").exists());
        EXPECT_EQ (trash.getChildFile ("files/A.mov").loadFileAsString(), "the whole clip, which is small");
        // In the library the clip in Source goes to the trash. In a folder that he chose it can be
        // his own footage, so it stays, and the trash has none.
        EXPECT_EQ (trash.getChildFile ("files/Source/A.mov").loadFileAsString(), place == media ? "" : "the whole clip");
        trash.deleteRecursively();

        for (const auto* name : users)
            EXPECT_TRUE (folder.getChildFile (name).existsAsFile()) << name;

        EXPECT_EQ (folder.getChildFile ("Source/A.mov").existsAsFile(), place == media);
        folder.deleteRecursively();
    }

    disc.deleteRecursively();
}

// A disc can call its items like all pictures that his camera gives, and so can the list of its other files.
TEST_F (UsersFiles, StayWhenAnOldInstallNamesMuchThatIsntThere)
{
    String items, files;

    // The items get the names IMG_1000 to IMG_1049, and the list of other files DSC_1000 to
    // DSC_1049. The photos below have numbers from these ranges.
    for (int i = 0; i < 50; ++i)
        items << "<content id='IMG_" << (1000 + i) << "'/>";

    for (int i = 0; i < 50; ++i)
        files << "<name>DSC_" << (1000 + i) << ".jpg</name>";

    edit (disc.getChildFile ("Korvane3/LOOPS.xml"), "<content id='A'/>", "<content id='A'/>" + items);
    edit (disc.getChildFile ("Korvane3/LOOPS.xml"), "<disc ", "<volumeAdditionalFiles>" + files + "</volumeAdditionalFiles><disc ");

    for (const auto& place : { own.getParentDirectory(), media })
    {
        const auto folder = place.getChildFile ("LOOPS");
        EXPECT_TRUE (run (kJobInstallWithCatalog, place)) << told;
        // Without notes the catalog's names are all that the uninstall has. Of these hundred names
        // the disc has brought none, so what bears them isn't the volume's.
        desktop::MadeFiles::forEach ([] (auto& made) { made.forget(); });

        for (const auto* name : { "IMG_1001.jpg", "IMG_1002.jpg", "DSC_1003.jpg" })
            write (folder.getChildFile (name), "a photo");

        giveUp();

        for (const auto* name : { "IMG_1001.jpg", "IMG_1002.jpg", "DSC_1003.jpg" })
            EXPECT_TRUE (folder.getChildFile (name).existsAsFile()) << folder.getFullPathName() << ": " << name;

        folder.deleteRecursively();
    }

    disc.deleteRecursively();
}

// The catalog came with somebody else's settings, and names the user's own folder. All that he has installed here is noted.
TEST_F (UsersFiles, StayWhenOnlyACatalogFromElsewhereNamesThem)
{
    namespace origin = desktop::folderOrigin;
    const auto maker = desktop::Folders::maker(), note = maker.getChildFile ("Origin.txt");

    // The fact noted for the settings folder decides. Begun here or taken from elsewhere means
    // that a missing note is a sign of his own files. Only after an earlier version may the
    // catalog's names be enough.
    for (const auto fact : { origin::begunHere, origin::fromElsewhere, origin::ofEarlierVersion })
    {
        EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
        desktop::MadeFiles::forEach ([] (auto& made) { made.forget(); });
        note.deleteFile();
        ASSERT_TRUE (origin::note (maker, fact));
        EXPECT_TRUE (giveUp().contains ("that may be yours")) << fact;
        EXPECT_EQ (own.getChildFile ("A.mov").exists(), fact != origin::ofEarlierVersion) << fact;
        own.deleteRecursively();
    }

    EXPECT_TRUE (note.deleteFile());
    disc.deleteRecursively();
}

// He learns where those are that he had before in another folder: the new ones may lack some.
TEST_F (UsersFiles, AreStillNamedWhenTheVolumeIsInstalledElsewhere)
{
    const auto scratched = disc.getChildFile ("Korvane3/A.mov");
    EXPECT_TRUE (run (kJobInstallWithCatalog, media)) << told;
    // A named pipe takes the place of the film, which can't be copied like a file. The install
    // elsewhere goes on without it.
    EXPECT_TRUE (scratched.deleteFile() && mkfifo (scratched.getFullPathName().toRawUTF8(), 0600) == 0);
    EXPECT_TRUE (run (kJobInstall, own.getParentDirectory())) << told;
    // The message has both parts: what couldn't be read, and where the former previews still are,
    // among them the one that is lacking now.
    EXPECT_TRUE (told.contains (scratched.getFullPathName()) && told.contains ("still in " + ofUser.getFullPathName())) << told;
    giveUp();

    for (const auto& folder : { ofUser, own, disc })
        folder.deleteRecursively();
}

TEST_F (UsersFiles, GoToTheTrashWhenAnOldInstallIsRenewed)
{
    const auto trash = getTrash();
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    const auto installed = contentsOf (own);
    desktop::MadeFiles::forEach ([] (auto& made) { made.forget(); });
    write (own.getChildFile ("A.mov"), "graded by hand");

    // Nothing comes in its place from a scratched disc.
    const auto onDisc = disc.getChildFile ("Korvane3/A.mov");
    // The film on the disc can't be read, so there is nothing to take the place of the changed
    // one. It must not be put into the trash in advance.
    EXPECT_TRUE (onDisc.deleteFile() && mkfifo (onDisc.getFullPathName().toRawUTF8(), 0600) == 0);
    EXPECT_TRUE (run (kJobInstall, own.getParentDirectory())) << told;
    EXPECT_EQ (own.getChildFile ("A.mov").loadFileAsString(), "graded by hand");

    EXPECT_TRUE (onDisc.deleteFile());
    write (onDisc, installed.at ("A.mov"));
    EXPECT_TRUE (run (kJobInstall, own.getParentDirectory())) << told;
    // With the film readable again the folder looks as after the first install, and his changed
    // one is in the trash.
    EXPECT_EQ (contentsOf (own), installed);
    EXPECT_EQ (trash.getChildFile ("files/A.mov").loadFileAsString(), "graded by hand");

    for (const auto& folder : { trash, own, disc })
        folder.deleteRecursively();
}

// An earlier version took a folder of full clips for the previews, and also a disc. The user can take one for an older catalog.
TEST_F (UsersFiles, StayWhereAnOldVersionFoundThem)
{
    EXPECT_TRUE (run (kJobInstallWithCatalog, media));
    desktop::MadeFiles::forEach ([] (auto& made) { made.forget(); });
    // The catalog says that all previews together have one byte. A clip of 30 << 20, that is
    // 31,457,280 bytes, can then hardly be one of them.
    KorvaneDB::execute ("UPDATE All_Products_Table SET totalPreviewSize = 1 WHERE volumeName = 'LOOPS Volume'");
    const auto clip = ofUser.getChildFile ("A.mov");
    std::filesystem::resize_file (clip.getFullPathName().toStdString(), 30 << 20);
    giveUp();
    EXPECT_EQ (clip.getSize(), 30 << 20);

    // The migration gets no target, so the folder is used where it is. The small size could pass
    // for a preview, and the clip must still stay after the uninstall.
    for (const int size : { 30 << 20, 1 << 20 })    // a few clips are no larger than all previews
    {
        std::filesystem::resize_file (clip.getFullPathName().toStdString(), size);
        TzThreadWithProgressWindow window;
        MigrateThread migration ({ { "LOOPS Volume", "2", "LOOPS", ofUser.getFullPathName(), {} } }, File(), window);
        migration.run();
        EXPECT_EQ (migration.migrated, 1);
        giveUp();
        EXPECT_EQ (clip.getSize(), size);
    }

    desktop::MadeFiles::forEach ([] (auto& made) { made.forget(); });
    ofUser.deleteRecursively();

    write (disc.getChildFile ("Wipes/A.mov"), "a source");
    write (disc.getChildFile ("A.wav"), "a source, too");
    const auto onDisc = contentsOf (disc);
    EXPECT_TRUE (disc.copyDirectoryTo (ofUser));
    write (ofUser.getChildFile ("A.mov"), "a preview");
    // The catalog names the copy of a whole disc as the volume's folder, as an earlier version
    // could. After the uninstall only the one preview is gone, and the sources are as on the disc.
    KorvaneDB::execute ("UPDATE All_Products_Table SET catalogFolder = ?, option = 1, productInfo = 1 WHERE volumeName = 'LOOPS Volume'",
                        ofUser.getFullPathName());
    giveUp();
    EXPECT_EQ (contentsOf (ofUser), onDisc);
    ofUser.deleteRecursively();

    EXPECT_TRUE (run (kJobInstall, media));
    // Now the disc itself is named. A move would empty it, so it is refused, and neither the
    // uninstall nor the search may take the disc for a folder of previews.
    KorvaneDB::execute ("UPDATE All_Products_Table SET catalogFolder = ? WHERE volumeName = 'LOOPS Volume'", disc.getFullPathName());
    job.productRecord = *MyProductsDB::getMyProduct ("LOOPS Volume");
    EXPECT_FALSE (run (kJobMove, test::temporaryFolder()));
    EXPECT_TRUE (told.contains ("is a disc")) << told;
    EXPECT_EQ (contentsOf (disc), onDisc);
    giveUp();
    EXPECT_EQ (contentsOf (disc), onDisc);

    NewCatalogThread repair (disc.getParentDirectory());
    repair.run();
    EXPECT_TRUE (repair.GetRestoredProducts().empty());
    EXPECT_TRUE (MadeForVolume ("LOOPS").remove());
    disc.deleteRecursively();
}

// The previews go when their drive is there again, unless they are in use by then.
TEST_F (UsersFiles, StayOnADriveThatWasAwayDuringTheUninstall)
{
    // The flags say what happens between the return of the drive and the next start. A case names
    // only what differs from the defaults.
    struct
    {
        bool isAssigned = true, playsFromWeb = false, isGivenUp = false, isCopied = false, isMoved = false, isRefused = false;
    } cases[] =
    {
        { .isAssigned = false }, {}, { .playsFromWeb = true }, { .isGivenUp = true }, { .isCopied = true },
        { .isAssigned = false, .isMoved = true }, { .isAssigned = false, .isRefused = true }    // somebody else uses them by now
    };

    for (const auto& [isAssigned, playsFromWeb, isGivenUp, isCopied, isMoved, isRefused] : cases)
    {
        const auto drive = media.getChildFile ("drive"), away = media.getChildFile ("away");
        auto folder = drive.getChildFile ("LOOPS");
        EXPECT_TRUE (drive.createDirectory() && run (kJobInstallWithCatalog, drive)) << told;
        write (folder.getChildFile ("thesis.odt"), "years");
        // The empty folder in the drive's place makes the path exist. The uninstall has to notice
        // that the volume isn't there, and promise to remove it later.
        ASSERT_TRUE (drive.moveFileTo (away) && drive.createDirectory());

        test::ModalAnswers answers ({ watch });
        const auto said = giveUpProduct ("LOOPS Volume", "2", true).joinIntoString ({});
        EXPECT_TRUE (said.startsWith (drive.getFullPathName() + " can't be reached")) << said;
        // A start while the drive is still away. It must not take the empty folder for a finished
        // job, and keep the promise.
        removeAwaitedPreviews();
        ASSERT_TRUE (drive.deleteFile() && away.moveFileTo (drive));

        EXPECT_TRUE (! isAssigned || run (kJobAssignFolder, drive)) << told;
        EXPECT_TRUE (! playsFromWeb || previewFrom (kPreviewsOnWeb, CreateProductDetailData ("LOOPS Volume", "2")));

        EXPECT_TRUE (! isCopied || run (kJobCopy, media)) << told;    // projects go on using those on the drive

        if (isGivenUp)
            giveUpProduct ("LOOPS Volume", "2", false);    // now he wants to keep them

        if (isMoved)    // the library that they lie in
        {
            folder = media.getChildFile ("new/LOOPS");
            EXPECT_TRUE (FolderMove::move (drive, folder.getParentDirectory(), {}));
        }

        // The callback is asked which of the folders may go and has to see exactly this one. After
        // a refusal the second call must not come back to it.
        removeAwaitedPreviews ([&, answer = ! isRefused] (auto& folders)
        {
            EXPECT_EQ (folders, juce::StringArray (folder.getFullPathName()));
            return std::optional (answer);
        });
        removeAwaitedPreviews();
        // The previews stay when he uses the folder again or when the question was answered with
        // no. In the two remaining cases, left alone or moved with the library, they go.
        EXPECT_EQ (folder.getChildFile ("A.mov").existsAsFile(), isAssigned || isRefused);
        EXPECT_TRUE (folder.getChildFile ("thesis.odt").existsAsFile());
        drive.deleteRecursively();
    }

    disc.deleteRecursively();
}

// He has taken them back while another stick had its name, or after it was pulled out.
TEST_F (UsersFiles, StayOnAStickThatGetsItsNameBack)
{
    test::NamedDrive drive ("DATA");
    const auto folder = drive.folder.getChildFile ("Clips"), other = drive.folder.getSiblingFile ("DATA1");

    if (! drive.canBeMade)
        GTEST_SKIP() << "No drives can be made here.";

    // The volume is taken back while its drive is mounted under another name, by assigning it or
    // by installing there. Under the old name it must then not be removed any more.
    for (const auto kind : { kJobAssignFolder, kJobInstall })
    {
        const auto away = media.getChildFile ("away");
        EXPECT_TRUE (run (kJobInstallWithCatalog, folder)) << told;
        ASSERT_TRUE (drive.folder.moveFileTo (away));
        EXPECT_TRUE (giveUp().contains ("can't be reached"));
        ASSERT_TRUE (away.moveFileTo (other));
        EXPECT_TRUE (run (kind, other.getChildFile ("Clips"))) << told;
        ASSERT_TRUE (other.moveFileTo (drive.folder));
        removeAwaitedPreviews();
        EXPECT_TRUE (folder.getChildFile ("LOOPS/A.mov").existsAsFile()) << kind;
        ASSERT_TRUE (drive.folder.deleteRecursively());
    }

    // He has installed the volume on another stick since, and is still asked about those on this one.
    const auto away = media.getChildFile ("away"), newOnes = other.getChildFile ("Clips");
    EXPECT_TRUE (run (kJobInstallWithCatalog, folder)) << told;
    ASSERT_TRUE (drive.folder.moveFileTo (away));
    EXPECT_TRUE (giveUp().contains ("can't be reached"));
    // Another drive takes the name, and he installs on a third place. The promise for the first
    // drive is still open and has to wait for that one.
    drive.exchange();
    EXPECT_TRUE (newOnes.createDirectory() && run (kJobInstall, newOnes)) << told;
    removeAwaitedPreviews();
    drive.exchange (drive.first);
    ASSERT_TRUE (away.moveFileTo (drive.folder));
    removeAwaitedPreviews();
    // Only the folder on the first drive goes, and the new one stays, although both belong to the
    // same volume.
    EXPECT_FALSE (folder.getChildFile ("LOOPS").exists());
    EXPECT_TRUE (newOnes.getChildFile ("LOOPS/A.mov").existsAsFile() && other.deleteRecursively());
    disc.deleteRecursively();
}

// It has neither the notes of the first one nor its volumes.
struct OtherComputer
{
    // Puts the notes aside and keeps the catalog's rows in a temporary table, so that jobs run
    // like those of a machine that knows nothing. The names are fixed, so only one such object can
    // exist at a time.
    OtherComputer()
    {
        EXPECT_TRUE (notes.moveFileTo (ofFirst));
        EXPECT_TRUE (KorvaneDB::execute ("CREATE TEMP TABLE ofFirst AS SELECT * FROM All_Products_Table"));
        EXPECT_TRUE (KorvaneDB::execute ("UPDATE All_Products_Table SET productInfo = 0, catalogFolder = '', option = 0"));
    }

    // Drops what the other computer has noted and restores the first one's notes and rows. The
    // files that it installed stay, and the first one meets them without a note.
    ~OtherComputer()
    {
        EXPECT_TRUE (notes.deleteRecursively() && ofFirst.moveFileTo (notes));
        EXPECT_TRUE (KorvaneDB::execute ("DELETE FROM All_Products_Table"));
        EXPECT_TRUE (KorvaneDB::execute ("INSERT INTO All_Products_Table SELECT * FROM ofFirst"));
        EXPECT_TRUE (KorvaneDB::execute ("DROP TABLE ofFirst"));
    }

    const File notes = desktop::Folders::maker().getChildFile ("Made"), ofFirst = notes.getSiblingFile ("Made by the first");
};

// The program was killed at the end of a job there, or its drive was away. The next start takes back what has come, or goes on.
TEST_F (UsersFiles, StayOnAStickWhereTheVolumeCameAgainAfterAJobThatWasCutOff)
{
    test::NamedDrive drive ("DATA");
    const auto folder = drive.folder.getChildFile ("LOOPS"), other = drive.folder.getSiblingFile ("DATA1");

    if (! drive.canBeMade)
        GTEST_SKIP() << "No drives can be made here.";

    const auto path = folder.getFullPathName();
    enum { byHimself, byOtherComputer, anew };    // anew: the other one found nothing there any more
    // Each kind lists the fields of its note and the ways in which the volume can have come again.
    // Only the first two can be settled by an install of his own, as an uninstall or a migration
    // wouldn't be left open then.
    const struct { const char* kind; juce::StringArray note; std::function<void()> settle; std::vector<int> cameAgain; } cases[]
    {
        { "install", { "LOOPS", drive.first, path }, BegunInstall::settle, { byHimself, byOtherComputer, anew } },
        { InstalledFolder::removing, { "LOOPS", path, "LOOPS Volume", "2", drive.first }, completeGivenUpInstalls,
          { byHimself, byOtherComputer, anew } },
        { "uninstall", { "LOOPS", "LOOPS Volume", "2", path, "", drive.first }, completeUninstalls, { byOtherComputer, anew } },
        { "migration", { "LOOPS", disc.getChildFile ("Korvane3").getFullPathName(), path }, settleMigrations, { byOtherComputer, anew } }
    };

    for (const auto& [kind, note, settle, ways] : cases)
        for (const int how : ways)
        {
            const auto cutOff = [&, kind = kind, note = note]
            {
                desktop::BegunJob::leave (kind, note);
                desktop::PlaceMark::lay ("migration of LOOPS", drive.folder);
            };
            EXPECT_TRUE (run (kJobInstallWithCatalog, drive.folder)) << told;

            if (how != anew)    // else the other one's install here would settle it
                cutOff();

            // He installs while the stick has another name, so the note with the old path doesn't
            // notice. When the stick has its name back, path and drive fit again, but the volume
            // is in use.
            if (how == byHimself)
            {
                ASSERT_TRUE (drive.folder.moveFileTo (other));
                EXPECT_TRUE (run (kJobInstall, other)) << told;
                ASSERT_TRUE (other.moveFileTo (drive.folder));
            }
            else if (how == byOtherComputer)
                sharedFolders::noteAsShared (folder, true);
            else
            {
                // The other computer installs into an empty place, with new files under the old
                // names. The note is laid after that, as the install would settle it otherwise.
                ASSERT_TRUE (folder.deleteRecursively());
                juce::Thread::sleep (20);    // some drives store hundredths of a second
                const OtherComputer second;
                EXPECT_TRUE (run (kJobInstallWithCatalog, drive.folder)) << told;
                cutOff();
            }

            // Without an entry in the catalog nothing here speaks for the files. Only the signs on
            // the stick can tell that they are used.
            if (how != byHimself)    // this one's catalog doesn't know it
                EXPECT_TRUE (KorvaneDB::execute ("UPDATE All_Products_Table SET productInfo = 0, catalogFolder = ''"));

            using Answers = std::vector<test::ModalAnswers::Answer>;
            const bool isTold = kind == juce::String ("migration");
            // A migration has to tell that it leaves both folders. The other kinds end without a
            // window, and an unexpected one would show up.
            const test::ModalAnswers answers (isTold ? Answers { test::saying ("All files stay in both folders") } : Answers());
            settle();
            EXPECT_TRUE (folder.getChildFile ("A.mov").existsAsFile()) << kind << how;
            ASSERT_TRUE (drive.folder.deleteRecursively());
        }

    disc.deleteRecursively();
}

// Another computer has installed the volume there while he had paused.
TEST_F (UsersFiles, StayOnAStickThatAnotherComputerUsesByNowUnlessHeAgrees)
{
    const test::NamedDrive drive ("DATA");
    const auto preview = drive.folder.getChildFile ("LOOPS/A.mov");

    for (const bool isAlone : { false, true })
    {
        EXPECT_TRUE (run (kJobInstallWithCatalog, drive.folder)) << told;
        // Marks the folder as used by another computer once the install is complete, as if that
        // had come during a pause.
        sharedFolders::noteAsShared (preview.getParentDirectory(), true);
        const test::ModalAnswers answers ({ test::saying ("Another Korvane may use this folder", isAlone ? "Yes" : "No"), watch });
        AbortInstallation (job);
        // "No" keeps the previews, but the install still counts as aborted here: the volume isn't
        // in this catalog in either case.
        EXPECT_EQ (preview.existsAsFile(), ! isAlone);
        EXPECT_FALSE (MyProductsDB::isMyProduct ("LOOPS Volume", "2"));
        preview.getParentDirectory().deleteRecursively();
    }

    disc.deleteRecursively();
}

// The maker has pressed the disc anew.
TEST_F (UsersFiles, AreNotReplacedForAnotherComputerUnlessHeAgrees)
{
    const test::NamedDrive drive ("DATA");
    const auto folder = drive.folder.getChildFile ("LOOPS"), preview = folder.getChildFile ("A.mov");
    EXPECT_TRUE (run (kJobInstallWithCatalog, drive.folder)) << told;
    const auto before = preview.loadFileAsString();
    sharedFolders::noteAsShared (folder, true);
    // The same files again change nothing for the other computer, so the install needs no
    // question.
    EXPECT_TRUE (run (kJobInstall, drive.folder)) << told;    // the same once more
    write (disc.getChildFile ("Korvane3/A.mov"), "of the new pressing");

    for (const bool isWanted : { false, true })
    {
        // "No" leaves the film of the old pressing, and "Yes" replaces it, as the other computer
        // would get other contents under the same name.
        const test::ModalAnswers answers ({ test::saying ("This disc has other files than are there", isWanted ? "Yes" : "No") });
        EXPECT_EQ (run (kJobInstall, drive.folder), isWanted) << told;
        EXPECT_EQ (preview.loadFileAsString() == before, ! isWanted);
    }

    // Somebody had deleted those there, and the other one found nothing when it installed them.
    ASSERT_TRUE (folder.deleteRecursively());
    juce::Thread::sleep (20);    // some drives store hundredths of a second
    {
        // The folder is installed anew by the other computer, with no note of sharing laid by
        // hand. The program has to tell from the files themselves that they aren't the ones it
        // made.
        const OtherComputer other;
        EXPECT_TRUE (run (kJobInstallWithCatalog, drive.folder)) << told;
    }
    write (disc.getChildFile ("Korvane3/A.mov"), "of the next pressing");
    {
        const test::ModalAnswers answers ({ test::saying ("This disc has other files than are there", "No") });
        EXPECT_FALSE (run (kJobInstall, drive.folder)) << told;
    }
    EXPECT_EQ (preview.loadFileAsString(), "of the new pressing");
    disc.deleteRecursively();
}

// Their texts take the textures from one library.
TEST_F (UsersFiles, OfALibraryAreNotReplacedForAnotherComputerUnlessHeAgrees)
{
    const test::NamedDrive drive ("DATA");
    const auto usual = getTextureFolder(), library = drive.folder.getChildFile ("Textures"), fonts = makeDisc ("FONT_ONE", "Tz Fonts"),
               onDisc = fonts.getChildFile ("Textures/Rare Oak.tzTexture"), texture = library.getChildFile ("Standard/Rare Oak.tzTexture");
    // Writes the texture to the disc with a fixed id and changing contents, which is what a new
    // pressing of the same texture looks like.
    const auto press = [&] (const String& contents)
    {
        PackageWriter package ("id of Rare Oak");
        package.add ("oak.png", QFFContentType::source, { contents.toRawUTF8(), contents.getNumBytesAsUTF8() });
        EXPECT_TRUE (onDisc.getParentDirectory().createDirectory() && package.write (onDisc));
    };
    job = jobFor (fonts);
    job.jobKind = kJobInstallWithCatalog;
    ASSERT_TRUE (texture.getParentDirectory().createDirectory()
                  && Utilities::WritePathsToPreferences (Utilities::kTexturePath, library.getFullPathName()));
    press ("oak");
    EXPECT_TRUE (Install::run (job) && texture.existsAsFile());
    // The library and not the volume's folder is marked as shared, as textures of fonts lie there
    // for all volumes.
    sharedFolders::noteAsShared (library, true);
    EXPECT_TRUE (Install::run (job));    // the same once more
    press ("another oak");

    for (const bool isWanted : { false, true })
    {
        const test::ModalAnswers answers ({ test::saying ("This disc has other files than are there", isWanted ? "Yes" : "No") });
        // The job object is reused, so the result of the former run is cleared. Otherwise a
        // refused install could still look completed.
        job.completed = false;
        EXPECT_EQ (Install::run (job), isWanted);
        EXPECT_EQ (texture.hasIdenticalContentTo (onDisc), isWanted);
    }

    EXPECT_TRUE (Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual.getFullPathName()));
    {
        const test::ModalAnswers answers ({ watch });
        giveUpProduct ("FONT_ONE Volume", "2", true);
    }

    for (const auto& folder : { disc, fonts })
        folder.deleteRecursively();
}

// He takes his to the stick where the other one has the volume by now, instead of those that he had there.
TEST_F (UsersFiles, AreNotReplacedOnAStickThatAnotherComputerUsesWhenTheVolumeComesFromHere)
{
    const test::NamedDrive drive ("DATA");
    const auto folder = drive.folder.getChildFile ("LOOPS"), preview = folder.getChildFile ("A.mov"),
               onDisc = disc.getChildFile ("Korvane3/A.mov");
    const auto before = onDisc.loadFileAsString();

    for (const auto kind : { kJobCopy, kJobMove })
        for (const bool isNewPressing : { false, true })
        {
            // Each round begins with the first pressing on the disc. The program installs it,
            // somebody deletes it, and the other computer installs it anew.
            write (onDisc, before);
            EXPECT_TRUE (run (kJobInstallWithCatalog, drive.folder)) << told;
            ASSERT_TRUE (folder.deleteRecursively());
            juce::Thread::sleep (20);    // some drives store hundredths of a second
            {
                const OtherComputer other;
                EXPECT_TRUE (run (kJobInstallWithCatalog, drive.folder)) << told;
            }
            write (onDisc, isNewPressing ? "of the new pressing" : before);
            EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
            // With equal files the job may go on, as nothing changes for the other one. With a new
            // pressing it is refused, and the film on the stick is the old one either way.
            EXPECT_EQ (run (kind, drive.folder), ! isNewPressing) << told;
            EXPECT_EQ (preview.loadFileAsString(), before);
            // The place has to be marked as shared from now on, also after a job that went
            // through, so that a later uninstall asks before it deletes there.
            EXPECT_TRUE (sharedFolders::isNotedAsShared (folder)) << "an uninstall asks";
            ASSERT_TRUE (folder.deleteRecursively());
            giveUpProduct ("LOOPS Volume", "2", false);
            own.deleteRecursively();
            MadeForVolume ("LOOPS").forget();
        }

    disc.deleteRecursively();
}

// In a folder on the system's own disk, where both can write.
TEST_F (UsersFiles, OfAnotherUserOfThisMachineAreNotedAsShared)
{
    const std::pair<const char*, std::function<bool()>> cases[]
    {
        { "installed", [&] { return run (kJobInstallWithCatalog, media); } },
        { "found", [&] { return FoundVolume::withDisc ("LOOPS")->ownIn (ofUser); } }
    };

    // The volume is used in two ways after it changed hands: by installing it again and by finding
    // it. Each has to notice by itself whose files they are.
    for (const auto& [name, use] : cases)
    {
        constexpr uid_t colleague = 1234;
        EXPECT_TRUE (run (kJobInstallWithCatalog, media)) << told;
        EXPECT_FALSE (sharedFolders::isNotedAsShared (ofUser));

        // Gives the files to another user id, as if a colleague had installed them. Where that
        // isn't permitted the case can't be played.
        for (const auto& file : media.findChildFiles (File::findFilesAndDirectories, true))
            if (chown (file.getFullPathName().toRawUTF8(), colleague, colleague) != 0)
                GTEST_SKIP() << "Only root can give files away.";

        {
            // Inside this block neither notes nor catalog rows exist, so only the owner of the
            // files can show that they came from somebody else.
            const OtherComputer other;
            EXPECT_TRUE (use()) << name;
        }
        EXPECT_TRUE (sharedFolders::isNotedAsShared (ofUser)) << name;
        ASSERT_TRUE (ofUser.deleteRecursively());
        giveUp();
    }

    disc.deleteRecursively();
}

// Somebody had deleted those that he had there. They look the same.
TEST_F (UsersFiles, StayWhereAnotherComputerHasInstalledTheVolumeAnew)
{
    const test::NamedDrive drive ("DATA");
    const auto preview = drive.folder.getChildFile ("LOOPS/A.mov");
    // Four ways that take files away or replace them. In each the notes of the first install name
    // paths that exist again, but with files of the other computer.
    const std::pair<const char*, std::function<void()>> cases[]
    {
        { "uninstalled", [] { giveUpProduct ("LOOPS Volume", "2", true); } },
        { "aborted", [&] { AbortInstallation (job); } },
        { "moved", [&]
        {
            job.jobKind = kJobMove;
            job.installPath = media.getFullPathName();
            EXPECT_FALSE (Install::run (job));
        } },
        { "installed again", [&]
        {
            EXPECT_TRUE (run (kJobInstall, drive.folder)) << told;
            giveUpProduct ("LOOPS Volume", "2", true);
        } }
    };

    for (const auto& [name, takeAway] : cases)
    {
        EXPECT_TRUE (run (kJobInstallWithCatalog, drive.folder)) << told;
        ASSERT_TRUE (preview.getParentDirectory().deleteRecursively());
        juce::Thread::sleep (20);    // some drives store hundredths of a second
        {
            const OtherComputer other;
            EXPECT_TRUE (run (kJobInstallWithCatalog, drive.folder)) << told;
        }
        {
            // The question must come in each case. The abort shows a progress window after it, so
            // only that one gets a second answer.
            std::vector<test::ModalAnswers::Answer> given { test::saying ("Another Korvane may use this folder", "No") };

            if (name == String ("aborted"))
                given.push_back (watch);

            const test::ModalAnswers answers (given);
            takeAway();
        }
        EXPECT_TRUE (preview.existsAsFile()) << name;
        ASSERT_TRUE (preview.getParentDirectory().deleteRecursively());
        giveUpProduct ("LOOPS Volume", "2", false);
    }

    disc.deleteRecursively();
}

// An install was cut off here, and what it had brought to a library of both serves volumes of the other one by now.
TEST_F (UsersFiles, StayInALibraryThatAnotherComputerUsesAfterAnInstallThatWasCutOff)
{
    const test::NamedDrive drive ("DATA");
    const auto library = drive.folder.getChildFile ("Textures"), texture = library.getChildFile ("Standard/Oak.tzTexture");

    for (const bool isShared : { true, false })
    {
        write (texture, "bought");
        sharedFolders::noteAsShared (library, isShared);
        // The texture is noted as made for all volumes and stands in the note of a begun install.
        // Normally settling would remove it, as the second round shows. The mark of sharing has to
        // prevent that.
        MadeForAllVolumes().add (texture);
        desktop::BegunJob::leave ("install", { "LOOPS", drive.first, texture.getFullPathName() });
        BegunInstall::settle();
        EXPECT_EQ (texture.existsAsFile(), isShared);
    }

    disc.deleteRecursively();
}

TEST_F (UsersFiles, ThatAnotherComputerHasInstalledAreNotedAsSharedOnceTheyAreFound)
{
    const test::NamedDrive drive ("DATA");
    const auto folder = drive.folder.getChildFile ("LOOPS");
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory()) && own.copyDirectoryTo (folder)) << told;
    giveUp();
    // The folder is taken over by finding it. As this program hasn't made it, that step alone
    // marks it as shared, and the uninstall below has to ask.
    EXPECT_TRUE (FoundVolume::withDisc ("LOOPS")->ownIn (folder));
    EXPECT_TRUE (sharedFolders::isNotedAsShared (folder));
    const test::ModalAnswers answers ({ test::saying ("Another Korvane may use this folder", "No") });
    giveUpProduct ("LOOPS Volume", "2", true);
    disc.deleteRecursively();
}

// It has the same name, and more of his films.
TEST_F (UsersFiles, StayOnAStickThatCameWhileAQuestionStood)
{
    test::NamedDrive drive ("DATA");
    const auto preview = drive.folder.getChildFile ("LOOPS/A.mov");
    EXPECT_TRUE (run (kJobInstallWithCatalog, drive.folder)) << told;
    // Remembers which drive was meant. Without this the abort would only see a path that is valid
    // on the other drive as well.
    desktop::noteDriveOf (preview.getParentDirectory(), desktop::Drive::chosenAlone);    // as a pause does
    drive.exchange();
    {
        // The other drive is connected, so the abort must leave its films and promise to remove
        // those of the first one later.
        const test::ModalAnswers answers ({ watch, test::saying ("when the program starts with") });
        AbortInstallation (job);
    }
    EXPECT_TRUE (preview.existsAsFile());
    // With the right drive back the promise is kept, and the preview goes.
    drive.exchange (drive.first);
    removeAwaitedPreviews();
    EXPECT_FALSE (preview.exists());
    disc.deleteRecursively();
}

// Another computer begins to use the folder while this one moves it away, or installs there.
TEST_F (UsersFiles, StayWhereAnotherComputerHasJustBegunToUseThem)
{
    const test::NamedDrive drive ("DATA");
    const auto folder = drive.folder.getChildFile ("LOOPS"), preview = folder.getChildFile ("A.mov");
    // Marks the folder and then writes the same note again a little later. Its time then differs
    // from the one that the program has seen, so it counts as another computer's.
    const auto noteByOther = [&]    // the program knows its own
    {
        sharedFolders::noteAsShared (folder, true);
        juce::Thread::sleep (20);
        const auto note = sharedFolders::findNoteAsShared (folder);
        EXPECT_TRUE (note.replaceWithText (note.loadFileAsString()));
    };
    EXPECT_TRUE (run (kJobInstallWithCatalog, drive.folder)) << told;
    // The question is settled before the copying begins, as in a real move. The mark comes between
    // this and the emptying, and has to be noticed there.
    EXPECT_TRUE (sharedFolders::mayTakeFromOthers (folder) && folder.copyDirectoryTo (ofUser));
    noteByOther();
    // The move ends well, but both places keep their films, as the old one is in use by somebody
    // else now.
    EXPECT_TRUE (FolderMove::leaveFor (ofUser, folder));
    EXPECT_TRUE (preview.existsAsFile() && ofUser.getChildFile ("A.mov").existsAsFile());
    sharedFolders::findNoteAsShared (folder).deleteFile();

    MadeForVolume made ("LOOPS");
    MadeForAllVolumes madeForAll;
    BegunInstall install ("LOOPS", made, madeForAll);
    const auto other = folder.getChildFile ("New.mov");
    // Announces the file before it is written, as an install does, so that undo knows what to
    // remove. After the mark it has to leave even this.
    install.makes ({ other });
    write (other, "preview");
    made.add (other);
    noteByOther();
    install.undo();
    EXPECT_TRUE (other.existsAsFile());
    made.forget();
    disc.deleteRecursively();
}

// The program removes them while it starts, and that can take minutes on a stick.
TEST_F (UsersFiles, StayOnADriveThatWasAwayWhenTheVolumeIsBeingAssigned)
{
    const auto drive = media.getChildFile ("drive"), away = media.getChildFile ("away"), other = makeDisc ("OTHER");
    EXPECT_TRUE (drive.createDirectory() && run (kJobInstallWithCatalog, drive)) << told;
    ASSERT_TRUE (drive.moveFileTo (away) && drive.createDirectory());
    EXPECT_TRUE (giveUp().contains ("can't be reached"));
    ASSERT_TRUE (drive.deleteFile() && away.moveFileTo (drive));

    auto first = jobFor (other);
    first.jobKind = kJobInstallWithCatalog;
    first.installPath = drive.getFullPathName();
    job.jobKind = kJobAssignFolder;
    CatalogThread installer;
    // Two jobs run in one go: first another volume, then the assignment. The removal starts when a
    // volume is completed, so at a moment when the assignment may still be to come.
    installer.populateDataList ({ &first, &job });
    // A thread of its own plays the start of the program. A jthread joins when it is destroyed, so
    // the callback waits for the removal to end.
    installer.onCompleted = [] { std::jthread start ([] { removeAwaitedPreviews(); }); };
    installer.run();
    EXPECT_TRUE (first.completed && job.completed) << installer.getNotice();
    // A second removal shows that the promise is gone for good, and wasn't only put off while the
    // job ran.
    removeAwaitedPreviews();
    EXPECT_TRUE (drive.getChildFile ("LOOPS/A.mov").existsAsFile());

    for (const auto& folder : { disc, other })
        folder.deleteRecursively();
}

TEST_F (UsersFiles, StayOnTheBackupOfADriveThatHasItsName)
{
    test::NamedDrive drive ("DATA");
    const auto library = drive.folder.getChildFile ("catalog"), folder = library.getChildFile ("LOOPS");

    if (! drive.canBeMade)
        GTEST_SKIP() << "No drives can be made here.";

    ASSERT_TRUE (library.createDirectory()
                  && Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, library.getFullPathName()));
    EXPECT_TRUE (run (kJobInstallWithCatalog, library)) << told;
    SavedOwnership::save();
    const auto list = library.getChildFile ("UpdatesXML/Volumes.list");
    // The list of volumes on the right drive. After the exchange it must not be rewritten, as the
    // drive in its place is a backup that keeps its own state.
    const auto listed = list.loadFileAsString();
    drive.exchange();
    // A path on the wrong drive looks complete. The move has to refuse, and the uninstall has to
    // treat the volume as out of reach.
    EXPECT_FALSE (run (kJobMove, media));
    EXPECT_TRUE (told.contains ("Another drive of that name is connected")) << told;
    EXPECT_TRUE (giveUp().contains ("can't be reached"));
    SavedOwnership::save();
    EXPECT_NE (listed, "");
    EXPECT_EQ (list.loadFileAsString(), listed);
    removeAwaitedPreviews();
    // An install that was cut off is noted for the same folder, without the number of its drive.
    // With the backup connected it must not be undone there either.
    desktop::BegunJob::leave ("install", { "LOOPS", folder.getFullPathName() });
    BegunInstall::settle();
    EXPECT_TRUE (folder.getChildFile ("A.mov").existsAsFile());

    drive.exchange (drive.first);
    removeAwaitedPreviews();
    BegunInstall::settle();
    EXPECT_FALSE (folder.exists());
    EXPECT_TRUE (Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, {}));

    // The program was killed, and the volume lay outside the library.
    const auto other = drive.folder.getChildFile ("LOOPS");
    EXPECT_TRUE (run (kJobInstallWithCatalog, drive.folder)) << told;
    desktop::BegunJob::leave (InstalledFolder::removing, { "LOOPS", other.getFullPathName(), "LOOPS Volume", "2", drive.first });
    drive.exchange();
    EXPECT_EQ (completeGivenUpInstalls(), "");
    // Drops the note that was left open, so that the next part checks the uninstall alone.
    desktop::BegunJob::settle (InstalledFolder::removing, [] (auto&) { return true; });
    // The last field is the identity of the drive. It makes the note wait for that drive instead
    // of working on the first one with the same path.
    desktop::BegunJob::leave ("uninstall", { "LOOPS", "LOOPS Volume", "2", other.getFullPathName(), "", drive.first });
    completeUninstalls();
    removeAwaitedPreviews();
    EXPECT_TRUE (other.getChildFile ("A.mov").existsAsFile());

    drive.exchange (drive.first);
    removeAwaitedPreviews();
    EXPECT_FALSE (other.exists());

    // The right one isn't connected, and the backup comes first.
    EXPECT_TRUE (run (kJobInstallWithCatalog, drive.folder)) << told;
    drive.exchange();
    EXPECT_TRUE (giveUp().contains ("can't be reached"));
    removeAwaitedPreviews();
    EXPECT_TRUE (other.getChildFile ("A.mov").existsAsFile());
    drive.exchange (drive.first);
    removeAwaitedPreviews();
    EXPECT_FALSE (other.exists());

    // Neither is connected, and he begins a new library elsewhere.
    const auto away = drive.folder.getSiblingFile ("away"), next = media.getChildFile ("catalog");
    ASSERT_TRUE (Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, library.getFullPathName()));
    EXPECT_TRUE (run (kJobInstallWithCatalog, library)) << told;
    ASSERT_TRUE (drive.folder.moveFileTo (away));
    EXPECT_TRUE (giveUp().contains ("can't be reached"));
    // He goes over to a new library while the old one is out of reach. The open promise must keep
    // the old path and drive, and not follow to the new place.
    EXPECT_TRUE (next.createDirectory() && FolderMove::follow (library, next));
    ASSERT_TRUE (away.moveFileTo (drive.folder));
    drive.exchange();
    removeAwaitedPreviews();
    EXPECT_TRUE (folder.getChildFile ("A.mov").existsAsFile());
    drive.exchange (drive.first);
    removeAwaitedPreviews();
    EXPECT_FALSE (folder.exists());
    EXPECT_TRUE (Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, {}));
    disc.deleteRecursively();
}

// It had played from the web before.
TEST_F (UsersFiles, StayOnTheBackupOfADriveWhereTheVolumeWasNotInstalledAgain)
{
    test::NamedDrive drive ("DATA");
    const auto preview = drive.folder.getChildFile ("LOOPS/A.mov");

    if (! drive.canBeMade)
        GTEST_SKIP() << "No drives can be made here.";

    EXPECT_TRUE (run (kJobInstallWithCatalog, drive.folder)) << told;
    EXPECT_TRUE (previewFrom (kPreviewsOnWeb, CreateProductDetailData ("LOOPS Volume", "2")));
    // Sets the notes back to earlier ones, so that the install below counts as a new attempt on
    // top of what was there.
    MadeForVolume ("LOOPS").noteAsEarlier();
    EXPECT_TRUE (run (kJobInstall, drive.folder)) << told;
    {
        test::ModalAnswers answers ({ watch });
        // The abort leaves the earlier previews, which are hidden while the volume plays from the
        // web. They are still known by their folder.
        AbortInstallation (job);
    }
    EXPECT_EQ (MadeForVolume::findHidden ("LOOPS"), preview.getParentDirectory());
    drive.exchange();
    EXPECT_TRUE (giveUp().contains ("can't be reached"));
    // The backup is connected, and the previews on it are left alone. Only after the exchange back
    // do those of the first drive go.
    removeAwaitedPreviews();
    EXPECT_TRUE (preview.existsAsFile());
    drive.exchange (drive.first);
    removeAwaitedPreviews();
    EXPECT_FALSE (preview.exists());
    disc.deleteRecursively();
}

// The drive was pulled out in the middle of an install or a move, and the next start finds its backup, where all is as it was before.
TEST_F (UsersFiles, ComeBackOnceTheirDriveIsThereAndNotItsBackup)
{
    test::NamedDrive drive ("DATA");
    const auto library = drive.folder.getChildFile ("catalog"), moved = drive.folder.getChildFile ("Videos/catalog"),
               film = library.getChildFile ("LOOPS/A.mov"), away = drive.folder.getSiblingFile ("away");
    const auto newFilm = film.getSiblingFile ("B.mov"), texture = own.getChildFile ("Oak.png"), newTexture = own.getChildFile ("Elm.png");

    if (! drive.canBeMade)
        GTEST_SKIP() << "No drives can be made here.";

    // Runs the job in a child that kills itself on the way. The parent keeps its own state and
    // goes on with what is left on the disk.
    const auto dieDuring = [] (const std::function<void()>& job)
    {
        if (const auto killed = fork(); killed == 0)
        {
            job();
            _exit (0);
        }
        else
            waitpid (killed, nullptr, 0);
    };
    // The time of the first file is kept and given to each later one. The film on the backup then
    // has the same contents and time as the one on the drive, and can't be told from it.
    auto lay = [time = std::optional<timespec>()] (const File& file) mutable
    {
        write (file, "bought");
        time = time ? time : Utilities::getTimeOf (file);
        EXPECT_TRUE (Utilities::giveTime (file, *time));
    };
    // Sets the real drive aside, builds a backup with the film as it was, and lets the program
    // start with it. Nothing may happen there. Then the real drive comes back.
    const auto startWithBackup = [&]
    {
        EXPECT_TRUE (drive.folder.moveFileTo (away));
        lay (film);
        drive.exchange();
        BegunInstall::settle();
        EXPECT_EQ (FolderMove::settle(), "");
        EXPECT_EQ (film.loadFileAsString(), "bought");
        EXPECT_TRUE (drive.folder.deleteRecursively() && away.moveFileTo (drive.folder));
        drive.exchange (drive.first);
    };

    lay (film);
    write (texture, "bought");
    ASSERT_TRUE (Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, library.getFullPathName()));
    dieDuring ([&]
    {
        MadeForVolume made ("LOOPS");
        FilesOfOthers others (made);
        // Two files are replaced and two new ones come, one of each on the drive and one at home.
        // So the start can settle the half at home and has to leave the other half open.
        replace (film, made, others);
        replace (texture, made, others);
        desktop::BegunJob::leave ("install", { "LOOPS", newFilm.getFullPathName(), newTexture.getFullPathName() });

        for (const auto& file : { newFilm, newTexture })
        {
            write (file, "new");
            made.add (file);
        }

        raise (SIGKILL);
    });
    startWithBackup();
    EXPECT_TRUE (film.loadFileAsString() == "new" && newFilm.existsAsFile());
    EXPECT_TRUE (texture.loadFileAsString() == "bought" && ! newTexture.exists()) << "these lie at home";
    // With the right drive the second half is settled: the film comes back and the new one goes.
    BegunInstall::settle();
    EXPECT_TRUE (film.loadFileAsString() == "bought" && ! newFilm.exists());
    EXPECT_TRUE (texture.loadFileAsString() == "bought" && texture.deleteFile());

    ASSERT_TRUE (moved.getParentDirectory().createDirectory());
    // The child watches the top folder of the drive. The move on one drive renames the library,
    // which is reported as a deletion there, and the kill strikes right then.
    dieDuring ([&]
    {
        const int folder = open (drive.folder.getFullPathName().toRawUTF8(), O_RDONLY);
        fcntl (folder, F_SETSIG, SIGKILL);
        fcntl (folder, F_NOTIFY, DN_DELETE);
        // The copying function must not be needed, as both places are on one drive. It returns
        // false, so a move that called it would fail.
        FolderMove::move (library, moved, [] (auto&) { return false; });
    });
    startWithBackup();
    EXPECT_FALSE (library.exists());
    EXPECT_TRUE (FolderMove::settle().contains ("has been completed"));
    EXPECT_EQ (Utilities::getDefaultKorvane3CatalogPath(), moved.getFullPathName());
    EXPECT_TRUE (Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, {}));
    MadeForVolume ("LOOPS").forget();

    // He has the volume at home by then, and nothing else of it lies on that drive.
    lay (film);
    dieDuring ([&]
    {
        MadeForVolume made ("LOOPS");
        FilesOfOthers others (made);
        replace (film, made, others);
        raise (SIGKILL);
    });
    startWithBackup();
    EXPECT_EQ (film.loadFileAsString(), "new");
    // A row says that he owns the volume again. The film on the drive still has to come back,
    // though the volume itself counts as installed.
    KorvaneDB::execute ("INSERT INTO All_Products_Table (volumeName, previewDiscId, productInfo) VALUES ('L', 'LOOPS', 1)");
    BegunInstall::settle();
    EXPECT_EQ (film.loadFileAsString(), "bought");
    KorvaneDB::execute ("DELETE FROM All_Products_Table WHERE volumeName = 'L'");
    MadeForVolume ("LOOPS").forget();
    getTrash().deleteRecursively();
    disc.deleteRecursively();
}

// He had moved the library home meanwhile.
TEST_F (UsersFiles, AreNotTakenForABackupOnceTheirDriveWasFormattedAnew)
{
    test::NamedDrive drive ("DATA");
    const auto library = drive.folder.getChildFile ("catalog"), home = media.getChildFile ("catalog");

    if (! drive.canBeMade)
        GTEST_SKIP() << "No drives can be made here.";

    ASSERT_TRUE (library.createDirectory()
                  && Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, library.getFullPathName()));
    EXPECT_TRUE (run (kJobInstallWithCatalog, library)) << told;
    // Copies and then lets the move empty the first place. It is used for both directions, home
    // and back to the drive.
    const auto move = [] (const File& from, const File& to)
    {
        return FolderMove::move (from, to, [&] (auto& copy) { return from.copyDirectoryTo (copy); });
    };
    EXPECT_TRUE (move (library, home));
    // The path is the same, but the drive has another identity, as after formatting. The library
    // really lies there after the second move, so it must not be treated as a backup.
    drive.exchange();
    EXPECT_TRUE (move (home, library));
    EXPECT_TRUE (run (kJobMove, media)) << told;
    giveUp();
    EXPECT_FALSE (ofUser.exists());
    EXPECT_TRUE (Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, {}));
    disc.deleteRecursively();
}

// Such as one at /mnt/data, to which he has moved the volume alone.
TEST_F (UsersFiles, StayOnTheBackupOfADiskThatHasItsPlace)
{
    // The drive has a place outside those where sticks are mounted, so the program can't go by the
    // usual folders and needs the disk's own number.
    test::NamedDrive disk (test::unusedOnOtherDrive());
    const auto folder = disk.folder.getChildFile ("LOOPS"), preview = folder.getChildFile ("A.mov");

    if (! disk.canBeMade)
        GTEST_SKIP() << "No drives can be made here.";

    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory()) && run (kJobMove, disk.folder)) << told;
    disk.exchange();
    EXPECT_TRUE (giveUp().contains ("can't be reached"));
    removeAwaitedPreviews();
    EXPECT_TRUE (preview.existsAsFile());
    disk.exchange (disk.first);
    removeAwaitedPreviews();
    EXPECT_FALSE (folder.exists());

    // It isn't connected when he gives the volume up.
    const auto away = disk.folder.getSiblingFile (disk.folder.getFileName() + "-away");
    EXPECT_TRUE (run (kJobInstallWithCatalog, disk.folder)) << told;
    // The mark of sharing mustn't change the outcome: the disk is away at the uninstall, the wrong
    // one appears, and only the right one is cleared.
    sharedFolders::noteAsShared (folder, true);    // another machine had the volume there, too
    ASSERT_TRUE (disk.folder.moveFileTo (away));
    EXPECT_TRUE (giveUp().contains ("can't be reached") && away.moveFileTo (disk.folder));
    disk.exchange();
    removeAwaitedPreviews();
    EXPECT_TRUE (preview.existsAsFile());
    disk.exchange (disk.first);
    removeAwaitedPreviews();
    EXPECT_FALSE (folder.exists());

    // The program was killed during the uninstall, and nothing tells any more which disk the volume was on.
    EXPECT_TRUE (run (kJobInstallWithCatalog, disk.folder)) << told;
    // The knowledge about the folder's disk is dropped. What is left is the number in the note of
    // the cut-off uninstall, and that has to be enough.
    desktop::noteDriveOf (folder, desktop::Drive::noLonger);
    desktop::BegunJob::leave ("uninstall", { "LOOPS", "LOOPS Volume", "2", folder.getFullPathName(), "", disk.first });
    disk.exchange();
    completeUninstalls();
    removeAwaitedPreviews();
    EXPECT_TRUE (preview.existsAsFile());
    disk.exchange (disk.first);
    removeAwaitedPreviews();
    EXPECT_FALSE (folder.exists());
    disc.deleteRecursively();
}

// A home that was copied without the times of its files: nobody can tell which the user has changed.
TEST_F (UsersFiles, AreSaidToStayWhenThatIsNearlyAll)
{
    const auto home = media.getChildFile ("home"), folder = home.getChildFile ("LOOPS");
    EXPECT_TRUE (home.createDirectory() && run (kJobInstallWithCatalog, home)) << told;

    // All times lie 90 days ahead, so each file looks as if he had changed it. The uninstall
    // leaves them and says that they have changed, not that they were added.
    for (const auto& file : folder.findChildFiles (File::findFiles, true))
        file.setLastModificationTime (juce::Time::getCurrentTime() + juce::RelativeTime::days (90));

    test::ModalAnswers answers ({ watch });
    const auto said = giveUpProduct ("LOOPS Volume", "2", true).joinIntoString ({});
    EXPECT_TRUE (said.contains (folder.getFullPathName() + " have changed")) << said;
    EXPECT_TRUE (folder.getChildFile ("A.mov").existsAsFile());
    home.deleteRecursively();
    disc.deleteRecursively();
}

TEST_F (UsersFiles, StayWhenTheyAreSavedDuringAMove)
{
    const auto otherDrive = test::unusedOnOtherDrive();
    write (ofUser.getChildFile ("wall.png"), "before");
    write (ofUser.getChildFile ("roof.png"), "roof");
    write (ofUser.getChildFile ("door.bmp"), "old door");
    write (ofUser.getChildFile ("photos.db"), "1");
    write (ofUser.getChildFile ("film.mov"), "its first frame");
    // The stream stays open through the whole move, so the film is being written to, even though
    // its contents don't change.
    juce::FileOutputStream render (ofUser.getChildFile ("film.mov"));    // by another program, which has paused
    const auto link = ofUser.getChildFile ("latest.png");
    ASSERT_TRUE (ofUser.getChildFile ("roof.png").createSymbolicLink (link, true));
    bool takesTags = false;
    // The function copies first and then changes the source, as somebody would who works on while
    // the files are copied. What was changed after its copy must stay in the old place.
    EXPECT_TRUE (FolderMove::move (ofUser, otherDrive, [&] (const File& copy)
    {
        desktop::copy (ofUser, copy);
        // Tags are set on the source and emptied on the copy. Where the drives can hold them, the
        // tag must arrive although the copying didn't bring it.
        takesTags = test::tag (ofUser.getChildFile ("roof.png"), "best of all") && test::tag (copy.getChildFile ("roof.png"), "");
        write (ofUser.getChildFile ("wall.png"), "painted meanwhile");
        write (ofUser.getChildFile ("door.bmp"), "new door");    // as long, and copied from an old disk
        write (ofUser.getChildFile ("photos.db"), "2");          // twice within a second
        // Both times lie in the same second and differ only in their nanoseconds. A comparison in
        // whole seconds would take the changed file for the copied one.
        EXPECT_TRUE (Utilities::giveTime (copy.getChildFile ("photos.db"), { 1700000000, 123456789 })
                     && Utilities::giveTime (ofUser.getChildFile ("photos.db"), { 1700000000, 987654321 }));
        return ofUser.getChildFile ("door.bmp").setLastModificationTime (juce::Time (2001, 0, 1, 0, 0));
    }));
    EXPECT_EQ (contentsOf (media), (Contents { { "LOOPS/door.bmp", "new door" }, { "LOOPS/film.mov", "its first frame" },
                                               { "LOOPS/photos.db", "2" }, { "LOOPS/wall.png", "painted meanwhile" } }));
    EXPECT_FALSE (link.isSymbolicLink()) << "else the old place is never free again";
    EXPECT_TRUE (FolderMove::tellWhatStayed (ofUser).contains (ofUser.getChildFile ("wall.png").getFullPathName()));
    EXPECT_EQ (test::getTag (otherDrive.getChildFile ("roof.png")), takesTags ? "best of all" : "");
    // The new place has the state at the time of copying, and the link has become a file with the
    // picture's contents. Each changed file is still in the old place.
    EXPECT_EQ (contentsOf (otherDrive), (Contents { { "door.bmp", "old door" }, { "latest.png", "roof" }, { "photos.db", "1" },
                                                    { "wall.png", "before" }, { "roof.png", "roof" } }));
    otherDrive.deleteRecursively();
    disc.deleteRecursively();
}

// A server, for instance, on which others look for them.
TEST_F (UsersFiles, StayOnADriveThatIsMountedAmongPreviews)
{
    const auto otherDrive = test::unusedOnOtherDrive(), projects = ofUser.getChildFile ("projects");
    const auto* place = projects.getFullPathName().toRawUTF8();
    ASSERT_TRUE (run (kJobInstallWithCatalog, media) && projects.createDirectory()) << told;

    // The test gets a mount namespace of its own and makes it private, so that what is mounted
    // here isn't seen by the rest of the system and can't outlive the process.
    if (unshare (CLONE_NEWNS) != 0 || mount (nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0
         || mount ("none", place, "tmpfs", 0, nullptr) != 0)
        GTEST_SKIP() << "Nothing can be mounted here.";

    // The folder is the root of another drive. If it went to the trash with the volume, emptying
    // the trash would reach into that drive.
    giveUp();
    EXPECT_TRUE (projects.isDirectory()) << "else it is emptied with the trash as soon as it answers again";

    write (projects.getChildFile ("notes.txt"), "months");
    const auto sameDrive = own.getSiblingFile ("moved");

    // One target lies on another drive, where files are copied, and one on the same drive, where
    // renaming would do. In both cases what is mounted stays behind and is named.
    for (const auto& target : { otherDrive, sameDrive })
    {
        write (ofUser.getChildFile ("wall.png"), "wall");
        EXPECT_TRUE (FolderMove::move (ofUser, target, [&] (const File& copy) { desktop::copy (ofUser, copy); return true; }));
        EXPECT_EQ (contentsOf (media), (Contents { { "LOOPS/projects/notes.txt", "months" } }));
        EXPECT_TRUE (FolderMove::tellWhatStayed (ofUser).contains ("notes.txt"));
        target.deleteRecursively();
    }

    EXPECT_EQ (umount (place), 0);
    disc.deleteRecursively();
}

// The library is all that else lies on a stick, and the desktop puts files back from its trash alone.
TEST_F (UsersFiles, StayInTheTrashOfADriveFromWhichALibraryMoves)
{
    const auto drive = media.getChildFile ("drive"), to = media.getChildFile ("catalog"),
               film = drive.getChildFile (".Trash-1000/files/film.mov");
    const auto* place = drive.getFullPathName().toRawUTF8();

    if (! drive.createDirectory() || unshare (CLONE_NEWNS) != 0 || mount (nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0
         || mount ("none", place, "tmpfs", 0, nullptr) != 0)
        GTEST_SKIP() << "Nothing can be mounted here.";

    write (film, "months");
    // This folder is only called like a trash and lies further down, so it is a part of the
    // library and has to move.
    write (drive.getChildFile ("My/.Trash-1000/a.mov"), "only called so");
    EXPECT_TRUE (film.getSiblingFile ("empty").createDirectory());
    // Uses the program's own copying thread, as it is the one that has to leave out the trash at
    // the top of the drive.
    EXPECT_TRUE (FolderMove::move (drive, to, [&] (const File& copy)
    {
        KvCopyThread thread;
        thread.setSourcePath (drive);
        thread.setDestinationPath (copy);
        thread.run();
        return thread.hasCopied();
    }));
    EXPECT_EQ (contentsOf (to), (Contents { { "My/.Trash-1000/a.mov", "only called so" } }));
    EXPECT_EQ (contentsOf (drive), (Contents { { ".Trash-1000/files/film.mov", "months" } }));
    EXPECT_TRUE (film.getSiblingFile ("empty").isDirectory());
    // The trash neither counts as something that stayed nor as something that the copy lacks, so
    // he isn't told of it.
    EXPECT_EQ (FolderMove::tellWhatStayed (drive), "");
    EXPECT_EQ (FolderMove::tellWhatCopyLacks (drive, to), "");
    EXPECT_EQ (umount (place), 0);
    disc.deleteRecursively();
}

// After an error the system lets nobody write there. The previews are still the program's once that is over.
TEST_F (UsersFiles, AreNotWhatAnUninstallCouldNotRemoveFromAReadOnlyDrive)
{
    const auto drive = media.getChildFile ("drive"), folder = drive.getChildFile ("LOOPS");
    const auto* place = drive.getFullPathName().toRawUTF8();

    if (! drive.createDirectory() || unshare (CLONE_NEWNS) != 0 || mount (nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0
         || mount ("none", place, "tmpfs", 0, nullptr) != 0)
        GTEST_SKIP() << "Nothing can be mounted here.";

    EXPECT_TRUE (run (kJobInstallWithCatalog, drive)) << told;
    // Mounts the same drive again, now only for reading. The files are intact, but each attempt to
    // delete one fails.
    EXPECT_EQ (mount ("none", place, "tmpfs", MS_REMOUNT | MS_RDONLY, nullptr), 0);
    const auto said = giveUp();
    // The failure has to be named as what it is. Files that couldn't be removed must not be passed
    // off as his own.
    EXPECT_TRUE (said.contains ("read-only") && ! said.contains ("may be yours")) << said;
    EXPECT_TRUE (MadeForVolume::tellOfUsersFiles (folder).contains ("read-only")) << "as after an uninstall of templates";
    removeAwaitedPreviews();
    // Once writing is possible again the next start removes them, as they were still known as the
    // program's.
    EXPECT_EQ (mount ("none", place, "tmpfs", MS_REMOUNT, nullptr), 0);
    EXPECT_TRUE (folder.getChildFile ("A.mov").existsAsFile());
    removeAwaitedPreviews();
    EXPECT_FALSE (folder.exists());

    // Nothing of the former edition is in the way.
    write (disc.getChildFile ("Korvane3/A.mov"), "of the new edition");
    EXPECT_TRUE (run (kJobInstallWithCatalog, drive) && told.isEmpty()) << told;
    giveUp();
    EXPECT_EQ (umount (place), 0);
    disc.deleteRecursively();
}

// Where a group may write, any of its members can keep the copy, and leave something of his under its name.
TEST_F (UsersFiles, ArriveThoughSomebodyTakesTheWorkFolderAway)
{
    const auto otherDrive = test::unusedOnOtherDrive();
    const auto aside = otherDrive.getSiblingFile (otherDrive.getFileName() + "-aside");
    write (ofUser.getChildFile ("wall.png"), "wall");
    EXPECT_TRUE (FolderMove::move (ofUser, otherDrive, [&] (const File& copy)
    {
        // The copy is written below a working folder that is reached by a link. Two levels up, the
        // link's target is the folder that a member of the group could take away.
        const auto outer = copy.getParentDirectory().getParentDirectory().getLinkedTarget();
        EXPECT_TRUE (outer.getParentDirectory() == aside.getParentDirectory() && outer.moveFileTo (aside));
        desktop::copy (ofUser, copy);
        return true;
    }));
    // The move has to end with the complete library in its place, though the folder was renamed in
    // the middle of the copying.
    EXPECT_EQ (contentsOf (otherDrive), (Contents { { "wall.png", "wall" } }));
    EXPECT_FALSE (ofUser.exists());

    for (const auto& left : { aside, otherDrive, disc })
        left.deleteRecursively();
}

// Else the old place is never free again.
TEST_F (UsersFiles, StayAloneWhenALibraryMovesToADriveWithoutLinks)
{
    const auto stick = test::unusedOnOtherDrive(), spot = ofUser.getChildFile ("Spot");
    const auto link = spot.getChildFile ("Spot.aep"), toServer = spot.getChildFile ("wall.png");
    write (spot.getChildFile ("Spot Sources/Spot.aep"), "template");
    // Both links lead nowhere. The first names a file that would lie beside it under an old path,
    // so it is one that the program laid. The second leads to a server and is his.
    ASSERT_TRUE (File ("/before/Spot/Spot Sources/Spot.aep").createSymbolicLink (link, true)
                 && File ("/server/wall.png").createSymbolicLink (toServer, true));
    // The function copies the template alone, without the links, as on a drive that can't hold
    // any. The move has to end in spite of that.
    EXPECT_TRUE (FolderMove::move (ofUser, stick, [&] (const File& copy)
    {
        desktop::copy (spot.getChildFile ("Spot Sources"), copy.getChildFile ("Spot/Spot Sources"));
        return true;
    }));
    EXPECT_FALSE (link.isSymbolicLink());
    EXPECT_TRUE (toServer.isSymbolicLink()) << "the user's own";
    stick.deleteRecursively();
    ofUser.deleteRecursively();
    disc.deleteRecursively();
}

// Where several people share the folder of a volume, a colleague couldn't reach hers in the home of the one who moves it.
TEST_F (UsersFiles, MoveWithThoseOfOthersOnlyWhenAsked)
{
    const auto shared = ofUser.getChildFile ("More"), film = shared.getChildFile ("Bea/cut.mov");
    EXPECT_TRUE (run (kJobInstallWithCatalog, media)) << told;
    write (film, "hers");

    // Gives the folder to another user id, and keeps the group. Only root may do that, so the test
    // is passed over elsewhere.
    if (chown (film.getParentDirectory().getFullPathName().toRawUTF8(), 12345, gid_t (-1)) != 0)
        GTEST_SKIP() << "Only root can give files away.";

    EXPECT_EQ (chmod (shared.getFullPathName().toRawUTF8(), 0777), 0);

    // After "No" nothing moves. With "Yes" a second question follows, which names the file itself,
    // as it isn't the volume's.
    for (auto* answer : { "No", "Yes" })
    {
        std::vector<test::ModalAnswers::Answer> user { test::saying (film.getParentDirectory().getFullPathName() + " is somebody else's", answer) };
        const bool isWanted = answer == String ("Yes");

        if (isWanted)
            user.push_back (test::saying (film.getFullPathName(), "Yes"));

        test::ModalAnswers answers (user);
        const bool isMoved = run (kJobMove, own.getParentDirectory());
        EXPECT_TRUE (isMoved == isWanted && film.exists() != isMoved) << told;
    }

    own.deleteRecursively();
    disc.deleteRecursively();
}

// Whoever moves such a library wants to give the other drive away.
TEST_F (UsersFiles, MoveFromBehindALink)
{
    const auto link = media.getChildFile ("Textures"), to = media.getChildFile ("New");
    write (ofUser.getChildFile ("My/wall.png"), "wall");
    ASSERT_TRUE (ofUser.createSymbolicLink (link, true));
    // The move is asked for by the link, while the copying reads from the folder behind it.
    // Afterwards both are gone, and the new place is a real folder.
    EXPECT_TRUE (FolderMove::move (link, to, [&] (const File& copy) { desktop::copy (ofUser, copy); return true; }));
    EXPECT_EQ (contentsOf (media), (Contents { { "New/My/wall.png", "wall" } }));
    EXPECT_FALSE (to.isSymbolicLink() || link.isSymbolicLink());
    disc.deleteRecursively();
}

// One leads up to the library, whose folder has another name then, and one by a link that he lays anew each year.
TEST_F (UsersFiles, AreLinkedAsBeforeWhenALibraryMoves)
{
    const auto otherDrive = test::unusedOnOtherDrive(), year = media.getChildFile ("2026"), now = media.getChildFile ("Now");
    // The link Now leads to the folder of the year by a relative path. He changes it each year, so
    // a link to it must not be replaced by one to 2026.
    ASSERT_TRUE (year.createDirectory() && File::createSymbolicLink (now, "2026", false));

    for (const auto& to : { media.getChildFile ("New"), otherDrive })
    {
        // "My/all" leads up to the library itself, and Photos out of it to Now. Both are relative,
        // so the first still fits after a move and the second doesn't.
        ASSERT_TRUE (ofUser.getChildFile ("My").createDirectory() && File::createSymbolicLink (ofUser.getChildFile ("My/all"), "..", false)
                     && File::createSymbolicLink (ofUser.getChildFile ("Photos"), "../Now", false));
        EXPECT_TRUE (FolderMove::move (ofUser, to, [&] (const File& copy)
        {
            KvCopyThread thread;
            thread.setSourcePath (ofUser);
            thread.setDestinationPath (copy);
            thread.run();
            return thread.hasCopied();
        }));
        EXPECT_EQ (to.getChildFile ("My/all").getNativeLinkedTarget(), "..");
        // The link out of the library becomes an absolute one and still leads to Now, as "../Now"
        // would be looked for beside the new place.
        EXPECT_EQ (to.getChildFile ("Photos").getNativeLinkedTarget(), now.getFullPathName());
        to.deleteRecursively();
    }

    disc.deleteRecursively();
}

// In an older catalog that came from elsewhere the volume's folder is a link to the user's own.
TEST_F (UsersFiles, StayBehindALinkWhenTheVolumeMoves)
{
    const auto older = test::temporaryFolder(), link = older.getChildFile ("LOOPS");
    EXPECT_TRUE (run (kJobCatalogOnly, media)) << told;
    write (ofUser.getChildFile ("thesis.odt"), "years");
    ASSERT_TRUE (ofUser.createSymbolicLink (link, true));
    TzThreadWithProgressWindow window;
    // The migration uses the older catalog where it is, so the volume's folder is known by the
    // path of the link.
    MigrateThread ({ { "LOOPS Volume", "2", "LOOPS", link.getFullPathName(), {} } }, {}, window).run();
    job.productRecord.catalogFolder = link.getFullPathName();
    EXPECT_TRUE (run (kJobMove, own.getParentDirectory())) << told;
    // The move takes a copy and leaves what lies behind the link, which isn't the volume's to
    // empty. The message says that the files are there, too.
    EXPECT_TRUE (told.contains ("are still there, too")) << told;
    giveUp();
    EXPECT_EQ (contentsOf (media), (Contents { { "LOOPS/thesis.odt", "years" } }));

    for (const auto& folder : { ofUser, own, disc })
        folder.deleteRecursively();
}

// They came with an older catalog, and name clips that the user has put there.
TEST_F (UsersFiles, StayWithTemplatesThatNobodyInstalledHere)
{
    const auto older = test::temporaryFolder(), titles = older.getChildFile ("TITLES");
    write (older.getChildFile ("UpdatesXML/TITLES.xml"),
           "<product id='Quickdeck for AE' name='Quickdeck for AE' version='1'><volume id='Titles' name='Titles' preview_discid='TITLES'>"
           "<parent><folder id='Titles' type1='4' PID='37' VID='Titles' Version='1'><content id='T1' type1='4' type2='Quickdeck for AE' "
           "PID='37' VID='Titles' Version='1'/></folder></parent></volume></product>");
    // The description of the templates names film.mov as a source. That list came with the older
    // catalog, so it doesn't prove that the film is a part of them.
    write (titles.getChildFile ("film.mov"), "the user's film");
    write (titles.getChildFile ("TzProject.xml"), "<TzProject><Sources><Source ID='1' FileName='film.mov'/></Sources></TzProject>");
    TzThreadWithProgressWindow window;
    MigrateInfoThread survey ({ kMigrateFromFolder, older.getFullPathName() }, window);
    survey.run();
    MigrateThread (survey.found, {}, window).run();
    EXPECT_TRUE (MyProductsDB::isMyProduct ("Titles", "1"));
    // The migrated templates were never installed here, so nothing is noted as made. The folder
    // stays as a whole, and he is told where it is.
    EXPECT_TRUE (giveUpProduct ("Titles", "1", true).joinIntoString ({}).contains ("There are still files in " + titles.getFullPathName()));
    EXPECT_EQ (titles.getChildFile ("film.mov").loadFileAsString(), "the user's film");
    disc.deleteRecursively();
}

// He has removed the bought ones from Korvane, and kept their films. What a stranger's catalog says of his own can't be used.
TEST_F (UsersFiles, StayWhenTemplatesOfTheirNameCantBeTakenOver)
{
    struct Killed : MigrateThread
    {
        using MigrateThread::MigrateThread;

        // The progress is reported while files are copied. The first step above zero ends the
        // process, so the kill comes in the middle of the work and needs no clock.
        void setProgress (double fraction) override
        {
            if (fraction > 0)
                raise (SIGKILL);
        }
    };

    const auto older = test::temporaryFolder(), film = installed ("TITLES/A.mov"), trash = getTrash();
    const String item = "<content id='T1' type1='4' type2='Quickdeck for AE' PID='37' VID='Titles' Version='1'/></folder>";
    // Two folders are opened and none is closed, so the document can't be read as a whole. It is
    // still found by the survey, and the migration has to fail later.
    write (older.getChildFile ("UpdatesXML/TITLES.xml"),
           "<product id='Quickdeck for AE' name='Quickdeck for AE' version='1'><volume id='Titles' name='Titles' preview_discid='TITLES'>"
           "<parent><folder id='One'>" + item + "<folder id='Two'>" + item + "</parent></volume></product>");

    // A and B are also among the kept films, C is only the stranger's, and D only his. So the test
    // sees replaced, added and untouched files.
    for (auto* name : { "A.mov", "B.mov", "C.mov" })
        write (older.getChildFile ("TITLES").getChildFile (name), "a stranger's");

    for (const bool isKilled : { false, true })
    {
        SCOPED_TRACE (isKilled);
        desktop::MadeFiles bought ("volume TITLES");
        EXPECT_TRUE (bought.makeFolder (film.getParentDirectory()));

        for (auto* name : { "A.mov", "B.mov", "D.mov" })
        {
            write (film.getSiblingFile (name), String ("bought ") + name);
            bought.add (film.getSiblingFile (name));
        }

        TzThreadWithProgressWindow window;
        MigrateInfoThread survey ({ kMigrateFromFolder, older.getFullPathName() }, window);
        survey.run();

        // In the first round no child is made: -1 takes the place of its number, and the migration
        // runs here. In the second the child runs it and is expected to end by the signal.
        if (const auto killed = isKilled ? fork() : -1; killed == 0)
            Killed (survey.found, installed ({}), window).run();
        else if (int status = 0; isKilled)
            EXPECT_TRUE (waitpid (killed, &status, 0) == killed && WIFSIGNALED (status));
        else
            MigrateThread (survey.found, installed ({}), window).run();

        // Both settlements of a start run, and in the first round they have nothing left to do.
        // All three bought films must be there afterwards, and nothing of C.mov.
        BegunInstall::settle();
        settleMigrations();
        std::set<String> left;

        for (const auto& [path, contents] : contentsOf (film.getParentDirectory()))
            if (contents.startsWith ("bought"))
                left.insert (contents);

        EXPECT_EQ (left, (std::set<String> { "bought A.mov", "bought B.mov", "bought D.mov" }));
        EXPECT_FALSE (film.getSiblingFile ("C.mov").exists());
        bought.forget();

        for (const auto& folder : { film.getParentDirectory(), trash })
            folder.deleteRecursively();
    }

    disc.deleteRecursively();
}

// He has kept the films of templates that had this name. "Keep existing files" is ticked, or the disc can't be read.
TEST_F (UsersFiles, StayWhenAnInstallThatKeepsWhatIsThereIsAborted)
{
    const auto film = own.getChildFile ("Film.mov"), trash = getTrash();

    for (const bool isDiscThere : { true, false })
    {
        SCOPED_TRACE (isDiscThere);
        desktop::MadeFiles templates ("volume LOOPS");
        // The folder and the film are noted for "volume LOOPS", which is the name that the disc's
        // volume gets as well. The abort finds them among its own notes.
        EXPECT_TRUE (templates.makeFolder (own));
        write (film, "bought");
        templates.add (film);

        job.jobKind = kJobInstallWithCatalog;
        job.installPath = own.getParentDirectory().getFullPathName();
        CatalogThread installer;
        // In the first round files that exist are kept. In the second this is off, but the disc
        // was deleted at the end of the first round, so the install can't even begin.
        installer.setKeepExistingFiles (isDiscThere);
        installer.populateDataList ({ &job });
        installer.run();
        EXPECT_EQ (job.completed, isDiscThere);
        // Takes the volume out of the catalog again, so that the abort sees an install that isn't
        // finished.
        MyProductsDB::removeMyProduct (job.productRecord);    // as long as it goes on it isn't his

        test::ModalAnswers answers ({ watch });
        job.installPath = own.getParentDirectory().getFullPathName();
        AbortInstallation (job);
        EXPECT_EQ (contentsOf (own), (Contents { { "Film.mov", "bought" } }));
        own.deleteRecursively();
        trash.deleteRecursively();
        disc.deleteRecursively();
    }
}

// An earlier version has left the path of a file that it could not delete.
TEST_F (UsersFiles, StayWhereAnotherFileWasToBeDeletedOnce)
{
    // The log lies in the program's own folder. Only a plain file there may be deleted by it: the
    // name own here hides the fixture's member.
    const auto own = desktop::Folders::maker(), left = own.getChildFile ("left.mov"), log = own.getChildFile ("DeleteFileLog.txt");
    write (left, "in use");
    write (ofUser.getChildFile ("film.mov"), "film");

    const auto link = own.getChildFile ("link");
    ASSERT_TRUE (media.createSymbolicLink (link, false));

    // The first path is his folder, the second leads to it by a link inside the program's folder,
    // and the third is a file as it should be. Only the last one may go.
    for (const auto& file : { ofUser, link.getChildFile (ofUser.getFileName()), left })
    {
        write (log, file.getFullPathName() + "\n");
        removeFileLeftToDelete();
    }

    EXPECT_EQ (contentsOf (media), (Contents { { "LOOPS/film.mov", "film" } }));
    EXPECT_FALSE (left.exists());
    link.deleteFile();
    disc.deleteRecursively();
}

// What lies below the empty folder of a drive is hidden as soon as that is back, and makes it look connected until then.
TEST_F (UsersFiles, StayInSightWhenTheCatalogsDriveIsMissing)
{
    // The catalog is set to a folder below media that doesn't exist, as when its drive isn't
    // mounted.
    ASSERT_TRUE (Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, media.getChildFile ("catalog").getFullPathName()));

    {
        const test::ModalAnswers answers ({ test::ModalAnswers::click ("OK") });
        // After the message the program may go on, but it must not make the missing folder. The
        // two checks below see that neither a document nor a folder appears.
        EXPECT_TRUE (canKeepDocuments());
    }

    EXPECT_FALSE (SavedDocument::keep ("LOOPS", disc.getChildFile ("Korvane3/LOOPS.xml"), {}));
    EXPECT_EQ (media.getNumberOfChildFiles (File::findFilesAndDirectories), 0);
    ASSERT_TRUE (Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, {}));
    disc.deleteRecursively();
}

// He has made the folder of filters, and nobody else can write there.
TEST_F (UsersFiles, AreKnownByADocumentAtHomeWhenTheCatalogIsAColleagues)
{
    const auto catalog = media.getChildFile ("his"), document = disc.getChildFile ("Korvane3/LOOPS.xml");
    // A plain file takes the place of the folder Filter, so nothing can be written there. The
    // document then has to be kept at home, together with its filters.
    ASSERT_TRUE (catalog.getChildFile ("UpdatesXML/Filter").create());
    ASSERT_TRUE (Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, catalog.getFullPathName()));
    EXPECT_TRUE (SavedDocument::keep ("LOOPS", document, document));

    const auto kept = SavedDocument::placeOf ("LOOPS");
    EXPECT_EQ (kept, Utilities::getCatalogLocation().getChildFile ("catalog/UpdatesXML/LOOPS.xml"));
    EXPECT_TRUE (kept.hasIdenticalContentTo (document) && SavedDocument::filtersOf (kept).deleteFile() && kept.deleteFile());
    ASSERT_TRUE (Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, {}));
    disc.deleteRecursively();
}

// All lines, each with its own folders. The second time an earlier version has installed them: then a few may stay that no item names.
TEST_F (Install, NothingIsLeftOfTheDemoVolumes)
{
    // The second round forgets the notes, so the uninstall has to go by the catalog's names alone.
    for (const bool isFromBefore : { false, true })
    {
        emptyCatalogFolder();
        ASSERT_TRUE (installDemoVolumes());

        if (isFromBefore)
            desktop::MadeFiles::forEach ([] (auto& made) { made.forget(); });

        // The list is a copy of the products at this moment, so it can be walked through while
        // each round removes one of them.
        for (const auto& volume : MyProductsDB::getMyProducts())
        {
            test::ModalAnswers answers ({ watch });
            giveUpProduct (volume.volumeName, volume.version, true);
        }

        juce::StringArray left;

        // Only what begins with DEMO_ counts. In the second round one line and two kinds of names
        // are excused, as the catalog has no item that would name them.
        for (const auto& file : installed ({}).findChildFiles (File::findFiles, true, "*", File::FollowSymlinks::no))
            if (const auto path = file.getRelativePathFrom (installed ({})); path.startsWith ("DEMO_")
                 && ! (isFromBefore && (path.startsWith ("DEMO_TZF") || path.endsWith ("AB0101_B.mov") || path.endsWith (".gob"))))
                left.add (path);

        EXPECT_EQ (left.joinIntoString ("\n"), "") << isFromBefore;
    }
}

// A disc that nobody knows may call its volume like one of the user's.
TEST_F (UsersFiles, ComeBackWhenAnotherVolumeHadTheirPlace)
{
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory()));
    desktop::MadeFiles::forEach ([] (auto& made) { made.forget(); });    // by an earlier version
    disc.deleteRecursively();
    const auto other = makeDisc ("OTHER");
    // The other disc says that it has the same volume in version 99, which passes for a newer
    // edition.
    edit (other.getChildFile ("Korvane3/OTHER.xml"), "OTHER Volume", "LOOPS Volume");
    edit (other.getChildFile ("Korvane3/OTHER.xml"), "version='2'", "version='99'");
    const auto found = KvAutomaticInstall::installFromDisc();
    ASSERT_EQ (found.size(), 1u);
    EXPECT_TRUE (found[0].inCatalog);    // so the user is asked first

    job = jobFor (other);
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory()));
    EXPECT_EQ (MyProductsDB::getMyProduct ("LOOPS Volume")->version, "99");

    // Nor does a stranger's disc make the catalog forget which volume lay there.
    const auto strange = makeDisc ("LOOPS");
    // A third disc has the first one's name, but another volume. It is refused, so the catalog
    // still knows what LOOPS is when the earlier edition has to come back.
    edit (strange.getChildFile ("Korvane3/LOOPS.xml"), "LOOPS Volume", "Free Loops");
    auto counterfeit = jobFor (strange);
    EXPECT_FALSE (Install::run (counterfeit));
    strange.deleteRecursively();

    test::ModalAnswers answers ({ watch, watch, watch, watch, watch });

    // First the abort finds files of the other edition, then none. For the second round the
    // replacement and the catalog entry are laid by hand, without any files.
    for (const bool isAnyCopied : { true, false })
    {
        if (! isAnyCopied)
        {
            MadeForVolume::noteReplaced ("LOOPS Volume", "OTHER");
            job.productRecord.catalogFolder = installed ("OTHER").getFullPathName();
            EXPECT_TRUE (MyProductsDB::addMyProduct (job.productRecord, "Swoopets"));
        }

        AbortInstallation (job);
        EXPECT_EQ (MyProductsDB::getMyProduct ("LOOPS Volume")->version, "2");
    }

    // An empty folder is all that the broken install has left, while version 2 is already shown.
    // The abort must not remove that, so exactly one entry is left.
    installed ("OTHER").createDirectory();    // it is broken off while the earlier one is still shown
    AbortInstallation (job);
    EXPECT_EQ (integerOf ("SELECT count (*) FROM All_Products_Table WHERE productInfo >= 0"), 1);

    EXPECT_TRUE (run (kJobInstall, own.getParentDirectory()));
    // The uninstall of 99 has to give version 2 back with its old folder and its films, which no
    // job in between may have touched.
    giveUpProduct ("LOOPS Volume", "99", true);
    EXPECT_EQ (MyProductsDB::getMyProduct ("LOOPS Volume")->version, "2");
    EXPECT_EQ (MyProductsDB::getMyProduct ("LOOPS Volume")->catalogFolder, own.getFullPathName());
    EXPECT_TRUE (own.getChildFile ("A.mov").existsAsFile());
    EXPECT_FALSE (installed ("OTHER").exists());
    giveUpProduct ("LOOPS Volume", "2", true);    // what the program hasn't noted may be the user's
    EXPECT_TRUE (own.getChildFile ("A.mov").existsAsFile());
    own.deleteRecursively();
    getTrash().deleteRecursively();
    other.deleteRecursively();
}

TEST_F (UsersFiles, PlayFromTheWebAgainWhenAnotherEditionHasGone)
{
    const auto other = makeDisc ("OTHER"), document = findCatalogDocument (other, "OTHER");
    edit (document, "OTHER Volume", "LOOPS Volume");
    edit (document, "version='2'", "version='99'");
    {
        test::ModalAnswers answers ({ watch });
        // The first edition has no files here at all. What has to come back later is only the
        // choice to play it from the web.
        EXPECT_TRUE (previewFrom (kPreviewsOnWeb, *describeVolume (findCatalogDocument (disc, "LOOPS"))));
    }

    job = jobFor (other);
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    {
        test::ModalAnswers answers ({ watch });
        giveUpProduct ("LOOPS Volume", "99", true);
    }

    const auto volume = MyProductsDB::getMyProduct ("LOOPS Volume");
    ASSERT_TRUE (volume);
    // Version and option are put into one text, so that a wrong value of either shows in the
    // message: "2" and the option for the web.
    EXPECT_EQ (volume->version + " " + String (volume->option), "2 " + String (kPreviewsOnWeb));

    for (const auto& folder : { other, disc })
        folder.deleteRecursively();
}

TEST_F (UsersFiles, AreNotBackOnceHeHasGivenThemUpWhenAnotherEditionHasGone)
{
    const auto other = makeDisc ("OTHER"), document = findCatalogDocument (other, "OTHER");
    edit (document, "OTHER Volume", "LOOPS Volume");
    edit (document, "version='2'", "version='99'");
    ASSERT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    // He has uninstalled the first edition himself before the other one comes. So the other one
    // replaces nothing, and its uninstall has nothing to bring back.
    giveUp();
    auto newer = jobFor (other);
    ASSERT_TRUE (Install::run (newer));
    {
        test::ModalAnswers answers ({ watch });
        giveUpProduct ("LOOPS Volume", "99", true);
    }

    EXPECT_FALSE (MyProductsDB::getMyProduct ("LOOPS Volume"));

    for (const auto& folder : { other, disc })
        folder.deleteRecursively();
}

// It has the name and the version of the volume that the user has, and only its own half goes.
TEST_F (UsersFiles, StayWhenANewPressingIsAborted)
{
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    const auto again = makeDisc ("AGAIN"), document = again.getChildFile ("Korvane3/AGAIN.xml"), half = installed ("AGAIN/A.mov");
    edit (document, "AGAIN Volume", "LOOPS Volume");
    takeIn (document);
    // Only a part of the new pressing has arrived. Film and folder are noted for its disc, so the
    // abort knows what is its own.
    write (half, "half");

    for (const auto& file : { half, half.getParentDirectory() })
        MadeForVolume ("AGAIN").add (file);

    {
        test::ModalAnswers answers ({ watch });
        AbortInstallation (jobFor (again));
    }

    // The half goes without a trace, also without one in the trash, as he never had it complete.
    EXPECT_FALSE (half.getParentDirectory().exists() || getTrash().exists());
    EXPECT_TRUE (own.getChildFile ("A.mov").existsAsFile());
    EXPECT_EQ (MyProductsDB::getMyProduct ("LOOPS Volume")->catalogFolder, own.getFullPathName());
    SavedDocument::placeOf ("AGAIN").deleteFile();
    again.deleteRecursively();
    giveUp();
    disc.deleteRecursively();
}

// The catalog names no folder for it then.
TEST_F (UsersFiles, AreFoundAgainAfterAVolumeHasPlayedFromTheWeb)
{
    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory()));
    job.productRecord.option = kPreviewsOnWeb;
    // kJobNothing only writes the choice into the catalog. The folder is taken out of the entry
    // there, and from then on the notes are the only way to find the previews.
    EXPECT_TRUE (run (kJobNothing, own));
    EXPECT_EQ (MyProductsDB::getMyProduct ("LOOPS Volume")->catalogFolder, "");
    EXPECT_EQ (MadeForVolume::findHidden ("LOOPS"), own);

    // In the first pass the volume is installed once more and then played from the web again. In
    // the second it already plays from there. Both must leave the folder known.
    for (int i = 0; i < 2; ++i)    // "Preview from the Web" when he installs it once more, also twice
    {
        EXPECT_TRUE (i != 0 || run (kJobInstall, own.getParentDirectory())) << told;
        EXPECT_TRUE (previewFrom (kPreviewsOnWeb, CreateProductDetailData ("LOOPS Volume", "2")));
        EXPECT_EQ (MadeForVolume::findHidden ("LOOPS"), own);
    }

    auto sources = jobFor (disc);    // a paused install of these is aborted
    // A job for the source clips of the same volume, which has another disc. Its abort must not
    // touch the previews, nor make them count as kept.
    sources.productRecord.installationType = kInstallSourceDisc;
    sources.productRecord.previewDiscId = "LOOPS_S01";
    CatalogThread installer;
    installer.populateDataList ({ &sources });
    installer.run();
    EXPECT_FALSE (sources.completed || MadeForVolume ("LOOPS").isKept (own.getChildFile ("A.mov")));
    AbortInstallation (sources);
    EXPECT_TRUE (MyProductsDB::getMyProduct ("LOOPS Volume") && own.getChildFile ("A.mov").existsAsFile());
    giveUp();
    EXPECT_FALSE (own.getChildFile ("A.mov").exists());

    // After an abort there is nothing to be found.
    const auto place = media.getChildFile ("Films");
    job = jobFor (disc);
    EXPECT_TRUE (run (kJobInstallWithCatalog, place));
    job.productRecord.option = kPreviewsOnWeb;
    EXPECT_TRUE (run (kJobNothing, place));
    job = jobFor (disc);
    job.installPath = place.getFullPathName();
    test::ModalAnswers answers ({ watch });
    AbortInstallation (job);
    EXPECT_TRUE (place.createDirectory());
    // After the abort the folder is gone. An empty one with the same name is made again, and must
    // not pass for the hidden previews.
    EXPECT_EQ (MadeForVolume::findHidden ("LOOPS"), File());
    disc.deleteRecursively();
}

// The signal comes with the first file that goes, or that comes back, or with the whole folder when nothing else is in it.
TEST_F (UsersFiles, AreBackThoughTheProgramWasKilledWhileAnInstallWasGivenUp)
{
    ASSERT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    const auto bought = contentsOf (own);

    const std::vector<String> some { "A.mov", "More/C.mov" };
    std::vector<String> all;

    for (const auto& [name, text] : bought)
        all.push_back (name);

    // Each case watches one folder for one kind of change. The first two replace only some films,
    // so files are deleted and created in it. In the third all are replaced, and the folder can go
    // as a whole.
    const struct { File watched; int moment; std::vector<String> replaced; } cases[] { { own, DN_DELETE, some }, { own, DN_CREATE, some },
                                                                                      { own.getParentDirectory(), DN_DELETE, all } };

    for (const auto& [watched, moment, replaced] : cases)
    {
        SCOPED_TRACE (watched.getFullPathName() + " " + String (moment));

        for (const auto& name : replaced)
            write (disc.getChildFile ("Korvane3").getChildFile (name), "a stranger's");

        MadeForVolume ("LOOPS").noteAsEarlier();
        job.jobKind = kJobInstall;
        CatalogThread installer;
        installer.populateDataList ({ &job });
        // The installer is paused before it runs. The new films are in place after that, but the
        // old ones still wait to be brought back.
        installer.SetIsPaused (true);
        installer.run();
        EXPECT_EQ (own.getChildFile ("A.mov").loadFileAsString(), "a stranger's");

        if (const auto killed = fork(); killed == 0)
        {
            const int folder = open (watched.getFullPathName().toRawUTF8(), O_RDONLY);
            fcntl (folder, F_SETSIG, SIGKILL);
            fcntl (folder, F_NOTIFY, moment);
            // kJobRemove gets the volume's folder itself, unlike the other kinds. The watch is set
            // up just before, so it sees only what this job does.
            run (kJobRemove, own);
            _exit (0);
        }
        else
            waitpid (killed, nullptr, 0);

        // The first call completes what was begun and names the volume. The second has to be
        // empty, or each start would tell it again.
        EXPECT_TRUE (completeGivenUpInstalls().contains ("LOOPS Volume"));
        EXPECT_EQ (completeGivenUpInstalls(), "");
        EXPECT_EQ (contentsOf (own), bought);
        EXPECT_TRUE (MyProductsDB::isMyProduct ("LOOPS Volume", "2"));
        job.installPath = own.getParentDirectory().getFullPathName();
    }

    giveUp();
    getTrash().deleteRecursively();
    disc.deleteRecursively();
}

// What was begun goes on with the next start: a volume without its previews must not look installed.
TEST_F (UsersFiles, StayAfterAnUninstallThatWasCutOff)
{
    EXPECT_TRUE (run (kJobInstallWithCatalog, media));
    write (ofUser.getChildFile ("thesis.odt"), "years");
    job.completed = false;    // a part was left for later
    // Stores the job as paused. The uninstall has to drop this as well, or else the program would
    // offer to go on with a volume that is gone.
    InstallSessionInfo::UpdateInstallSessionInfo ({ job });
    ASSERT_GT (InstallSessionInfo::IsVolumeInstallationPaused ("LOOPS Volume", "2"), 0);
    const auto killed = fork();

    if (killed == 0)
    {
        // The child has deleted one film when it is killed. What is left looks like an installed
        // volume with a gap, and only the note tells what was under way.
        const desktop::BegunJob begun ("uninstall", { "LOOPS", "LOOPS Volume", "2", ofUser.getFullPathName() });
        ofUser.getChildFile ("A.mov").deleteFile();
        raise (SIGKILL);
    }

    waitpid (killed, nullptr, 0);
    // The message is put together from its three parts: what was completed, that the films are in
    // the trash, and what of his is still in the folder.
    EXPECT_EQ (completeUninstalls(), String ("The uninstall of LOOPS Volume was interrupted, and has been completed.\n\n")
                                         + MadeForVolume::inTrash + "\n\n" + MadeForVolume::tellOfUsersFiles (ofUser));
    EXPECT_EQ (completeUninstalls(), "");
    EXPECT_EQ (InstallSessionInfo::IsVolumeInstallationPaused ("LOOPS Volume", "2"), -1);
    EXPECT_FALSE (MyProductsDB::isMyProduct ("LOOPS Volume", "2"));
    NewCatalogThread restore (media);
    restore.run();
    EXPECT_TRUE (restore.GetRestoredProducts().empty());    // only his thesis is there
    EXPECT_EQ (contentsOf (media), (Contents { { "LOOPS/thesis.odt", "years" } }));
    disc.deleteRecursively();
}

// In the library's own folder, where the program puts most of them.
TEST_F (UsersFiles, StayInTheLibraryUnderTheNamesOfPreviews)
{
    Contents users;

    // Assigning inside the call fills the map and the file with the same text, so the expectation
    // can't differ from what was written.
    for (auto* name : { "A.mov", "B.mov", "More/C.mov" })
        write (own.getChildFile (name), users[name] = String ("graded ") + name);

    EXPECT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;
    // The first install may have noted the paths without writing them. The second one must not
    // take his films for the program's because of that.
    EXPECT_TRUE (run (kJobInstall, own.getParentDirectory())) << told;    // nothing of it is the program's, this time either
    EXPECT_EQ (contentsOf (own), users);
    giveUp();

    NewCatalogThread restore (own.getParentDirectory());
    restore.run();
    EXPECT_TRUE (MyProductsDB::isMyProduct ("LOOPS Volume", "2"));
    giveUp();
    EXPECT_EQ (contentsOf (own), users);
    own.deleteRecursively();
    disc.deleteRecursively();
}

namespace
{
    // Does anything that the program can do with a volume, and what a user does in the same folders, in an order that the seed chooses.
    struct Walk
    {
        // The generator is std::mt19937, whose numbers are fixed by the standard, so a seed always
        // gives the same choices. Even seeds put a plain file in the place of the trash.
        Walk (UsersFiles& t, int seed) : test (t), random ((unsigned) seed)
        {
            for (const auto& place : places)
                place.createDirectory();

            if (seed % 2 == 0)    // a drive on which nobody may make one
                trash.create();

            fill (test.disc, "bought");
            fill (edition, "newer");
            const auto document = edition.getChildFile ("Korvane3/LOOPS2.xml");
            test.edit (document, "LOOPS2 Volume", "LOOPS Volume");
            test.edit (document, "version='2'", "version='3'");
        }

        ~Walk()
        {
            // Two rounds at most are needed: the first uninstall may bring back the other edition,
            // and the second takes that. With nothing installed uninstall does nothing.
            for (int editions = 2; --editions >= 0;)    // the earlier one comes back
                uninstall (true);

            EXPECT_FALSE (MyProductsDB::getMyProduct ("LOOPS Volume")) << steps.joinIntoString ("\n");

            for (const auto& folder : { test.media, test.own, test.installed ("LOOPS2"), edition, trash })
                folder.deleteRecursively();

            desktop::MadeFiles::forEach ([] (auto& made) { made.forget(); });
        }

        // False: something that he has made is nowhere any more.
        bool step()
        {
            // The three numbers below 24 and the place are drawn first, so the walk stays the same
            // for a seed even if an action makes no use of them.
            const auto place = places[pick (3)];
            const int action = pick (24);
            const auto before = findInPlace();
            steps.add (String (action) + " " + place.getFullPathName());

            if (action == 22)
                copyHome();
            else if (action == 23)
                copyOnlyLibrary();
            else if (action < 7)
                work (action, place.getChildFile (pick (3) == 0 ? "LOOPS2" : "LOOPS"));
            else if (! use (action, place).contains (MadeForVolume::inTrash))
                expectInPlace (before);

            const auto found = findWorks();
            return std::all_of (works.begin(), works.end(), [&] (auto& work) { return found.contains (work); });
        }

        juce::StringArray steps;

    private:
        int pick (int count)    { return int (random() % (unsigned) count); }

        // A preview says of which disc it is.
        static void fill (const File& disc, const String& kind)
        {
            for (auto* name : { "A.mov", "B.mov", "More/C.mov" })
                Install::write (disc.getChildFile ("Korvane3").getChildFile (name), "preview " + kind + " " + name);
        }

        static std::set<String> findIn (std::initializer_list<File> folders)
        {
            std::set<String> found;

            // Only short files are read. Those of the walk are single lines, and large ones such
            // as databases or pictures would only cost time.
            for (const auto& folder : folders)
                for (const auto& file : folder.findChildFiles (File::findFiles, true, "*", File::FollowSymlinks::no))
                    if (file.getSize() < 100)
                        found.insert (file.loadFileAsString());

            return found;
        }

        std::set<String> findInPlace() const    { return findIn ({ test.media, desktop::Folders::maker() }); }
        std::set<String> findWorks() const      { return findIn ({ test.media, desktop::Folders::maker(), trash }); }

        // Nobody has told him to look into the trash before he empties it.
        void expectInPlace (const std::set<String>& before) const
        {
            const auto now = findInPlace();

            for (const auto& work : before)
                EXPECT_TRUE (! work.startsWith ("work") || now.contains (work)) << work << "\n" << steps.joinIntoString ("\n");
        }

        // The user
        void work (int action, const File& folder)
        {
            static constexpr const char* names[] { "A.mov", "B.mov", "More/C.mov", "Source/A.mov", "notes.txt", "A.prproj" };
            const auto other = places[pick (3)].getChildFile ("LOOPS");

            // insert returns the place of the new text in the set, so the file gets exactly what
            // is remembered. The number of steps makes each text unique.
            if (action < 4)
                test.write (folder.getChildFile (names[pick (6)]), *works.insert ("work " + String (steps.size())).first);
            else if (action == 4)
                folder.deleteRecursively();
            else if (! other.exists())
                (action == 5 ? folder : test.disc).copyDirectoryTo (other);

            const auto found = findWorks();
            // Whatever he has overwritten or deleted himself is no loss, so it is taken off the
            // list right after his action.
            std::erase_if (works, [&] (auto& work) { return ! found.contains (work); });    // by himself
        }

        // To another machine, by a way that gives all files new times.
        void copyHome() const
        {
            for (const auto& folder : { test.media, places[2] })
                for (const auto& file : folder.findChildFiles (File::findFiles, true, "*", File::FollowSymlinks::no))
                    file.setLastModificationTime (juce::Time::getCurrentTime() + juce::RelativeTime::days (steps.size()));
        }

        // Nothing is left of what was noted there.
        void copyOnlyLibrary() const
        {
            // While the drive is away a part of the library can't be reached, so the action is
            // left out.
            if (test.media.getChildFile ("away").exists())
                return;

            copyHome();
            desktop::Folders::maker().getChildFile ("Made").deleteRecursively();

            // Both editions may be in the catalog, and removing one can bring up the other, so it
            // is asked twice before the library is searched anew.
            for (int editions = 2; --editions >= 0;)
                if (const auto volume = MyProductsDB::getMyProduct ("LOOPS Volume"))
                    MyProductsDB::removeMyProduct (*volume);

            NewCatalogThread (places[2]).run();
        }

        // The program. It returns what that tells him.
        String use (int action, const File& place)
        {
            const auto volume = MyProductsDB::getMyProduct ("LOOPS Volume");
            test.told.clear();

            switch (action)
            {
                case 9:
                    if (! volume)
                        takeOver (place.getChildFile ("LOOPS"), pick (3) == 0 ? File() : places[pick (3)]);

                    break;
                case 10: case 11: case 12:
                    if (volume)
                    {
                        test.job.productRecord = *volume;
                        test.run (action == 10 ? kJobCopy : action == 11 ? kJobMove : kJobAssignFolder, place);
                    }

                    break;
                case 13:   uninstall (true);             break;
                case 14:   uninstall (pick (2) == 0);    break;
                case 15:   NewCatalogThread (place).run();    break;
                case 16:   abort (place);                break;
                case 17:   changeDrive();                break;
                case 18:   removeAwaitedPreviews();      break;
                case 19:   completeUninstalls();         break;
                case 20:
                    install (edition, kJobInstallWithCatalog, place);
                    break;
                case 21:
                    if (volume)
                    {
                        test.job.productRecord = getOwned();
                        test.job.productRecord.option = kPreviewsOnWeb;
                        test.run (kJobNothing, place);
                    }

                    break;
                // The numbers 7 and 8 end here, as 9 to 21 have cases of their own. In one of four
                // runs the disc is changed to the counterfeit or back before it is installed.
                default:
                    if (pick (4) == 0)
                        takeCounterfeit();

                    install (test.disc, volume ? kJobInstall : kJobInstallWithCatalog, place);
            }

            return test.told;
        }

        void install (const File& disc, InstallJobKind kind, const File& place)
        {
            test.job = test.jobFor (disc);

            if (test.run (kind, place))
                installed = disc.getChildFile ("Korvane3/A.mov").loadFileAsString().upToLastOccurrenceOf (" ", true, false);
        }

        // Or the bought one again. It has the same names, but other items.
        void takeCounterfeit() const
        {
            const auto document = test.disc.getChildFile ("Korvane3/LOOPS.xml");
            // The item in the document shows which state the disc has, so each call changes to the
            // other one, and the films are refilled to match.
            const bool isBought = document.loadFileAsString().contains ("'A'");
            test.edit (document, isBought ? "'A'" : "'B'", isBought ? "'B'" : "'A'");
            fill (test.disc, isBought ? "counterfeit" : "bought");
        }

        static std::vector<test::ModalAnswers::Answer> progressIf (bool isShown)
        {
            return isShown ? std::vector<test::ModalAnswers::Answer> { Install::watch } : std::vector<test::ModalAnswers::Answer>();
        }

        void uninstall (bool withPreviews)
        {
            if (const auto volume = MyProductsDB::getMyProduct ("LOOPS Volume"))
            {
                // A progress window comes only if there are previews to remove, in the catalog's
                // folder or hidden while the volume plays from the web. An answer too many or too
                // few would be noticed.
                const bool isAnyThere = volume->option == kPreviewsInstalled || MadeForVolume::findHidden (getOwned().previewDiscId) != File();
                const File folder (File::isAbsolutePath (volume->catalogFolder) ? volume->catalogFolder : String());
                // If he keeps the previews, all that lies in the folder is his from now on. It is
                // read before the uninstall and joined to his works after it.
                auto kept = withPreviews ? std::set<String>() : findIn ({ folder });    // his own from here on, whatever is installed next
                test::ModalAnswers answers (progressIf (withPreviews && isAnyThere));
                test.told = giveUpProduct ("LOOPS Volume", volume->version, withPreviews).joinIntoString ({});
                works.merge (kept);

                if (withPreviews)
                    std::erase_if (works, [this] (auto& work) { return work.startsWith (installed); });
            }
        }

        static MyProductData getOwned()
        {
            const auto volumes = MyProductsDB::getMyProducts();
            return *std::find_if (volumes.begin(), volumes.end(), [] (auto& volume) { return volume.volumeName == "LOOPS Volume"; });
        }

        // As if an older version had installed it there. Without a target it is used where it is.
        static void takeOver (const File& folder, const File& target)
        {
            // Without a folder there is nothing to take over, and a migration needs a disc that
            // the catalog knows.
            if (! folder.isDirectory() || ! KorvaneDB::isPreviewDiscExists ("LOOPS"))
                return;

            TzThreadWithProgressWindow window;
            MigrateThread ({ { "LOOPS Volume", "2", "LOOPS", folder.getFullPathName(), {} } }, target, window).run();
        }

        void abort (const File& place)
        {
            test.job = test.jobFor (test.disc);
            test.job.installPath = place.getFullPathName();
            const auto folder = place.getChildFile ("LOOPS");

            // The catalog names the folder, but it isn't there, as with the drive away. The abort
            // would be an uninstall then, so that is used, with its own count of windows.
            if (const auto volume = MyProductsDB::getMyProduct ("LOOPS Volume"); ! folder.isDirectory() && volume
                 && volume->catalogFolder == folder.getFullPathName())
                return uninstall (true);    // which is the same, but for what the user is told

            if (! folder.isDirectory())
                return AbortInstallation (test.job);

            // Removes the folder's previews directly and then brings back the earlier edition by
            // hand, which AbortInstallation would do behind its windows.
            test.run (kJobRemove, folder);    // as that does, without its windows
            ownEarlierEdition ("LOOPS Volume");
        }

        void changeDrive()
        {
            const auto& drive = places[1];
            const auto away = test.media.getChildFile ("away");

            // Takes the drive away and leaves an empty folder, or brings it back. If something was
            // written into the empty folder meanwhile, it can't be mounted there, and nothing
            // happens.
            if (! away.exists())
                EXPECT_TRUE (drive.moveFileTo (away) && drive.createDirectory());
            else if (drive.getNumberOfChildFiles (File::findFilesAndDirectories) == 0)
                EXPECT_TRUE (drive.deleteFile() && away.moveFileTo (drive));
        }

        UsersFiles& test;
        const File edition = test.makeDisc ("LOOPS2");
        std::mt19937 random;
        std::set<String> works;
        String installed { "nothing" };    // how the previews begin that came last
        // Made before the places, and asked for only once: the walk changes whether it is a file
        // or a folder, but never its path.
        const File trash = Install::getTrash();
        const File places[3] { test.media.getChildFile ("Films"), test.media.getChildFile ("Drive"), test.own.getParentDirectory() };
    };
}

// WALKS=1000 looks for more.
TEST_F (UsersFiles, StayWhateverHappensInWhateverOrder)
{
    const int walks = juce::jmax (5, juce::SystemStats::getEnvironmentVariable ("WALKS", {}).getIntValue());

    // The walks end with the first failure, so the steps that are printed belong to it. With the
    // seed from the message the same walk can be run again.
    for (int seed = 1; seed <= walks && ! HasFailure(); ++seed)
    {
        Walk walk (*this, seed);

        for (int i = 0; i < 40 && ! HasFailure(); ++i)
            EXPECT_TRUE (walk.step()) << "lost in walk " << seed << "\n" << walk.steps.joinIntoString ("\n");
    }

    disc.deleteRecursively();
}

// Lists and packages can foresee what editors and host programs call his work.
TEST_F (UsersFiles, AreToldFromClipsInTheFolderOfAVolume)
{
    const auto place = media.getChildFile ("Films"), folder = place.getChildFile ("RINGS_D01");
    addItem (addCategory (addVolume (kAnimbench, "Rings", "1", kVolumeOwned, { { "previewDiscId", "RINGS_D01" } }), "Rings"), { "ring" });
    // Each line has a file and what is expected of it: noted as brought, replaced since, the
    // user's, and fit to be a clip. A replaced file isn't called his, but may be used as one,
    // while family.mov in the volume's folder is the other way round.
    const struct { const char* file; bool isNoted, isReplaced, isOfUser, canBeMedia; } cases[] {
        { "RINGS_D01/brought.mov", true, false, false, true }, { "RINGS_D01/replaced.mov", true, true, false, true },
        { "RINGS_D01/family.mov", false, false, true, false }, { "RINGS_D01/Source/Ring_High.mov", false, false, true, true },
        { "OTHER_D01/family.mov", false, false, false, true }
    };

    {
        MadeForVolume made ("RINGS_D01");    // it has made the folder for volumes, too
        ASSERT_TRUE (folder.createDirectory());
        made.add (place);
        made.add (folder);

        for (const auto& one : cases)
        {
            const auto file = place.getChildFile (one.file);
            ASSERT_TRUE (file.create());

            // Only these are noted as the volume's. The note has to come before the contents
            // change, so that the replaced file differs from what was noted.
            if (one.isNoted)
                made.add (file);

            EXPECT_TRUE (! one.isReplaced || file.replaceWithText ("his own cut"));
        }
    }

    for (const auto& one : cases)
    {
        EXPECT_EQ (isAddedByUser (place.getChildFile (one.file)), one.isOfUser) << one.file;
        EXPECT_EQ (canBeMedia (place.getChildFile (one.file)), one.canBeMedia) << one.file;
    }
}

// Whole folders are copied from there. A document on it tells nothing: a project can have been collected there that has a disc's name.
TEST_F (UsersFiles, AreNotInstalledFromADriveThatIsOnlyCalledLikeADisc)
{
    // A memory drive is mounted on the path of the disc, so a folder of the same name is now the
    // root of a drive. The pointer stays valid, as disc keeps its path.
    const auto* place = disc.getFullPathName().toRawUTF8();
    const auto expected = [this] (const String& film)
    {
        EXPECT_EQ (own.getChildFile ("A.mov").loadFileAsString().substring (0, 5), film);
    };
    ASSERT_TRUE (run (kJobInstallWithCatalog, own.getParentDirectory())) << told;

    if (unshare (CLONE_NEWNS) != 0 || mount (nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0
         || mount ("none", place, "tmpfs", 0, nullptr) != 0)
        GTEST_SKIP() << "Nothing can be mounted here.";

    // The disc is made anew on the mounted drive, with a film that begins with "B.mov". The first
    // five letters then tell from which of the two the installed film came.
    write (makeDisc ("LOOPS").getChildFile ("Korvane3/A.mov"), String::repeatedString ("B.mov", 100000));
    const auto question = "you have a drive of that name", nothing = "Nothing was taken from your drive \"LOOPS\"";

    // The drive has the name of the volume's disc or that of its collection. Either is enough to
    // ask, and after "No" nothing may have been taken from it.
    for (const auto& [ofVolume, ofCollection] : { std::pair ("LOOPS", ""), { "LOOPS_D09", "LOOPS" } })
    {
        std::vector jobs { jobFor (disc) };
        jobs.front().productRecord.previewDiscId = ofVolume;
        jobs.front().productRecord.libraryDiscId = ofCollection;
        // Three windows come in this order: the progress, which ends by itself, the question, and
        // the message that nothing was taken.
        const test::ModalAnswers user ({ test::itEndsByItself, test::saying (question, "No"), test::saying (nothing) });
        EXPECT_EQ (InstallRun().run (jobs), InstallResult::failed);
        expected ("A.mov");
    }

    for (const bool isKnown : { false, true })
    {
        std::vector jobs { jobFor (disc) };
        std::vector<test::ModalAnswers::Answer> answers { watch };

        // In the first round he agrees, and the replaced film is announced. In the second the
        // drive is known and the film the same, so only the progress is left.
        if (! isKnown)
            answers.insert (answers.end(), { test::saying (question, "Yes"), watch, test::saying (MadeForVolume::outOfWay) });

        const test::ModalAnswers user (answers);
        EXPECT_EQ (InstallRun().run (jobs), InstallResult::complete);
        expected ("B.mov");
    }

    EXPECT_EQ (umount (place), 0);
}
