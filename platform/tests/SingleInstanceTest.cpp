/*
 * Starts real second processes to check how SingleInstance lets one program run and passes later
 * launches on to it. secondLaunch() leaves the arguments in a file, names it in LAUNCHED_WITH and
 * runs the disabled test, which calls claim() as a new program would. The running side claims the
 * name, then listens with onLaunch(), and only a launch whose take() is called counts as handed
 * over. Each test that claims a name releases it, as the next one claims in the same process.
 */
#include <platform/desktop/Programs.h>
#include "OtherProcess.h"
#include <fstream>
#include <sched.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

using desktop::Program;
using desktop::SingleInstance;
using juce::File;
using juce::String;
using juce::StringArray;

// The second process: runs only when a test below starts it.
TEST (SingleInstance, DISABLED_secondLaunch)
{
    const File arguments (String::fromUTF8 (std::getenv ("LAUNCHED_WITH")));
    const bool becomesTheProgram = SingleInstance::claim (Program::korvane, StringArray::fromLines (arguments.loadFileAsString()));
    // Only whether TAKES_OVER is set matters, not its value: with it, nobody takes the launch and
    // this process has to become the program.
    EXPECT_EQ (becomesTheProgram, std::getenv ("TAKES_OVER") != nullptr);
}

// The file and the variable have to be ready before the process starts, since it reads both at
// once.
static std::unique_ptr<OtherProcess> secondLaunch (const String& arguments)
{
    const auto file = test::temporaryFolder().getChildFile ("arguments");
    file.replaceWithText (arguments);
    setenv ("LAUNCHED_WITH", file.getFullPathName().toRawUTF8(), 1);
    return std::make_unique<OtherProcess> ("SingleInstance.DISABLED_secondLaunch");
}

TEST (SingleInstance, laterLaunchesArriveInTheRunningProgram)
{
    const auto before = File::getCurrentWorkingDirectory();
    const auto folder = test::temporaryFolder();
    // The second process starts in this folder too, which gives its relative names a meaning.
    folder.setAsCurrentWorkingDirectory();
    const auto document = folder.getChildFile (String::fromUTF8 ("über uns.k3b\x1f-r\x1f.k3b"));    // one name, whatever it holds
    document.create();
    std::vector<StringArray> arrived;

    ASSERT_TRUE (SingleInstance::claim (Program::korvane, {}));

    auto early = secondLaunch (document.getFileName() + "\na b.tzd\n-r");    // maybe before the program listens; the path is relative

    SingleInstance::onLaunch ([&] (const SingleInstance::Launch& launch)
    {
        arrived.push_back (launch.arguments);
        launch.take();
    });
    EXPECT_TRUE (test::pumpUntil ([&] { return arrived.size() == 1; }));
    early.reset();

    // During a modal dialog, and without arguments.
    juce::AlertWindow dialog ("Question", {}, juce::MessageBoxIconType::NoIcon);
    dialog.enterModalState();
    const auto whileModal = secondLaunch ({});
    EXPECT_TRUE (test::pumpUntil ([&] { return arrived.size() == 2; }));
    dialog.exitModalState (0);

    StringArray many;

    // Together these are about 370,000 characters, far more than an ordinary command line, and
    // they have to arrive whole and in order.
    for (int i = 0; i < 5000; ++i)
        many.add (String::repeatedString ("folder/", 10) + String (i));

    const auto withMany = secondLaunch (many.joinIntoString ("\n"));
    EXPECT_TRUE (test::pumpUntil ([&] { return arrived.size() == 3; }));

    // Names of files arrive with their full path, even a b.tzd, which was never created, while the
    // option -r stays as it is.
    EXPECT_EQ (arrived[0], StringArray (document.getFullPathName(), folder.getChildFile ("a b.tzd").getFullPathName(), "-r"));
    EXPECT_TRUE (arrived[1].isEmpty());
    EXPECT_EQ (arrived[2], many);
    SingleInstance::release();
    before.setAsCurrentWorkingDirectory();
}

TEST (SingleInstance, aLaunchDoesNotWaitForAnotherMachine)
{
    ASSERT_TRUE (SingleInstance::claim (Program::korvane, {}));
    EXPECT_FALSE (desktop::Programs::isOnOtherScreen (Program::korvane));
    // The lock now names another machine and another screen, as if the program had been started
    // there with the same home.
    std::ofstream (desktop::Folders::maker().getChildFile (".Korvane 3.0.lock").getFullPathName().toStdString())
        << "tessary/there\nsecret\nelsewhere :0\n0\n";
    // The difference is unsigned and so stays right even if the counter starts again from 0 in
    // between.
    const auto begun = juce::Time::getMillisecondCounter();
    secondLaunch ({}).reset();
    EXPECT_LT (juce::Time::getMillisecondCounter() - begun, 30000u);
    EXPECT_TRUE (desktop::Programs::isOnOtherScreen (Program::korvane));
    SingleInstance::release();
}

// A laptop that is taken to another network gets the name that this one gives.
TEST (SingleInstance, isOnTheSameScreenWhenTheMachineHasAnotherName)
{
    ASSERT_TRUE (SingleInstance::claim (Program::korvane, {}));
    const int child = fork();

    // The new name is given in a namespace of the child's own, so the machine keeps its name. If
    // the system doesn't allow that, the child ends with 0 as well. _exit() keeps it from running
    // the rest of the tests.
    if (child == 0)
        _exit (unshare (CLONE_NEWUTS) != 0 || sethostname ("dhcp-17", 7) != 0 || ! desktop::Programs::isOnOtherScreen (Program::korvane) ? 0 : 1);

    int status = -1;
    ASSERT_EQ (waitpid (child, &status, 0), child);
    EXPECT_EQ (status, 0);
    SingleInstance::release();
}

