/*
 * Checks that the program's file functions, and the toolkit's own File calls, follow a link only
 * as far as its owner could go himself, and that names exchanged in the middle of a call, files on
 * loan and mounted folders cost nobody his files. Many tests act as root to give files to other
 * numbers, and skip themselves where that fails. Tests that change their user or their mounts do
 * so in a forked child and learn the result from its exit status. The flag isOnServer turns on the
 * replaced getuid and fstatfs below, and is set in one such child alone, so the other tests get
 * the system's real answers.
 */
#include <platform/Crowd.h>
#include <platform/FileMode.h>
#include <platform/InPlace.h>
#include <platform/MadeFiles.h>
#include <platform/SharedFile.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Documents.h>
#include <testkit/ExchangedNames.h>
#include <testkit/TestKit.h>
#include <csignal>
#include <fcntl.h>
#include <fstream>
#include <grp.h>
#include <linux/magic.h>
#include <sched.h>
#include <sys/mount.h>
#include <sys/prctl.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/vfs.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

using juce::File;

// A server may show another number for the user than he has here.
static bool isOnServer = false;
// Has to differ from the numbers in the server test, 12345 and 34567, or the user would seem to be
// an owner there after all.
static constexpr uid_t numberHere = 23456;

// Stands in for the C library's function of the same name within this program. The real number
// comes from the system call, as getuid() in here would call itself without end.
extern "C" uid_t getuid() noexcept    { return isOnServer ? numberHere : (uid_t) syscall (SYS_getuid); }

// Lets the system fill in the whole structure first and then overwrites only the type, so with the
// flag set any drive passes for NFS, while its sizes and the result stay real.
extern "C" int fstatfs (int file, struct statfs* drive) noexcept
{
    const auto result = (int) syscall (SYS_fstatfs, file, drive);

    if (isOnServer)
        drive->f_type = NFS_SUPER_MAGIC;

    return result;
}

// A volume lies in a folder of several users, one of whom has laid a link to the user's own documents in its place.
struct SharedFolder : testing::Test
{
    // The modes are set by chmod because that isn't narrowed by the umask. The link is made as the
    // user's own here; a test that wants a stranger's calls isLinkOf() first.
    SharedFolder()
    {
        chmod (shared.getFullPathName().toRawUTF8(), 0777);
        chmod (documents.getFullPathName().toRawUTF8(), 0700);
        EXPECT_TRUE (thesis.replaceWithText ("mine") && File::createSymbolicLink (volume, documents.getFullPathName(), true));
    }

    // Changes the link itself, where chown would go through it and give away the documents. A
    // group of -1 leaves the group as it is. It returns false for a user who may not give files
    // away, which the tests take as the sign to skip.
    bool isLinkOf (uid_t owner) const    { return lchown (volume.getFullPathName().toRawUTF8(), owner, gid_t (-1)) == 0; }

    // Has to stand before volume and thesis, as members are initialised in the order of their
    // declaration and those two are built from these.
    const File shared = test::temporaryFolder(), documents = test::temporaryFolder();
    const File volume = shared.getChildFile ("VOLUME_D01"), thesis = documents.getChildFile ("thesis");
};

