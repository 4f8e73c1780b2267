// Every job that changes the user's files is cut off before each change that it makes, as by a kill. Then the program starts anew: his files
// and the volume are as before the job, or as after it, and nothing is lost.
#include <cutoff/FileChanges.h>
#include <fuzz/Inputs.h>
#include <korvane3/addons/PlugInInstallThread.h>
#include <korvane3/catalog/BegunJobs.h>
#include <korvane3/catalog/DemoVolumes.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/migrate/VolumeMigration.h>
#include <korvane3/catalog/packages/BroughtFiles.h>
#include <korvane3/catalog/refill/SavedVolumes.h>
#include <korvane3/catalog/tests/InstallFixture.h>
#include <korvane3/catalog/uninstall/UninstallList.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/downloads/PackageInstallThread.h>
#include <korvane3/downloads/PackageInstaller.h>
#include <korvane3/downloads/WatchFolderSettings.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/products/projects/ProjectFilesCopy.h>
#include <platform/InPlace.h>
#include <testkit/Dialogs.h>
#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>

namespace
{
    File home()      { return File::getSpecialLocation (File::userHomeDirectory); }
    File media()     { return home().getChildFile ("Media"); }
    File trash()     { return Install::getTrash(); }
    File library()   { return File (Utilities::getDefaultKorvane3CatalogPath()); }

    // Another drive, which has no trash.
    File stick()     { return File (std::getenv ("CUTOFF_STICK")); }

    // The contents name the kind and the file, as "bought A.mov" or "another More/C.mov". So a
    // file can be followed by its contents wherever a job moves it, and a job can name by the kind
    // what may go.
    void fill (const File& disc, const String& kind)
    {
        for (auto* name : { "A.mov", "B.mov", "More/C.mov" })
            Install::write (disc.getChildFile ("Korvane3").getChildFile (name), kind + " " + name);
    }

    File disc (const char* id = "LOOPS")    { return desktop::Folders::volumeRoots().getFirst().getChildFile (id); }

    // The thread of the present job, for cutOff() to stop. It is atomic because the change that
    // triggers the cut can be made on another thread than the one that sets it.
    std::atomic<juce::Thread*> worker { nullptr };

    bool run (juce::Thread& thread)
    {
        // Set before the thread starts, so that even a cut at its first change finds it.
        worker = &thread;
        thread.startThread();
        return test::pumpUntil ([&] { return ! thread.isThreadRunning(); });
    }

    // The job is a copy that belongs to this function. The installer only gets its address and
    // sets completed on it, so it has to live until the thread has ended.
    bool run (CatalogManagerData job, InstallJobKind kind, const File& place, bool isPaused = false)
    {
        job.jobKind = kind;
        job.installPath = place.getFullPathName();
        CatalogThread installer;
        installer.populateDataList ({ &job });
        installer.SetIsPaused (isPaused);
        const bool hasEnded = run (installer);
        // Goes to the job's log, which the test shows when the process ends in an unexpected way.
        std::cout << installer.getNotice() << std::endl;
        // A thread that ended by itself can still have failed, so both are asked.
        return hasEnded && job.completed;
    }

    bool run (InstallJobKind kind, const File& place, bool isPaused = false)
    {
        auto job = Install::jobFor (disc());

        // Moving, removing or installing with a catalog starts from the record of the volume as it
        // is owned. A plain install goes without it, as from a fresh disc.
        if (const auto owned = MyProductsDB::getMyProduct ("LOOPS Volume"); owned && kind != kJobInstall)
            job.productRecord = *owned;

        return run (job, kind, place, isPaused);
    }

    // One job of the table below. prepare() runs once and its result is kept; run() then starts
    // from a copy of that result, once as a whole and once for each cut.
    struct Job
    {
        const char* name;
        std::function<void()> prepare;
        std::function<bool()> run;               // false: it says that it failed
        const char* mayGo = "nothing";           // how the contents begin of what need not even be in the trash: a drive can be full
        bool canGoOn = false;                    // what it had done may stay, and when it is done again all is as after it
    };

    // Leaves three sorts of files in the volume: untouched ones, one that the user has changed,
    // and one that is his alone. Later jobs may replace the first, but must not lose the others.
    void installBought()
    {
        fill (disc(), "bought");
        EXPECT_TRUE (run (kJobInstallWithCatalog, library()));
        Install::write (library().getChildFile ("LOOPS/film.prproj"), "the user's film");
        Install::write (library().getChildFile ("LOOPS/B.mov"), "the user's graded B");
    }

