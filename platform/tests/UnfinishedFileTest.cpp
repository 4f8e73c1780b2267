#include <platform/Leftovers.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Documents.h>
#include <testkit/TestKit.h>
#include <csignal>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

using juce::File;

// Both stand in the place of the system's, for the whole test program.
static thread_local juce::StringArray* syncedNames = nullptr;
static thread_local bool isDriveDying = false;

extern "C" int fsync (int handle)
{
    if (isDriveDying)
    {
        errno = EIO;
        return -1;
    }

    if (syncedNames != nullptr)
        syncedNames->add (File ("/proc/self/fd/" + juce::String (handle)).getLinkedTarget().getFileName());

    return (int) syscall (SYS_fsync, handle);
}

TEST (UnfinishedFile, ReachesTheDriveBeforeItTakesItsName)
{
    const auto folder = test::temporaryFolder(), copy = test::temporaryFolder().getChildFile ("copy");
    juce::StringArray synced;
    const juce::ScopedValueSetter listening (syncedNames, &synced);

    ASSERT_TRUE (desktop::UnfinishedFile::write (folder.getChildFile ("a"), "a", 1));
    EXPECT_TRUE (synced.joinIntoString (" ").matchesWildcard (".a-*.part", false)) << synced.joinIntoString (" ");

    synced.clear();
    desktop::copy (folder, copy);    // new files are waited for at the end, and their folder too
    EXPECT_EQ (synced.joinIntoString (" "), "copy a");

    synced.clear();
    desktop::copy (folder, copy);
    EXPECT_TRUE (synced.joinIntoString (" ").matchesWildcard (".a-*.part copy", false)) << synced.joinIntoString (" ");
}

static mode_t modeOf (const File& file)
{
    struct stat info {};
    return stat (file.getFullPathName().toRawUTF8(), &info) == 0 ? info.st_mode & 0777 : 0;
}

static void setMode (const File& file, mode_t mode)    { ASSERT_EQ (chmod (file.getFullPathName().toRawUTF8(), mode), 0); }

TEST (UnfinishedFile, ReplacesALinkAndLeavesWhatItStoodFor)
{
    const auto folder = test::temporaryFolder(), link = folder.getChildFile ("link"), thesis = folder.getChildFile ("thesis");
    ASSERT_TRUE (thesis.replaceWithText ("mine") && thesis.createSymbolicLink (link, false));
    EXPECT_EQ (desktop::behindLink (link), thesis);
    EXPECT_EQ (desktop::behindLink (folder.getChildFile ("new")), folder.getChildFile ("new"));

    ASSERT_TRUE (desktop::UnfinishedFile::write (link, "new", 3));
    EXPECT_FALSE (link.isSymbolicLink());
    EXPECT_EQ (link.loadFileAsString(), "new");
    EXPECT_EQ (thesis.loadFileAsString(), "mine");
}

TEST (UnfinishedFile, StaysAsPrivateAsTheOneBefore)
{
    const auto folder = test::temporaryFolder(), settings = folder.getChildFile ("private/settings"), copy = folder.getChildFile ("copy");
    ASSERT_TRUE (settings.create());
    setMode (settings, 0600);
    setMode (settings.getParentDirectory(), 0700);
    ASSERT_TRUE (desktop::UnfinishedFile::write (settings, "new", 3));
    EXPECT_EQ (modeOf (settings), 0600u);

    desktop::copy (settings.getParentDirectory(), copy);
    EXPECT_EQ (modeOf (copy), 0700u);
    EXPECT_EQ (modeOf (copy.getChildFile ("settings")), 0600u);
}

// As another member of a shared folder could do it, with a file of his under the name that is about to be taken.
TEST (UnfinishedFile, OpensNothingPrivateToOthers)
{
    const auto shared = test::temporaryFolder(), home = test::temporaryFolder(), target = shared.getChildFile ("list");
    setMode (home, 0700);
    ASSERT_TRUE (target.create());
    setMode (target, 0777);

    desktop::UnfinishedFile unfinished (target);
    ASSERT_TRUE (home.createSymbolicLink (unfinished.file(), false));
    unfinished.finish();
    EXPECT_EQ (modeOf (home), 0700u);

    EXPECT_TRUE (home.createSymbolicLink (shared.getChildFile ("home"), true) && desktop::makeWritable (shared, true));
    EXPECT_EQ (modeOf (home), 0700u);
}

