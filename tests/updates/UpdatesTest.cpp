// The jobs of the updates manager and the roll-back program, on a small installation whose main program only says that it was started.
#include "Publisher.h"
#include <fetchwarden/FoundUpdatesDialog.h>
#include <fetchwarden/UpdateInstallThread.h>
#include <fetchwarden/UpdateJobs.h>
#include <fetchwarden/uncalled/DMUtilities.h>
#include <rewindkeeper/MainApplication.h>
#include <kit/database/CatalogDatabase.h>
#include <kit/database/KorvaneUpdatesDB.h>
#include <kit/system/CatalogScripts.h>
#include <kit/web/uncalled/KvUpdatesDownloadThread.h>
#include <markuporders/PatchLevel.h>
#include <markuporders/XMLLogger.h>
#include <platform/FileMode.h>
#include <platform/InstallationSettings.h>
#include <platform/Leftovers.h>
#include <platform/desktop/BegunJob.h>
#include <platform/desktop/Installation.h>
#include <platform/desktop/MakersFiles.h>
#include <platform/desktop/Signature.h>
#include <platform/desktop/System.h>
#include <testkit/FullDrive.h>
#include <testkit/Tags.h>
#include <widgetry/skin/KvLookAndFeel.h>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <sys/xattr.h>

using desktop::Folders;
using desktop::Installation;
using desktop::Program;
using desktop::Programs;
using desktop::SignedList;
using juce::File;
using juce::String;
using test::itEndsByItself;
using test::saying;

// Drives that can't do all: in place of the system's own.
static bool canExchangeNames = true, canRemoveAll = true, givesSecondNames = true;
// While canRemoveAll is false, a file of this name can't be removed.
static constexpr const char* notRemovable = "made with sudo";
// Called once, at the next exchange of names, when the copy is complete but not yet in place.
static std::function<void()> beforeExchange;
static bool endsAfterExchange = false;     // by a kill
static const char* takenName = nullptr;    // a colleague gives it to a folder of his a moment before the program does
static bool isColleague = false;

static bool hasRestarted = false;    // the machine: drives have other numbers then

// Defined in the test program, so calls of this process come here instead of to the C library.
// With an empty path and AT_EMPTY_PATH, fstatat asks about the handle itself and gives the real
// answer. Adding 1 to the device number imitates a restart after which drives are numbered anew.
extern "C" int fstat (int handle, struct stat* info) noexcept
{
    const int result = fstatat (handle, "", info, AT_EMPTY_PATH);
    info->st_dev += hasRestarted ? 1 : 0;
    return result;
}

// Goes to the kernel directly, since a plain call would come back here. The colleague's number is
// the real one plus 1; files that he makes still belong to the real user.
extern "C" uid_t getuid() noexcept    { return (uid_t) syscall (SYS_getuid) + (isColleague ? 1 : 0); }

// Stages what can happen around an exchange, in this order: something changes just before, a name
// is taken, the drive refuses, or the process is killed just after. With none of them set, the
// call goes through unchanged.
extern "C" int renameat2 (int fromFolder, const char* from, int toFolder, const char* to, unsigned flags) noexcept
{
    // The hook is taken out before it is called. It therefore runs once, and may set another one
    // for the exchange that follows.
    if (flags == RENAME_EXCHANGE && beforeExchange != nullptr)
        std::exchange (beforeExchange, nullptr)();

    // /proc/self/fd tells which folder the handle stands for, so the name is taken only in
    // UpdatesXML. takenName becomes null with it, by which a test can see that the moment has
    // come.
    if (takenName != nullptr && std::strcmp (to, takenName) == 0
         && std::filesystem::read_symlink ("/proc/self/fd/" + std::to_string (toFolder)).filename() == "UpdatesXML")
        mkdirat (toFolder, std::exchange (takenName, nullptr), 0755);

    // EINVAL is what Linux answers when a file system doesn't support the flag.
    if (flags == RENAME_EXCHANGE && ! canExchangeNames)
        return errno = EINVAL, -1;

    const int result = (int) syscall (SYS_renameat2, fromFolder, from, toFolder, to, flags);

    // SIGKILL can't be caught, so no destructor and no clean-up runs. Used in a forked child,
    // because it would end the whole test program.
    if (flags == RENAME_EXCHANGE && endsAfterExchange)
        raise (SIGKILL);

    return result;
}

// EPERM is what Linux answers on file systems that have no hard links.
extern "C" int linkat (int fromFolder, const char* from, int toFolder, const char* to, int flags) noexcept
{
    return givesSecondNames ? (int) syscall (SYS_linkat, fromFolder, from, toFolder, to, flags) : (errno = EPERM, -1);
}

// In this process, in which a kill would end all
static bool wasInstallationAway = false;
static const char* noRoomFor = nullptr;

// Remembers whether the installation was ever renamed away to a hidden name, and can report a full
// drive for one target name. Without flags, the renameat2 call of the kernel does the same as
// renameat.
extern "C" int renameat (int fromFolder, const char* from, int toFolder, const char* to) noexcept
{
    wasInstallationAway |= std::strcmp (from, "Program") == 0 && std::strncmp (to, ".Program-", 9) == 0;

    if (noRoomFor != nullptr && std::strcmp (to, noRoomFor) == 0)
        return errno = ENOSPC, -1;

    return (int) syscall (SYS_renameat2, fromFolder, from, toFolder, to, 0);
}

// Refuses one name with EACCES, whoever runs the tests. Root could remove such a file, so real
// permissions wouldn't do.
extern "C" int unlinkat (int folder, const char* name, int flags) noexcept
{
    if (! canRemoveAll && std::strcmp (name, notRemovable) == 0)
        return errno = EACCES, -1;

    return (int) syscall (SYS_unlinkat, folder, name, flags);
}

static const char* closedFolder = "a colleague's";

// Questions about reading or writing are denied for paths that contain closedFolder. Those about
// mere existence or execution go to the kernel.
extern "C" int access (const char* path, int mode) noexcept
{
    const bool isClosed = (mode & (R_OK | W_OK)) != 0 && std::strstr (path, closedFolder) != nullptr;
    return isClosed ? (errno = EACCES, -1) : (int) syscall (SYS_faccessat, AT_FDCWD, path, mode);
}

namespace
{
    // Builds a small installation before each test and removes it afterwards. The jobs run inside
    // this process and meet prepared answers instead of a user. The state taken at the end of
    // construction is what a failed update must leave.
    struct Updates : testing::Test, Publisher
    {
        Updates()
        {
            juce::LookAndFeel::setDefaultLookAndFeel (&look);
            Databasefunc::CreateCatalog();
            KorvaneUpdatesDB::UpdateDB ("2", oldVersion);

            // Asked before the small installation exists; further down the same call gives the
            // place to copy to. After createDirectory the source would be lost.
            const auto shipped = Folders::resources (Program::korvane);
            folder.createDirectory();
            put (Installation::patchRecord(), "<items><item version='2' baseVersion='" + String (oldVersion) + "'/></items>");
            // Without an argument the script touches a file, by which a start is seen. With an
            // argument it does nothing and ends well, so a trial run isn't mistaken for a start.
            put (Programs::file (Program::korvane), "#!/bin/sh\n[ \"$1\" ] || touch '" + started.getFullPathName() + "'\n").setExecutePermission (true);
            put (library(), "old code");
            put (Folders::resources (Program::korvane).getChildFile ("version.txt"), oldVersion);
            desktop::copy (shipped.getChildFile ("BackUp.xml"), Folders::resources (Program::korvane).getChildFile ("BackUp.xml"));
            shipped.getChildFile ("Shared").createSymbolicLink (Folders::resources (Program::korvane).getChildFile ("Shared"), true);
            put (contents ("software").getChildFile ("libcode.so"), String::repeatedString ("new code", 1000));
            // Taken when the installation is complete; what is added to it later counts as a
            // change.
            before = stateOf (folder);
        }

        ~Updates() override
        {
            // Downloads, backup and scripts lie outside the test's temporary folders, so a later
            // test would find them.
            for (auto& file : { folder, UpdateFiles::downloads(), UpdateFiles::hotFixFolder(), UpdateFiles::backUpArchive(),
                                UpdateFiles::rollBackScript() })
                file.deleteRecursively();

            // Unfinished copies are hidden folders beside the installation. Each test must have
            // left none, and one that makes them on purpose has to remove them itself.
            EXPECT_TRUE (folder.getParentDirectory().findChildFiles (File::findDirectories, false, ".*").isEmpty());
            juce::LookAndFeel::setDefaultLookAndFeel (nullptr);
        }

        // The answers are in place before the job begins and go when it has ended. They stand in
        // the order in which the dialogs come.
        static void job (const String& word, std::vector<test::ModalAnswers::Answer> answers)
        {
            const test::ModalAnswers user (std::move (answers));
            DMMainApplication().carryOut (word);
        }

        // Three dialogs belong to a download that succeeds: the offer, the progress window, which
        // closes by itself, and the message at the end.
        void download (const String& items)
        {
            list ("Smart.xml", items);
            job ("DOWNLOAD", { saying ("New updates found", "OK", "updates-found"), itEndsByItself, saying ("successfully downloaded") });
        }

        // The item for the list. It brings a library that holds the patch's name.
        String patch (const String& name, const String& attributes, const String& record)
        {
            // Record and library must lie in the folder before archive packs it. The attributes
            // stand in the list, the record inside the archive; tests let the two contradict each
            // other.
            put (contents (name).getChildFile ("versionCheck.xml"), record);
            put (contents (name).getChildFile ("libcode.so"), name);
            return "<item itemType='4' " + attributes
                     + archive (name, "<item operation='1' name='versionCheck.xml' srcLocation='7' destLocation='12'/>" + newLibrary, 7) + "/>";
        }

        static void downloadPatch()
        {
            job ("DOWNLOAD", { saying ("New software updates found"), itEndsByItself, saying ("successfully downloaded") });
        }

        // Files, catalog and marker are looked at before the start is awaited. Since a marker
        // would mean that an update still waits, none may be left.
        void expectOldVersionStarts()
        {
            EXPECT_EQ (stateOf (folder), before);
            EXPECT_EQ (recordedVersion(), oldVersion);
            EXPECT_FALSE (UpdateFiles::marker().exists());
            expectStart();
        }

        // The file is deleted once seen, so the next expectation needs a new start.
        void expectStart()    { EXPECT_TRUE (test::pumpUntil ([&] { return started.exists(); }, 60000) && started.deleteFile()); }

        static void backUp (const String& version)
        {
            String copies;

            for (const String entry : { "Korvane 3.0.app", "Frameworks", "versionCheck.xml" })
                copies << "<item operation='1' srcLocation='4' destLocation='6' name='" << entry << "'/>";

            // The script names the three entries that a roll-back brings back. The version passed
            // with -b is the one that the backup is said to hold.
            put (UpdateFiles::backUpScript(),
                 "<items><item operation='7' name='K3BackUp' srcLocation='7'/><item operation='8' name='K3BackUp' srcLocation='7' "
                 "destLocation='7'>" + copies + "</item><item operation='4' name='K3BackUp' srcLocation='7'/></items>");
            const test::ModalAnswers user ({ itEndsByItself });
            EXPECT_EQ (MainApplication::carryOut ("BACKUP -b " + version.quoted() + " -c \"9\""), 0);
        }

        File library() const               { return folder.getChildFile ("Frameworks/libcode.so"); }
        static String recordedVersion()    { return KorvaneUpdatesDB::GetItemDetailsFromDb().at (0).version; }

        const String newLibrary = "<item operation='1' name='libcode.so' srcLocation='7' destLocation='12' toFolder='Frameworks'/>";
        // Members are initialised before the constructor's body makes the small installation, so
        // these still lead to the programs that were built.
        const File realManager = Programs::file (Program::updates), realKeeper = Programs::file (Program::rollBack);
        const File folder = File (std::getenv ("KORVANE_ROOT")).getChildFile ("Program"), started = work.getChildFile ("started");
        std::map<String, String> before;
        KvLookAndFeel look;
    };

    // What the update asks whether its programs can start: the last thing that it does before the exchange.
    struct OwnLdd
    {
        OwnLdd (const File& folder, const String& script)
        {
            // The folder comes first in PATH, so this ldd is found before the system's. Its script
            // runs while the new copy is complete and the exchange still to come.
            Publisher::put (folder.getChildFile ("ldd"), "#!/bin/sh\n" + script + "\n").setExecutePermission (true);
            setenv ("PATH", (folder.getFullPathName() + ":" + path).toRawUTF8(), 1);
        }

        ~OwnLdd()    { setenv ("PATH", path.toRawUTF8(), 1); }

        // Kept before the constructor changes the variable, and put back by the destructor.
        const String path { std::getenv ("PATH") };
    };

    const auto noBackUp = saying ("ability to rollback", "No");
    const auto notUpdated = saying ("could not be updated. The installed version was left as it was.");
}

TEST_F (Updates, TheCheckSaysWhatIsNewAndWhyNothingIs)
{
    const auto product = "<Item itemType='1' type='13' displayName='Volume 9' arg='a=b#discId=NEW_D01'><file name='9.tpk'/></Item>";

    // Nothing is published yet. The automatic check stays silent about a missing list; the
    // download, which the user asked for, gives the reason.
    job ("CHECK", {});
    job ("DOWNLOAD", { saying ("unable to connect to Tessary web server") });

    // This list isn't signed.
    put (site.getChildFile ("Smart.xml"), "<items><item version='9.0' operation='4' name='Frameworks' srcLocation='12'/></items>");
    job ("DOWNLOAD", { saying ("unable to connect to Tessary web server") });

    // None of the three fits: the first is the installed version in another spelling, the second
    // is meant for one osType, and the third needs version 4.0 as its base.
    list ("Smart.xml", "<item version='3.89 Build 172_A'/><item version='4.0' osType='1'/><item version='5.0' baseVersion='4.0'/>");
    job ("DOWNLOAD", { saying ("currently up-to-date") });

    list ("Smart.xml", software ({}) + product);
    job ("CHECK", { saying ("New software and product updates found for Korvane 3. Select") });
    job ("check", {});
    job ("DOWNLOAD", { saying ("New updates found", "Cancel", "updates-of-both-kinds") });
    // Cancelling leaves not even an empty folder for downloads.
    EXPECT_FALSE (UpdateFiles::downloads().exists());

    const auto film = UpdateFiles::downloads().getChildFile ("Lanterns/Clip.mov");    // which he has moved there for the folder's name
    ASSERT_TRUE (film.create());
    // Without this record the software isn't offered for installation, only announced as a new
    // version. Products are still found.
    Installation::patchRecord().deleteFile();    // as in a build folder
    job ("CHECK", { saying ("A new version of the Korvane: 3.9 Build 180_a", "OK", "new-version-announced"),
                    saying ("New product updates found") });
    EXPECT_TRUE (film.exists() && film.getParentDirectory().deleteRecursively());

    // Names that end in .invalid are reserved and never resolve, so this acts like a computer
    // without a network.
    servers.setSetting (installation::probedHost, "nowhere.invalid");
    job ("DOWNLOAD", { saying ("failed to connect to the web") });
}

// The user would see nothing until both have given up a silent server.
TEST_F (Updates, ThatAreAskedForDontWaitForTheCheckAtTheStart)
{
    const auto countRequests = [&] { return servers.requests ("/updates/Smart.xml").size(); };
    list ("Smart.xml", {});
    // The server holds the list back after one byte. The check therefore hangs, and its request is
    // counted before the second program starts.
    servers.setFault ("/updates/Smart.xml", { .holdAt = 1 });
    ASSERT_TRUE (Programs::start (realManager, { "CHECK" }) && test::pumpUntil ([&] { return countRequests() == 1; }, 60000));
    ASSERT_TRUE (Programs::start (realManager, { "DOWNLOAD" }));
    // The second request must come while the first one is still held. 20 seconds are less than the
    // first would wait by itself, so it can't have given up in the meantime.
    EXPECT_TRUE (test::pumpUntil ([&] { return countRequests() == 2; }, 20000));    // of the 30 s that a list may take
    // Without lifting the hold, both programs would stay until their time is up.
    servers.setFault ("/updates/Smart.xml", {});
    EXPECT_TRUE (test::agreeUntil ([] { return ! Programs::isRunning (Program::updates); }));
}

// Nothing shows that tutorials are on their way, and a server can draw that out for hours.
TEST_F (Updates, ThatAreAskedForDontWaitForAServerThatSendsNoTutorial)
{
    const auto countRequests = [&] (const char* name) { return servers.requests ("/updates/" + String (name)).size(); };
    list ("Smart.xml", {});
    list ("Training.xml", "<item itemType='3' displayName='Masks' version='1'" + archive ("masks", {}, 13) + "/>", SignedList::trainings);
    // The list arrives at once but its archive doesn't, so the running program is caught in the
    // download itself.
    servers.setFault ("/updates/masks.zip", { .holdAt = 1 });
    ASSERT_TRUE (Programs::start (realManager, { "TRAINING" }) && test::pumpUntil ([&] { return countRequests ("masks.zip") == 1; }, 60000));
    ASSERT_TRUE (Programs::start (realManager, { "DOWNLOAD" }));
    // The request for the other list has to come within two minutes, while the archive is still
    // held.
    EXPECT_TRUE (test::pumpUntil ([&] { return countRequests ("Smart.xml") == 1; }, 120000));    // of ten minutes
    servers.setFault ("/updates/masks.zip", {});
    EXPECT_TRUE (test::agreeUntil ([] { return ! Programs::isRunning (Program::updates); }));
}

TEST_F (Updates, AProductIsOfferedUntilItsVolumeIsInUseWithAllItsFiles)
{
    auto& catalog = *Databasefunc::Instance();
    list ("Smart.xml", "<Item itemType='1' groupId='4' arg='discId=LWL_D09'><file name='9.tpk'/></Item>");
    // The catalog knows the volume, in group 4 as in the list, but its file isn't there yet.
    catalog.InsertExec ("INSERT INTO All_Products_Table (productIdentifier, previewDiscId, productInfo, productGroupId) VALUES (43, "
                        "'LWL_D09', 0, 4)");
    job ("CHECK", { saying ("New product updates") });

    // Now the file and the catalog's row agree with the list, so the check has nothing to say.
    put (File (Utilities::getProductSpecificFolder()).getChildFile ("Livewalls/9.tpk"), "pictures");
    job ("CHECK", {});

    // With group 3 in the catalog against 4 in the list, the volume doesn't count as in use,
    // although its file is there.
    catalog.InsertExec ("UPDATE All_Products_Table SET productGroupId = 3 WHERE previewDiscId = 'LWL_D09'");
    job ("CHECK", { saying ("New product updates") });
}