    void installOnStick()
    {
        fill (disc(), "bought");
        EXPECT_TRUE (run (kJobInstallWithCatalog, stick()));
        Install::write (stick().getChildFile ("LOOPS/film.prproj"), "the user's film");
    }

    // The disc gets other contents under the same names, so each file of the installed volume is
    // in the way of a new one.
    bool installAnother (const File& place)
    {
        fill (disc(), "another");
        return run (kJobInstall, place);
    }

    // He gives it up, and has his own again.
    void installAnotherForNow()
    {
        // The paused install lays the other version over the user's own. The job that follows this
        // preparation takes it back with kJobRemove.
        installBought();
        MadeForVolume ("LOOPS").noteAsEarlier();
        fill (disc(), "another");
        EXPECT_TRUE (run (kJobInstall, library(), true));
    }

    void installAnotherForNowOnStick()
    {
        installOnStick();
        MadeForVolume ("LOOPS").noteAsEarlier();
        fill (disc(), "another");
        EXPECT_TRUE (run (kJobInstall, stick(), true));
    }

    // Both have one place for their thumbnails.
    void makeEdition()
    {
        // fill() does not touch this file, so it is still on the disc when installBought() fills
        // it and installs.
        Install::write (disc().getChildFile ("Korvane3/2.tpk"), "bought thumbnails");
        installBought();
        const auto document = findCatalogDocument (Install::makeDisc ("NEWER"), "NEWER");
        // The second disc is made as "NEWER", but its document then bears the name of the first
        // volume and version 3 instead of 2. So it counts as a newer edition of what is installed.
        Install::edit (document, "NEWER Volume", "LOOPS Volume");
        Install::edit (document, "version='2'", "version='3'");
        fill (disc ("NEWER"), "newer");
        Install::write (disc ("NEWER").getChildFile ("Korvane3/2.tpk"), "newer thumbnails");
    }

    bool installEdition()    { return run (Install::jobFor (disc ("NEWER")), kJobInstallWithCatalog, library()); }

    // giveUpProduct() reports nothing here, so this is taken as done. Whether it was shows only in
    // the state afterwards.
    bool uninstall (bool withPreviews)
    {
        giveUpProduct ("LOOPS Volume", "2", withPreviews);
        return true;
    }

    // From an older catalog, into one that has some of its previews, which he has kept.
    void layOlderCatalog()
    {
        installBought();
        // Uninstalling without the previews leaves the files in place. Then B.mov is deleted, so
        // the new catalog has A and C but a gap at B.
        EXPECT_TRUE (uninstall (false) && library().getChildFile ("LOOPS/B.mov").deleteFile());    // nobody may take its place

        // A and C have the same contents as those kept in the library, B has contents that exist
        // nowhere else. The migration thus meets both equal files and one that it must bring
        // along.
        for (const auto& [name, kind] : { std::pair ("A.mov", "bought "), { "B.mov", "older " }, { "More/C.mov", "bought " } })
            Install::write (media().getChildFile ("older/LOOPS").getChildFile (name), String (kind) + name);
    }

    bool migrate()
    {
        // The migration is given the window, so the window is declared first and outlives it.
        TzThreadWithProgressWindow window;
        MigrateThread migration ({ { "LOOPS Volume", "2", "LOOPS", media().getChildFile ("older/LOOPS").getFullPathName(), {} } }, library(), window);
        return run (migration) && migration.migrated == 1;
    }

    //---- Packages

    File download()    { return TzDPreferences::GetInstance()->getDefaultWatchFolder().getChildFile ("Pack.tzd"); }

    // The kind is put both into the list of contents and into the two files, so a mix of two
    // versions of the package would show.
    void writeDownload (const Bytes& kind)
    {
        const Bytes browser = "<browser><content id='A' displayname='" + kind + "' type2='Swoopets' previewfilename='a.mov'/></browser>";
        asContainer ({ { "Browser.xml", QFFContentType::xml, browser }, { "a.mov", QFFContentType::preview, kind + " a.mov" },
                       { "b.mov", QFFContentType::preview, kind + " b.mov" } }, download());
    }

