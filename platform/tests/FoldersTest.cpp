/*
 * Checks where the program keeps its folders, with which modes and owners, and what becomes of
 * links and files that others put there. A test typically prepares a state on disc, runs
 * Folders::initialise() over it and looks at modes, links and contents. The tests share the
 * folders below the test root, so they put back what they changed and often run initialise() once
 * more for those that follow. Foreign owners can be set up by root alone, so such cases are
 * skipped otherwise. Where the program has to run as another user or with root's real home, a
 * forked child does so and answers through its exit code.
 */
#include <platform/FileMode.h>
#include <platform/desktop/FontInstall.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/FoldersToTakeOver.h>
#include <testkit/TestKit.h>
#include <pwd.h>
#include <sched.h>
#include <sys/mount.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

// A test must never reach the user's own files.
TEST (Folders, stayBelowTheTestRoot)
{
    const juce::File root (juce::String::fromUTF8 (std::getenv ("KORVANE_ROOT")));

    for (auto& folder : { desktop::Folders::settings(), desktop::Folders::support(), desktop::Folders::maker(),
                          juce::File::getSpecialLocation (juce::File::tempDirectory),
                          juce::File::getSpecialLocation (juce::File::userHomeDirectory) })
    {
        EXPECT_TRUE (folder.isAChildOf (root)) << folder.getFullPathName();
        EXPECT_TRUE (folder.isDirectory()) << folder.getFullPathName();
    }

    ASSERT_EQ (desktop::Folders::volumeRoots().size(), 1);
    EXPECT_TRUE (desktop::Folders::volumeRoots()[0].isAChildOf (root));
}

// A settings folder that is made anew, the missing folder above it and the Shared folder must be
// open to their owner alone, with mode 0700.
TEST (Folders, areTheUsersAloneWhenTheyAreNew)
{
    const auto before = juce::SystemStats::getEnvironmentVariable ("XDG_CONFIG_HOME", {});
    const auto config = test::temporaryFolder().getChildFile ("new/.config");
    setenv ("XDG_CONFIG_HOME", config.getFullPathName().toRawUTF8(), 1);
    // This call makes the folders itself, so the variable has to point elsewhere just for it. The
    // later initialise() already works with the old value.
    const auto settings = desktop::Folders::settings();
    // Empty stands for not set, so the variable is then removed rather than set to nothing.
    before.isEmpty() ? unsetenv ("XDG_CONFIG_HOME") : setenv ("XDG_CONFIG_HOME", before.toRawUTF8(), 1);

    // He may let others pass to the library beside this one.
    const auto ownLooks = desktop::Folders::maker().getChildFile ("Shared");
    // A folder that was already there could keep the mode of an earlier test.
    EXPECT_TRUE (ownLooks.deleteRecursively());
    desktop::Folders::initialise();
    EXPECT_TRUE (ownLooks.createDirectory());

    for (const auto& folder : { config, settings, ownLooks })
    {
        struct stat info {};
        EXPECT_TRUE (stat (folder.getFullPathName().toRawUTF8(), &info) == 0 && (info.st_mode & 0777) == 0700) << folder.getFullPathName();
    }
}