TEST_F (Updates, TheDialogGroupsProductsByLine)
{
    const auto product = [] (int line, const char* name)
    {
        // 3 shifted by 30 is 3 GiB. The three products together are 9 GiB, which the heading gives
        // as 9216MB.
        return ItemData { .displayName = name, .size = 3LL << 30, .itemType = productItem, .type = line };
    };

    juce::StringArray labels;

    for (auto& row : DMDialogWindow::describe ({ product (13, "A1"), product (13, "A2"), product (99, "B"),
                                                 { .size = 1 << 20, .itemType = skinItem },
                                                 { .displayName = "Korvane 3 - Software updates", .version = "3.9 Build 180_a",
                                                   .size = 12943360, .type = 13 } }))
        labels.add (row.label);

    // Products of one line share a heading, so A1 and A2 stand below the same one. An unknown line
    // gets a heading too. 12943360 bytes are 12.34 MiB and appear as 12.3MB; the skin has no row
    // and isn't in the sum of the products.
    EXPECT_EQ (labels.joinIntoString ("|"),
               "Korvane 3.9-180_a Software Updates (12.3MB) |Product Updates (9216MB) |Swoopets|A1|A2|InvalidProductType|B");
}

TEST_F (Updates, WhatGoesWrongLeavesTheInstalledVersion)
{
    const auto zip = UpdateFiles::downloads().getChildFile ("Software/software.zip");

    download (software (newLibrary));
    // The waiting archive isn't fetched twice.
    job ("DOWNLOAD", { saying ("Updates are already downloaded.") });
    juce::MemoryBlock bytes;
    zip.loadFileAsData (bytes);
    // Changing one bit leaves the length as it was, so it is the content that must be checked
    // before the archive is unpacked.
    bytes[10] ^= 1;    // in a date: the archive can still be read
    zip.replaceWithData (bytes.getData(), bytes.getSize());
    job ("INSTALL", { noBackUp, itEndsByItself, notUpdated });
    expectOldVersionStarts();

    // The list promises the new version, but the archive holds one that is older than the
    // installed one.
    download (software (newLibrary, "3.5 Build 100_a"));
    job ("INSTALL", { noBackUp, itEndsByItself, notUpdated });
    expectOldVersionStarts();

    // The library is copied before the missing file ends the script, so this shows that work
    // already done reaches only the copy.
    download (software (newLibrary + "<item operation='1' name='missing' srcLocation='7' destLocation='12'/>"));
    job ("INSTALL", { noBackUp, itEndsByItself, notUpdated });
    expectOldVersionStarts();

    // A program for which a library is missing
    const auto program = contents ("software").getChildFile ("fetchwarden.app/Contents/MacOS/fetchwarden");
    // The manager is copied without its libraries. The script itself succeeds; the update fails at
    // the question whether its programs can start.
    desktop::copy (realManager, program);
    const auto script = put (contents ("software").getChildFile (CatalogScripts::fileName), "CREATE TABLE OfTheNewVersion (a);\n");
    download (software (newLibrary + "<item operation='1' name='fetchwarden.app' srcLocation='7' destLocation='12'/>"
                                     "<item operation='1' name='productCatalog.sql' srcLocation='7' destLocation='10'/>"));
    job ("INSTALL", { noBackUp, itEndsByItself, saying ("left as it was.\n\nCan't start ") });
    expectOldVersionStarts();
    // The failed update has brought a catalog script as well. Running the scripts now must not
    // create its table.
    CatalogScripts::run ({ Utilities::getCatalogLocation().getChildFile ("catalog/UpdatesXML") });
    EXPECT_TRUE (Databasefunc::Instance()->Select ("SELECT name FROM sqlite_master WHERE name = 'OfTheNewVersion'").isEmpty());
    EXPECT_TRUE (program.deleteFile() && script.deleteFile());
    // The version has failed here, so the automatic check doesn't offer it again, while a download
    // on request still does.
    job ("CHECK", {});    // he would fetch it once more for nothing

    download (software (newLibrary));
    std::optional<FullDrive> full (std::in_place);
    // The drive is full while the job runs. It is freed when the last message appears, before the
    // files are compared and the old program starts.
    job ("INSTALL", { noBackUp, itEndsByItself, [&] (auto& dialog) { full.reset(); notUpdated (dialog); } });
    expectOldVersionStarts();

    download (software (newLibrary));    // there is no roll-back program
    const auto offer = saying ("will require 1 MB", "Yes (Recommended)", "backup-offer");
    // While the backup is offered, the install must already be noted as begun but have no state
    // yet. The note keeps a render from starting the program.
    const auto begunLater = [&] (auto& dialog) { EXPECT_FALSE (UpdateFiles::downloads().getChildFile ("Install.state").exists());
                                                 EXPECT_TRUE (UpdateFiles::begunInstall().exists()) << "a render would start the program";
                                                 offer (dialog); };
    // The backup is accepted but can't be made without its program. The user then declines to go
    // on without one, and nothing is installed.
    job ("INSTALL", { begunLater, saying ("update without one", "No"), notUpdated });
    expectOldVersionStarts();

    // The answer breaks off after 100 bytes. What has arrived by then isn't kept.
    servers.setFault ("/updates/software.zip", { .cutAt = 100 });
    job ("DOWNLOAD", { saying ("New updates found"), itEndsByItself, saying ("disconnected from the download server") });
    EXPECT_FALSE (UpdateFiles::downloads().exists());
}

// A backup would be one of the new version, and take the place of the older one.
TEST_F (Updates, ThatAColleagueHasInstalledAreNotInstalledAgain)
{
    download (software (newLibrary));
    // The installed version is now newer than the one that waits. The job reports success and
    // starts the program; the old library shows that nothing was copied.
    put (Folders::resources (Program::korvane).getChildFile ("version.txt"), "3.95 Build 190_a");
    job ("INSTALL", { saying ("updated successfully") });
    expectStart();
    EXPECT_EQ (library().loadFileAsString(), "old code");

    // He can also be a moment quicker, while the programs are looked at.
    const auto version = Folders::resources (Program::korvane).getChildFile ("version.txt");
    put (version, oldVersion);
    KorvaneUpdatesDB::UpdateDB ("2", oldVersion);
    download (software (newLibrary));
    // The colleague's version appears while ldd runs. The copy was complete by then, so the
    // version has to be looked at once more before the exchange.
    const OwnLdd colleague (work, "echo '" + String (newVersion) + "' > '" + version.getFullPathName() + "'");
    job ("INSTALL", { noBackUp, itEndsByItself, saying ("updated successfully") });
    expectStart();
    // The library stays as it was, since this colleague changed nothing but the version.
    EXPECT_EQ (library().loadFileAsString(), "old code");
}

TEST_F (Updates, NobodyElseLooksIntoAnInstallationThatIsBeingMade)
{
    // The copy may hold files that are private in the installation, so its folder is open to its
    // owner alone from the start, whatever the mode of the original.
    const desktop::NextInstallation next (desktop::NextInstallation::asCopy);
    EXPECT_EQ (desktop::FileMode (next.folder).get(), 0700u);
}

TEST_F (Updates, NobodyWaitsForACopyThatIsGivenUp)
{
    // 3 MiB is large enough for the question whether to go on to be asked while this one file is
    // copied.
    const auto film = put (folder.getChildFile ("film.mov"), std::string (3 << 20, 'x'));
    int asked = 0;
    EXPECT_THROW (desktop::NextInstallation (desktop::NextInstallation::asCopy, [&] { return ++asked < 3; }), desktop::Error);
    // The third answer is no, and there is no fourth question. The copy ends in the middle of a
    // file and takes its hidden folder along.
    EXPECT_EQ (asked, 3);
    EXPECT_EQ (folder.getParentDirectory().findChildFiles (File::findFilesAndDirectories, false, ".*").size(), 0);
    EXPECT_TRUE (film.deleteFile());
}

TEST_F (Updates, FillNoDriveThatHasNoRoomForThem)
{
    const auto film = put (folder.getChildFile ("film.mov"), "");
    ASSERT_EQ (truncate (film.getFullPathName().toRawUTF8(), off_t (10) << 40), 0);    // it takes no room itself
    // The film alone would need 10 TiB by its size. Should the copy begin in spite of that, it
    // would meet a full drive soon and not run on.
    const FullDrive noCopyGetsFar;

    try
    {
        const desktop::NextInstallation next (desktop::NextInstallation::asCopy);
        ADD_FAILURE() << "It was copied.";
    }
    catch (const desktop::Error& error)
    {
        // The message has to end with the system's own words for a full drive, so the user learns
        // the reason.
        EXPECT_TRUE (String (error.what()).endsWith (strerror (ENOSPC))) << error.what();
    }

    EXPECT_TRUE (film.deleteFile());
}

TEST_F (Updates, WhatTheUserSavesInTheLastMomentStays)
{
    const auto notes = put (folder.getChildFile ("notes.txt"), "begun"), added = folder.getChildFile ("more/added.txt");
    const auto kept = put (folder.getChildFile ("kept.txt"), "mine");
    const auto overlay = folder.getChildFile ("Korvane 3.0.app/Contents/Resources/Overlays/logo.png");
    const auto films = folder.getChildFile ("Films"), link = folder.getChildFile ("to kept");
    const auto list = put (folder.getChildFile ("List"), "short");
    put (films.getChildFile ("a.mov"), "film");
    // Some drives keep no such attributes. The expectations below then become empty texts, and the
    // test still covers the rest.
    const bool takesTags = test::tag (kept, "holiday") && test::tag (folder, "work");
    desktop::NextInstallation next (desktop::NextInstallation::asCopy);
    // Runs when the copy is complete and out of date. All that is written here is missing from it
    // and has to be brought over after the exchange.
    beforeExchange = [&]
    {
        put (notes, "gone on");
        test::tag (put (added, "new"), "later");
        put (overlay, "his");
        EXPECT_TRUE (desktop::FileMode (added.getParentDirectory()).set (0700) && kept.createSymbolicLink (link, false));
        EXPECT_TRUE (films.deleteRecursively() && list.deleteFile());    // a file has the name of a folder now, and the other way round
        put (films, "on the other drive");
        put (list.getChildFile ("1/b.txt"), "long");
    };
    next.exchange();
    // The copy still holds Films as a folder and List as a file, so the late ones can't take these
    // names. The file moves to a free name beside, and b.txt goes into the installation's own
    // folder.
    EXPECT_EQ (folder.getChildFile ("Films(2)").loadFileAsString(), "on the other drive");
    EXPECT_EQ (folder.getChildFile ("b.txt").loadFileAsString(), "long");
    EXPECT_EQ (link.loadFileAsString(), "mine");
    EXPECT_EQ (desktop::FileMode (added.getParentDirectory()).get(), 0700u);
    EXPECT_EQ (overlay.loadFileAsString(), "his");
    EXPECT_EQ (test::getTag (kept), takesTags ? "holiday" : "");
    EXPECT_EQ (test::getTag (folder), takesTags ? "work" : "");
    EXPECT_EQ (test::getTag (added), takesTags ? "later" : "");
    EXPECT_EQ (notes.loadFileAsString(), "gone on");
    EXPECT_EQ (added.loadFileAsString(), "new");
    // A single file in the folder shows that the late one was moved there, without a second copy
    // beside it.
    EXPECT_EQ (added.getParentDirectory().getNumberOfChildFiles (File::findFiles), 1);
}

TEST_F (Updates, WhatTheUserSavedJustBeforeAKillIsThereAfterTheNextStart)
{
    const auto film = [&] (const String& name) { return folder.getChildFile ("My films/" + name); };
    const auto saveAnew = [&] (const String& name, const String& text)    // as editors do
    {
        // Writing a new file and moving it over the old one gives the name to another file.
        // Nothing is changed within the old file, so a comparison can't rely on it being the same
        // one.
        EXPECT_TRUE (put (film (name + "~"), text).moveFileTo (film (name)));
    };

    for (const String name : { "replaced", "thrown away", "gone on", "untouched", "appended" })
        put (film (name), "begun");

    // A kill would take the test program with it, so the update runs in a child. The parent sees
    // the same drive and plays the next start.
    const auto process = fork();

    if (process == 0)
    {
        desktop::NextInstallation next (desktop::NextInstallation::asCopy);
        endsAfterExchange = true;
        // The user adds a file, saves two anew and appends to one in its place, all after the copy
        // was made.
        beforeExchange = [&]
        {
            put (film ("2027/added"), "new");
            saveAnew ("replaced", "late");
            saveAnew ("gone on", "late");
            std::ofstream (film ("appended").getFullPathName().toStdString(), std::ios::app) << ", late";
        };
        next.exchange();
        // Reached only if no kill came. The child then ends normally, and the check for a signal
        // fails.
        _exit (0);
    }

    int status = 0;
    ASSERT_EQ (waitpid (process, &status, 0), process);
    ASSERT_TRUE (WIFSIGNALED (status));
    // The addition lies in the folder that was exchanged away; the kill came before it could be
    // brought over.
    ASSERT_FALSE (film ("2027/added").exists());
    // Between the kill and the next start the user goes on: he deletes one file and saves two
    // others again.
    EXPECT_TRUE (film ("thrown away").deleteFile());
    saveAnew ("gone on", "later");
    saveAnew ("untouched", "later");
    desktop::Leftovers::sweep (Folders::notesOfUnfinished());

    std::map<String, String> films;

    for (const auto& file : film ("").findChildFiles (File::findFiles, true))
        films[file.getRelativePathFrom (film (""))] = file.loadFileAsString();

    // Where he saved again after the kill, the later text keeps the name and the late one stands
    // beside it with a number. What he deleted doesn't come back, and the appended text arrives
    // once.
    const std::map<String, String> expected { { "2027/added", "new" }, { "replaced", "late" }, { "gone on", "later" },
                                              { "gone on(2)", "late" }, { "untouched", "later" }, { "appended", "begun, late" } };
    EXPECT_EQ (films, expected);
}

TEST_F (Updates, WhatTheUserSavedInTheLastMomentWaitsUntilItCanBeMoved)
{
    const auto film = folder.getChildFile ("film.mov"), renamed = folder.getSiblingFile ("Renamed"), notes = Folders::notesOfUnfinished();
    const auto process = fork();

    // The inner block ends the life of next before _exit, which runs no destructors. What the
    // destructor leaves on the drive is what the parent looks at.
    if (process == 0)
    {
        {
            desktop::NextInstallation next (desktop::NextInstallation::asCopy);
            // The lack of room begins only here, so the copy succeeds and the film alone can't be
            // moved afterwards. Both settings are the child's own and don't reach the parent.
            beforeExchange = [&] { put (film, "just rendered"); noRoomFor = "film.mov"; };
            next.exchange();
        }

        _exit (0);
    }

    int status = 0;
    ASSERT_EQ (waitpid (process, &status, 0), process);
    ASSERT_EQ (status, 0);
    ASSERT_FALSE (film.exists());

    // A note isn't dropped for its age while a file still waits.
    for (const auto& note : notes.findChildFiles (File::findFiles, false))
        note.setLastModificationTime (juce::Time::getCurrentTime() - juce::RelativeTime::days (100));

    // The sweep finds no installation at the old place. It has to leave the note and the file
    // alone, so that the sweep after the folder's return can finish the work.
    ASSERT_TRUE (folder.moveFileTo (renamed));
    desktop::Leftovers::sweep (notes);
    ASSERT_TRUE (renamed.moveFileTo (folder));
    desktop::Leftovers::sweep (notes);
    EXPECT_EQ (film.loadFileAsString(), "just rendered");
}

TEST_F (Updates, BringTheirFilesBesideThoseOfTheUser)
{
    for (const String name : { "manual", "Installation" })    // which names his servers
    {
        const auto his = put (folder.getChildFile (name + ".xml"), "mine"), kept = folder.getChildFile (name + "(2).xml");
        ASSERT_TRUE (desktop::FileMode (his).set (0600));

        // The first update puts the user's file beside its own. The second one replaces the
        // first's text without keeping it, because that one came from the maker. So there are two
        // files at the end, not three.
        for (const String text : { "first", "second" })
        {
            desktop::NextInstallation next (desktop::NextInstallation::asCopy);
            put (next.folder.getChildFile (his.getFileName()), text);
            next.exchange();
            EXPECT_EQ (his.loadFileAsString(), text);
        }

        EXPECT_EQ (kept.loadFileAsString(), "mine");
        EXPECT_EQ (desktop::FileMode (kept).get(), 0600u);
        EXPECT_EQ (folder.getNumberOfChildFiles (File::findFiles, name + "*"), 2);
    }
}

// In an installation that was copied all times are alike, and a roll-back dates everything anew.
TEST_F (Updates, LeaveAnOverlayOrSoundOfTheUsersThatIsCalledLikeOneOfTheirs)
{
    for (const String kind : { "Overlays", "Alert_sfx" })
    {
        const auto overlays = folder.getChildFile ("Korvane 3.0.app/Contents/Resources").getChildFile (kind);
        const auto his = overlays.getChildFile ("Frame1.png"), delivered = overlays.getChildFile ("Frame2.png");
        put (his, "his");
        put (delivered, "the maker's first");
        // The list gives the digest and name of what was delivered. It names Frame2 and not
        // Frame1, and this is all that tells them apart once the dates are alike.
        put (overlays.getSiblingFile (kind + ".txt"), desktop::digestOf (delivered) + "  Frame2.png");
        // A first exchange without changes must not lose the distinction.
        desktop::NextInstallation (desktop::NextInstallation::asCopy).exchange();

        for (const auto& file : folder.findChildFiles (File::findFiles, true))
            EXPECT_TRUE (file.setLastModificationTime (juce::Time (2020, 0, 1, 0, 0)));

        desktop::NextInstallation next (desktop::NextInstallation::asCopy);

        const auto latest = overlays.getChildFile ("Frame3.png");

        for (const auto& picture : { his, delivered, latest })
            put (next.folder.getChildFile (picture.getRelativePathFrom (folder)), "the maker's");

        // Written after the copy was made, under a name that the update brings too. Dates and
        // lists from before can't know it.
        put (latest, "his, saved while the update waited");
        next.exchange();
        EXPECT_EQ (his.loadFileAsString(), "the maker's");
        EXPECT_EQ (overlays.getChildFile ("Frame1(2).png").loadFileAsString(), "his");
        EXPECT_EQ (overlays.getChildFile ("Frame3(2).png").loadFileAsString(), "his, saved while the update waited");
        // Frame1 and Frame3 are there twice, Frame2 once: the delivered one is replaced without
        // keeping the old.
        EXPECT_EQ (overlays.getNumberOfChildFiles (File::findFiles, "Frame*"), 5);
    }
}