    bool installDownload()
    {
        TzDownloadInstallerThread installer ({ download() });
        return run (installer) && ! installer.getInstalled().empty();
    }

    // The package Pack.tzd lies beside a folder Pack with its files. The user changes one of them
    // and adds his own.
    void installBoughtDownload()
    {
        writeDownload ("bought");
        EXPECT_TRUE (installDownload());
        Install::write (download().withFileExtension ({}).getChildFile ("b.mov"), "the user's graded b");
        Install::write (download().withFileExtension ({}).getChildFile ("film.prproj"), "the user's film");
    }

    bool moveWatchFolder()
    {
        // The old folder is asked from the preferences at each run. When the job is done again
        // after a cut, it starts from whichever folder they name by then.
        const auto from = download().getParentDirectory(), to = media().getChildFile ("Downloads");
        return TzDownloadInstaller::RelocateWatchFolder (from, to, [&]
        {
            TzDPreferences::GetInstance()->replaceWatchFolder (from, to);
            // Written to the drive together with the change, since the next process knows only
            // what is in the file.
            TzDPreferences::GetInstance()->WritePreferenceToXML (TzDPreferences::getFile());
        });
    }

    bool installAddOn (const char* sample)
    {
        const AddOnPackage package (getDemoDiscs().getSiblingFile ("Samples").getChildFile (sample));
        PlugInInstallThread installer (package, { media() });
        const bool hasEnded = run (installer);
        std::cout << installer.getMessage() << std::endl;
        return hasEnded && installer.hasInstalled();
    }

    bool uninstallPackages (ProductTypes kind)
    {
        KvUninstallListModel list (kind);

        // The categories are opened first, and the rows are asked for anew before the packages
        // among them are ticked.
        for (auto* row : list.getRows())
            row->expanded = true;

        for (const auto* row : list.getRows())
            if (! row->isCategory)
                list.tick (*row, true);

        // An empty text means that there was no error. The first condition is needed because
        // deleting nothing would give no error either.
        return ! list.getTicked().empty() && (kind == kPlugIns ? list.DeletePlugIns() : list.DeleteFromKorvane (true)).isEmpty();
    }

    //---- Installed movies get another frame rate.

    constexpr auto movies = { "A", "B", "C" };
    File titles()    { return media().getChildFile ("Titles"); }

    // Makes three movies of plain text and, for each, a file of changes for 24 frames. Such a file
    // is a row of pieces, each with its offset, its length and then the bytes.
    void layMovies()
    {
        BroughtFiles brought (titles().getSiblingFile ("Titles.tzproject"));

        for (const String name : movies)
        {
            const auto movie = titles().getChildFile ("Clips").getChildFile (name + ".mov");
            Install::write (movie, name + " at 30, its frames");
            brought.add (movie);
            const auto file = titles().getChildFile (folderOfMovieHeaders + name + "_24.mov");
            EXPECT_TRUE (file.create());
            juce::FileOutputStream patch (file);

            // "A at 30, its frames" has 19 characters, with the 30 at offset 5. The first piece
            // writes 24 over it, the second begins just at the end and makes the file longer: "A
            // at 24, its frames, and more".
            for (const auto& [offset, bytes] : { std::pair (5, "24"), { 19, ", and more" } })
            {
                patch.writeInt (offset);
                patch.writeInt ((int) std::strlen (bytes));
                patch.write (bytes, std::strlen (bytes));
            }
        }

        brought.keep();
        // B has a partner elsewhere in the home. describe() lists it as well, so whatever the job
        // does to it counts in the comparison.
        EXPECT_TRUE (desktop::inPlace::link (titles().getChildFile ("Clips/B.mov"), media().getChildFile ("B of a backup.mov")));
    }

    // Changes the three movies where they are, with the files of changes whose names end in _24.
    // It counts as done only if nobody has stopped the thread and its result says so.
    bool changeMovies()
    {
        std::vector<CopyInfo> files;

        for (const String name : movies)
            files.push_back ({ .copyFrom = titles().getFullPathName(), .copyTo = titles().getChildFile (name + ".mov").getFullPathName(),
                               .location = "Clips" });

        CopyingPartWithProgressThread change (std::move (files), "24", false);
        return run (change) && ! change.threadShouldExit() && change.resultCode == CopyingPartWithProgressThread::prepared;
    }

    constexpr auto plugIn = "PlugIn/Woodland Looks.tzplugin", templates = "Templates/Lantern Titles.tzproject";