TEST_F (SharedFolder, ofWhichAStrangersLinkLeadsToNothingOfTheUsers)
{
    constexpr uid_t stranger = 1;

    if (! isLinkOf (stranger))
        GTEST_SKIP() << "Only root can make links for others.";

    // One name for each situation: a file beside the link, one that exists behind it, and one
    // behind it that doesn't exist yet. As "through" is really there, a refusal can't be taken for
    // a missing file.
    const auto own = shared.getChildFile ("own"), through = volume.getChildFile ("thesis"), fresh = volume.getChildFile ("x.desktop");
    ASSERT_TRUE (own.replaceWithText ("a stranger's"));
    namespace inPlace = desktop::inPlace;

    // ELOOP is what tells this refusal from others. Root gets past the mode 0700, so the modes of
    // the folder wouldn't stop the call here.
    EXPECT_TRUE (inPlace::open (fresh, O_WRONLY | O_CREAT, 0666) < 0 && errno == ELOOP);
    // The chain goes on only while the calls return false, so it is false as a whole only if each
    // of them was refused.
    EXPECT_FALSE (inPlace::makeFolder (fresh, 0777) || inPlace::remove (through) || inPlace::rename (own, through)
                  || inPlace::removeTree (through) || inPlace::link (own, fresh) || inPlace::link (through, shared.getChildFile ("seen")));
    EXPECT_FALSE (desktop::UnfinishedFile::write (through, "x", 1) || desktop::renameUnlessTaken (own, fresh));
    EXPECT_THROW (desktop::copyFile (own, fresh, {}), desktop::Error);

    // O_PATH gives a handle that merely marks the folder. A path that starts behind such a handle
    // must still have the links further along it judged.
    const int handle = inPlace::open (shared, O_PATH | O_CLOEXEC);
    EXPECT_FALSE (desktop::UnfinishedFile::write (inPlace::behindHandle (handle).getChildFile ("VOLUME_D01/thesis"), "x", 1));
    close (handle);

    // The toolkit's own calls neither
    EXPECT_FALSE (through.deleteFile() || own.moveFileTo (through) || own.moveFileTo (fresh) || through.moveFileTo (own));
    EXPECT_FALSE (volume.setReadOnly (true) || fresh.createDirectory() || fresh.create() || through.appendText ("x"));
    // The toolkit gives empty text for a file it can't open, so "" means refused here: the thesis
    // holds "mine".
    EXPECT_EQ (through.loadFileAsString(), "");

    // The user's own link, but to a file that doesn't exist. Creating "mark" must not make
    // .xsession at its far end, and deleting it must take the link alone; the count of one file in
    // the documents below proves both.
    const auto mark = shared.getChildFile ("mark"), session = documents.getChildFile (".xsession");
    ASSERT_TRUE (session.createSymbolicLink (mark, false));
    EXPECT_TRUE (mark.create().failed() && mark.deleteFile());
    EXPECT_TRUE (documents.hasWriteAccess() && desktop::FileMode (documents).get() == 0700);
    EXPECT_EQ (thesis.loadFileAsString(), "mine");
    EXPECT_EQ (documents.getNumberOfChildFiles (File::findFilesAndDirectories), 1);

    // What he couldn't read doesn't come along to where he can.
    const auto other = test::temporaryFolder(), link = own.getSiblingFile ("link");
    ASSERT_TRUE (thesis.createSymbolicLink (link, false));
    // While the link is still the user's, its copy has to lead to the text, so the refusals after
    // the lchown are due to the owner alone.
    desktop::copy (shared, other);
    EXPECT_EQ (other.getChildFile ("link").loadFileAsString(), "mine");
    ASSERT_EQ (lchown (link.getFullPathName().toRawUTF8(), stranger, gid_t (-1)), 0);
    EXPECT_FALSE (link.copyFileTo (other.getChildFile ("x")) || link.appendText ("x"));
    desktop::copy (shared, other.getChildFile ("again"));
    // Of the three entries left in the shared folder, two are the stranger's links, so only "own"
    // arrives.
    EXPECT_EQ (other.getChildFile ("again").getNumberOfChildFiles (File::findFilesAndDirectories), 1);
    EXPECT_THROW (desktop::copyFile (link, other.getChildFile ("x"), {}), desktop::Error);
    EXPECT_THROW (desktop::copy (volume, other.getChildFile ("x")), desktop::Error);    // a move would remove the original next
}

// The copy would be the user's own, which counts wherever it leads.
// Another one can get the name as soon as somebody has looked.
TEST_F (SharedFolder, ofWhichAFileIsReadAsItWasJudged)
{
    const auto file = shared.getChildFile ("A.xml"), other = shared.getChildFile ("B.xml");
    ASSERT_TRUE (file.replaceWithText ("mine") && other.replaceWithText ("somebody else's"));
    // Each call returns 0 or -1, so the sum is 0 only if both worked. Both files belong to the
    // user; what sets B.xml apart is 0664, by which its group can write to it.
    ASSERT_EQ (chmod (file.getFullPathName().toRawUTF8(), 0644) + chmod (other.getFullPathName().toRawUTF8(), 0664), 0);
    const desktop::SharedFile opened (file);
    // Puts B.xml under the name that was opened before. The object must go on answering for the
    // file it opened, in its judgement as well as in its text, and not look up the name again.
    ASSERT_TRUE (other.moveFileTo (file));
    EXPECT_TRUE (opened.isOnlyUsers());
    EXPECT_EQ (opened.readText (100), "mine");
    EXPECT_EQ (opened.readStart (2), "mi");

    desktop::AllowanceForOthers allowance;
    const desktop::SharedFile theirs (file);
    // The allowance is exactly the 15 bytes of "somebody else's". The first call uses them up, so
    // the second is refused, while the user's own file passes with nothing left.
    allowance.bytes = theirs.getSize();
    EXPECT_TRUE (allowance.covers (theirs));
    EXPECT_FALSE (allowance.covers (theirs));
    EXPECT_TRUE (allowance.covers (opened)) << "the user's own always counts";
}

