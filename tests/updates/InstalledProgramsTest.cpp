// The real programs, installed to a prefix, update themselves and go back.
#include "Publisher.h"
#include <kit/database/CatalogDatabase.h>
#include <kit/database/KorvaneUpdatesDB.h>
#include <platform/FileMode.h>
#include <platform/desktop/BegunJob.h>
#include <platform/desktop/Installation.h>
#include <sys/stat.h>

using desktop::Program;
using desktop::Programs;
using juce::File;
using juce::String;

namespace
{
    // Each test gets an object of its own, and so a new prefix and a new server. What the programs
    // keep outside the prefix, such as the log and the catalog, is reset in SetUp.
    struct InstalledPrograms : testing::Test, Publisher
    {
        void SetUp() override
        {
            // The installation that this process belongs to lies in the build folder, and cmake
            // installs from there.
            const auto build = desktop::Folders::installation().getParentDirectory();
            juce::ChildProcess install;
            ASSERT_TRUE (install.start (juce::StringArray { "cmake", "--install", build.getFullPathName(), "--prefix",
                                                            prefix.getFullPathName() }));
            // Reading the whole output also waits until the installer has closed it, so the check
            // below looks at a finished installation and can show what was printed.
            const auto output = install.readAllProcessOutput();
            ASSERT_TRUE (folder.getChildFile ("versionCheck.xml").existsAsFile()) << output;

            folder.getChildFile ("Korvane 3.0.app/Contents/Volumes").deleteRecursively();    // installing them would take most of the time
            Databasefunc::CreateCatalog();
            // hasLogged searches the whole file. Lines of an earlier test would answer for this
            // one.
            log.deleteFile();
            UpdateFiles::versionLeft().deleteFile();
        }

        File program (Program which) const
        {
            // Takes the program's path relative to the build's own installation and applies it
            // below the prefix, so both have the same layout.
            return folder.getChildFile (Programs::file (which).getRelativePathFrom (desktop::Folders::installation()));
        }

        bool hasLogged (const String& text)   { return log.loadFileAsString().contains (text); }
        static String recordedVersion()       { return KorvaneUpdatesDB::GetItemDetailsFromDb().at (0).version; }

        // Once the main program has come as far as to look for updates.
        void endMainProgram (std::size_t checksBefore)
        {
            // The caller passes the number of checks from before. A higher number shows that the
            // updates manager has asked the server, and it must have ended as well, since the main
            // program's end can start another one.
            EXPECT_TRUE (test::agreeUntil ([&] { return countChecks() > checksBefore && ! Programs::isRunning (Program::updates); }))
                << log.loadFileAsString();
            Programs::askToEnd (Program::korvane);
            ASSERT_TRUE (test::agreeUntil ([] { return ! Programs::isRunning (Program::korvane)
                                                 && ! Programs::isRunning (Program::updates); }));
        }

        std::size_t countChecks() const    { return servers.requests ("/updates/Smart.xml").size(); }

        // The order of the members counts: folder is made from prefix.
        const File prefix = test::temporaryFolder(), folder = prefix.getChildFile ("lib/korvane3/Program");
        const File log = File (Utilities::getSkinSpecificFolder()).getChildFile ("logfile.txt");
    };
}