// One comes while the program still listens, the other when it no longer does.
TEST (SingleInstance, aLaunchThatIsNotTakenGoesOnByItself)
{
    setenv ("TAKES_OVER", "1", 1);

    for (const bool isHeard : { true, false })
    {
        ASSERT_TRUE (SingleInstance::claim (Program::korvane, {}));
        bool hasArrived = false;
        // The handler notes the launch but doesn't call take(), so the second process must not
        // believe that its document was opened.
        SingleInstance::onLaunch ([&] (const auto&) { hasArrived = true; });
        const auto launch = secondLaunch ("a.k3b");
        EXPECT_TRUE (! isHeard || test::pumpUntil ([&] { return hasArrived; }));
        SingleInstance::release();
    }

    // Left set, it would make the later launches expect to become the program.
    unsetenv ("TAKES_OVER");
}

// Whoever the home is reached by, it is one library.
TEST (SingleInstance, isOneForEachLibrary)
{
    const auto link = test::temporaryFolder().getChildFile ("link");
    // The text is copied, because setenv() below may invalidate what getenv() returned.
    const auto home = String (std::getenv ("HOME"));
    File (home).createSymbolicLink (link, true);
    ASSERT_TRUE (SingleInstance::claim (Program::downloads, {}));
    setenv ("HOME", link.getFullPathName().toRawUTF8(), 1);
    EXPECT_TRUE (desktop::Programs::isRunning (Program::downloads));
    // The home gets its usual path back before the release, so claim and release see the same one.
    setenv ("HOME", home.toRawUTF8(), 1);
    SingleInstance::release();
    EXPECT_FALSE (desktop::Programs::isRunning (Program::downloads));
}

// It was killed, but one of its threads waits in the kernel for a drive that has fallen silent, and all its files stay open.
TEST (SingleInstance, OneThatCantQuiteEndKeepsNobodyOut)
{
    const int child = fork();

    if (child == 0)
    {
        SingleInstance::claim (Program::downloads, {});
        std::thread ([] { for (;;) pause(); }).detach();
        // The main thread ends while the other one sleeps on, so the process is shown as a zombie
        // but still holds its open files.
        syscall (SYS_exit, 0);    // of this thread alone
    }

    const File state ("/proc/" + String (child) + "/stat");
    ASSERT_TRUE (test::pumpUntil ([&] { return state.loadFileAsString().contains (") Z "); }));
    EXPECT_FALSE (desktop::Programs::isRunning (Program::downloads));
    EXPECT_TRUE (SingleInstance::claim (Program::downloads, {}));
    EXPECT_TRUE (desktop::Programs::isRunning (Program::downloads));
    SingleInstance::release();
    // Only when the last thread has ended can waitpid() collect the child.
    kill (child, SIGKILL);
    EXPECT_EQ (waitpid (child, nullptr, 0), child);
}

TEST (SingleInstance, theNameIsFreeAgainForARelaunch)
{
    // The second round would fail if release() left anything of the first claim behind.
    for (int i = 0; i < 2; ++i)
    {
        EXPECT_TRUE (SingleInstance::claim (Program::downloads, {}));
        SingleInstance::release();
    }
}

TEST (SingleInstance, AfterAStartWithSudoTheOwnerOfTheHomeStartsItToo)
{
    constexpr uid_t ann = 12345;
    const auto folder = desktop::Folders::maker(), lock = folder.getChildFile (".fetchqueue.lock");
    const auto give = [] (const File& file, uid_t owner) { return chown (file.getFullPathName().toRawUTF8(), owner, owner) == 0; };
    // A lock left by an earlier test would keep its owner; the claim has to make a new one.
    lock.deleteFile();

    if (! give (folder, ann))
        GTEST_SKIP() << "Only root can give folders away.";

    EXPECT_TRUE (SingleInstance::claim (Program::downloads, {}));
    struct stat info {};
    // If the lock stayed root's, its owner could be kept from starting the program later.
    EXPECT_TRUE (stat (lock.getFullPathName().toRawUTF8(), &info) == 0 && info.st_uid == ann);
    SingleInstance::release();

    // Nothing of root's becomes hers.
    const auto secret = test::temporaryFolder().getChildFile ("secret");
    // The lock is now a link to a file of root's. The claim has to succeed without giving that
    // file away or writing to it.
    EXPECT_TRUE (secret.replaceWithText ("root's") && lock.deleteFile() && secret.createSymbolicLink (lock, true));
    EXPECT_TRUE (SingleInstance::claim (Program::downloads, {}));
    EXPECT_TRUE (stat (secret.getFullPathName().toRawUTF8(), &info) == 0 && info.st_uid == geteuid());
    EXPECT_EQ (secret.loadFileAsString(), "root's");
    SingleInstance::release();
    // The folder goes back to the user who runs the tests, and the link is removed, so that later
    // claims find neither.
    EXPECT_TRUE (give (folder, geteuid()) && lock.deleteFile());
}
