#include <kit/ProgramFolders.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Programs.h>
#include <platform/desktop/System.h>
#include <platform/tests/SessionBus.h>
#include <standin/StandIn.h>
#include <testkit/Dialogs.h>
#include <typeshelf/GeneralUtils.h>
#include <csignal>
#include <fcntl.h>
#include <spawn.h>
#include <sys/inotify.h>
#include <sys/wait.h>
#include <unistd.h>

using juce::File;
using juce::String;

// The program as the user starts it, with all that it says.
class RunningProgram
{
public:
    explicit RunningProgram (const juce::StringArray& arguments = {}, const File& program = desktop::Programs::file (desktop::Program::korvane))
    {
        std::vector<std::string> texts { program.getFullPathName().toStdString() };
        std::vector<char*> argv;

        for (auto& argument : arguments)
            texts.push_back (argument.toStdString());

        for (auto& text : texts)
            argv.push_back (text.data());

        argv.push_back (nullptr);

        posix_spawn_file_actions_t files;
        posix_spawn_file_actions_init (&files);
        posix_spawn_file_actions_addopen (&files, STDOUT_FILENO, output.getFullPathName().toRawUTF8(), O_CREAT | O_WRONLY | O_APPEND, 0600);
        posix_spawn_file_actions_adddup2 (&files, STDOUT_FILENO, STDERR_FILENO);
        EXPECT_EQ (posix_spawn (&process, texts.front().c_str(), &files, nullptr, argv.data(), environ), 0);
        posix_spawn_file_actions_destroy (&files);
    }

    ~RunningProgram()
    {
        if (process != 0)
            kill (process, SIGKILL);
    }

    // The screen is black before; the start picture stands in its middle.
    static bool isWindowPainted()
    {
        const auto pixel = desktop::screenPixel ({ 100, 300 });
        return pixel && pixel->getBrightness() > 0.1f;
    }

    int waitForEnd()
    {
        int status = 0;
        waitpid (std::exchange (process, 0), &status, 0);
        return status;
    }

    int end()
    {
        kill (process, SIGTERM);
        return waitForEnd();
    }

    String getLoadedFiles() const    { return juce::FileInputStream (File ("/proc/" + String (process) + "/maps")).readEntireStreamAsString(); }
    String getOutput() const    { return output.loadFileAsString(); }

private:
    const File output = test::temporaryFolder().getChildFile ("output.txt");
    pid_t process = 0;
};

TEST (Program, StartsTakesDocumentsAndEndsCleanly)
{
    const auto preferences = File (Utilities::GetPreferenceFilePath()).getChildFile ("Preference.xml");
    const auto document = test::temporaryFolder().getChildFile ("my list.unknown");
    document.create();

    for (const bool isFirstStart : { true, false })
    {
        RunningProgram program;
        ASSERT_TRUE (test::pumpUntil (RunningProgram::isWindowPainted, 30000)) << program.getOutput();

        if (! isFirstStart)    // the first one ends at once, in the middle of what it does in the background
        {
            RunningProgram second ({ document.getFullPathName() });
            EXPECT_EQ (second.waitForEnd(), 0);
            EXPECT_TRUE (test::pumpUntil ([&] { return program.getOutput().contains ("Command = " + document.getFullPathName()); }));
        }

        EXPECT_EQ (program.end(), 0);
        const auto output = program.getOutput();
        EXPECT_EQ (output.contains ("Preference File is not Found"), isFirstStart);
        EXPECT_TRUE (preferences.existsAsFile());

        for (auto* fault : { "Leaked objects", "JUCE Assertion", "The skin has no picture", "Unhandled exception" })
            EXPECT_FALSE (output.contains (fault)) << output;
    }
}

// The files of a folder that any program has opened since.
class OpenedFiles
{
public:
    explicit OpenedFiles (const File& folder)    { EXPECT_GE (inotify_add_watch (handle, folder.getFullPathName().toRawUTF8(), IN_OPEN), 0); }
    ~OpenedFiles()                               { close (handle); }

    const std::set<String>& getNames()
    {
        alignas (inotify_event) char events[4096];

        for (ssize_t size; (size = read (handle, events, sizeof (events))) > 0;)
            for (auto* at = events; at < events + size; at += sizeof (inotify_event) + reinterpret_cast<inotify_event*> (at)->len)
                names.insert (String::fromUTF8 (reinterpret_cast<inotify_event*> (at)->name));

        return names;
    }

private:
    const int handle = inotify_init1 (IN_NONBLOCK | IN_CLOEXEC);
    std::set<String> names;
};