TEST_F (InstalledPrograms, UpdateWithABackupRelaunchAndRollBack)
{
    juce::MemoryBlock library;
    folder.getChildFile ("Frameworks/libkit.so").loadFileAsData (library);
    const auto greeting = std::string_view (library.begin(), library.getSize()).find ("Starting Logger");
    ASSERT_NE (greeting, std::string_view::npos);
    // Both texts have 15 characters, so nothing in the library moves and it can still be loaded.
    // The log then tells which of the two libraries was running.
    library.copyFrom ("Changed! Logger", (int) greeting, 15);
    // put creates an empty file along with its folders, and the bytes go in afterwards, since a
    // library can't be passed as text.
    put (contents ("software").getChildFile ("libkit.so"), {}).replaceWithData (library.getData(), library.getSize());
    put (contents ("software").getChildFile ("libadded.so"), "of the new version only");
    put (contents ("software").getChildFile ("versionCheck.xml"), "<items><item version='0' baseVersion='" + String (newVersion) + "'/></items>");
    list ("Smart.xml", software ("<item operation='1' name='versionCheck.xml' srcLocation='7' destLocation='12'/>"
                                 "<item operation='1' name='libkit.so' srcLocation='7' destLocation='12' toFolder='Frameworks'/>"
                                 "<item operation='1' name='libadded.so' srcLocation='7' destLocation='12' toFolder='Frameworks'/>"));
    put (folder.getChildFile ("Installation.xml"), "<Installation/>");

    // Whatever the user's mask is, others can use the program as before, and can't read what is private.
    const auto modeOf = [] (const File& file)    { return desktop::FileMode (file).get(); };
    const auto notes = put (folder.getChildFile ("notes/of the user.txt"), "begun before the update");
    const auto added = folder.getChildFile ("Frameworks/libadded.so");
    // The notes are closed to others while the folder is open to them. Both modes are looked at
    // again after the update and after the roll-back.
    ASSERT_TRUE (desktop::FileMode (notes).set (0600) && desktop::FileMode (folder).set (0755));
    // The mask is inherited by the programs that are started. By itself it would give new folders
    // 0700 and new files 0600; the expected 0755 and 0644 show that the installation doesn't
    // depend on it.
    const auto maskBefore = umask (077);

    KorvaneUpdatesDB::UpdateDB ("2", oldVersion);
    Databasefunc::Instance()->InsertExec ("CREATE TABLE UsersWork AS SELECT 'kept'");
    // Taken last, with everything prepared, because the roll-back has to lead to exactly this
    // state.
    auto expected = stateOf (folder);
    const int numberBeside = folder.getParentDirectory().getNumberOfChildFiles (File::findFilesAndDirectories);

    EXPECT_EQ (test::runAgreeing (program (Program::updates), { "DOWNLOAD" }), 0);
    ASSERT_TRUE (UpdateFiles::marker().exists()) << log.loadFileAsString();

    // Counted before the start, so that endMainProgram waits for a check made by the relaunched
    // program.
    auto checks = countChecks();
    EXPECT_EQ (test::runAgreeing (prefix.getChildFile ("bin/korvane3")), 0);    // hands over
    endMainProgram (checks);
    EXPECT_TRUE (hasLogged ("Korvane 3 has been updated successfully.") && hasLogged ("Changed! Logger")) << log.loadFileAsString();
    EXPECT_FALSE (hasLogged ("New software updates found"));
    EXPECT_EQ (recordedVersion(), newVersion);
    EXPECT_TRUE (folder.getChildFile ("Frameworks/libgtk-3.so").isSymbolicLink());
    EXPECT_EQ (modeOf (folder), 0755u);
    // The added library has no earlier mode to take over.
    EXPECT_EQ (modeOf (added), 0644u);
    EXPECT_EQ (folder.getNumberOfChildFiles (File::findFiles, "versionCheck*"), 1) << "the program's own isn't kept for the user";

    // The user changes two files after the update. A roll-back must keep these later texts, so the
    // expectation is changed to their digests; neither file is executable, so no asterisk follows.
    for (auto* path : { "Installation.xml", "notes/of the user.txt" })
        expected[path] = juce::MD5 (put (folder.getChildFile (path), "<Installation><!-- changed --></Installation>")).toHexString();

    // The version that the user goes back from doesn't come again unasked.
    list ("Korvane3.xml", "<bundle number='2' type='2' version='" + String (newVersion) + "' size='1'/>", desktop::SignedList::bundles);

    checks = countChecks();
    EXPECT_EQ (test::runAgreeing (prefix.getChildFile ("bin/korvane3-rollback")), 0) << log.loadFileAsString();
    endMainProgram (checks);
    // The list offers the version just left as a bundle too, and it must not be fetched.
    EXPECT_TRUE (servers.requests ("/updates/Korvane 3.0.zip").empty());
    umask (maskBefore);
    // Covers the restored library, the library that has to be gone again and the user's two
    // changed files in one comparison. Modes and the number of entries beside the folder aren't
    // part of it and follow separately.
    EXPECT_EQ (stateOf (folder), expected);
    EXPECT_EQ (modeOf (folder), 0755u);
    EXPECT_EQ (modeOf (notes), 0600u);
    EXPECT_EQ (folder.getParentDirectory().getNumberOfChildFiles (File::findFilesAndDirectories), numberBeside);
    EXPECT_EQ (recordedVersion(), oldVersion);
    // The catalog isn't put back with the programs: work entered there before the update stays.
    EXPECT_EQ (Databasefunc::Instance()->Select ("SELECT * FROM UsersWork").last().text (0), "kept");
    EXPECT_TRUE (hasLogged ("New software updates found"));

    for (auto* fault : { "Leaked objects", "JUCE Assertion", "The skin has no picture" })
        EXPECT_FALSE (hasLogged (fault)) << log.loadFileAsString();
}