// An update of the whole program brings the list of its own build, which doesn't know what the earlier one has left.
TEST_F (Updates, LeaveWhatTheUserHasPutAmongThePrograms)
{
    using desktop::NextInstallation;
    const auto contents = folder.getChildFile ("Korvane 3.0.app/Contents");
    // Of these three, unchanged stays as delivered, edited gets the user's text, and patched is a
    // program that somebody changes in its place.
    const auto list = contents.getChildFile ("Resources/Delivered.txt"),
        unchanged = put (contents.getChildFile ("Packages/Paper.tzd"), "old"),
        edited = put (contents.getChildFile ("Samples/cut.prproj"), "old"),
        patched = put (folder.getChildFile ("Frameworks/libpatched.so"), "\177ELF old");
    String delivered;

    // The digests are taken before the user touches anything, so a file that differs from its line
    // has been changed since.
    for (const auto& file : folder.findChildFiles (File::findFiles, true, "*", File::FollowSymlinks::no))
        delivered << desktop::digestOf (file) << "  " << file.getRelativePathFrom (folder) << "\n";

    put (list, delivered);
    const auto his = put (contents.getChildFile ("Packages/Autumn.tzd"), "his"),
        notes = put (folder.getChildFile ("Frameworks/Own.txt"), "his");
    put (edited, "in his colours");
    // The beginning marks it as an ELF program. A changed program isn't taken for the user's work,
    // so no copy of it is kept, unlike that of the edited project.
    put (patched, "\177ELF changed in its place");
    const auto backup = work.getChildFile ("backup");
    desktop::copyWithoutLinks (folder, backup);
    desktop::BegunJob::settle (Installation::renamedFiles, [] (auto&) { return true; });    // of other tests

    // With equal dates only digests and notes can tell whose a file is.
    for (const auto& file : folder.findChildFiles (File::findFiles, true))
        EXPECT_TRUE (file.setLastModificationTime (juce::Time (2020, 0, 1, 0, 0)));

    // The second round is the harder one: the files now hold what the first update brought, and
    // the list of the new build names none of them. They must not be kept as if they were the
    // user's.
    for (const String text : { "first", "second" })
    {
        NextInstallation next (NextInstallation::asCopy);

        for (const auto& file : { unchanged, edited, his, patched, library(), contents.getChildFile ("Extras/More.tzd") })
            put (next.folder.getChildFile (file.getRelativePathFrom (folder)), text);

        put (next.folder.getChildFile (list.getRelativePathFrom (folder)), "0  of the new build");
        // Acts like an update that replaces the folder as a whole. The user's text isn't in the
        // new copy then, and has to be brought back.
        EXPECT_TRUE (next.folder.getChildFile (notes.getRelativePathFrom (folder)).deleteFile()) << "with all that the folder held";
        next.exchange();
        EXPECT_EQ (his.loadFileAsString() + edited.loadFileAsString() + unchanged.loadFileAsString(), text + text + text);
    }

    const auto expectHis = [&]
    {
        EXPECT_EQ (notes.loadFileAsString(), "his");
        EXPECT_EQ (his.getSiblingFile ("Autumn(2).tzd").loadFileAsString(), "his");
        EXPECT_EQ (edited.getSiblingFile ("cut(2).prproj").loadFileAsString(), "in his colours");
        // Packages holds Paper, Autumn and Autumn(2); Frameworks holds the two libraries and the
        // user's text. More files would mean that something of the maker's was kept.
        EXPECT_EQ (contents.getChildFile ("Packages").getNumberOfChildFiles (File::findFiles), 3);
        EXPECT_EQ (folder.getChildFile ("Frameworks").getNumberOfChildFiles (File::findFiles), 3);
    };

    expectHis();
    const auto getTold = []
    {
        juce::StringArray told;
        // Returning true settles the notes, so each call tells just what was renamed since the one
        // before.
        desktop::BegunJob::settle (Installation::renamedFiles, [&] (auto& note) { told.addArray (note); return true; });
        return told.joinIntoString ("|");
    };
    // The replaced program isn't among the files that the user is told about.
    EXPECT_EQ (getTold(), "Korvane 3.0.app/Contents/Packages/Autumn(2).tzd|Korvane 3.0.app/Contents/Samples/cut(2).prproj");

    // What he has put in the place of something that an update had brought is his, too.
    put (contents.getChildFile ("Extras/More.tzd"), "his, later").setLastModificationTime (juce::Time (2020, 0, 1, 0, 0));
    put (edited, "in other colours").setLastModificationTime (juce::Time (2020, 0, 1, 0, 0));
    NextInstallation back (NextInstallation::empty);
    // The backup dates from before both updates but has the user's first changes. It goes back
    // through the same exchange, started from an empty folder.
    desktop::copy (backup, back.folder);
    back.exchange();
    expectHis();
    // The second number is taken already, so the later text becomes the third.
    EXPECT_EQ (edited.getSiblingFile ("cut(3).prproj").loadFileAsString(), "in other colours");
    EXPECT_EQ (getTold(), "Korvane 3.0.app/Contents/Samples/cut(3).prproj");
    EXPECT_EQ (his.loadFileAsString(), "his");
    EXPECT_EQ (library().loadFileAsString(), "old code");
    // The backup doesn't know this file. An update had brought it, but its content is the user's
    // by now, so it isn't removed along with the rest.
    EXPECT_EQ (contents.getChildFile ("Extras/More.tzd").loadFileAsString(), "his, later");
    EXPECT_EQ (list.loadFileAsString(), delivered);
}

TEST_F (Updates, ColleaguesWhoShareTheInstallationKeepTheirHandsOffEachOthers)
{
    using desktop::NextInstallation;
    // Made first, so two unfinished copies lie beside the same installation while the other user
    // works.
    NextInstallation own (NextInstallation::asCopy);

    {
        // For the length of this block the process appears to be another user.
        const juce::ScopedValueSetter<bool> colleague (isColleague, true);
        NextInstallation theirs (NextInstallation::asCopy);
        put (theirs.folder.getChildFile (library().getRelativePathFrom (folder)), "newer code");
        theirs.exchange();
    }

    // The other's exchange also clears up, and must not take this copy for something left over.
    EXPECT_TRUE (own.folder.getChildFile ("versionCheck.xml").existsAsFile());
    // The copy was made from an installation that has been replaced since. Exchanging it would
    // undo the colleague's update.
    EXPECT_THROW (own.exchange(), desktop::Error);    // it is older than theirs by now
    EXPECT_EQ (library().loadFileAsString(), "newer code");
}

// The installation holds a list of what updates brought, which a roll-back leaves out. Who shares it can write there what he likes.
TEST_F (Updates, ARollBackLeavesOutWhatTheyBroughtAndNothingOfTheUsers)
{
    using desktop::NextInstallation;
    const auto film = put (folder.getChildFile ("Ann/film.mov"), "weeks"), manual = folder.getChildFile ("manual.txt");
    const auto amongPrograms = folder.getChildFile ("Korvane 3.0.app/Contents/Volumes/clip.mov");
    const String overlay ("Korvane 3.0.app/Contents/Resources/Overlays/Frame.png"), project ("Korvane 3.0.app/Contents/Samples/cut.prproj"),
        part ("Korvane 3.0.app/Contents/part");
    put (amongPrograms, "first");
    put (folder.getChildFile (part), "old");
    put (folder.getChildFile (project), "saved after the backup");

    // Two updates, since what the first one brought must still be known after the second. The
    // first brings manual.txt, the second a library; part changes in both.
    for (int i = 0; i < 2; ++i)
    {
        NextInstallation update (NextInstallation::asCopy);
        put (update.folder.getChildFile (i == 0 ? "manual.txt" : "Frameworks/libmore.so"), "new");
        put (update.folder.getChildFile (overlay), "new");
        put (update.folder.getChildFile (part), "new " + String (i));
        update.exchange();
    }

    const auto list = folder.getChildFile (".brought");
    // The film now stands in the list like something that an update brought. The name alone must
    // not be enough to delete it.
    put (list, list.loadFileAsString() + "\nAnn/film.mov");
    NextInstallation back (NextInstallation::empty);
    // The backup has the main program's folder and nothing else, so the rest has to be judged by
    // the list.
    desktop::copy (folder.getChildFile ("Korvane 3.0.app"), back.folder.getChildFile ("Korvane 3.0.app"));
    // Copied along with the folder, but a backup from before the updates wouldn't have it.
    EXPECT_TRUE (back.folder.getChildFile (overlay).deleteFile());
    put (back.folder.getChildFile (part), "old");
    put (back.folder.getChildFile (project), "begun");
    put (folder.getChildFile (overlay), "in his colours");
    // Ten seconds ahead makes the change later than the last update even where dates are coarse.
    put (amongPrograms, "better").setLastModificationTime (juce::Time::getCurrentTime() + juce::RelativeTime::seconds (10));
    EXPECT_TRUE (manual.exists());
    back.exchange();
    // The update brought it and nobody has changed it since, so it goes. The film stays, although
    // the list names it.
    EXPECT_FALSE (manual.exists());
    EXPECT_EQ (film.loadFileAsString(), "weeks");
    EXPECT_EQ (amongPrograms.loadFileAsString(), "first") << "it can be a program that somebody has spoiled";
    EXPECT_EQ (amongPrograms.getSiblingFile ("clip(2).mov").loadFileAsString(), "better");
    EXPECT_EQ (folder.getChildFile (overlay).loadFileAsString(), "in his colours");
    // Both the backup and the installation have a text of the user's. The backup's gets the name,
    // the later one a number.
    EXPECT_EQ (folder.getChildFile (project).getSiblingFile ("cut(2).prproj").loadFileAsString(), "saved after the backup");
    // What an update has changed is replaced without keeping a copy, so there is one part.
    EXPECT_EQ (folder.getChildFile (part).getParentDirectory().findChildFiles (File::findFiles, false, "part*").size(), 1);
}

// Its files have their old times then, but all were changed since the update by the letter.
TEST_F (Updates, ARollBackLeavesNoNewerProgramsInAnInstallationThatWasCopiedFromAnotherDrive)
{
    using desktop::NextInstallation;
    const auto program = put (folder.getChildFile ("Korvane 3.0.app/Contents/part"), "old");
    {
        NextInstallation update (NextInstallation::asCopy);
        put (update.folder.getChildFile ("Korvane 3.0.app/Contents/part"), "new");
        update.exchange();
    }

    // The file and the list are dated alike and a day back. Comparing the file's date with the day
    // of the copying would make it look untouched or the user's, depending on the side.
    for (const auto& file : { program, folder.getChildFile (".brought") })
        file.setLastModificationTime (juce::Time::getCurrentTime() - juce::RelativeTime::days (1));

    NextInstallation back (NextInstallation::empty);
    put (back.folder.getChildFile ("Korvane 3.0.app/Contents/part"), "old");
    back.exchange();
    EXPECT_EQ (program.loadFileAsString(), "old");
    // The newer program isn't laid beside the old one under a number either.
    EXPECT_EQ (program.getParentDirectory().findChildFiles (juce::File::findFiles, false, "part*").size(), 1);
}

TEST_F (Updates, LeaveTheUsersFoldersThoughTheyHoldOnlyLinksOrHaveBecomeOne)
{
    using desktop::NextInstallation;
    const auto films = folder.getChildFile ("My Films"), drive = test::temporaryFolder().getChildFile ("Films"),
        shortcut = folder.getChildFile ("Shortcuts/film.mov");
    // A date long past: a file that was rewritten on the way would have today's.
    const juce::Time made (2020, 4, 5, 12, 0);
    ASSERT_TRUE (put (films.getChildFile ("a.mov"), "weeks").setLastModificationTime (made));
    put (films.getChildFile ("2025/b.mov"), "more weeks");
    const auto kept = put (folder.getChildFile ("old.mov"), "years");
    ASSERT_TRUE (kept.setLastModificationTime (made));

    // Goes once through an update, which starts from a copy, and once through a roll-back, which
    // starts empty and never held these folders.
    for (const auto start : { NextInstallation::asCopy, NextInstallation::empty })
    {
        NextInstallation next (start);

        // The copy holds Films as a real folder, and then the user moves it to another drive and
        // leaves a link. The link has to win over the older copy.
        if (start == NextInstallation::asCopy)    // while the copy waits for the program's end
            ASSERT_TRUE (films.moveFileTo (drive) && drive.createSymbolicLink (films, false)
                          && shortcut.getParentDirectory().createDirectory() && drive.getChildFile ("a.mov").createSymbolicLink (shortcut, false));
        else
            desktop::copy (folder.getChildFile ("Korvane 3.0.app"), next.folder.getChildFile ("Korvane 3.0.app"));

        next.exchange();
        EXPECT_TRUE (films.isSymbolicLink()) << start;
        // Reading through the link shows that it still leads to the films and that nothing on the
        // other drive was removed.
        EXPECT_EQ (films.getChildFile ("a.mov").loadFileAsString(), "weeks") << start;
        EXPECT_EQ (shortcut.loadFileAsString(), "weeks") << start;
        EXPECT_EQ (kept.getLastModificationTime(), made) << start;
    }
}

TEST_F (Updates, AFileOfTheUsersCanHaveTheNameOfAFolderThatHeHad)
{
    using desktop::NextInstallation;
    const auto films = folder.getChildFile ("Films"), notes = folder.getChildFile ("Notes");

    for (const auto start : { NextInstallation::asCopy, NextInstallation::empty })
    {
        // Films begins as a folder and Notes as a file. After the copy the two change places, so
        // each name stands for something else in the two installations.
        put (films.getChildFile ("more/a.mov"), "film");
        put (notes, "short");
        NextInstallation next (start);

        if (start == NextInstallation::empty)    // from the backup
            for (const auto& kept : { folder.getChildFile ("Korvane 3.0.app"), films, notes })
                desktop::copy (kept, next.folder.getChildFile (kept.getFileName()));

        ASSERT_TRUE (films.deleteRecursively() && notes.deleteFile());
        put (films, "on the other drive");
        put (notes.getChildFile ("b.txt"), "long");
        next.exchange();
        EXPECT_EQ (films.loadFileAsString(), "on the other drive");
        EXPECT_EQ (notes.getChildFile ("b.txt").loadFileAsString(), "long");
        // A copy's folder is known to be out of date, so it is dropped. A backup may hold the only
        // film that is left, so its folder is kept under a number.
        EXPECT_EQ (folder.getChildFile ("Films(2)").exists(), start == NextInstallation::empty);
        EXPECT_TRUE (films.deleteFile() && notes.deleteRecursively());
    }

    NextInstallation next (NextInstallation::asCopy);
    put (next.folder.getChildFile ("Notes"), "the maker's");
    const auto his = put (notes.getChildFile ("b.txt"), "long");
    next.exchange();
    // The update brought a file called Notes while the user had a folder of that name. His file in
    // it must not be entered as the maker's.
    EXPECT_FALSE (desktop::MakersFiles().contain (his)) << "the next one would replace it";
}

TEST_F (Updates, WhoeverWritesAFileThereGoesOnInTheSameOne)
{
    const auto recording = put (folder.getChildFile ("Team/recording.txt"), "begun");
    // Changed to false within the loop, and put back when the test ends.
    const juce::ScopedValueSetter<bool> drive (givesSecondNames, true);
    const juce::Time made (2020, 4, 5, 12, 0);
    ASSERT_TRUE (recording.getParentDirectory().setLastModificationTime (made));

    for (const String text : { ", went on", ", ended" })
    {
        desktop::NextInstallation next (desktop::NextInstallation::asCopy);
        // The file is opened before the exchange and written to after it. The text arrives only if
        // the new installation has the same file under a second name; a copy would miss it.
        juce::FileOutputStream recorder (recording);

        if (givesSecondNames)
            next.exchange();
        else
            EXPECT_THROW (next.exchange(), desktop::Error);

        recorder << text;
        givesSecondNames = false;
    }

    EXPECT_EQ (recording.loadFileAsString(), "begun, went on, ended");
    EXPECT_EQ (recording.getParentDirectory().getNumberOfChildFiles (File::findFiles), 1);
    // With nobody writing, a copy will do, so the exchange succeeds without second names. The
    // folder keeps its date although its content was made anew.
    desktop::NextInstallation (desktop::NextInstallation::asCopy).exchange();
    EXPECT_EQ (recording.getParentDirectory().getLastModificationTime(), made);
}