TEST_F (SharedFolder, inWhichACrowdKeepsOutNobodyWhoHasFewFiles)
{
    std::vector<File> files;

    // Makes 30, 3 and 2 files, with the owner's number at the start of each name so that they can
    // be counted by owner later.
    for (const auto& [owner, number] : { std::pair (12345, 30), { 12346, 3 }, { 0, 2 } })
        for (int i = 0; i < number; ++i)
        {
            files.push_back (shared.getChildFile (juce::String (owner) + "-" + juce::String (i)));
            ASSERT_TRUE (files.back().create());

            if (chown (files.back().getFullPathName().toRawUTF8(), uid_t (owner), gid_t (-1)) != 0)
                GTEST_SKIP() << "Only root can make files for others.";
        }

    // With a limit of 10, the owner of three keeps them all and the owner of 30 gets the 7 places
    // that remain. The two files of user 0 stay on top of that, which makes 12 altogether.
    desktop::leaveOutCrowd (files, 10);
    const auto countOf = [&] (const char* owner) { return std::ranges::count_if (files, [&] (auto& f) { return f.getFileName().startsWith (owner); }); };
    EXPECT_EQ (countOf ("12345-"), 7);
    EXPECT_EQ (countOf ("12346-"), 3);
    EXPECT_EQ (countOf ("0-"), 2);
}

TEST_F (SharedFolder, ofWhichNoCopyHasALinkThatIsExchangedMeanwhile)
{
    const auto folder = shared.getChildFile ("folder"), copy = test::temporaryFolder();
    ASSERT_TRUE (folder.createDirectory());

    // The link has to be a stranger's, as one of the user's own may be copied.
    if (! isLinkOf (1))
        GTEST_SKIP() << "Only root can make links for others.";

    test::ExchangedNames exchanged (folder, volume);

    int copiedLinks = 0;

    // Whether an exchange falls between a look and a read is a matter of timing, hence the many
    // rounds. The first copied link ends them, as one is enough to fail.
    for (int i = 0; i < 2000 && copiedLinks == 0; ++i)
    {
        const auto next = copy.getChildFile (juce::String (i));

        try
        {
            desktop::copy (shared, next);
        }
        catch (const desktop::Error&) {}    // what was a folder can't be read as one any more

        // Looks under both names, since either may have been the link at the moment of copying,
        // and also after an error, when part of the copy may have been made.
        for (const auto& entry : { folder, volume })
            copiedLinks += next.getChildFile (entry.getFileName()).isSymbolicLink();
    }

    exchanged.end();
    EXPECT_EQ (copiedLinks, 0);
}

// It would be copied into itself again and again.
TEST_F (SharedFolder, ofWhichNoCopyGoesIntoAFolderAroundItThatGetsItsName)
{
    const auto folder = shared.getChildFile ("folder"), around = shared.getChildFile ("around"), copy = shared.getChildFile ("copy");
    // "around" leads to ".", the shared folder itself. Once it bears the name "folder", copying
    // that name means copying the folder in which the copy is growing. The volume is deleted so
    // that it plays no part.
    ASSERT_TRUE (folder.getChildFile ("in/it").create() && volume.deleteFile() && File::createSymbolicLink (around, ".", true));
    test::ExchangedNames exchanged (folder, around);

    for (int i = 0; i < 500; ++i)
    {
        try
        {
            desktop::copy (folder, copy);
        }
        catch (const desktop::Error&) {}    // it is the link now

        // A copy that is a link is fine, as is none at all. A "copy" within the copy would show
        // that the shared folder was gone through.
        ASSERT_TRUE (copy.isSymbolicLink() || ! copy.getChildFile ("copy").exists()) << i;
        // Each round has to start without the last one's result. This succeeds as well if the copy
        // failed before it made anything.
        ASSERT_TRUE (desktop::inPlace::removeTree (copy));
    }
}

TEST (InPlace, AHandleIsReadAndWrittenWhateverBecameOfItsName)
{
    const auto file = test::temporaryFolder().getChildFile ("list");
    ASSERT_TRUE (file.replaceWithText ("one"));
    const int handle = desktop::inPlace::openExisting (file, O_RDWR);
    // Deleting the name and writing it anew makes a second file, while the handle keeps the first
    // alive. So the text read below must be "one two" and have nothing of "other".
    ASSERT_TRUE (handle >= 0 && file.deleteFile() && file.replaceWithText ("other"));
    const auto own = desktop::inPlace::behindHandle (handle);
    EXPECT_TRUE (own.appendText (" two"));
    EXPECT_EQ (own.loadFileAsString(), "one two");
    close (handle);

    // These take the place of the handle's number in the path. The first is no number and the
    // second is too large for an int; both must end in empty text.
    for (auto* number : { "none", "99999999999" })    // what a document may name
        EXPECT_EQ (own.getSiblingFile (number).getChildFile ("list").loadFileAsString(), "");
}

