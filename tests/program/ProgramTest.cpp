#include "RunningProgram.h"
#include <kit/ProgramFolders.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Folders.h>
#include <platform/tests/SessionBus.h>
#include <standin/StandIn.h>
#include <typeshelf/CustomerSession.h>

using juce::File;
using juce::String;

TEST (Program, StartsTakesDocumentsAndEndsCleanly)
{
    const auto preferences = File (Utilities::GetPreferenceFilePath()).getChildFile ("Preference.xml");
    const auto document = test::temporaryFolder().getChildFile ("my list.unknown");
    document.create();

    for (const auto& folder : { desktop::Folders::maker(), desktop::Folders::settings() })    // other tests may have started it before
        folder.deleteRecursively();

    // The folders are emptied once, before the loop. So the first round runs without a preference
    // file and the second with the one that the first left behind, which is what the check of
    // isFirstStart below relies on.
    for (const bool isFirstStart : { true, false })
    {
        RunningProgram program;
        ASSERT_TRUE (test::pumpUntil (RunningProgram::isWindowPainted, 120000)) << program.getOutput();

        if (! isFirstStart)    // the first one ends at once, in the middle of what it does in the background
        {
            // This process only hands its document over and ends with 0. The path must then turn
            // up in the output of the one that was already running.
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

TEST (Program, CopiedElsewhereItStartsAndFollowsItsOwnSettings)
{
    const auto original = desktop::Folders::installation(), copy = test::temporaryFolder().getChildFile ("Moved here");
    desktop::copy (original, copy);

    standin::StandIn servers;
    servers.getSettingsFile().copyFileTo (copy.getChildFile ("Installation.xml"));
    // With the variable gone, the servers have to be found through the Installation.xml that was
    // just put into the copy.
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
                // Both fields are text editors in the same parent; only the one for the password
                // has a password character.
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
    // The first request comes from SignIn() above, the second from the started program, which
    // nobody helps with a dialog.
    ASSERT_TRUE (test::pumpUntil ([&] { return servers.community.requests ("getcustomerinfo").size() == 2; }, 90000))
        << program.getOutput();
    EXPECT_EQ (servers.community.requests ("getcustomerinfo").back().field ("korvanebuild"), "Build 3.89a0172");
    EXPECT_EQ (program.end(), 0);

    for (auto* fault : { "Leaked objects", "JUCE Assertion" })
        EXPECT_FALSE (program.getOutput().contains (fault)) << program.getOutput();

    // What it printed lies there too.
    const auto home = File::getSpecialLocation (File::userHomeDirectory).getFullPathName();
    // grep ends with 1 if nothing matched, with 0 for a match and 2 for an error, so a search that
    // failed doesn't pass as a clean result. -F takes the password literally.
    EXPECT_EQ (desktop::Programs::run (File ("/bin/grep"), { "-rlF", "-Dskip", password, home }), 1);
}