// Copies made by "*" leave hidden files out, and so the list of what updates have brought.
TEST_F (Updates, ARollBackWithoutTheListOfWhatTheyBroughtLosesNothingOfTheUsers)
{
    using desktop::NextInstallation;
    // Neither of the two is named by a list, because no update has been installed here. One lies
    // outside the programs, the other among them.
    const auto tool = put (folder.getChildFile ("MyTools.app/notes.txt"), "mine"),
        overlay = folder.getChildFile ("Korvane 3.0.app/Contents/Resources/Overlays/Anns frame.png");
    const auto trash = File::getSpecialLocation (File::userHomeDirectory).getChildFile (".local/share/Trash");

    // The sorting out must have the same result whether the process does it itself or the next
    // start does.
    for (const bool isKilled : { false, true })
    {
        const auto process = fork();

        if (process == 0)
        {
            {
                // The block lets the destructor run before _exit. In the round with the kill, none
                // runs.
                NextInstallation back (NextInstallation::empty);

                for (const String entry : { "Korvane 3.0.app", "versionCheck.xml" })
                    desktop::copy (folder.getChildFile (entry), back.folder.getChildFile (entry));

                // Written after the entries were copied, so the backup doesn't have it.
                put (overlay, "mine, too");
                endsAfterExchange = isKilled;
                back.exchange();
            }

            _exit (0);
        }

        int status = 0;
        ASSERT_EQ (waitpid (process, &status, 0), process);
        ASSERT_EQ (WIFSIGNALED (status), isKilled);
        desktop::Leftovers::sweep (Folders::notesOfUnfinished());
        EXPECT_EQ (tool.loadFileAsString(), "mine");
        EXPECT_FALSE (overlay.exists());
        // It can't be told whether the user or an update put it there. The roll-back takes it out
        // of the programs, and the trash keeps it.
        EXPECT_EQ (trash.getChildFile ("files/Anns frame.png").loadFileAsString(), "mine, too") << isKilled;
        // Emptied, so that the second round can't find the file of the first.
        EXPECT_TRUE (trash.deleteRecursively());
    }
}

TEST_F (Updates, GiveNothingAwayThatTheUserHasTakenOutOfTheInstallation)
{
    using desktop::NextInstallation;
    const auto diary = put (folder.getChildFile ("notes/diary.txt"), "mine");
    ASSERT_TRUE (desktop::FileMode (diary).set (0600) && desktop::FileMode (diary.getParentDirectory()).set (0700));

    {
        NextInstallation update (NextInstallation::asCopy);
        // Deleted after the copy was made. The copy still has it, and the exchange must not bring
        // it back.
        ASSERT_TRUE (diary.deleteFile());
        update.exchange();
        EXPECT_FALSE (diary.exists());
    }

    ASSERT_TRUE (diary.getParentDirectory().deleteRecursively());
    NextInstallation back (NextInstallation::empty);
    desktop::copy (folder.getChildFile ("Korvane 3.0.app"), back.folder.getChildFile ("Korvane 3.0.app"));
    // The installation has neither file nor folder any more to take the modes from, so those in
    // the backup have to stay closed to others.
    const auto restored = put (back.folder.getChildFile ("notes/diary.txt"), "mine");
    ASSERT_TRUE (desktop::FileMode (restored).set (0600) && desktop::FileMode (restored.getParentDirectory()).set (0700));
    back.exchange();
    EXPECT_EQ (desktop::FileMode (diary).get(), 0600u);
    EXPECT_EQ (desktop::FileMode (diary.getParentDirectory()).get(), 0700u);
}

// A large film there can be copied for minutes.
TEST_F (Updates, WhatTheUserPutsThereMeanwhileComesAlongAsItIsInTheEnd)
{
    // Three folders, because the order of the copying isn't fixed: some may be copied before the
    // new films appear and others after.
    const juce::StringArray folders { "a", "b", "c" };
    const auto film = [&] (const String& name) { return folder.getChildFile (name + "/new.mov"); };
    const auto overlay = folder.getChildFile ("Korvane 3.0.app/Contents/Resources/Overlays/logo.png");

    for (const auto& name : folders)
        put (folder.getChildFile (name + "/old.mov"), "years");

    bool isCopying = false;
    desktop::NextInstallation next (desktop::NextInstallation::asCopy, [&]
    {
        // The question whether to go on is asked many times. The files are put there at the first
        // one, in the middle of the copying.
        if (! std::exchange (isCopying, true))
        {
            put (overlay, "begun");

            for (const auto& name : folders)
                put (film (name), "just rendered");
        }

        return true;
    });

    // Copied or not, the films are deleted before the exchange and must be gone after it. The
    // overlay changes once more, and its last text counts.
    for (const auto& name : folders)
        EXPECT_TRUE (film (name).deleteFile());

    put (overlay, "done");
    next.exchange();
    EXPECT_EQ (overlay.loadFileAsString(), "done");

    for (const auto& name : folders)
        EXPECT_FALSE (film (name).exists());
}

// Who shares the folder with the installation can't delete another's files there, but he can give them any name.
TEST_F (Updates, ALeftOverIsKnownByMoreThanItsName)
{
    using desktop::NextInstallation;
    const auto project = folder.getSiblingFile ("project");
    put (project.getChildFile ("film.txt"), "mine");
    // An optional, so that the test decides when the destructor clears up.
    std::optional<NextInstallation> next (std::in_place, NextInstallation::asCopy);
    const auto made = folder.getParentDirectory().findChildFiles (File::findDirectories, false, ".*.part")[0];
    const auto elsewhere = folder.getSiblingFile ("elsewhere");
    // The unfinished copy moves elsewhere, and a folder with the user's work gets its name.
    EXPECT_TRUE (made.moveFileTo (elsewhere) && project.moveFileTo (made));
    next->exchange();
    // The destructor removes what has been left over. Going by the name, it would delete the
    // project.
    next.reset();
    EXPECT_EQ (made.getChildFile ("film.txt").loadFileAsString(), "mine");
    EXPECT_TRUE (made.deleteRecursively() && elsewhere.deleteRecursively());
}

TEST_F (Updates, WhoSharesTheInstallationGetsNothingOfTheUsersByThem)
{
    const auto diary = put (folder.getChildFile ("diary.txt"), "mine"), project = folder.getSiblingFile ("project");
    const auto aside = folder.getSiblingFile ("aside");
    put (project.getChildFile ("Frameworks/film.txt"), "weeks");
    ASSERT_TRUE (desktop::FileMode (diary).set (0600));

    // He lays a file that all may read in the place of hers while the programs are looked at, and then a folder in that of the installation.
    const OwnLdd colleague (work, "rm -f '" + diary.getFullPathName() + "'; touch '" + diary.getFullPathName() + "'");
    // A folder that isn't the installation gets the installation's name just before the exchange.
    beforeExchange = [&] { EXPECT_TRUE (folder.moveFileTo (aside) && project.moveFileTo (folder)); };
    desktop::NextInstallation (desktop::NextInstallation::asCopy).exchange();

    EXPECT_EQ (diary.loadFileAsString(), "mine");
    EXPECT_EQ (desktop::FileMode (diary).get(), 0600u);
    // The strange folder has been moved to some name beside. It is searched for by its content,
    // and must be there once.
    const auto films = folder.getParentDirectory().findChildFiles (File::findFiles, true, "film.txt", File::FollowSymlinks::no);
    ASSERT_EQ (films.size(), 1);
    EXPECT_EQ (films[0].loadFileAsString(), "weeks");
    // The film lies in Frameworks, so two steps up lead to the folder that has to be removed.
    EXPECT_TRUE (aside.deleteRecursively() && films[0].getParentDirectory().getParentDirectory().deleteRecursively());
}

// In the same moment the drive has become full.
TEST_F (Updates, AFolderThatGotTheInstallationsNameKeepsItWhereItCanHaveNoOther)
{
    const auto project = folder.getSiblingFile ("project"), aside = folder.getSiblingFile ("aside");
    put (project.getChildFile ("film.txt"), "weeks");
    beforeExchange = [&] { EXPECT_TRUE (folder.moveFileTo (aside) && project.moveFileTo (folder)); };
    // This is the name that the strange folder would get next. Renaming to it fails with the error
    // of a full drive.
    const juce::ScopedValueSetter<const char*> fullDrive (noRoomFor, "Program(2)");
    EXPECT_THROW (desktop::NextInstallation (desktop::NextInstallation::asCopy).exchange(), desktop::Error);
    // As it can't be moved aside, the strange folder gets its name back, and the exchange ends
    // with an error.
    EXPECT_EQ (folder.getChildFile ("film.txt").loadFileAsString(), "weeks");
    EXPECT_TRUE (aside.deleteRecursively());
}

// Or the program is killed then, or he takes that name away again.
TEST_F (Updates, AFolderThatGotTheInstallationsNameIsBesideItAfterTheNextStart)
{
    const auto project = folder.getSiblingFile ("project"), aside = folder.getSiblingFile ("aside"), gone = folder.getSiblingFile ("gone");

    // In the first round the process is killed right after the exchange. In the second it lives
    // on, but the way back is blocked.
    for (const bool isKilled : { true, false })
    {
        put (project.getChildFile ("film.txt"), "weeks");
        const auto process = fork();

        if (process == 0)
        {
            endsAfterExchange = isKilled;
            noRoomFor = "Program(2)";
            beforeExchange = [&]
            {
                std::ignore = folder.moveFileTo (aside) && project.moveFileTo (folder);
                // Set from within the first hook, so it runs at the following exchange, the one
                // that would undo the first.
                beforeExchange = [&] { std::ignore = folder.moveFileTo (gone); };
            };
            EXPECT_THROW (desktop::NextInstallation (desktop::NextInstallation::asCopy).exchange(), desktop::Error);
            _exit (0);
        }

        int status = 0;
        ASSERT_EQ (waitpid (process, &status, 0), process);
        ASSERT_EQ (WIFSIGNALED (status), isKilled);
        desktop::Leftovers::sweep (Folders::notesOfUnfinished());
        const auto films = folder.getParentDirectory().findChildFiles (File::findFiles, true, "film.txt", File::FollowSymlinks::no);
        // The sweep has finished what the process couldn't. The project is whole, and it is there
        // once.
        ASSERT_EQ (films.size(), 1) << isKilled;
        EXPECT_EQ (films[0].getParentDirectory().getParentDirectory(), folder.getParentDirectory());
        EXPECT_TRUE (films[0].getParentDirectory().deleteRecursively() && gone.deleteRecursively() && folder.deleteRecursively());
        // The real installation was called aside, and the next round needs it at its place.
        EXPECT_TRUE (aside.moveFileTo (folder));
    }
}

TEST_F (Updates, WhatAColleagueKeepsToHimselfInTheInstallationStays)
{
    const auto notes = put (folder.getChildFile (closedFolder).getChildFile ("notes.txt"), "mine");
    // Asked beforehand, this saves a download that couldn't be installed. A folder that can't be
    // read couldn't be copied either, and its content would be lost with the old installation.
    EXPECT_FALSE (Installation::canBeReplaced());
    EXPECT_THROW (desktop::NextInstallation { desktop::NextInstallation::empty }, desktop::Error);
    // Once it is gone, the same installation can be replaced, so nothing else stood in the way.
    EXPECT_TRUE (notes.getParentDirectory().deleteRecursively() && Installation::canBeReplaced());
}

// As from an old archive, or a stick of another system. It would be missing in the next installation.
TEST_F (Updates, WhatHasANameInOldLettersInTheInstallationStays)
{
    desktop::NextInstallation next (desktop::NextInstallation::asCopy);
    // The byte E9 is an accented e in Latin-1 and no complete character in UTF-8. The name is
    // therefore built as plain bytes and never as a juce::String.
    const auto notes = (folder.getFullPathName() + "/caf").toStdString() + "\xe9.txt";
    ASSERT_TRUE (std::ofstream (notes) << "mine");
    // The file appears after the copy was made. The exchange has to find it and give up, because
    // it can't carry the name over.
    EXPECT_THROW (next.exchange(), desktop::Error);
    EXPECT_FALSE (Installation::canBeReplaced());
    EXPECT_TRUE (std::filesystem::remove (notes) && Installation::canBeReplaced());
}

TEST_F (Updates, AnInstallationStaysOpenToThePeopleOnItsList)
{
    // As setfacl writes it: the owner, one more user, the group with no rights at all, the most that those two may do, and others.
    constexpr std::uint32_t version = 2, nobody = ~0u, colleague = 12345;
    struct Entry { std::uint16_t whom, rights; std::uint32_t id; };
    // Laid out as the kernel stores such a list: a version and then the entries, without gaps. The
    // colleague has read and execute rights while the group has none, which plain mode bits can't
    // express.
    struct { std::uint32_t version; Entry entries[5]; } people
        { version, { { 1, 7, nobody }, { 2, 5, colleague }, { 4, 0, nobody }, { 16, 5, nobody }, { 32, 0, nobody } } };
    constexpr const char* list = "system.posix_acl_access";
    const auto path = folder.getFullPathName();

    // Not every file system supports access lists, and some containers forbid them.
    if (setxattr (path.toRawUTF8(), list, &people, sizeof (people), 0) != 0)
        GTEST_SKIP() << "The drive knows no such lists.";

    desktop::NextInstallation (desktop::NextInstallation::asCopy).exchange();
    auto after = people;
    // Starts out different, so the comparison can't succeed by the copy alone if nothing was read.
    after.version = 0;
    EXPECT_EQ (getxattr (path.toRawUTF8(), list, &after, sizeof (after)), (ssize_t) sizeof (people));
    EXPECT_EQ (std::memcmp (&after, &people, sizeof (people)), 0);
}

TEST_F (Updates, AnInstallationStaysItsOwnersAfterSudo)
{
    constexpr uid_t owner = 12345;

    // One file gets a foreign owner; chown fails for ordinary users.
    if (chown (library().getFullPathName().toRawUTF8(), owner, owner) != 0)
        GTEST_SKIP() << "Only root can give files away.";

    // Run by root, the copy is made of root's files. The owner has to be set to that of the file
    // which each one replaces.
    desktop::NextInstallation (desktop::NextInstallation::asCopy).exchange();
    struct stat after {};
    EXPECT_EQ (stat (library().getFullPathName().toRawUTF8(), &after), 0);
    EXPECT_EQ (after.st_uid, owner);
}

// Who packs an installation can have followed its links, and bring the libraries of another system.
TEST_F (Updates, LeaveLinksToTheSystemsLibraries)
{
    const auto ofSystem = put (work.getChildFile ("libgtk-3.so.0"), "this system's"), link = folder.getChildFile ("Frameworks/libgtk-3.so");
    // The link leads out of the installation, to a library that belongs to the system.
    ASSERT_TRUE (ofSystem.createSymbolicLink (link, true));
    desktop::NextInstallation next (desktop::NextInstallation::asCopy);
    put (next.folder.getChildFile ("Frameworks/libgtk-3.so"), "another's");
    next.exchange();
    // The update brings a real file of that name. The link must win, or the program would load a
    // library that doesn't match the others here.
    EXPECT_TRUE (link.isSymbolicLink());
    EXPECT_EQ (link.loadFileAsString(), "this system's");
}

TEST_F (Updates, WorkOnDrivesThatCantExchangeNames)
{
    // The flag is refused for the length of the test, so another way has to be found.
    const juce::ScopedValueSetter<bool> networkDrive (canExchangeNames, false);
    download (software (newLibrary));
    job ("INSTALL", { noBackUp, itEndsByItself, saying ("updated successfully") });
    expectStart();
    EXPECT_TRUE (library().loadFileAsString().startsWith ("new code"));
    // Renaming the old folder away and then the new one in would also work, but leave a moment
    // without an installation. renameat notes whether that was done.
    EXPECT_FALSE (wasInstallationAway) << "a kill in that moment would leave no program";
}

TEST_F (Updates, WhatCantBeRemovedKeepsNoLaterOneOut)
{
    using desktop::NextInstallation;
    put (folder.getChildFile ("tools").getChildFile (notRemovable), {});
    // Opening a pipe for reading waits for a writer, so copying it like a file would hang here.
    EXPECT_EQ (mkfifo (folder.getChildFile ("tools/pipe").getFullPathName().toRawUTF8(), 0600), 0);

    {
        const juce::ScopedValueSetter<bool> sudo (canRemoveAll, false);

        // Each round leaves a folder that can't be removed. The next one has to find a free name
        // and go on, without taking the leftovers for an error.
        for (int i = 0; i < 3; ++i)
            EXPECT_NO_THROW (NextInstallation (NextInstallation::asCopy).exchange());
    }

    EXPECT_EQ (stateOf (folder).contains (String ("tools/") + notRemovable), true);

    const auto left = folder.getParentDirectory().findChildFiles (File::findDirectories, false, ".*.part");
    // One for each round. They are deleted here, since the fixture expects no hidden folders at
    // the end.
    EXPECT_EQ (left.size(), 3);

    for (const auto& each : left)    // as a later start does
        EXPECT_TRUE (each.deleteRecursively());
}

// As by somebody who answers for the maker's server, and has all that the maker ever signed.
TEST_F (Updates, NothingCountsInThePlaceOfWhatTheMakerOffers)
{
    const auto smart = site.getChildFile ("Smart.xml"), kept = work.getChildFile ("kept.xml");
    const auto refused = saying ("unable to connect to Tessary web server");

    // The archive is exchanged for another one of the same length.
    list ("Smart.xml", software (newLibrary));
    EXPECT_TRUE (smart.copyFileTo (kept));
    const auto zip = site.getChildFile ("software.zip");
    juce::MemoryBlock other;
    zip.loadFileAsData (other);
    // The list was signed with the digest of the first archive. Length and name still match, so
    // the digest has to show the difference.
    other[10] ^= 1;
    zip.replaceWithData (other.getData(), other.getSize());
    job ("DOWNLOAD", { saying ("New updates found"), itEndsByItself, saying ("disconnected from the download server") });

    // Neither a list of something else counts, nor the last one but one.
    list ("Smart.xml", "<item version='9.0'/>", SignedList::patches);
    job ("DOWNLOAD", { refused });
    list ("Smart.xml", {});
    // This check sees the newer, empty list. From then on the one kept before counts as out of
    // date, though its signature is still good.
    job ("CHECK", {});
    EXPECT_TRUE (kept.copyFileTo (smart));
    job ("DOWNLOAD", { refused });

    // Once the maker's clock was a century ahead.
    for (auto* mark : { "signed='4102444800000'", "" })
    {
        standin::signList (put (smart, "<items " + String (mark) + "><item version='3.0'/></items>"), SignedList::updates);
        job ("DOWNLOAD", { saying ("currently up-to-date") });
    }

    // This list is from before lists vouched for their files.
    Folders::settings().getChildFile ("Lists").deleteRecursively();
    // Signed as a file, without digests of what it names. Its news can be told, but nothing is
    // downloaded on its word.
    standin::sign (put (smart, "<items>" + software (newLibrary) + "</items>"));
    job ("DOWNLOAD", { saying ("A new version of the Korvane: 3.9 Build 180_a") });
    EXPECT_FALSE (UpdateFiles::marker().exists());
}