    // A job is known by its index here, which the test hands to the other process. That is the
    // same program, so both see the same table. The names become names of tests, so they must be
    // unique and without spaces or signs.
    const Job jobs[]
    {
        { "Install", [] { fill (disc(), "bought"); Install::write (library().getChildFile ("LOOPS/A.mov"), "the user's"); },
          [] { return run (kJobInstallWithCatalog, library()); } },
        { "InstallAnother", installBought, [] { return installAnother (library()); } },
        { "InstallAnotherWithoutTrash", installOnStick, [] { return installAnother (stick()); } },
        { "Copy", installBought, [] { return run (kJobCopy, media()); }, "nothing", true },
        { "CopyToStick", installBought, [] { return run (kJobCopy, stick()); }, "nothing", true },
        { "Move", installBought, [] { return run (kJobMove, media()); } },
        { "MoveToStick", installBought, [] { return run (kJobMove, stick()); } },
        { "MoveFromStick", installOnStick, [] { return run (kJobMove, media()); } },
        { "Migrate", layOlderCatalog, migrate, "nothing", true },
        { "GiveUp", installAnotherForNow, [] { return run (kJobRemove, library().getChildFile ("LOOPS")); }, "another" },
        { "GiveUpNew", [] { fill (disc(), "new"); EXPECT_TRUE (run (kJobInstallWithCatalog, media(), true)); },
          [] { return run (kJobRemove, media().getChildFile ("LOOPS")); }, "new" },
        { "GiveUpWithoutTrash", installAnotherForNowOnStick, [] { return run (kJobRemove, stick().getChildFile ("LOOPS")); }, "another" },
        { "InstallEdition", makeEdition, installEdition },
        { "UninstallEdition", [] { makeEdition(); EXPECT_TRUE (installEdition()); },
          [] { giveUpProduct ("LOOPS Volume", "3", true); return true; }, "newer" },
        { "Uninstall", installBought, [] { return uninstall (true); }, "bought" },
        { "UninstallFromStick", installOnStick, [] { return uninstall (true); }, "bought" },
        { "UninstallAndKeep", installBought, [] { return uninstall (false); } },
        { "Download", [] { writeDownload ("bought"); }, installDownload, "nothing", true },
        { "DownloadAnother", [] { installBoughtDownload(); writeDownload ("another"); }, installDownload, "nothing", true },
        { "UninstallDownload", installBoughtDownload, [] { return uninstallPackages (kTzDownloads); }, "bought" },
        { "MoveWatchFolder", installBoughtDownload, moveWatchFolder, "nothing", true },
        { "MoveWatchFolderOfNewDownload", [] { writeDownload ("bought"); }, moveWatchFolder, "nothing", true },
        { "Templates", [] {}, [] { return installAddOn (templates); }, "nothing", true },
        { "UninstallTemplates", [] { EXPECT_TRUE (installAddOn (templates)); }, [] { return uninstallPackages (kTzDownloads); }, "" },
        { "PlugIn", [] {}, [] { return installAddOn (plugIn); }, "nothing", true },
        { "UninstallPlugIn", [] { EXPECT_TRUE (installAddOn (plugIn)); }, [] { return uninstallPackages (kPlugIns); }, "" },
        { "ChangeMovies", layMovies, changeMovies, "nothing", true }
    };

    // As the program's start does.
    void settle()
    {
        // Runs in a new process after the cut, and before anything is compared. What a job left
        // half done must be finished or undone by these steps.
        std::cout << settleBegunJobs().joinIntoString ("\n") << std::endl;
        settleMigrations();
        TzDownloadInstaller::settle();
        TzDownloadInstaller::settleWatchFolders();
        removeAwaitedPreviews();
        SavedOwnership::save();    // as its end does
    }

    //---- What there is

    using State = std::map<String, String>;    // what lies in each place

    // What the program keeps for itself.
    bool isOwn (const File& file)
    {
        // Left out of the comparison, since these can differ though the user has lost nothing.
        // What counts in the database and in the notes is asked for separately in describe().
        const auto own = desktop::Folders::maker();
        return file.isAChildOf (home().getChildFile (".cache"))
            || file.getFileName() == "Volumes.list" || file.getFileName().startsWith ("Korvane.db")
            || file.hasFileExtension ("log;txt")
            || std::ranges::any_of (std::array { "Made", "Begun", "Unfinished" }, [&] (auto* n) { return file.isAChildOf (own.getChildFile (n)); });
    }

