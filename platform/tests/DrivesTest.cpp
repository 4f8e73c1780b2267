/*
 * Mounts and unmounts file systems to check how the desktop code treats a folder whose drive is
 * away, may be shared, or has been followed by another drive. The tests named DISABLED_ do the
 * work. GoogleTest passes over them in an ordinary run, and the enabled test after each hands its
 * name to OtherProcess, since unshare changes the mounts of the process that calls it for good.
 * Within a test the steps build on the mounts, files and notes that earlier steps left, so their
 * order matters.
 */
#include "OtherProcess.h"
#include <platform/MadeFiles.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/Folders.h>
#include <fstream>
#include <sched.h>
#include <sys/mount.h>
#include <sys/stat.h>
#include <unistd.h>

using juce::File;

// Seen by one process only.
static bool mount (const File& what, const File& where)
{
    // A bind mount shows the same files at a second path, so what is written at one is seen at the
    // other and outlasts an unmount of either. It works for a single file too, as for fstab below.
    return ::mount (what.getFullPathName().toRawUTF8(), where.getFullPathName().toRawUTF8(), nullptr, MS_BIND, nullptr) == 0;
}

static bool mountNew (const File& place)
{
    // Each call makes an empty tmpfs with a device number of its own, so it counts as a different
    // drive even at the same path.
    return place.createDirectory().wasOk() && ::mount ("none", place.getFullPathName().toRawUTF8(), "tmpfs", 0, nullptr) == 0;
}

static bool unmount (const File& drive)    { return umount (drive.getFullPathName().toRawUTF8()) == 0; }

static constexpr int answerHoldsForMs = 110;

static void expectNothingCanBeMadeIn (const File& folder)
{
    // Lets an answer from before the last mount or unmount run out, so that the checks see the
    // present state.
    juce::Thread::sleep (answerHoldsForMs);
    const auto file = folder.getChildFile ("a.mov"), mine = test::temporaryFolder().getChildFile ("mine");
    // Calls after the first find this file already there, which create() also accepts.
    ASSERT_TRUE (mine.create());

    EXPECT_TRUE (desktop::isUnmounted (file));
    // errno is read straight after the failed write, before another call can change it.
    EXPECT_TRUE (! desktop::UnfinishedFile::write (file, "a", 1) && errno == ENODEV);
    EXPECT_FALSE (folder.getChildFile ("in/a/folder").createDirectory().wasOk() || file.create().wasOk() || mine.moveFileTo (file));
    EXPECT_FALSE (desktop::WorkFolder (file).isThere());
    EXPECT_THROW (desktop::move (mine, file), desktop::Error);
    // Hidden files are left out because the films folder below holds a .directory file from the
    // start.
    EXPECT_EQ (folder.getNumberOfChildFiles (File::findFilesAndDirectories | File::ignoreHiddenFiles), 0);
}

// The user's films of last year are there, and he has only looked at them since.
static void ageNotesOfDrives (int days)
{
    const auto lists = desktop::Folders::maker().findChildFiles (File::findFiles, false, "Drives-*");
    ASSERT_EQ (lists.size(), 1);
    const auto today = int (juce::Time::currentTimeMillis() / (24 * 60 * 60 * 1000));
    // The day counts from 1970. On day 20000 with days at 300, " 20000 " becomes " 19700 "; the
    // spaces keep longer numbers with the same digits as they are. If no note bears today's
    // number, the text stays the same and the next check fails.
    const auto text = lists[0].loadFileAsString(), aged = text.replace (" " + juce::String (today) + " ", " " + juce::String (today - days) + " ");
    EXPECT_TRUE (aged != text && lists[0].replaceWithText (aged, false, false, "\n"));
}