TEST_F (Updates, OnlyCatalogScriptsOfAnUpdateAreRun)
{
    auto& catalog = *Databasefunc::Instance();
    const auto folder = Utilities::getCatalogLocation().getChildFile ("catalog/UpdatesXML");
    const auto script = folder.getChildFile (CatalogScripts::fileName);
    const auto countMarks = [&] { return catalog.Select ("SELECT name FROM sqlite_master WHERE name LIKE 'Mark_'").size(); };

    // Nobody has announced this script, so it isn't run although it lies in the right folder under
    // the right name.
    put (script, "CREATE TABLE Mark1 (a);\n");
    CatalogScripts::run ({ folder });
    EXPECT_EQ (countMarks(), 0);

    // The two ways for a script to come: inside a volume's archive, or fetched by itself as an
    // item of the list.
    put (contents ("volume").getChildFile (script.getFileName()), "CREATE TABLE Mark2 (a);\n");
    put (site.getChildFile (script.getFileName()), "CREATE TABLE Mark3 (a);\n");
    const String product = "<Item itemType='1' type='13' displayName='Volume 9' arg='discId=NEW_D01'";

    for (const auto& update : { product + archive ("volume", "<item operation='1' name='productCatalog.sql' srcLocation='8' "
                                                             "destLocation='10'/>", 8) + "/>",
                                product + " operation='9' url='1' name='productCatalog.sql' destLocation='10'/>" })
    {
        const auto before = countMarks();
        const auto success = saying ("updated successfully");
        download (update);
        // A script that comes by itself has no archive to unpack, so no progress window is shown.
        job ("INSTALL", update.contains ("volume.zip") ? std::vector<test::ModalAnswers::Answer> { itEndsByItself, success }
                                                       : std::vector<test::ModalAnswers::Answer> { success });
        expectStart();
        const auto text = script.loadFileAsString();

        {
            // With a full drive the script can't take effect. It has to stay for the next attempt,
            // which succeeds and removes it.
            const FullDrive full;
            CatalogScripts::run ({ folder });
        }

        EXPECT_EQ (countMarks(), before);
        CatalogScripts::run ({ folder });
        EXPECT_EQ (countMarks(), before + 1);
        EXPECT_FALSE (script.exists());

        // The same text with a line in front has another digest and wasn't announced, so the
        // number of tables stays.
        put (script, "DROP TABLE Mark2;\n" + text);
        CatalogScripts::run ({ folder });
        EXPECT_EQ (countMarks(), before + 1);
    }

    script.deleteFile();
}

// Those of several volumes have the same name, and so has that of the software.
TEST_F (Updates, EachBringsItsCatalogScript)
{
    // The number is where the script is copied from: 7 for the software's archive, 8 for a
    // volume's.
    const auto copying = [] (int from) { return "<item operation='1' name='productCatalog.sql' srcLocation='" + String (from)
                                             + "' destLocation='10'/>"; };
    // Creates the table that the volumes' scripts insert into, so theirs can't run before it.
    put (contents ("software").getChildFile (CatalogScripts::fileName), "CREATE TABLE Brought (a); INSERT INTO Brought VALUES (1);\n");
    auto updates = software (newLibrary + copying (7));

    for (const String volume : { "2", "3" })
    {
        put (contents ("volume" + volume).getChildFile (CatalogScripts::fileName), "INSERT INTO Brought VALUES (" + volume + ");\n");
        updates << "<Item itemType='1' type='13' displayName='Volume " << volume << "' arg='discId=NEW_D0" << volume << "'"
                << archive ("volume" + volume, copying (8), 8) << "/>";
    }

    download (updates);
    job ("INSTALL", { noBackUp, itEndsByItself, itEndsByItself, saying ("updated successfully") });
    expectStart();
    const auto folder = Utilities::getCatalogLocation().getChildFile ("catalog/UpdatesXML");
    CatalogScripts::run ({ folder });
    const auto rows = Databasefunc::Instance()->Select ("SELECT group_concat (a) FROM Brought");
    // Three scripts of one name have come through one folder. The order shows that none replaced
    // another and that they ran as they were listed.
    EXPECT_EQ (rows.last().text (0).toStdString(), "1,2,3");
    EXPECT_EQ (folder.getNumberOfChildFiles (File::findFiles, "*.sql"), 0);
    EXPECT_TRUE (contents ("software").getChildFile (CatalogScripts::fileName).deleteFile());
}

// The new version may not start, and the user goes back; or the install was killed before the exchange.
TEST_F (Updates, ACatalogScriptWaitsForTheVersionThatItCameWith)
{
    put (contents ("software").getChildFile (CatalogScripts::fileName), "CREATE TABLE OfItsVersion (a);\n");
    download (software (newLibrary + "<item operation='1' name='productCatalog.sql' srcLocation='7' destLocation='10'/>"));
    job ("INSTALL", { noBackUp, itEndsByItself, saying ("updated successfully") });
    expectStart();

    // First the old version is back in place, and the script has to wait. With the new version it
    // runs.
    for (const String version : { oldVersion, newVersion })
    {
        put (Folders::resources (Program::korvane).getChildFile ("version.txt"), version);
        CatalogScripts::run ({ Utilities::getCatalogLocation().getChildFile ("catalog/UpdatesXML") });
        EXPECT_EQ (Databasefunc::Instance()->Select ("SELECT name FROM sqlite_master WHERE name = 'OfItsVersion'").isEmpty(),
                   version == oldVersion) << version;
    }

    const auto ofPatch = put (Utilities::getCatalogLocation().getChildFile ("catalog/UpdatesXML").getChildFile (CatalogScripts::fileName),
                              "CREATE TABLE OfItsPatch (a);\n");
    // Announced for the new version with patch 1, not for the version alone.
    CatalogScripts::expect ({ desktop::digestOf (ofPatch) }, newVersion, 1);
    const auto countScripts = [&] { return ofPatch.getParentDirectory().getNumberOfChildFiles (File::findFiles, "*.sql"); };
    const int before = countScripts();

    // Each attempt makes room and lays the same script there again. The earlier one must not pile
    // up, so there is one more file than before, not three.
    for (int i = 0; i < 3; ++i)    // that patch can't be installed here, and is tried again
    {
        CatalogScripts::makeRoom (ofPatch.getParentDirectory(), {});
        put (ofPatch, "CREATE TABLE OfItsPatch (a);\n");
    }

    EXPECT_EQ (countScripts(), before + 1);

    for (const int number : { 0, 1 })
    {
        // With patch 0 the script stays; with patch 1 it runs and is removed.
        PatchLevel::write (Installation::patchRecord(), newVersion, number);
        CatalogScripts::run ({ ofPatch.getParentDirectory() });
        EXPECT_EQ (ofPatch.exists(), number == 0);
    }
}

// The programs' code lies in the libraries: one that stays old beside new ones crashes.
TEST_F (Updates, ThatAreMadeAsTheReadmeSaysReplaceAllPrograms)
{
    // The script is taken from the readme itself, so instructions that no longer fit the programs
    // fail here.
    const auto readme = File (String::fromUTF8 (PROJECT_FOLDER)).getChildFile ("README.md").loadFileAsString();
    const auto script = readme.fromFirstOccurrenceOf ("<!-- software/Run.xml", false, false).fromFirstOccurrenceOf ("<items>", false, false)
                            .upToFirstOccurrenceOf ("</items>", false, false);
    const auto brought = [&] (const File& installed) { return contents ("software").getChildFile (installed.getRelativePathFrom (folder)); };
    const std::array programs { Program::korvane, Program::updates, Program::downloads, Program::rollBack, Program::diagnostics };
    const auto starting = Programs::file (Program::korvane).loadFileAsString();

    for (auto program : programs)
    {
        // The last line is a shell comment. It changes nothing in what the program does, but tells
        // the old file from the new one.
        put (Programs::file (program), starting + "# old\n").setExecutePermission (true);
        put (brought (Programs::file (program)), starting + "# new\n").setExecutePermission (true);
    }

    put (brought (Folders::resources (Program::korvane).getChildFile ("version.txt")), newVersion);
    put (brought (library()), "new code");
    put (brought (Installation::patchRecord()), "<items><item version='0' baseVersion='" + String (newVersion) + "'/></items>");
    download (software (script));
    job ("INSTALL", { noBackUp, itEndsByItself, saying ("updated successfully") });
    expectStart();

    // The readme's script has to name all five programs, or one would still end with the old mark.
    for (auto program : programs)
        EXPECT_TRUE (Programs::file (program).loadFileAsString().endsWith ("# new\n")) << Programs::bundle (program);

    EXPECT_EQ (library().loadFileAsString(), "new code");
    EXPECT_TRUE (Installation::patchRecord().hasIdenticalContentTo (brought (Installation::patchRecord())));
}

TEST_F (Updates, AKilledInstallIsAccountedForAtTheNextStart)
{
    // In the middle of the script: that operation runs a program of the copy, and waits for it.
    put (contents ("software").getChildFile ("killer.app/Contents/MacOS/DBRestore"),
         "#!/bin/sh\nkill -9 $PPID\n").setExecutePermission (true);
    download (software (newLibrary + "<item operation='1' name='killer.app' srcLocation='7' destLocation='12'/>"
                                     "<item operation='12' name='libcode.so' srcLocation='7' destLocation='1' arg='killer.app'/>"));
    // A shell's way to report a signal: 128 plus 9. The update was at work in the copy, so the
    // installation is unchanged.
    EXPECT_EQ (test::runAgreeing (realManager, { "INSTALL" }), 128 + SIGKILL);
    EXPECT_EQ (stateOf (folder), before);
    Folders::initialise();    // as the next start does, which removes the half copy
    // The next job finds the note of the begun install. It reports the failure and doesn't try
    // again.
    job ("INSTALL", { notUpdated });
    expectOldVersionStarts();

    // After the exchange, while the last message stands.
    const auto asKilled = work.getChildFile ("downloads");
    // Keeps a copy of the downloads folder while the last message stands, lets the job end, and
    // puts the copy back. This is the state that a kill at the message would leave, without
    // killing the test program.
    const auto installKilledWhileItSays = [&] (std::vector<test::ModalAnswers::Answer> answers, const String& outcome)
    {
        answers.push_back ([&] (auto& dialog)
        {
            asKilled.deleteRecursively();
            desktop::copy (UpdateFiles::downloads(), asKilled);
            saying (outcome) (dialog);
        });
        job ("INSTALL", answers);
        expectStart();
        desktop::copy (asKilled, UpdateFiles::downloads());
        // The second run has the outcome to tell and nothing to install, so it shows the message
        // alone.
        job ("INSTALL", { saying (outcome) });
        expectStart();
    };

    download (software (newLibrary));
    installKilledWhileItSays ({ noBackUp, itEndsByItself }, "updated successfully");
    EXPECT_TRUE (library().loadFileAsString().startsWith ("new code"));
    EXPECT_EQ (recordedVersion(), newVersion);

    // The last product may have come, but not those before.
    const String product ("<Item itemType='1' type='13' displayName='Volume 9' arg='discId=NEW_D01'");
    put (contents ("whole").getChildFile ("whole.tpk"), "pictures");
    // The faulty product comes first and the whole one second. The outcome must not be judged by
    // the last item.
    download (product + archive ("faulty", "<item operation='1' name='missing' srcLocation='8' destLocation='3'/>", 8) + "/>"
                + product + archive ("whole", "<item operation='1' name='whole.tpk' srcLocation='8' destLocation='3'/>", 8) + "/>");
    installKilledWhileItSays ({ itEndsByItself }, "Not all product updates could be installed");
}

TEST_F (Updates, APatchComesAloneAndAScriptMayStartTheProgramItself)
{
    const auto patch = [&] (const String& attributes)
    {
        // The second step starts the main program from the script, so the job itself has no
        // message to show at the end.
        const auto script = "<item operation='1' name='versionCheck.xml' srcLocation='7' destLocation='12'/>"
                            "<item operation='5' name='Korvane 3.0.app' srcLocation='12' destLocation='999'/>";
        list ("Patch.xml", "<item itemType='4' " + attributes + archive ("patch", script, 7) + "/>", SignedList::patches);
    };

    put (contents ("patch").getChildFile ("versionCheck.xml"), "<items><item version='3' baseVersion='3.89 Build 172'/></items>");
    list ("Smart.xml", {});

    // The first is made for version 3.0, the second for a later build than the installed 172.
    for (auto* unfit : { "version='2' baseVersion='3.0 Build 1'", "version='3' baseVersion='3.89 Build 173'" })
    {
        patch (unfit);
        job ("CHECK", {});
    }

    list ("Patch.xml", "<item itemType='4' version='2' baseVersion='3.0'/><item itemType='4' version='2' baseVersion='3.0'/>",
          SignedList::patches);
    job ("CHECK", {});

    // The list would let this patch in for 3.89 as well, but the record within names 3.8. It shows
    // only after the download that it doesn't fit.
    put (contents ("patch").getChildFile ("versionCheck.xml"), "<items><item version='3' baseVersion='3.8'/></items>");
    patch ("version='3' baseVersion='3.8'");    // "for 3.8 and later", and its archive knows no later one
    job ("DOWNLOAD", { saying ("New software updates found"), itEndsByItself, saying ("currently up-to-date") });
    EXPECT_FALSE (UpdateFiles::marker().exists());
    // Remembered as unfit, so it isn't offered again at each start.
    job ("CHECK", {});    // it would end so each time, and keep a new version out

    const auto record = put (contents ("patch").getChildFile ("versionCheck.xml"),
                             "<items><item version='3' baseVersion='3.89 Build 172'/></items>");
    // The letter after the build isn't compared: 172_z fits the installed 172_a.
    patch ("version='3' baseVersion='3.89 Build 172_z'");
    const auto download = [&]
    {
        job ("DOWNLOAD", { saying ("New software updates found"), itEndsByItself, saying ("successfully downloaded") });
    };
    download();
    const auto earlier = Installation::patchRecord().loadFileAsString();
    // The patch is in place before the install begins. The job reports success, and the unchanged
    // identity shows that no new folder was put there.
    EXPECT_TRUE (record.copyFileTo (Installation::patchRecord()));    // a colleague has installed it meanwhile
    const auto installed = Installation::identity();
    job ("INSTALL", { itEndsByItself, saying ("updated successfully") });
    expectStart();
    EXPECT_EQ (Installation::identity(), installed);

    put (Installation::patchRecord(), earlier);
    download();

    {
        // The same record arrives while ldd runs, when the copy is already made. The exchange has
        // to be dropped.
        const OwnLdd colleague (work, "cp '" + record.getFullPathName() + "' '" + Installation::patchRecord().getFullPathName() + "'");
        job ("INSTALL", { itEndsByItself, saying ("updated successfully") });    // he was a moment quicker
        expectStart();
        EXPECT_EQ (Installation::identity(), installed);
    }

    put (Installation::patchRecord(), earlier);
    download();
    // Now the patch is really installed. Its script starts the program, so after the progress
    // window no message comes.
    job ("INSTALL", { itEndsByItself });
    expectStart();

    EXPECT_EQ (recordedVersion(), oldVersion);
    job ("CHECK", {});

    // These bring no record, and the version stays: a backup of it isn't offered, whatever the archive is called.
    for (const auto& [name, number] : { std::pair<String, int> ("other", 4), { "software", 5 } })
    {
        const auto script = "<item operation='7' name='patched by " + name + "' srcLocation='12'/>";
        list ("Patch.xml", "<item itemType='4' version='" + String (number) + "'" + archive (name, script, 7) + "/>", SignedList::patches);
        download();
        job ("INSTALL", { itEndsByItself, saying ("updated successfully") });
        expectStart();
        // Without a record in the archive, the patch's number must have been noted from the list,
        // or it would be offered again.
        job ("CHECK", {});
    }
}

// Bundles leave no record, and neither updates nor patches need have one.
TEST_F (Updates, OldPatchesStayOutOfANewerVersion)
{
    const auto version = Folders::resources (Program::korvane).getChildFile ("version.txt"),
               record = contents ("patch").getChildFile ("records/versionCheck.xml");
    put (version, newVersion);
    list ("Smart.xml", {});

    const auto publish = [&] (const String& attributes)
    {
        put (contents ("patch").getChildFile ("libcode.so"), "code for " + attributes);
        list ("Patch.xml", "<item itemType='4' " + attributes + archive ("patch", newLibrary, 7) + "/>", SignedList::patches);
    };

    // Made for 3.89 while 3.9 is installed. With a record or without one, the patch has to be
    // turned away after the download and not offered again.
    for (const bool hasRecord : { true, false })
    {
        const String attributes ("version='3' baseVersion='3.89 Build 172'");
        hasRecord ? (void) put (record, "<items><item " + attributes + "/></items>") : (void) record.deleteFile();
        publish (attributes);
        job ("DOWNLOAD", { saying ("New software updates found"), itEndsByItself, saying ("currently up-to-date") });
        job ("CHECK", {});
    }

    // The installation can be newer by the time that it is to get one.
    for (const String installed : { "3.95", newVersion })
    {
        const String attributes ("version='1' baseVersion='3.9 Build 180'");
        put (version, newVersion);
        publish (attributes);
        downloadPatch();
        put (version, installed);
        job ("INSTALL", { itEndsByItself, saying ("updated successfully") });
        expectStart();
        EXPECT_EQ (library().loadFileAsString(), installed == newVersion ? "code for " + attributes : "old code");
    }
}