// As an earlier version made them for members of a group that share their files.
TEST (Folders, areClosedToThoseWhoCouldWriteThereButForTheLibrary)
{
    using desktop::FileMode;
    using desktop::Folders;
    // Here settings is the folder above Folders::settings(), which appears below under its full
    // name.
    const auto list = Folders::maker().getChildFile ("Made/list"), settings = Folders::settings().getParentDirectory();
    const auto note = Folders::maker().getChildFile ("FoldersOnDrives"), later = list.getSiblingFile ("later/list");
    const auto purchases = Folders::settings().getChildFile ("DownloadQueue.xml");
    const auto picture = Folders::maker().getChildFile ("Korvane3/catalog/A.png");
    const auto cache = juce::File::getSpecialLocation (juce::File::userHomeDirectory).getChildFile (".cache");
    // Asked anew at each use, because initialise() can choose another temporary folder.
    const auto temporary = [] { return juce::File::getSpecialLocation (juce::File::tempDirectory); };
    const auto expectMode = [] (const juce::File& file, mode_t mode) { EXPECT_EQ (FileMode (file).get(), mode) << file.getFullPathName(); };
    ASSERT_TRUE (list.create() && note.create() && purchases.create() && picture.create() && cache.createDirectory());

    for (const auto& file : { Folders::support(), Folders::maker(), list.getParentDirectory(), list, note, settings, Folders::settings(),
                              purchases, cache, picture.getParentDirectory(), picture })
        ASSERT_TRUE (FileMode (file).set (0777));

    // This mask leaves the group its write bit: a new file would get 0666 without 002, which is
    // 0664. It is set before initialise() so that the file made afterwards shows what the program
    // does about it.
    const auto mask = umask (002);
    Folders::initialise();
    EXPECT_TRUE (later.create());
    umask (mask);

    // Just the write bits of group and others go: 0777 without 022 is 0755.
    for (const auto& file : { Folders::support(), Folders::maker(), settings, list.getParentDirectory(), list, later.getParentDirectory() })
        expectMode (file, 0755);

    // A catalog and the picture in it keep their mode, though the maker folder around them is
    // tightened.
    for (const auto& file : { picture.getParentDirectory(), picture })
        expectMode (file, 0777);

    expectMode (later, 0644);
    // The owner's 7 is left from the 0777 set above; group and others lose their bits altogether.
    expectMode (note, 0700);    // for whoever is let pass to the library
    expectMode (purchases, 0700);    // or to the downloads
    EXPECT_FALSE (temporary().isAChildOf (cache));    // others could put a folder of theirs in its place
    expectMode (temporary(), 0700);

    EXPECT_TRUE (purchases.deleteFile() && FileMode (Folders::settings()).set (0700) && FileMode (settings).set (0700));
    EXPECT_TRUE (note.deleteFile() && FileMode (cache).set (0700) && FileMode (Folders::maker()).set (0700) && list.getParentDirectory().deleteRecursively()
                  && picture.getParentDirectory().deleteRecursively());
    // With the modes put back, the program can choose its folders again for the tests that follow.
    Folders::initialise();
}

// An archive that he has unpacked in his home has brought the links. What is old is removed from the folder for temporary files.
TEST (Folders, ForTemporaryFilesAreNoneOfTheUsers)
{
    const auto home = juce::File::getSpecialLocation (juce::File::userHomeDirectory), documents = home.getChildFile ("Letters");
    const auto cache = desktop::Folders::cache(), aside = cache.getSiblingFile ("aside"), other = desktop::Folders::maker().getChildFile ("Temporary");
    ASSERT_TRUE (documents.createDirectory() && desktop::FileMode (documents).set (0755) && cache.moveFileTo (aside));
    other.deleteRecursively();
    // Both places for temporary files now lead to his letters, the cache and the one in the maker
    // folder.
    ASSERT_TRUE (documents.createSymbolicLink (cache, false) && documents.createSymbolicLink (other, false));
    desktop::Folders::initialise();
    // Using Letters for temporary files would leave something in it or close it to 0700. It has to
    // stay empty and at 0755.
    EXPECT_EQ (documents.getNumberOfChildFiles (juce::File::findFilesAndDirectories), 0);
    EXPECT_EQ (desktop::FileMode (documents).get() & 0777, 0755u);
    EXPECT_TRUE (other.isDirectory() && ! other.isSymbolicLink());
    // deleteFile takes away a link and not its goal, and a folder only if it is empty.
    EXPECT_TRUE (cache.deleteFile() && aside.moveFileTo (cache) && other.deleteRecursively() && documents.deleteFile());
    desktop::Folders::initialise();
}