TEST (Drives, DISABLED_ComeAndGo)
{
    // The order matters: unshare first gives this process its own mounts and host name, and only
    // then is "/" made private, so that no mount below spreads to the rest of the system.
    if (unshare (CLONE_NEWNS | CLONE_NEWUTS) != 0 || ::mount ("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0)
        GTEST_SKIP() << "Nothing can be mounted here.";

    const auto folder = test::temporaryFolder(), server = folder.getChildFile ("server"), drive = folder.getChildFile ("My films"),
        disk = folder.getChildFile ("data"), list = folder.getChildFile ("fstab");
    ASSERT_TRUE (server.createDirectory() && drive.createDirectory() && disk.createDirectory());

    ASSERT_EQ (::mount ("none", server.getFullPathName().toRawUTF8(), "tmpfs", 0, nullptr), 0);

    // One that the system mounts
    ASSERT_TRUE (list.replaceWithText ("UUID=2 " + disk.getFullPathName() + " ext4 nofail 0 2\n", false, false, "\n")
                 && mount (list, File ("/etc/fstab")));
    // Nothing has been mounted at disk yet, so only the fstab entry can tell that a drive belongs
    // there.
    expectNothingCanBeMadeIn (disk);
    ASSERT_TRUE (mount (server, disk));
    EXPECT_TRUE (disk.getChildFile ("in/a/folder").createDirectory());

    // A backup ran without it.
    ASSERT_TRUE (unmount (disk));
    ASSERT_TRUE (std::ofstream (disk.getChildFile ("backup.log").getFullPathName().toStdString()) << "done");
    juce::Thread::sleep (answerHoldsForMs);
    // A stray file doesn't make the folder of a disk in fstab the user's own. For a drive that
    // isn't listed there, it does, as own.txt shows further down.
    EXPECT_TRUE (desktop::isUnmounted (disk) && ! disk.getChildFile ("in").createDirectory());
    ASSERT_TRUE (mount (server, disk));

    // Ones that the user has only chosen so far, for films and for packages
    const auto films = folder.getChildFile ("films"), packages = folder.getChildFile ("packages");
    ASSERT_TRUE (films.createDirectory() && films.getChildFile (".directory").create());    // as a file manager leaves it
    ASSERT_TRUE (packages.createDirectory() && mount (server, films) && mount (server, packages));
    desktop::expectFilesIn (films.getChildFile ("2026"));
    desktop::noteDriveOf (packages, desktop::Drive::chosen);
    ASSERT_TRUE (unmount (films) && unmount (packages));
    // The .directory file lies in the folder beneath the mount and must not pass for content of
    // the user's.
    expectNothingCanBeMadeIn (films);
    expectNothingCanBeMadeIn (packages);

    // One that the user mounts himself. Both show the same server now.
    ASSERT_TRUE (mount (server, drive));
    const auto bought = disk.getChildFile ("lanterns.tzd"), again = drive.getChildFile ("lanterns.tzd");
    ASSERT_TRUE (bought.replaceWithText ("bought"));
    // Both paths lead to one file on the server. A move that copied and then deleted its source
    // would lose the only copy.
    EXPECT_TRUE (desktop::moveFile (bought, again, {}) && bought.copyFileTo (again));
    EXPECT_EQ (bought.loadFileAsString(), "bought");

    ASSERT_TRUE (unmount (drive));
    ageNotesOfDrives (300);
    expectNothingCanBeMadeIn (drive);
    ASSERT_EQ (sethostname ("dhcp-17", 7), 0);    // the user has taken his laptop to another network
    expectNothingCanBeMadeIn (drive);
    // Neither Films nor a.mov exists now; the answer is the folder where the drive was mounted,
    // not the path asked about.
    EXPECT_EQ (desktop::findUnmounted (drive.getChildFile ("Films/a.mov")), drive);
    EXPECT_TRUE (mount (server, drive) && drive.getChildFile ("new").create());

    // The user has given the drive away, uses its folder without it, and empties that one day.
    ASSERT_TRUE (unmount (drive));
    expectNothingCanBeMadeIn (drive);
    const auto own = drive.getChildFile ("own.txt");
    ASSERT_TRUE (std::ofstream (own.getFullPathName().toStdString()) << "in the file manager");
    EXPECT_FALSE (desktop::isUnmounted (drive));
    ASSERT_TRUE (own.deleteFile());
    // The folder is empty again, as it was when creation was refused, but its use without the
    // drive has ended that.
    EXPECT_TRUE (drive.getChildFile ("new").create());

    // It comes back after all.
    juce::Thread::sleep (answerHoldsForMs);
    // "new" has to go first, as expectNothingCanBeMadeIn wants the folder beneath to be empty. The
    // server still has its own "new" from before, so only another name makes create() do
    // something.
    ASSERT_TRUE (drive.getChildFile ("new").deleteFile() && mount (server, drive) && drive.getChildFile ("newer").create());
    ASSERT_TRUE (unmount (drive));
    expectNothingCanBeMadeIn (drive);
}

// The string is the suite and name of the disabled test, so renaming that one means changing it
// here too.
TEST (Drives, ThatAreAwayHideNothingWhenTheyAreBack)    { const OtherProcess process ("Drives.DISABLED_ComeAndGo"); }

// A colleague at the same computer, or at another one to which the disk goes, may have files there.
TEST (Drives, DISABLED_OfOthers)
{
    if (unshare (CLONE_NEWNS) != 0 || ::mount ("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0)
        GTEST_SKIP() << "Nothing can be mounted here.";

    const auto home = File::getSpecialLocation (File::userHomeDirectory), folder = home.getSiblingFile ("mnt");
    const auto data = folder.getChildFile ("data"), part = folder.getChildFile ("part"), inHome = home.getChildFile ("disk"),
               link = home.getChildFile ("Shared films");
    ASSERT_TRUE (part.createDirectory() && mountNew (data) && mountNew (inHome) && data.createSymbolicLink (link, false));
    // The link lies in the home folder but leads to data, so the answer must go by its target.
    // Neither "Shared" exists yet.
    EXPECT_TRUE (desktop::mayBeShared (data.getChildFile ("Shared")) && desktop::mayBeShared (link.getChildFile ("Shared")));

    // Lying outside the home folder isn't enough, nor is being on another drive, as inHome is;
    // data is both.
    for (const auto& own : { folder.getChildFile ("a"), home.getChildFile ("a"), inHome.getChildFile ("a") })
        EXPECT_FALSE (desktop::mayBeShared (own)) << own.getFullPathName();

    if (desktop::deviceOf (folder) != File())    // another part of the same disk
    {
        ASSERT_TRUE (mount (folder, part));
        EXPECT_FALSE (desktop::mayBeShared (part.getChildFile ("a")));
    }

    // This hides the link and the disk made in home above, so it comes last.
    ASSERT_TRUE (mountNew (home));    // a partition for it
    EXPECT_FALSE (desktop::mayBeShared (home) || desktop::mayBeShared (home.getChildFile ("a")));
}

TEST (Drives, AreAskedAboutWhereOthersMayUseThem)    { const OtherProcess process ("Drives.DISABLED_OfOthers"); }

// The office's, and later a friend's, who keeps his library in a folder of the same name
TEST (Drives, DISABLED_AtOnePlace)
{
    if (unshare (CLONE_NEWNS) != 0 || ::mount ("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0)
        GTEST_SKIP() << "Nothing can be mounted here.";

    const auto home = File::getSpecialLocation (File::userHomeDirectory), links = test::temporaryFolder().getChildFile ("numbers");
    // Puts the test's own folder in place of the one where drives are looked up by number, until
    // the test ends.
    const juce::ScopedValueSetter<File> drives (desktop::linksToDrives(), links);

    for (const auto& place : { home.getSiblingFile ("mnt"), home.getChildFile ("Share") })
    {
        const auto library = place.getChildFile ("Textures");
        const auto connect = [&] (const char* number)
        {
            struct stat info {};
            // Clearing the links leaves one number at a time. The mount has to come before stat,
            // which would otherwise give the device of the folder beneath.
            ASSERT_TRUE (links.deleteRecursively() && links.createDirectory() && mountNew (place) && library.createDirectory());
            ASSERT_EQ (stat (place.getFullPathName().toRawUTF8(), &info), 0);
            // The node bears the device number of the new tmpfs, which ties that mount to the
            // given number.
            ASSERT_EQ (mknod (links.getChildFile (number).getFullPathName().toRawUTF8(), S_IFBLK | 0600, info.st_dev), 0);
        };

        connect ("1111-AAAA");
        desktop::noteDriveOf (library, desktop::Drive::inUse);
        desktop::noteDriveOfResults (place, desktop::Drive::chosen);
        EXPECT_FALSE (desktop::isOnNamesake (library));

        ASSERT_TRUE (unmount (place));
        EXPECT_FALSE (desktop::isOnNamesake (library));    // there is none

        connect ("2222-BBBB");
        // inUse doesn't replace the noted 1111-AAAA with 2222-BBBB, so the library still counts as
        // being on a namesake. Only chosen, further down, takes the new drive over.
        desktop::noteDriveOf (library, desktop::Drive::inUse);    // by the next start
        EXPECT_TRUE (desktop::isOnNamesake (library) && desktop::isOnNamesake (library.getChildFile ("My/a.tzTexture")));
        // The answer holds even when the library's folder is gone from the second drive.
        EXPECT_TRUE (library.deleteFile() && desktop::isOnNamesake (library));
        // A folder of the same name elsewhere isn't affected, and results noted at this place
        // aren't held to the first drive as the library is.
        EXPECT_FALSE (desktop::isOnNamesake (home.getChildFile ("Textures")) || desktop::areResultsOnNamesake (place));

        desktop::noteDriveOf (library, desktop::Drive::chosen);    // it has taken the first one's place
        EXPECT_FALSE (desktop::isOnNamesake (library));
        ASSERT_TRUE (unmount (place));
    }
}

TEST (Drives, ThatFollowEachOtherAtOnePlaceAreToldApart)    { const OtherProcess process ("Drives.DISABLED_AtOnePlace"); }