// As the server of a network drive holds it for another computer, which is asked to give it back.
TEST (InPlace, AFileOnLoanIsWaitedFor)
{
    // Static so that the thread's function can use it without a capture.
    static int onLoan = -1;
    const auto file = test::temporaryFolder().getChildFile ("list");
    ASSERT_TRUE (file.replaceWithText ("mine"));
    onLoan = open (file.getFullPathName().toRawUTF8(), O_RDWR | O_CLOEXEC);
    // The system sends SIGIO to the holder of a lease when somebody else opens the file.
    // Unhandled, it would end the whole test program.
    const auto before = signal (SIGIO, [] (int) {});

    if (fcntl (onLoan, F_SETLEASE, F_WRLCK) != 0)
        GTEST_SKIP() << "This drive lends no files.";

    std::thread borrower ([]
    {
        // F_GETLEASE stops answering F_WRLCK as soon as another open asks for the file, so the
        // thread waits here until the main one is really held up in its read. It then keeps the
        // file 20 ms longer before giving it back.
        while (fcntl (onLoan, F_GETLEASE) == F_WRLCK)
            juce::Thread::sleep (1);

        juce::Thread::sleep (20);
        fcntl (onLoan, F_SETLEASE, F_UNLCK);
    });

    EXPECT_EQ (file.loadFileAsString(), "mine");
    // The thread still uses the handle, so it has to be done before the handle is closed.
    borrower.join();
    close (onLoan);
    signal (SIGIO, before);
}

// Whoever lends out hundreds in a shared folder would hold up each look at it.
TEST (InPlace, AColleaguesFilesOnLoanAreWaitedForOnceAndNotEach)
{
    const auto folder = test::temporaryFolder();
    const auto before = signal (SIGIO, [] (int) {});
    std::vector<int> onLoan;

    for (int i = 0; i < 60; ++i)
    {
        const auto file = folder.getChildFile (juce::String (i));
        ASSERT_TRUE (file.replaceWithText ("his"));
        onLoan.push_back (open (file.getFullPathName().toRawUTF8(), O_RDWR | O_CLOEXEC));

        // The owner is changed first, through the handle, so that each file is already the
        // colleague's when it is lent out. Nobody gives these back before the loop below has
        // ended.
        if (fchown (onLoan.back(), 12345, gid_t (-1)) != 0 || fcntl (onLoan.back(), F_SETLEASE, F_WRLCK) != 0)
            GTEST_SKIP() << "This drive lends no files, or only root can make them for others.";
    }

    const auto begun = juce::Time::getMillisecondCounter();

    for (const auto& file : folder.findChildFiles (File::findFiles, false))
        EXPECT_EQ (file.loadFileAsString(), "");

    // By the note here, waiting for each would take 12 seconds, or 200 ms for each of the 60
    // files. Half of that is allowed. The unsigned difference stays right even if the counter
    // starts again from zero in between.
    EXPECT_LT (juce::Time::getMillisecondCounter() - begun, 6000u);    // each by itself: twice that

    for (const int file : onLoan)
        close (file);

    signal (SIGIO, before);
}