    // A plug-in's copy is as old as its install.
    String withoutTimes (const File& packages)
    {
        // Lists of two runs would differ by their times alone. A list that can't be parsed is
        // returned as it is, so a broken one shows as a difference.
        const auto list = juce::parseXML (packages);

        if (list != nullptr)
            for (auto* package : list->getChildIterator())
                package->removeAttribute ("time");

        return list != nullptr ? list->toString (juce::XmlElement::TextFormat().singleLine()) : packages.loadFileAsString();
    }

    // Puts all that is compared into one map: the files, the rows of the database and the notes of
    // what the program made.
    State describe()
    {
        State state;

        // Links are not followed, so nothing outside is counted. Files below 100 bytes are kept as
        // text, which lets the test name a lost one and see how it begins; larger ones are told
        // apart by their MD5. The trash's info files are skipped because they hold the time of
        // deletion.
        for (const auto& place : { home(), stick() })
            for (const auto& file : place.findChildFiles (File::findFiles, true, "*", File::FollowSymlinks::no))
                if (! isOwn (file) && ! file.isAChildOf (trash().getChildFile ("info")))
                    state[file.getFullPathName()] = file.getFileName() == "Packages.list" ? withoutTimes (file) : file.getSize() < 100 ? file.loadFileAsString() : juce::MD5 (file).toHexString();

        // A volume that has its files but no row, or the other way round, is thus a difference
        // too.
        for (const auto row : KorvaneDB::select ("SELECT previewDiscId, productInfo, option, catalogFolder FROM All_Products_Table"))
            state["volume " + row.text (0)] = row.text (1) + " " + row.text (2) + " " + row.text (3);

        // The number of rows is part of the value, so a package that was only half entered does
        // not look like a whole one.
        for (const auto row : KorvaneDB::select ("SELECT qff_file_name, source_folder_path, count (*) FROM Tz_Download_Contents GROUP BY 1, 2"))
            state["package " + row.text (0)] = row.text (1) + " " + row.text (2);

        // A note counts only if its file still exists and is still the one that was noted. Notes
        // of files that are gone make no difference.
        desktop::MadeFiles::forEach ([&] (auto& made)
        {
            for (const auto& file : made.getFiles())
                if (file.existsAsFile() && made.contains (file))
                    state["of the program: " + file.getFullPathName()] = "noted";
        }, [] (auto& notes) { return notes.startsWith ("volume ") || notes.contains ("package "); });

        return state;
    }

    //---- The process that does the job

    String variable (const char* name)    { return juce::SystemStats::getEnvironmentVariable (name, {}); }

    // The answer goes through a file of its own, because the output of the process ends up in the
    // log.
    void answer (const juce::StringArray& lines)
    {
        File (variable ("CUTOFF_ANSWER")).replaceWithText (lines.joinIntoString ("\n"));
    }

    // Called at the change whose number was given. "killed" ends the process on the spot, "full"
    // lets the job go on with a drive that takes nothing more, and anything else asks the job's
    // thread to stop. A job without such a thread then simply goes on.
    void cutOff()
    {
        const auto how = variable ("CUTOFF_HOW");

        if (how == "killed")
            FileChanges::end();
        else if (how == "full")
            FileChanges::fillDrive();
        else if (auto* thread = worker.load())
            thread->signalThreadShouldExit();
    }
}