// His link leads into a public folder that is empty after each restart.
TEST (Folders, ForTemporaryFilesAreNotInOneOfAnotherUser)
{
    const auto home = juce::File::getSpecialLocation (juce::File::userHomeDirectory), cache = home.getChildFile (".cache");
    const auto aside = home.getChildFile ("aside"), theirs = home.getSiblingFile ("public");

    // The group -1 leaves the group as it is, so just the owner changes.
    if (! theirs.createDirectory() || lchown (theirs.getFullPathName().toRawUTF8(), 12345, gid_t (-1)) != 0)
        GTEST_SKIP() << "Only root can give files away.";

    cache.createDirectory();
    // 01777 is the mode of a public folder such as /tmp, where everybody may write but not remove
    // the files of others.
    ASSERT_TRUE (desktop::FileMode (theirs).set (01777) && cache.moveFileTo (aside) && theirs.createSymbolicLink (cache, true));
    desktop::Folders::initialise();
    // Root could write there, so an empty folder means that the program stayed away, not that it
    // failed.
    EXPECT_EQ (theirs.getNumberOfChildFiles (juce::File::findFilesAndDirectories), 0);
    EXPECT_TRUE (cache.deleteFile() && aside.moveFileTo (cache) && theirs.deleteRecursively());
    desktop::Folders::initialise();
}

// Before they were closed a colleague could lay a backup there, with programs of his.
TEST (Folders, HoldNothingOfOthersOnceTheyAreClosed)
{
    using desktop::FileMode;
    const auto own = desktop::Folders::maker(), downloads = own.getChildFile ("DOWNLOADS"), backup = own.getChildFile ("RollBack.xml");
    const auto link = own.getChildFile ("HotFixFolder"), deeper = own.getChildFile ("Shared/deeper"), users = own.getChildFile ("mine");
    const std::vector<juce::File> theirs { link, downloads, backup, deeper };
    ASSERT_TRUE (downloads.createDirectory() && backup.create() && deeper.create() && users.create()
                  && test::temporaryFolder().createSymbolicLink (link, true));

    // lchown gives away the link itself, where chown would change the folder to which it leads.
    for (const auto& file : theirs)
        if (lchown (file.getFullPathName().toRawUTF8(), 12345, gid_t (-1)) != 0)
            GTEST_SKIP() << "Only root can give files away.";

    const auto before = FileMode (own).get();
    ASSERT_TRUE (FileMode (own).set (0775));
    desktop::Folders::initialise();

    for (const auto& file : theirs)
    {
        // What is set aside gets a (2) before its extension: RollBack.xml becomes RollBack(2).xml,
        // and DOWNLOADS becomes DOWNLOADS(2).
        const auto kept = file.getSiblingFile (file.getFileNameWithoutExtension() + "(2)" + file.getFileExtension());
        EXPECT_FALSE (FileMode (file).isThere()) << file.getFullPathName();
        EXPECT_EQ (FileMode (kept).isThere(), file != link) << kept.getFullPathName();    // which held nothing
        kept.deleteFile();
    }

    // In a container root may work in the folders of the machine's user.
    const auto give = [] (const juce::File& file, uid_t owner) { return lchown (file.getFullPathName().toRawUTF8(), owner, owner) == 0; };
    // Now the folder and the file in it have the same foreign owner, so the file isn't a
    // stranger's there and must stay.
    ASSERT_TRUE (give (own, 12345) && give (users, 12345) && FileMode (own).set (0775));
    desktop::Folders::initialise();
    EXPECT_TRUE (desktop::foldersToTakeOver().isEmpty());
    EXPECT_TRUE (users.exists() && users.deleteFile() && give (own, geteuid()) && FileMode (own).set (before));
}

// Started with sudo, the program runs as root in the home of a user. The data folder that other
// programs share must go to the owner of that home, while the maker folder belongs to the process.
TEST (Folders, ThatOtherProgramsUseStayTheirOwnersAfterAStartWithSudo)
{
    const juce::File home (juce::String::fromUTF8 (std::getenv ("HOME")));
    constexpr uid_t owner = 12345;

    if (chown (home.getFullPathName().toRawUTF8(), owner, owner) != 0)
        GTEST_SKIP() << "Only root can give files away.";

    struct stat made {};
    // Neither new nor share is there yet, so support() has to make them, and the owner seen below
    // is its choice.
    setenv ("XDG_DATA_HOME", home.getChildFile ("new/share").getFullPathName().toRawUTF8(), 1);
    EXPECT_TRUE (stat (desktop::Folders::support().getFullPathName().toRawUTF8(), &made) == 0 && made.st_uid == owner);
    EXPECT_TRUE (stat (desktop::Folders::maker().getFullPathName().toRawUTF8(), &made) == 0 && made.st_uid == geteuid());
    unsetenv ("XDG_DATA_HOME");
    EXPECT_TRUE (home.getChildFile ("new").deleteRecursively() && chown (home.getFullPathName().toRawUTF8(), geteuid(), getegid()) == 0);
}