// "current", for instance, which leads to the folder of this month.
TEST (InPlace, AColleaguesLinkLeadsToWhatOthersCanUse)
{
    constexpr uid_t colleague = 12345;
    constexpr gid_t studio = 12345;
    // Each row gives the mode of the home folder, then the mode and group of the folder that the
    // link leads to, then whether the user may write and read through the link. The link belongs
    // to the group "studio", so 02775 serves the colleague with that group but not with the
    // user's. A home of 0700 bars his way, whatever the folder itself allows.
    const struct { mode_t above, mode; gid_t group; bool isUsable, isReadable = true; } cases[]
    {
        { 0755, 0777, getgid(), true }, { 0755, 02775, studio, true }, { 0755, 02775, getgid(), false },    // of the user alone
        { 0755, 0755, studio, false }, { 0700, 0777, studio, false, false },
        { 0755, 01777, getgid(), true }    // like /tmp, where he can't replace the user's films
    };
    using desktop::inPlace::Purpose;
    const auto setMode = [] (const File& file, mode_t mode) { EXPECT_EQ (chmod (file.getFullPathName().toRawUTF8(), mode), 0); };

    for (const auto& [above, mode, group, isUsable, isReadable] : cases)
    {
        const File home (juce::String::fromUTF8 (std::getenv ("KORVANE_ROOT")));
        const auto place = home.getChildFile ("studio"), folder = place.getChildFile ("month"), link = place.getChildFile ("current");
        const auto film = folder.getChildFile ("film"), filmLink = place.getChildFile ("film");
        ASSERT_TRUE (film.create() && folder.createSymbolicLink (link, true) && film.createSymbolicLink (filmLink, true));

        for (const auto& each : { link, filmLink })
            if (lchown (each.getFullPathName().toRawUTF8(), colleague, studio) != 0)
                GTEST_SKIP() << "Only root can make links for others.";

        EXPECT_EQ (chown (folder.getFullPathName().toRawUTF8(), uid_t (-1), group), 0);
        setMode (home, above);
        // Open to all in each case, so that only the home folder above and the month's folder
        // below decide.
        setMode (place, 0777);
        setMode (folder, mode);

        EXPECT_EQ (desktop::UnfinishedFile::write (link.getChildFile ("new"), "x", 1), isUsable) << mode << " " << group;

        for (const auto& each : { link, filmLink })
        {
            // In a folder with the sticky bit the colleague can add files but not replace the
            // user's. So for 01777 the link to the folder may be used for writing and the link to
            // the film may not, while for 0777 both may.
            const bool isOnesOwn = each == filmLink && (mode & S_ISVTX) != 0;
            EXPECT_EQ (desktop::inPlace::isStrangersLink (each, Purpose::writing), ! isUsable || isOnesOwn) << mode;
            // Without a purpose the question is about reading, which fails only in the row where
            // the home folder is closed.
            EXPECT_EQ (desktop::inPlace::isStrangersLink (each), ! isReadable) << mode;
        }

        const bool isReplaceable = isUsable && (mode & S_ISVTX) == 0;
        EXPECT_EQ (desktop::UnfinishedFile::write (link.getChildFile ("film"), "x", 1), isReplaceable) << mode;
        // The home folder outlasts the test, so each case closes it again and removes what it
        // made, and the next one starts from nothing.
        setMode (home, 0700);
        EXPECT_TRUE (place.deleteRecursively());
    }
}

// Only the folder above is closed to him, but he can give its name to one of his.
TEST (InPlace, NoFolderIsOpenToAColleagueForAMomentAsItsNameGoesToAnother)
{
    const File home (juce::String::fromUTF8 (std::getenv ("KORVANE_ROOT")));
    const auto place = home.getChildFile ("studio"), own = place.getChildFile ("own"), other = place.getChildFile ("other");
    const auto link = place.getChildFile ("current"), list = own.getChildFile ("lists/Master.k3b");
    // The link's text names "own/lists". Both folders have a "lists", so the path leads somewhere
    // whichever of them is called "own", but only the user's holds the file.
    ASSERT_TRUE (list.create() && list.replaceWithText ("mine") && other.getChildFile ("lists").createDirectory()
                 && list.getParentDirectory().createSymbolicLink (link, true));

    if (lchown (link.getFullPathName().toRawUTF8(), 12345, 12345) != 0)
        GTEST_SKIP() << "Only root can make links for others.";

    // Leaves "own" as the only closed step on the way. While "other" bears its name, the whole
    // path is open to the colleague, so a judgement made then must not be applied to a file opened
    // after the names have changed back.
    for (const auto& [folder, mode] : { std::pair (home, 0755), { place, 0777 }, { other, 0777 }, { own, 0700 } })
        EXPECT_EQ (chmod (folder.getFullPathName().toRawUTF8(), mode_t (mode)), 0);

    test::ExchangedNames exchanged (own, other);

    bool isSeen = false;

    for (int i = 0; i < 20000 && ! isSeen; ++i)
        isSeen = link.getChildFile (list.getFileName()).loadFileAsString() == "mine";

    // The names have to stand still before the folders are deleted.
    exchanged.end();
    chmod (home.getFullPathName().toRawUTF8(), 0700);
    EXPECT_TRUE (place.deleteRecursively() && ! isSeen);
}