// Not a test by itself
TEST (CutOffProcess, DISABLED_Works)
{
    // One process does one step: "prepare" lays the files, "run" does the job and may be cut off,
    // and "start" settles what is left and describes it.
    const auto& job = jobs[variable ("CUTOFF_JOB").getIntValue()];
    const auto step = variable ("CUTOFF_STEP");
    KvUserPreferences::getInstance();
    const test::Agreeing user;
    bool isDone = true;

    if (step == "prepare")
    {
        stick().createDirectory();
        EXPECT_TRUE (Databasefunc::CreateCatalog());
        Install::makeDisc ("LOOPS");
        job.prepare();
    }
    else if (step == "run")
    {
        // Counting begins right before the job, so the numbers belong to its own changes. With 0
        // the job is never cut, and the count tells how many there are.
        FileChanges::count (variable ("CUTOFF_AT").getIntValue(), cutOff);
        isDone = job.run();
        // The answer has to be written even after a run in which the drive was filled.
        FileChanges::makeRoom();
    }
    else
    {
        settle();
    }

    // Read before the answer is written, so that this is not counted as a change of the job.
    const auto number = FileChanges::getNumber();
    juce::StringArray lines { String (isDone && ! HasFailure() ? 1 : 0), String (number) };

    // Place and contents take turns, one line each. A line break within the contents would shift
    // the pairs after it, so it becomes a space.
    if (step == "start")
        for (const auto& [place, contents] : describe())
            lines.addArray ({ place, contents.replaceCharacter ('\n', ' ') });

    answer (lines);
    // Ends without the destructors of a normal exit. The status is 0 even if the job failed; that
    // is told by the first line of the answer.
    _exit (0);
}

// To load the program's libraries takes longer than most jobs do. So one process waits before its main(), and each job begins with a copy of
// it. A line names the variables for that; the answer is how it has ended.
__attribute__ ((constructor)) static void serve()
{
    // An ordinary run of the tests has no such variable and goes on to main() at once.
    if (std::getenv ("CUTOFF_SERVER") == nullptr)
        return;

    for (std::array<char, 4000> line {}; std::fgets (line.data(), line.size(), stdin) != nullptr;)
    {
        int ends[2] {};
        // Nothing is ever written into this pipe. It only shows when the last process that holds
        // its writing end has gone; programs that a job starts with exec let go of it by
        // O_CLOEXEC.
        std::ignore = pipe2 (ends, O_CLOEXEC);
        const auto process = fork();

        if (process == 0)
        {
            // The variables are separated by tabs, so their values can have spaces. putenv() keeps
            // the pointer itself, and the line is gone after the return, hence the copies, which
            // are never freed.
            for (char *at = nullptr, *variable = strtok_r (line.data(), "\t\n", &at); variable != nullptr; variable = strtok_r (nullptr, "\t\n", &at))
                putenv (strdup (variable));

            // The standard output is still the pipe on which the test waits for a status. Whatever
            // the job prints would be taken for one, so both outputs go to the log first.
            std::ignore = std::freopen (std::getenv ("CUTOFF_LOG"), "w", stdout);
            dup2 (STDOUT_FILENO, STDERR_FILENO);
            // The copy goes on to main(), where the filter on the command line leaves only the one
            // test that works.
            return;
        }

        int status = 0;
        // As long as the server itself held the writing end, the read() below would never return.
        close (ends[1]);
        waitpid (process, &status, 0);
        std::ignore = read (ends[0], line.data(), 1);    // until its helpers have ended, too
        close (ends[0]);
        // A process that was ended by a signal has no status of its own and gives -1. The flush
        // matters, because the other side waits for this line.
        std::cout << (WIFEXITED (status) ? WEXITSTATUS (status) : -1) << std::endl;
    }

    // The input has ended, so the test is done with the server. It leaves without ever reaching
    // main().
    _exit (0);
}

//---- The test

namespace
{
    // The test's side of serve(): starts this program once more and speaks with it over two pipes,
    // one line out for each job and one line back.
    class Server
    {
    public:
        Server()
        {
            int in[2] {}, out[2] {};
            // Both pipes close at exec, except for the copies that dup2() makes on the standard
            // input and output. If the server kept the writing end of its own input, it would
            // never see that end.
            std::ignore = pipe2 (in, O_CLOEXEC) + pipe2 (out, O_CLOEXEC);
            const auto program = File::getSpecialLocation (File::currentExecutableFile).getFullPathName();

            if (fork() == 0)
            {
                dup2 (in[0], STDIN_FILENO);
                dup2 (out[1], STDOUT_FILENO);
                setenv ("CUTOFF_SERVER", "1", 1);
                setenv ("TEST_PREMATURE_EXIT_FILE", "", 1);
                // The test is disabled, so that it does not run among the others, and needs both
                // flags here. execl() returns only if it failed.
                execl (program.toRawUTF8(), program.toRawUTF8(), "--gtest_also_run_disabled_tests",
                       "--gtest_filter=CutOffProcess.DISABLED_Works", nullptr);
                _exit (1);
            }

            // Without closing these ends here, a server that dies would leave run() waiting for an
            // answer forever.
            close (in[0]);
            close (out[1]);
            orders = fdopen (in[1], "w");
            answers = fdopen (out[0], "r");
        }