TEST (UnfinishedFile, ANewNameIsNeverAnothersFile)
{
    const auto folder = test::temporaryFolder(), mine = folder.getChildFile ("mine"), result = folder.getChildFile ("result"),
        link = folder.getChildFile ("link");
    ASSERT_TRUE (mine.replaceWithText ("mine") && result.replaceWithText ("result"));
    ASSERT_TRUE (File::createSymbolicLink (link, "nowhere", false));

    for (const auto& taken : { mine, link })
    {
        EXPECT_FALSE (desktop::renameUnlessTaken (result, taken));
        EXPECT_EQ (errno, EEXIST);
    }

    EXPECT_EQ (mine.loadFileAsString(), "mine");
    EXPECT_TRUE (desktop::renameUnlessTaken (result, folder.getChildFile ("free")));
}

TEST (UnfinishedFile, AMoveToADyingDriveKeepsTheOriginal)
{
    const File otherDrive ("/dev/shm");

    if (! otherDrive.hasWriteAccess())
        GTEST_SKIP() << "There is no other drive.";

    const auto folder = test::temporaryFolder(), original = folder.getChildFile ("textures"),
        moved = otherDrive.getNonexistentChildFile ("korvane-test", {});
    ASSERT_TRUE (original.getChildFile ("mine").create());

    {
        const juce::ScopedValueSetter dying (isDriveDying, true);
        EXPECT_THROW (desktop::move (original, moved), desktop::Error);
    }

    EXPECT_TRUE (original.getChildFile ("mine").existsAsFile());
    EXPECT_FALSE (moved.exists());
}

TEST (UnfinishedFile, OfAKilledProgramIsRemovedAtTheNextStart)
{
    const auto folder = test::temporaryFolder(), cache = test::temporaryFolder(), notes = cache.getChildFile ("notes");
    const auto stick = test::temporaryFolder().getChildFile ("stick"), pulledOut = stick.getSiblingFile ("pulled out");
    desktop::Leftovers::sweep (notes);
    const desktop::UnfinishedFile ofALivingOne (folder.getChildFile ("b.mov"));
    ofALivingOne.file().create();

    const auto killed = fork();

    if (killed == 0)
    {
        const desktop::UnfinishedFile unfinished (folder.getChildFile ("a.mov")), onStick (stick.getChildFile ("a.mov"));
        unfinished.file().create();
        onStick.file().create();

        for (const auto& other : { cache.getChildFile ("unpacked"), folder.getChildFile ("mine") })
        {
            desktop::Leftovers::note (other);
            other.getChildFile ("c.png").create();
        }

        folder.createSymbolicLink (cache.getChildFile ("unpacked/link"), false);
        raise (SIGKILL);
    }

    siginfo_t end;
    ASSERT_EQ (waitid (P_PID, (id_t) killed, &end, WEXITED | WNOWAIT), 0);    // still in the list of processes
    ASSERT_EQ (folder.getNumberOfChildFiles (File::findFiles), 2);

    // One that a program on another machine writes, which shares this home
    const auto ofAnotherMachine = notes.getChildFile ("another-" + juce::String (killed) + "-1"),
        elsewhere = cache.getChildFile ("c.mov.part");
    ASSERT_TRUE (elsewhere.create() && ofAnotherMachine.replaceWithText (elsewhere.getFullPathName()));

    // Notes as others could lay them there: one of theirs, and one that leads out of the cache.
    const auto note = notes.findChildFiles (File::findFiles, false, "*-" + juce::String (killed) + "-*")[0];
    const auto lay = [&] (const char* name, const juce::String& path)
    {
        const auto laid = note.getSiblingFile (note.getFileName() + name);
        EXPECT_TRUE (laid.replaceWithText (path));
        return laid;
    };
    const auto users = cache.getChildFile ("user's.part");
    const auto theirs = lay ("1", users.getFullPathName());
    lay ("2", cache.getFullPathName() + "/../" + folder.getRelativePathFrom (cache.getParentDirectory()) + "/mine");
    const bool canGiveAway = users.create() && chown (theirs.getFullPathName().toRawUTF8(), 12345, 12345) == 0;    // as root only

    stick.moveFileTo (pulledOut);
    desktop::Leftovers::sweep (notes);
    EXPECT_EQ (users.exists(), canGiveAway);
    EXPECT_EQ (pulledOut.getNumberOfChildFiles (File::findFiles), 1);
    pulledOut.moveFileTo (stick);
    desktop::Leftovers::sweep (notes);
    EXPECT_EQ (stick.getNumberOfChildFiles (File::findFiles), 0);
    waitpid (killed, nullptr, 0);
    EXPECT_EQ (folder.findChildFiles (File::findFiles, false), juce::Array { ofALivingOne.file() });
    EXPECT_TRUE (folder.getChildFile ("mine/c.png").existsAsFile());
    EXPECT_FALSE (cache.getChildFile ("unpacked").exists());
    EXPECT_TRUE (elsewhere.exists());
    EXPECT_EQ (notes.getNumberOfChildFiles (File::findFiles), 2);
}