TEST_F (InstalledPrograms, AKilledRollBackIsReportedAtTheNextStart)
{
    // Leaves the note of a begun roll-back without running one, which is what a kill would leave
    // behind.
    desktop::BegunJob::leave (UpdateFiles::begunRollBack, {});

    ASSERT_TRUE (test::start (program (Program::korvane)));
    EXPECT_TRUE (test::agreeUntil ([&] { return hasLogged ("The rollback was interrupted. The installed version is Korvane "
                                                           + String (oldVersion)); }));
    // The server is new, so the first check is already more than 0.
    endMainProgram (0);
}

// It waits for the one before to end, and that brings a new version then.
TEST_F (InstalledPrograms, AProgramThatIsStartedMeanwhileIsTheNewOne)
{
    bool isWaiting = false;
    // This process holds the main program's place, so the program started next can't go on and has
    // to report here and wait.
    ASSERT_TRUE (desktop::SingleInstance::claim (Program::korvane, {}));
    desktop::SingleInstance::onLaunch ([&] (auto&) { isWaiting = true; });
    ASSERT_TRUE (test::start (program (Program::korvane)));
    ASSERT_TRUE (test::pumpUntil ([&] { return isWaiting; }, 60000));

    const auto earlier = folder.getSiblingFile ("earlier");
    ASSERT_TRUE (folder.moveFileTo (earlier));
    // The waiting process still runs from the folder that is now called earlier. At the old path
    // lies a copy, in other files, as after an update.
    desktop::copy (earlier, folder);
    desktop::SingleInstance::release();

    const auto checks = countChecks();
    const auto getPlace = []
    {
        const auto note = juce::StringArray::fromLines (desktop::Folders::maker().getChildFile (".Korvane 3.0.lock").loadFileAsString());
        // The fifth line of the lock file begins with a process number, and /proc/NUMBER/exe leads
        // to the file which that process runs. The waiting process would show a path in earlier,
        // so a match means that the program was started again from the new folder.
        return File ("/proc/" + note[4].upToFirstOccurrenceOf (" ", false, false) + "/exe").getNativeLinkedTarget();
    };
    EXPECT_TRUE (test::pumpUntil ([&] { return getPlace() == program (Program::korvane).getFullPathName(); }, 60000)) << getPlace();
    endMainProgram (checks);
}