// Departments, for instance: the user is in both, and his colleague in one.
TEST (InPlace, AColleaguesLinkLeadsToNothingOfAGroupThatHeIsNotIn)
{
    constexpr uid_t daemon = 1;    // every system knows him and his group
    constexpr gid_t accounts = 12345;
    const auto place = test::unusedOnOtherDrive(), folder = place.getChildFile ("accounts");
    const auto wages = folder.getChildFile ("wages"), link = place.getChildFile ("link"), way = place.getChildFile ("way");
    // GTEST_SKIP and a failed ASSERT leave the function at once, so the removal hangs on the
    // scope.
    const juce::ScopeGuard atLast { [&] { place.deleteRecursively(); } };
    ASSERT_TRUE (wages.create() && wages.replaceWithText ("secret") && wages.createSymbolicLink (link, false)
                  && folder.createSymbolicLink (way, false));

    for (const auto& each : { link, way })
        if (lchown (each.getFullPathName().toRawUTF8(), daemon, daemon) != 0)
            GTEST_SKIP() << "Only root can make links for others.";

    // The same files are given first to a group that the link's owner isn't in and then to his
    // own. As others have no rights to the folder or the file, the group alone decides.
    for (const auto& [group, isHis] : { std::pair (accounts, false), { gid_t (daemon), true } })
    {
        for (const auto& [file, mode] : { std::pair (place, 0777), { folder, 02770 }, { wages, 0660 } })
            EXPECT_EQ (chown (file.getFullPathName().toRawUTF8(), uid_t (-1), group) + chmod (file.getFullPathName().toRawUTF8(), mode), 0);

        // One link leads to the file itself and the other to a folder on the way to it, and both
        // must be judged alike.
        EXPECT_EQ (link.loadFileAsString() == "secret", isHis);
        EXPECT_EQ (way.getChildFile ("wages").loadFileAsString() == "secret", isHis);
        EXPECT_EQ (desktop::UnfinishedFile::write (way.getChildFile ("new"), "x", 1), isHis);

        constexpr uid_t inHisContainer = 100001;
        // With this owner the link gives nothing in either round, even where daemon's is followed.
        // It goes back to daemon afterwards, as the next round starts from his.
        EXPECT_EQ (lchown (link.getFullPathName().toRawUTF8(), inHisContainer, inHisContainer), 0);
        EXPECT_EQ (link.loadFileAsString(), "");
        EXPECT_EQ (lchown (link.getFullPathName().toRawUTF8(), daemon, daemon), 0);
    }
}

TEST (InPlace, ANewFolderIsTheOneThatWasMadeWhateverGetsItsName)
{
    const auto shared = test::temporaryFolder(), folder = shared.getChildFile ("new"), elsewhere = shared.getChildFile ("elsewhere");
    const auto mine = shared.getChildFile ("earlier/glyph.png");
    ASSERT_TRUE (mine.create());
    // A folder that was there before doesn't count as made, so isThere() is false for it.
    EXPECT_FALSE (desktop::inPlace::NewFolder (mine.getParentDirectory()).isThere());
    const desktop::inPlace::NewFolder made (folder);
    // The new folder has to leave its name before the earlier one can take it. From here on "new"
    // is the earlier folder and the one just made is "elsewhere", which is where made.get() must
    // still lead.
    ASSERT_TRUE (made.isThere() && folder.moveFileTo (elsewhere) && mine.getParentDirectory().moveFileTo (folder));
    EXPECT_TRUE (desktop::UnfinishedFile::write (made.get().getChildFile ("glyph.png"), "x", 1));
    // The earlier glyph.png was created empty and must stay so; the one byte belongs in
    // "elsewhere".
    EXPECT_EQ (folder.getChildFile ("glyph.png").getSize(), 0);
    EXPECT_EQ (elsewhere.getChildFile ("glyph.png").getSize(), 1);
}

// As "bwrap" and "toolbox" make them: of the machine's users they know only the one who has started them.
TEST (InPlace, InAContainerTheSystemsLinksStillLeadHome)
{
    constexpr uid_t ann = 12345;
    const auto place = test::unusedOnOtherDrive(), home = place.getChildFile ("ann");
    const auto link = place.getChildFile ("home"), list = link.getChildFile ("list");
    const juce::ScopeGuard atLast { [&] { place.deleteRecursively(); } };
    ASSERT_TRUE (home.createDirectory() && home.createSymbolicLink (link, true));
    EXPECT_TRUE (chmod (place.getFullPathName().toRawUTF8(), 0755) == 0 && chmod (home.getFullPathName().toRawUTF8(), 0700) == 0);

    // Only the folder goes to Ann. The link to it stays root's, like one that came with the
    // system.
    if (chown (home.getFullPathName().toRawUTF8(), ann, ann) != 0)
        GTEST_SKIP() << "Only root has other users.";

    enum Outcome { written, refused, noContainer };

    // Giving up root and entering a container can't be undone, so a child does it.
    if (const auto child = fork(); child == 0)
    {
        // The groups go first, as a process that has given up root may no longer change them.
        const bool isAnn = setgroups (0, nullptr) == 0 && setresgid (ann, ann, ann) == 0 && setresuid (ann, ann, ann) == 0;
        // After a change of user the system gives the process's files in /proc to root, and
        // PR_SET_DUMPABLE brings them back so that uid_map can be written. The line "12345 12345
        // 1" makes Ann the one known user, so root's link seems to belong to nobody in particular.
        // Without the flush a failed write wouldn't show in good() yet.
        const bool isInside = isAnn && prctl (PR_SET_DUMPABLE, 1) == 0 && unshare (CLONE_NEWUSER) == 0
                           && (std::ofstream ("/proc/self/uid_map") << ann << ' ' << ann << " 1" << std::flush).good();
        // _exit leaves out the destructors, so the child's copy of atLast doesn't delete the
        // folders that the parent still uses.
        _exit (! isInside ? noContainer : desktop::UnfinishedFile::write (list, "x", 1) ? written : refused);
    }
    else
    {
        int status = 0;
        ASSERT_TRUE (waitpid (child, &status, 0) == child && WIFEXITED (status));

        if (WEXITSTATUS (status) == noContainer)
            GTEST_SKIP() << "This machine makes no containers for users.";

        EXPECT_EQ (WEXITSTATUS (status), written);
    }
}

