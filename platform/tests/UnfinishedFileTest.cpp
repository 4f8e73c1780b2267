#include <platform/Leftovers.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Documents.h>
#include <testkit/TestKit.h>
#include <csignal>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

using juce::File;

// Stands in the place of the system's, for the whole test program.
static thread_local juce::StringArray* syncedNames = nullptr;

extern "C" int fsync (int handle)
{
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

TEST (UnfinishedFile, OfAKilledProgramIsRemovedAtTheNextStart)
{
    const auto folder = test::temporaryFolder(), cache = test::temporaryFolder(), notes = cache.getChildFile ("notes");
    desktop::Leftovers::sweep (notes);
    const desktop::UnfinishedFile ofALivingOne (folder.getChildFile ("b.mov"));
    ofALivingOne.file().create();

    const auto killed = fork();

    if (killed == 0)
    {
        const desktop::UnfinishedFile unfinished (folder.getChildFile ("a.mov"));
        unfinished.file().create();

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
    desktop::Leftovers::sweep (notes);
    waitpid (killed, nullptr, 0);
    EXPECT_EQ (folder.findChildFiles (File::findFiles, false), juce::Array { ofALivingOne.file() });
    EXPECT_TRUE (folder.getChildFile ("mine/c.png").existsAsFile());
    EXPECT_FALSE (cache.getChildFile ("unpacked").exists());
    EXPECT_TRUE (elsewhere.exists());
    EXPECT_EQ (notes.getNumberOfChildFiles (File::findFiles), 2);
}