TEST_F (InstalledPrograms, ANewerBundleTakesItsPlaceWhenTheMainProgramEnds)
{
    const auto bundle = contents ("Korvane 3.0.app"), zip = site.getChildFile ("Korvane 3.0.zip");
    // Writes the version into the bundle, packs, signs and lists it, in that order, since the list
    // gives the size of the signed archive.
    const auto offer = [&] (const String& versionInside)
    {
        put (bundle.getChildFile ("Contents/Resources/version.txt"), versionInside);
        zip.deleteFile();
        desktop::Archive::pack (bundle, zip);
        standin::sign (zip);
        list ("Korvane3.xml", "<bundle number='2' type='2' version='" + String (newVersion) + "' size='" + String (zip.getSize()) + "'/>"
                              "<bundle number='3' type='2' version='9' size='20'/>", desktop::SignedList::bundles);
    };

    // A catalog that was somebody else's may call a bundle anything, and many servers answer whatever they are asked for.
    const auto users = put (desktop::Folders::maker().getSiblingFile ("page.html"), "the user's");
    Databasefunc::Instance()->InsertExec ("INSERT INTO Korvane_Updates_Table VALUES (3, '../../page.html', '1', 2)");
    servers.serve ("/page.html", "<html>Sorry!</html>");

    const auto countFetches = [&] { return servers.requests ("/updates/Korvane 3.0.zip").size(); };
    const auto record = folder.getChildFile ("versionCheck.xml"), failure = desktop::Folders::maker().getChildFile ("FailedUpdate");

    // Where a copy would leave the user no room, nothing is fetched.
    offer (newVersion);
    const auto film = put (folder.getChildFile ("film.mov"), {});
    // 10 shifted by 40 is 10 TiB. The file is only a hole, so it takes no room, but a copy
    // reckoned by its size would.
    ASSERT_EQ (truncate (film.getFullPathName().toRawUTF8(), off_t (10) << 40), 0);    // it takes none itself
    ASSERT_TRUE (test::start (program (Program::korvane)));
    endMainProgram (countChecks());
    EXPECT_EQ (countFetches(), 0u);
    EXPECT_TRUE (film.deleteFile());

    // A server that never sends it keeps nobody from asking for updates.
    servers.setFault ("/updates/Korvane 3.0.zip", { .holdAt = 100 });
    ASSERT_TRUE (test::start (program (Program::korvane)));
    endMainProgram (countChecks());
    EXPECT_EQ (countFetches(), 1u);
    servers.setFault ("/updates/Korvane 3.0.zip", {});
    // The held download may have left its note, and a note keeps a bundle from being fetched
    // again. The rounds below start without one.
    failure.deleteFile();

    // An old archive, offered as new, is refused, and one for other processors. Then a colleague changes the programs meanwhile.
    constexpr auto broken = "ends at once";

    // Four rounds: an older version inside, a program that can't run, a good bundle whose
    // installation changes while it waits, and a good one without disturbance. Only the last may
    // be installed.
    for (const String versionInside : { "3.5 Build 100_a", broken, "", newVersion })
    {
        const auto fetches = countFetches();
        const auto programs = bundle.getChildFile ("Contents/MacOS");

        if (versionInside == broken)
            put (programs.getChildFile ("Korvane3"), "#!/bin/sh\nkill -ILL $$\n");

        // The list always promises newVersion. The broken bundle and the one for the empty entry
        // carry that version inside as well, so their version gives no ground for refusal.
        offer (versionInside.isNotEmpty() && versionInside != broken ? versionInside : String (newVersion));
        // Removed after packing, so that the broken program doesn't get into the archive of the
        // next round.
        programs.deleteRecursively();
        ASSERT_TRUE (test::start (program (Program::korvane)));
        // Waits until the archive was asked for and the working folder is gone, so the preparation
        // is over while the main program still runs.
        ASSERT_TRUE (test::pumpUntil ([&] { return countFetches() > fetches
                                                     && ! desktop::Folders::maker().getChildFile ("UPDATES").exists(); }, 300000));
        EXPECT_EQ (desktop::Installation::versionIn (folder), oldVersion);
        EXPECT_TRUE (failure.exists()) << "the session can end with the display";

        // A changed date on the record is enough to count as an installation that somebody else
        // has altered since the copy was made.
        if (versionInside.isEmpty())
            ASSERT_TRUE (record.setLastModificationTime (juce::Time (1000)));

        Programs::askToEnd (Program::korvane);
        ASSERT_TRUE (test::agreeUntil ([] { return ! Programs::isRunning (Program::korvane)
                                             && ! Programs::isRunning (Program::updates); }));
        // The exchange happens after the main program's end, so the version is read again here.
        // The catalog has to agree with it in either case.
        EXPECT_EQ (desktop::Installation::versionIn (folder), versionInside == newVersion ? newVersion : oldVersion);
        EXPECT_EQ (recordedVersion(), desktop::Installation::versionIn (folder));

        if (versionInside == newVersion)
            continue;

        // It isn't fetched at each start, and the updates manager looks for others.
        ASSERT_TRUE (test::start (program (Program::korvane)));
        endMainProgram (countChecks());
        // One fetch belongs to this round and none to the second start. The note prevented it, and
        // is deleted so that the next round can fetch.
        EXPECT_EQ (countFetches(), fetches + 1);
        EXPECT_TRUE (failure.deleteFile());
    }

    // A bundle that was installed takes its note with it.
    EXPECT_FALSE (failure.exists());
    EXPECT_EQ (users.loadFileAsString(), "the user's");
}