// The build writes each record without a number, and the maker can forget to raise that of an earlier patch.
TEST_F (Updates, APatchHasTheNumberThatTheListGivesIt)
{
    list ("Smart.xml", {});
    const auto level = [] (int number, const String& base = oldVersion)
    {
        return "<items><item version='" + String (number) + "' baseVersion='" + base + "'/></items>";
    };

    // Pairs of the installed record and the one that the patch brings: without a number, with a
    // lower, the same or the right one.
    const struct { String installed, brought; } cases[]
    {
        { level (0), level (0) }, { level (2), level (0) }, { level (2), level (1) }, { level (2), level (2) },
        { level (2), level (3, "3.89") }
    };

    for (const auto& [installed, brought] : cases)
    {
        SCOPED_TRACE (installed + brought);
        put (Installation::patchRecord(), installed);
        put (library(), "old code");
        list ("Patch.xml", patch ("patch", "version='3' baseVersion='3.89'", brought), SignedList::patches);
        downloadPatch();
        job ("INSTALL", { itEndsByItself, saying ("updated successfully") });
        expectStart();
        EXPECT_EQ (library().loadFileAsString(), "patch");
        // The list calls it patch 3. That number has to be in the record afterwards, whatever the
        // archive brought, or the last check would offer it again.
        EXPECT_EQ (PatchLevel (Installation::patchRecord()).patch, 3);
        job ("CHECK", {});
    }

    // The maker can name the same version in two ways.
    const auto earlier = patch ("patch", "version='3' baseVersion='3.89 Build 172'", level (0));
    list ("Patch.xml", earlier + patch ("next", "version='4' baseVersion='3.89'", level (0)), SignedList::patches);
    job ("CHECK", { saying ("New software updates found") });
}

TEST_F (Updates, OneListHasPatchesForSeveralVersions)
{
    list ("Smart.xml", {});
    const String old ("version='3' baseVersion='3.89 Build 172'"), newer ("version='1' baseVersion='3.9 Build 180'");
    const auto forOld = patch ("old", old, "<items><item " + old + "/></items>"),
               forNewer = patch ("newer", newer, "<items><item " + newer + "/></items>");

    // Both orders of the items with both installed versions: the patch must be chosen by its base,
    // not by its place in the list.
    for (const auto& items : { forOld + forNewer, forNewer + forOld })
        for (const auto& [version, expected] : { std::pair (oldVersion, "old"), { newVersion, "newer" } })
        {
            put (Folders::resources (Program::korvane).getChildFile ("version.txt"), version);
            // Each round starts from a record without a patch, since the round before has left
            // one.
            put (Installation::patchRecord(), "<items><item version='0' baseVersion='" + String (version) + "'/></items>");
            list ("Patch.xml", items, SignedList::patches);
            downloadPatch();
            job ("INSTALL", { itEndsByItself, saying ("updated successfully") });
            expectStart();
            EXPECT_EQ (library().loadFileAsString(), expected);
            job ("CHECK", {});
        }
}

TEST_F (Updates, ANewVersionComesToWhoHasPatchesWhateverItsRecordSays)
{
    // The record within the update wrongly names the old version with a patch. What counts for a
    // new version is its version file.
    put (contents ("software").getChildFile ("versionCheck.xml"),
         "<items><item version='1' baseVersion='" + String (oldVersion) + "'/></items>");
    download (software (newLibrary + "<item operation='1' name='versionCheck.xml' srcLocation='7' destLocation='12'/>"));
    job ("INSTALL", { noBackUp, itEndsByItself, saying ("updated successfully") });
    expectStart();
    EXPECT_EQ (Installation::version(), newVersion);
}

TEST_F (Updates, APatchThatFailsKeepsNothingElseOut)
{
    const String attributes ("version='3' baseVersion='3.89'");
    // With the failed patch still listed, the software is offered and fetched. Once that is out of
    // the way, the patch itself is offered again to whoever asks.
    const auto expectNewVersion = [&]
    {
        download (software (newLibrary));
        EXPECT_TRUE (UpdateFiles::downloads().deleteRecursively());
        list ("Smart.xml", {});
        job ("DOWNLOAD", { saying ("New software updates found", "Cancel") });    // he may have made room for it
    };

    list ("Patch.xml", patch ("patch", attributes, "<items><item " + attributes + "/></items>"), SignedList::patches);
    // The list was signed while the archive was there, so it is offered and fails only at the
    // download.
    EXPECT_TRUE (site.getChildFile ("patch.zip").deleteFile());
    job ("DOWNLOAD", { saying ("New software updates found"), itEndsByItself, saying ("disconnected from the download server") });
    expectNewVersion();

    // This one arrives whole, but its script fails.
    list ("Patch.xml", "<item itemType='4' " + attributes
                        + archive ("other", "<item operation='1' name='missing' srcLocation='7' destLocation='12'/>", 7) + "/>",
          SignedList::patches);
    downloadPatch();
    job ("INSTALL", { itEndsByItself, notUpdated });
    expectStart();
    expectNewVersion();
}

TEST_F (Updates, ProductsAreUpdatedWhereTheInstallationCannotBe)
{
    // Without the record the installation isn't one that updates may replace. The state is taken
    // again, as the fixture's still has that file.
    Installation::patchRecord().deleteFile();
    before = stateOf (folder);
    put (contents ("volume").getChildFile ("9.tpk"), "pictures");
    download ("<Item itemType='1' type='13' displayName='Volume 9' arg='discId=NEW_D01'"
                + archive ("volume", "<item operation='1' name='9.tpk' srcLocation='8' destLocation='3' toFolder='Swoopets'/>", 8) + "/>");
    job ("INSTALL", { itEndsByItself, saying ("updated successfully") });

    expectOldVersionStarts();
    EXPECT_EQ (File (Utilities::getProductSpecificFolder()).getChildFile ("Swoopets/9.tpk").loadFileAsString(), "pictures");
    // The file is there, but the catalog doesn't use the volume. The automatic check keeps quiet,
    // while a user who asks is offered it again.
    job ("CHECK", {});    // its volume isn't in use yet
    job ("DOWNLOAD", { saying ("New updates found", "Cancel") });
}

TEST_F (Updates, LeaveThePresetsOfTheUserThatAreCalledLikeTheirs)
{
    const auto presets = File (Utilities::getSkinSpecificFolder()).getChildFile ("Presets/Typelift");
    const auto ocean = put (presets.getChildFile ("Ocean.tztypelift"), "his");

    const String product ("<Item itemType='1' type='13' displayName='Presets' arg='discId=NEW_D01'"),
        target ("name='Ocean.tztypelift' destLocation='5' toFolder='Presets/Typelift'/>");
    // The number of files that may be called Ocean: the user's first one and the maker's.
    int most = 2;

    // Nine rounds. The first user's file moves aside once; an update that finds the maker's own
    // earlier file replaces it. In the third version he saves his own each time, so the number
    // rises from 2 to 5.
    for (const String version : { "first", "second", "third" })
        for (const String operation : { "1", "2", "9" })    // copied, moved, or fetched there
        {
            if (version == "third")    // he has saved another in the place of theirs
            {
                put (ocean, "his, too");
                ++most;
            }

            const bool isFetched = operation == "9";
            // The date is the same in all rounds, so it can't tell the versions apart.
            put ((isFetched ? site : contents ("presets")).getChildFile ("Ocean.tztypelift"), version + operation)
                .setLastModificationTime (juce::Time (2020, 1, 2, 3, 4));
            download (isFetched ? product + " operation='9' url='1' " + target
                                : product + archive ("presets", "<item operation='" + operation + "' srcLocation='8' " + target, 8) + "/>");
            // A file that is fetched straight to its place has no archive, and so no progress
            // window.
            job ("INSTALL", isFetched ? std::vector<test::ModalAnswers::Answer> { saying ("updated successfully") }
                                      : std::vector<test::ModalAnswers::Answer> { itEndsByItself, saying ("updated successfully") });
            EXPECT_EQ (ocean.loadFileAsString(), version + operation);
            EXPECT_EQ (presets.getChildFile ("Ocean(2).tztypelift").loadFileAsString(), "his");
            EXPECT_EQ (presets.getNumberOfChildFiles (File::findFiles, "Ocean*"), most);
        }

    EXPECT_EQ (presets.getChildFile ("Ocean(3).tztypelift").loadFileAsString(), "his, too");
    presets.deleteRecursively();

    const auto skin = File (Utilities::getSkinSpecificFolder()).getChildFile ("Skins/Anna/Skin.xml");
    const auto trashed = File::getSpecialLocation (File::userHomeDirectory).getChildFile (".local/share/Trash/files/Skin.xml");
    // A skin that is there from before may be the user's or the maker's. It goes to the trash and
    // not under a number, since nothing tells which it is.
    put (skin, "his, or of an earlier version");

    for (const String version : { "first", "second", "third" })
    {
        // After the first update the maker's file is known. A later difference is the user's
        // change, which is kept beside the new one.
        const bool isChanged = version == "third";

        if (isChanged)
            put (skin, "in his colours");

        put (contents ("skins").getChildFile ("Anna/Skin.xml"), version);
        download (product + archive ("skins", "<item operation='1' name='Anna' srcLocation='8' destLocation='2'/>", 8) + "/>");
        job ("INSTALL", { itEndsByItself, saying ("updated successfully") });
        EXPECT_EQ (skin.loadFileAsString(), version);
        EXPECT_EQ (trashed.loadFileAsString(), "his, or of an earlier version");
        // A missing file reads as an empty text, so the first two rounds also show that no
        // numbered copy was made.
        EXPECT_EQ (skin.getSiblingFile ("Skin(2).xml").loadFileAsString(), isChanged ? "in his colours" : "");
        EXPECT_EQ (skin.getParentDirectory().getNumberOfChildFiles (File::findFiles), isChanged ? 2 : 1);
    }

    skin.getParentDirectory().deleteRecursively();
}

TEST_F (Updates, RemoveNothingOfTheUsersFromTheirDownloads)
{
    const auto place = UpdateFiles::downloads();

    // One of the user's files is called like the archive that is about to arrive. The others must
    // outlast the clearing up.
    for (const auto* name : { "Photos.zip", "letter.xml", "More.zip" })
        put (place.getChildFile (name), "his");

    download ("<Item itemType='1' type='13' displayName='More' arg='discId=NEW_D01'" + archive ("More", {}, 6) + "/>");
    // His text has three bytes, so a larger file shows that the archive took the name.
    EXPECT_GT (place.getChildFile ("More.zip").getSize(), 10);
    job ("INSTALL", { saying ("updated successfully") });
    juce::StringArray left;

    for (const auto& file : place.findChildFiles (File::findFilesAndDirectories, true))
        left.add (file.getFileName() + ": " + file.loadFileAsString());

    left.sort (false);
    // The archive is gone after the install and all three of his files are left. The one that had
    // its name keeps the number that it got when it made way.
    EXPECT_EQ (left.joinIntoString (", "), "More(2).zip: his, Photos.zip: his, letter.xml: his");
}

// Scripts name files and folders without the place where they lie.
TEST_F (Updates, RemoveNothingOfTheUsersThatIsCalledLikeOneOfTheirs)
{
    const auto resources = folder.getChildFile ("Korvane 3.0.app/Contents/Resources"), overlays = resources.getChildFile ("Overlays"),
        presets = File (Utilities::getSkinSpecificFolder()).getChildFile ("Presets");
    const auto overlay = put (overlays.getChildFile ("Bar.psd"), "delivered"),
        delivered = put (presets.getChildFile ("Bevel/Standard/Crisp.tzbevel"), "delivered");
    // One file is vouched for by the list beside its folder, the other by the notes on the maker's
    // files. These are the two ways to recognise what may be removed.
    put (resources.getChildFile ("Overlays.txt"), desktop::digestOf (overlay) + "  Bar.psd");
    desktop::MakersFiles().add (delivered);

    // Files with the same names in other places, and unknown files in folders that the script
    // names. None of them is known as the maker's.
    const File ofUser[] { put (folder.getChildFile ("Films/Bar.psd"), "his"), put (overlays.getChildFile ("Frame.png"), "his"),
                          put (presets.getChildFile ("Bevel/My/Crisp.tzbevel"), "his"),
                          put (presets.getChildFile ("Typelift/Ocean.tztypelift"), "his") };
    put (contents ("presets").getChildFile ("a"), "a");
    String orders;

    // Each text runs past the end of the name into the next attribute; the line below closes it.
    // Two orders name files and two name whole folders.
    for (auto* name : { "Crisp.tzbevel' srcLocation='5", "Typelift' srcLocation='5", "Bar.psd' srcLocation='12",
                        "Overlays' srcLocation='12" })
        orders << "<item operation='4' name='" << name << "'/>";

    // The first item copies a file in and the second renames it to b. The last one names a file
    // that isn't there, which must not make the script fail.
    orders << "<item operation='1' name='a' srcLocation='8' destLocation='12'/><item operation='3' name='a' srcLocation='12' arg='b'/>"
              "<item operation='3' name='Deleted.tzbevel' srcLocation='5' toFolder='Presets/Bevel' arg='Soft.tzbevel'/>";
    download ("<Item itemType='1' type='13' displayName='Presets' arg='discId=NEW_D01'" + archive ("presets", orders, 8) + "/>");
    job ("INSTALL", { itEndsByItself, saying ("updated successfully") });

    for (const auto& file : ofUser)
        EXPECT_EQ (file.loadFileAsString(), "his") << file.getFullPathName();

    EXPECT_FALSE (overlay.exists() || delivered.exists() || folder.getChildFile ("a").exists());
    // The renamed file was brought by the same script, so it isn't held back like a file of the
    // user's.
    EXPECT_EQ (folder.getChildFile ("b").loadFileAsString(), "a") << "what the script has brought is no file of the user's";
    presets.deleteRecursively();
}

// Each may need what this system lacks.
TEST_F (Updates, ProductsAndSoftwareDontWaitForEachOther)
{
    const String product ("<Item itemType='1' type='13' displayName='Volume 9' arg='discId=NEW_D01'");
    const auto script = [] (int from) { return "<item operation='1' name='productCatalog.sql' srcLocation='" + String (from)
                                             + "' destLocation='10'/>"; };
    put (contents ("software").getChildFile (CatalogScripts::fileName), "CREATE TABLE OfFailedSoftware (a);\n");
    put (contents ("volume").getChildFile (CatalogScripts::fileName), "CREATE TABLE OfProductBeside (a);\n");
    download (software (newLibrary + script (7))
                + product + archive ("volume", script (8), 8) + "/>");

    {
        // ldd reports a missing library whatever it is asked, so the software can't be installed.
        // The volume needs no program and goes on.
        const OwnLdd incomplete (work, "echo 'libnew.so => not found'");
        job ("INSTALL", { noBackUp, itEndsByItself, itEndsByItself,
                          saying ("left as it was. The product updates are installed.\n\nCan't start ") });
    }

    expectOldVersionStarts();
    // Both have brought a catalog script. The one of the failed software must not have run, which
    // the single name in the result shows.
    CatalogScripts::run ({ Utilities::getCatalogLocation().getChildFile ("catalog/UpdatesXML") });
    const auto made = Databasefunc::Instance()->Select ("SELECT group_concat (name) FROM sqlite_master WHERE name IN ('OfFailedSoftware', "
                                                        "'OfProductBeside')");
    EXPECT_EQ (made.last().text (0), "OfProductBeside");
    EXPECT_TRUE (contents ("software").getChildFile (CatalogScripts::fileName).deleteFile());

    // Nor do products wait for each other, nor for what the server lacks.
    put (contents ("whole").getChildFile ("whole.tpk"), "pictures");
    list ("Smart.xml", software (newLibrary)
                        + product + archive ("lost", {}, 8) + "/>"
                        + product + archive ("faulty", "<item operation='1' name='missing' srcLocation='8' destLocation='3'/>", 8) + "/>"
                        + product + archive ("whole", "<item operation='1' name='whole.tpk' srcLocation='8' destLocation='3'/>", 8) + "/>");
    // Deleted after the list was signed. Signing needs all the archives, and the server then lacks
    // one of them.
    EXPECT_TRUE (site.getChildFile ("lost.zip").deleteFile());
    // The rest is downloaded, and the message names what couldn't be sent.
    job ("DOWNLOAD", { saying ("New updates found"), itEndsByItself, saying ("next launch.\n\nThe server could not send Volume 9.") });
    job ("INSTALL", { noBackUp, itEndsByItself, itEndsByItself,
                      saying ("Korvane 3 has been updated. Not all product updates could be installed.") });
    expectStart();
    EXPECT_EQ (Installation::version(), newVersion);
    EXPECT_TRUE (File (Utilities::getProductSpecificFolder()).getChildFile ("whole.tpk").existsAsFile());
}

// Copies of it lie beside the program, or the script names one that isn't there.
TEST_F (Updates, ProductsThatFailAreToldThoughTheSoftwareStartsTheProgramItself)
{
    const auto copyStarted = work.getChildFile ("copy started");

    // Ten copies with names like the program's, from (2) to (11). Starting one of them would touch
    // another file.
    for (int i = 2; i < 12; ++i)
        put (Programs::file (Program::korvane).getSiblingFile ("Korvane3(" + String (i) + ")"),
             "#!/bin/sh\ntouch '" + copyStarted.getFullPathName() + "'\n").setExecutePermission (true);

    // First the script starts the right program, then it names one that doesn't exist. In both
    // cases the failed product must still be told, and the main program started once.
    for (const String launched : { "Korvane 3.0.app", "missing.app" })
    {
        // The round before has installed the new version, so files and catalog go back to the old
        // one.
        put (Folders::resources (Program::korvane).getChildFile ("version.txt"), oldVersion);
        KorvaneUpdatesDB::UpdateDB ("2", oldVersion);
        download (software (newLibrary + "<item operation='5' name='" + launched + "' srcLocation='12' destLocation='999'/>")
                    + "<Item itemType='1' type='13' displayName='Volume 9' arg='discId=NEW_D01'"
                    + archive ("faulty", "<item operation='1' name='missing' srcLocation='8' destLocation='3'/>", 8) + "/>");
        job ("INSTALL", { noBackUp, itEndsByItself, itEndsByItself,
                          saying ("has been updated. Not all product updates could be installed.") });
        expectStart();
        EXPECT_FALSE (copyStarted.exists());
    }
}

// All users have the default skin, and a new version may bring a newer one.
TEST_F (Updates, AFaultySkinKeepsNoNewVersionOut)
{
    standin::signList (put (site.getChildFile ("Skins.xml"), "<items><item itemType='2' displayName='Default' version='9.0'"
                                + archive ("skin", "<item operation='1' name='missing' srcLocation='9' destLocation='2'/>", 9) + "/></items>"),
                       SignedList::skins);
    // The test asks for the software alone; the skin comes along from its own list, which gives
    // the second progress window below.
    download (software (newLibrary));
    job ("INSTALL", { noBackUp, itEndsByItself, itEndsByItself, saying ("has been updated. Not all product updates could be installed.") });
    expectStart();
    EXPECT_EQ (Installation::version(), newVersion);
}