// When HOME is still the user's after sudo, the maker folder has to lie in root's own home and the
// user's must get nothing new.
TEST (Folders, AreRootsOwnAfterSudo)
{
    constexpr uid_t user = 12345;
    const auto home = test::temporaryFolder();
    const char* ofRoot = getpwuid (0)->pw_dir;

    if (chown (home.getFullPathName().toRawUTF8(), user, user) != 0)
        GTEST_SKIP() << "Only root can give files away.";

    // The exit codes of the child: 0 for passed, 1 for failed, and 2 when it couldn't mount, which
    // skips the test.
    enum { passed, failed, noDrive };
    const auto child = fork();

    if (child == 0)
    {
        // The order matters: first a mount namespace of its own, then private mounts so that
        // nothing spreads back to the machine, then an empty tmpfs over root's home.
        if (unshare (CLONE_NEWNS) != 0 || mount (nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0
             || mount ("none", ofRoot, "tmpfs", 0, nullptr) != 0)    // nothing of it is touched
            _exit (noDrive);

        // Without the test root the real places are used, so this has to wait until root's home is
        // covered.
        unsetenv ("KORVANE_ROOT");
        setenv ("HOME", home.getFullPathName().toRawUTF8(), 1);
        setenv ("XDG_DATA_HOME", home.getChildFile ("share").getFullPathName().toRawUTF8(), 1);
        setenv ("SUDO_UID", juce::String (user).toRawUTF8(), 1);
        home.getChildFile ("share").createDirectory();
        std::ignore = chown (home.getChildFile ("share").getFullPathName().toRawUTF8(), user, user);
        desktop::Folders::initialise();
        // The one entry in the user's home is share, made above. A second would be something that
        // the program put there.
        _exit (desktop::Folders::maker().isAChildOf (juce::File (ofRoot))
                && home.getNumberOfChildFiles (juce::File::findFilesAndDirectories) == 1 ? passed : failed);
    }

    int status = -1;
    ASSERT_TRUE (waitpid (child, &status, 0) == child && WIFEXITED (status));

    if (WEXITSTATUS (status) == noDrive)
        GTEST_SKIP() << "This container mounts nothing.";

    EXPECT_EQ (WEXITSTATUS (status), passed);
}

// The folders from this one up to the test's own, so that another user can work there.
struct OpenToAll
{
    // Walks upwards and stops above the test root, so that the root itself is opened too. The
    // lowest folder has to lie within the root, or the walk misses its end.
    explicit OpenToAll (const juce::File& lowest)
    {
        const juce::File root (juce::String::fromUTF8 (std::getenv ("KORVANE_ROOT")));

        for (auto folder = lowest; folder != root.getParentDirectory(); folder = folder.getParentDirectory())
        {
            modes[folder] = desktop::FileMode (folder).get();
            EXPECT_TRUE (desktop::FileMode (folder).set (0777));
        }
    }

    // Puts the modes back when the test ends, also when an assertion leaves it early.
    ~OpenToAll()
    {
        for (const auto& [folder, mode] : modes)
            EXPECT_TRUE (desktop::FileMode (folder).set (mode));
    }

    std::map<juce::File, mode_t> modes;
};

// Runs initialise() and then the question as another user. The child gives up the real, effective
// and saved id together, so it can't become root again, while the parent keeps its rights. What
// the child changes in memory is lost, so the question has to return its result, which comes back
// as the exit code.
static void expectAsUser (uid_t user, const std::function<bool()>& expected)
{
    if (const auto child = fork(); child == 0)
    {
        const bool isUser = setresuid (user, user, user) == 0;
        desktop::Folders::initialise();
        _exit (isUser && expected() ? 0 : 1);
    }
    else
    {
        int status = -1;
        EXPECT_EQ (waitpid (child, &status, 0), child);
        // The raw status is 0 just for a normal exit with code 0, so a crash fails here too.
        EXPECT_EQ (status, 0);
    }
}

// On the old computer the user had another number, and after the copy he has opened everything to everybody.
TEST (Folders, StayWhereTheyAreWhenTheHomeCameFromAnotherComputer)
{
    constexpr uid_t before = 12345, now = 23456;
    const auto own = desktop::Folders::maker(), font = own.getChildFile ("My Fonts/Gold.myfont");
    EXPECT_TRUE (desktop::foldersToTakeOver().isEmpty());

    if (! font.create() || chown (own.getFullPathName().toRawUTF8(), before, before) != 0)
        GTEST_SKIP() << "Only root can give files away.";

    const OpenToAll open (own);
    // The folder belongs to 12345 and the program runs as 23456: it keeps using the folder with
    // the font and reports it as one to take over.
    expectAsUser (now, [&] { return font.exists() && desktop::foldersToTakeOver().contains (own); });
    EXPECT_EQ (chown (own.getFullPathName().toRawUTF8(), getuid(), getgid()), 0);
    EXPECT_TRUE (font.getParentDirectory().deleteRecursively());
}

// The user's own link leads into a public folder that was emptied since.
TEST (Folders, AreNotThoseOfSomebodyWhoWasQuickerThere)
{
    constexpr uid_t user = 12345, somebody = 1;    // whom each computer knows
    const auto own = desktop::Folders::maker(), aside = own.getSiblingFile ("aside");
    const auto theirs = juce::File (juce::String::fromUTF8 (std::getenv ("KORVANE_ROOT"))).getChildFile ("public");

    if (! theirs.createDirectory() || chown (theirs.getFullPathName().toRawUTF8(), somebody, somebody) != 0)
        GTEST_SKIP() << "Only root can give files away.";

    // The user has to write in the parent folder to move the link aside and make a folder in its
    // place.
    const OpenToAll open (own.getParentDirectory());
    ASSERT_TRUE (own.moveFileTo (aside) && theirs.createSymbolicLink (own, true));
    // The list of folders set aside is filled in the child's memory, so it has to be looked at
    // there.
    expectAsUser (user, [&] { return ! own.isSymbolicLink() && own.isDirectory() && desktop::foldersSetAside().size() == 1; });
    EXPECT_EQ (theirs.getNumberOfChildFiles (juce::File::findFilesAndDirectories), 0);

    // The pattern finds the new folder and what was set aside beside it by their common beginning.
    // As links aren't followed, the public folder stays until the last step.
    for (const auto& link : own.getParentDirectory().findChildFiles (juce::File::findFilesAndDirectories, false, own.getFileName() + "*"))
        EXPECT_TRUE (link.deleteRecursively (false));

    EXPECT_TRUE (aside.moveFileTo (own) && theirs.deleteRecursively());
}

// An archive that he has unpacked in his home has brought the link. On a larger drive they stay where he keeps them.
TEST (Folders, AreNotWhereTheUserAndHisColleaguesWork)
{
    using desktop::FileMode;
    const auto share = test::temporaryFolder().getChildFile ("Share");
    const auto own = desktop::Folders::maker(), settings = desktop::Folders::settings(), ofSettings = settings.getParentDirectory();
    // A link is kept if its goal holds just things of the program's own, or the lost+found of a
    // fresh drive. Report.odt speaks against it, even one level down in Korvane3. A name that ends
    // in a slash is made as a folder.
    const struct { juce::File folder; const char* file; bool isKept; } cases[]
    {
        { own, "Report.odt", false }, { ofSettings, "Report.odt", false }, { settings, "Report.odt", false },
        { own, "Korvane3/Report.odt", false }, { own, "Shared/Korvane.db", true }, { ofSettings, "Korvane3/Preference.xml", true },
        { settings, "Preference.xml", true }, { own, "lost+found/", true }, { ofSettings, "Korvane3/", true }
    };

    for (const auto& c : cases)
    {
        SCOPED_TRACE (c.folder.getFileName() + " with " + c.file);
        const auto aside = c.folder.getSiblingFile ("aside"), file = share.getChildFile (c.file);
        ASSERT_TRUE (juce::String (c.file).endsWithChar ('/') ? file.createDirectory() : file.create());
        ASSERT_TRUE (FileMode (file).set (0775) && FileMode (share).set (0775));
        ASSERT_TRUE (c.folder.moveFileTo (aside) && share.createSymbolicLink (c.folder, false));
        // Emptied for each case, so that the size below counts the links of this case: 0 or 1.
        desktop::linksSetAside().clear();
        desktop::Folders::initialise();
        EXPECT_EQ (c.folder.isSymbolicLink(), c.isKept);
        EXPECT_TRUE (c.folder.isDirectory());
        EXPECT_EQ (desktop::linksSetAside().size(), c.isKept ? 0 : 1);

        // A share that was turned down must come out as it went in, with the same modes and its
        // single entry.
        if (! c.isKept)
        {
            EXPECT_EQ (FileMode (file).get() & 0777, 0775u);
            EXPECT_EQ (FileMode (share).get() & 0777, 0775u);
            EXPECT_EQ (share.getNumberOfChildFiles (juce::File::findFilesAndDirectories), 1);
        }

        for (const auto& link : desktop::linksSetAside())
            EXPECT_TRUE (link.isSymbolicLink() && link.deleteFile());

        // Passing false keeps the deletion from following a kept link into the share, which is
        // removed last.
        EXPECT_TRUE (c.folder.deleteRecursively (false) && aside.moveFileTo (c.folder) && share.deleteRecursively());
    }

    desktop::linksSetAside().clear();
    desktop::Folders::initialise();
}

// Where a group may write above them, any of its members can lay a link, which would lead the program to the user's own files.
TEST (Folders, AreNeverWhereAStrangersLinkLeads)
{
    constexpr uid_t stranger = 12345;
    const auto own = desktop::Fonts::folder(), thesis = test::temporaryFolder().getChildFile ("thesis");
    const auto* path = own.getFullPathName().toRawUTF8();
    // The link leads to the folder around the thesis, so a program that followed it would work
    // beside that file.
    const auto layLink = [&] { return thesis.getParentDirectory().createSymbolicLink (own, true); };
    ASSERT_TRUE (thesis.create() && own.getParentDirectory().createDirectory() && layLink());

    desktop::Folders::initialise();
    EXPECT_TRUE (own.isSymbolicLink());    // the user's

    // It is the same link with another owner, and that alone must make the program remove it.
    // Without root this can't be set up, so the link is just cleared away.
    if (lchown (path, stranger, stranger) == 0)    // as root only
        desktop::Folders::initialise();
    else
        own.deleteFile();

    EXPECT_FALSE (own.isSymbolicLink());
    EXPECT_TRUE (thesis.exists());
}

// A file just written on the other drive has to count as the user's, and no longer once it was
// given to somebody else. The second part needs root and a drive on which owners can change.
TEST (Folders, OnAnotherDriveBelongToWhoeverOwnsWhatTheUserWritesThere)
{
    const auto file = test::unusedOnOtherDrive();

    if (! file.create())
        GTEST_SKIP() << "There is no other drive.";

    EXPECT_TRUE (desktop::FileMode (file).isOfUser());

    if (chown (file.getFullPathName().toRawUTF8(), 12345, 12345) == 0)    // as root only
        EXPECT_FALSE (desktop::FileMode (file).isOfUser());

    EXPECT_TRUE (file.deleteFile());
}

// Files copied from a disc can come without write permission. initialise() has to give it back to
// the owner, down to a list in a subfolder.
TEST (Folders, CanBeWrittenToAfterTheHomeWasCopiedFromADisc)
{
    const auto settings = desktop::Folders::settings(), list = settings.getChildFile ("Older/list.k3b");
    ASSERT_TRUE (list.create().wasOk() && settings.getParentDirectory().setReadOnly (true, true));
    desktop::Folders::initialise();

    // Looks at the mode bit instead of trying to write, since root could write even without it.
    for (const auto& own : { settings.getParentDirectory(), settings, list.getParentDirectory(), list })
        EXPECT_NE (desktop::FileMode (own).get() & S_IWUSR, 0u) << own.getFullPathName();

    EXPECT_TRUE (list.getParentDirectory().deleteRecursively());
}