// None of them is sound, so each is read, refused with a message, and the next one's turn comes.
TEST (Program, ReadsEveryKindOfDocumentAtItsStartAndLater)
{
    std::set<String> names;
    juce::StringArray paths;
    const auto folder = test::temporaryFolder();

    for (auto* extension : { "k3b", "tzd", "tzproject", "tzprojects", "tzplugin", "tzmusic", "tzslidewisps", "Vuduverodevo" })
    {
        const auto document = folder.getChildFile (String ("My ") + extension + "." + extension);
        document.replaceWithText ("nothing that could be installed");
        names.insert (document.getFileName());
        paths.add (document.getFullPathName());
    }

    for (const bool byLaterLaunch : { false, true })
    {
        OpenedFiles opened (folder);
        RunningProgram program (byLaterLaunch ? juce::StringArray() : paths);

        if (byLaterLaunch)
        {
            ASSERT_TRUE (test::pumpUntil (RunningProgram::isWindowPainted, 30000));
            EXPECT_EQ (RunningProgram (paths).waitForEnd(), 0);
        }

        EXPECT_TRUE (test::agreeUntil ([&] { return opened.getNames() == names; })) << program.getOutput();
        EXPECT_EQ (program.end(), 0);
    }
}

TEST (Program, CopiedElsewhereItStartsAndFollowsItsOwnSettings)
{
    const auto original = desktop::Folders::installation(), copy = test::temporaryFolder().getChildFile ("Moved here");
    desktop::copy (original, copy);

    standin::StandIn servers;
    servers.getSettingsFile().copyFileTo (copy.getChildFile ("Installation.xml"));
    unsetenv ("KORVANE_SETTINGS");

    RunningProgram program ({}, copy.getChildFile (desktop::Programs::file (desktop::Program::korvane).getRelativePathFrom (original)));
    EXPECT_TRUE (test::pumpUntil ([&] { return program.getOutput().contains ("The machine is online."); }, 60000)) << program.getOutput();
    EXPECT_TRUE (test::pumpUntil ([&] { return ! servers.requests (servers.linksPath).empty(); }, 60000));
    EXPECT_TRUE (program.getLoadedFiles().contains (copy.getChildFile ("Frameworks").getFullPathName()));
    EXPECT_FALSE (program.getLoadedFiles().contains (original.getFullPathName()));
    EXPECT_EQ (program.end(), 0);
}

TEST (Program, SignsInByItselfAndKeepsThePasswordInTheKeyringAlone)
{
    const String password = "0pen-Sesame";
    standin::StandIn servers;
    servers.community.addAccount ({ "ann@example.org", password, "Ann", "Lee" });

    SessionBus bus;
    ASSERT_NO_FATAL_FAILURE (bus.startKeyring());
    {
        const test::ModalAnswers answers ({ [&] (juce::Component& dialog)
        {
            for (auto* part : test::find<juce::TextEditor> (dialog)->getParentComponent()->getChildren())
            {
                if (auto* field = dynamic_cast<juce::TextEditor*> (part))
                    field->setText (field->getPasswordCharacter() != 0 ? password : "ann@example.org");
                else if (auto* box = dynamic_cast<juce::ToggleButton*> (part))
                    box->setToggleState (true, juce::sendNotificationSync);
            }

            test::ModalAnswers::click ("Sign-In") (dialog);
        }, test::ModalAnswers::click ("OK") });
        ASSERT_TRUE (GeneralUtils::SignIn());
    }

    GeneralUtils::endSession();
    RunningProgram program;
    ASSERT_TRUE (test::pumpUntil ([&] { return servers.community.requests ("getcustomerinfo").size() == 2; }, 90000)) << program.getOutput();
    EXPECT_EQ (servers.community.requests ("getcustomerinfo").back().field ("korvanebuild"), "Build 3.89a0172");
    EXPECT_EQ (program.end(), 0);

    for (auto* fault : { "Leaked objects", "JUCE Assertion" })
        EXPECT_FALSE (program.getOutput().contains (fault)) << program.getOutput();

    // What it printed lies there too.
    const auto home = File::getSpecialLocation (File::userHomeDirectory).getFullPathName();
    EXPECT_EQ (desktop::Programs::run (File ("/bin/grep"), { "-rlF", "-Dskip", password, home }), 1);
}