TEST_F (Updates, ComeToWhoUsesAColleaguesCatalog)
{
    const auto before = Utilities::ReadKorvaneDefaultPathFromPreference (Utilities::kDefaultCatalogPath);
    const auto documents = work.getChildFile ("catalog/UpdatesXML");
    const auto own = Utilities::getCatalogLocation().getChildFile ("catalog/UpdatesXML");
    put (documents.getChildFile ("ONE_D01.xml"), "his");
    Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, documents.getParentDirectory().getFullPathName());
    // Number 10 is the place where catalog scripts go. As long as the colleague's folder can be
    // written to, it is that one.
    EXPECT_EQ (DMXmlCommands().GetPathOnIndex (10), documents);
    {
        // For this block writing there is denied, and the user's own folder has to be taken
        // instead. The third argument is the value that is put back.
        const juce::ScopedValueSetter<const char*> onlyHe (closedFolder, "catalog/UpdatesXML", closedFolder);
        EXPECT_EQ (DMXmlCommands().GetPathOnIndex (10), own);
    }

    const auto script = documents.getChildFile (CatalogScripts::fileName);
    EXPECT_TRUE (script.createDirectory());

    // Changes the owner and leaves the group. It succeeds for root alone, so each check that
    // depends on it is left out for other users.
    const auto becomesHis = [&] { return chown (script.getFullPathName().toRawUTF8(), 12345, gid_t (-1)) == 0; };    // as root only

    if (becomesHis())
        EXPECT_EQ (DMXmlCommands().GetPathOnIndex (10), own) << "his is in the way";

    // Nothing may be written by his link to where only the user can.
    const auto usual = documents.getSiblingFile ("usual"), diary = work.getChildFile ("diary");
    // The shared folder is now a link to a folder with mode 0700. If somebody else owns the link,
    // what is written through it would land in the user's private place.
    ASSERT_TRUE (documents.moveFileTo (usual) && diary.createDirectory() && diary.createSymbolicLink (documents, true));
    ASSERT_EQ (chmod (diary.getFullPathName().toRawUTF8(), 0700), 0);
    ASSERT_EQ (chmod (documents.getParentDirectory().getFullPathName().toRawUTF8(), 0777), 0);

    // lchown changes the link itself, not the folder that it leads to.
    if (lchown (documents.getFullPathName().toRawUTF8(), 12345, gid_t (-1)) == 0)
        EXPECT_EQ (DMXmlCommands().GetPathOnIndex (10), own);

    ASSERT_TRUE (diary.moveFileTo (work.getChildFile ("away")));
    EXPECT_EQ (DMXmlCommands().GetPathOnIndex (10), own) << "the link leads nowhere";
    ASSERT_TRUE (work.getChildFile ("away").moveFileTo (diary));

    // Or a file, or the link lies above.
    ASSERT_TRUE (documents.deleteFile() && documents.create());
    EXPECT_EQ (DMXmlCommands().GetPathOnIndex (10), own);
    const auto shared = documents.getParentDirectory(), aside = work.getChildFile ("aside");
    // This time the link stands one level higher, in place of the catalog's folder. Looking at the
    // last part of the path alone would miss it.
    ASSERT_TRUE (shared.moveFileTo (aside) && diary.createSymbolicLink (shared, true));
    ASSERT_EQ (chmod (work.getFullPathName().toRawUTF8(), 0777), 0);

    if (lchown (shared.getFullPathName().toRawUTF8(), 12345, gid_t (-1)) == 0)
        EXPECT_EQ (DMXmlCommands().GetPathOnIndex (10), own);

    // Takes the links away and puts the real folders back for the last part.
    ASSERT_TRUE (shared.deleteFile() && aside.moveFileTo (shared));
    ASSERT_TRUE (documents.deleteFile() && usual.moveFileTo (documents));

    // Both have the same update, and his program hasn't been started since.
    const String text ("CREATE TABLE IF NOT EXISTS MarkTwice (a); INSERT INTO MarkTwice VALUES (1);\n");
    ASSERT_TRUE (script.deleteFile());
    put (own.getChildFile (script.getFileName()), text);
    put (script, text);

    if (becomesHis())
    {
        // The digest is announced once, while the same text lies in both folders. It has to run
        // once, so the table has one row.
        CatalogScripts::expect ({ desktop::digestOf (std::string_view (text.toRawUTF8())) });
        CatalogScripts::run ({ own, documents });
        EXPECT_EQ (Databasefunc::Instance()->Select ("SELECT a FROM MarkTwice").size(), 1);
        // The colleague's file stays where it is, since his own program has yet to read it.
        EXPECT_TRUE (script.exists()) << "he needs it yet";
    }

    Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, before);
}

// Their scripts may fetch something themselves, and nobody can cancel an install.
TEST_F (Updates, AreGivenUpWhenAServerFallsSilentWhileTheProgramWaits)
{
    const auto later = put (site.getChildFile ("later.bin"), String::repeatedString ("later", 1000));
    // The archive itself downloads normally; its script fetches a further file, named with its
    // digest. The server falls silent there, in the middle of the install.
    download (software ("<item operation='9' url='1' name='later.bin' destLocation='7' digest='" + desktop::digestOf (later) + "'/>"));
    servers.setFault ("/updates/later.bin", { .holdAt = 100 });
    // Shortens the patience so that the test doesn't take as long as a real wait.
    const juce::ScopedValueSetter<int> soon (XmlCommands::shortPatience, 1);
    const auto begun = juce::Time::getMillisecondCounter();
    job ("INSTALL", { noBackUp, itEndsByItself, notUpdated });
    expectOldVersionStarts();

    list ("Training.xml", "<item itemType='3' displayName='Masks' version='1'"
          + archive ("masks", "<item operation='9' url='3' name='later.bin' destLocation='13' digest='" + desktop::digestOf (later)
                                  + "'/>", 13) + "/>", SignedList::trainings);
    job ("TRAINING", {});
    EXPECT_EQ (UpdateFiles::trainingOutcome().loadFileAsString(), "failed");
    // Covers the install and the training together, measured from before both: less than five
    // minutes.
    EXPECT_LT (juce::Time::getMillisecondCounter() - begun, 300'000u);    // of the ten minutes that each download has otherwise
    servers.setFault ("/updates/later.bin", {});
}

TEST_F (Updates, ComeWhateverAColleagueDoesToTheirCatalogScript)
{
    const auto before = Utilities::ReadKorvaneDefaultPathFromPreference (Utilities::kDefaultCatalogPath);
    const auto usual = Utilities::getCatalogLocation().getChildFile ("catalog"), other = work.getChildFile ("catalog");
    put (contents ("software").getChildFile (CatalogScripts::fileName), "CREATE TABLE WhateverHeDoes (a);\n");

    // Once in the usual place and once in a folder chosen in the preferences. In both, the name is
    // taken just as the script arrives.
    for (const auto& shared : { usual, other })
    {
        EXPECT_TRUE (shared.createDirectory());
        Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, shared.getFullPathName());
        put (Folders::resources (Program::korvane).getChildFile ("version.txt"), oldVersion);
        KorvaneUpdatesDB::UpdateDB ("2", oldVersion);
        download (software (newLibrary + "<item operation='1' name='productCatalog.sql' srcLocation='7' destLocation='10'/>"));
        takenName = CatalogScripts::fileName;
        job ("INSTALL", { noBackUp, itEndsByItself, saying ("updated successfully") });
        expectStart();
        // It became null when the folder was made, so the disturbance did take place.
        EXPECT_EQ (takenName, nullptr);

        CatalogScripts::run ({ usual.getChildFile ("UpdatesXML") });
        // Dropping the table succeeds only if the script has run, and clears the way for the next
        // round.
        EXPECT_TRUE (Databasefunc::Instance()->InsertExec ("DROP TABLE WhateverHeDoes")) << shared.getFullPathName();
        EXPECT_TRUE (shared.getChildFile ("UpdatesXML").deleteRecursively());
    }

    Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, before);
}

TEST_F (Updates, AThumbnailRequestStaysUntilItsPackHasArrived)
{
    // The request asks for two packs and stays as a script until both have come.
    put (UpdateFiles::hotFixFolder().getChildFile ("Fix/Run.xml"),
         "<items><item name='3.tpk' url='2' size='-1' destLocation='3' operation='9' fromFolder='Quillora Collections' toFolder='Quillora "
         "Collections'/><item name='4.tpk' url='2' size='-1' destLocation='3' operation='9' fromFolder='Swoopets' toFolder='Swoopets'/>"
         "</items>");
    const File lines (Utilities::getProductSpecificFolder());
    const auto pack = site.getChildFile ("Quillora Collections/3.tpk");
    put (site.getChildFile ("Swoopets/4.tpk"), "others");
    servers.setLink ("TpkXmlFileName", "Thumbnails.xml");

    // Signed as a file, but without digests. The pack that it names is on the server and still
    // isn't taken.
    standin::sign (put (site.getChildFile ("Thumbnails.xml"), "<all><Swoopets n='1' files='4.tpk'/></all>"));
    job ("TPKDownload", { saying ("disconnected from the download server") });
    EXPECT_FALSE (lines.getChildFile ("Swoopets/4.tpk").exists());    // the list vouches for nothing

    const auto publish = [&] { standin::signList (site.getChildFile ("Thumbnails.xml"), SignedList::thumbnails); };
    publish();
    // One pack arrives and the other isn't there. The first is kept, and the job still reports a
    // failure.
    job ("TPKDownload", { saying ("disconnected from the download server") });
    EXPECT_EQ (lines.getChildFile ("Swoopets/4.tpk").loadFileAsString(), "others");

    put (pack, "pictures");
    // Signed again, because the digests have to include the pack that was just added.
    publish();
    job ("TPKDownload", { saying ("restored successfully") });
    EXPECT_EQ (lines.getChildFile ("Quillora Collections/3.tpk").loadFileAsString(), "pictures");
    // With both packs there the request is gone, so the job has nothing to say.
    job ("TPKDownload", {});
}

TEST_F (Updates, TrainingsAreFetchedUnlessTheCatalogHasThem)
{
    // Runs the job and then gives back its outcome, which it leaves in a file and doesn't show.
    const auto fetch = [] { return job ("TRAINING", {}), UpdateFiles::trainingOutcome().loadFileAsString(); };
    const auto description = UpdateFiles::trainings().getChildFile ("Masks_TzT.xml");
    EXPECT_EQ (fetch(), "failed");

    put (contents ("masks").getChildFile ("Masks_TzT.xml"), "<description/>");
    list ("Training.xml", "<item itemType='3' displayName='Masks' version='2'"
          + archive ("masks", "<item operation='2' name='Masks_TzT.xml' srcLocation='13' destLocation='13'/>", 13) + "/>",
          SignedList::trainings);
    EXPECT_EQ (fetch(), UpdateFiles::trainingsFetched);
    EXPECT_TRUE (description.existsAsFile());

    // The catalog now has the tutorial in the version of the list. The outcome is still good, but
    // no description is fetched, and the earlier one is gone.
    Databasefunc::Instance()->InsertExec ("INSERT INTO Tz_Download_Contents (itemId, type1, Version) VALUES ('Masks', '16', '2')");
    EXPECT_EQ (fetch(), UpdateFiles::trainingsFetched);
    EXPECT_FALSE (description.exists());

    // The program that waits for the outcome tells the user.
    servers.setLink ("TzTrainingURL", {});
    EXPECT_EQ (fetch(), "failed");
}

TEST_F (Updates, ABackupOutlivesFailuresAndIsUsedUpByARollBack)
{
    // Runs the roll-back program's code in this process: with BACKUP it makes a backup, with an
    // empty command line it goes back.
    const auto keeper = [] (const String& commandLine, std::vector<test::ModalAnswers::Answer> answers)
    {
        const test::ModalAnswers user (std::move (answers));
        return MainApplication::carryOut (commandLine);
    };
    // Writes a backup script for the named entries. Steps given as afterPacking come when the
    // archive is already made, which lets a test disturb that moment.
    const auto script = [] (const String& entries, const String& afterPacking = {})
    {
        String copies;

        for (auto& entry : juce::StringArray::fromTokens (entries, ",", {}))
            copies << "<item operation='1' srcLocation='4' destLocation='6' name='" << entry << "'/>";

        put (UpdateFiles::backUpScript(),
             "<items><item operation='7' name='K3BackUp' srcLocation='7'/><item operation='8' name='K3BackUp' srcLocation='7' "
             "destLocation='7'>" + copies + "</item>"
                                            + afterPacking + "</items>");
    };
    const auto proceed = saying ("last resort", "Proceed", "rollback-question");
    const auto versions = saying ("Current Version : Korvane 3.89 Build 172_a\nVersion after rollback : Korvane 3.1 Build 2", "Next");

    // Without a script there is nothing to back up, and without a backup nothing to go back to.
    UpdateFiles::backUpScript().deleteFile();
    EXPECT_EQ (keeper ("BACKUP -b \"1\" -c \"2\"", {}), 1);
    keeper ({}, { saying ("no backup found") });

    script ("Korvane 3.0.app,Frameworks,versionCheck.xml");
    EXPECT_EQ (keeper ("backup -b \"3.1 Build 2\" -c \"4\"", { [] (auto& window) { test::picture (window, "backup-progress"); } }), 0);
    // The second backup fails at a file that isn't there. The first must outlive it, as the
    // roll-back at the end needs it.
    script ("Frameworks,missing");
    EXPECT_EQ (keeper ("BACKUP -b \"failed\" -c \"5\"", { itEndsByItself }), 1);

    // Nothing is begun for which there is no room.
    const auto film = put (folder.getChildFile ("film.mov"), {});
    ASSERT_EQ (truncate (film.getFullPathName().toRawUTF8(), off_t (10) << 40), 0);    // it takes none itself
    script ("film.mov");

    for (const bool isBackUp : { true, false })
    {
        // Should the copy begin in spite of the film's size, it would soon meet a full drive. Both
        // directions have to give the lack of room as their reason.
        const FullDrive noCopyGetsFar;
        XMLLogger::beginJob();
        EXPECT_EQ (isBackUp ? keeper ("BACKUP -b \"large\" -c \"5\"", { itEndsByItself })
                            : keeper ({}, { proceed, versions, saying ("Are you sure", "Yes"), itEndsByItself, saying ("disk space") }), 1);
        EXPECT_EQ (XMLLogger::getReason(), UpdateFiles::noRoom);
    }

    EXPECT_TRUE (film.deleteFile());
    expectStart();

    put (library(), "new code");
    put (Folders::maker().getChildFile ("killer.app/Contents/MacOS/DBRestore"), "#!/bin/sh\nkill -9 $PPID\n").setExecutePermission (true);
    const auto killer = Folders::maker().getChildFile ("killer.app").getRelativePathFrom (folder);
    // The extra step runs a program that kills the one which started it, after the packing and
    // before the clearing up.
    script ("Korvane 3.0.app,Frameworks,versionCheck.xml",
            "<item operation='12' name='K3BackUp.zip' srcLocation='7' destLocation='1' arg='" + killer + "'/>");
    EXPECT_EQ (test::runAgreeing (realKeeper, { "BACKUP", "-b", "\"killed\"" }), 128 + SIGKILL);
    EXPECT_TRUE (UpdateFiles::backUpFolder().exists());
    // A copy that the user made of the archive. It is named like it but must not be cleared away.
    const auto copyOfUser = put (UpdateFiles::backUpArchive().getFullPathName() + ".backup", "kept");
    const auto trashed = File::getSpecialLocation (File::userHomeDirectory).getChildFile (".local/share/Trash/files/K3BackUp");
    EXPECT_TRUE (desktop::FileMode (copyOfUser).set (0600));
    // Drives get other numbers at a restart. The folder left by the kill still has to be
    // recognised as the program's own, and removed without going to the trash.
    hasRestarted = true;
    UpdateFiles::settleRollBack();    // as the main program starts
    hasRestarted = false;
    EXPECT_FALSE (UpdateFiles::backUpFolder().exists() || trashed.exists());

    // After others he has deleted what they had left. Drives give the number of such a folder to the next.
    EXPECT_EQ (test::runAgreeing (realKeeper, { "BACKUP", "-b", "\"killed\"" }), 128 + SIGKILL);
    // The killed run's folder goes, and one of the user's takes its name, perhaps with the same
    // number on the drive. Name and number together don't prove whose it is.
    EXPECT_TRUE (UpdateFiles::backUpFolder().deleteRecursively());
    desktop::BegunJob::leave (UpdateFiles::begunRollBack, {});
    put (UpdateFiles::backUpFolder().getChildFile ("notes.txt"), "he has unpacked it");
    EXPECT_TRUE (desktop::FileMode (UpdateFiles::backUpFolder()).set (0700));
    UpdateFiles::settleRollBack();
    EXPECT_TRUE (UpdateFiles::backUpFolder().getChildFile ("notes.txt").existsAsFile()) << "only a new backup needs its place";
    // A new backup needs the place now, so the user's folder is moved to the trash, not deleted.
    EXPECT_TRUE (UpdateFiles::BackUpFolder().isThere());
    EXPECT_TRUE (trashed.getChildFile ("notes.txt").existsAsFile());
    desktop::BegunJob::settle (UpdateFiles::begunRollBack, [] (auto&) { return true; });

    const auto trash = trashed.getParentDirectory().getParentDirectory();
    put (UpdateFiles::backUpFolder().getChildFile ("notes.txt"), "again, and there is no trash");
    // A plain file stands where the trash should be, so nothing can be moved there. The folder
    // gets a number beside its old place instead.
    EXPECT_TRUE (trash.deleteRecursively() && trash.create());
    EXPECT_TRUE (UpdateFiles::BackUpFolder().isThere());
    const auto beside = UpdateFiles::backUpFolder().getSiblingFile ("K3BackUp(2)");
    EXPECT_TRUE (beside.getChildFile ("notes.txt").existsAsFile() && beside.deleteRecursively() && trash.deleteFile());
    EXPECT_TRUE (copyOfUser.deleteFile());
    EXPECT_FALSE (UpdateFiles::backUpFolder().exists() || UpdateFiles::earlier (UpdateFiles::backUpArchive()).exists());

    // A colleague's update comes between.
    const auto installed = folder.getFullPathName();
    // The script puts an equal copy in the installation's place while the backup is made. The
    // content is the same, but the parts could come from two versions, so the backup has to fail.
    put (Folders::maker().getChildFile ("killer.app/Contents/MacOS/DBRestore"),
         "#!/bin/sh\ncd / && cp -a '" + installed + "' '" + installed + "-new' && mv '" + installed + "' '" + installed + "-old' && mv '"
             + installed + "-new' '" + installed + "' && rm -r '" + installed + "-old'\n");
    EXPECT_EQ (keeper ("BACKUP -b \"mixed\" -c \"6\"", { itEndsByItself }), 1);

    // Leftovers of an earlier run and a waiting update must not get into the roll-back that
    // follows.
    put (UpdateFiles::backUpFolder().getChildFile ("Frameworks/left over"), "by a run that was killed");
    put (UpdateFiles::marker(), {});

    put (UpdateFiles::productLog(), "<products><Product isSupported='1' displayName='Kept'/></products>");
    keeper ({}, { saying ("last resort", "Cancel") });

    // The user has renamed the installation since, or has two.
    const auto rollBack = UpdateFiles::rollBackScript().loadFileAsString();
    const auto before = work.getChildFile ("Before");
    // The backup now names another folder and the installed version. As long as that folder
    // doesn't exist, the installation may have been renamed, and the roll-back is offered. Once it
    // exists, the backup belongs to it.
    put (UpdateFiles::rollBackScript(), rollBack.replace (folder.getFullPathName(), before.getFullPathName())
                                                .replace ("AppVersion=\"4\"", "AppVersion=" + String (oldVersion).quoted()));
    keeper ({}, { saying ("last resort", "Cancel") });
    EXPECT_TRUE (before.createDirectory());
    keeper ({}, { saying ("no backup found") });
    // Put back without converting line ends, so the script is the same as when it was written.
    EXPECT_TRUE (UpdateFiles::rollBackScript().replaceWithText (rollBack, false, false, nullptr));    // to the byte
    const auto whole = work.getChildFile ("whole.zip");
    desktop::copy (UpdateFiles::backUpArchive(), whole);

    // One that can't be read, and one that lacks a part: the roll-back would leave that of the newer version.
    const auto lacking = contents ("K3BackUp");
    desktop::copyWithoutLinks (folder, lacking);
    // Taken from a copy of the installation, so the archive can be read and looks complete but for
    // this file.
    EXPECT_TRUE (lacking.getChildFile ("Korvane 3.0.app/Contents/Resources/version.txt").deleteFile());

    for (const bool isReadable : { false, true })
    {
        // As long as the real archive, but nothing in it can be read. The size alone can't give it
        // away.
        const juce::MemoryBlock zeros ((size_t) whole.getSize(), true);
        EXPECT_TRUE (UpdateFiles::backUpArchive().replaceWithData (zeros.getData(), zeros.getSize()));

        if (isReadable && UpdateFiles::backUpArchive().deleteFile())
            desktop::Archive::pack (lacking, UpdateFiles::backUpArchive());

        EXPECT_EQ (keeper ({}, { proceed, versions, saying ("Are you sure", "Yes"), itEndsByItself, saying ("could not be restored") }), 1);
        expectStart();
        // Neither archive has changed the installation: the library is still the newer one.
        EXPECT_EQ (library().loadFileAsString(), "new code");
    }

    const auto users = folder.getChildFile ("My renders/Wedding.mov");
    put (users, "weeks");
    put (folder.getChildFile ("Frameworks/libnew.so"), "came with the update");
    desktop::copy (whole, UpdateFiles::backUpArchive());
    // A marker for another installation waits beside this roll-back, and has to be there unchanged
    // when it is over.
    put (UpdateFiles::marker(), "installation=" + before.getFullPathName().quoted());    // an update waits for that
    put (UpdateFiles::productLog(), "<products><Product isSupported='0' displayName='Swoopets : 9'/></products>");
    // The product log names one that the older version doesn't support, so a further question
    // comes. The user's film stays, and the library that came with the update goes.
    EXPECT_EQ (keeper ({}, { proceed, versions, saying ("require re-installation", "Proceed", "rollback-products"), itEndsByItself,
                             saying ("back to version 3.1 Build 2") }), 0);
    EXPECT_TRUE (UpdateFiles::marker().deleteFile());
    EXPECT_EQ (users.loadFileAsString(), "weeks");
    users.getParentDirectory().deleteRecursively();
    expectOldVersionStarts();
    // The roll-back has used up its backup.
    keeper ({}, { saying ("no backup found") });
}