        ~Server()
        {
            // Closing the orders ends the server's loop. Only then can it be waited for; the other
            // way round both would wait for each other.
            std::fclose (orders);
            std::fclose (answers);
            wait (nullptr);
        }

        JUCE_DECLARE_NON_COPYABLE (Server)

        int run (const juce::StringArray& variables) const
        {
            std::array<char, 20> status {};
            std::fputs ((variables.joinIntoString ("\t") + "\n").toRawUTF8(), orders);
            // Otherwise the order could stay in the buffer while the answer is awaited. If the
            // server has gone, there is no line and the result is -1.
            std::fflush (orders);
            return std::fgets (status.data(), status.size(), answers) != nullptr ? std::atoi (status.data()) : -1;
        }

    private:
        FILE *orders = nullptr, *answers = nullptr;
    };
}

// One job with its folders: "now" is the root in which the program works, "stick" lies on another
// drive, and "kept" holds both as they were after the preparation.
struct CutOff : testing::TestWithParam<int>
{
    CutOff()            { work.getChildFile ("now").createDirectory(); }
    ~CutOff() override  { shell ("rm -rf " + stick); }

    // The command runs in the work folder, so "now" and "kept" are relative to it. One that fails
    // is a failure of the test.
    void shell (const String& command) const
    {
        EXPECT_EQ (std::system (("cd " + work.getFullPathName().quoted() + " && " + command).toRawUTF8()), 0) << command;
    }

    juce::StringArray process (const String& step, int cutAt = 0, const String& how = "killed") const
    {
        const auto answer = work.getChildFile ("answer"), log = work.getChildFile ("log");
        // A killed process writes no answer, and the one of the step before must not be taken for
        // its own. The list is then empty, and its first line reads as an empty text.
        answer.deleteFile();
        const int status = server.run ({ "KORVANE_ROOT=" + now, "CUTOFF_STICK=" + stick, "CUTOFF_JOB=" + String (GetParam()),
                                         "CUTOFF_STEP=" + step, "CUTOFF_AT=" + String (cutAt), "CUTOFF_HOW=" + how,
                                         "CUTOFF_ANSWER=" + answer.getFullPathName(), "CUTOFF_LOG=" + log.getFullPathName() });
        // That the process was ended in the middle is only right where a cut was ordered. Anything
        // else is shown together with the log.
        EXPECT_TRUE (status == 0 || (cutAt > 0 && status == FileChanges::ended)) << status << "\n" << log.loadFileAsString();
        return juce::StringArray::fromLines (answer.loadFileAsString());
    }

    // Of a program that starts anew.
    State look() const
    {
        // The new process settles the rest of the job before it describes the files, so looking
        // changes them.
        const auto lines = process ("start");
        State state;

        // The first two lines are the success and the number of changes, and the pairs begin after
        // them.
        for (int i = 2; i + 1 < lines.size(); i += 2)
            state[lines[i]] = lines[i + 1];

        return state;
    }

    // Folders on the stick are new each time, as if another computer had made them. So the notes don't tell when they were made.
    void store() const
    {
        // A note that begins with "-12 34:56 " and a path on the stick keeps "-12 34 " and the
        // path. cp makes the folders anew each time, so the number after the colon would no longer
        // fit.
        shell ("find now -path '*/Made/*' -type f -exec sed -zEi 's#^(-[0-9]+ -?[0-9]+):[0-9]+ (" + stick + ")#\\1 \\2#' {} +");
        // Copied with times, owners and links, since the program's notes may rely on them. mkdir
        // fails if "kept" is there, so this works once for each test.
        shell ("mkdir kept && cp -a now kept && cp -a " + stick + " kept/stick");
    }

    // Both are removed first: cp would otherwise put the copy inside a folder that still exists.
    // They return to the same paths, as these are written in the notes and the database.
    void bringBack() const  { shell ("rm -rf now " + stick + " && cp -a kept/now . && cp -a kept/stick " + stick); }

    const Server server;
    // Declared before the strings below, because the first of them is made from it.
    const File work = test::temporaryFolder();
    const String now = work.getChildFile ("now").getFullPathName(), stick = test::unusedOnOtherDrive().getFullPathName();
};