TEST (InPlace, OnAServerTheUsersPrivateFilesAreKnown)
{
    constexpr uid_t numberThere = 12345, stranger = 34567;
    const auto place = test::unusedOnOtherDrive();
    const auto home = place.getChildFile ("home"), thesis = home.getChildFile ("thesis"), link = place.getChildFile ("link");
    const auto month = place.getChildFile ("month"), current = place.getChildFile ("current");
    const juce::ScopeGuard atLast { [&] { place.deleteRecursively(); } };
    ASSERT_TRUE (month.createDirectory() && month.createSymbolicLink (current, true));
    ASSERT_TRUE (thesis.create() && thesis.replaceWithText ("mine") && thesis.createSymbolicLink (link, false));
    EXPECT_EQ (chmod (place.getFullPathName().toRawUTF8(), 0777) + chmod (home.getFullPathName().toRawUTF8(), 0700), 0);

    // The thesis and its folder go to the number that the child will really have, the two links to
    // a third person.
    for (const auto& [file, owner] : { std::pair (link, stranger), { current, stranger }, { home, numberThere }, { thesis, numberThere },
                                       { month, numberThere } })
        if (lchown (file.getFullPathName().toRawUTF8(), owner, owner) != 0)
            GTEST_SKIP() << "Only root can give files away.";

    if (const auto child = fork(); child == 0)
    {
        const bool isUser = setgroups (0, nullptr) == 0 && setresuid (numberThere, numberThere, numberThere) == 0;
        // Set in the child alone, so the parent's later tests aren't touched. From here getuid()
        // says 23456 although the files belong to 12345, and the user must still get at his
        // thesis, while the stranger's link to it gives nothing.
        isOnServer = true;
        _exit (isUser && thesis.loadFileAsString() == "mine" && link.loadFileAsString().isEmpty()
                && desktop::UnfinishedFile::write (current.getChildFile ("film"), "x", 1) ? 0 : 1);
    }
    else
    {
        int status = -1;
        // A status of 0 means a normal end with exit code 0, so a crash counts as a failure too.
        EXPECT_TRUE (waitpid (child, &status, 0) == child && status == 0);
    }
}

TEST_F (SharedFolder, followsTheUsersOwnLinks)
{
    const auto further = shared.getChildFile ("further"), folder = further.getChildFile ("new");
    // The ".." counts from where VOLUME_D01 leads, which is the documents folder, so the path ends
    // in the documents again. Worked out as mere text, it would look for their name within the
    // shared folder.
    ASSERT_TRUE (File::createSymbolicLink (further, "./VOLUME_D01/../" + documents.getFileName(), true));
    namespace inPlace = desktop::inPlace;

    EXPECT_TRUE (desktop::UnfinishedFile::write (further.getChildFile ("thesis"), "new", 3)) << strerror (errno);
    EXPECT_EQ (thesis.loadFileAsString(), "new");
    EXPECT_TRUE (inPlace::makeFolder (folder, 0777) && inPlace::rename (further.getChildFile ("thesis"), folder.getChildFile ("thesis")));
    // remove() takes a folder only when it is empty. The thesis was moved into this one, so it has
    // to go first.
    EXPECT_TRUE (! inPlace::remove (folder) && errno == ENOTEMPTY);
    EXPECT_TRUE (inPlace::remove (folder.getChildFile ("thesis")) && inPlace::remove (folder));
    EXPECT_EQ (documents.getNumberOfChildFiles (File::findFilesAndDirectories), 0);

    // Where a folder is reached by a link, those in it lead on from where it really is.
    const auto films = shared.getChildFile ("films"), film = documents.getChildFile ("clips/film");
    // The text "../clips/film" is right only from the real "cuts" in the documents. Counted from
    // "films", the name by which it is reached, it would miss the clips.
    ASSERT_TRUE (film.create() && film.replaceWithText ("film") && documents.getChildFile ("cuts").createDirectory()
                  && File::createSymbolicLink (films, documents.getChildFile ("cuts").getFullPathName(), true)
                  && File::createSymbolicLink (documents.getChildFile ("cuts/film"), "../clips/film", true));
    EXPECT_EQ (films.getChildFile ("film").loadFileAsString(), "film");

    ASSERT_TRUE (shared.getChildFile ("tree/in/it").create() && thesis.create()
                  && File::createSymbolicLink (shared.getChildFile ("tree/in/link"), documents.getFullPathName(), true));
    // The tree holds a link to the documents, which must go without what lies behind it. The
    // second call finds nothing to remove and still reports success.
    EXPECT_TRUE (inPlace::removeTree (shared.getChildFile ("tree")) && inPlace::removeTree (shared.getChildFile ("tree")));
    EXPECT_TRUE (thesis.exists() && ! shared.getChildFile ("tree").exists());
}