// The recommended backup is made before each update, and there is room for one.
TEST_F (Updates, AFailedOneLeavesTheEarlierBackup)
{
    const auto getVersion = []
    {
        const auto script = juce::parseXML (UpdateFiles::rollBackScript());
        return script != nullptr ? script->getStringAttribute (UpdateFiles::backUpVersion).toStdString() : std::string();
    };

    backUp ("3.8");
    const juce::MD5 earlier (UpdateFiles::backUpArchive());
    put (UpdateFiles::productLog(), "<products><Product isSupported='0' displayName='Swoopets : 9'/></products>");
    put (library(), "newer code");

    // It was another installation's, whose drive comes later. This one has another version, and starts first.
    const auto here = Folders::resources (Program::korvane).getChildFile ("version.txt"), other = work.getChildFile ("Other");
    backUp (oldVersion);
    // The newest backup now names another folder. Whether the earlier one may be dropped depends
    // on that installation's version, not on this one's.
    put (UpdateFiles::rollBackScript(), UpdateFiles::rollBackScript().loadFileAsString().replace (folder.getFullPathName(),
                                                                                                  other.getFullPathName()));
    put (here, newVersion);
    // This installation has become newer, but the other one isn't there to be asked. Both backups
    // have to stay.
    UpdateFiles::settleRollBack();
    EXPECT_EQ (getVersion(), oldVersion);
    put (other.getChildFile (here.getRelativePathFrom (folder)), oldVersion);
    // The other one has appeared, still in the old version. Its update never happened, so the
    // earlier backup takes its place again.
    UpdateFiles::settleRollBack();
    EXPECT_EQ (getVersion(), "3.8");
    put (here, oldVersion);

    backUp (oldVersion);
    // The version is still the one that was backed up, so the update has failed. Archive, version
    // and product log of the earlier backup come back together.
    UpdateFiles::settleRollBack();    // as the next start does
    EXPECT_EQ (getVersion(), "3.8");
    EXPECT_EQ (juce::MD5 (UpdateFiles::backUpArchive()), earlier);
    EXPECT_TRUE (UpdateFiles::productLog().loadFileAsString().contains ("Swoopets : 9"));

    backUp (oldVersion);

    {
        // While the updates manager runs, the install that the backup was made for is still to
        // come. Settling now would throw away the one that it needs.
        ASSERT_TRUE (desktop::SingleInstance::claim (Program::updates, {}));    // it is about to install the new version
        const test::ModalAnswers user ({ saying ("last resort", "Cancel") });
        MainApplication::carryOut ({});
        EXPECT_EQ (getVersion(), oldVersion);
        desktop::SingleInstance::release();
    }

    put (Folders::resources (Program::korvane).getChildFile ("version.txt"), newVersion);
    // The installed version has changed, so the update went through. The new backup stays and the
    // earlier one goes.
    UpdateFiles::settleRollBack();
    EXPECT_EQ (getVersion(), oldVersion);
    EXPECT_NE (juce::MD5 (UpdateFiles::backUpArchive()), earlier);

    // After an update that has failed there can be one of the same version already.
    const juce::MD5 ofSameVersion (UpdateFiles::backUpArchive());
    put (library(), "patched code");
    // Both backups have the same version, so the version can't decide. The newer one has the
    // patched library and has to stay.
    backUp (oldVersion);
    UpdateFiles::settleRollBack();
    EXPECT_NE (juce::MD5 (UpdateFiles::backUpArchive()), ofSameVersion);
    EXPECT_TRUE (Folders::maker().findChildFiles (File::findFiles, false, "*.earlier").isEmpty());

    // The other one has gone back, and was cut off before its backup was used up. Then it comes here.
    desktop::BegunJob::leave ("rollback", { String (Installation::identity()), other.getFullPathName() });
    UpdateFiles::settleRollBack();
    EXPECT_TRUE (UpdateFiles::backUpArchive().exists());
    EXPECT_TRUE (other.deleteRecursively());
    UpdateFiles::settleRollBack();
    EXPECT_FALSE (UpdateFiles::backUpArchive().exists());
}

// He may have unpacked somebody's looks and settings over his own, and a backup came along.
TEST_F (Updates, ARollBackPutsNothingBackThatTheUserHasntBackedUp)
{
    const auto archive = UpdateFiles::backUpArchive(), script = UpdateFiles::rollBackScript(), own = work.getChildFile ("own.zip");
    const auto rollBack = [] (std::vector<test::ModalAnswers::Answer> more)
    {
        // The questions that come in each roll-back; the caller adds what follows them.
        std::vector<test::ModalAnswers::Answer> answers { saying ("last resort", "Proceed"), saying ("after rollback", "Next"),
                                                          saying ("Are you sure", "Yes") };
        answers.insert (answers.end(), more.begin(), more.end());
        const test::ModalAnswers user (answers);
        return MainApplication::carryOut ({});
    };
    const auto notRestored = saying ("could not be restored");

    backUp ("3.8");
    desktop::copy (archive, own);
    put (library(), "new code");

    // Programs of others in the place of his, though as large.
    const auto theirs = work.getChildFile ("theirs");
    ASSERT_TRUE (FileManager::UnzipFile (own, theirs) && archive.deleteFile());
    // The text is as long as the old one, so the archive keeps its size, which is checked below.
    // Only the content tells the two apart.
    put (theirs.getChildFile ("K3BackUp/Frameworks/libcode.so"), "bad code");
    desktop::Archive::pack (theirs.getChildFile ("K3BackUp"), archive);
    ASSERT_EQ (archive.getSize(), own.getSize());
    // The script has noted which archive belongs to it, so the other one is refused without
    // asking.
    EXPECT_EQ (rollBack ({ itEndsByItself, notRestored }), 1);
    expectStart();
    EXPECT_EQ (library().loadFileAsString(), "new code");

    // Earlier versions noted nothing, so he is asked. What he takes for his own can still do nothing but come back.
    desktop::copy (own, archive);
    // Renames the attribute, so the script has no such note, as one by an earlier version.
    const auto unnoted = script.loadFileAsString().replace (" Id=", " OtherId=");
    const auto question = [&] (const char* answer) { return saying (archive.getFullPathName(), answer, "unknown-backup"); };
    const auto users = put (Folders::maker().getSiblingFile ("users.txt"), "kept"), brought = folder.getSiblingFile ("brought");

    const String unpack = "<item operation='10' name='K3BackUp' srcLocation='7'";
    const String copy = "<item operation='1' srcLocation='6' destLocation='4'";

    // Each step reaches outside the backup: it deletes beside the folder, unpacks elsewhere, or
    // copies to or from a place above. The user has said yes, and still none of them may be
    // carried out.
    for (const String& step : { String ("<item operation='4' name='../users.txt' srcLocation='7'/>"),
                                unpack + "><item operation='4' name='../users.txt' srcLocation='7'/></item>",
                                unpack + " toFolder='../../brought'/>",
                                unpack + ">" + copy + " name='Frameworks' toFolder='../brought'/></item>",
                                unpack + ">" + copy + " name='../K3BackUp'/></item>" })
    {
        put (script, unnoted.replace ("</items>", step + "</items>"));
        EXPECT_EQ (rollBack ({ question ("Yes"), itEndsByItself, notRestored }), 1) << step;
        expectStart();
        EXPECT_TRUE (users.exists() && ! brought.exists()) << step;
        // Even the steps before the refused one have left no trace in the installation.
        EXPECT_EQ (library().loadFileAsString(), "new code") << step;
    }

    // Without additions, the answer decides: No changes nothing, Yes brings the old library back.
    put (script, unnoted);
    EXPECT_EQ (rollBack ({ question ("No") }), 1);
    EXPECT_EQ (library().loadFileAsString(), "new code");
    EXPECT_EQ (rollBack ({ question ("Yes"), itEndsByItself, saying ("back to version 3.8") }), 0);
    expectStart();
    EXPECT_EQ (library().loadFileAsString(), "old code");
    EXPECT_TRUE (users.deleteFile());
}

TEST_F (Updates, ARollBackLeavesAProgramThatWasStartedMeanwhileItsFiles)
{
    desktop::NextInstallation earlier (desktop::NextInstallation::asCopy);
    // Stands for a main program that was started after the copy was made. The exchange has to be
    // refused while it runs, as it would take away files that are in use.
    ASSERT_TRUE (desktop::SingleInstance::claim (Program::korvane, {}));
    EXPECT_THROW (UpdateFiles::exchange (earlier), desktop::Error);
    desktop::SingleInstance::release();
    EXPECT_EQ (stateOf (folder), before);
}

TEST_F (Updates, ADownloadFillsItsShareOfTheBar)
{
    // Only notes the progress, in place of a window.
    struct Window : TzThreadWithProgressWindow
    {
        void setProgress (double value, int) override    { shown = value; }
        double shown = 0;
    } window;

    KvUpdatesDownloadThread download (window, TransferLimit::file());
    // The bar begins at a half and this item has a quarter of it, so a finished download leaves it
    // at 0.5 + 0.25 = 0.75.
    download.SetCurrentProgress (0.5);
    download.SetItemPercentage (0.25);
    download.SetURL (servers.address ("/updates/" + put (site.getChildFile ("item.zip"), "bytes").getFileName()));
    download.SetDowloadDestination (work.getFullPathName(), "item.zip");
    ASSERT_TRUE (download.StartDownload() && test::pumpUntil ([&] { return download.IsDownloadComplete(); }, 60000));
    EXPECT_EQ (window.shown, 0.75);
}

TEST_F (Updates, FoldersAndProgramsAreFoundByName)
{
    EXPECT_TRUE (Utilities::getFullPathOnName ("skins").endsWith ("/Tessary/Shared/Skins"));
    EXPECT_TRUE (Utilities::getFullPathOnName ("Shared").endsWith ("/Tessary/Shared"));
    EXPECT_TRUE (Utilities::getFullPathOnName ({}).endsWith ("/Contents/Resources"));
    // A program that doesn't run can't be ended, which gives -1.
    EXPECT_EQ (Utilities::QuitApplication ("Korvane3"), -1);    // it doesn't run
}

TEST (SignFile, MakesAKeyAndSignsWithIt)
{
    const auto folder = test::temporaryFolder();
    const auto tool = File::getSpecialLocation (File::currentExecutableFile).getSiblingFile ("signfile").getFullPathName();
    const auto key = folder.getChildFile ("key").getFullPathName();
    const auto list = Publisher::put (folder.getChildFile ("list.xml"), "<items/>");

    juce::ChildProcess making;
    ASSERT_TRUE (making.start (juce::StringArray { tool, "new", key }));
    // The tool prints the new key's identity, and this process accepts signatures made with it
    // from here on.
    installation::signingIdentity.set (making.readAllProcessOutput().trim());
    // A key file that is there already isn't replaced, since signatures with a new key would no
    // longer match the identity.
    EXPECT_EQ (Programs::run (tool, { "new", key }), 1);

    EXPECT_FALSE (desktop::isAuthentic (list));
    EXPECT_EQ (Programs::run (tool, { "sign", key, list.getFullPathName() }), 0);
    EXPECT_TRUE (desktop::isAuthentic (list));

    // The item names the key file and not where it is to go, so the list can't be used and isn't
    // signed.
    Publisher::put (list, "<items><item operation='9' name='key'/></items>");    // it doesn't say where that is to go
    const auto signList = [&] { return Programs::run (tool, { "list", key, "updates", list.getFullPathName() }); };
    EXPECT_EQ (signList(), 1);

    // It vouches for no archive that all users would refuse. One that is packed again keeps its comment, the earlier signature.
    const auto archive = folder.getChildFile ("software.zip");
    desktop::Archive::pack (Publisher::put (folder.getChildFile ("software/Run.xml"), "<items/>").getParentDirectory(), archive);
    Publisher::put (list, "<items><item operation='9' name='software.zip' destLocation='7'/></items>");
    // The archive exists but has no signature yet. With one, the same list is accepted.
    EXPECT_EQ (signList(), 1);
    EXPECT_EQ (Programs::run (tool, { "sign", key, archive.getFullPathName() }), 0);
    EXPECT_EQ (signList(), 0);

    juce::MemoryBlock bytes;
    ASSERT_TRUE (archive.loadFileAsData (bytes));
    // The comment with the signature lies at the end of the archive and stays. The content no
    // longer matches it, so the list is refused again.
    bytes[10] ^= 1;
    archive.replaceWithData (bytes.getData(), bytes.getSize());
    EXPECT_EQ (signList(), 1);

    // A list of bundles names no archive, but needs its size.
    const auto bundles = Publisher::put (folder.getChildFile ("Korvane3.xml"), "<all><bundle number='2' type='2' version='4'/></all>");
    const auto bundle = folder.getChildFile ("Korvane 3.0.zip");
    const auto signBundles = [&] { return Programs::run (tool, { "list", key, "bundles", bundles.getFullPathName() }); };
    EXPECT_EQ (signBundles(), 1);
    desktop::Archive::pack (folder.getChildFile ("software"), bundle);
    EXPECT_EQ (Programs::run (tool, { "sign", key, bundle.getFullPathName() }), 0);
    EXPECT_EQ (signBundles(), 0);
    // The tool has entered the size itself, and it has to be that of the archive with its
    // signature, which makes it longer.
    EXPECT_TRUE (bundles.loadFileAsString().contains ("size=\"" + String (bundle.getSize()) + "\""));
}