static bool isInTrash (const String& place)    { return place.contains ("/.local/share/Trash/"); }

// For the question whether things are as before or as after, the trash does not count. A file that
// went there still counts as not lost, which is asked with the full state.
static State withoutTrash (State state)
{
    std::erase_if (state, [] (auto& one) { return isInTrash (one.first); });
    return state;
}

// Only what exists, not where. A file that was moved or renamed is still there, and two equal ones
// count once.
static std::set<String> contentsOf (const State& state)
{
    std::set<String> all;

    for (const auto& [place, contents] : state)
        all.insert (contents);

    return all;
}

// A minus marks what is only in the first state, a plus what is only in the second. A place whose
// contents have changed appears with both.
static String tellDifference (const State& from, const State& to)
{
    String told;

    for (const auto& [place, contents] : from)
        if (const auto now = to.find (place); now == to.end() || now->second != contents)
            told << "\n  - " << place << ": " << contents;

    for (const auto& [place, contents] : to)
        if (const auto then = from.find (place); then == from.end() || then->second != contents)
            told << "\n  + " << place << ": " << contents;

    return told;
}

// EVERY=1 takes each change, and HOW="full cancelled" fills the drive, or lets the user have enough.
TEST_P (CutOff, LosesNothing)
{
    const auto& job = jobs[GetParam()];
    EXPECT_EQ (process ("prepare")[0], "1");
    // look() settles and so changes the files. They are therefore stored before it and brought
    // back after it, and the whole run starts from the same files as each cut one.
    store();
    const auto before = look();
    bringBack();
    const auto result = process ("run");
    EXPECT_EQ (result[0], "1");
    const auto after = look();
    const int changes = result[1].getIntValue();
    const int every = variable ("EVERY").isEmpty() ? 8 : variable ("EVERY").getIntValue();
    // The key is the complaint and the value the cuts that led to it, so a fault that appears at
    // twenty cuts is reported once.
    std::map<String, juce::StringArray> faults;    // and when

    // By default one change in eight is tried, beginning at another one for each job: the first
    // job is cut at 1, 9, 17, the fourth at 4, 12, 20. With EVERY=1 no change is left out.
    for (const auto& how : juce::StringArray::fromTokens (variable ("HOW").isEmpty() ? "killed" : variable ("HOW"), false))
        for (int at = 1 + GetParam() % every; at <= changes; at += every)
        {
            bringBack();
            const auto answer = process ("run", at, how);
            auto now = look();
            const auto isAfter = [&] { return withoutTrash (now) == withoutTrash (after); };
            const auto complain = [&] (const String& what) { faults[what].add (how + " at " + String (at)); };

            // A job that was stopped or had no room may fail, but it must say so. One that was
            // killed gives no answer at all.
            if (! isAfter() && answer[0] == "1")
                complain ("it reports success");

            // Contents are lost if they were there before, would be there after the whole job, if
            // only in the trash, and are nowhere now. In the job "Uninstall" those beginning with
            // "bought" are excepted, but not the user's film.
            for (const auto there = contentsOf (now), then = contentsOf (after); const auto& contents : contentsOf (before))
                if (! there.contains (contents) && then.contains (contents) && ! contents.startsWith (job.mayGo))
                    complain ("lost: " + contents);

            // Such a job may stop halfway, as long as a second run without a cut brings it to its
            // end.
            if (job.canGoOn && ! isAfter())
            {
                process ("run");
                now = look();
            }

            // After that second run only the state after the job will do. Other jobs may also be
            // as before, as if they had never begun.
            if (! isAfter() && (job.canGoOn || withoutTrash (now) != withoutTrash (before)))
                complain ("neither as before:" + tellDifference (withoutTrash (before), withoutTrash (now))
                          + "\nnor as after:" + tellDifference (withoutTrash (after), withoutTrash (now)));
        }

    // The path of the test's folder is cut out, which makes the places shorter. Here "now" is the
    // fixture's path again, not the state in the loop.
    for (const auto& [what, when] : faults)
        ADD_FAILURE() << when.joinIntoString (", ") << " of " << changes << ": " << what.replace (now, "");
}

// The end of the range is not part of it, so a job that is added to the table gets its test
// without a change here.
INSTANTIATE_TEST_SUITE_P (Jobs, CutOff, testing::Range (0, (int) std::size (jobs)), [] (auto& info) { return jobs[info.param].name; });