// Whether the test passes in a process in which `folder` is mounted in `place` as well, or a new drive. Nothing: only root can do that.
static std::optional<bool> passesWithMount (const File& folder, const File& place, const std::function<bool()>& test,
                                            const char* newDrive = nullptr)
{
    enum { passed, failed, notRoot };
    const auto child = fork();

    if (child == 0)
    {
        const auto from = folder.getFullPathName().toStdString(), to = place.getFullPathName().toStdString();
        // The order matters: first the process gets mounts of its own, then they are made private
        // so that nothing passes back to the rest of the system, and only then comes the new one.
        // With MS_BIND the type "tmpfs" is ignored; otherwise newDrive holds the options for the
        // fresh drive and "from" is just a label.
        const bool isMounted = unshare (CLONE_NEWNS) == 0 && mount (nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0
                            && mount (from.c_str(), to.c_str(), "tmpfs", newDrive == nullptr ? MS_BIND : 0, newDrive) == 0;
        // Checks that fail in the child don't reach the parent's test run, so the answer travels
        // as the exit code. The mount disappears with the process.
        _exit (! isMounted ? notRoot : test() ? passed : failed);
    }

    int status = 0;
    waitpid (child, &status, 0);
    // A child that was ended by a signal counts as failed, not as one without the rights.
    return WIFEXITED (status) && WEXITSTATUS (status) == notRoot ? std::nullopt
                                                                 : std::optional (WIFEXITED (status) && WEXITSTATUS (status) == passed);
}

// The user has another drive, or one more folder of his, mounted in one that the program made.
TEST (InPlace, WhatIsMountedInAFolderDoesNotGoWithIt)
{
    const auto documents = test::temporaryFolder(), thesis = documents.getChildFile ("thesis");
    const auto made = test::temporaryFolder().getChildFile ("made"), place = made.getChildFile ("drive"), own = made.getChildFile ("own");
    ASSERT_TRUE (thesis.create() && place.createDirectory() && own.create());

    // The removal must report false, since the mounted folder can't go, yet still take the
    // program's own file beside it.
    const auto stays = passesWithMount (documents, place,
                                        [&] { return ! desktop::inPlace::removeTree (made) && ! own.exists() && thesis.exists(); });

    // Asks whether there is an answer at all; the answer itself is *stays.
    if (! stays)
        GTEST_SKIP() << "Only root can mount something.";

    EXPECT_TRUE (*stays);
}

TEST (InPlace, AFileThatIsMovedToItselfStays)
{
    const auto folder = test::temporaryFolder(), film = folder.getChildFile ("film"), place = test::temporaryFolder();
    ASSERT_TRUE (film.replaceWithText ("years"));

    // The mount gives one film two paths. The system refuses to rename across mounts even on the
    // same drive, and a move that then copied the film and deleted the original would lose it.
    const auto stays = passesWithMount (folder, place, [&]
    {
        const auto goOn = [] (double) { return true; };
        const auto sameFilm = place.getChildFile ("film");
        desktop::move (film, sameFilm);
        return film.moveFileTo (sameFilm) && desktop::moveFile (film, sameFilm, goOn) && film.loadFileAsString() == "years";
    });

    if (! stays)
        GTEST_SKIP() << "Only root can mount something.";

    EXPECT_TRUE (*stays);
}

// Where no more files can be made, none can tell whose the others are.
TEST (InPlace, OnAFullDriveAColleaguesFileIsHisAllTheSame)
{
    const auto drive = test::temporaryFolder(), file = drive.getChildFile ("file");

    const auto isHis = passesWithMount (drive, drive, [&]
    {
        // Two entries are all that this drive holds: its top folder and "file". That "more" can't
        // be created proves that it is full before the owner is asked for.
        return file.create() && chown (file.getFullPathName().toRawUTF8(), 12345, 12345) == 0 && ! drive.getChildFile ("more").create()
            && ! desktop::FileMode (file).isOfUser();
    }, "nr_inodes=2");

    if (! isHis)
        GTEST_SKIP() << "Only root can mount something.";

    EXPECT_TRUE (*isHis);
}
